#include "timetrial/exchange/point_times.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/rider.h"
#include "racedata/timing/arrival_file.h"
#include "racedata/timing/time_text.h"
#include "timetrial/texts.h"

#include <algorithm>

namespace timetrial {

using racedata::RegistreArribada;
using racedata::Status;

namespace {

bool hasPassed(const Starter& starter, racedata::TimingPoint at)
{
    return starter.arrival(at) || starter.time(at);
}

/// As the last one, or in a heat.
bool hasArrivedUntimed(const Starter& starter, racedata::TimingPoint at)
{
    return at.point == 0 && starter.retirat == Status::arrived && !starter.time({1}) && !starter.time({2});
}

void takeTime(const Trial& trial, Starter& starter, const PointTime& taken)
{
    const racedata::TimingPoint at = trial.at();
    if (!taken.hasPassed() && taken.retirat == Status::arrived && hasArrivedUntimed(starter, at))
        return;
    if (taken.arrival != starter.arrival(at))
        starter.formerArrivals.erase(at);
    starter.setArrival(at, taken.arrival);
    // The other computer may not know that he has started late.
    const auto start = starter.start(at.serie);
    starter.setTime(at, taken.arrival && start ? racedata::elapsed(start, taken.arrival) : taken.time);
    if (at.point > 0)
        return;
    starter.retirat = taken.hasPassed() || taken.retirat == Status::withdrawn ? taken.retirat : Status::notArrived;
    racedata::posaTempsTotal(starter, at.serie, trial.totalRule());
    starter.arribada = 0;
}

}

QStringList timeLines(const Trial& trial)
{
    const racedata::TimingPoint at = trial.at();
    std::vector<const Starter*> starters;
    for (const Starter& starter : trial.starters())
        if (starter.dorsal > 0)
            starters.push_back(&starter);
    std::ranges::stable_sort(starters, {}, [&](const Starter* starter) { return starter->order(at.serie); });

    QStringList lines;
    for (const Starter* starter : starters) {
        const auto time = starter->time(at);
        QStringList fields
            = {QString::number(starter->dorsal).rightJustified(4, u'0'), racedata::textOfTime(starter->arrival(at))};
        if (at.point > 0)
            fields << racedata::textOfTime(time);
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
        if (atFinish)
            entry.retirat = racedata::statusOf(field(4));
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
    for (const PointTime& taken : times) {
        const auto loses = [&, at = trial.at()](const Starter* starter) {
            return hasPassed(*starter, at) || (hasArrivedUntimed(*starter, at) && taken.retirat != Status::arrived);
        };
        const auto carriers = byDorsal.find(taken.dorsal);
        if (!taken.hasPassed() && carriers != byDorsal.end() && std::ranges::any_of(carriers->second, loses))
            losing.append(QString::number(taken.dorsal));
    }
    return losing;
}

QStringList waitingOnlyHere(const Trial& trial, racedata::TimingPoint at, const QByteArray& arrivals)
{
    const auto file = racedata::arrivalFile(trial.race(), at);
    const auto there = file.decoded(arrivals);
    QStringList waiting;
    for (const RegistreArribada& here : file.read()) {
        const int dorsal = here.dorsalEntrada;
        const bool waits = dorsal == 0 || std::ranges::count(trial.starters(), dorsal, &Starter::dorsal) == 0;
        if (waits && std::ranges::count(there, here.tempsEntrada, &RegistreArribada::tempsEntrada) == 0)
            waiting.append((dorsal > 0 ? QString::number(dorsal) : QString(text::withoutBib)) + " – "
                + trial.shown(RaceTime::parse(here.tempsEntrada)));
    }
    return waiting;
}

QStringList timesOnlyHere(const Trial& trial, const common::RaceCopy& there)
{
    const Starters others = racedata::readStarters(
        platform::Database(platform::joined(there.folder(), files::raceDatabase), platform::Database::Mode::readOnly),
        trial.table());
    QStringList bibs;
    QStringList waiting;
    for (const racedata::TimingPoint at : racedata::pointsWithArrivals()) {
        for (const Starter& starter : trial.starters()) {
            const auto hasItThere = [&](const Starter& other) {
                return other.dorsal == starter.dorsal && other.numCursa == starter.numCursa && hasPassed(other, at);
            };
            if (starter.dorsal > 0 && hasPassed(starter, at) && std::ranges::none_of(others, hasItThere))
                bibs.append(QString::number(starter.dorsal));
        }
        const QString arrivals = platform::nameOf(racedata::arrivalFile(trial.race(), at).path());
        waiting += waitingOnlyHere(
            trial, at, platform::readBytes(platform::joined(there.folder(), arrivals)).value_or(QByteArray()));
    }
    bibs.removeDuplicates();
    return bibs + waiting;
}

QStringList takeTimes(Trial& trial, const std::vector<PointTime>& times, const std::function<void()>& together)
{
    QStringList unknown;
    trial.change([&](Starters& starters, platform::Transaction&) {
        const auto byDorsal = trial.byDorsal(starters);
        for (const PointTime& taken : times)
            if (const auto carriers = byDorsal.find(taken.dorsal); carriers != byDorsal.end())
                for (Starter* starter : carriers->second)
                    takeTime(trial, *starter, taken);
            else if (taken.hasPassed())
                unknown.append(QString::number(taken.dorsal));
        together();
    });
    return unknown;
}

}
