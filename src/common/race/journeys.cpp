#include "common/race/journeys.h"

#include "common/race/registre_cursa.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/database.h"

#include <QCryptographicHash>
#include <QDir>
#include <QUuid>

namespace common {

using platform::joined;

namespace {

/// Most texts, and backups, are made anew for whoever looks at the results or the settings.
bool holdsWork(const QString& name)
{
    static const QStringList typed = {files::notes, files::officialRemarks, files::officialRemarksOfSeries,
        files::directors, files::seriesRecord, files::categorySelection, files::groupSelection,
        "Sprints*.txt", // of a points race
        "control de pas*.txt", // bibs at a checkpoint
        "*serie*.txt", "*_cami.txt"}; // rounds of a track tournament
    static const QStringList made
        = {files::classifiedFinish, files::noteOfTeamFile, files::screenState, "*.txt", "*.BAK", "*-journal"};
    return QDir::match(typed, name) || !QDir::match(made, name);
}

/// Backups, and the copies of the riders' table that a lap console keeps.
bool isCopy(const QString& table)
{
    return table.startsWith("copia") || (table.startsWith(tables::riders) && table != tables::riders);
}

void addRows(QCryptographicHash& state, const platform::Database& database)
{
    const auto names
        = database.read("SELECT name FROM sqlite_master WHERE type='table' AND name NOT LIKE 'sqlite%' ORDER BY name",
            {}, [](const platform::Row& row) { return row.text(0); });
    for (const QString& table : names) {
        if (isCopy(table))
            continue;
        const auto columns = int(database.columns(table).size());
        database.each("SELECT * FROM " + platform::quotedName(table), {}, [&](const platform::Row& row) {
            for (int column = 0; column < columns; ++column)
                state.addData(row.text(column).toUtf8() + '\0');
        });
    }
}

/// But for the figures that are counted anew, and where the race lies.
QByteArray settingsIn(const QByteArray& file)
{
    if (file.size() < RegistreCursa::length)
        return file;
    RegistreCursa record = RegistreCursa::read(file);
    record.inscrits = record.classificats = record.retirats = record.foraControl = 0;
    record.camiCursa.clear();
    return record.writtenInto(file);
}

/// Another text whenever somebody has changed something.
QString stateOf(const QString& folder)
{
    QCryptographicHash state(QCryptographicHash::Sha1);
    const QStringList names = platform::fileNames(folder);
    const bool isSeries = names.contains(files::seriesRecord);
    for (const QString& name : names) {
        if (!holdsWork(name) || (isSeries && name == files::raceRecord)) // with which the next stage begins
            continue;
        const QString path = joined(folder, name);
        state.addData(name.toLower().toUtf8());
        if (name.endsWith(".mdb", Qt::CaseInsensitive))
            addRows(state, platform::Database(path, platform::Database::Mode::readOnly));
        else if (const QByteArray bytes = platform::readBytes(path).value_or(QByteArray()); name == files::raceRecord)
            state.addData(settingsIn(bytes));
        else
            state.addData(bytes);
    }
    return QString::fromLatin1(state.result().toHex());
}

void store(const QString& folder, const Journeys& journeys)
{
    platform::writeLines(joined(folder, journeysName), QStringList{journeys.untouched} + journeys.packings);
}

}

Journeys Journeys::read(const QByteArray& file)
{
    QStringList lines = QString::fromLatin1(file).simplified().split(u' ', Qt::SkipEmptyParts);
    if (lines.isEmpty())
        return {};
    const QString untouched = lines.takeFirst();
    return {untouched, lines};
}

Journeys Journeys::of(const QString& folder)
{
    return read(platform::readBytes(joined(folder, journeysName)).value_or(QByteArray()));
}

bool wasWorkedOn(const QString& folder)
{
    try {
        const QString untouched = Journeys::of(folder).untouched;
        return untouched.isEmpty() || untouched != stateOf(folder);
    } catch (const platform::Failure&) {
        return true; // a damaged one may still hold some work
    }
}

void notePacking(const QString& folder, const QStringList& ofRaces)
{
    Journeys journeys = Journeys::of(folder);
    const QString state = stateOf(folder);
    if (journeys.untouched != state || journeys.packings.isEmpty())
        journeys.packings.append(QUuid::createUuid().toString(QUuid::Id128));
    journeys.untouched = state;
    for (const QString& packing : ofRaces)
        if (!journeys.packings.contains(packing))
            journeys.packings.prepend(packing);
    store(folder, journeys);
}

void noteAsUntouched(const QString& folder)
{
    Journeys journeys = Journeys::of(folder);
    journeys.untouched = stateOf(folder);
    store(folder, journeys);
}

NobodysWork::NobodysWork(const QString& folder)
    : folder_(folder)
    , wasWorkedOn_(wasWorkedOn(folder))
{
}

void NobodysWork::end() const
{
    if (!wasWorkedOn_)
        noteAsUntouched(folder_);
}

}
