#include "mtb/classification/lap_results.h"

#include "mtb/kind_rules.h"
#include "mtb/passes/naming.h"
#include "mtb/passes/pass_registration.h"
#include "platform/text/numbers.h"
#include "racedata/ranking/bonuses.h"

#include <QSet>

#include <map>
#include <ranges>

namespace mtb {

using common::RaceTime;
using racedata::Status;

namespace {

using RiddenLaps = std::vector<RiddenLap>;

RaceTime startOffset(const Rider& rider)
{
    return RaceTime::storedOrZero(rider.difTemps);
}

/// Up to the last lap of the race a rider may complete his own laps. Later lists exist where the laps were lowered
/// afterwards, or ran ahead of the winner: his first pass there counts as if it stood in the last lap, unless he had
/// finished in it already.
bool isOver(const RiddenLaps& ridden, int due, int lap, int lastOfRace)
{
    if (due == 0 || lap <= due || ridden.empty())
        return false;
    const RiddenLap& last = ridden.back();
    return int(ridden.size()) >= due || (lap > lastOfRace && last.isFinish && last.lap >= lastOfRace);
}

/// Knows when a rider's race is over. Passes are told in their order.
class Finish {
public:
    Finish(const std::vector<Rider>& riders, const TimedRace& timed)
    {
        const bool winnerEndsRace
            = timed.setup.start != racedata::StartType::individual && !rules::lapsAreLegs.holdsFor(timed.kind);
        for (const Rider& rider : riders) {
            Course& course = courses_[rider.dorsal];
            course.group = timed.groupOf(rider);
            course.due = timed.laps > 0 ? std::max(course.due, timed.lapsDue(rider)) : 0;
            course.endsRace = course.endsRace || (rider.retirat != Status::withdrawn && winnerEndsRace);
        }
    }

    int lapsDue(int dorsal) const { return courses_.value(dorsal).due; }

    /// With so many laps.
    bool isReachedBy(int dorsal, int laps)
    {
        const Course course = courses_.value(dorsal);
        if (laps >= course.due && course.endsRace)
            finished_.insert(course.group);
        return laps >= course.due || finished_.contains(course.group);
    }

private:
    struct Course {
        int group = 0;
        int due = 0;
        bool endsRace = false; ///< of his group, once he has all his laps
    };
    QHash<int, Course> courses_;
    QSet<int> finished_; ///< the groups whose winner has come in
};

/// When the rider set off on the last of these laps.
std::optional<RaceTime> beginOfLast(const RiddenLaps& ridden, RaceTime start)
{
    return ridden.size() > 1 ? seenAt(*ridden[ridden.size() - 2].pass) : std::optional(start);
}

/// Tells a further lap in a list from a read too many.
class FurtherLaps {
public:
    FurtherLaps(const std::vector<Rider>& riders, const LapBook& book, const LapOptions& options)
        : book_(book)
        , options_(options)
    {
        QHash<int, RaceTime> begin;
        for (const Rider& rider : riders)
            begin[rider.dorsal] = startOffset(rider);
        // Riders who pass before their next list is opened stand in the former one once more, marked as repeated: when
        // it is opened at last it stays empty, though nobody lacks a lap.
        QHash<int, RaceTime> read = begin;
        std::vector<RaceTime> laps;
        int empty = 0;
        for (int listed = 1; listed <= book.voltaActual(); ++listed) {
            const auto isOfRider = [&](const DadesPas& pass) { return pass.counts() && begin.contains(pass.Dorsal); };
            if (std::ranges::none_of(book.lap(listed), isOfRider)) {
                ++empty;
                continue;
            }
            std::vector<RaceTime> taken;
            for (const DadesPas& pass : book.lap(listed)) {
                const auto end = seenAt(pass);
                if (!end || !begin.contains(pass.Dorsal))
                    continue;
                if (pass.counts()) {
                    taken.push_back(*end - (empty == 0 ? begin : read)[pass.Dorsal]);
                    begin[pass.Dorsal] = *end;
                }
                read[pass.Dorsal] = *end;
            }
            if (empty == 0) {
                std::ranges::copy(taken, std::back_inserter(laps));
            } else {
                const RaceTime fastest = taken.empty() ? common::wholeDay : std::ranges::min(taken);
                behindEmptyLists_[listed] = {empty, RaceTime(fastest.thousandths() / (empty + 1))};
            }
            empty = 0;
        }
        if (laps.empty())
            std::ranges::transform(behindEmptyLists_, std::back_inserter(laps), &Gap::lap);
        if (laps.empty())
            return;
        const auto fast = laps.begin() + std::ssize(laps) / 4;
        std::ranges::nth_element(laps, fast);
        fastLap_ = *fast;
    }

