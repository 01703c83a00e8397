#include "common/stored_names.h"
#include "platform/files.h"
#include "platform/paths.h"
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

/// Of `modePuntsIndividuals`: the scales give nothing.
constexpr int allPointsByHand = 3;

/// What a scale gives beside the places.
enum class Further { nothing, toEverybody, toThoseWithoutPoints };

/// Riders who score among themselves.
struct Selection {
    CategorySet categories;
    int race = 0; ///< where categories ride in several races
    Further further = Further::nothing;
    setup::Scale scale = {};

    bool has(const Rider& rider) const
    {
        return categories.contains(rider.categoria) && (race == 0 || rider.numCursa == race);
    }
};

bool isOneDay(const Work& work)
{
    return work.settings.record.isOneDay();
}

/// Which race these categories ride in decides how they are ranked.
const RaceAtWork& raceOf(const Work& work, const CategorySet& categories)
{
    for (const RaceAtWork& race : work.races)
        if (!categories.isEmpty() && race.day->field.categories.contains(categories.codes().front()))
            return race;
    return work.races.front();
}

/// Who scores, the best first, with places.
std::vector<Rider> calculaClasChallenge(const Work& work, const Selection& selection)
{
    const common::RegistreCursa& record = work.settings.record;
    const common::RegistreChallenge& series = work.settings.series;
    const bool meeting = rules::withSeveralRaces.holdsFor(work.races.front().day->kind.category);
    const bool onlyMarked = series.repartiment == "no sacar";
    const bool filtered = record.competicio == "C" || record.competicio == "P";
    const QString competicio = filtered ? record.competicio : series.totsCorredors == "S" ? "" : "C";
    const bool everybody = !onlyMarked && competicio.isEmpty() && !meeting
        && (record.puntuenNomesClassificats == 1 || series.puntuenInscrits != 0);
    const racedata::Entrants field = {selection.categories, selection.race, competicio};
    auto riders = work.riders.those([&](const Rider& r) {
        return selection.has(r) && field.has(r) && (everybody || r.retirat == racedata::Status::arrived)
            && (!onlyMarked || r.copa == "*");
    });
    racedata::RankingRules rules = raceOf(work, selection.categories).rules;
    if (everybody)
        rules.order.keys.insert(rules.order.keys.begin(), {"retirat"});
    // On the road two riders who arrived together score one after the other.
    if (!rules::tiedByPointsAndLaps.holdsFor(rules.kind) && !rules::tiedByTotalTime.holdsFor(rules.kind))
        rules.tied.clear();
    racedata::classifica(riders, rules);
    return riders;
}

/// Points for a classified rider, and for each on the list.
void giveFurther(Work& work, const Selection& selection, double Rider::*points)
{
    for (Rider& rider : work.riders.all()) {
        const double classified = rider.retirat == racedata::Status::arrived ? selection.scale.perClassificat : 0;
        if (selection.further == Further::toEverybody)
            rider.*points += classified + selection.scale.perInscrit;
        else if (selection.further == Further::toThoseWithoutPoints && selection.has(rider) && rider.*points == 0)
            rider.*points = classified > 0 ? classified : selection.scale.perInscrit;
    }
}

/// The scales, each selection's own where they differ. False when one is missing.
bool findScales(Work& work, std::vector<Selection>& selections)
{
    const RunSettings& settings = work.settings;
    if (settings.record.modePuntsIndividuals == allPointsByHand)
        return true;
    for (Selection& selection : selections) {
        const bool own = settings.scaleFor && settings.series.puntsPerCategoria == 1;
        const QString name = own ? settings.scaleFor(selection.categories) : settings.riderPoints;
        const auto scale = work.pointsScale(name);
        if (!scale)
            return false;
        selection.scale = *scale;
    }
    return true;
}

/// Without its scale a column stays as it was.
void score(Work& work, const Strand& strand, std::vector<Selection> selections)
{
    // Nobody scores in a selection without categories; the others go on.
    std::erase_if(selections, [](const Selection& selection) { return selection.categories.isEmpty(); });
    if (!findScales(work, selections))
        return;
    racedata::esborraColumna(work.riders.all(), strand.points);
    for (const Selection& selection : selections) {
        auto riders = calculaClasChallenge(work, selection);
        for (Rider& rider : riders) {
            rider.*strand.points = selection.scale.of(rider.clasificacio);
            rider.*strand.place = rider.clasificacio;
        }
        work.riders.keep(riders, strand.points, strand.place);
        giveFurther(work, selection, strand.points);
    }
    if (strand.withPointsByHand && !selections.empty())
        racedata::sumaColumna(work.riders.all(), strand.points, &Rider::puntsAdicionals);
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
    const bool meeting = rules::withSeveralRaces.holdsFor(work.races.front().day->kind.category);
    const Further further = meeting ? Further::toThoseWithoutPoints : Further::nothing;
    const auto entries = setup::readSelection(platform::joined(work.settings.seriesFolder, files::categorySelection));
    for (const RaceAtWork& race : work.races)
        if (&race == &work.races.front() || race.day->field.race > 0)
            for (const setup::CategoryEntry& entry : entries.value_or(setup::CategorySelection()))
                selections.push_back({entry.categories, race.day->field.race, further});
    return selections;
}

std::vector<Selection> groupSelections(const Work& work)
{
    const auto entries = setup::readSelection(
        platform::joined(isOneDay(work) ? work.settings.folder : work.settings.seriesFolder, files::groupSelection));
    const bool repeated = work.races.front().day->field.race > 0;
    constexpr size_t ofFirstRace = 2;
    std::vector<Selection> selections;
    for (const setup::CategoryEntry& entry : entries.value_or(setup::CategorySelection()))
        selections.push_back({entry.categories, !repeated ? 0 : selections.size() < ofFirstRace ? 1 : 2});
    return selections;
}

std::vector<Selection> lapSelections(const Work& work)
{
    constexpr int most = 3;
    std::vector<Selection> selections;
    for (int group = 1; group <= most; ++group)
        selections.push_back({CategorySet::parse(work.settings.record.grup(group).categories)});
    return selections;
}

}

QString Work::pointsPath(const QString& name) const
{
    const bool oneDay = settings.record.isOneDay();
    return platform::joined(oneDay ? settings.folder : settings.seriesFolder, name + ".pts");
}

std::optional<setup::Scale> Work::pointsScale(const QString& name)
{
    const auto scale = setup::Scale::read(pointsPath(name));
    const QString remark = text::noPointsScale.with(name);
    if (!scale && !remarks.contains(remark))
        remarks.append(remark);
    return scale;
}

void selPuntsChallenges(Work& work)
{
    const common::RegistreCursa& record = work.settings.record;
    const common::RegistreChallenge& series = work.settings.series;
    const bool byPoints = record.isChallenge() && series.tipus != "tiempo" && series.tipus != "vuelta";
    const bool oneDay = isOneDay(work) && record.modeEquips == setup::equipsPerPunts + 1;
    if (!byPoints && !oneDay)
        return;
    std::vector<Selection> all;
    if (series.perGeneral == "si")
        all.push_back({work.settings.categoriesProva, 0, Further::toEverybody});
    if (series.perGrups == "si" || oneDay)
        for (const Selection& group : groupSelections(work))
            all.push_back(group);
    const std::vector<Selection> none;
    score(work, byLaps, series.perVoltes == "si" ? lapSelections(work) : none);
    score(work, general, all);
    score(work, byCategory, series.perCategories == "si" ? categorySelections(work) : none);
}

}
