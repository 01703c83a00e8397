#include "timetrial/start/start_times_file.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/text/codepage.h"
#include "platform/text/numbers.h"
#include "platform/texts.h"
#include "timetrial/timing/corrections.h"

namespace timetrial {

namespace {

struct Pair {
    int dorsal;
    QString time;
};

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
    if (qsizetype(pairs.size()) == pairs_)
        return {};

    const int serie = trial.serieActual();
    applied.remark = changeStarts(trial, [&](Starters& starters) {
        std::vector<Starter*> started;
        const auto byDorsal = trial.byDorsal(starters);
        for (const auto& [dorsal, words] : pairs) {
            const auto time = RaceTime::parse(words);
            const auto carriers = byDorsal.find(dorsal);
            const bool isInList = carriers != byDorsal.end();
            if (dorsal <= 0 || (isInList && carriers->second.front()->hasStarted(serie)))
                continue;
            if (!time || !isInList) {
                applied.leftOut.append(QString("%1 %2").arg(dorsal).arg(words));
                continue;
            }
            ++applied.count;
            for (Starter* starter : carriers->second) {
                starter->setStart(serie, trial.cut(*time));
                starter->markStarted(serie);
                started.push_back(starter);
            }
        }
        return recalculaTemps(trial, started);
    });
    pairs_ = qsizetype(pairs.size());
    return applied;
}

}
