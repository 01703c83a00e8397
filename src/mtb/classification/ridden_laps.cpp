#include "mtb/classification/ridden_laps.h"

#include "mtb/classification/lap_pace.h"
#include "mtb/classification/passes_in_order.h"
#include "mtb/classification/takings.h"
#include "mtb/classification/typed_again.h"
#include "mtb/kind_rules.h"
#include "mtb/passes/pass_times.h"
#include "mtb/race/lap_race.h"

#include <map>

namespace mtb {

using common::RaceTime;
using racedata::Status;

namespace {

/// Up to the last lap of the race a rider may complete his own laps. Later lists exist where the laps were lowered
/// afterwards, or ran ahead of the winner: his first pass there counts as if it stood in the last lap, unless he had
/// finished in it already.
bool isOver(const RiddenLaps& ridden, int due, int lap, int lastOfRace)
{
    if (due == 0 || ridden.empty())
        return false;
    const RiddenLap& last = ridden.back();
    return int(ridden.size()) >= due || (lap > lastOfRace && last.isFinish && last.lap >= lastOfRace);
}

/// Knows when a rider's race is over. Passes are told in their order.
class Finish {
public:
    Finish(const std::vector<Rider>& riders, const TimedRace& timed, const LapPace& pace)
        : pace_(pace)
    {
        const bool winnerEndsRace = timed.setup.start != racedata::StartType::individual;
        for (const Rider& rider : riders) {
            Course& course = courses_[rider.dorsal];
            course.start = {timed.groupOf(rider), offsetOf(rider)};
            course.due = timed.laps > 0 ? std::max(course.due, timed.lapsDue(rider)) : 0;
            course.endsRace = course.endsRace || (rider.retirat != Status::withdrawn && winnerEndsRace);
        }
    }

    int lapsDue(int dorsal) const { return courses_.value(dorsal).due; }

    /// The next lap of a rider, who came while that list was in work; he has so many `laps` with it. True when he has
    /// finished.
    bool take(const DadesPas& pass, int inWork, int laps)
    {
        const Course course = courses_.value(pass.Dorsal);
        if (laps >= course.due && course.endsRace) {
            winners_.emplace(course.start, &pass);
            wonGroups_.insert(course.start.first);
            if (pace_.hasSurelyFinished(pass, course.due))
                decided_.emplace(course.start, inWork);
        }
        if (laps < course.due && isLevelWithWinner(pass)) {
            mayRideOn_.insert(pass.Dorsal);
        } else {
            mayRideOn_.remove(pass.Dorsal);
            const auto decided = decided_.find(course.start);
            if (decided != decided_.end() && inWork >= decided->second)
                home_.insert(pass.Dorsal);
        }
        if (laps >= course.due || wonGroups_.contains(course.start.first))
            mayBeHome_.insert(pass.Dorsal);
        return laps >= course.due || winners_.contains(course.start);
    }

    /// Who of the two was ahead nobody can tell, as a bib is typed a moment after the pass.
    bool isLevelWithWinner(const DadesPas& pass) const
    {
        const auto winner = winners_.find(courses_.value(pass.Dorsal).start);
        return winner != winners_.end() && isSameCrossing(seenAt(pass), *winner->second);
    }

    /// He was lapped in that moment: if he passes again a lap later, he was ahead.
    bool mayRideOn(int dorsal) const { return mayRideOn_.contains(dorsal); }

    /// He has passed behind somebody who had started with him and has surely finished: what follows is no lap. But who
    /// stands in an earlier list than that one was typed late, and an official has put him there.
    bool isHome(int dorsal) const { return home_.contains(dorsal); }

    /// He has all his laps, or has passed behind a winner of his group: one who had started ahead of him may have ended
    /// the race for all.
    bool mayBeHome(int dorsal) const { return mayBeHome_.contains(dorsal); }

private:
    /// Group and offset: a category that starts later than others of its group has a winner of its own.
    using Start = std::pair<int, RaceTime>;

    struct Course {
        Start start;
        int due = 0;
        bool endsRace = false; ///< of his group, once he has all his laps
    };
    const LapPace& pace_;
    QHash<int, Course> courses_;
    std::map<Start, const DadesPas*> winners_; ///< with which the first has come in
    std::map<Start, int> decided_; ///< those of which somebody surely has, and in which list
    QSet<int> wonGroups_;
    QSet<int> home_, mayBeHome_, mayRideOn_; ///< bibs
};

/// Follows the head of a race whose passes all stand in one list.
class Head {
public:
    /// A winner who is disqualified was the head all the same.
    Head(const std::vector<Rider>& riders, const TimedRace& timed, int lastOfRace, const LapPace& pace)
        : lastOfRace_(lastOfRace)
    {
        for (const Rider& rider : riders)
            if (rider.retirat != Status::withdrawn || pace.hasRiddenAll(rider.dorsal, timed.lapsDue(rider)))
                racing_.insert(rider.dorsal);
    }

