#include "mtb/passes/pass_remarks.h"

#include "mtb/kind_rules.h"
#include "mtb/passes/naming.h"
#include "mtb/passes/pass_list.h"
#include "mtb/passes/pass_times.h"
#include "mtb/race/rider_changes.h"
#include "mtb/texts.h"
#include "platform/text/listed.h"
#include "results/texts.h"

namespace mtb {

namespace {

using Kind = DadesPas::Kind;

/// Behind the mark, where it is not just a bib typed twice.
QString whyRepeated(const LapRace& race, Place place)
{
    const DadesPas& pass = *race.book().at(place);
    const DadesPas* earlier = earlierPass(race, place);
    if (countsAsLap(race, place))
        return "  ·  " + QString(text::lackedALap);
    const ShortestLap shortest = race.shortestLap();
    if (earlier && isTooSoon(shortest, seenAt(pass), *earlier) && !isSameCrossing(seenAt(pass), *earlier))
        return "  ·  " + text::shortestLapIs.with(shortestLapText(shortest.from(*seenAt(*earlier), pass.Dorsal)));
    return {};
}

PassRemark remarkOnRepeated(const LapRace& race, Place place)
{
    const DadesPas& pass = *race.book().at(place);
    const QString marked = QString::number(pass.Dorsal) + u' ' + pass.Nom;
    const bool canBeginNextLap = race.hasNextLap() && !race.options().canviVoltaAutomatic
        && placeOfBib(race.book().lap(place.lap), pass.Dorsal) > 0;
    if (canBeginNextLap)
        return {marked + "  ·  " + QString(text::howLapsBegin)};
    const bool isOfChip = race.options().source != 0; // which is read again and again
    return {marked + whyRepeated(race, place), !isOfChip};
}

QString remarkOnChip(const LapRace& race, const QString& code)
{
    const std::set<int> bibs = race.field().bibsOfChip(code);
    const auto carrier = riderElsewhere(race, 0, code);
    if (bibs.size() > 1)
        return text::chipOfSeveralRiders.with(code, platform::listed(bibs));
    return carrier && carrier->dorsal > 0 ? whyAbsent(race, carrier->dorsal) : text::chipWithoutRider.with(code);
}

}

PassRemark remarkOnPass(const LapRace& race, Place place, int typedBib)
{
    const DadesPas& pass = *race.book().at(place);
    const Rider* rider = race.field().buscaCorredor(pass.Dorsal, place.lap);
    if (pass.kind() == Kind::unregistered)
        return {whyAbsent(race, typedBib)};
    if (rider && rider->retirat == racedata::Status::withdrawn)
        return {text::bibHasWithdrawn.with(typedBib)};
    if (isPassTooMany(race, place))
        return {rules::endsAfterATime.holdsFor(race.timed().kind)
                ? text::bibRidesOn.with(typedBib, text::canviVoltesIKms)
                : text::bibHasPassTooMany.with(typedBib)};
    if (countsTwice(race, place))
        return {text::bibCountsTwice.with(typedBib)};
    if (pass.kind() == Kind::repeated)
        return remarkOnRepeated(race, place);
    if (pass.kind() == Kind::unknownChip)
        return {remarkOnChip(race, pass.Nom)};
    if (pass.Dorsal == 0)
        return {typedBib == 0 ? QString(text::passWithoutBib) : text::noBibButPassKept.with(typedBib)};
    if (mayBeFinish(race, place))
        return {text::bibStandsAtPoint.with(typedBib, place.lap, text::pasarEsteCorredorComPrimerVolta)};
    return {};
}

}
