#include "timetrial/start/start_times_file.h"

#include "common/values/dates.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/text/codepage.h"
#include "platform/text/listed.h"
#include "platform/text/numbers.h"
#include "platform/texts.h"
#include "racedata/timing/start_order.h"
#include "racedata/timing/time_text.h"
#include "timetrial/start/given_starts.h"
#include "timetrial/start/start_data.h"
#include "timetrial/texts.h"
#include "timetrial/timing/crossings.h"
#include "timetrial/timing/recalculated_times.h"

#include <algorithm>
#include <ranges>
#include <set>

namespace timetrial {

namespace {

using Pair = StartTimesFile::Pair;

/// What is no pair goes to `strange`, and the next one begins behind it. A pair that is still being written does not
/// count yet: its time is shorter than that of the pair before it.
std::vector<Pair> pairsIn(const QString& text, QStringList& strange)
{
    const QStringList items = platform::itemsOf(text);
    std::vector<Pair> pairs;
    for (qsizetype place = 0; place + 1 < items.size(); ++place) {
        const auto dorsal = platform::parseWhole(items[place]);
        if (dorsal && !platform::parseWhole(items[place + 1]))
            pairs.push_back({*dorsal, items[++place]});
        else if (!items[place].isEmpty())
            strange.append(items[place]);
    }
    const bool isCut
        = pairs.size() > 1 && !text.endsWith(u'\n') && pairs.back().time.size() < pairs[pairs.size() - 2].time.size();
    if (isCut)
        pairs.pop_back();
    return pairs;
}

bool has(const std::vector<Pair>& pairs, const Pair& pair)
{
    return std::ranges::find(pairs, pair) != pairs.end();
}

/// Its first pairs are there again, and no other.
bool isStillBeingWritten(const std::vector<Pair>& pairs, const std::vector<Pair>& former)
{
    return pairs.size() < former.size() && std::ranges::equal(pairs, former | std::views::take(pairs.size()));
}

QString wordsOf(const Pair& pair)
{
    return QString("%1 %2").arg(pair.dorsal).arg(pair.time);
}

bool hasPlannedStart(const Starter& starter, int serie)
{
    return starter.start(serie) && !starter.hasStarted(serie) && starter.retirat != racedata::Status::withdrawn;
}

/// Not while planned starts are among them: beside those that riders have left by they say nothing of the order.
void numberAsTheyLeave(Starters& starters, int serie)
{
    const auto list = racedata::startListOf(starters, serie);
    if (std::ranges::none_of(list, [serie](const Starter* starter) { return hasPlannedStart(*starter, serie); }))
        racedata::numera(racedata::inTurn(list, serie), serie);
}

QString noteOf(const Trial& trial)
{
    return trial.race().file("startTimes-" + trial.table() + ".txt");
}

QString today(const Trial& trial)
{
    return common::storedDate(trial.computerClock().now().date());
}

/// Where they count by another clock than the starts of the race.
QString doubtAboutClock(const Trial& trial, const std::vector<RaceTime>& starts)
{
    const DadesCRI data = DadesCRI::read(trial);
    for (const RaceTime start : starts) {
        if (data.isTimeOfDay(start))
            return text::startsReadHour;
        if (data.isFromZero(start))
            return text::startsCountFromZero.with(data.firstStart().text());
    }
    return {};
}

std::vector<RaceTime> startsSeenOf(Starters& starters, int serie)
{
    std::vector<RaceTime> starts;
    for (const auto& [starter, start] : seenStarts(racedata::startListOf(starters, serie), serie))
        starts.push_back(start);
    return starts;
}

bool hasArrived(const Starter& starter, int serie)
{
    return starter.arrival({serie}) || starter.time({serie});
}

/// With that start he would keep his times, and not have ridden too fast. Where he has already, as with wrong
/// kilometres, that tells nothing.
bool mayHaveLeftAt(const Trial& trial, const Starter& starter, RaceTime start)
{
    const racedata::TimingPoint finish{trial.serieActual()};
    const auto crossingOf = [&](const Starter& each) {
        const auto arrival = each.arrival(finish);
        return arrival ? crossingAt(trial, each, finish, *arrival) : Crossing::finish;
    };
    Starter then = starter;
    then.setStart(finish.serie, start);
    if (!losingTimes(trial, {starter}, {then}).empty())
        return false;
    followChip(trial, then);
    return crossingOf(then) <= std::max(crossingOf(starter), Crossing::unclear);
}

}

/// What the file comes to. It is remembered once that is stored.
struct StartTimesFile::Reading {
    const Trial& trial;
    std::unordered_map<int, std::vector<Starter*>> carriers; ///< by bib
    std::map<int, Given> given;
    const std::optional<std::vector<Pair>>& former; ///< of the last reading
    std::vector<Starter*> changed = {};
    Applied applied = {};
    std::vector<RaceTime> news = {}; ///< starts that are told for the first time
    // Pairs of riders who keep another start, to be told once.
    QStringList behindSeen = {}; ///< they were seen to leave by it
    QStringList behindArrivals = {}; ///< they had passed before, or too soon after it
    QStringList ofArrived = {}; ///< they had come in with one that it gave

