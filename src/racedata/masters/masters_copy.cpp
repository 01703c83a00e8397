#include "racedata/masters/masters_copy.h"

#include "common/office/replaced.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/disk.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/compaction.h"
#include "platform/tables/database.h"
#include "racedata/clubs/saved_teams.h"
#include "racedata/masters/licence_files.h"
#include "racedata/masters/masters.h"
#include "racedata/texts.h"

#include <QDate>
#include <QFile>

#include <algorithm>
#include <filesystem>

namespace racedata {

using platform::joined;

namespace {

const QString copyName = "Copia_Masters.mdb";

/// Wherever it lies in the archive.
const platform::Archive::Entry& copyIn(const platform::Archive& archive)
{
    for (const auto& entry : archive.entries())
        if (entry.name.section(u'/', -1).compare(copyName, Qt::CaseInsensitive) == 0)
            return entry;
    throw platform::Failure(text::notAMastersCopy);
}

void demandMasters(const QString& path)
{
    const platform::Database database(path, platform::Database::Mode::readOnly);
    const auto state
        = database.readOne("PRAGMA integrity_check", {}, [](const platform::Row& row) { return row.text(0); });
    if (state != "ok" || !database.hasTable(tables::riders) || !database.hasTable("comprobacion"))
        throw platform::Failure(text::notAMastersCopy);
}

/// What a program that broke down has left unfinished belongs to the old file, and would spoil the new one.
void finishOldWork(const QString& masters)
{
    const QString unfinished = masters + "-journal";
    if (!platform::exists(unfinished))
        return;
    try {
        platform::Database(masters).hasTable(tables::riders);
    } catch (const platform::Failure&) {
        // Masters that cannot be read are what a copy is loaded for.
    }
    platform::removeFile(unfinished);
}

void eachMaster(
    const QString& masters, const std::function<void(platform::Transaction&, const QString& master)>& change)
{
    platform::Database database(masters);
    platform::Transaction transaction(database);
    for (const MasterTable& master : masterTables())
        change(transaction, master.table);
    transaction.commit();
}

/// Gives their archive, which is loaded as any other copy.
QString keepFormerMasters(const common::Folders& folders)
{
    const QString archive = common::archiveOfReplaced(folders, "Copia_Masters");
    const QString copy = joined(folders.masters, copyName);
    try {
        guardaCopiaMasters(folders, archive);
    } catch (const platform::Failure&) {
        // Damaged ones are what a copy is loaded for, and are kept as they are.
        platform::copyFile(joined(folders.masters, files::mastersDatabase), copy);
        platform::pack(copy, archive);
    }
    platform::removeFile(copy);
    return archive;
}

void exchange(const QString& fresh, const QString& masters)
{
    std::error_code fault;
    std::filesystem::rename(QFile(platform::realPath(fresh)).filesystemFileName(),
        QFile(platform::realPath(masters)).filesystemFileName(), fault);
    if (fault)
        throw platform::Failure(text::mastersNotExchanged.with(QString::fromStdString(fault.message())));
    platform::settleFolder(platform::folderOf(masters));
}

}

QString nameOfMastersCopy(QDate day)
{
    return "Copia_Masters_" + day.toString("dd-MM-yyyy") + ".zip";
}

QDateTime dateOfMastersCopy(const platform::Archive& archive)
{
    return copyIn(archive).changed;
}

bool holdRiders(const common::Folders& folders)
{
    const QString masters = joined(folders.masters, files::mastersDatabase);
    if (!platform::exists(masters))
        return false;
    try {
        const platform::Database database(masters, platform::Database::Mode::readOnly);
        return std::ranges::any_of(
            masterTables(), [&](const MasterTable& master) { return !database.isEmpty(master.table); });
    } catch (const platform::Failure&) {
        return true;
    }
}

bool isNamedAsMastersCopy(const QString& archive)
{
    return platform::nameOf(archive).startsWith("Copia_Masters", Qt::CaseInsensitive);
}

bool guardaCopiaMasters(const common::Folders& folders, const QString& archive, const platform::Reached& goOn)
{
    const QString copy = joined(folders.masters, copyName);
    platform::compactaBaseDades(joined(folders.masters, files::mastersDatabase), copy);
    eachMaster(copy, [](platform::Transaction& transaction, const QString& master) {
        endSwapIn(transaction, master, master); // what is swapped here nobody could put back there
    });
    return platform::pack(copy, archive, goOn);
}

QString carregaCopiaMasters(const common::Folders& folders, const platform::Archive& archive)
{
    const QByteArray bytes = archive.read(copyIn(archive).name).value_or(QByteArray());
    if (bytes.isEmpty())
        throw platform::Failure(text::notAMastersCopy);
    const QString fresh = joined(folders.masters, "masters nous.mdb");
    const QString masters = joined(folders.masters, files::mastersDatabase);
    QString former;
    platform::writeBytes(fresh, bytes);
    try {
        demandMasters(fresh);
        {
            platform::Database database(fresh);
            platform::Transaction transaction(database);
            anotaData(transaction, "fechaCarga");
            transaction.commit();
        }
        finishOldWork(masters);
        if (holdRiders(folders))
            former = keepFormerMasters(folders);
        exchange(fresh, masters);
    } catch (...) {
        platform::removeFile(fresh);
        throw;
    }
    eachMaster(masters, forgetSwap);
    return former;
}

}
