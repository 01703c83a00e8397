#include "common/race/journeys.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/database.h"

#include <QCryptographicHash>

namespace common {

using platform::joined;

namespace {

/// Most texts, and backups, are made anew for whoever looks at the results or the settings.
bool holdsWork(const QString& name)
{
    static const QStringList typed
        = {files::notes, files::officialRemarks, files::officialRemarksOfSeries, files::directors, files::seriesRecord};
    static const QStringList made = {files::classifiedFinish, files::noteOfTeamFile, files::screenState};
    const auto endsWith = [&](const char* ending) { return name.endsWith(ending, Qt::CaseInsensitive); };
    return typed.contains(name)
        || !(made.contains(name) || endsWith(".txt") || endsWith(".BAK") || endsWith("-journal"));
}

void addRows(QCryptographicHash& state, const platform::Database& database)
{
    const auto names = database.read("SELECT name FROM sqlite_master WHERE type='table' ORDER BY name", {},
        [](const platform::Row& row) { return row.text(0); });
    for (const QString& table : names) {
        if (table.startsWith("sqlite_") || table == tables::automaticBackup)
            continue;
        const auto columns = int(database.columns(table).size());
        database.each("SELECT * FROM " + platform::quotedName(table), {}, [&](const platform::Row& row) {
            for (int column = 0; column < columns; ++column)
                state.addData(row.text(column).toUtf8() + '\0');
        });
    }
}

/// Another text whenever somebody has changed something.
QString stateOf(const QString& folder)
{
    QCryptographicHash state(QCryptographicHash::Sha1);
    for (const QString& name : platform::fileNames(folder)) {
        if (!holdsWork(name))
            continue;
        const QString path = joined(folder, name);
        state.addData(name.toLower().toUtf8());
        if (name.endsWith(".mdb", Qt::CaseInsensitive))
            addRows(state, platform::Database(path, platform::Database::Mode::readOnly));
        else
            state.addData(platform::readBytes(path).value_or(QByteArray()));
    }
    return QString::fromLatin1(state.result().toHex());
}

void store(const QString& folder, const Journeys& journeys)
{
    platform::writeLines(joined(folder, journeysName), QStringList{journeys.here} + journeys.packed);
}

}

Journeys Journeys::read(const QByteArray& file)
{
    QStringList lines = QString::fromLatin1(file).simplified().split(u' ', Qt::SkipEmptyParts);
    if (lines.isEmpty())
        return {};
    const QString here = lines.takeFirst();
    return {here, lines};
}

Journeys Journeys::of(const QString& folder)
{
    return read(platform::readBytes(joined(folder, journeysName)).value_or(QByteArray()));
}

bool Journeys::include(const Journeys& other) const
{
    return !other.packed.isEmpty() && packed.contains(other.packed.last());
}

bool wasWorkedOn(const QString& folder)
{
    try {
        return Journeys::of(folder).here != stateOf(folder);
    } catch (const platform::Failure&) {
        return true; // a damaged one may still hold some
    }
}

void notePacking(const QString& folder)
{
    Journeys journeys = Journeys::of(folder);
    const QString state = stateOf(folder);
    if (journeys.here != state || journeys.packed.isEmpty())
        journeys.packed.append(state);
    journeys.here = state;
    store(folder, journeys);
}

void noteArrival(const QString& folder)
{
    Journeys journeys = Journeys::of(folder);
    journeys.here = stateOf(folder);
    store(folder, journeys);
}

}
