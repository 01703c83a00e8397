#pragma once
#include "mtb/race/lap_race.h"

namespace mtb {

/// A pass as the list of its lap shows it.
struct PassRow {
    Place place;
    DadesPas pass;
    QString gap; ///< to the lap's reference pass; in a race with a single entry the leader's laps
    bool outOfOrder = false; ///< its time and a neighbour's contradict their places
    bool withdrawn = false;
    bool isOfNobody = false; ///< no rider of the race carries its bib, though one may have when he passed
    int otherRace = 0; ///< of the event, in which its rider rides; the pass has his name here
    int furtherLap = 0; ///< which of his laps its rider has ended with a repeated read; the pass has his name here
    // In a race with a single entry:
    bool afterFinish = false; ///< the rider had all his laps already
    bool countsTwice = false; ///< as `countsTwice` says

    /// It is nobody's lap as it stands, or it may be none.
    bool isMarked() const
    {
        return otherRace == 0
            && (pass.kind() != DadesPas::Kind::rider || isOfNobody || furtherLap > 0 || afterFinish || countsTwice);
    }
};

bool lacksTime(const DadesPas& pass);
/// Their times contradict their places.
bool isOutOfOrder(const DadesPas& ahead, const DadesPas& behind);

std::vector<PassRow> omplirPassosVolta(const LapRace& race, int lap);

/// Whose pass it is had all his laps before: either he has passed behind his finish, or one of his passes is not his.
/// With a list for each lap only if it lies a whole one behind.
bool isPassTooMany(const LapRace& race, Place place);

/// False for a repeated read, unless its rider has ridden a further lap with it.
bool countsAsLap(const LapRace& race, Place place);

/// Told here, while the list is filled by the computer of a point on the course, which has not seen the rider: he may
/// have come home already.
bool mayBeFinish(const LapRace& race, Place place);

/// The last one that counts of the same bib ahead of it in the list; nothing without one.
const DadesPas* earlierPass(const LapRace& race, Place place);

/// With a single entry: the rider has another lap, though seconds after the last. As a rule his bib was typed twice.
bool countsTwice(const LapRace& race, Place place);

/// The passes that are neither marked nor empty.
int passosInscrits(const LapPasses& passes);

/// The next place of the bib behind `after`, going round to the head of the list; 0 when it has none.
int buscaDorsalVolta(const LapPasses& passes, int dorsal, int after = 0);

/// What tells a pass from the others; its place, its name and its laps may change.
bool isSamePass(const DadesPas& pass, const DadesPas& other);

/// The pass as if no time had been taken.
DadesPas withoutTime(DadesPas pass);

/// Where the pass stands by now that stood at `place`: chip reads may have gone in ahead of it, and another computer
/// may have put the lap right. Place 0 once it is gone.
Place placeNow(const LapBook& book, Place place, const DadesPas& pass);

/// The pass that a correction is about, from the moment it is pointed at.
class ChosenPass {
public:
    /// `pass` is what stands there; nothing in a lap without passes.
    ChosenPass(Place place, const DadesPas* pass);

    /// Where it stands by now. A Failure when somebody else has put it right since.
    Place in(const LapBook& book) const;

private:
    Place place_;
    std::optional<DadesPas> pass_;
};

}
