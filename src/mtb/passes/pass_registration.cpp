#include "mtb/passes/pass_registration.h"

#include "mtb/passes/marks.h"
#include "mtb/passes/naming.h"
#include "mtb/passes/pack_rule.h"
#include "mtb/texts.h"
#include "platform/failure.h"

#include <QScopedValueRollback>

namespace mtb {

using common::RaceTime;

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
