#include "results/race_day.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "racedata/event_race.h"
#include "racedata/ranking/marked_classification.h"
#include "results/kind_rules.h"
#include "results/texts.h"

namespace results {

using racedata::Rider;

namespace {

/// Then the first to arrive need not be the fastest.
bool haveStartedApart(const common::Race& event, const racedata::EventRace& race)
{
    const racedata::Condition arrived = race.condition() && racedata::Condition::hasCrossedTheLine();
    const QString offsets = "SELECT count(DISTINCT ltrim(coalesce(difTemps,''),'0:')) FROM " + tables::riders;
    return event.database().number(offsets + arrived.where(), arrived.values) > 1;
}

}

racedata::RankingRules rankingOf(const RaceOfTheDay& race, const common::PrintTitles& titles)
{
    racedata::RankingRules rules = racedata::RankingRules::of(race.record, race.kind, titles);
    rules.order = race.order;
    if (race.occasion.reunioPista) {
        // Its events have brought places and points. Riders of different groups are not compared by points.
        rules.order = common::Ordering::parse("clasChallenge,puntsChallenge DESC,llocsChallenge DESC,dorsal");
        rules.tied = racedata::columnsNamed<Rider>({"clasChallenge", "puntsChallenge", "llocsChallenge"});
    }
    return rules;
}

std::vector<RaceOfTheDay> racesOfTheDay(const common::Race& event)
{
    const common::RegistreCursa& record = event.record();
    const setup::Occasion occasion = setup::Occasion::of(event);
    const bool haveOwnTypes = rules::racesHaveOwnTypes.holdsFor(occasion.kind.category);
    std::vector<RaceOfTheDay> races;
    for (const racedata::EventRace& part : racedata::racesToClassify(event)) {
        RaceOfTheDay race;
        race.number = part.number;
        race.record = record;
        race.occasion = occasion;
        if (haveOwnTypes) {
            // At a schools event there is always a race of its own, with its own type.
            racedata::posaTipusCursa(race.record, event.installation(), std::max(part.number, 1));
            race.occasion.kind.type = event.installation().raceType(race.record.modalitat);
        }
        // Nobody has a time of a whole track meeting.
        if (occasion.reunioPista)
            race.occasion.kind.type = common::RaceType::sprintsPerPunts;
        race.kind = race.occasion.kind;
        race.record.grupOfRace(part.number).km = racedata::kmOfRace(record, race.kind, part.number);
        race.order = setup::generalOrdering(race.record, race.occasion, haveStartedApart(event, part));
        race.field.categories = part.categories;
        race.field.race = part.numCursa.value_or(0);
        race.field.competicio = record.competicio;
        races.push_back(race);
    }
    return races;
}

std::vector<Rider> classificaConjunt(const platform::Database& database, const RaceOfTheDay& race,
    const common::PrintTitles& titles, const common::CategorySet& categories, int marked)
{
    if (categories.isEmpty())
        throw platform::Failure(text::noCategoriesToRank);
    auto riders = racedata::readRows<Rider>(database, tables::riders);
    std::erase_if(riders, [&](const Rider& rider) {
        return !racedata::isRanked(rider) || !race.field.has(rider) || !categories.contains(rider.categoria)
            || (marked > 0 && !racedata::markedClassifications[size_t(marked - 1)].has(rider));
    });
    racedata::classifica(riders, rankingOf(race, titles));
    return riders;
}

}
