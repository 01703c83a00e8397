#include "mtb/passes/pass_registration.h"

#include "mtb/passes/marks.h"
#include "mtb/passes/naming.h"
#include "mtb/passes/pack_rule.h"
#include "mtb/texts.h"
#include "platform/failure.h"

#include <QScopedValueRollback>

namespace mtb {

using common::RaceTime;

namespace {

// A mark has five letters, enough for a week. Those of the upper half are from before the start.
constexpr int baseOfMarks = 36;
constexpr qint64 allMarks = 36 * 36 * 36 * 36 * 36;

/// In a pack the time is that of its first rider, who may be far ahead.
bool isWithin(RaceTime span, std::optional<RaceTime> time, const DadesPas& earlier)
{
    const auto isNear
        = [&](std::optional<RaceTime> before) { return time && before && (*time - *before).magnitude() < span; };
    return isNear(seenAt(earlier)) || isNear(ownTimeOf(earlier));
}

}

QString markOf(RaceTime time)
{
    const qint64 hundredths = time.thousandths() / 10;
    // 0 stands in an emptied place, so a pass at the start itself is a hundredth late.
    return QString::number(hundredths == 0 ? 1 : (hundredths + allMarks) % allMarks, baseOfMarks);
}

std::optional<RaceTime> ownTimeOf(const DadesPas& pass)
{
    bool isMark = false;
    const qint64 hundredths = pass.Reserva.toLongLong(&isMark, baseOfMarks);
    if (!isMark || hundredths <= 0)
        return {};
    return RaceTime((hundredths < allMarks / 2 ? hundredths : hundredths - allMarks) * 10);
}

bool isOfFormerStart(const DadesPas& pass)
{
    const auto time = ownTimeOf(pass);
    return time && time->isNegative();
}

std::optional<RaceTime> seenAt(const DadesPas& pass)
{
    const auto time = pass.time();
    return time ? time : ownTimeOf(pass);
}

bool cameLater(const DadesPas& pass, const DadesPas& other)
{
    const auto time = seenAt(pass), before = seenAt(other);
    const auto ownTimeBefore = ownTimeOf(other);
    return before && (time > before || (time == before && ownTimeBefore && ownTimeOf(pass) > ownTimeBefore));
}

bool isSameCrossing(std::optional<RaceTime> time, const DadesPas& earlier)
{
    return isWithin(RaceTime::ofSeconds(5), time, earlier);
}

bool isOnMatSince(std::optional<RaceTime> time, const DadesPas& earlier)
{
    return isWithin(longestOnMat, time, earlier);
}

bool isTooSoon(const ShortestLap& shortest, std::optional<RaceTime> time, const DadesPas& earlier)
{
    // With a single entry laps are also typed from paper, faster than anybody rides.
    if (!shortest.options().singleEntry && isSameCrossing(time, earlier))
        return true;
    const auto before = seenAt(earlier);
    return time && before && shortest.options().tempsMinimVolta > RaceTime()
        && !shortest.isLapBetween(before->cutTo(1000), time->cutTo(1000), earlier.Dorsal);
}

QString gapText(const DadesPas& pass, const DadesPas* reference)
{
    const auto time = pass.time();
    if (!time)
        return {};
    const RaceTime gap = reference ? time->cutTo(1000) - reference->time()->cutTo(1000) : RaceTime();
    const qint64 seconds = std::max<qint64>(gap.seconds(), 0);
    return QString("%1:%2").arg(seconds / 60, 2, 10, QChar(u'0')).arg(seconds % 60, 2, 10, QChar(u'0'));
}

PassRegistration::PassRegistration(LapRace& race)
    : race_(race)
{
}

/// From here on `read` is the time of the pass, and whoever carries the bib is known.
Sighting PassRegistration::settled(Sighting sighting)
{
    sighting.read = sighting.given ? sighting.given : sighting.read ? sighting.read : race_.clock().reading();
    if (sighting.dorsal < 0 || sighting.dorsal > DadesPas::highestBib)
        throw platform::Failure(text::bibTooHighForLaps.with(sighting.dorsal));
    if (sighting.read && sighting.read->isNegative())
        throw platform::Failure(text::lapRaceNotStarted);
    if (sighting.dorsal > 0 && !race_.field().buscaCorredor(sighting.dorsal, race_.voltaActual()))
        race_.meetNewRiders();
    return sighting;
}

std::optional<Place> PassRegistration::enter(const Sighting& sighting, const NewLapQuestion& ask)
{
    if (asking_)
        return {};
    const Sighting timed = settled(sighting);
    const int lap = race_.voltaActual();
    return store(opensNextLap(timed, ask) ? lap + 1 : lap, timed);
}

Place PassRegistration::enterInto(int lap, const Sighting& sighting)
{
    return store(lap, settled(sighting));
}

bool PassRegistration::opensNextLap(const Sighting& sighting, const NewLapQuestion& ask)
{
    const LapOptions& options = race_.options();
    const int lap = race_.voltaActual();
    const int place = placeOfBib(race_.book().lap(lap), sighting.dorsal);
    if (!race_.hasNextLap() || place == 0 || !race_.field().buscaCorredor(sighting.dorsal, lap) || !sighting.read)
        return false;
    if (const RaceTime taken = race_.lapTimeAt(*sighting.read);
        taken <= race_.shortestLap().from(*sighting.read - taken, sighting.dorsal))
        return false;
    // Where nobody is there to say no, a bib that is read twice in a moment must not end the lap.
    if ((options.canviVoltaAutomatic || sighting.isOfMat)
        && isTooSoon(race_.shortestLap(), sighting.read, *race_.book().at({lap, place})))
        return false;
    if (options.canviVoltaAutomatic)
        return true;
    const QScopedValueRollback open(asking_, true);
    return options.warnsOfLapChange && ask(place);
}

/// As the passes ahead of it have it, whether it is told in time or late.
RaceTime PassRegistration::timeInPack(RaceTime read, int lap) const
{
    std::vector<std::pair<RaceTime, RaceTime>> ahead; // when each came, and the time that it got
    for (const int list : {lap - 1, lap})
        for (const DadesPas& pass : race_.book().lap(list))
            if (const auto own = ownTimeOf(pass), time = pass.time(); own && time && *own <= read)
                ahead.emplace_back(*own, *time);
    std::ranges::stable_sort(ahead, {}, &std::pair<RaceTime, RaceTime>::first);
    PackRule packs;
    for (const auto& [own, time] : ahead)
        packs.resume(own, time);
    return packs.timeFor(read);
}

DadesPas PassRegistration::passOf(const Sighting& sighting, int lap) const
{
    const LapOptions& options = race_.options();
    const LapPasses& passes = race_.book().lap(lap);
    DadesPas pass;
    pass.Dorsal = sighting.dorsal;
    namePass(pass, race_.field(), lap, options.singleEntry ? 0 : placeOfBib(passes, pass.Dorsal));
    if (pass.Dorsal == 0)
        pass.Nom = sighting.chip;
    if (sighting.read)
        pass.Reserva = markOf(*sighting.read);
    if (const DadesPas* last = options.singleEntry ? lastPassOf(passes, pass.Dorsal) : nullptr) {
        const bool isTypedTwice // and not copied from paper
            = !options.withoutTimes && passes.back().Dorsal == pass.Dorsal && isSameCrossing(sighting.read, *last);
        const bool isStillOnMat = sighting.isOfMat && std::ranges::any_of(passes, [&](const DadesPas& earlier) {
            return earlier.Dorsal == pass.Dorsal && isOnMatSince(sighting.read, earlier);
        });
        if (isTypedTwice || isStillOnMat || isTooSoon(race_.shortestLap(), sighting.read, *last))
            pass.markRepeated();
    }
    if (!options.singleEntry && pass.kind() == DadesPas::Kind::rider
        && isReadOfLapBefore(race_.shortestLap(), race_.book().lap(lap - 1), passes, pass))
        pass.markRepeated();

    if (sighting.read && !options.withoutTimes) {
        const bool isStated = sighting.given && !sighting.isOfMat;
        pass.setTime(
            options.packs && !isStated ? timeInPack(*sighting.read, lap) : *sighting.read, options.thousandths);
        if (isStated)
            pass.Reserva.clear(); // whoever stated it has another clock, whose start is not this one's
    }
    pass.DifPrimer = options.singleEntry
        ? QString::number(Leader::llegeixLider(race_.book(), race_.field(), pass.counts() ? pass.Dorsal : 0).laps)
        : gapText(pass, referencePass(passes));
    return pass;
}

Place PassRegistration::store(int lap, const Sighting& sighting)
{
    Place place;
    race_.changePasses([&](LapBook& book) {
        const int lapInWork = book.voltaActual();
        if (lap > lapInWork)
            book.setLapInWork(lap);
        else
            book.readAgain(lap);
        try {
            place = book.append(lap, passOf(sighting, lap));
        } catch (const platform::Failure&) {
            if (lap > lapInWork)
                book.setLapInWork(lapInWork);
            throw;
        }
    });
    return place;
}

}