    void change(int dorsal, std::optional<RaceTime> start, bool hasStarted)
    {
        for (Starter* starter : carriers.at(dorsal)) {
            starter->setStart(trial.serieActual(), start);
            starter->markStarted(trial.serieActual(), hasStarted);
            changed.push_back(starter);
        }
    }

    bool hasCome(int dorsal) const
    {
        const auto found = carriers.find(dorsal);
        return found != carriers.end() && std::ranges::any_of(found->second, [this](const Starter* starter) {
            return hasArrived(*starter, trial.serieActual());
        });
    }

    /// None of the starts that it gave is there any more; if it gave only one, that was put right.
    bool isOfAnotherRun(const std::vector<Pair>& pairs) const
    {
        std::set<RaceTime> starts;
        for (const Pair& pair : pairs)
            if (const auto time = racedata::timeOfText(pair.time))
                starts.insert(trial.cut(*time));
        return given.size() > 1
            && std::ranges::none_of(given, [&](const auto& each) { return starts.contains(each.second.start); });
    }

    void give(const Pair& pair, RaceTime start)
    {
        const int dorsal = pair.dorsal;
        const Starter& starter = *carriers.at(dorsal).front();
        const auto now = starter.start(trial.serieActual());
        const auto known = given.find(dorsal);
        if (known != given.end() && known->second.start == start)
            return; // he has it, or an official has seen to it since
        const bool isGiven = known != given.end() && now == known->second.start;
        const bool wasSeen = !isGiven && starter.hasStarted(trial.serieActual());
        if (wasSeen && now == start) { // as when the file is chosen again
            given[dorsal] = {start, {}};
        } else if (wasSeen) {
            if (!former) // later an official may have put the start right
                behindSeen.append(wordsOf(pair));
        } else if (isGiven && hasCome(dorsal)) {
            if (!has(*former, pair))
                ofArrived.append(wordsOf(pair));
        } else if (!mayHaveLeftAt(trial, starter, start)) {
            if (!former || !has(*former, pair)) {
                behindArrivals.append(wordsOf(pair));
                news.push_back(start);
            }
        } else {
            given[dorsal] = {start, isGiven ? known->second.former : now};
            change(dorsal, start, true);
            news.push_back(start);
            ++applied.count;
        }
    }

