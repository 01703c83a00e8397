#include "mtb/link/three_lists.h"

#include <algorithm>
#include <span>
#include <utility>

namespace mtb {

namespace {

using Rows = std::vector<PassInThree>;
using Column = const DadesPas* PassInThree::*;

// What it takes to make one list of another. The cheapest way tells which passes are the same.
constexpr int deletion = 8;
constexpr int insertion = 8;
constexpr int atTheEnd = 7; ///< where a list grows
constexpr int typedBib = 3; ///< for a pass without one
constexpr int otherBib = 11;
constexpr int nearTime = 1; ///< of another clock
constexpr int otherTime = 9;
constexpr int otherPass = deletion + insertion;

/// What tells a pass from others, ready to be compared with very many.
struct Stamp {
    explicit Stamp(const DadesPas& pass)
        : dorsal(pass.Dorsal)
        , second(pass.time().value_or(common::RaceTime::ofSeconds(-1)).seconds())
    {
    }

    bool operator==(const Stamp&) const = default;
    bool hasTime() const { return second >= 0; }
    bool isNear(const Stamp& other) const
    {
        return hasTime() && other.hasTime() && std::abs(second - other.second) <= secondsBetweenKeys;
    }

    int dorsal;
    qint64 second;
};

int costOfChange(const Stamp& before, const Stamp& now, Clocks clocks)
{
    const int bib = before.dorsal == now.dorsal ? 0 : before.dorsal == 0 ? typedBib : otherBib;
    if (before.second == now.second)
        return bib > 0 && !now.hasTime() ? otherPass : bib;
    if (clocks == Clocks::two)
        return bib + (before.isNear(now) ? nearTime : otherTime);
    return bib == 0 && (now.dorsal > 0 || before.isNear(now)) ? otherTime : otherPass;
}

/// Brings the rows into line with one more list, whose passes go into `column`.
class Alignment {
public:
    Alignment(const Rows& rows, const LapPasses& list, Column column, Clocks clocks)
        : rows_(rows)
        , list_(list)
        , column_(column)
        , clocks_(clocks)
    {
    }

    Rows aligned()
    {
        Rows result = takeEqualBeginning();
        const Rows end = takeEqualEnd();
        fillCosts(!end.empty());
        const Rows between = cheapestWay();
        result.insert(result.end(), between.rbegin(), between.rend());
        result.insert(result.end(), end.begin(), end.end());
        return result;
    }

private:
    PassInThree with(PassInThree row, const DadesPas& pass) const
    {
        row.*column_ = &pass;
        return row;
    }

    /// Without a time it may be one of another lap that was entered here.
    static bool isEqual(const PassInThree& row, const DadesPas& pass)
    {
        return (row.seen && haveSameBibAndTime(*row.seen, pass))
            || (row.here && haveSameBibAndTime(*row.here, pass) && (row.seen || !pass.Temps.isEmpty()));
    }

    Rows takeEqualBeginning()
    {
        Rows beginning;
        while (!list_.empty()) {
            const auto next = std::ranges::find_if(
                rows_, [&](const PassInThree& row) { return row.seen || isEqual(row, list_.front()); });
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
        const auto rowAt = [&](size_t fromEnd) -> const PassInThree& { return rows_[rows_.size() - fromEnd]; };
        const auto passAt = [&](size_t fromEnd) -> const DadesPas& { return list_[list_.size() - fromEnd]; };
        size_t count = 0;
        while (count < std::min(rows_.size(), list_.size()) && rowAt(count + 1).seen
            && isEqual(rowAt(count + 1), passAt(count + 1)))
            ++count;
        // Of several passes without a bib within a second the last may be the new one.
        while (count > 0 && count < list_.size() && passAt(count).Dorsal == 0
            && passAt(count).Temps == passAt(count + 1).Temps)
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
    int costOfNew(size_t row, size_t pass) { return cost(row, pass - 1) + (row < seenEnd_ ? insertion : atTheEnd); }
    int costOfPair(size_t row, size_t pass)
    {
        const auto& [seen, here] = stampsOfRows_[row - 1];
        const Stamp& now = stamps_[pass - 1];
        int change = seen ? costOfChange(*seen, now, clocks_) : otherPass;
        if (here && *here == now && (seen || now.hasTime()))
            change = 0;
        else if (here && clocks_ == Clocks::two)
            change = std::min(change, costOfChange(*here, now, clocks_));
        return cost(row - 1, pass - 1) + change;
    }

    void fillCosts(bool isFollowed)
    {
        for (const PassInThree& row : rows_)
            stampsOfRows_.emplace_back(stampOf(row.seen), stampOf(row.here));
        for (const DadesPas& pass : list_)
            stamps_.emplace_back(pass);
        seenEnd_ = rows_.size() + isFollowed;
        while (!isFollowed && seenEnd_ > 0 && !rows_[seenEnd_ - 1].seen)
            --seenEnd_;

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

    static std::optional<Stamp> stampOf(const DadesPas* pass)
    {
        return pass ? std::optional<Stamp>(*pass) : std::nullopt;
    }

    static bool isLater(const PassInThree& row, const DadesPas& pass)
    {
        return (row.here ? row.here : row.seen)->Temps > pass.Temps;
    }

    std::span<const PassInThree> rows_;
    std::span<const DadesPas> list_;
    const Column column_;
    const Clocks clocks_;
    std::vector<std::pair<std::optional<Stamp>, std::optional<Stamp>>> stampsOfRows_; ///< seen and here
    std::vector<Stamp> stamps_;
    size_t seenEnd_ = 0; ///< of the rows that were seen there
    std::vector<int> costs_;
};

/// No pass has kept its time: it is another list.
void partWhenBegunAnew(Rows& rows)
{
    const auto isInBoth = [](const PassInThree& row) { return row.seen && row.there; };
    const auto hasKeptTime
        = [&](const PassInThree& row) { return isInBoth(row) && row.seen->Temps == row.there->Temps; };
    if (std::ranges::any_of(rows, hasKeptTime))
        return;
    Rows begun;
    for (PassInThree& row : rows)
        if (isInBoth(row))
            begun.push_back({.there = std::exchange(row.there, nullptr)});
    rows.insert(rows.end(), begun.begin(), begun.end());
}

/// Passes that have changed places in the list are still the same.
void pairMoved(Rows& rows)
{
    for (PassInThree& row : rows) {
        if (row.seen || row.here || row.there->Temps.isEmpty())
            continue;
        const auto isSame = [&](const DadesPas* pass) { return pass && haveSameBibAndTime(*pass, *row.there); };
        const auto former = std::ranges::find_if(
            rows, [&](const PassInThree& other) { return !other.there && (isSame(other.seen) || isSame(other.here)); });
        if (former != rows.end())
            former->there = std::exchange(row.there, nullptr);
    }
    std::erase_if(rows, [](const PassInThree& row) { return !row.seen && !row.here && !row.there; });
}

}

bool haveSameBibAndTime(const DadesPas& pass, const DadesPas& other)
{
    return pass.Dorsal == other.Dorsal && pass.Temps == other.Temps;
}

std::vector<PassInThree> compareThree(
    const LapPasses& seen, const LapPasses& here, const LapPasses& there, Clocks clocks)
{
    Rows rows;
    for (const DadesPas& pass : seen)
        rows.push_back({.seen = &pass});
    rows = Alignment(rows, here, &PassInThree::here, Clocks::two).aligned();
    rows = Alignment(rows, there, &PassInThree::there, clocks).aligned();
    if (clocks == Clocks::one) {
        partWhenBegunAnew(rows);
        pairMoved(rows);
    }
    return rows;
}

}
