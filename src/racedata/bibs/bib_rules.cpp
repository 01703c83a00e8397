#include "racedata/bibs/bib_rules.h"

#include "racedata/categories/admitted_categories.h"
#include "racedata/entries/find_rider.h"
#include "racedata/kind_rules.h"
#include "racedata/laps/lap_setup.h"

#include <algorithm>

namespace racedata {

using platform::Database;

EntryRules EntryRules::of(const common::Race& race)
{
    const common::RegistreCursa& record = race.record();
    EntryRules entry{
        race.kind(), record.maximCorredorsEquip, {}, zuzazivCategories(race.database(), record.categoriaCursa)};
    auto [by, races] = racesToRegister(race, entry.admitted);
    if (by != RacesToRegister::By::number)
        entry.races = std::move(races);
    std::erase_if(entry.races, [](const EventRace& each) { return each.categories.isEmpty(); });
    entry.mayRepeat = rules::mayRepeatBibs.holdsFor(race.kind()) && record.dorsalsRepetits == 1;
    const auto isTimeTrial = [&](const EventRace& each) {
        const common::RaceKind its = kindOfRace(race, each.number);
        return rules::startsApart.holdsFor(its) && !rules::withoutTiming.holdsFor(its);
    };
    const bool areGroupsOfOneRace = usesLapSetup(race) && record.particioProves < 2;
    entry.areRacesTimedTogether = areGroupsOfOneRace || std::ranges::any_of(entry.races, isTimeTrial);
    return entry;
}

const EventRace* EntryRules::raceOf(const Rider& rider) const
{
    const auto race = std::ranges::find_if(races, [&](const EventRace& each) { return each.has(rider); });
    return race == races.end() ? nullptr : &*race;
}

Condition EntryRules::sharingBibs() const
{
    return areRacesTimedTogether ? Condition() : Condition::categories(categories) || withoutRace();
}

common::CategorySet EntryRules::raced() const
{
    common::CategorySet raced;
    if (!rules::bibsReturnInOtherRaces.holdsFor(kind))
        for (const EventRace& race : races)
            raced = raced.with(race.categories);
    return raced.isEmpty() ? admitted : raced;
}

Condition EntryRules::withoutRace() const
{
    return !Condition::categories(raced());
}

int EntryRules::ridersPerBib() const
{
    return common::ridersPerBib(kind);
}

int buscaUltimDorsal(const Database& database, const QString& table, const common::CategorySet& categories)
{
    const Condition among = Condition::categories(categories);
    return database.number("SELECT max(dorsal) FROM " + platform::quotedName(table) + among.where(), among.values);
}

bool haveRacesOwnBibs(const Database& database, const QString& table, const EntryRules& rules)
{
    if (rules.areRacesTimedTogether || rules.races.size() < 2)
        return false;
    std::vector<QSet<int>> ofRaces;
    QHash<int, int> races; // in which a bib is worn
    for (const EventRace& race : rules.races) {
        ofRaces.push_back(dorsals(database, table, race.condition() && Condition{"dorsal>0", {}}));
        for (const int bib : ofRaces.back())
            ++races[bib];
    }
    int racesThatTell = 0;
    for (const QSet<int>& worn : ofRaces) {
        const auto common = std::ranges::count_if(worn, [&](int bib) { return races[bib] > 1; });
        if (common == worn.size() && common < 2) // none yet, or a single one, which may be mistyped
            continue;
        if (2 * common > worn.size())
            return true;
        ++racesThatTell;
    }
    return racesThatTell < 2 && rules::bibsReturnInOtherRaces.holdsFor(rules.kind);
}

Condition sharingNewBibs(const Database& database, const QString& table, const EntryRules& rules)
{
    return haveRacesOwnBibs(database, table, rules) ? rules.sharingBibs() : Condition();
}

QSet<int> dorsals(const Database& database, const QString& table, const Condition& riders)
{
    const auto worn = database.read("SELECT DISTINCT dorsal FROM " + platform::quotedName(table) + riders.where(),
        riders.values, [](const platform::Row& row) { return row.number(0); });
    return {worn.begin(), worn.end()};
}

int buscaDorsalLliure(const Database& database, const QString& table, int above, const EntryRules& rules)
{
    const Condition among = sharingNewBibs(database, table, rules) && Condition{"dorsal>?", {above}};
    const QSet<int> taken = dorsals(database, table, among) + rules.bibsToCome;
    int free = above + 1;
    while (taken.contains(free))
        ++free;
    return free;
}

std::vector<int> dorsalsRepetits(const Database& database, const QString& table, const EntryRules& rules)
{
    const Condition among = rules.sharingBibs() && Condition{"dorsal>0", {}};
    platform::Values values = among.values;
    values.push_back(rules.ridersPerBib());
    return database.read("SELECT dorsal FROM " + platform::quotedName(table) + among.where()
            + " GROUP BY dorsal HAVING count(*)>? ORDER BY dorsal",
        values, [](const platform::Row& row) { return row.number(0); });
}

QString freeLeg(const std::vector<Rider>& team)
{
    for (char16_t leg = u'a';; ++leg)
        if (std::ranges::find(team, QString(leg), &Rider::copa) == team.end())
            return QString(leg);
}

NextPlace placeBehind(int last, const Database& database, const QString& table, const EntryRules& rules)
{
    const int next = buscaDorsalLliure(database, table, last, rules);
    if (!rules::isRelay.holdsFor(rules.kind))
        return {next, {}};
    const auto team = ridersWithBib(database, table, last);
    if (team.empty() || int(team.size()) >= rules.ridersPerBib())
        return {next, "a"};
    return {last, freeLeg(team)};
}

NextPlace nextPlace(const Database& database, const QString& table, const EntryRules& rules)
{
    return placeBehind(buscaUltimDorsal(database, table, rules.categories), database, table, rules);
}

}
