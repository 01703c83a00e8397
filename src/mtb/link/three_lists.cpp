#include "mtb/link/three_lists.h"

#include "mtb/passes/pass_times.h"

#include <algorithm>
#include <limits>
#include <span>
#include <utility>

namespace mtb {

using common::RaceTime;

namespace {

// What it takes to make one list of another. The cheapest way tells which passes are the same.
constexpr int deletion = 8;
constexpr int insertion = 8;
constexpr int atTheEnd = 7; ///< where a list grows
constexpr int typedBib = 3; ///< for a pass without one
constexpr int missingBib = 7;
constexpr int otherBib = 11;
constexpr int otherTime = 9;
constexpr int otherPass = deletion + insertion;

/// What tells a pass from others, ready to be compared with very many.
struct Stamp {
    /// Nothing when no time was taken. By another start of the clock it may be a second more or less, as fractions are
    /// cut.
    std::optional<qint64> secondsUntil(const Stamp& other) const
    {
        return time && other.time ? std::optional((*other.time - *time).seconds()) : std::nullopt;
    }
    bool isNear(const Stamp& other) const
    {
        const auto seconds = secondsUntil(other);
        return seconds && std::abs(*seconds) <= secondsBetweenKeys;
    }
    bool hasTimeOf(const Stamp& other) const
    {
        return time && other.time ? secondsUntil(other) == 0 : time == other.time;
    }
    /// Whatever was put right since.
    bool hasKeyOf(const Stamp& other) const { return key && other.key && isSameKey(*key, *other.key); }
    bool operator==(const Stamp& other) const { return dorsal == other.dorsal && hasTimeOf(other); }
    Stamp laterBy(RaceTime span) const
    {
        const auto later = [span](std::optional<RaceTime> moment) { return moment ? *moment + span : moment; };
        return {pass, dorsal, later(time), later(key)};
    }

    const DadesPas* pass;
    int dorsal;
    std::optional<RaceTime> time;
    std::optional<RaceTime> key; ///< when it was pressed
};
using Stamps = std::vector<Stamp>;

Stamps stampsOf(const LapPasses& passes, RaceTime clockMoved = {})
{
    Stamps stamps;
    for (const DadesPas& pass : passes) {
        Stamp& stamp = stamps.emplace_back(Stamp{&pass, pass.Dorsal, pass.time(), ownTimeOf(pass)});
        if (stamp.time)
            stamp.time = stamp.time->cutTo(1000) - clockMoved;
        if (stamp.key)
            stamp.key = *stamp.key - clockMoved;
    }
    return stamps;
}

int costOfChange(const Stamp& before, const Stamp& now)
{
    const bool isSameBib = before.dorsal == now.dorsal;
    const int bib = isSameBib ? 0 : before.dorsal == 0 ? typedBib : now.dorsal == 0 ? missingBib : otherBib;
    if (before.hasKeyOf(now))
        return bib;
    if (before.hasTimeOf(now))
        return bib > 0 && !now.time ? otherPass : bib;
    if (before.isNear(now) && bib != otherBib)
        return bib + int(std::abs(*before.secondsUntil(now)));
    return isSameBib && now.dorsal > 0 ? otherTime : otherPass;
}

/// As told by radio. Without a time it may be one of another lap.
bool mayBeEnteredHere(const Stamp& here, const Stamp& there)
{
    return there.time
        && (here.dorsal == there.dorsal ? here.isNear(there)
                                        : here.hasTimeOf(there) && (here.dorsal == 0 || there.dorsal == 0));
}

struct Row {
    std::optional<Stamp> seen, here, there;
};
using Rows = std::vector<Row>;
using Column = std::optional<Stamp> Row::*;

/// Brings the rows into line with one more list, whose passes go into `column`.
class Alignment {
public:
    /// `clockMoved` has been taken off the times of the list.
    Alignment(const Rows& rows, const Stamps& list, Column column, RaceTime clockMoved = {})
        : rows_(rows)
        , list_(list)
        , column_(column)
        , clockMoved_(clockMoved)
    {
    }

    Rows aligned()
    {
        Rows result = takeEqualBeginning();
        const Rows end = takeEqualEnd();
        if (end.empty())
            findWhereListGrows();
        fillCosts();
        const Rows between = cheapestWay();
        result.insert(result.end(), between.rbegin(), between.rend());
        result.insert(result.end(), end.begin(), end.end());
        return result;
    }

private:
    Row with(Row row, const Stamp& pass) const
    {
        row.*column_ = pass;
        return row;
    }

