#pragma once
#include "mtb/race/lap_race.h"

namespace mtb {

/// The lap that was in work then, as its passes tell.
int lapAt(const LapBook& book, common::RaceTime time);

/// Of the passes that an official has taken out or given away. Each belongs to the lap that was in work then.
void changeCorrected(const LapRace& race, const std::function<void(DadesPas&)>& change);

/// A pass that was told late has begun its lap there: whoever came behind it stands in the lap before, and goes along.
void takeLaterAlong(LapRace& race, Place first);

/// The official opens the next lap, perhaps late: whoever has ended another lap in the lap in work, sooner than the
/// shortest lap, begins it. Where an official has moved passes there already, these alone begin it.
void beginNextLap(LapRace& race);

/// Where whoever passes again opens the next list: all of them as their passes would have opened them, had these been
/// entered when the riders came. A start that was wrong has opened others. They stay as they are where somebody's
/// result would change, as without a pass that was deleted after it had opened a list.
void openListsAnew(LapRace& race);
/// Passes that were told late could open none. Once somebody has several laps in a list they are opened anew, whatever
/// results change.
using IsLap = std::function<bool(const DadesPas&)>;
void openListsByTimes(LapRace& race, const IsLap& isLap);

/// Whoever heads the list stands in the one before, too: by passing again he has begun the lap.
bool isOpenedByRider(const LapBook& book, int lap);

/// Once the wrong bib is right that had opened a list by an automatic change of lap. All that follow were opened too
/// early as well, and are opened anew by the right bibs.
void closeListOpenedByMistake(LapRace& race);

}
