#include "riders/changes/leaving.h"

#include "common/race/race_folder.h"
#include "common/race/unfinished_work.h"
#include "common/stored_names.h"
#include "common/values/names.h"
#include "platform/attempted.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/entries/handed_entries.h"
#include "racedata/entries/letters.h"
#include "racedata/entries/marks.h"
#include "racedata/entries/merged_entries.h"
#include "racedata/entries/rider_counts.h"
#include "racedata/entries/transponders.h"
#include "racedata/ranking/resets.h"
#include "racedata/timing/start_offsets.h"
#include "riders/change_of_riders.h"
#include "riders/changes/repeated_bibs.h"
#include "riders/entry/category_choice.h"
#include "riders/exchange/export_files.h"
#include "riders/listings/registration_list.h"
#include "riders/teams/team_reports.h"
#include "riders/texts.h"
#include "setup/race/store_race.h"

namespace riders {

using platform::attempted;
using platform::joined;

namespace {

/// An emptied list leaves the copies as they are: they are all that is left of it. So does one that has lost its finish
/// with the copy that has it; the file holds no results.
void desaCopiesSeguretat(const RiderTable& table, const QString& path, QStringList& problems)
{
    attempted(problems, [&] {
        if (table.isEmpty())
            return;
        table.store([&](platform::Transaction& transaction) {
            racedata::completaCodisAmbDNI(transaction, table.name());
            table.backUp(transaction);
        });
        ListRows riders = readByNames(table.database(), table.name());
        std::ranges::sort(riders, {}, &ListedRider::id);
        platform::writeLines(path, exportarCorredorsCSV(riders));
    });
}

/// "4 (MA-40), 5 (JUNIO)" in a sentence; empty when there is nobody else.
QString outgrownCategories(const RiderTable& table, const std::vector<racedata::Rider>& leftSo)
{
    QStringList riders;
    for (const racedata::Rider& rider : outgrownRiders(table))
        if (std::ranges::find(leftSo, rider.id, &racedata::Rider::id) == leftSo.end())
            riders.append(QString("%1 (%2)").arg(
                rider.dorsal > 0 ? QString::number(rider.dorsal) : common::shownName(rider), rider.categoria));
    return riders.isEmpty() ? QString() : text::categoriesOutgrown.with(riders.join(", "));
}

void handToOtherStages(common::Race& race, QStringList& problems)
{
    const QString tour = race.folderAround();
    // Another computer may go on typing meanwhile.
    const std::vector<racedata::Rider> riders = racedata::readEntries(race.database());
    QStringList reached, missed;
    const auto into = [&](const QString& folder, const QString& file, auto merge, auto planOf) {
        const QString path = joined(folder, file);
        if (!platform::exists(path) || platform::realPath(path) == platform::realPath(race.file(files::raceDatabase)))
            return;
        const bool isReached = attempted(problems, [&] {
            platform::Database database(path);
            const racedata::EventPlan plan = planOf();
            platform::Transaction transaction(database);
            ChangeOfRiders change(transaction, plan);
            merge(race.database(), transaction);
            racedata::forgetHandedEntries(transaction);
            const QStringList remarks = change.follow();
            transaction.commit();
            for (const QString& remark : remarks)
                problems.append(platform::nameOf(folder) + ": " + remark);
        });
        (isReached ? reached : missed).append(platform::nameOf(folder));
    };
    into(tour, files::seriesDatabase, racedata::copiaInscripcioChallenge, [] { return racedata::EventPlan(); });
    // The first stage is where everybody is entered; it takes nothing from the others.
    for (const QString& stage : common::raceFolderNames(tour).mid(1)) {
        const QString folder = joined(tour, stage);
        into(folder, files::raceDatabase, racedata::sincronitzaInscripcio,
            [&] { return racedata::EventPlan::of(common::Race(race.installation(), folder)); });
    }
    attempted(problems, [&] {
        race.store({}, [&](platform::Transaction& transaction) {
            racedata::keepNoteOfMissed(transaction, missed);
            racedata::forgetNoteOfMissed(transaction, reached);
            racedata::noteHandedEntries(transaction, riders);
        });
    });
}

}

QStringList writeListFiles(const RiderList& list, const common::Installation& installation)
{
    QStringList problems;
    if (!list.table().isRace())
        return problems;
    const common::Folders& folders = installation.folders();
    attempted(problems, [&] {
        for (const auto& file : listsOnLeaving(ListingSource::of(list, installation)))
            attempted(problems, [&] {
                platform::writeRenewable(joined(folders.impresio, file.first), platform::bytesOf(file.second));
            });
    });
    for (const RegistrationFile file : registrationFiles)
        attempted(problems, [&] { writeRegistrationFile(file, list.rows(), list.setting().record, folders); });
    return problems;
}

std::vector<racedata::Rider> outgrownRiders(const RiderTable& table)
{
    static const auto columns
        = racedata::columnsNamed<racedata::Rider>({"dorsal", "nom", "cognom1", "categoria", "codiUCI"});
    auto riders = racedata::readRows<racedata::Rider>(table.database(), table.name(), columns, " ORDER BY dorsal");
    const auto categories = racedata::categoriesOpenTo(table.database(), {});
    std::erase_if(riders, [&, season = table.season()](const racedata::Rider& rider) {
        return !hasOutgrownCategory(rider, categories, season);
    });
    return riders;
}

QStringList leaveList(const RiderTable& table, QDate day, const std::vector<racedata::Rider>& leftSo)
{
    QStringList problems;
    if (!table.isRace()) {
        desaCopiesSeguretat(
            table, joined(platform::folderOf(table.database().path()), "copia seguridad Master.txt"), problems);
        return problems;
    }
    common::Race& race = *table.race();
    attempted(problems, [&] {
        table.store([&](platform::Transaction& transaction) {
            // Only federated riders enter such a race, and all of them compete.
            if (race.record().tipusLlicencies == "F") {
                racedata::posaCamp(transaction, tables::riders, "competicion", "C");
                racedata::posaCamp(transaction, tables::riders, "federado", "F");
            }
            // A meeting that is classified has who is.
            if (race.isTrackMeeting() && racedata::countRows(transaction, tables::riders, {"clasificacio>0", {}}) == 0)
                racedata::reinicia(transaction, tables::riders, {"retirat", "etapaRet"});
            racedata::actualitzaValidesaTransponders(transaction, tables::riders, day);
        });
    });
    desaCopiesSeguretat(table, race.file("copia seguridad Inscripció.txt"), problems);
    attempted(problems, [&] {
        racedata::countRiders(race); // those who were classified may have left the list
        setup::escriureCapcalera(race, race.record());
    });
    attempted(problems, [&] { refreshTeams(race); });
    if (race.record().isStageRace())
        handToOtherStages(race, problems);
    if (const QString repeated = comprovaDorsalsRepetits(race); !repeated.isEmpty())
        problems.append(repeated);
    attempted(problems, [&] {
        if (const QString outgrown = outgrownCategories(table, leftSo); !outgrown.isEmpty())
            problems.append(outgrown);
    });
    return problems;
}

void leaveInterruptedList(const common::Race& race)
{
    if (!race.record().isStageRace())
        return;
    const QString tour = race.folderAround(), first = joined(tour, common::raceFolderNames(tour).value(0));
    QStringList problems;
    common::UnfinishedWork::makeUpFor(first, common::Job::registrations, [&] {
        const auto stage = std::make_shared<common::Race>(race.installation(), first);
        problems
            = leaveList(RiderTable(stage, RiderTable::OtherStages::getTheWholeList), ListSetting::of(*stage, {}).day());
    });
    if (!problems.isEmpty())
        throw platform::Failure(problems.join('\n'));
}

}
