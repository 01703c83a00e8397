#include "racedata/ranking/classification.h"
#include "setup/kind_rules.h"
#include "setup/texts.h"
#include "setup/ties/tie_breaks.h"

#include <algorithm>

namespace setup {

namespace {

using common::Competition;
using common::RaceKind;
using common::TeamRule;

/// Sprints on the way decide before the finish does: by how many of their places.
struct SprintOption {
    platform::Text caption;
    const char* ordre;
};
constexpr std::array<SprintOption, 3> byPoints = {{
    {text::perVoltesPuntsArribada, "voltes,[puntos] DESC,arribada,dorsal;"},
    {text::voltesPunts1LlocEsprintsArribada, "voltes,[puntos] DESC,[Pllocs] DESC,arribada,IRM,dorsal;"},
    {text::voltesPunts12LlocEsprints, "voltes,[puntos] DESC,[Pllocs] DESC,[Sllocs] DESC ,arribada,IRM,dorsal;"},
}};
constexpr std::array<SprintOption, 3> byTime = {{
    {text::perVoltesTempsArribada, "voltes,tempstotal,arribada,dorsal;"},
    {text::voltesTemps1LlocEsprintsArribada, "voltes,tempstotal,[Pllocs] DESC,arribada,IRM,dorsal;"},
    {text::voltesTemps12LlocEsprints, "voltes,tempstotal,[Pllocs] DESC,[Sllocs] DESC ,arribada,IRM,dorsal;"},
}};

QString plainOrder(const RaceKind& kind, bool byArrival)
{
    if (byArrival)
        return "arribada,tempstotal,centesimesTotals,dorsal;";
    if (rules::rankedWithoutLaps.holdsFor(kind) && !rules::alwaysRankedByLaps.holdsFor(kind))
        return "tempstotal,centesimesTotals,arribada,IRM,dorsal;";
    if (rules::lastToArriveWins.holdsFor(kind))
        return "[arribada] DESC,dorsal;";
    return "voltes,tempstotal,centesimesTotals,arribada,IRM,dorsal;";
}

platform::Text plainCaption(const Occasion& occasion)
{
    if (rules::lastToArriveWins.holdsFor(occasion.kind))
        return text::inversAEliminacio;
    return occasion.competition == Competition::stageRace ? text::perArribadaTempsCentessimes
                                                          : text::perVoltesTempsCentessimesPuntometre;
}

bool isOffered(TeamRule rule, const RaceKind& kind)
{
    if (rules::teamsOnlyByCupPoints.holdsFor(kind))
        return rule == TeamRule::schoolsCup;
    if (rule <= TeamRule::timesOfTwo)
        return !rules::teamsOnlyByPlaces.holdsFor(kind);
    if (rule <= TeamRule::placesOfTwo)
        return !rules::teamsOnlyByTime.holdsFor(kind);
    if (common::isByGroups(rule))
        return !rules::lastToArriveWins.holdsFor(kind);
    return rule == TeamRule::schoolsCup && rules::withTeamCupPoints.holdsFor(kind);
}

bool namesKnownColumns(const common::Ordering& ordering)
{
    return !ordering.keys.empty() && std::all_of(ordering.keys.begin(), ordering.keys.end(), [](const auto& key) {
        return racedata::findColumn<racedata::Rider>(key.column) != nullptr;
    });
}

}

std::vector<OrderOption> generalOptions(const Occasion& occasion, bool normativaVoltes)
{
    const bool points = rules::byPoints.holdsFor(occasion.kind);
    const bool time = rules::sprintsTakeSecondsOff.holdsFor(occasion.kind);
    const QString plain = plainOrder(occasion.kind, occasion.competition == Competition::stageRace || normativaVoltes);
    std::vector<OrderOption> options = {{plainCaption(occasion), plain, !points && !time}};
    for (const auto& [caption, ordre] : time ? byTime : byPoints)
        options.push_back({caption, points || time ? QString(ordre) : plain, points || time});
    return options;
}

std::vector<TeamKind> teamKinds(const Occasion& occasion, bool givesPoints)
{
    const QString time = "[numeroClas] DESC ,[temps],[centesimes],[puntometro],[PrimerClas];";
    const QString places = "[numeroClas] DESC ,[puntometro],[PrimerClas];";
    const QString groupTime = "[temps],[centesimes],[puntometro],[PrimerClas];";
    const QString points = "[puntsChallenge] DESC,[PrimerClas];";
    const bool run = rules::isMountainRun.holdsFor(occasion.kind);
    using enum TeamRule;
    std::vector<TeamKind> kinds = {
        {timesOfThree, text::perTempsDels3PrimersCorredors, text::tempsPuntometreCorredors1CorredorClassif, time, "33"},
        {timesOfThreeOrTwo, text::temps32PrimersCorredors, text::tempsPuntometreCorredors1CorredorClassif, time, "32"},
        {timesOfTwo, text::perTempsDels2PrimersCorredors, text::tempsPuntometreCorredors1CorredorClassif, time, "22"},
        {placesOfThree, text::perPuntsDels3PrimersCorredors, text::perPuntometreCorredors1CorredorClassif, places,
            "33"},
        {placesOfThreeOrTwo, text::punts32PrimersCorredors, text::perPuntometreCorredors1CorredorClassif, places, "32"},
        {placesOfTwo, text::perPuntsDels2PrimersCorredors, text::perPuntometreCorredors1CorredorClassif, places, "22"},
        {groupsByPoints, text::especialPerPunts, text::agruparVariesCategoriesDonarLisPunts, points, {}},
        {groupsByTime, text::especialPerTemps, text::agruparVariesCategoriesPerTemps, groupTime, {}},
        {menAndWomen, run ? text::especialTascorDeMuntanya : text::especialVoltaATarveniaDeBtt,
            run ? text::temps3PrimersHomes1Dona : text::temps2EliteS2321, groupTime, run ? "44" : "33"},
        {schoolsCup, text::especialCopaTarvencaInfantils, text::puntsRepartitsPrimersCadaCursa, points, "11"},
        {marathonCup, text::especialCopaTarvencaMaratoBtt, text::punts2ElitesS2321, points, "33"},
    };
    for (TeamKind& each : kinds)
        each.offered = isOffered(each.rule, occasion.kind) && (givesPoints || each.rule != groupsByPoints);
    return kinds;
}

TeamKind kindOf(TeamRule rule, const std::vector<TeamKind>& kinds)
{
    return kinds.at(size_t(rule) - 1);
}

bool offerTheSameTeamRules(const Occasion& one, const Occasion& other)
{
    return std::ranges::equal(teamKinds(one), teamKinds(other), {}, &TeamKind::offered, &TeamKind::offered);
}

common::Ordering generalOrdering(const common::RegistreCursa& record, const Occasion& occasion, bool withOffsets)
{
    const bool startsApart = withOffsets || rules::startsApart.holdsFor(occasion.kind);
    const auto stored = common::Ordering::parse(record.ordreGeneral);
    if (namesKnownColumns(stored))
        return racedata::stageOrder(stored, startsApart);
    QString usual;
    for (const OrderOption& option : generalOptions(occasion, false))
        if (option.offered)
            usual = option.ordre;
    return racedata::stageOrder(common::Ordering::parse(usual), startsApart);
}

}
