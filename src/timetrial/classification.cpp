#include "timetrial/classification.h"

#include "racedata/event_race.h"
#include "racedata/ranking/ranking.h"
#include "results/texts.h"
#include "setup/race/time_limit.h"
#include "timetrial/texts.h"

#include <set>

namespace timetrial {

namespace {

platform::Text titleOfAll(racedata::TimingPoint at, bool general)
{
    static constexpr platform::Text ofPoints[] = {text::classificacioCursa, text::classificacio1PasIntermig,
        text::classificacio2PasIntermig, text::classificacio3PasIntermig, text::classificacio4RtPasIntermig};
    static constexpr platform::Text ofRuns[]
        = {text::classificacioGeneralDeLa1Serie, text::classificacioGeneralDeLa2Serie};
    return general ? text::classificacioGeneral : at.serie > 0 ? ofRuns[at.serie - 1] : ofPoints[at.point];
}

platform::Text titleOfSet(int serie, bool general)
{
    static constexpr platform::Text ofRuns[] = {text::classificationOfSet, text::firstRunOfSet, text::secondRunOfSet};
    return general ? text::generalOfSet : ofRuns[serie];
}

/// Those of the event, or the one that is looked at where categories ride in several.
std::vector<racedata::EventRace> racesOf(const Trial& trial, const RankedBy& by)
{
    if (!trial.hasTwoRaces())
        return racedata::racesToClassify(trial.race());
    const int number = by.numCursa.value_or(trial.cursaCRI());
    return {{.number = number, .categories = {}, .numCursa = number}};
}

/// The rows of those whose time at the finish is outside the limit of their race. Its winner is that of the race,
/// whatever categories are ranked. Nothing where nobody can be too late.
std::optional<std::set<size_t>> tooLate(const Trial& trial, RankedBy by)
{
    const bool isOneRunOfTwo = trial.isDownhill() && !by.total;
    if (trial.track() || trial.isOfTeams() || isOneRunOfTwo || by.at.point > 0)
        return {};
    const auto limits = setup::TimeLimits::of(trial.race());
    std::optional<std::set<size_t>> late;
    for (const racedata::EventRace& race : racesOf(trial, by)) {
        by.categories = race.categories.isEmpty() ? std::nullopt : std::optional(race.categories);
        by.numCursa = race.numCursa;
        const std::vector<Place> places = trial.ranking(by);
        const auto percent = limits.ofRace(race.number);
        const auto limit
            = percent && !places.empty() ? racedata::tancamentControl(places.front().time, *percent) : std::nullopt;
        if (!limit)
            continue;
        if (!late)
            late.emplace();
        for (const Place& place : places)
            if (place.time.cutTo(1000) > *limit)
                late->insert(place.row);
    }
    return late;
}

}

Classification calculaClasificacio(const Trial& trial, View view)
{
    Classification result{{}, trial.at(), view.general && trial.isDownhill(), {}};
    RankedBy by{.total = result.general};
    by.numCursa = view.race;
    if (view.set >= 0 && size_t(view.set) < trial.categorySets().size()) {
        const setup::CategoryEntry& set = trial.categorySets()[size_t(view.set)];
        by.categories = set.categories;
        result.at.point = 0;
        result.title = titleOfSet(result.at.serie, result.general).in(view.language).arg(set.title.trimmed());
    } else {
        result.title = titleOfAll(result.at, result.general).in(view.language);
    }
    by.at = result.at;
    const auto late = tooLate(trial, by);
    result.hasLimit = late.has_value();
    for (const Place& place : trial.ranking(by))
        result.rows.push_back({place, trial.row(place.row), late && late->contains(place.row)});
    return result;
}

}
