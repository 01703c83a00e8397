#include "results/run/classification_run.h"

#include "common/stored_names.h"
#include "results/kind_rules.h"

/// The results of a race read back as they were stored.
namespace results {

using racedata::Rider;
using racedata::Team;

namespace {

/// Those without a place come last.
template <class Entry>
void sortByPlace(std::vector<Entry>& entries, int Entry::*place)
{
    std::stable_sort(entries.begin(), entries.end(), [place](const Entry& a, const Entry& b) {
        return std::pair(a.*place == 0, a.*place) < std::pair(b.*place == 0, b.*place);
    });
}

std::vector<Team> placed(std::vector<Team> teams, int Team::*place)
{
    std::erase_if(teams, [place](const Team& team) { return team.*place == 0; });
    sortByPlace(teams, place);
    return teams;
}

/// Ranked anew by the stored points; all else stays as it is in the rows.
std::vector<printing::PointsClassification> specialsOf(const Work& stored)
{
    Work work(stored.settings, stored.riders.all(), {});
    calculaClassificacionsEspecials(work);
    auto lists = std::move(work.races.front().result.byPoints);
    for (printing::PointsClassification& list : lists)
        for (Rider& ranked : list.riders) {
            Rider rider = stored.riders.now(ranked);
            rider.clasificacio = ranked.clasificacio;
            rider.exequo = ranked.exequo;
            ranked = std::move(rider);
        }
    return lists;
}

}

std::vector<printing::PointsClassification> ClassificationRun::provisionalSpecials(
    const platform::Database& database) const
{
    Work work(settings_, racedata::readRows<Rider>(database, tables::riders), {});
    work.provisional = true;
    calculaPassosEspecials(work);
    calculaClassificacionsEspecials(work);
    return std::move(work.races.front().result.byPoints);
}

std::vector<printing::ClassifiedRace> ClassificationRun::stored(const platform::Database& database) const
{
    Work work(settings_, racedata::readRows<Rider>(database, tables::riders),
        racedata::readRows<Team>(database, tables::teams));
    const auto specials = specialsOf(work);
    for (RaceAtWork& race : work.races) {
        const RaceOfTheDay& day = *race.day;
        auto riders = work.riders.those([&](const Rider& r) { return racedata::isRanked(r) && day.field.has(r); });
        if (rules::oneRowForATeam.holdsFor(day.kind))
            keepOneOfEachBib(riders);
        racedata::sortBy(riders, race.rules.order);
        sortByPlace(riders, &Rider::clasificacio);
        race.result.riders = std::move(riders);
        race.result.byPoints = specials;
        race.result.teams = placed(work.teams, &Team::clasificacio);
        race.result.secondTeams = placed(work.teams, &Team::clasificacio2);
    }
    mireDades(work);
    std::vector<printing::ClassifiedRace> races;
    for (RaceAtWork& race : work.races)
        races.push_back(std::move(race.result));
    return races;
}

}