    /// The laps of the head, this pass among them. Behind the last lap it takes two riders to move it: one alone has
    /// been read once too often.
    int lapsAfterPassOf(int dorsal)
    {
        const int own = racing_.contains(dorsal) ? ++passes_[dorsal] : 0;
        if (own > laps_ && (++ridersIn_[own] > 1 || own <= lastOfRace_))
            laps_ = own;
        return laps_;
    }

private:
    int lastOfRace_;
    int laps_ = 0;
    QSet<int> racing_;
    QHash<int, int> passes_;
    QHash<int, int> ridersIn_;
};

/// Whoever passes again in the lap in work may begin the next one, and the official is asked. As long as he has not
/// opened it his answer was no: these bibs were typed for others. But where most of a group pass again, they have
/// ridden a lap all the same.
QSet<int> bibsThatOpenNoLap(const RaceSoFar& race, const ShortestLap& shortest)
{
    const auto& [riders, book, timed, options] = race;
    if (!options.warnsOfLapChange || options.canviVoltaAutomatic || options.singleEntry
        || book.voltaActual() >= timed.laps)
        return {};
    const LapPasses& passes = book.lap(book.voltaActual());
    QHash<int, const DadesPas*> laps; // by bib
    for (const DadesPas& pass : passes)
        if (pass.counts() && !laps.contains(pass.Dorsal))
            laps.insert(pass.Dorsal, &pass);
    QSet<int> passedAgain;
    for (const DadesPas& pass : passes)
        if (const DadesPas* lap = laps.value(pass.Dorsal); lap && !isTooSoon(shortest, seenAt(pass), *lap))
            passedAgain.insert(pass.Dorsal);
    struct Group {
        QSet<int> passed, again; ///< bibs, which relay teams share
    };
    QHash<int, Group> groups;
    for (const Rider& rider : riders) {
        if (!laps.contains(rider.dorsal) || rider.retirat == Status::withdrawn)
            continue;
        Group& group = groups[timed.groupOf(rider)];
        group.passed.insert(rider.dorsal);
        if (passedAgain.contains(rider.dorsal))
            group.again.insert(rider.dorsal);
    }
    QSet<int> bibs;
    for (const Group& group : groups)
        if (2 * group.again.size() <= group.passed.size())
            bibs.unite(group.again);
    return bibs;
}

/// Tells the laps among the passes of a race, which are taken as the riders came.
class LapCount {
public:
    LapCount(const RaceSoFar& race, const ShortestLap& shortest, const LapPace& pace)
        : race_(race)
        , shortest_(shortest)
        , pace_(pace)
        , lastOfRace_(lastLapOfRace(race.riders, race.timed))
        , hasOneListForAll_(race.options.singleEntry && race.timed.laps > 1)
        , typedAgain_(race, shortest)
        , openingNoLap_(bibsThatOpenNoLap(race, shortest))
        , head_(race.riders, race.timed, lastOfRace_, pace)
        , finish_(race.riders, race.timed, pace)
    {
    }

    void take(const ListedPass& listed)
    {
        const DadesPas& pass = *listed.pass;
        if ((!opensLap(listed) && !isFurtherLap(listed)) || rollsBackOverMat(pass))
            return;
        RiddenLaps& ridden = byBib_[pass.Dorsal];
        ridden.reserve(size_t(race_.book.voltaActual()));
        if (typedAgain_.has(pass.Dorsal, listed.seen, ridden))
            return;
        lastList_[pass.Dorsal] = listed.inWork;
        const int laps = int(ridden.size()) + 1;
        const int lap = std::max(hasOneListForAll_ ? head_.lapsAfterPassOf(pass.Dorsal) : listed.inWork, laps);
        const bool isHome = finish_.isHome(pass.Dorsal)
            || (!finish_.mayRideOn(pass.Dorsal) && isOver(ridden, finish_.lapsDue(pass.Dorsal), lap, lastOfRace_));
        if (isHome)
            return;
        // A winner lacks those that nobody was recorded in, too.
        const bool isFinish = finish_.take(pass, listed.inWork, laps + pace_.lapsUnrecordedUntil(listed.inWork));
        ridden.push_back({&pass, listed.seen, listed.list, lap, ++order_, isFinish});
    }

    /// Once all passes are taken.
    LapsByBib laps()
    {
        for (RiddenLaps& ridden : byBib_)
            if (!ridden.empty())
                ridden.back().mayBeFinish = ridden.back().isFinish || finish_.isLevelWithWinner(*ridden.back().pass);
        return std::move(byBib_);
    }

private:
    /// The rider's first pass in a list.
    bool opensLap(const ListedPass& listed) const
    {
        return (listed.pass->counts() || listed.isPutRight)
            && (race_.options.singleEntry || lastList_.value(listed.pass->Dorsal) != listed.inWork);
    }

    /// A repeated one, that lies a whole lap behind.
    bool isFurtherLap(const ListedPass& listed) const
    {
        const int dorsal = listed.pass->Dorsal;
        const auto ridden = byBib_.constFind(dorsal);
        return ridden != byBib_.cend() && (!ridden->back().isFinish || finish_.mayRideOn(dorsal))
            && !(listed.inWork == race_.book.voltaActual() && openingNoLap_.contains(dorsal))
            && pace_.isFurtherLap(*listed.pass, listed.inWork, *ridden, shortest_);
    }

