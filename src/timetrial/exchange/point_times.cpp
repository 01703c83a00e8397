#include "timetrial/exchange/point_times.h"

#include "platform/text/numbers.h"
#include "racedata/entries/registration.h"
#include "racedata/timing/time_text.h"

#include <algorithm>

namespace timetrial {

using racedata::Status;

QString exchangeFile(const Trial& trial)
{
    return trial.race().file(
        trial.puntControl() == 0 ? QString("final.dat") : QString("intermedio%1.dat").arg(trial.puntControl()));
}

QStringList timeLines(const Trial& trial)
{
    const racedata::TimingPoint at = trial.at();
    std::vector<const Starter*> starters;
    for (const Starter& starter : trial.starters())
        if (starter.dorsal > 0)
            starters.push_back(&starter);
    std::ranges::stable_sort(starters, {}, [&](const Starter* starter) { return starter->order(at.serie); });

    const auto text
        = [](const std::optional<RaceTime>& time) { return time ? time->textWithThousandths() : QString(); };
    QStringList lines;
    for (const Starter* starter : starters) {
        const auto time = starter->time(at);
        QStringList fields = {QString::number(starter->dorsal).rightJustified(4, u'0'), text(starter->arrival(at))};
        if (at.point > 0)
            fields << text(time);
        else
            fields << (time ? time->text() : QString())
                   << QString::number(time ? time->fraction() : 0).rightJustified(3, u'0')
                   << racedata::letterOf(starter->retirat);
        lines.append(fields.join(u','));
    }
    return lines;
}

PointTimes readTimes(const QStringList& lines, bool atFinish)
{
    PointTimes read;
    for (const QString& line : lines) {
        if (line.trimmed().isEmpty())
            continue;
        const QStringList fields = line.split(u',');
        const auto field = [&](int place) { return fields.value(place).trimmed(); };
        PointTime entry{field(0).toInt(), racedata::timeOfText(field(1)),
            racedata::timeOfText(field(2), atFinish ? field(3).toInt() : 0)};
        if (atFinish && !field(4).isEmpty())
            entry.retirat = racedata::statusOf(field(4));
        else if (atFinish && entry.arrival)
            entry.retirat = Status::arrived;
        const bool isWhole = entry.dorsal > 0 && entry.dorsal <= racedata::highestBib
            && entry.arrival.has_value() != field(1).isEmpty() && fields.size() == (atFinish ? 5 : 3);
        if (isWhole)
            read.times.push_back(entry);
        else
            read.leftOut.append(line);
    }
    return read;
}

QStringList bibsLosingTime(const Trial& trial, const std::vector<PointTime>& times)
{
    Starters starters = trial.starters();
    const auto byDorsal = trial.byDorsal(starters);
    QStringList losing;
    const auto hasTime
        = [at = trial.at()](const Starter* starter) { return starter->arrival(at) || starter->time(at); };
    for (const PointTime& taken : times) {
        const auto carriers = byDorsal.find(taken.dorsal);
        if (!taken.arrival && carriers != byDorsal.end() && std::ranges::any_of(carriers->second, hasTime))
            losing.append(QString::number(taken.dorsal));
    }
    return losing;
}

QStringList takeTimes(Trial& trial, const std::vector<PointTime>& times, const std::function<void()>& together)
{
    QStringList unknown;
    trial.change([&](Starters& starters, platform::Transaction&) {
        const racedata::TimingPoint at = trial.at();
        const auto byDorsal = trial.byDorsal(starters);
        for (const PointTime& taken : times) {
            const auto carriers = byDorsal.find(taken.dorsal);
            if (carriers == byDorsal.end()) {
                unknown.append(QString::number(taken.dorsal));
                continue;
            }
            for (Starter* starter : carriers->second) {
                starter->setArrival(at, taken.arrival);
                // The other computer may not know that he has started late.
                const auto start = starter->start(at.serie);
                starter->setTime(at, taken.arrival && !start ? taken.time : racedata::elapsed(start, taken.arrival));
                if (at.point > 0)
                    continue;
                starter->retirat
                    = taken.arrival || taken.retirat == Status::withdrawn ? taken.retirat : Status::notArrived;
                racedata::posaTempsTotal(*starter, at.serie, trial.totalRule());
                starter->arribada = 0;
            }
        }
        together();
    });
    return unknown;
}

}
