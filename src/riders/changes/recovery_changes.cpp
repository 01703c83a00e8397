#include "riders/changes/recovery_changes.h"

#include "racedata/backups.h"
#include "racedata/clubs/same_club.h"
#include "racedata/clubs/timed_clubs.h"
#include "racedata/entries/paired_riders.h"
#include "racedata/laps/lap_files.h"
#include "racedata/ranking/ranking.h"
#include "racedata/timing/kept_starts.h"

#include <QSet>

#include <algorithm>

namespace riders {

using racedata::hasCrossedTheLine;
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

}
