#include "timetrial/classification.h"

#include "printing/texts.h"
#include "racedata/ranking/ranking.h"
#include "setup/race/time_limit.h"
#include "timetrial/texts.h"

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

/// The last time at the finish that is not too late. Its winner is that of the race, whatever categories are ranked.
std::optional<RaceTime> timeLimit(const Trial& trial, RankedBy by)
{
    const bool isOneRunOfTwo = trial.isDownhill() && !by.total;
    if (trial.track() || trial.isOfTeams() || isOneRunOfTwo || by.at.point > 0)
        return {};
    const auto percent = setup::TimeLimits::of(trial.race()).ofRace(by.numCursa.value_or(trial.cursaCRI()));
    by.categories = {};
    const std::vector<Place> places = trial.ranking(by);
    return percent && !places.empty() ? racedata::tancamentControl(places.front().time, *percent) : std::nullopt;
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
    const auto limit = timeLimit(trial, by);
    result.hasLimit = limit.has_value();
    for (const Place& place : trial.ranking(by))
        result.rows.push_back({place, trial.row(place.row), limit && place.time.cutTo(1000) > *limit});
    return result;
}

}
