#include "riders/changes/recovery.h"

#include "common/stored_names.h"
#include "platform/attempted.h"
#include "platform/files/paths.h"
#include "racedata/arrivals/results_beside_copy.h"
#include "racedata/backups.h"
#include "racedata/bibs/awaited_riders.h"
#include "racedata/bibs/kept_places.h"
#include "racedata/entries/paired_riders.h"
#include "racedata/entries/same_club.h"
#include "racedata/entries/timed_clubs.h"
#include "racedata/laps/lap_files.h"
#include "racedata/ranking/ranking.h"
#include "racedata/ranking/sprints_by_race.h"
#include "racedata/timing/arrival_file.h"
#include "racedata/timing/kept_starts.h"
#include "racedata/track/event_entries.h"
#include "racedata/track/track_events.h"
#include "riders/other_stages.h"
#include "riders/texts.h"
#include "setup/scales/special_scales.h"

#include <QSet>

#include <algorithm>

namespace riders {

using racedata::hasCrossedTheLine;
using racedata::KnownRider;
using racedata::Rider;

namespace {

const QStringList enteredAtFinish = {"penalTemps", "bonifManual"}; ///< laps do not change them
/// No places, points and totals, which a classification may have changed since.
const QStringList enteredResult
    = QStringList{"retirat", "temps", "centesimes", "temps2", "centesimes2"} + enteredAtFinish;

bool isOut(const Rider& rider)
{
    return rider.retirat == racedata::Status::withdrawn;
}

/// What a backup changes for somebody who stays in the list: from what he has now to what he had then.
class ChangesOfRider {
public:
    ChangesOfRider(const common::Race& race, const QString& backup, racedata::CopiedResults wanted)
        : race_(race)
        , bringsResults_(racedata::haveResultsInCopies(race, wanted))
        , lapsDecide_(!racedata::bibsWithLaps(race.folder()).empty())
        , startAlone_(racedata::startAlone(race))
    {
        for (const auto& [now, then] : racedata::returningClubs(race, backup)) {
            if (!now.temps.isEmpty() && std::tie(now.temps, now.centesimes) != std::tie(then.temps, then.centesimes))
                timedOtherwise_.insert(racedata::clubKey(now.club));
            if (!now.tempsSortida.isEmpty() && now.tempsSortida != then.tempsSortida)
                startingOtherwise_.insert(racedata::clubKey(now.club));
        }
    }

    bool losesArrival(const Rider& now, const Rider& then) const
    {
        const bool losesSecondRun = startAlone_ && !now.temps2.isEmpty() && then.temps2.isEmpty();
        return bringsResults_ && !lapsDecide_
            && (losesSecondRun || (hasCrossedTheLine(now.retirat) && !hasCrossedTheLine(then.retirat)));
    }

    bool losesWithdrawal(const Rider& now, const Rider& then) const
    {
        return bringsResults_ && isOut(now) && !isOut(then);
    }

    bool finishesOtherwise(const Rider& now, const Rider& then) const
    {
        static const auto result = racedata::columnsNamed<Rider>(enteredResult);
        static const auto besideLaps = racedata::columnsNamed<Rider>(enteredAtFinish);
        return (bringsResults_ || racedata::getsTimesBack(race_, now, then)) && hasCrossedTheLine(now.retirat)
            && (!racedata::tied(now, then, lapsDecide_ ? besideLaps : result)
                || timedOtherwise_.contains(racedata::clubKey(now.club)));
    }

    bool startsOtherwise(const Rider& now, const Rider& then) const
    {
        const bool hadStarts = !now.tempsSortida.isEmpty() && !then.tempsSortida.isEmpty();
        return (startAlone_ && hadStarts && now.tempsSortida != then.tempsSortida)
            || startingOtherwise_.contains(racedata::clubKey(now.club));
    }

private:
    const common::Race& race_;
    bool bringsResults_;
    bool lapsDecide_;
    bool startAlone_;
    std::set<QString> timedOtherwise_, startingOtherwise_; ///< clubs of a team time trial, by their keys
};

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
    const bool isSecondRunRidden
        = racedata::startAlone(race) && !racedata::arrivalFile(race, {.serie = 2}).read().empty();
    std::erase_if(
        returning, [](const Rider& rider) { return !hasCrossedTheLine(rider.retirat) || !rider.temps2.isEmpty(); });
    return isSecondRunRidden && !returning.empty() ? text::backWithoutSecondRun.with(bibsOf(returning).join(", "))
                                                   : QString();
}

}

RecoveryChanges changesWith(const RiderTable& race, const QString& backup, racedata::CopiedResults wanted)
{
    RecoveryChanges changes;
    if (!race.database().hasTable(backup))
        return changes;
    const auto columns = racedata::columnsNamed<Rider>(
        QStringList{"numCursa", "dorsal", "nom", "cognom1", "cognom2", "DNI", "club", "tempsSortida"} + enteredResult);
    const auto copied = racedata::readRows<Rider>(race.database(), backup, columns, " ORDER BY dorsal");
    QHash<int, const Rider*> rows;
    for (const Rider& row : copied)
        rows.insert(row.id, &row);
    const auto pairs = racedata::PairedRiders::withCopy(race.database(), backup);
    const ChangesOfRider changed(*race.race(), backup, wanted);
    QSet<int> staying;
    for (const Rider& rider : racedata::readRows<Rider>(race.database(), race.name(), columns, " ORDER BY dorsal")) {
        const auto row = pairs.rowOf(rider.id); // two entries of one rider need two there
        if (!row) {
            changes.leaving.push_back(rider);
            continue;
        }
        staying.insert(rider.id);
        const Rider& then = *rows[*row];
        if (changed.losesArrival(rider, then))
            changes.losingArrival.push_back(rider);
        else if (changed.losesWithdrawal(rider, then))
            changes.losingWithdrawal.push_back(rider);
        else if (changed.finishesOtherwise(rider, then))
            changes.finishingOtherwise.push_back(rider);
        if (changed.startsOtherwise(rider, then))
            changes.startingOtherwise.push_back(rider);
    }
    std::ranges::copy_if(
        copied, std::back_inserter(changes.returning), [&](const Rider& row) { return !staying.contains(row.id); });
    return changes;
}

QString recuperaCopiaSeguretat(const RiderTable& table, const QString& backup, racedata::CopiedResults wanted)
{
    const auto restore = [&](platform::Transaction& transaction) {
        racedata::recuperaCopiaSeguretat(transaction, table.name(), backup);
    };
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
    remarks.removeAll({});
    return remarks.join(u'\n');
}

}
