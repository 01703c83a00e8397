#pragma once
#include "challenge/computation/race_rows.h"
#include "platform/reached.h"

#include <functional>

/// From the folders of a series' races to its standings, without a window. Standings are always worked out from race 1
/// on, so adding a race, adding it again and computing everything anew cannot differ.
namespace challenge {

struct Computation {
    int lastRace = 1; ///< to count, from 1; before the first there are no standings
    /// The last race is still being ridden: its passes count, its finish order does not.
    bool senseArribada = false;
    /// Hears how many steps are done; false gives the computation up, and nothing has changed.
    platform::Reached goOn = {};
    /// The operator is told again what he has heard of earlier races. Else he hears only of those that the stored
    /// standings lack, or hold otherwise.
    bool tellsAgain = false;

    /// False when it is given up. After the races come two steps: the totals, and their reports.
    bool goesOn(int done) const { return !platform::isGivenUp(goOn, done, lastRace + 2); }
};

struct Computed {
    Standings standings; ///< ranked, with prizes
    QStringList remarks; ///< for the operator
};

/// Only reads. Throws a Failure that names the race that is locked, damaged or not classified; nothing when given up.
std::optional<Computed> calculaChallenge(const common::Series& series, const Computation& computation);

/// The standings while a race is being ridden, for those who only look on. The races before it are read once.
class StandingsOfToday {
public:
    /// Throws a Failure that names the earlier race that cannot be read or is not classified.
    StandingsOfToday(const common::Series& series, int race);

    /// For the operator: which of the races before it must be classified again.
    const QStringList& remarks() const { return before_.remarks; }

    struct WithRace {
        Standings standings; ///< riders only, and not ranked
        common::RegistreCursa divided; ///< the race whose courses the general has
    };
    /// `today` are the riders of the race with the places and times that they have now.
    WithRace with(
        const common::Series& series, const QString& raceFolder, const std::vector<racedata::Rider>& today) const;

private:
    SeriesRows before_;
};

}
