#include "mtb/classification/lap_results.h"

#include "platform/text/numbers.h"

namespace mtb {

using common::RaceTime;
using racedata::Status;

namespace {

/// What the passes say of one bib.
struct Tally {
    int passes = 0;
    const DadesPas* last = nullptr;
    int lastLap = 0;
};

QHash<int, Tally> tallies(const LapBook& book)
{
    QHash<int, Tally> byBib;
    for (int lap = 1; lap <= book.voltaActual(); ++lap) {
        for (const DadesPas& pass : book.lap(lap)) {
            if (pass.counts()) {
                Tally& tally = byBib[pass.Dorsal];
                tally = {tally.passes + 1, &pass, lap};
            }
        }
    }
    return byBib;
}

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

/// His race is over with his last pass: it lies in his last lap or, where one list holds all passes, the leader had
/// ridden the rider's laps by then.
bool hasFinished(const Tally& tally, int due, const LapOptions& options)
{
    if (options.classifiesAll || tally.lastLap >= due)
        return true;
    return options.singleEntry && std::max<double>(platform::leadingNumber(tally.last->DifPrimer), tally.passes) >= due;
}

/// Which lap the race is in; where one list holds all passes, how many the leader has ridden.
int lapOfRace(
    const std::vector<Rider>& riders, const QHash<int, Tally>& byBib, const LapBook& book, const LapOptions& options)
{
    if (!options.singleEntry)
        return book.voltaActual();
    int laps = 0;
    for (const Rider& rider : riders)
        if (rider.retirat != Status::withdrawn && rider.dorsal > 0)
            laps = std::max(laps, byBib.value(rider.dorsal).passes);
    return laps;
}

void giveResults(Rider& rider, const Tally& tally, int lap, const TimedRace& timed, const LapOptions& options)
{
    const bool countsLaps = timed.laps > 0;
    const int due = countsLaps ? timed.lapsDue(rider) : 0;
    const bool stillRiding = lap < due;
    // Without several laps to count, a second pass replaces the first.
    rider.voltesG = timed.laps <= 1 ? std::min(tally.passes, timed.laps) : tally.passes;
    rider.voltes = std::min(lap, due) - rider.voltesG;

    if (!tally.last || tally.last->Temps == u"00:00:00")
        return;
    if (stillRiding) {
        takePass(rider, *tally.last, {});
    } else if (hasFinished(tally, due, options)) {
        takePass(rider, *tally.last, RaceTime().text());
        rider.retirat = Status::arrived;
        if (!timed.isRelay())
            rider.tempsArribada = tally.last->Temps + u':' + QString::number(tally.last->Centesimes);
    }
}

/// Where times are taken at all, a pass without one must not come before them.
void putUntimedBehind(std::vector<Rider>& riders, const QHash<int, Tally>& byBib)
{
    if (std::ranges::all_of(byBib, [](const Tally& tally) { return tally.last->Temps.isEmpty(); }))
        return;
    for (Rider& rider : riders) {
        const DadesPas* last = byBib.value(rider.dorsal).last;
        if (last && last->Temps.isEmpty() && rider.arribada > 0 && rider.retirat != Status::withdrawn)
            rider.temps = rider.tempsTotal = common::storedText({});
    }
}

}

void calculaResultatsVoltes(
    std::vector<Rider>& riders, const LapBook& book, const TimedRace& timed, const LapOptions& options)
{
    const QHash<int, Tally> byBib = tallies(book);
    const int lap = lapOfRace(riders, byBib, book, options);
    for (Rider& rider : riders) {
        if (rider.retirat == Status::withdrawn || rider.dorsal <= 0)
            continue;
        clearResults(rider);
        if (timed.rides(rider, book.voltaActual()))
            giveResults(rider, byBib.value(rider.dorsal), lap, timed, options);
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

QStringList negativeLaps(const std::vector<Rider>& riders)
{
    using platform::numberLine;
    QStringList lines;
    for (const Rider& rider : riders)
        if (rider.voltes < 0 && rider.retirat != Status::withdrawn)
            lines.append(numberLine(rider.dorsal) + numberLine(rider.nVoltes) + numberLine(rider.voltes));
    return lines;
}

}
