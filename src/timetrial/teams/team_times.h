#pragma once
#include "common/race/race.h"
#include "racedata/timing/starter.h"

/// What the riders of a team get of its time. Whoever was dropped has a time of his own, which counts as far as the
/// race lets it.
namespace timetrial {

inline constexpr int hundredths = 10; ///< milliseconds: the times of teams have no thousandths

/// Whoever has withdrawn rides for nobody.
bool ridesFor(const racedata::Starter& rider, const QString& club);
/// By how much a rider's time may be longer than his team's; nothing where the race does not limit it.
std::optional<common::RaceTime> delayCounted(const common::RegistreCursa& record);
/// From his start to his arrival, which a rider keeps as long as another time counts for him.
std::optional<common::RaceTime> riddenHimself(const racedata::Starter& rider);
/// `time` is what counts for him, `own` what he has ridden himself, if that is known.
void giveTime(racedata::Starter& rider, common::RaceTime time, std::optional<common::RaceTime> own);

/// The riders of a team arrive with its time, as far as the race passes that on. `former` is the team as it was until
/// now: who has another time than it had was dropped. His own time follows the team's start, and never goes before the
/// team's. Gives the bibs of riders whose own time has changed.
QStringList giveTeamTime(platform::Transaction& transaction, const common::RegistreCursa& record,
    const racedata::Starter& former, const racedata::Starter& team);
/// The race passes the times of these teams on otherwise than its `former` record said: whoever was dropped gets what
/// his own time counts now.
void countOwnTimesAgain(platform::Transaction& transaction, const common::RegistreCursa& former,
    const common::RegistreCursa& record, const racedata::Starters& teams);
/// The team has no time any more, nor have its riders. Who was dropped has his own again when the team gets another.
/// The order in which they came stays.
void takeTeamTime(
    platform::Transaction& transaction, const common::RegistreCursa& record, const racedata::Starter& former);

}
