#pragma once
#include "mtb/race/lap_book.h"
#include "mtb/race/timed_race.h"

namespace mtb {

/// How the console times, kept in the race's folder for all races of the event.
struct LapOptions {
    bool canviVoltaAutomatic = false; ///< a rider who passes again opens the next lap
    bool withoutTimes = false;
    bool noClasVoltaPerduda = false; ///< lapped riders are not classified
    bool warnsOfLapChange = true;
    bool classifiesAll = false; ///< also those who have not passed in their last lap
    bool thousandths = false;
    bool showsFinishing = false;
    bool packs = false; ///< riders who pass close together get one time
    bool singleEntry = false; ///< the lap never changes: one list holds every pass
    bool categoryPlaces = true;
    bool bigClockOpen = false;
    enum class ResultsScreen { off, here, elsewhere };
    ResultsScreen resultsScreen = ResultsScreen::off;
    int source = 0; ///< of the bibs; 0 the keyboard
    common::RaceTime tempsMinimVolta = common::RaceTime::ofSeconds(120);

    static LapOptions read(const common::Race& race);
    /// What one race of the event begins with. Whether it has a single entry is its own affair; as long as nobody has
    /// said so for it, its passes tell.
    static LapOptions of(const common::Race& race, const TimedRace& timed, const LapBook& book);
    /// For a console that knows those of its race: what others have stored for it. Nothing when none are stored, or the
    /// drive is out of reach.
    static std::optional<LapOptions> readStored(
        const common::Race& race, const TimedRace& timed, const LapOptions& known);
    /// Only what differs from `before`: the rest stays stored as other races and computers need it.
    void storeChanges(const common::Race& race, const TimedRace& timed, const LapOptions& before) const;

    /// These with what `after` has changed.
    LapOptions withChanges(const LapOptions& before, const LapOptions& after) const;
    /// These, but riders are ranked as by the other. How passes are taken, and the screens, are each console's own.
    LapOptions rankingLike(const LapOptions& other) const;

    /// A race that never changes its lap.
    bool hasOneList(const TimedRace& timed) const { return singleEntry || timed.laps == 1; }
    /// Whoever passes again opens the next lap, at once or after a question. Else the operator alone does.
    bool ridersOpenLaps() const { return canviVoltaAutomatic || warnsOfLapChange; }
    /// What a race begins with when it is opened, whatever was stored.
    LapOptions fittedTo(const TimedRace& timed) const;

    bool operator==(const LapOptions&) const = default;
};

/// "hh:mm", as the shortest lap is typed and stored, or its four figures alone; nothing for anything else.
std::optional<common::RaceTime> parseShortestLap(const QString& text);
/// The same, but that of a change of shoes, which nobody types, as "hh:mm:ss".
QString shortestLapText(common::RaceTime time);

}