    /// Who only rolls back over the mat, or whose bib was typed for another one, is there in less than two thirds of a
    /// fast lap, or passes again as soon.
    bool has(const DadesPas& read, int listed, const DadesPas& last) const
    {
        if (isTooSoon(options_, seenAt(read), last) || !isLapBetween(last, read))
            return false;
        const auto next = nextSeen(listed, read.Dorsal);
        return !next || isLap(*next - *seenAt(read));
    }

    /// How many laps nobody was recorded in, just ahead of that list. A list is empty, too, when the wrong pass that
    /// had opened it was deleted; but then the riders are in the next one a single lap later.
    int unrecordedAhead(int listed) const
    {
        const Gap gap = behindEmptyLists_.value(listed);
        return isLap(gap.lap) ? gap.emptyLists : 0;
    }

    bool isLapBetween(const DadesPas& earlier, const DadesPas& later) const
    {
        const auto before = seenAt(earlier);
        const auto time = seenAt(later);
        return before && time && isLap(*time - *before);
    }

    /// Not said of passes without a time.
    bool isLessThanLapBetween(const DadesPas& earlier, const DadesPas& later) const
    {
        return seenAt(earlier) && seenAt(later) && !isLapBetween(earlier, later);
    }

    /// In the first list, and nothing else: who has given up may be read at the mat again and again.
    bool areAllOf(int dorsal, int due) const
    {
        int laps = 0;
        std::optional<RaceTime> before;
        for (const DadesPas& pass : book_.lap(1)) {
            if (pass.Dorsal != dorsal || !pass.counts())
                continue;
            const auto time = seenAt(pass);
            if (before && time && !isLap(*time - *before))
                return false;
            before = time;
            ++laps;
        }
        return laps == due;
    }

private:
    bool isLap(RaceTime taken) const { return 3 * taken.thousandths() >= 2 * fastLap_.thousandths(); }

    /// When the bib was read in the lists behind that one.
    std::optional<RaceTime> nextSeen(int listed, int dorsal) const
    {
        for (int lap = listed + 1; lap <= book_.voltaActual(); ++lap)
            if (const int place = placeOfBib(book_.lap(lap), dorsal))
                return seenAt(*book_.at({lap, place}));
        return {};
    }

    struct Gap {
        int emptyLists = 0;
        RaceTime lap; ///< how long the fastest one took, if each of the lists stands for one
    };

    const LapBook& book_;
    const LapOptions& options_;
    QHash<int, Gap> behindEmptyLists_; ///< by the next list that holds anybody
    RaceTime fastLap_; ///< a quarter of all laps are faster: one wrong bib does not make it short
};

/// Where lists are opened by whoever passes again, a bib that is typed twice, or for somebody else, opens one. Its
/// rider has not ridden a lap in half the time that the fast ones of his group need.
class TypedAgain {
public:
    TypedAgain(const std::vector<Rider>& riders, const LapBook& book, const TimedRace& timed, const LapOptions& options)
    {
        if (!options.canviVoltaAutomatic || options.singleEntry || options.withoutTimes
            || rules::lapsAreLegs.holdsFor(timed.kind))
            return;
        for (const Rider& rider : riders) {
            groupOf_[rider.dorsal] = timed.groupOf(rider);
            begin_[rider.dorsal] = startOffset(rider);
        }
        QHash<int, std::vector<RaceTime>> ofGroup;
        QHash<int, int> ridersOf;
        QHash<int, RaceTime> last;
        for (int listed = 1; listed <= book.voltaActual(); ++listed)
            for (const DadesPas& pass : book.lap(listed))
                if (const auto time = seenAt(pass); time && pass.counts() && groupOf_.contains(pass.Dorsal)) {
                    const int group = groupOf_[pass.Dorsal];
                    if (last.contains(pass.Dorsal))
                        ofGroup[group].push_back(*time - last[pass.Dorsal]);
                    else
                        ++ridersOf[group];
                    last[pass.Dorsal] = *time;
                }
        for (auto laps = ofGroup.begin(); laps != ofGroup.end(); ++laps) {
            const auto fast = laps->begin() + std::ssize(*laps) / 4;
            std::ranges::nth_element(*laps, fast);
            const RaceTime half(fast->thousandths() / 2);
            // Where most riders have such a short one, it is the course that has it.
            if (2 * std::ranges::count_if(*laps, [&](RaceTime lap) { return lap < half; }) <= ridersOf[laps.key()])
                fast_[laps.key()] = *fast;
        }
    }

