#include "mtb/classification/lap_results.h"

#include "platform/text/numbers.h"
#include "racedata/ranking/bonuses.h"

#include <QSet>

namespace mtb {

using common::RaceTime;
using racedata::Status;

namespace {

using RiddenLaps = std::vector<RiddenLap>;

/// Up to the last lap of the race a rider may complete his own laps; behind it his next pass is his last.
bool isOver(const RiddenLaps& ridden, int due, int lap, int lastOfRace)
{
    if (due == 0 || lap <= due || ridden.empty())
        return false;
    return int(ridden.size()) >= due || (lap > lastOfRace && ridden.back().lap >= due);
}

/// Follows the head of a race whose passes all stand in one list.
class Head {
public:
    Head(const std::vector<Rider>& riders, int lastOfRace)
        : lastOfRace_(lastOfRace)
    {
        for (const Rider& rider : riders)
            if (rider.retirat != Status::withdrawn)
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

RaceTime startOffset(const Rider& rider)
{
    return RaceTime::storedOrZero(rider.difTemps);
}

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

/// Which lap the race is in; where one list holds all passes, how many the leader has ridden.
int lapInWork(const std::vector<Rider>& riders, const QHash<int, RiddenLaps>& byBib, const LapBook& book,
    const LapOptions& options)
{
    if (!options.singleEntry)
        return book.voltaActual();
    int laps = 0;
    for (const Rider& rider : riders)
        if (rider.retirat != Status::withdrawn && rider.dorsal > 0)
            laps = std::max(laps, int(byBib.value(rider.dorsal).size()));
    return laps;
}

void giveResults(Rider& rider, const RiddenLaps& ridden, int lap, const TimedRace& timed, const LapOptions& options)
{
    const bool countsLaps = timed.laps > 0;
    const int due = countsLaps ? timed.lapsDue(rider) : 0;
    const bool stillRiding = lap < due;
    const int laps = int(ridden.size());
    // Without several laps to count, a second pass replaces the first.
    rider.voltesG = timed.laps <= 1 ? std::min(laps, timed.laps) : laps;
    rider.voltes = std::min(lap, due) - rider.voltesG;

    if (ridden.empty() || ridden.back().pass->Temps == u"00:00:00")
        return;
    const DadesPas& last = *ridden.back().pass;
    if (stillRiding) {
        takePass(rider, last, {});
    } else if (options.classifiesAll || ridden.back().lap >= due) {
        takePass(rider, last, RaceTime().text());
        rider.retirat = Status::arrived;
        if (!timed.isRelay())
            rider.tempsArribada = last.Temps + u':' + QString::number(last.Centesimes);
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
    QHash<int, int> due;
    if (timed.laps > 0)
        for (const Rider& rider : riders)
            due[rider.dorsal] = std::max(due[rider.dorsal], timed.lapsDue(rider));
    const int lastOfRace = lastLapOfRace(riders, timed);
    const bool severalInOneList = options.singleEntry && timed.laps > 1;
    Head head(riders, lastOfRace);

    QHash<int, RiddenLaps> byBib;
    for (int listed = 1; listed <= book.voltaActual(); ++listed) {
        for (const DadesPas& pass : book.lap(listed)) {
            if (!pass.counts())
                continue;
            RiddenLaps& ridden = byBib[pass.Dorsal];
            const int lap
                = severalInOneList ? std::max(head.lapsAfterPassOf(pass.Dorsal), int(ridden.size()) + 1) : listed;
            if (!isOver(ridden, due.value(pass.Dorsal), lap, lastOfRace))
                ridden.push_back({&pass, lap});
        }
    }
    return byBib;
}

void calculaResultatsVoltes(
    std::vector<Rider>& riders, const LapBook& book, const TimedRace& timed, const LapOptions& options)
{
    const QHash<int, RiddenLaps> byBib = riddenLaps(riders, book, timed, options);
    const int lap = lapInWork(riders, byBib, book, options);
    const RidersOfLap riding(riders, timed, book.voltaActual());
    for (Rider& rider : riders) {
        if (rider.retirat == Status::withdrawn || rider.dorsal <= 0)
            continue;
        clearResults(rider);
        if (riding.has(rider))
            giveResults(rider, byBib.value(rider.dorsal), lap, timed, options);
        if (const auto ridden = RaceTime::stored(rider.temps); ridden && !rider.temps.isEmpty())
            rider.tempsTotal = totalTime(*ridden, rider, timed).text();
    }
    putUntimedBehind(riders, byBib);
}

void tempsParcials(std::vector<Rider>& riders, const LapBook& book, const TimedRace& timed, const LapOptions& options)
{
    QHash<int, std::vector<std::optional<RaceTime>>> endsOfLegs;
    for (int lap = 1; lap <= book.voltaActual(); ++lap) {
        for (const DadesPas& pass : book.lap(lap)) {
            if (!pass.counts())
                continue;
            auto& ends = endsOfLegs[pass.Dorsal];
            ends.resize(options.singleEntry ? ends.size() + 1 : size_t(lap));
            if (const auto time = pass.time())
                ends.back() = time->cutTo(1000);
        }
    }
    for (Rider& rider : riders) {
        rider.tempsTotals.clear();
        auto ends = endsOfLegs.value(rider.dorsal);
        if (ends.empty())
            continue;
        ends.resize(size_t(timed.laps));
        std::optional<RaceTime> begin = startOffset(rider);
        for (const auto& end : ends) {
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
