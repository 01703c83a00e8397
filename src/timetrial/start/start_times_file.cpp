#include "timetrial/start/start_times_file.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/text/codepage.h"
#include "platform/text/numbers.h"
#include "platform/texts.h"
#include "timetrial/timing/corrections.h"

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

}

std::optional<StartTimesFile::Applied> StartTimesFile::apply(Trial& trial)
{
    const auto bytes = platform::readBytes(path_);
    if (!bytes)
        throw platform::Failure(text::documentMissing.with(path_));
    Applied applied;
    const std::vector<Pair> pairs = pairsIn(platform::fromWindows1252(*bytes), applied.leftOut);
    if (pairs == pairs_)
        return {};

    const int serie = trial.serieActual();
    applied.remark = changeStarts(trial, [&](Starters& starters) {
        std::vector<Starter*> changed;
        const auto change = [&](const auto& carriers, std::optional<RaceTime> start, bool hasStarted) {
            for (Starter* starter : carriers) {
                starter->setStart(serie, start);
                starter->markStarted(serie, hasStarted);
                changed.push_back(starter);
            }
        };
        const auto byDorsal = trial.byDorsal(starters);
        std::set<int> dorsals;
        for (const auto& [dorsal, words] : pairs) {
            if (dorsal <= 0)
                continue;
            const auto time = RaceTime::parse(words);
            const auto carriers = byDorsal.find(dorsal);
            const bool isFirst = dorsals.insert(dorsal).second;
            if (!time || carriers == byDorsal.end() || !isFirst) {
                applied.leftOut.append(QString("%1 %2").arg(dorsal).arg(words));
                continue;
            }
            const Starter& starter = *carriers->second.front();
            const RaceTime start = trial.cut(*time);
            const auto given = given_.find(dorsal);
            const bool isGiven = given != given_.end() && starter.start(serie) == given->second.start;
            if (isGiven ? start == given->second.start : starter.hasStarted(serie))
                continue;
            ++applied.count;
            given_[dorsal] = {start, isGiven ? given->second.former : starter.start(serie)};
            change(carriers->second, start, true);
        }
        // A file that has become shorter is still being written.
        if (pairs.size() >= pairs_.size())
            std::erase_if(given_, [&](const auto& each) {
                const auto& [dorsal, given] = each;
                const auto carriers = byDorsal.find(dorsal);
                if (dorsals.contains(dorsal) || carriers == byDorsal.end())
                    return false;
                if (carriers->second.front()->start(serie) == given.start)
                    change(carriers->second, given.former, false);
                return true;
            });
        return recalculaTemps(trial, changed);
    });
    pairs_ = pairs;
    return applied;
}

}