    /// `ridden` are the rider's laps until then. Who was typed late the last time is soon there again, too, but has
    /// ridden two laps since the pass before.
    bool has(const DadesPas& read, const RiddenLaps& ridden) const
    {
        if (fast_.isEmpty() || ridden.empty())
            return false;
        const auto last = seenAt(*ridden.back().pass), time = seenAt(read);
        const auto before = beginOfLast(ridden, begin_.value(read.Dorsal));
        const qint64 fast = fast_.value(groupOf_.value(read.Dorsal)).thousandths();
        return before && last && time && *time >= *last && 2 * (*time - *last).thousandths() < fast
            && 4 * (*time - *before).thousandths() < 7 * fast;
    }

private:
    QHash<int, int> groupOf_; ///< by bib
    QHash<int, RaceTime> begin_;
    QHash<int, RaceTime> fast_; ///< a quarter of the group's laps are faster
};

/// Laps of a triathlon differ in length. Who stands twice in the list of one may have ended the next there, as its own
/// list was opened late, or may have been typed twice: what others needed from list to list tells.
class Legs {
public:
    Legs(const std::vector<Rider>& riders, const LapBook& book)
        : book_(book)
    {
        for (const Rider& rider : riders)
            starts_[rider.dorsal] = startOffset(rider);
        QHash<int, RaceTime> begin = starts_;
        for (int listed = 1; listed <= book.voltaActual(); ++listed) {
            QHash<int, RaceTime> ends;
            QSet<int> twice;
            std::vector<std::pair<RaceTime, int>>& taken = taken_[listed];
            for (const DadesPas& pass : book.lap(listed))
                if (const auto end = seenAt(pass); end && pass.counts() && begin.contains(pass.Dorsal)) {
                    taken.emplace_back(*end - begin[pass.Dorsal], pass.Dorsal);
                    ends[pass.Dorsal] = *end;
                } else if (pass.kind() == DadesPas::Kind::repeated) {
                    twice.insert(pass.Dorsal);
                }
            if (2 * twice.size() > ends.size())
                late_.insert(listed);
            std::ranges::sort(taken);
            begin = ends;
        }
    }

