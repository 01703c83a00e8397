#include "timetrial/start/start_times_file.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/text/codepage.h"
#include "platform/text/numbers.h"
#include "platform/texts.h"
#include "racedata/timing/start_order.h"
#include "racedata/timing/time_text.h"
#include "timetrial/start/start_data.h"
#include "timetrial/texts.h"
#include "timetrial/timing/recalculated_times.h"

#include <algorithm>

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

/// Numbers the list as it leaves, but not while some of its starts are only planned: beside those that riders have left
/// by they say nothing of the order.
void followStarts(Starters& starters, int serie)
{
    const auto list = racedata::startListOf(starters, serie);
    const auto isPlanned
        = [serie](const Starter* starter) { return starter->start(serie) && !starter->hasStarted(serie); };
    if (std::ranges::none_of(list, isPlanned))
        racedata::numera(racedata::inTurn(list, serie), serie);
}

/// Where riders have started by another clock than that of the race.
QString doubtAboutClock(const Trial& trial, const Starters& starters)
{
    const int serie = trial.serieActual();
    const DadesCRI data = DadesCRI::read(trial);
    for (const Starter& starter : starters) {
        const auto start = starter.hasStarted(serie) ? starter.start(serie) : std::nullopt;
        if (start && data.isTimeOfDay(*start))
            return text::timeReadsHour;
        if (start && data.isFromZero(*start))
            return text::startsCountFromZero.with(data.firstStart().text());
    }
    return {};
}

}

/// Those of the run in work, which the file changes.
struct StartTimesFile::Starts {
    int serie;
    std::unordered_map<int, std::vector<Starter*>> carriers; ///< by bib
    std::vector<Starter*> changed = {};

    void change(int dorsal, std::optional<RaceTime> start, bool hasStarted)
    {
        for (Starter* starter : carriers.at(dorsal)) {
            starter->setStart(serie, start);
            starter->markStarted(serie, hasStarted);
            changed.push_back(starter);
        }
    }
};

std::optional<StartTimesFile::Applied> StartTimesFile::apply(Trial& trial)
{
    const auto bytes = platform::readBytes(path_);
    if (!bytes)
        throw platform::Failure(text::documentMissing.with(path_));
    Applied applied;
    const std::vector<Pair> pairs = pairsIn(platform::fromForeignCode(*bytes), applied.leftOut);
    if (pairs == pairs_)
        return {};

    applied.remark = trial.change([&](Starters& starters) {
        Starts starts{trial.serieActual(), trial.byDorsal(starters)};
        const QString known = doubtAboutClock(trial, starters);
        std::set<int> dorsals;
        for (const auto& [dorsal, words] : pairs) {
            if (dorsal <= 0)
                continue;
            const auto time = racedata::timeOfText(words);
            const bool isFirst = dorsals.insert(dorsal).second;
            const bool canBeGiven = time && isFirst && starts.carriers.contains(dorsal);
            const bool isNew = canBeGiven && give(starts, dorsal, trial.cut(*time));
            applied.count += isNew;
            // Told once: an official may put a start right while the file grows.
            const bool keepsOther = canBeGiven && !isNew && !pairs_
                && starts.carriers.at(dorsal).front()->start(starts.serie) != trial.cut(*time);
            if (!canBeGiven || keepsOther)
                applied.leftOut.append(QString("%1 %2").arg(dorsal).arg(words));
        }
        if (pairs_ && pairs.size() >= pairs_->size()) // one that has become shorter is still being written
            giveFormer(starts, dorsals);
        followStarts(starters, starts.serie);
        // Told once, as the chronometer may give the arrivals by the same clock.
        const QString doubt = doubtAboutClock(trial, starters);
        return oneRemark({doubt == known ? QString() : doubt, recalculaTemps(trial, starts.changed)});
    });
    pairs_ = pairs;
    return applied;
}

bool StartTimesFile::give(Starts& starts, int dorsal, RaceTime start)
{
    const Starter& starter = *starts.carriers.at(dorsal).front();
    const auto now = starter.start(starts.serie);
    const auto given = given_.find(dorsal);
    const bool isGiven = given != given_.end() && now == given->second.start;
    if (isGiven ? now == start : starter.hasStarted(starts.serie))
        return false;
    given_[dorsal] = {start, isGiven ? given->second.former : now};
    starts.change(dorsal, start, true);
    return true;
}

void StartTimesFile::giveFormer(Starts& starts, const std::set<int>& inFile)
{
    std::erase_if(given_, [&](const auto& each) {
        const auto& [dorsal, given] = each;
        if (inFile.contains(dorsal) || !starts.carriers.contains(dorsal))
            return false;
        if (starts.carriers.at(dorsal).front()->start(starts.serie) == given.start)
            starts.change(dorsal, given.former, false);
        return true;
    });
}

}
