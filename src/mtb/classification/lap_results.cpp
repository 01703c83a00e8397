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
    int lastLap = 0; ///< of the race when he passed last
};

/// A race that has been shortened on the way ends where it now ends: what a rider rode on after that counts no more.
/// Up to the last lap of the race he may still complete his own.
bool rodeOn(const Tally& tally, int lap, int due, int lastOfRace)
{
    return due > 0 && lap > due && (tally.passes >= due || (lap > lastOfRace && tally.lastLap >= due));
}

/// Which lap of the race the pass ended. Where one list holds several laps, that is the leader's.
int lapOf(const DadesPas& pass, int listed, const Tally& before)
{
    return std::max({int(platform::leadingNumber(pass.DifPrimer)), before.passes + 1, listed});
}

QHash<int, Tally> tallies(
    const std::vector<Rider>& riders, const LapBook& book, const TimedRace& timed, const LapOptions& options)
{
    QHash<int, int> due;
    int lastOfRace = timed.laps;
    if (timed.laps > 0) {
        for (const Rider& rider : riders) {
            due[rider.dorsal] = std::max(due.value(rider.dorsal), timed.lapsDue(rider));
            lastOfRace = std::max(lastOfRace, timed.lapsDue(rider));
        }
    }
    const bool severalInOneList = options.singleEntry && timed.laps > 1;
    QHash<int, Tally> byBib;
    for (int listed = 1; listed <= book.voltaActual(); ++listed) {
        for (const DadesPas& pass : book.lap(listed)) {
            if (!pass.counts())
                continue;
            Tally& tally = byBib[pass.Dorsal];
            const int lap = severalInOneList ? lapOf(pass, listed, tally) : listed;
            if (!rodeOn(tally, lap, due.value(pass.Dorsal), lastOfRace))
                tally = {tally.passes + 1, &pass, lap};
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
    } else if (options.classifiesAll || tally.lastLap >= due) {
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
    const QHash<int, Tally> byBib = tallies(riders, book, timed, options);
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