    /// A read with a time; `ridden` are its rider's laps until then, the last one with a time, too. Not all lists of
    /// those due may have been opened.
    bool isTypedTwice(const DadesPas& read, int listed, const RiddenLaps& ridden, int due) const
    {
        const int ended = int(ridden.size());
        if (ended < listed)
            return false; // he lacks one
        const auto isListed = [&](int lap) { return placeOfBib(book_.lap(lap), read.Dorsal) > 0; };
        const auto before = beginOfLast(ridden, starts_.value(read.Dorsal));
        const RaceTime last = *seenAt(*ridden.back().pass), time = *seenAt(read);
        const auto isTooShort = [&](int lap, RaceTime taken) {
            for (const auto& [ofOther, dorsal] : taken_.value(lap))
                if (dorsal != read.Dorsal)
                    return 3 * taken.thousandths() < 2 * ofOther.thousandths();
            return false;
        };
        return std::ranges::all_of(std::views::iota(1, std::max(due, book_.voltaActual()) + 1), isListed)
            || (!late_.contains(listed)
                && ((before && isTooShort(ended, last - *before)) || isTooShort(ended + 1, time - last)));
    }

private:
    const LapBook& book_;
    QHash<int, RaceTime> starts_; ///< by bib
    QSet<int> late_; ///< the lists in which most riders stand twice: the next one was opened late
    QHash<int, std::vector<std::pair<RaceTime, int>>> taken_; ///< by list: the times, the fastest first, and the bibs
};

/// Follows the head of a race whose passes all stand in one list.
class Head {
public:
    /// A winner who is disqualified was the head all the same.
    Head(const std::vector<Rider>& riders, const TimedRace& timed, int lastOfRace, const FurtherLaps& laps)
        : lastOfRace_(lastOfRace)
    {
        for (const Rider& rider : riders)
            if (rider.retirat != Status::withdrawn || laps.areAllOf(rider.dorsal, timed.lapsDue(rider)))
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

void clearResults(Rider& rider)
{
    rider.retirat = Status::notArrived;
    rider.etapaRet = rider.clasificacio = rider.ClasCat = rider.arribada = rider.voltes = rider.voltesG = 0;
    rider.centesimes = rider.centesimesTotals = 0;
    for (QString* text :
        {&rider.exequo, &rider.temps, &rider.tempsTotal, &rider.tempsArribada, &rider.diferencia, &rider.Unitats})
        text->clear();
}

/// A pass from before the rider's own start gives no time: it must not win the race.
void takePass(Rider& rider, const DadesPas& pass, const QString& withoutTime)
{
    if (const auto time = pass.time()) {
        const RaceTime ridden = time->cutTo(1000) - startOffset(rider);
        rider.temps = common::storedText(ridden.isNegative() ? std::nullopt : std::optional(ridden));
    } else {
        rider.temps = withoutTime;
    }
    rider.tempsTotal = rider.temps;
    rider.centesimes = rider.centesimesTotals = pass.Centesimes;
    rider.arribada = pass.Posicio;
}

/// Which lap the race is in; where one list holds all passes, that of its head.
int lapInWork(const std::vector<Rider>& riders, const QHash<int, RiddenLaps>& byBib, const LapBook& book,
    const LapOptions& options)
{
    if (!options.singleEntry)
        return book.voltaActual();
    int laps = 0;
    for (const Rider& rider : riders)
        if (const auto ridden = byBib.constFind(rider.dorsal);
            ridden != byBib.cend() && rider.retirat != Status::withdrawn && rider.dorsal > 0)
            laps = std::max(laps, ridden->back().lap);
    return laps;
}

/// Groups in which somebody has all his laps though the race has fewer lists, as its laps were too few at first.
QSet<int> groupsWonAheadOfLists(
    const std::vector<Rider>& riders, const QHash<int, RiddenLaps>& byBib, int lapInWork, const TimedRace& timed)
{
    QSet<int> groups;
    for (const Rider& rider : riders)
        if (const int due = timed.lapsDue(rider); lapInWork < due && int(byBib.value(rider.dorsal).size()) >= due)
            groups.insert(timed.groupOf(rider));
    return groups;
}

void giveResults(Rider& rider, const RiddenLaps& ridden, int lapInWork, bool isWonAheadOfLists, const TimedRace& timed,
    const LapOptions& options)
{
    const bool countsLaps = timed.laps > 0;
    const int due = countsLaps ? timed.lapsDue(rider) : 0;
    const int lap = isWonAheadOfLists ? due : std::min(lapInWork, due);
    const int laps = int(ridden.size());
    // Without several laps to count, a second pass replaces the first.
    rider.voltesG = timed.laps <= 1 ? std::min(laps, timed.laps) : laps;
    rider.voltes = lap - rider.voltesG;

    if (ridden.empty() || ridden.back().pass->Temps == u"00:00:00")
        return;
    const DadesPas& last = *ridden.back().pass;
    if (lap < due) {
        takePass(rider, last, {});
    } else if (options.classifiesAll || ridden.back().lap >= due || ridden.back().isFinish) {
        takePass(rider, last, RaceTime().text());
        rider.retirat = Status::arrived;
        if (!timed.isRelay())
            rider.tempsArribada = last.Temps + u':' + QString::number(last.Centesimes);
    }
}

/// Each list counts its places from 1. Of riders with the same laps, whoever has passed last in an earlier one comes
/// first.
void numberThroughLaps(std::vector<Rider>& riders, const QHash<int, RiddenLaps>& byBib, const LapBook& book)
{
    QHash<int, int> arrivals;
    int ahead = 0;
    for (int lap = 1; lap <= book.voltaActual(); ++lap) {
        int last = ahead;
        for (const DadesPas& pass : book.lap(lap))
            if (const auto ridden = byBib.find(pass.Dorsal); ridden != byBib.end() && ridden->back().pass == &pass)
                arrivals[pass.Dorsal] = last = ahead + pass.Posicio;
        ahead = last;
    }
    std::map<std::pair<int, int>, std::vector<Rider*>> inOrder; // several share a bib
    for (Rider& rider : riders)
        if (rider.arribada > 0 && rider.retirat != Status::withdrawn)
            inOrder[{rider.voltes, arrivals[rider.dorsal]}].push_back(&rider);
    int number = 0;
    for (const auto& [order, arrived] : inOrder) {
        ++number;
        for (Rider* rider : arrived)
            rider->arribada = number;
    }
}

/// Where times are taken at all, a pass without one must not come before them.
void putUntimedBehind(std::vector<Rider>& riders, const QHash<int, RiddenLaps>& byBib)
{
    const auto isUntimed
        = [](const RiddenLaps& ridden) { return !ridden.empty() && ridden.back().pass->Temps.isEmpty(); };
    if (std::ranges::all_of(byBib, isUntimed))
        return;
    for (Rider& rider : riders)
        if (rider.arribada > 0 && rider.retirat != Status::withdrawn && isUntimed(byBib.value(rider.dorsal)))
            rider.temps = rider.tempsTotal = common::storedText({});
}

}

RaceTime totalTime(RaceTime ridden, const Rider& rider, const TimedRace& timed)
{
    return timed.countsBonuses ? std::max(ridden + racedata::addedToTime(rider), RaceTime()) : ridden;
}

int lastLapOfRace(const std::vector<Rider>& riders, const TimedRace& timed)
{
    int last = timed.laps;
    if (last > 0)
        for (const Rider& rider : riders)
            last = std::max(last, timed.lapsDue(rider));
    return last;
}

QHash<int, std::vector<RiddenLap>> riddenLaps(
    const std::vector<Rider>& riders, const LapBook& book, const TimedRace& timed, const LapOptions& options)
{
    const int lastOfRace = lastLapOfRace(riders, timed);
    const bool severalInOneList = options.singleEntry && timed.laps > 1;
    const FurtherLaps furtherLaps(riders, book, options);
    Head head(riders, timed, lastOfRace, furtherLaps);
    Finish finish(riders, timed);

    const auto legs = rules::lapsAreLegs.holdsFor(timed.kind) && !options.singleEntry
        ? std::optional(Legs(riders, book))
        : std::nullopt;

    QHash<int, RiddenLaps> byBib;
    const auto isFurtherLap = [&](const DadesPas& read, int listed) {
        const auto ridden = byBib.constFind(read.Dorsal);
        return ridden != byBib.cend() && !ridden->back().isFinish && furtherLaps.has(read, listed, *ridden->back().pass)
            && !(legs && legs->isTypedTwice(read, listed, *ridden, finish.lapsDue(read.Dorsal)));
    };
    // Who was lapped is in once the winner is. A whole lap later he has ridden on: it was not the winner's last pass.
    const auto rollsBackOverMat = [&](const DadesPas& read) {
        const auto ridden = byBib.constFind(read.Dorsal);
        const int due = finish.lapsDue(read.Dorsal);
        return ridden != byBib.cend() && ridden->back().isFinish && ridden->back().lap >= due
            && int(ridden->size()) < due && furtherLaps.isLessThanLapBetween(*ridden->back().pass, read);
    };
    const TypedAgain typedAgain(riders, book, timed, options);
    int missedByAll = 0; // a winner lacks these laps too
    for (int listed = 1; listed <= book.voltaActual(); ++listed) {
        missedByAll += furtherLaps.unrecordedAhead(listed);
        QSet<int> passed;
        for (const DadesPas& pass : book.lap(listed)) {
            const bool isLap = pass.counts() && (options.singleEntry || !passed.contains(pass.Dorsal));
            if ((!isLap && !isFurtherLap(pass, listed)) || rollsBackOverMat(pass))
                continue;
            RiddenLaps& ridden = byBib[pass.Dorsal];
            if (typedAgain.has(pass, ridden))
                continue;
            passed.insert(pass.Dorsal);
            const int lap
                = std::max(severalInOneList ? head.lapsAfterPassOf(pass.Dorsal) : listed, int(ridden.size()) + 1);
            if (!isOver(ridden, finish.lapsDue(pass.Dorsal), lap, lastOfRace))
                ridden.push_back({&pass, lap, finish.isReachedBy(pass.Dorsal, int(ridden.size()) + 1 + missedByAll)});
        }
    }
    return byBib;
}

bool isLapBehindFinish(const DadesPas& pass, const std::vector<Rider>& riders, const LapBook& book,
    const TimedRace& timed, const LapOptions& options)
{
    const RiddenLaps ridden = riddenLaps(riders, book, timed, options).value(pass.Dorsal);
    return !ridden.empty() && int(ridden.size()) == Finish(riders, timed).lapsDue(pass.Dorsal)
        && FurtherLaps(riders, book, options).isLapBetween(*ridden.back().pass, pass);
}

std::vector<const DadesPas*> passesByLap(const std::vector<RiddenLap>& ridden, int due, const LapOptions& options)
{
    if (ridden.empty())
        return {};
    const int last = due > 0 ? std::min(ridden.back().lap, due) : ridden.back().lap;
    std::vector<const DadesPas*> laps(options.singleEntry ? ridden.size() : std::max(ridden.size(), size_t(last)));
    // Of several in one list the earlier ones belong to the laps before.
    size_t free = laps.size();
    for (size_t i = ridden.size(); i-- > 0;) {
        free = std::clamp(size_t(ridden[i].lap), i + 1, free) - 1;
        laps[free] = ridden[i].pass;
    }
    return laps;
}

void calculaResultatsVoltes(
    std::vector<Rider>& riders, const LapBook& book, const TimedRace& timed, const LapOptions& options)
{
    const QHash<int, RiddenLaps> byBib = riddenLaps(riders, book, timed, options);
    const int lap = lapInWork(riders, byBib, book, options);
    const QSet<int> wonAheadOfLists = groupsWonAheadOfLists(riders, byBib, lap, timed);
    const RidersOfLap riding(riders, timed, book.voltaActual());
    for (Rider& rider : riders) {
        if (rider.retirat == Status::withdrawn || rider.dorsal <= 0)
            continue;
        clearResults(rider);
        if (riding.has(rider))
            giveResults(
                rider, byBib.value(rider.dorsal), lap, wonAheadOfLists.contains(timed.groupOf(rider)), timed, options);
        if (const auto ridden = RaceTime::stored(rider.temps); ridden && !rider.temps.isEmpty())
            rider.tempsTotal = totalTime(*ridden, rider, timed).text();
    }
    numberThroughLaps(riders, byBib, book);
    putUntimedBehind(riders, byBib);
}

void tempsParcials(std::vector<Rider>& riders, const LapBook& book, const TimedRace& timed, const LapOptions& options)
{
    const QHash<int, RiddenLaps> byBib = riddenLaps(riders, book, timed, options);
    for (Rider& rider : riders) {
        rider.tempsTotals.clear();
        auto legs = passesByLap(byBib.value(rider.dorsal), timed.lapsDue(rider), options);
        if (legs.empty())
            continue;
        legs.resize(size_t(timed.laps));
        std::optional<RaceTime> begin = startOffset(rider);
        for (const DadesPas* pass : legs) {
            const auto passed = pass ? pass->time() : std::nullopt;
            const auto end = passed ? std::optional(passed->cutTo(1000)) : std::nullopt;
            rider.tempsTotals += (begin && end && *end >= *begin ? (*end - *begin).text() : QString(8, u' ')) + u'-';
            begin = end;
        }
    }
}

QStringList negativeLaps(
    const std::vector<Rider>& riders, const LapBook& book, const TimedRace& timed, const LapOptions& options)
{
    using platform::numberLine;
    const bool severalInOneList = options.singleEntry && timed.laps > 1;
    QHash<int, int> passes;
    if (severalInOneList)
        for (const DadesPas& pass : book.lap(1))
            passes[pass.Dorsal] += pass.counts();
    QStringList lines;
    for (const Rider& rider : riders) {
        const int behind = severalInOneList ? timed.lapsDue(rider) - passes.value(rider.dorsal) : rider.voltes;
        if (behind < 0 && rider.retirat != Status::withdrawn)
            lines.append(numberLine(rider.dorsal) + numberLine(rider.nVoltes) + numberLine(behind));
    }
    return lines;
}

}
