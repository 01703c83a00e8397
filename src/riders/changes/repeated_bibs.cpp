#include "riders/changes/repeated_bibs.h"

#include "common/stored_names.h"
#include "platform/text/numbers.h"
#include "racedata/bibs/bib_rules.h"
#include "racedata/timing/start_offsets.h"
#include "riders/kind_rules.h"
#include "riders/texts.h"

#include <map>
#include <set>

namespace riders {

namespace {

/// Once relay teams share their bibs, the riders must come out even. Races may have teams with the same bibs.
QString incompleteRelay(const common::Race& race)
{
    if (!rules::isRelay.holdsFor(race.kind()))
        return {};
    const racedata::EntryRules rules = racedata::EntryRules::of(race);
    auto riders = racedata::readRows<racedata::Rider>(race.database(), tables::riders,
        racedata::columnsNamed<racedata::Rider>({"dorsal", "copa", "categoria", "numCursa"}));
    racedata::takeFromFirstLeg(riders, rules);
    std::map<std::pair<int, const racedata::EventRace*>, int> teams;
    for (const racedata::Rider& rider : riders)
        ++teams[{rider.dorsal, rules.raceOf(rider)}];
    const int legs = rules.ridersPerBib();
    bool haveTeams = false;
    std::set<int> incomplete;
    for (const auto& [team, members] : teams) {
        haveTeams = haveTeams || (team.first > 0 && members > 1);
        if (team.first == 0 || members != legs)
            incomplete.insert(team.first);
    }
    if (!haveTeams || incomplete.empty())
        return {};
    return QString("%1 %2 %3: %4")
        .arg(text::perAEstarBeHaHaver.trimmed())
        .arg((int(riders.size()) + legs - 1) / legs)
        .arg((legs == 3 ? text::groupsOfThreeBibs : text::grupsQuatreDorsalesNoCorrecte).trimmed())
        .arg(platform::textsOf(incomplete).join(", "));
}

/// Where each race has its own bibs, they are told with it: "Carrera 1: 2, 17; Carrera 3: 2".
QString repeatedBibs(const common::Race& event)
{
    racedata::EntryRules entry = racedata::EntryRules::of(event);
    const bool haveOwnBibs = racedata::haveRacesOwnBibs(event.database(), tables::riders, entry);
    const auto races = haveOwnBibs ? entry.races : std::vector<racedata::EventRace>(1);
    int count = 0;
    QStringList repeated;
    for (const racedata::EventRace& race : races) {
        entry.categories = race.categories;
        const QStringList bibs = platform::textsOf(racedata::dorsalsRepetits(event.database(), tables::riders, entry));
        if (bibs.isEmpty())
            continue;
        count += int(bibs.size());
        repeated.append((haveOwnBibs ? racedata::nameOfRace(race.number, false) + ": " : QString()) + bibs.join(", "));
    }
    return repeated.isEmpty() ? QString() : text::repeatedBibs.with(count, repeated.join("; "));
}

}

QString comprovaDorsalsRepetits(const common::Race& race)
{
    if (rules::bibsAreNotChecked.holdsFor(race.kind()) || rules::teamsHaveAnySize.holdsFor(race.kind())
        || racedata::EntryRules::of(race).mayRepeat)
        return {};
    const QString repeated = repeatedBibs(race);
    return repeated.isEmpty() ? incompleteRelay(race) : repeated;
}

}
