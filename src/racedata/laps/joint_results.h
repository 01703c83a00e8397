#pragma once
#include "racedata/event_race.h"
#include "racedata/rider.h"

#include <set>

/// The results of a lap race from its two sources, the laps and the finish entry, made one. This works on lists of
/// riders; when a race has which results, and where the others wait, `finish_and_laps.h` knows.
namespace racedata {

/// What a console works out and stores.
const Columns<Rider>& lapResultColumns();

/// In what the finish entry corrects and no classification changes, but for the time limit. How many laps somebody
/// lacks who has not arrived follows from his category.
bool haveSameResult(const Rider& a, const Rider& b);
void giveResult(Rider& rider, const Rider& from);
/// The same riders with their results of another time. Whoever was unknown then had none.
std::vector<Rider> withResultsOf(const std::vector<Rider>& other, std::vector<Rider> riders);
/// Their places in the list.
std::vector<size_t> ridingIn(const EventRace& race, const std::vector<Rider>& riders);

/// The bibs of those whose result was entered or corrected at the finish, and of whom the laps say something else.
struct Corrections {
    std::set<int> kept;
    std::set<int> overruled; ///< as the laps say something new
};

struct JointResults {
    std::vector<Rider> riders;
    Corrections corrections;
};
/// What the laps say `now` is joined with the finish, which has corrected what they said `then`.
JointResults joinResults(const common::Race& event, const std::vector<Rider>& finish, const std::vector<Rider>& then,
    const std::vector<Rider>& now);

}
