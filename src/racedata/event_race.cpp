#include "racedata/event_race.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/text/numbers.h"
#include "racedata/bibs/bib_rules.h"
#include "racedata/categories/admitted_categories.h"
#include "racedata/kind_rules.h"
#include "racedata/laps/lap_setup.h"
#include "racedata/ranking/classification.h"
#include "racedata/texts.h"
#include "racedata/timing/start_offsets.h"

#include <algorithm>

namespace racedata {

using common::CategorySet;
using common::RegistreCursa;

namespace {

/// Where each race has its own type, that of the event says nothing.
bool hasFixedCategories(const common::RaceKind& kind)
{
    return rules::withFixedCategories.holdsFor(kind.type) && !rules::racesHaveOwnTypes.holdsFor(kind.category);
}

/// Everybody who has arrived rides in one of the two races that this type of race always has.
bool isDividedByType(const common::Race& event)
{
    if (!hasFixedCategories(event.kind()))
        return false;
    const auto riders = [&](const Condition& those) { return countRows(event.database(), tables::riders, those); };
    const Condition men = EventRace::of(event, 1).condition(), women = EventRace::of(event, 2).condition();
    const Condition arrived = Condition::hasCrossedTheLine();
    return riders(men) > 0 && riders(women) > 0 && riders(arrived && men) + riders(arrived && women) == riders(arrived);
}

}

EventRace EventRace::of(const common::Race& event, int number)
{
    const RegistreCursa& record = event.record();
    EventRace race;
    race.number = number;
    if (hasFixedCategories(event.kind()) && (number == 1 || number == 2))
        race.categories = CategorySet(number == 1 ? QStringList{"O-MAS", "HOMES"} : QStringList{"O-FEM", "DONES"});
    else
        race.categories = number ? CategorySet::parse(record.grup(number).categories) : categoriesProva(event);
    if (number && record.repeatsCategories())
        race.numCursa = number;
    race.isVacant = number && race.categories.isEmpty() && !race.numCursa && racesOf(record, event.kind()) > 1;
    return race;
}

EventRace EventRace::asDividedNow(const common::Race& event) const
{
    const int first = rules::racesHaveOwnTypes.holdsFor(event.kind().category) ? 1 : 0;
    const int last = std::max(first, racesOf(event.record(), event.kind()));
    const auto hasThem = [&](const EventRace& race) {
        return std::ranges::any_of(
            categories.codes(), [&](const QString& code) { return race.categories.contains(code); });
    };
    const EventRace same = of(event, std::clamp(number, first, last));
    if (number > 0 && !hasThem(same))
        for (int other = 1; other <= last; ++other)
            if (const EventRace race = of(event, other); hasThem(race))
                return race;
    return same;
}

EventRace EventRace::withTeams(const common::Race& event) const
{
    if (!rules::isRelay.holdsFor(event.kind()) || number == 0 || isVacant)
        return *this;
    auto registered = readRows<Rider>(
        event.database(), tables::riders, columnsNamed<Rider>({"dorsal", "copa", "categoria", "numCursa"}));
    takeFromFirstLeg(registered, EntryRules::of(event));
    EventRace race = *this;
    race.riders.emplace();
    for (const Rider& rider : registered)
        if (has(rider))
            race.riders->append(rider.id);
    return race;
}

Condition EventRace::condition() const
{
    if (isVacant)
        return Condition::nobody();
    if (riders)
        return Condition::riders(*riders);
    const Condition open = Condition::categories(categories);
    return numCursa ? open && Condition{"numCursa=?", {*numCursa}} : open;
}

bool EventRace::has(const Rider& rider) const
{
    if (riders)
        return riders->contains(rider.id);
    return !isVacant && Entrants{categories, numCursa.value_or(0), {}}.has(rider);
}

bool ridesIn(const RegistreCursa& event, int race, const QString& category, int numCursa)
{
    if (event.repeatsCategories())
        return numCursa == race;
    return race <= event.numGrups && CategorySet::parse(event.grup(race).categories).contains(category);
}

int racesOf(const RegistreCursa& record, common::RaceKind kind)
{
    if (rules::racesHaveOwnTypes.holdsFor(kind.category))
        return std::clamp(record.particioProves, 0, 9);
    if (hasFixedCategories(kind))
        return 2;
    return record.numGrups >= 2 && record.numGrups <= 9 ? record.numGrups : 0;
}

std::vector<EventRace> racesIn(const common::Race& event)
{
    std::vector<EventRace> races;
    for (int number = 1; number <= racesOf(event.record(), event.kind()); ++number)
        races.push_back(EventRace::of(event, number).withTeams(event));
    return races;
}

bool racesAreGroups(const RegistreCursa& record, common::RaceKind kind)
{
    return rules::withLapGroups.holdsFor(kind) && record.numGrups > std::max(1, record.particioProves);
}

QString nameOfRace(int number, bool isGroup, platform::Language language)
{
    return (isGroup ? text::lapGroupNumber : text::raceOfEvent).in(language).arg(number);
}

QString nameOfRace(const RegistreCursa& record, common::RaceKind kind, int number, platform::Language language)
{
    return nameOfRace(number, racesAreGroups(record, kind), language);
}

QString ridesInRace(const common::Race& event, int dorsal, int number)
{
    const bool isGroup = racesAreGroups(event.record(), event.kind());
    return (isGroup ? text::bibRidesInOtherGroup : text::bibRidesInOtherRace).with(dorsal, number);
}

QStringList tipsOfRaces(const common::Race& event, const QStringList& ofRaces)
{
    if (!racesAreGroups(event.record(), event.kind()))
        return ofRaces;
    QStringList tips;
    for (int group = 1; group <= event.record().numGrups; ++group)
        tips.append(nameOfRace(group, true));
    return tips;
}

common::RaceKind kindOfRace(const common::Race& event, int number)
{
    common::RaceKind kind = event.kind();
    if (rules::racesHaveOwnTypes.holdsFor(kind.category))
        kind.type = event.installation().raceType(event.record().grupOfRace(number).titol);
    return kind;
}

double kmOfRace(const RegistreCursa& record, common::RaceKind kind, int number)
{
    const double own = record.grupOfRace(number).km;
    const bool isCommon = rules::lapsAreLegs.holdsFor(kind) || (own == 0 && hasFixedCategories(kind));
    return isCommon ? record.grup(1).km : own;
}

QString lengthsOf(const common::Race& event, const std::vector<EventRace>& races)
{
    QStringList lengths;
    for (const EventRace& race : races)
        lengths << platform::decimalText(kmOfRace(event.record(), event.kind(), race.number), u',');
    lengths.removeDuplicates();
    return lengths.join(" / ");
}

std::vector<EventRace> racesToClassify(const common::Race& event)
{
    const RegistreCursa& record = event.record();
    const bool haveOwnTypes = rules::racesHaveOwnTypes.holdsFor(event.kind().category);
    const int groups = std::clamp(record.numGrups, 0, int(record.grups.size()));
    const int count = groups < 2 && isDividedByType(event) ? 2 : groups;
    std::vector<EventRace> races;
    for (int number = std::min(count, 1); number <= count; ++number) {
        EventRace race = EventRace::of(event, haveOwnTypes ? std::max(number, 1) : number);
        race.number = number;
        if (record.repeatsCategories())
            race.numCursa = std::max(number, 1);
        if (!race.isVacant)
            races.push_back(race);
    }
    if (races.empty())
        races.push_back(EventRace::of(event, 0));
    return races;
}

RacesToRegister racesToRegister(const common::Race& event, const CategorySet& whole)
{
    using By = RacesToRegister::By;
    const RegistreCursa& record = event.record();
    const auto divided = [](By by, int count, const auto& categoriesOf) {
        RacesToRegister result{by, {}};
        for (int number = 1; number <= count; ++number)
            result.races.push_back(
                {number, categoriesOf(number), by == By::number ? std::optional(number) : std::nullopt});
        return result;
    };
    const auto ofGroup = [&](int number) { return CategorySet::parse(record.grup(number).categories); };
    const auto ofJoinedGroups = [&, setup = readLapSetup(ownLapSetup(event))](int number) {
        const bool joins = setup && std::ranges::any_of(setup->groups, &LapGroup::race);
        return joins ? categoriesCursa(record, setup->codiCombinacio(), number) : ofGroup(number);
    };
    constexpr int mostGroups = 4;
    const bool isSplit = record.particioProves >= 2 && record.particioProves <= 5;

    if (record.repeatsCategories()) {
        int groups = 0;
        for (int number = 1; number <= mostGroups; ++number)
            groups += !ofGroup(number).isEmpty();
        return divided(By::number, std::max(groups, 2), [&](int) { return whole; });
    }
    if (rules::racesHaveOwnTypes.holdsFor(event.kind().category))
        return divided(By::groups, racesOf(record, event.kind()), ofGroup);
    if (rules::racesHaveOwnStarts.holdsFor(event.kind().category))
        return divided(By::starts, isSplit ? record.particioProves : 0, ofJoinedGroups);
    if (record.numGrups < 2 || record.numGrups > mostGroups)
        return {};
    return isSplit ? divided(By::groups, record.particioProves, ofJoinedGroups)
                   : divided(By::groups, record.numGrups, ofGroup);
}

CategorySet racedCategories(const common::Race& event)
{
    const RegistreCursa& record = event.record();
    const std::vector<EventRace> races = racesToRegister(event, {}).races;
    CategorySet raced;
    for (const EventRace& race : races)
        raced = raced.with(race.categories);
    // Groups that start together are registered as one race.
    for (int number = 1; races.empty() && number <= std::min(record.numGrups, int(record.grups.size())); ++number)
        raced = raced.with(CategorySet::parse(record.grup(number).categories));
    return raced;
}

bool isSplitInTwo(const common::Race& event)
{
    return event.record().numGrups == 2 && !isDividedBySetup(event);
}

void posaTipusCursa(RegistreCursa& record, const common::Installation& installation, int number)
{
    record.modalitat = record.grup(number).titol;
    const common::RaceType type = installation.raceType(record.modalitat);
    if (rules::rankedByTimeAtMeetings.holdsFor(type))
        record.ordreGeneral = "voltes,tempstotal,centesimesTotals,arribada,IRM,dorsal;";
    else if (rules::byPoints.holdsFor(type))
        record.ordreGeneral = "voltes,[puntos] DESC,[Pllocs] DESC,[Sllocs] DESC ,arribada,IRM,dorsal;";
}

}
