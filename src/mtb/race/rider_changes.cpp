#include "mtb/race/rider_changes.h"

#include "common/stored_names.h"
#include "mtb/passes/pass_list.h"
#include "mtb/texts.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "racedata/bibs/bib_rules.h"
#include "racedata/entries/find_rider.h"
#include "racedata/entries/registration.h"
#include "racedata/ranking/resets.h"
#include "racedata/texts.h"
#include "road/notices/bib_check.h"
#include "road/texts.h"

#include <set>

namespace mtb {

using racedata::Condition;
using racedata::Status;

namespace {

std::vector<Rider> carriersOf(LapRace& race, const std::vector<int>& dorsals)
{
    race.catchUp();
    std::vector<Rider> carriers;
    std::ranges::copy_if(race.field().riders(), std::back_inserter(carriers),
        [&](const Rider& rider) { return rider.dorsal > 0 && std::ranges::count(dorsals, rider.dorsal) > 0; });
    return carriers;
}

void changeEach(LapRace& race, const std::vector<Rider>& riders,
    const std::function<void(platform::Transaction&, const Condition& rider)>& change)
{
    if (riders.empty())
        return;
    race.changeRiders([&](platform::Transaction& transaction) {
        for (const Rider& rider : riders)
            change(transaction, Condition::rider(rider.id));
    });
}

/// Where categories are repeated, a rider is in the race whose number he has, so it must be one that his new category
/// rides in: the one he has, or the only other one. 0 leaves the choice to the operator.
int raceNumberFor(const racedata::LapSetup& setup, const QString& categoria, int present)
{
    std::vector<int> groups;
    for (int group = 1; group <= int(setup.groups.size()); ++group)
        if (setup.group(group).has(categoria))
            groups.push_back(group);
    if (groups.empty() || std::ranges::count(groups, present) > 0)
        return present;
    return groups.size() == 1 ? groups.front() : 0;
}

int nextRaceOf(const Rider& rider, const racedata::LapSetup& setup)
{
    const int races = int(setup.groups.size());
    const int present = rider.numCursa <= races ? std::max(rider.numCursa, 0) : 0;
    for (int step = 0; step < races; ++step)
        if (const int next = (present + step) % races + 1; next != present && setup.group(next).has(rider.categoria))
            return next;
    throw platform::Failure(text::categoryRidesInNoOtherRace.with(rider.categoria));
}

}

bool retiraCorredor(LapRace& race, int dorsal)
{
    return retiraCorredors(race, {dorsal});
}

bool retiraCorredors(LapRace& race, const std::vector<int>& dorsals)
{
    const std::vector<Rider> carriers = carriersOf(race, dorsals);
    changeEach(race, carriers, [&](platform::Transaction& transaction, const Condition& rider) {
        racedata::esborraCorredor(transaction, tables::riders, rider);
        racedata::posaCamp(transaction, tables::riders, "retirat", racedata::letterOf(Status::withdrawn), rider);
        racedata::posaCamp(transaction, tables::riders, "etapaRet", race.race().record().numEtapa, rider);
    });
    return !carriers.empty();
}

void readmit(LapRace& race, int dorsal)
{
    std::vector<Rider> team = carriersOf(race, {dorsal});
    std::erase_if(team, [](const Rider& rider) { return rider.retirat != Status::withdrawn; });
    // It comes back without who did not start, but a relay needs his leg.
    if (!race.timed().isRelay() && !std::ranges::all_of(team, &Rider::didNotStart))
        std::erase_if(team, std::mem_fn(&Rider::didNotStart));
    changeEach(race, team, [](platform::Transaction& transaction, const Condition& rider) {
        racedata::esborraCorredor(transaction, tables::riders, rider);
        racedata::posaCamp(transaction, tables::riders, "IRM", QString(), rider && Condition{"IRM='DNS'", {}});
    });
}

QStringList withdrawnBibs(const LapRace& race)
{
    std::set<int> dorsals;
    for (const Rider& rider : race.field().riders())
        if (rider.retirat == Status::withdrawn)
            dorsals.insert(rider.dorsal);
    QStringList lines;
    for (const int dorsal : dorsals)
        lines.append(QString::number(dorsal).rightJustified(4));
    return lines;
}

void writeWithdrawn(const LapRace& race)
{
    platform::writeRenewable(race.race().file("retirats.dat"), platform::bytesOf(withdrawnBibs(race)));
}

std::optional<Rider> riderOfPass(const LapRace& race, Place place)
{
    const DadesPas* pass = race.book().at(place);
    if (!pass || pass->kind() != DadesPas::Kind::rider)
        return {};
    if (const Rider* rider = race.field().buscaCorredor(pass->Dorsal, place.lap))
        return *rider;
    const auto elsewhere = racedata::ridersWithBib(race.race().database(), tables::riders, pass->Dorsal);
    return elsewhere.empty() ? std::nullopt : std::optional(elsewhere.front());
}

int otherRaceWithBib(const LapRace& race, int dorsal)
{
    for (const Rider& rider : racedata::ridersWithBib(race.race().database(), tables::riders, dorsal))
        if (const int number = race.timed().raceOf(rider); number > 0 && number != race.timed().number())
            return number;
    return 0;
}

std::optional<Rider> riderElsewhere(const LapRace& race, int dorsal, const QString& chip)
{
    if (race.field().buscaCorredor(dorsal, 1) || !race.field().bibsOfChip(chip).empty())
        return {};
    const platform::Database& database = race.race().database();
    const auto carriers = racedata::ridersWithBib(database, tables::riders, dorsal);
    return carriers.empty() ? racedata::findRider(database, tables::riders, racedata::Field::nTransponder, chip)
                            : std::optional(carriers.front());
}

std::optional<Rider> riderElsewhere(const LapRace& race, const DadesPas& pass)
{
    return riderElsewhere(race, pass.Dorsal, pass.kind() == DadesPas::Kind::unknownChip ? pass.Nom : QString());
}

QString whyAbsent(const LapRace& race, int dorsal)
{
    const int other = otherRaceWithBib(race, dorsal);
    return other > 0 ? text::bibRidesInOtherRace.with(dorsal, other) : road::whyInNoRace(race.race(), dorsal);
}

QStringList changeCategory(LapRace& race, const Rider& rider, const QString& categoria)
{
    const racedata::EntryRules rules = racedata::EntryRules::of(race.race());
    const Condition row = Condition::rider(rider.id);
    return race.changeRiders([&](platform::Transaction& transaction) {
        const auto before = racedata::findRider(transaction, tables::riders, rider.id);
        if (!before)
            throw platform::Failure(text::riderChangedElsewhere.with(rider.dorsal));
        Rider changed = *before;
        changed.categoria = categoria;
        if (const auto taken = comprovaDorsalCanviCursa(transaction, tables::riders, *before, changed, rules))
            throw platform::Failure(taken->message);
        racedata::posaCamp(transaction, tables::riders, "categoria", categoria, row);
        racedata::posaCamp(transaction, tables::riders, "nVoltes", 0, row);
        racedata::posaCamp(transaction, tables::riders, "ncursa", QString("0"), row);
        if (race.timed().repeatedCategories)
            racedata::posaCamp(transaction, tables::riders, "numCursa",
                raceNumberFor(race.timed().setup, categoria, before->numCursa), row);
    });
}

MovedToRace changeRaceOfRider(LapRace& race, Place place)
{
    const auto rider = riderOfPass(race, place);
    if (!rider)
        return {};
    const int numCursa = nextRaceOf(*rider, race.timed().setup);
    const ChosenPass chosen(place, race.book().at(place));
    const auto lap = race.timed().files.lap(place.lap);
    const QStringList remarks = race.changeRiders([&](platform::Transaction& transaction) {
        race.readPassesAgain();
        LapPasses passes = race.book().lap(place.lap);
        passes.at(size_t(chosen.in(race.book()).number - 1)).NumCursa = numCursa;
        racedata::posaCamp(transaction, tables::riders, "numCursa", numCursa,
            {"dorsal=? AND numCursa=?", {rider->dorsal, rider->numCursa}});
        platform::changeTogether(transaction, {platform::nameOf(lap.path())});
        lap.rewrite(passes);
    });
    return {numCursa, remarks};
}

}
