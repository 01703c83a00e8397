#include "challenge/lists/special_lists.h"

#include "common/values/scales.h"
#include "platform/text/numbers.h"

namespace challenge {

using common::RegistreChallenge;
using racedata::Status;
using racedata::ranking::SortValue;

namespace {

constexpr int counterWidth = 2;
constexpr int allCounters = 125;

SortKeys<RiderStanding> keysOfSpecial(const RegistreChallenge& settings, Special kind)
{
    using R = const RiderStanding&;
    const SpecialTies ties = SpecialTies::of(settings, kind);
    SortKeys<RiderStanding> keys = {
        {[kind](R rider) {
             return SortValue{SpecialScore::of(rider, kind).points, {}};
         },
            true},
        {[kind, ties](R rider) {
             return SortValue{
                 0, QStringView(SpecialScore::of(rider, kind).places).left(ties.countedPlaces * counterWidth)};
         },
            true},
    };
    if (ties.byLastPass)
        keys.push_back({[kind](R rider) { return SortValue{0, rider.*passColumnsOf(kind)->ultimPas}; }, true});
    else
        keys.push_back({[](R rider) {
            return SortValue{double(rider.clasChallenge ? rider.clasChallenge : noPlace), {}};
        }});
    keys.push_back({.value = [](R rider) { return SortValue{double(rider.dorsal), {}}; }, .breaksTies = false});
    return keys;
}

}

double racedata::Rider::*prizeOf(Special kind)
{
    const racedata::PassColumns* columns = passColumnsOf(kind);
    return columns ? columns->premi : &racedata::Rider::premiRegularitat;
}

SpecialTies SpecialTies::of(const RegistreChallenge& settings, Special kind)
{
    if (kind == Special::regularitat)
        return {allCounters, false};
    if (kind == Special::muntanya)
        return {allCounters, platform::leadingNumber(settings.desempatMuntanya) == 2};
    constexpr std::array<SpecialTies, 8> options
        = {{{0, false}, {1, false}, {2, false}, {3, false}, {1, true}, {2, true}, {3, true}, {0, true}}};
    const auto option = size_t(std::max(platform::leadingNumber(settings.desempatPassos), 0.0));
    return options[option < options.size() ? option : 0];
}

SpecialScore SpecialScore::of(const RiderStanding& rider, Special kind)
{
    const racedata::PassColumns* columns = passColumnsOf(kind);
    if (!columns)
        return {rider.puntsReg, rider.llocs, {}};
    return {double(rider.*columns->punts), kind == Special::muntanya ? rider.llocsMunt : rider.*columns->llocs,
        rider.*columns->ultimPas};
}

RiderList classificaEspecial(const Standings& standings, Special kind, bool provisional)
{
    const RegistreChallenge& settings = standings.settings;
    const auto isListed = [&](const RiderStanding& rider) {
        return SpecialScore::of(rider, kind).points > 0
            && isStillIn(rider, standings, provisional && kind != Special::especial)
            && (kind == Special::regularitat || isOfTheCup(rider, settings)) && isInScope(rider, settings);
    };
    return ranked(standings.riders, isListed, keysOfSpecial(settings, kind));
}

RegularityOutlook::RegularityOutlook(const RiderList& regularity, const QString& scale)
    : leader_(regularity.empty() ? 0 : regularity.front()->puntsReg)
{
    const auto arrived
        = std::ranges::count_if(regularity, [](const auto& rider) { return rider->retirat != Status::withdrawn; });
    nextPlace_ = common::PointsScale::parse(scale).of(int(arrived) + 1);
}

double RegularityOutlook::maxreg(const RiderStanding& rider) const
{
    return rider.retirat == Status::withdrawn ? rider.puntsReg + nextPlace_ : 0;
}

}