    /// To those who had theirs from a pair that the file has no longer, and are still to come in.
    void giveFormer(const std::set<int>& inFile)
    {
        std::erase_if(given, [&](const auto& each) {
            const auto& [dorsal, start] = each;
            if (inFile.contains(dorsal) || !carriers.contains(dorsal))
                return false;
            if (carriers.at(dorsal).front()->start(trial.serieActual()) != start.start)
                return true;
            if (hasCome(dorsal))
                ofArrived.append(QString::number(dorsal));
            else
                change(dorsal, start.former, false);
            return true;
        });
    }
};

StartTimesFile::Reading StartTimesFile::read(
    const Trial& trial, Starters& starters, const std::vector<Pair>& pairs) const
{
    Reading reading{trial, trial.byDorsal(starters, cursaCRI_), given_, pairs_};
    reading.applied.isOfAnotherRun = reading.isOfAnotherRun(pairs);
    if (reading.applied.isOfAnotherRun)
        return reading;
    const QString known = doubtAboutClock(trial, startsSeenOf(starters, serie_));
    std::set<int> inFile;
    for (const Pair& pair : pairs) {
        if (pair.dorsal <= 0)
            continue;
        const auto time = racedata::timeOfText(pair.time);
        const bool isFirst = inFile.insert(pair.dorsal).second;
        if (time && isFirst && reading.carriers.contains(pair.dorsal))
            reading.give(pair, trial.cut(*time));
        else
            reading.applied.leftOut.append(wordsOf(pair));
    }
    if (pairs_ && pairs != pairs_)
        reading.giveFormer(inFile);
    numberAsTheyLeave(starters, serie_);

    const auto told = [](const platform::Text& remark, const QStringList& about) {
        return about.isEmpty() ? QString() : remark.with(platform::listed(about));
    };
    const QString doubt = doubtAboutClock(trial, reading.news);
    reading.applied.remark = oneRemark({
        doubt == known ? QString() : doubt, // the chronometer may give the arrivals by the same clock
        told(text::startsWouldTakeTimes, reading.behindArrivals),
        told(text::startsBehindSeen, reading.behindSeen),
        told(text::startsOfArrived, reading.ofArrived),
        recalculaTemps(trial, reading.changed),
    });
    return reading;
}

std::optional<StartTimesFile::Applied> StartTimesFile::apply(Trial& trial)
{
    if (!isFor(trial))
        return {};
    const auto bytes = platform::readBytes(path_);
    if (!bytes)
        throw platform::Failure(text::documentMissing.with(path_));
    QStringList strange;
    const std::vector<Pair> pairs = pairsIn(platform::fromForeignCode(*bytes), strange);
    const bool isKnown = pairs == pairs_;
    if (pairs_ && isStillBeingWritten(pairs, *pairs_))
        return {};
    Starters tried = trial.starters();
    if (read(trial, tried, pairs).applied.isOfAnotherRun)
        return Applied{.isOfAnotherRun = true};
    if (isKnown && tried == trial.starters())
        return {};

    std::optional<Reading> reading;
    const QString ofTrial = trial.change(
        [&](Starters& starters, platform::Transaction&) { reading.emplace(read(trial, starters, pairs)); });
    given_ = std::move(reading->given);
    pairs_ = pairs;
    Applied& applied = reading->applied;
    if (isKnown && applied.count == 0)
        return {};
    applied.leftOut = strange + applied.leftOut;
    applied.remark = oneRemark({applied.remark, ofTrial});
    return applied;
}

bool StartTimesFile::hasGivenStarts(const Trial& trial) const
{
    const auto hasStart = [&](const Starter& starter) {
        const auto given = given_.find(starter.dorsal);
        return given != given_.end() && starter.hasStarted(serie_) && starter.start(serie_) == given->second.start;
    };
    return isFor(trial) && std::ranges::any_of(trial.starters(), hasStart);
}

void noteFollowed(const Trial& trial, const QString& name)
{
    platform::writeLines(noteOf(trial), {name, today(trial)});
}

QString followedBefore(const Trial& trial)
{
    const QStringList note = platform::linesIn(noteOf(trial));
    const int serie = trial.serieActual();
    const auto isToLeave
        = [serie](const Starter* starter) { return hasPlannedStart(*starter, serie) && !hasArrived(*starter, serie); };
    const bool isNeeded = std::ranges::any_of(racedata::startListOf(trial.starters(), serie), isToLeave);
    return note.value(1) == today(trial) && isNeeded ? note.first() : QString();
}

}
