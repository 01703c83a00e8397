#include "timetrial/classification.h"

#include "racedata/event_race.h"
#include "racedata/ranking/ranking.h"
#include "results/texts.h"
#include "setup/race/time_limit.h"
#include "timetrial/texts.h"

#include <algorithm>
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

/// The rows of those whose time at the finish is outside the limit of their race. Its winner is that of the race,
/// whatever categories are ranked. Nothing where nobody can be too late.
std::optional<std::set<size_t>> tooLate(const Trial& trial, RankedBy by, std::optional<int> numCursa)
{
    const bool isOneRunOfTwo = trial.isDownhill() && !by.total;
    if (trial.track() || trial.isOfTeams() || isOneRunOfTwo || by.at.point > 0)
        return {};
    const auto limits = setup::TimeLimits::of(trial.race());
    std::optional<std::set<size_t>> late;
    by.categories.reset();
    for (const Place& place : trial.ranking(by, numCursa)) {
        const auto percent = limits.ofRace(place.race);
        const auto limit = percent ? racedata::tancamentControl(place.first, *percent) : std::nullopt;
        if (!limit)
            continue;
        if (!late)
            late.emplace();
        if (place.time.cutTo(1000) > *limit)
            late->insert(place.row);
    }
    return late;
}

}

Classification calculaClasificacio(const Trial& trial, View view)
{
    Classification result{.title = {}, .at = trial.at(), .general = view.general && trial.isDownhill()};
    RankedBy by{.total = result.general};
    if (view.set >= 0 && size_t(view.set) < trial.categorySets().size()) {
        const setup::CategoryEntry& set = trial.categorySets()[size_t(view.set)];
        by.categories = set.categories;
        result.ofSet = true;
        result.at.point = 0;
        result.title = titleOfSet(result.at.serie, result.general).in(view.language).arg(set.title.trimmed());
    } else {
        result.title = titleOfAll(result.at, result.general).in(view.language);
    }
    by.at = result.at;
    const auto late = tooLate(trial, by, view.race);
    result.hasLimit = late.has_value();
    for (const Place& place : trial.ranking(by, view.race))
        result.rows.push_back({place, trial.row(place.row), late && late->contains(place.row)});
    return result;
}

QString remarkOnLeftOut(const Trial& trial)
{
    std::vector<racedata::EventRace> races;
    for (const auto race : trial.races())
        std::ranges::move(trial.racesToRank(race), std::back_inserter(races));
    QStringList dorsals;
    for (const Starter& starter : trial.starters()) {
        const auto isHis = [&](const racedata::EventRace& race) { return ridesIn(race, starter); };
        const bool counts = starter.time(trial.at()) && starter.retirat != racedata::Status::withdrawn;
        if (counts && std::ranges::none_of(races, isHis))
            dorsals.append(QString::number(starter.dorsal));
    }
    return dorsals.isEmpty() ? QString() : text::timedInNoRace.with(dorsals.join(", "));
}

}
