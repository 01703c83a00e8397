#include "setup/race/race_offer.h"

#include "setup/kind_rules.h"
#include "setup/texts.h"

namespace setup {

namespace {

using common::Competition;
using common::RaceCategory;
using common::RaceKind;
using common::RaceType;
using common::Sport;

bool hasLapGroups(const RaceKind& kind)
{
    return kind.circuit && rules::withLapGroups.holdsFor(kind) && !rules::withoutLapGroups.holdsFor(kind)
        && !(rules::isMountainRun.holdsFor(kind) && rules::runsWithoutLapGroups.holdsFor(kind));
}

Distances distancesOf(const Occasion& occasion)
{
    const RaceKind& kind = occasion.kind;
    if (occasion.reunioPista)
        return Distances::none;
    if (rules::lapsAreLegs.holdsFor(kind))
        return rules::withTwoLegs.holdsFor(kind) ? Distances::twoLegs : Distances::threeLegs;
    if (rules::racesHaveOwnTypes.holdsFor(kind))
        return Distances::severalRaces;
    if (hasLapGroups(kind))
        return Distances::lapGroups;
    if (rules::withoutDistance.holdsFor(kind))
        return Distances::none;
    return kind.circuit ? Distances::laps : Distances::total;
}

}

std::array<bool, 3> boxesOf(Distances distances)
{
    switch (distances) {
    case Distances::total:
        return {false, false, true};
    case Distances::twoLegs:
        return {true, true, false};
    case Distances::laps:
    case Distances::threeLegs:
        return {true, true, true};
    default:
        return {};
    }
}

Occasion Occasion::of(const common::Race& race)
{
    const Sport sport = race.installation().sport();
    return {sport, race.record().competition(), race.isTrackMeeting(), settled(race.kind(), sport)};
}

RaceKind settled(RaceKind kind, Sport sport)
{
    if (kind.category == RaceCategory::none && sport != Sport::cycling)
        kind.category = defaultCategory(sport);
    if (rules::isTimeTrialOnly.holdsFor(kind))
        kind.type = RaceType::contrarrellotgeIndividual;
    // Nobody sees their type. One that is unknown here changes nothing.
    if (rules::lapsAreLegs.holdsFor(kind) && kind.type != RaceType::none)
        kind.type = RaceType::linea;
    if (rules::alwaysOnCircuit.holdsFor(kind))
        kind.circuit = true;
    return kind;
}

RaceCategory defaultCategory(Sport sport)
{
    switch (sport) {
    case Sport::triathlon:
        return RaceCategory::triatlo;
    case Sport::duathlon:
        return RaceCategory::duatlo;
    case Sport::mountain:
        return RaceCategory::atletisme;
    default:
        return RaceCategory::elitesSub23;
    }
}

Offer Offer::to(const Occasion& occasion)
{
    const RaceKind& kind = occasion.kind;
    const bool track = occasion.reunioPista;
    const bool tour = occasion.competition == Competition::stageRace;
    const bool challenge = occasion.competition == Competition::challenge;
    const bool triathlon = rules::lapsAreLegs.holdsFor(kind);

    Offer offer;
    offer.distancies = distancesOf(occasion);
    if (track || tour || challenge || occasion.sport != Sport::cycling)
        offer.categoria = Choice::fixed;
    if (track || triathlon)
        offer.modalitat = Choice::hidden;
    else if (rules::isTimeTrialOnly.holdsFor(kind) || rules::racesHaveOwnTypes.holdsFor(kind))
        offer.modalitat = Choice::fixed;
    if (track || rules::alwaysOnCircuit.holdsFor(kind))
        offer.escenari = Choice::hidden;

    offer.corredorsPerSortida = !track && rules::startsInGroups.holdsFor(kind);
    offer.foraControl = !track && !rules::withoutTimeLimit.holdsFor(kind);
    offer.passosIntermedis = !track && !tour && !kind.circuit && !rules::withoutIntermediatePasses.holdsFor(kind);
    offer.presesDeTemps = triathlon;
    offer.llargadaPista = track;

    offer.clasPerPassos = !track;
    offer.clasExtres = tour ? 2 : 4;
    offer.premis = !track;
    offer.desempats = !track;

    offer.proleg = tour && rules::canBePrologue.holdsFor(kind);
    offer.opcionsEtapa = tour;
    offer.prioritatPuntuacio = challenge && !track;
    offer.llistarRetirats = !tour;
    offer.llicencies = !tour && !track;
    offer.master = !tour && !track;
    return offer;
}

bool isDivided(const RaceKind& kind)
{
    return kind.circuit
        && (rules::withLapGroups.holdsFor(kind.category) || rules::racesHaveOwnTypes.holdsFor(kind.category));
}

platform::Text circuitCaption(RaceCategory category)
{
    switch (category) {
    case RaceCategory::escoles:
        return text::dadesCursaEscoles;
    case RaceCategory::kidsCup:
        return text::dadesCursaKidsCup;
    case RaceCategory::mountainBike:
        return text::datosCircuitoDeBtt;
    case RaceCategory::cicloCross:
        return text::datosCircuitoDeCicloCross;
    default:
        return text::datosDelCircuito;
    }
}

}
