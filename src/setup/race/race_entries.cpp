#include "setup/race/race_entries.h"

#include "common/texts.h"
#include "common/values/dates.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/key_filter.h"
#include "platform/text/numbers.h"
#include "platform/texts.h"
#include "racedata/masters/masters.h"
#include "racedata/ranking/passes.h"
#include "setup/kind_rules.h"
#include "setup/race/chosen_kind.h"
#include "setup/race/time_limit.h"
#include "setup/texts.h"
#include "stored/texts.h"

#include <cmath>

namespace setup {

namespace {

using common::RaceKind;
using common::RegistreCursa;
using common::takeChange;
using R = RegistreCursa;

constexpr double usualTrackLength = 250;

/// What the set-up window is about in the record, besides typed dates and numbers.
constexpr QString R::*textFields[] = {&R::tipusEscenari, &R::llicenciaClub, &R::entitatOrganitzadora, &R::caracterProva,
    &R::claseProva, &R::llocCelebracio, &R::federacio, &R::categoriaCursa, &R::modalitat, &R::idiomaImpresio,
    &R::carpetaIdiomaImpresio, &R::tipusLlicencies};
constexpr int R::*numberFields[] = {&R::modeImpresioEquip, &R::senseSub21, &R::prioritatPuntuacio, &R::prolog,
    &R::senseBonificacions, &R::puntsSectorRegularitat, &R::passosIntermedis, &R::dorsalsRepetits};
constexpr QString R::*classificationFields[] = {&R::clasMuntanya, &R::clasMetesVolants, &R::clasSprintsEspecials,
    &R::clasInterVolta, &R::clasEspecial, &R::nomClasEspecial, &R::nomClas1, &R::nomClas2, &R::nomClas3, &R::nomClas4};

/// An empty box says the same as 0, and is quicker to fill in.
QString shown(double value)
{
    return value == 0 ? QString() : platform::decimalText(value, u',');
}

/// Nobody has typed a limit where the box is empty, and 0 is one.
QString shownLimit(std::optional<double> percent)
{
    return percent ? platform::decimalText(*percent, u',') : QString();
}

double valueOf(const QString& typed)
{
    return platform::parseDecimal(typed).value_or(0);
}

bool hasLegs(const RegistreCursa& record, const common::Race& race)
{
    return rules::lapsAreLegs.holdsFor(occasionOf(record, race).kind);
}

using Boxes = std::array<QString, 3>;

Boxes shownWay(const common::Grup& race)
{
    return {shown(race.voltes), shown(race.kmVolta), shown(race.km)};
}

/// Laps wait for a circuit, unless another total was typed meanwhile.
void dropFormerLaps(Boxes& way, const Boxes& before)
{
    if (way != before && std::equal(way.begin(), way.begin() + 2, before.begin()))
        way[0] = way[1] = QString();
}

common::Grup typedWay(const Boxes& boxes)
{
    common::Grup way;
    way.voltes = valueOf(boxes[0]);
    way.kmVolta = valueOf(boxes[1]);
    way.km = valueOf(boxes[2]);
    return way;
}

/// How often the time is taken in a triathlon when it is taken behind each leg. 0 where there are none.
int presesPerTrams(const RaceKind& kind)
{
    if (!rules::lapsAreLegs.holdsFor(kind))
        return 0;
    return rules::withTwoLegs.holdsFor(kind) ? 2 : 3;
}

QString faultOf(const QString& typed, Field field)
{
    const bool isNumber
        = field == Field::corredorsPerSortida ? bool(platform::parseWhole(typed)) : bool(platform::parseDecimal(typed));
    if (!typed.trimmed().isEmpty() && !isNumber)
        return text::noNumber.with(typed.trimmed());
    const Limits limits = limitsOf(field);
    return platform::faultOfEntry(typed, platform::EntryKind::decimal, limits.minimum, limits.maximum);
}

/// Passes are kept only while their classification is held.
void dropPassesWithoutClassification(RegistreCursa& record)
{
    for (const racedata::PassFields& special : racedata::passFields)
        if (!isHeld(record, special.kind))
            (record.*special.passes).clear();
}

void storeDistances(RegistreCursa& record, const RaceEntries& entries, const Offer& offer)
{
    const bool withThreeLegs = offer.distancies == Distances::threeLegs;
    if (!withThreeLegs && offer.distancies != Distances::twoLegs)
        return storeWay(record, typedWay(entries.distancies), offer);
    record.grup(2).km = valueOf(entries.distancies[0]);
    record.grup(3).km = valueOf(entries.distancies[1]);
    if (withThreeLegs)
        record.grup(4).km = valueOf(entries.distancies[2]);
    common::Grup& race = record.grup(1);
    race.km = totalOfLegs(entries.distancies, offer.distancies);
    race.voltes = std::max(entries.record.grup(1).voltes, 1.0);
}

/// Another computer has changed it too, and otherwise.
template <class Value>
bool areRivals(const Value& entered, const Value& before, const Value& stored)
{
    return entered != before && stored != before && entered != stored;
}

/// They go together: the total is that of its laps. Nobody has typed what has no box.
void takeDistances(const Boxes& entered, const Boxes& before, Boxes& stored, const std::array<bool, 3>& boxes,
    common::TypedOver& refused)
{
    const auto typed = [&](Boxes distances) {
        for (size_t i = 0; i < boxes.size(); ++i)
            if (!boxes[i])
                distances[i].clear();
        return distances;
    };
    const Boxes here = typed(entered), there = typed(stored);
    if (!areRivals(here, typed(before), there))
        return takeChange(entered, before, stored);
    for (size_t i = 0; i < here.size(); ++i)
        if (here[i] != there[i])
            refused.add(here[i], there[i]);
}

}

RaceEntries RaceEntries::of(const common::Race& race)
{
    RaceEntries entries;
    entries.record = race.record();
    const RegistreCursa& record = entries.record;
    entries.chosen = chosenFor(race);
    entries.data = record.dataCursa;
    entries.distancies = shownWay(entries.chosen.grup(1));
    entries.altresDistancies = {shown(record.grup(2).km), shown(record.grup(3).km), shown(record.grup(4).km)};
    if (hasLegs(entries.chosen, race))
        std::swap(entries.distancies, entries.altresDistancies);
    if (record.grup(1).voltes > 0)
        entries.presesUsuals = presesPerTrams(Occasion::of(race).kind);
    entries.corredorsPerSortida = QString::number(record.ridersPerStart());
    const auto usual = foraControlUsual(race.kind());
    entries.percentUsual = shownLimit(usual);
    entries.foraControl = shownLimit(usual ? llegeixForaControl(race) : waitingForaControl(race));
    if (waitingForaControl(race))
        entries.percentTyped = entries.foraControl;
    entries.llargadaPista = shown(record.longitudPista ? record.longitudPista : usualTrackLength);
    entries.master = racedata::masterOf(race).nom;
    entries.settle(race);
    return entries;
}

Occasion RaceEntries::occasion(const common::Race& race) const
{
    return occasionOf(record, race);
}

RaceEntries RaceEntries::changesSince(
    const RaceEntries& shown, RaceEntries stored, const common::Race& race, common::TypedOver& refused) const
{
    const auto boxesOfWay
        = [&](const RaceEntries& entries) { return boxesOf(Offer::to(entries.occasion(race)).distancies); };
    // Another kind of race has stored others, which nobody has typed.
    constexpr std::array<bool, 3> noBoxes = {};
    const bool areDistancesTyped = boxesOfWay(*this) != noBoxes && boxesOfWay(stored) != noBoxes;
    const auto takeTyped = [&](const QString& entered, const QString& before, QString& value) {
        if (areRivals(entered, before, value))
            refused.add(entered, value);
        else
            takeChange(entered, before, value);
    };
    for (QString R::*const text : textFields) {
        takeTyped(record.*text, shown.record.*text, stored.record.*text);
        takeChange(chosen.*text, shown.chosen.*text, stored.chosen.*text);
    }
    for (QString R::*const text : classificationFields)
        takeChange(record.*text, shown.record.*text, stored.record.*text);
    for (int R::*const number : numberFields) {
        takeChange(record.*number, shown.record.*number, stored.record.*number);
        takeChange(chosen.*number, shown.chosen.*number, stored.chosen.*number);
    }
    takeChange(chosen.grup(1), shown.chosen.grup(1), stored.chosen.grup(1));
    takeChange(record.grup(1).voltes, shown.record.grup(1).voltes, stored.record.grup(1).voltes);
    takeTyped(data, shown.data, stored.data);
    takeDistances(
        distancies, shown.distancies, stored.distancies, areDistancesTyped ? boxesOfWay(stored) : noBoxes, refused);
    takeChange(altresDistancies, shown.altresDistancies, stored.altresDistancies);
    takeTyped(corredorsPerSortida, shown.corredorsPerSortida, stored.corredorsPerSortida);
    takeTyped(foraControl, shown.foraControl, stored.foraControl);
    takeChange(percentUsual, shown.percentUsual, stored.percentUsual);
    takeChange(percentTyped, shown.percentTyped, stored.percentTyped);
    takeChange(presesUsuals, shown.presesUsuals, stored.presesUsuals);
    takeTyped(llargadaPista, shown.llargadaPista, stored.llargadaPista);
    takeTyped(master, shown.master, stored.master);
    return stored;
}

void RaceEntries::takeChoicesOf(const RaceEntries& other, const common::Race& race)
{
    record.categoriaCursa = other.record.categoriaCursa;
    for (QString R::*const text : classificationFields)
        record.*text = other.record.*text;
    settle(race);
    record.tipusEscenari = other.record.tipusEscenari; // which the category before may have decided
    settle(race);
}

void RaceEntries::settle(const common::Race& race)
{
    const bool hadLegs = hasLegs(chosen, race);
    Boxes& way = hadLegs ? altresDistancies : distancies;
    if (Offer::to(occasionOf(chosen, race)).distancies == Distances::total)
        dropFormerLaps(way, shownWay(chosen.grup(1)));
    chosen.grup(1) = typedWay(way);
    if (hasLegs(record, race) != hadLegs)
        std::swap(distancies, altresDistancies);
    setup::settle(record, chosen, race);
    const RaceKind kind = occasion(race).kind;

    if (foraControl != percentTyped.value_or(percentUsual))
        percentTyped = foraControl == percentUsual ? std::nullopt : std::optional(foraControl);
    percentUsual = shownLimit(foraControlUsual(kind));
    foraControl = percentTyped.value_or(percentUsual);

    // The console of laps may have other times taken, as those of transitions.
    const int legs = presesPerTrams(kind);
    if (legs > 0 && legs != presesUsuals && record.grup(1).voltes != 1)
        record.grup(1).voltes = legs;
    presesUsuals = legs;
}

Limits limitsOf(Field field)
{
    switch (field) {
    case Field::distancia2:
        return {0, 100};
    case Field::corredorsPerSortida:
        return {1, 999};
    case Field::foraControl:
        return {0, 9999};
    case Field::llargadaPista:
        return {100, 1000};
    default:
        return {0, 1000};
    }
}

std::vector<Finding> findings(const RaceEntries& entries, const Offer& offer)
{
    std::vector<Finding> found;
    const auto examine = [&](Field field, const QString& typed) {
        if (const QString fault = faultOf(typed, field); !fault.isEmpty())
            found.push_back({field, fault});
    };
    if (!common::parseDate(entries.data))
        found.push_back({Field::data, text::dataEstaMalEntradaEntralaFormat});
    constexpr std::array distances = {Field::distancia1, Field::distancia2, Field::distancia3};
    for (size_t i = 0; i < distances.size(); ++i)
        if (boxesOf(offer.distancies)[i])
            examine(distances[i], entries.distancies[i]);
    if (offer.corredorsPerSortida)
        examine(Field::corredorsPerSortida, entries.corredorsPerSortida);
    if (offer.foraControl)
        examine(Field::foraControl, entries.foraControl);
    if (offer.llargadaPista)
        examine(Field::llargadaPista, entries.llargadaPista);
    return found;
}

void takeClassifications(RegistreCursa& record, const RaceEntries& entries)
{
    using racedata::Special;
    // The other edition may have named it.
    const QString unheld = isHeld(record, Special::especial) ? QString() : record.nomClasEspecial;
    for (QString R::*const text : classificationFields)
        record.*text = entries.record.*text;
    if (!isHeld(record, Special::especial))
        record.nomClasEspecial = unheld.isEmpty() ? QString(text::classificacioEspecial) : unheld;
}

void storeWay(RegistreCursa& record, const common::Grup& typed, const Offer& offer)
{
    common::Grup& race = record.grup(1);
    if (offer.distancies == Distances::total) {
        race.voltes = 1 + record.passosIntermedis;
        race.kmVolta = 0;
        race.km = typed.km;
    } else if (offer.distancies == Distances::laps) {
        race.voltes = typed.voltes;
        race.kmVolta = typed.kmVolta;
        race.km = typed.km;
    } else if (offer.distancies == Distances::none && !offer.llargadaPista) {
        race.voltes = race.kmVolta = race.km = 0;
    }
    if (race.voltes == 0)
        race.voltes = 1;
}

void gravaRegistre(RegistreCursa& record, const RaceEntries& entries, const Offer& offer)
{
    const RegistreCursa& chosen = entries.record;
    for (QString R::*const text : textFields)
        record.*text = chosen.*text;
    takeClassifications(record, entries);
    for (int R::*const number : numberFields)
        record.*number = chosen.*number;

    record.codiClase = record.claseProva.left(6);
    record.dataCursa = common::storedDate(common::parseDate(entries.data).value());
    if (offer.corredorsPerSortida)
        record.corredorsPerSortida = int(valueOf(entries.corredorsPerSortida));
    if (offer.llargadaPista)
        record.longitudPista = valueOf(entries.llargadaPista);
    if (record.disciplinaBTT != "XM")
        record.disciplinaBTT = "XC";
    dropPassesWithoutClassification(record);
    storeDistances(record, entries, offer);
}

std::optional<double> totalOfLaps(const QString& laps, const QString& kilometres)
{
    const double total = valueOf(laps) * valueOf(kilometres);
    return total > 0 ? std::optional(total) : std::nullopt;
}

double totalOfLegs(const std::array<QString, 3>& legs, Distances distances)
{
    const double two = valueOf(legs[0]) + valueOf(legs[1]);
    return distances == Distances::threeLegs ? two + valueOf(legs[2]) : two;
}

QString wayOfSecondRace(const RegistreCursa& record, Distances asked)
{
    const bool byLaps = asked == Distances::laps;
    const common::Grup& second = record.grup(2);
    if (record.numGrups < 2 || second.km <= 0 || (!byLaps && asked != Distances::total))
        return {};
    const QString way = platform::decimalText(second.km, u',') + u' ' + text::kms1679;
    return byLaps ? way + ", " + platform::decimalText(second.voltes, u',') + u' ' + text::voltes : way;
}

std::optional<LapsOfKilometre> voltesKilometre(double trackLength)
{
    if (trackLength <= 0)
        return {};
    const double laps = 1000 / trackLength;
    const int whole = int(std::floor(laps));
    return LapsOfKilometre{whole, int(std::nearbyint(trackLength * (laps - whole)))};
}

}