    /// Who may be home has ridden on if he passes again a whole lap later.
    bool rollsBackOverMat(const DadesPas& pass) const
    {
        const auto ridden = byBib_.constFind(pass.Dorsal);
        const int due = finish_.lapsDue(pass.Dorsal);
        return finish_.mayBeHome(pass.Dorsal) && ridden->back().lap >= due && int(ridden->size()) < due
            && pace_.isLessThanLapBetween(*ridden->back().pass, pass);
    }

    const RaceSoFar race_;
    const ShortestLap& shortest_;
    const LapPace& pace_;
    const int lastOfRace_;
    const bool hasOneListForAll_;
    const TypedAgain typedAgain_;
    const QSet<int> openingNoLap_;
    Head head_;
    Finish finish_;
    LapsByBib byBib_;
    QHash<int, int> lastList_; ///< in which each bib has passed
    int order_ = 0;
};

LapsByBib passesByBib(const std::vector<ListedPass>& passes)
{
    LapsByBib byBib;
    int order = 0;
    for (const ListedPass& listed : passes)
        byBib[listed.pass->Dorsal].push_back({listed.pass, listed.seen, listed.list, 0, ++order});
    return byBib;
}

/// Of a triathlon with a single taking, whose others were dropped when riders had passed at them: only the last counts.
LapsByBib finishesAlone(const RaceSoFar& race, std::optional<RaceTime> now)
{
    std::vector<Rider> onAllLegs = race.riders;
    for (Rider& rider : onAllLegs)
        rider.nVoltes = 0;
    TimedRace timed = race.timed;
    timed.laps += takingsDropped(race.book, timed);
    LapsByBib byBib = riddenLaps({onAllLegs, race.book, timed, race.options}, now);
    byBib.removeIf([](const auto& ridden) { return ridden->empty() || !ridden->back().isFinish; });
    for (RiddenLaps& ridden : byBib) {
        ridden = {ridden.back()};
        ridden.back().lap = 1;
        ridden.back().lacksTaking = false;
    }
    return byBib;
}

}

int takingsDropped(const LapBook& book, const TimedRace& timed)
{
    int lists = rules::lapsAreLegs.holdsFor(timed.kind) && timed.laps == 1 ? book.voltaActual() : 0;
    while (lists > 0 && book.lap(lists).empty())
        --lists;
    return std::max(lists - 1, 0);
}

int lastLapOfRace(const std::vector<Rider>& riders, const TimedRace& timed)
{
    int last = timed.laps;
    if (last > 0)
        for (const Rider& rider : riders)
            last = std::max(last, timed.lapsDue(rider));
    return last;
}

LapsByBib riddenLaps(const RaceSoFar& race, std::optional<RaceTime> now)
{
    if (takingsDropped(race.book, race.timed) > 0)
        return finishesAlone(race, now);
    return riddenLaps(race, ShortestLap(race), now);
}

LapsByBib riddenLaps(const RaceSoFar& race, const ShortestLap& shortest, std::optional<RaceTime> now)
{
    const LapPace pace(race);
    std::vector<ListedPass> passes = passesInOrder(race, pace);
    std::erase_if(passes, [](const ListedPass& listed) { return listed.pass->Dorsal == 0; });
    if (rules::lapsAreLegs.holdsFor(race.timed.kind))
        return takingsAmong(passesByBib(passes), race, now);
    LapCount count(race, shortest, pace);
    for (const ListedPass& pass : passes)
        count.take(pass);
    return count.laps();
}

LapsByBib riddenLaps(const LapRace& race, std::optional<RaceTime> now)
{
    return riddenLaps(race.soFar(), now);
}

LapsByBib riddenLaps(const LapRace& race)
{
    return riddenLaps(race, race.clock().reading());
}

bool isOfAnotherDay(RaceTime now, const LapsByBib& byBib)
{
    return std::ranges::any_of(byBib, [latest = now + RaceTime::ofSeconds(60)](const RiddenLaps& ridden) {
        return !ridden.empty() && ridden.back().seen > latest;
    });
}

int lapEndedWith(const DadesPas& pass, const LapsByBib& byBib)
{
    const auto ridden = byBib.constFind(pass.Dorsal);
    if (ridden == byBib.cend())
        return 0;
    const auto found = std::ranges::find(*ridden, &pass, &RiddenLap::pass);
    return found == ridden->end() ? 0 : int(found - ridden->begin()) + 1;
}

bool isLapBehindFinish(const LapRace& race, const DadesPas& pass)
{
    const RiddenLaps ridden = riddenLaps(race, std::nullopt).value(pass.Dorsal);
    const LapPace pace(race.soFar());
    return !ridden.empty()
        && int(ridden.size()) == Finish(race.field().riders(), race.timed(), pace).lapsDue(pass.Dorsal)
        && pace.isLapBetween(*ridden.back().pass, pass);
}

}