    /// Without a time it may be one of another lap that was entered here.
    static bool isEqual(const Row& row, const Stamp& pass)
    {
        return row.seen == pass || (row.here == pass && (row.seen || pass.time));
    }

    Rows takeEqualBeginning()
    {
        Rows beginning;
        while (!list_.empty()) {
            const auto next
                = std::ranges::find_if(rows_, [&](const Row& row) { return row.seen || isEqual(row, list_.front()); });
            if (next == rows_.end() || !next->seen || !isEqual(*next, list_.front()))
                break;
            beginning.insert(beginning.end(), rows_.begin(), next); // entered here
            beginning.push_back(with(*next, list_.front()));
            rows_ = {next + 1, rows_.end()};
            list_ = list_.subspan(1);
        }
        return beginning;
    }

    Rows takeEqualEnd()
    {
        const auto rowAt = [&](size_t fromEnd) -> const Row& { return rows_[rows_.size() - fromEnd]; };
        const auto passAt = [&](size_t fromEnd) -> const Stamp& { return list_[list_.size() - fromEnd]; };
        size_t count = 0;
        while (count < std::min(rows_.size(), list_.size()) && rowAt(count + 1).seen
            && isEqual(rowAt(count + 1), passAt(count + 1)))
            ++count;
        // Of several passes without a bib within a second the last may be the new one.
        while (count > 0 && count < list_.size() && passAt(count).dorsal == 0
            && passAt(count).hasTimeOf(passAt(count + 1)))
            --count;
        Rows end;
        for (size_t fromEnd = count; fromEnd > 0; --fromEnd)
            end.push_back(with(rowAt(fromEnd), passAt(fromEnd)));
        rows_ = rows_.first(rows_.size() - count);
        list_ = list_.first(list_.size() - count);
        return end;
    }

    /// Of making the first `pass` passes of the first `row` rows.
    int& cost(size_t row, size_t pass) { return costs_[row * (list_.size() + 1) + pass]; }

    // The same where the last row has no pass, where the last pass is new, and where they are one.
    int costWithout(size_t row, size_t pass) { return cost(row - 1, pass) + (rows_[row - 1].seen ? deletion : 0); }
    int costOfNew(size_t row, size_t pass) { return cost(row, pass - 1) + (row < growsFrom_ ? insertion : atTheEnd); }
    int costOfPair(size_t row, size_t pass)
    {
        const auto& [seen, here, there] = rows_[row - 1];
        const Stamp& now = list_[pass - 1];
        int change = seen ? costOfChange(*seen, now) : otherPass;
        if (here && (seen || mayBeEnteredHere(*here, now)))
            change = std::min(change, costOfChange(*here, now));
        else if (here && clockMoved_ != RaceTime()) // it may have come by this very clock, before another took over
            if (const Stamp asItStands = now.laterBy(clockMoved_); mayBeEnteredHere(*here, asItStands))
                change = std::min(change, costOfChange(*here, asItStands));
        return cost(row - 1, pass - 1) + change;
    }

    void findWhereListGrows()
    {
        growsFrom_ = rows_.size();
        while (growsFrom_ > 0 && !rows_[growsFrom_ - 1].seen)
            --growsFrom_;
    }

    void fillCosts()
    {
        costs_.resize((rows_.size() + 1) * (list_.size() + 1));
        for (size_t pass = 1; pass <= list_.size(); ++pass)
            cost(0, pass) = costOfNew(0, pass);
        for (size_t row = 1; row <= rows_.size(); ++row) {
            cost(row, 0) = costWithout(row, 0);
            for (size_t pass = 1; pass <= list_.size(); ++pass)
                cost(row, pass) = std::min({costWithout(row, pass), costOfNew(row, pass), costOfPair(row, pass)});
        }
    }

    /// Its last row first.
    Rows cheapestWay()
    {
        Rows way;
        for (size_t row = rows_.size(), pass = list_.size(); row + pass > 0;) {
            const bool mayBeNew = pass > 0 && cost(row, pass) == costOfNew(row, pass);
            const bool mayBeWithout = row > 0 && cost(row, pass) == costWithout(row, pass);
            if (mayBeNew && !(mayBeWithout && isLater(rows_[row - 1], list_[pass - 1])))
                way.push_back(with({}, list_[--pass]));
            else if (mayBeNew || pass == 0 || cost(row, pass) != costOfPair(row, pass))
                way.push_back(rows_[--row]);
            else
                way.push_back(with(rows_[--row], list_[--pass]));
        }
        return way;
    }

