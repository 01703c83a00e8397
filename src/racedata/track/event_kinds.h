#pragma once
#include "common/race/registre_cursa.h"
#include "platform/text/text.h"

#include <algorithm>
#include <array>
#include <vector>

/// The kinds of event of a track meeting, and all in which they differ.
namespace racedata {

/// What puts one rider before another.
enum class Criterion {
    fewerLaps,
    morePoints,
    moreFirsts,
    moreSeconds,
    higherMarks, ///< of the rounds of a tournament
    lessTime,
    earlierArrival,
    laterOut,
    earlierStart,
    lowerBib,
};

/// What a result consists of.
enum class ResultPart { bib, time, laps, points, sprintsWon, marks, arrival };

inline bool isAmong(ResultPart part, const std::vector<ResultPart>& parts)
{
    return std::ranges::count(parts, part) > 0;
}

/// How an event is ridden and decided. Several kinds may share one, as 500 m and kilometre do.
struct Discipline {
    enum class Name { sprint, timed, pursuit, points, madison, elimination, keirin, scratch, unknown };

    Name name;
    std::vector<Criterion> order; ///< of a points race or Madison it is that of its `PointsRules`, and so are the ties
    std::vector<Criterion> ties; ///< neighbours who are level in all of these share a place
    std::vector<ResultPart> shown; ///< in the grid
    std::vector<ResultPart> typed; ///< after the bib, in this order
    std::vector<ResultPart> printed;
    std::vector<ResultPart> corrected; ///< what the operator may change in a row; `arrival` stands for a dead heat

    bool operator==(Name other) const { return name == other; }
    bool isRiddenForPoints() const { return name == Name::points || name == Name::madison; }
    /// Everybody rides against the clock, and nobody comes in with another.
    bool isDecidedByTimes() const { return name == Name::timed || name == Name::pursuit; }
    /// The operator ticks which of `typed` he is asked for.
    bool hasOptionalBoxes() const { return isRiddenForPoints() || name == Name::scratch || isDecidedByOrder(); }
    /// Until he does, bib follows bib.
    bool isDecidedByOrder() const { return name == Name::sprint || name == Name::keirin; }
};

struct TrackEventKind {
    platform::Text nom;
    const char* prefix; ///< "Velocidad_": begins the keys of its events
    int common::RegistreCursa::*nombre; ///< how many of it the meeting holds
    const Discipline& discipline;
    const char* distance = ""; ///< over which it is timed, as lists print it
    int metres = 200; ///< no ride is shorter
    bool offered = true; ///< the events for teams cannot be chosen
};
const std::array<TrackEventKind, 13>& trackEventKinds();

/// By the event's key, "Scratch_2". A key of no kind is ordered by time, then arrival.
const TrackEventKind& kindOfEvent(const QString& clau);
inline const Discipline& disciplineOf(const QString& clau)
{
    return kindOfEvent(clau).discipline;
}
/// A flying 200 m, whose times can seed a sprint.
bool seedsSprints(const QString& clau);

}
