#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/ranking/points.h"
#include "results/kind_rules.h"
#include "results/run/run_work.h"
#include "results/texts.h"
#include "setup/texts.h"

/// The points that a race gives its riders towards a series.
namespace results {

using common::CategorySet;
using racedata::Rider;

namespace {

/// One way of dividing the riders: where its points and places stand.
struct Strand {
    double Rider::*points;
    int Rider::*place;
    bool withPointsByHand;
};
constexpr Strand general = {&Rider::puntsChallenge, &Rider::clasChallenge, true};
constexpr Strand byCategory = {&Rider::puntsChallengeCat, &Rider::clasChallengeCat, true};
constexpr Strand byLaps = {&Rider::puntsChallengeVolta, &Rider::clasChallengeVolta, false};

/// What a scale gives beside the places.
enum class Further { nothing, toAll, toThoseWithoutPoints };

/// Riders who score among themselves.
struct Selection {
    CategorySet categories;
    int race = 0; ///< where categories ride in several races
    Further further = Further::nothing;
    bool placesOnly = false; ///< it needs no scale
    setup::Scale scale = {};

    bool has(const Rider& rider) const
    {
        return categories.contains(rider.categoria) && (race == 0 || rider.numCursa == race);
    }
};

bool isSchoolsRace(const Work& work)
{
    return rules::isSchoolsRace.holdsFor(work.races.front().day->kind.category);
}

/// Gives places to the riders, the best first.
void rankForSeries(RankedField& field, bool everybody)
{
    auto& [rules, riders] = field;
    if (everybody)
        rules.order.keys.insert(rules.order.keys.begin(), {"retirat"});
    racedata::sortBy(riders, rules.order);
    // Who has not arrived shares no place.
    for (Rider& rider : riders)
        if (rider.retirat != racedata::Status::arrived)
            rider.arribada = rider.dorsal;
    racedata::posaLlocs(riders, rules);
}

int arrivedAmong(const std::vector<Rider>& riders)
{
    return int(std::ranges::count(riders, racedata::Status::arrived, &Rider::retirat));
}

/// Races of the event that are still being ridden or were called off: some of their riders are on the road, and none is
/// home.
std::set<const RaceAtWork*> unfinishedRaces(const Work& work)
{
    std::set<const RaceAtWork*> unfinished;
    for (const Rider& rider : work.riders.all())
        if (rider.retirat == racedata::Status::notArrived)
            unfinished.insert(&raceOf(work, rider));
    for (const Rider& rider : work.riders.all())
        if (rider.retirat == racedata::Status::arrived)
            unfinished.erase(&raceOf(work, rider));
    return unfinished;
}

/// Who scores, with places. Times over different distances say nothing of each other: each distance has places of its
/// own. But who has not arrived stands behind the arrivals of all of them; in a race without a finish, or where nobody
/// has started, bibs give no places. Popular riders score only among themselves, unless the series has all of them.
std::vector<Rider> calculaClasChallenge(const Work& work, const Selection& selection)
{
    const common::RegistreCursa& record = work.settings.record;
    const common::RegistreChallenge& series = work.settings.series;
    const bool onlyMarked = series.repartiment == "no sacar";
    const QString competicio = series.totsCorredors == "S" || record.competicio == "P" ? "" : "C";
    const bool everybody = !onlyMarked && competicio.isEmpty() && !isSchoolsRace(work)
        && (record.puntuenNomesClassificats == 1 || series.puntuenInscrits != 0) && arrivedAmong(work.riders.all()) > 0;
    const racedata::Entrants entrants = {selection.categories, selection.race, competicio};
    const auto unfinished = unfinishedRaces(work);
    auto fields = fieldsByDistance(work, work.riders.those([&](const Rider& r) {
        return selection.has(r) && entrants.has(r)
            && (r.retirat == racedata::Status::arrived || (everybody && !unfinished.contains(&raceOf(work, r))))
            && (!onlyMarked || r.copa == "*");
    }));
    std::erase_if(
        fields, [](const RankedField& field) { return std::ranges::all_of(field.riders, &Rider::didNotStart); });
    int mostArrived = 0;
    for (RankedField& field : fields) {
        rankForSeries(field, everybody);
        mostArrived = std::max(mostArrived, arrivedAmong(field.riders));
    }
    std::vector<Rider> scoring;
    scoring.reserve(work.riders.all().size());
    for (auto& [rules, riders] : fields) {
        const int fewer = mostArrived - arrivedAmong(riders);
        for (Rider& rider : riders) {
            if (rider.retirat != racedata::Status::arrived)
                rider.clasificacio += fewer;
            scoring.push_back(std::move(rider));
        }
    }
    return scoring;
}

/// Points for a classified rider, and for each on the list.
void giveFurther(Work& work, const Selection& selection, double Rider::*points)
{
    for (Rider& rider : work.riders.all()) {
        if (!selection.has(rider))
            continue;
        const bool isClassified = rider.retirat == racedata::Status::arrived && ridesInSomeRace(work, rider);
        const double classified = isClassified ? selection.scale.perClassificat : 0;
        if (selection.further == Further::toAll)
            rider.*points += classified + selection.scale.perInscrit;
        else if (selection.further == Further::toThoseWithoutPoints && rider.*points == 0)
            rider.*points = classified > 0 ? classified : selection.scale.perInscrit;
    }
}

/// The scales, each selection's own where they differ. False when one is missing.
bool findScales(Work& work, std::vector<Selection>& selections)
{
    const RunSettings& settings = work.settings;
    for (Selection& selection : selections) {
        if (selection.placesOnly)
            continue;
        const bool own = settings.series.puntsPerCategoria == 1;
        const QString name = own ? settings.scoring.scaleFor(selection.categories) : settings.scoring.riderScale;
        const auto scale = work.pointsScale(name, setup::ScalesOf::riders);
        if (!scale)
            return false;
        selection.scale = *scale;
    }
    return true;
}

void clearOfThoseWithout(Work& work, int Rider::*place, const Strand& strand)
{
    for (Rider& rider : work.riders.all())
        if (rider.*place == 0) {
            rider.*strand.points = 0;
            rider.*strand.place = 0;
        }
}

/// Without its scale the places are given all the same, and the riders who have one keep their points.
void score(Work& work, const Strand& strand, std::vector<Selection>& selections)
{
    // Nobody scores in a selection without categories; the others go on.
    std::erase_if(selections, [](const Selection& selection) { return selection.categories.isEmpty(); });
    const bool withScales = findScales(work, selections);
    racedata::esborraColumna(work.riders.all(), strand.place);
    if (withScales)
        racedata::esborraColumna(work.riders.all(), strand.points);
    for (const Selection& selection : selections) {
        auto riders = calculaClasChallenge(work, selection);
        for (Rider& rider : riders) {
            rider.*strand.place = rider.clasificacio;
            if (withScales)
                rider.*strand.points = selection.scale.of(rider.clasificacio);
        }
        work.riders.keep(riders, strand.points, strand.place);
        if (withScales)
            giveFurther(work, selection, strand.points);
    }
    if (!withScales)
        clearOfThoseWithout(work, strand.place, strand);
    else if (strand.withPointsByHand && !selections.empty())
        racedata::sumaColumna(work.riders.all(), strand.points, &Rider::puntsAdicionals);
}

/// Each race of an event has its own general.
std::vector<Selection> generalSelections(const Work& work)
{
    const bool byHand = work.settings.scoring.ridersByHand == ByHand::everything;
    if (work.races.size() == 1)
        return {{work.settings.categoriesProva, 0, Further::toAll, byHand}};
    std::vector<Selection> selections;
    for (const RaceAtWork& race : work.races)
        selections.push_back({race.day->field.categories, race.day->field.race, Further::toAll, byHand});
    return selections;
}

/// Each category scores apart, in each race where it may ride in several.
std::vector<Selection> categorySelections(const Work& work)
{
    std::vector<Selection> selections;
    if (work.races.front().day->kind.category == common::RaceCategory::none) {
        for (const RaceAtWork& race : work.races)
            selections.push_back({race.day->field.categories, race.day->field.race, Further::toThoseWithoutPoints});
        return selections;
    }
    const Further further = isSchoolsRace(work) ? Further::toThoseWithoutPoints : Further::nothing;
    const auto entries = setup::readSelection(platform::joined(work.settings.seriesFolder, files::categorySelection));
    for (const RaceAtWork& race : work.races)
        if (&race == &work.races.front() || race.day->field.race > 0)
            for (const setup::CategoryEntry& entry : entries.value_or(setup::CategorySelection()))
                selections.push_back({entry.categories, race.day->field.race, further});
    return selections;
}

std::vector<Selection> groupSelections(const Work& work)
{
    const auto entries = setup::readSelection(platform::joined(work.settings.seriesFolder, files::groupSelection));
    const bool repeated = work.races.front().day->field.race > 0;
    constexpr size_t ofFirstRace = 2;
    std::vector<Selection> selections;
    for (const setup::CategoryEntry& entry : entries.value_or(setup::CategorySelection())) {
        const int race = !repeated ? 0 : selections.size() < ofFirstRace ? 1 : 2;
        selections.push_back({entry.categories, race, Further::nothing});
    }
    return selections;
}

std::vector<Selection> lapSelections(const Work& work)
{
    constexpr int fewest = 3; // older records do not count them
    const common::RegistreCursa& record = work.settings.record;
    const int groups = std::clamp(record.numGrups, fewest, int(record.grups.size()));
    const bool repeated = work.races.front().day->field.race > 0;
    std::vector<Selection> selections;
    for (int group = 1; group <= groups; ++group)
        selections.push_back({CategorySet::parse(record.grup(group).categories), repeated ? group : 0});
    return selections;
}

/// A rider has one number of points for all lists of a strand, so that he scores in the last one that holds him.
void remarkOnRepeatedCategories(Work& work, const std::vector<Selection>& selections)
{
    QStringList repeated;
    for (auto list = selections.begin(); list != selections.end(); ++list)
        for (const QString& code : list->categories.codes())
            if (!repeated.contains(code) && std::any_of(selections.begin(), list, [&](const Selection& before) {
                    return before.race == list->race && before.categories.contains(code);
                }))
                repeated.append(code);
    if (!repeated.isEmpty())
        work.remarks.append(text::categoriesInSeveralLists.with(repeated.join(", ")));
}

using SelectionsByStrand = std::vector<std::pair<Strand, std::vector<Selection>>>;

SelectionsByStrand selectionsByStrand(const Work& work)
{
    const common::RegistreChallenge& series = work.settings.series;
    std::vector<Selection> all;
    if (series.scoresInGeneral())
        all = generalSelections(work);
    if (series.scoresByGroups())
        for (const Selection& group : groupSelections(work))
            all.push_back(group);
    const std::vector<Selection> none;
    return {{byLaps, series.scoresByLaps() ? lapSelections(work) : none}, {general, all},
        {byCategory, series.scoresByCategories() ? categorySelections(work) : none}};
}

/// The official has entered them, and nobody gets any.
void remarkOnUnusedFurtherPoints(Work& work, const SelectionsByStrand& strands)
{
    bool areEntered = false;
    for (const auto& [strand, selections] : strands)
        for (const Selection& selection : selections) {
            if (selection.further != Further::nothing)
                return;
            areEntered = areEntered || selection.scale.perClassificat > 0 || selection.scale.perInscrit > 0;
        }
    if (areEntered)
        work.remarks.append(text::furtherPointsUnused.with(text::generalIndividualTotesCategoriesJuntes));
}

}

void selPuntsChallenges(Work& work)
{
    const common::RegistreCursa& record = work.settings.record;
    const auto& teamGroups = work.settings.teamGroups;
    if (record.isOneDay() && common::TeamRule(record.modeEquips) == common::TeamRule::groupsByPoints && teamGroups)
        return puntsPerGrups(work, teamGroups->primera, teamGroups->perPuntometre);
    if (!work.settings.isSeriesByPoints()) {
        for (const Strand& strand : {byLaps, general, byCategory})
            clearOfThoseWithout(work, &Rider::clasificacio, strand);
        return;
    }
    auto strands = selectionsByStrand(work);
    for (auto& [strand, selections] : strands)
        score(work, strand, selections);
    remarkOnUnusedFurtherPoints(work, strands);
    if (work.settings.series.scoresByCategories())
        remarkOnRepeatedCategories(work, categorySelections(work));
    if (work.settings.series.scoresByGroups())
        remarkOnRepeatedCategories(work, groupSelections(work));
}

void puntsPerGrups(Work& work, const setup::TeamGroups::Classification& groups, bool placesOnly)
{
    std::vector<Selection> selections;
    for (const setup::TeamGroups::Group& group : groups.grups)
        selections.push_back({group.categories, 0, Further::nothing, placesOnly});
    score(work, general, selections);
}

std::vector<CategorySet> scoringGroups(const common::Race& race)
{
    const RunSettings settings = RunSettings::of(race);
    std::vector<CategorySet> groups;
    for (const auto& [strand, selections] : selectionsByStrand(Work(settings, {}, {})))
        for (const Selection& selection : selections)
            if (!selection.categories.isEmpty() && std::ranges::find(groups, selection.categories) == groups.end())
                groups.push_back(selection.categories);
    return groups;
}

}
