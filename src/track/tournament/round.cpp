#include "track/tournament/round.h"

#include "track/texts.h"

#include <algorithm>

namespace track {

namespace {

constexpr int markOfMatchWinner = 5;
constexpr int markOfChampion = 8; ///< the second has 7, the third 6, the fourth 5
constexpr int markOfQualified = 9; ///< who need not ride the heats
constexpr int markWidth = 2;

/// The lines of all heats in the order in which they take their riders.
std::vector<size_t> fillOrder(const Heats& heats)
{
    std::vector<size_t> order;
    for (int seed = 0; seed < heats.count * heats.size; ++seed) {
        const int pass = seed / heats.count;
        const bool backwards = heats.fill == Fill::zigzag && pass % 2 == 1;
        const int heat = backwards ? heats.count - 1 - seed % heats.count : seed % heats.count;
        order.push_back(size_t(heats.fill == Fill::inOrder ? seed : heat * heats.size + pass));
    }
    return order;
}

/// Who need not ride the heats: all who are ranked before most of those who do. The positions shift when somebody
/// withdraws, comes back or gets another time after the heats were made.
std::vector<int> ridersAhead(const Round& round, const std::vector<Seed>& ranking)
{
    const auto planned = size_t(round.plan.heats.first - 1);
    std::vector<int> riding = round.bibs();
    std::erase(riding, 0);
    std::vector<int> ahead;
    for (size_t passed = 0; const Seed& seed : ranking) {
        if (planned == 0 || (riding.empty() ? ahead.size() == planned : 2 * passed >= riding.size()))
            break;
        if (std::ranges::count(riding, seed.dorsal))
            ++passed;
        else
            ahead.push_back(seed.dorsal);
    }
    return ahead;
}

/// Who has no place in his heat, as after a fall, is its last, and still ahead of the next heat.
std::map<int, int> marksOfHeatsInOrder(const Round& round, int places)
{
    std::map<int, int> marks;
    for (int heat = 0; heat < round.plan.heats.count; ++heat) {
        const auto [first, end] = round.linesOf(heat);
        int mark = places - int(first);
        for (size_t line = first; line < end; ++line)
            if (const int finisher = round.lines[line].finisher)
                marks[finisher] = mark--;
        for (size_t line = first; line < end; ++line)
            marks.try_emplace(round.lines[line].rider.dorsal, mark);
    }
    return marks;
}

}

std::optional<Side> Match::winner() const
{
    if (!riders[0].dorsal && !riders[1].dorsal)
        return {};
    if (!riders[0].dorsal || !riders[1].dorsal)
        return riders[0].dorsal ? 0 : 1;
    if (faster)
        return faster;
    return isLevel() ? races[decider] : races[0];
}

QString Match::winnerText() const
{
    if (const auto side = winner())
        return QString::number(riders[*side].dorsal);
    return isLevel() ? "X" : "";
}

void Match::tick(size_t race, Side side)
{
    if (!canRide(race))
        return;
    races[race] = races[race] == side ? 1 - side : side;
    if (race != decider)
        races[decider].reset();
}

void Match::setTime(Side side, std::optional<common::RaceTime> time)
{
    const bool wereEqual = times[0] && times[0] == times[1];
    times[side] = time;
    if (times[0] != times[1])
        faster = times[0] && (!times[1] || *times[0] < *times[1]) ? 0 : 1;
    else if (!times[0] || !wereEqual)
        faster.reset();
}

std::pair<size_t, size_t> Round::linesOf(int heat) const
{
    const auto size = size_t(plan.heats.size);
    return {std::min(size_t(heat) * size, lines.size()), std::min(size_t(heat + 1) * size, lines.size())};
}

QString Round::faultOfFinisher(size_t line, int dorsal) const
{
    if (dorsal == 0)
        return {};
    bool rides = false;
    for (auto [other, end] = linesOf(int(line) / plan.heats.size); other < end; ++other) {
        rides = rides || lines[other].rider.dorsal == dorsal;
        if (other != line && lines[other].finisher == dorsal)
            return text::twiceInHeat.with(dorsal);
    }
    return rides ? QString() : text::notInHeat.with(dorsal);
}

std::vector<int> Round::bibs() const
{
    std::vector<int> all;
    for (const Match& match : matches)
        all.insert(all.end(), {match.riders[0].dorsal, match.riders[1].dorsal});
    for (const HeatLine& line : lines)
        all.push_back(line.rider.dorsal);
    return all;
}

bool Round::hasRiders() const
{
    const std::vector<int> all = bibs();
    return std::any_of(all.begin(), all.end(), [](int dorsal) { return dorsal != 0; });
}

bool Round::hasResults() const
{
    return std::any_of(matches.begin(), matches.end(), [](const Match& match) {
        return match.races[0] || match.faster || match.times[0];
    }) || std::any_of(lines.begin(), lines.end(), [](const HeatLine& line) { return line.finisher != 0; });
}

bool Round::hasFinished(int dorsal) const
{
    return std::ranges::count(lines, dorsal, &HeatLine::finisher) > 0;
}

Times Round::times() const
{
    Times times;
    for (const Match& match : matches)
        for (const Side side : {0u, 1u})
            if (match.riders[side].dorsal)
                times[match.riders[side].dorsal] = match.times[side];
    return times;
}

void Round::setTimes(const Times& times)
{
    for (Match& match : matches)
        for (const Side side : {0u, 1u})
            if (const auto time = times.find(match.riders[side].dorsal); match.riders[side].dorsal)
                match.setTime(side, time == times.end() ? std::nullopt : time->second);
}

std::vector<Match> muntaPanellDuels(const RoundPlan& plan, std::vector<Seed> ranking)
{
    const auto count = size_t(plan.matches);
    ranking.resize(std::min(ranking.size(), 2 * count));
    const auto seed = [&](size_t index) { return index < ranking.size() ? ranking[index] : Seed(); };
    std::vector<Match> matches;
    for (size_t row = 0; row < count; ++row)
        if (plan.code.kind == RoundCode::Kind::finals)
            matches.push_back({{seed(2 * row), seed(2 * row + 1)}});
        else
            matches.push_back({{seed(row), row + count < ranking.size() ? seed(ranking.size() - 1 - row) : Seed()}});
    return matches;
}

std::vector<HeatLine> muntaSeries(const Heats& heats, const std::vector<Seed>& ranking, size_t mostLines)
{
    std::vector<HeatLine> lines(std::min(size_t(heats.count * heats.size), mostLines));
    auto next = size_t(heats.first - 1);
    for (const size_t line : fillOrder(heats))
        if (line < lines.size() && next < ranking.size())
            lines[line].rider = ranking[next++];
    return lines;
}

std::map<int, int> marksOf(const Round& round, const std::vector<Seed>& ranking, bool overAllHeats)
{
    std::map<int, int> marks;
    const bool isFinal = round.plan.code.kind == RoundCode::Kind::finals;
    for (int best = markOfChampion; const Match& match : round.matches) {
        if (const auto winner = match.winner()) {
            marks[match.riders[*winner].dorsal] = isFinal ? best : markOfMatchWinner;
            marks[match.riders[1 - *winner].dorsal] = isFinal ? best - 1 : 0;
        }
        best -= 2;
    }

    const Heats& heats = round.plan.heats;
    const int places = overAllHeats ? std::max(2, heats.count) * heats.size : heats.size;
    if (overAllHeats)
        marks.merge(marksOfHeatsInOrder(round, places));
    else
        for (size_t line = 0; line < round.lines.size(); ++line)
            marks[round.lines[line].finisher] = places - int(line) % places;
    for (const int dorsal : ridersAhead(round, ranking))
        marks[dorsal] = std::max(markOfQualified, places + 1);
    marks.erase(0);
    return marks;
}

bool hasMarkOf(int round, const QString& marks)
{
    return marks.size() >= markWidth * round;
}

bool hasSuccess(const QString& marks)
{
    return std::ranges::any_of(marks, [](QChar figure) { return figure != u'0'; });
}

QString marksBefore(int round, const QString& marks)
{
    // A rider who was entered later has none of the earlier rounds.
    const int width = markWidth * (round - 1);
    return marks.right(width).rightJustified(width, u'0');
}

QString marksAfter(int round, const QString& marks, int mark)
{
    return QString::number(mark).rightJustified(markWidth, u'0') + marksBefore(round, marks);
}

}
