#pragma once
#include "common/race/race.h"
#include "common/series/registre_challenge.h"
#include "common/values/times.h"
#include "racedata/event_race.h"
#include "racedata/ranking/passes.h"

/// Seconds that a stage race takes off the time of its first riders, at the finish and at passes.
namespace racedata {

/// `bonifTemps` is the sum of a rider's bonuses, those given by hand among them; empty without any.
template <class Entry>
void sumaBonificacions(Entry& rider)
{
    common::RaceTime sum;
    for (const QString* bonus :
        {&rider.bonifManual, &rider.bonifMeta, &rider.bonifMV, &rider.bonifMont, &rider.bonifES})
        sum = sum + common::RaceTime::storedOrZero(*bonus);
    rider.bonifTemps = sum > common::RaceTime() ? sum.text() : QString();
}

/// What penalty and bonuses add to a rider's time; negative when they take from it.
template <class Entry>
common::RaceTime addedToTime(const Entry& rider)
{
    return common::RaceTime::storedOrZero(rider.penalTemps) - common::RaceTime::storedOrZero(rider.bonifTemps);
}

/// The settings of a stage race list the seconds of each bonus with two digits a place. `place` begins with 1.
int bonusSeconds(const QString& list, int place);

/// False where the race belongs to a stage race or a series by time: those count bonuses and penalties themselves.
bool countsBonuses(const common::Race& race);

/// Builds the automatic bonuses anew, from the arrivals in each of the races and from the passes in the event's
/// folder, and every rider's sum. `settings` are those of the stage race; without them, in a
/// stage without bonuses and in time trials only those given by hand are left.
void posaBonificacions(std::vector<Rider>& riders, const std::vector<EventRace>& races,
    const common::RegistreCursa& record, common::RaceKind kind, const common::RegistreChallenge& settings,
    const QString& folder);
/// The same for the stored riders of an event.
void posaBonificacions(platform::Transaction& transaction, const common::Race& race, common::RaceKind kind);
/// After each entry at the finish or a pass, which no damaged settings of the series may refuse: without them the
/// bonuses stay until the finish is left, and that tells it. True when some have changed.
bool renewBonuses(platform::Transaction& transaction, const common::Race& race, common::RaceKind kind);

}
