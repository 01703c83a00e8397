#pragma once
#include "common/values/category_set.h"
#include "racedata/rider.h"
#include "track/meeting/meeting.h"
#include "track/meeting/scoring.h"

/// The general classifications of a meeting, which stand in the registration list. Each function stores all or nothing.
namespace track {

/// Classifies and scores every event of the group anew, and adds up each rider's points and places, and ranks all
/// categories together.
Standings classificaGrup(const Meeting& meeting, const Group& group, const Scorers& scorers);

struct GeneralTotal {
    Standings ranked;
    std::vector<const Group*>
        cleared; ///< whose points have been cleared: they add none until they are classified again
    QStringList repeated; ///< events that score for several groups, and count once for each
};
/// Computes the four groups anew, adds them up, and ranks likewise.
GeneralTotal sumaPuntsPista(const Meeting& meeting, const Scorers& scorers);
/// Either of them, the total without a group, as it would be now. Nothing is stored.
Standings generalAsItStands(const Meeting& meeting, const Group* group, const Scorers& scorers);
/// The whole meeting, as the race that it is for the results desk and for a series, whatever groups were looked at
/// before. It begins with the first group that has events, as its own general classification ranks it. Who has ridden
/// in none of these follows with the points of the next group: women with events of their own, say.
void classifyAsRace(const Meeting& meeting);
/// The same for riders who have been read. Nothing is stored.
void countAsRace(const Meeting& meeting, std::vector<racedata::Rider>& riders);
/// The counts of places stay.
void esborraPuntsGrup(common::Race& race, const Group& group);

/// Ranks the riders of these categories (none: all) by points, then by countback, stores their places, and answers them
/// in that order.
Standings classificaReunio(
    common::Race& race, const Tally& tally, const Scorers& scorers, const common::CategorySet& categories = {});

}
