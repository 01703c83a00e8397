#include "setup/race/chosen_kind.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "setup/kind_rules.h"

#include <algorithm>

namespace setup {

using R = common::RegistreCursa;

namespace {

constexpr auto fileName = "volta triada.BAK";

constexpr QString R::*texts[] = {&R::categoriaCursa, &R::modalitat, &R::tipusEscenari};
constexpr int R::*numbers[] = {&R::prolog, &R::senseBonificacions, &R::passosIntermedis, &R::dorsalsRepetits};

/// What the kind of race brings with it, whatever was chosen.
void decide(R& record, const common::Race& race)
{
    const common::Installation& installation = race.installation();
    const common::RaceKind chosen = installation.kindOf(record);
    const Occasion occasion = occasionOf(record, race);
    const common::RaceKind& kind = occasion.kind;
    const Offer offer = Offer::to(occasion);
    // Words that this computer does not know stay as they are.
    if (kind.type != chosen.type)
        record.modalitat = installation.word(kind.type);
    if (kind.category != chosen.category)
        record.categoriaCursa = installation.word(kind.category);
    record.tipusEscenari = kind.circuit ? "Circuito" : "Carretera";
    if (record.prolog && !offer.proleg)
        record.prolog = record.senseBonificacions = 0;
    if (!offer.passosIntermedis)
        record.passosIntermedis = 0;
    if (!rules::mayRepeatBibs.holdsFor(kind))
        record.dorsalsRepetits = 0;
}

}

Occasion occasionOf(const R& record, const common::Race& race)
{
    Occasion occasion = Occasion::of(race);
    occasion.kind = settled(race.installation().kindOf(record), occasion.sport);
    return occasion;
}

void settle(R& record, R& chosen, const common::Race& race)
{
    const auto isOfSchools
        = [&](const R& one) { return rules::racesHaveOwnTypes.holdsFor(race.installation().kindOf(one)); };
    // The finish entry gives such an event the type of the race that it shows. Until then it has the usual one.
    const QString typeInWork
        = isOfSchools(chosen) ? record.modalitat : race.installation().word(common::RaceType::linea);
    if (isOfSchools(chosen))
        record.modalitat = chosen.modalitat;

    R decided = chosen;
    decide(decided, race);
    const auto takeBack = [&](auto R::*const field) {
        if (record.*field == decided.*field)
            record.*field = chosen.*field;
        chosen.*field = record.*field;
    };
    std::ranges::for_each(texts, takeBack);
    std::ranges::for_each(numbers, takeBack);
    decide(record, race);
    if (isOfSchools(record))
        record.modalitat = typeInWork;
}

R chosenFor(const common::Race& race)
{
    const auto bytes = platform::readBytes(race.file(fileName));
    if (!bytes || bytes->size() != R::length)
        return race.record();
    R chosen = R::read(*bytes);
    const Occasion occasion = Occasion::of(race);
    const common::Grup& stored = race.record().grup(1);
    common::Grup& typed = chosen.grup(1);
    // The record has the kilometres alone where there are no laps, and not even these where there are legs.
    const bool hasWay = stored.km != 0 && !rules::lapsAreLegs.holdsFor(occasion.kind);
    const bool lacksLaps = Offer::to(occasion).distancies == Distances::total && stored.km == typed.km;
    if (hasWay && !lacksLaps)
        typed = stored;
    return chosen;
}

void keepChosen(const common::Race& race, const R& chosen)
{
    platform::writeBytes(race.file(fileName), chosen.writtenInto(R::empty()));
}

void forgetChosen(const common::Race& race)
{
    platform::removeFile(race.file(fileName));
}

}