    static bool isLater(const Row& row, const Stamp& pass)
    {
        return (row.here ? row.here : row.seen)->time > pass.time;
    }

    std::span<const Row> rows_;
    std::span<const Stamp> list_;
    const Column column_;
    const RaceTime clockMoved_;
    size_t growsFrom_ = std::numeric_limits<size_t>::max(); ///< behind so many rows nothing was seen there
    std::vector<int> costs_;
};

bool isInBoth(const Row& row)
{
    return row.seen && row.there;
}

/// It is another list where most passes that stand in both are far from their times, or have other bibs while somebody
/// has gone. A bib or a time that was put right for the same key tells nothing.
void partWhenBegunAnew(Rows& rows)
{
    int shared = 0, stayed = 0, sameBibs = 0, otherBibs = 0, gone = 0;
    for (const Row& row : rows) {
        const auto& [seen, here, there] = row;
        gone += seen && !there;
        if (!isInBoth(row))
            continue;
        ++shared;
        const bool isSame = seen->hasKeyOf(*there);
        stayed += isSame || seen->isNear(*there) || seen->hasTimeOf(*there);
        sameBibs += isSame || (seen->dorsal > 0 && seen->dorsal == there->dorsal);
        otherBibs += !isSame && seen->dorsal > 0 && there->dorsal > 0 && seen->dorsal != there->dorsal;
    }
    if (2 * stayed >= shared && (gone == 0 || sameBibs >= otherBibs))
        return;
    Rows begun;
    for (Row& row : rows)
        if (row.there && (row.seen || !row.here))
            begun.push_back({.there = std::exchange(row.there, std::nullopt)});
    rows.insert(rows.end(), begun.begin(), begun.end());
}

/// Passes that have changed places in the list there are still the same.
void pairMoved(Rows& rows)
{
    for (Row& row : rows) {
        if (row.seen || row.here || !row.there || !row.there->time)
            continue;
        const auto isSame = [&](const Row& other) {
            return other.seen == row.there || other.here == row.there
                || (other.here && other.here->dorsal > 0 && other.here->dorsal == row.there->dorsal
                    && other.here->isNear(*row.there));
        };
        const auto former = std::ranges::find_if(rows, [&](const Row& other) { return !other.there && isSame(other); });
        if (former != rows.end()) {
            row.seen = std::exchange(former->seen, std::nullopt);
            row.here = std::exchange(former->here, std::nullopt);
        }
    }
    std::erase_if(rows, [](const Row& row) { return !row.seen && !row.here && !row.there; });
}

}

bool isSameKey(RaceTime key, RaceTime other)
{
    return (key - other).magnitude() <= RaceTime(20);
}

std::vector<PassInThree> compareThree(
    const LapPasses& seen, const LapPasses& here, const LapPasses& there, RaceTime clockMoved)
{
    Rows rows;
    for (const Stamp& pass : stampsOf(seen))
        rows.push_back({.seen = pass});
    rows = Alignment(rows, stampsOf(here), &Row::here).aligned();
    rows = Alignment(rows, stampsOf(there, clockMoved), &Row::there, clockMoved).aligned();
    partWhenBegunAnew(rows);
    if (std::ranges::none_of(rows, isInBoth))
        clockMoved = {}; // nobody knows whether it is the same clock
    pairMoved(rows);

    const auto passOf = [](const std::optional<Stamp>& stamp) { return stamp ? stamp->pass : nullptr; };
    std::vector<PassInThree> passes;
    for (const auto& [ofSeen, ofHere, ofThere] : rows) {
        PassInThree& pass = passes.emplace_back(PassInThree{passOf(ofSeen), passOf(ofHere), passOf(ofThere)});
        if (ofSeen && ofThere)
            pass.later = ofSeen->secondsUntil(*ofThere).value_or(0);
        if (ofThere)
            pass.time = pass.there->time();
        else if (ofSeen && ofSeen->time)
            pass.time = *pass.seen->time() + clockMoved;
    }
    return passes;
}

}
