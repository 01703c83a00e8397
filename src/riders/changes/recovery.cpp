#include "riders/changes/recovery.h"

#include "common/stored_names.h"
#include "platform/attempted.h"
#include "platform/files/paths.h"
#include "platform/text/in_lines.h"
#include "racedata/arrivals/results_beside_copy.h"
#include "racedata/backups.h"
#include "racedata/bibs/awaited_riders.h"
#include "racedata/bibs/kept_places.h"
#include "racedata/clubs/same_club.h"
#include "racedata/clubs/timed_clubs.h"
#include "racedata/entries/paired_riders.h"
#include "racedata/ranking/ranking.h"
#include "racedata/ranking/sprints_by_race.h"
#include "racedata/timing/arrival_file.h"
#include "racedata/timing/kept_starts.h"
#include "racedata/track/event_entries.h"
#include "racedata/track/track_events.h"
#include "riders/other_stages.h"
#include "riders/texts.h"
#include "setup/scales/special_scales.h"

#include <algorithm>

namespace riders {

using racedata::hasCrossedTheLine;
using racedata::KnownRider;
using racedata::Rider;

namespace {

QStringList bibsOf(const std::vector<Rider>& riders)
{
    QStringList bibs;
    for (const Rider& rider : riders)
        if (rider.dorsal > 0)
            bibs.append(QString::number(rider.dorsal));
    bibs.removeDuplicates();
    return bibs;
}

/// A deletion has taken them out of the whole stage race, a backup brings them back to one stage.
QStringList missingInOtherStages(const common::Race& stage, const std::vector<Rider>& returning)
{
    QStringList remarks, missing;
    for (const QString& path : returning.empty() ? QStringList() : databasesOfTheTour(stage)) {
        if (platform::nameOf(path) != files::raceDatabase)
            continue; // the master gets them when the list is left
        platform::attempted(remarks, [&] {
            const racedata::PairedRiders pairs(KnownRider::allOf(stage.database(), tables::riders),
                KnownRider::allOf(platform::Database(path), tables::riders), racedata::PairedRiders::Lists::ofOneRace);
            std::vector<Rider> lacking;
            std::ranges::copy_if(
                returning, std::back_inserter(lacking), [&](const Rider& rider) { return !pairs.rowOf(rider.id); });
            if (const QStringList bibs = bibsOf(lacking); !bibs.isEmpty())
                missing.append(platform::nameOf(platform::folderOf(path)) + ": " + bibs.join(", "));
        });
    }
    if (!missing.isEmpty())
        remarks.append(text::missingInOtherStages.with(missing.join("; ")));
    return remarks;
}

/// A deletion has taken them out of their events too, and no copy knows of these.
QString missingInEvents(const common::Race& meeting, const std::vector<Rider>& returning)
{
    const QStringList events = racedata::eventTables(meeting);
    std::vector<Rider> missing;
    std::ranges::copy_if(returning, std::back_inserter(missing), [&](const Rider& rider) {
        return std::ranges::none_of(events,
            [&](const QString& event) { return racedata::buscaCorredorProva(meeting.database(), event, rider.DNI); });
    });
    return events.isEmpty() || missing.empty()
        ? QString()
        : text::missingInEvents.with(bibsOf(missing).join(", "), text::trackEntries);
}

/// A copy from the break between the runs of a downhill knows the first one alone.
QString withoutSecondRun(const common::Race& race, std::vector<Rider> returning)
{
    const bool isSecondRunRidden = racedata::startAlone(race)
        && (!racedata::arrivalFile(race, {.serie = 2}).read().empty()
            || racedata::countRows(race.database(), tables::riders, {"temps2<>''", {}}) > 0);
    std::erase_if(
        returning, [](const Rider& rider) { return !hasCrossedTheLine(rider.retirat) || !rider.temps2.isEmpty(); });
    return isSecondRunRidden && !returning.empty() ? text::backWithoutSecondRun.with(bibsOf(returning).join(", "))
                                                   : QString();
}

}

QString recuperaCopiaSeguretat(const RiderTable& table, const QString& backup, racedata::CopiedResults wanted)
{
    const auto restore
        = [&](platform::Transaction& transaction) { racedata::replaceByBackup(transaction, table.name(), backup); };
    if (!table.isRace())
        return table.store(restore);

    common::Race& race = *table.race();
    QStringList remarks;
    std::vector<Rider> returning;
    using common::Change;
    race.store(Change::riders | Change::finishes | Change::places, [&](platform::Transaction& transaction) {
        const RecoveryChanges changes = changesWith(table, backup);
        returning = changes.returning;
        QList<int> leaving;
        for (const Rider& rider : changes.leaving)
            leaving.append(rider.id);
        // Those who come back stand in the list from here on, and have no results of now.
        racedata::ResultsBesideCopy results(transaction, race, backup, wanted);
        remarks.append(racedata::tornaInscrits(transaction, backup));
        remarks.append(racedata::esborraInscrits(transaction, table.name(), racedata::Condition::riders(leaving)));
        const QStringList deletedBefore = bibsOf(changesWith(table, backup).returning);
        racedata::FilesByBib files(transaction);
        racedata::TimedClubs clubs(transaction);
        racedata::StartsBesideCopy starts(transaction, race, backup); // also of those who have just left
        restore(transaction);
        // Starts follow results, as who has another start than he had then gets another time.
        remarks << results.follow() << files.follow(racedata::BibMoves::Missing::mayReturn, racedata::NewBibs::ofCopy)
                << clubs.follow() << starts.follow() << racedata::returnPlaces(transaction, deletedBefore)
                << racedata::givePointsOfSprints(transaction, race, setup::sprintScale(race.installation()));
        remarks.append(racedata::returnTimedClubs(transaction, race, backup)); // under the names that they have again
    });
    remarks += missingInOtherStages(race, returning);
    remarks << missingInEvents(race, returning) << withoutSecondRun(race, returning);
    return platform::inLines(remarks);
}

}
