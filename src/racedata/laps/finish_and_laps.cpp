#include "racedata/laps/finish_and_laps.h"

#include "common/stored_names.h"
#include "racedata/backups.h"
#include "racedata/event_race.h"
#include "racedata/laps/lap_field.h"

#include <algorithm>

namespace racedata {

using Riders = std::vector<Rider>;

namespace {

const QString lapsTable = "masterVoltes"; ///< what the laps said when the finish got its results back
const QString finishTable = "masterAbansVoltes"; ///< only while a console is open
const QString overruledTable = "dorsalsCedits"; ///< whose correction has given way meanwhile

Riders storedRiders(const platform::Database& race, const QString& table)
{
    return race.hasTable(table) ? rowsOfBackup<Rider>(race, table) : Riders();
}

Corrections join(platform::Transaction& transaction, const common::Race& event, const Riders& finish, const Riders& now,
    const Riders& lapsToNote)
{
    const auto [riders, corrections] = joinResults(event, finish, storedRiders(transaction, lapsTable), now);
    copiaSeguretatTaula(transaction, tables::riders, lapsTable);
    changeRows(transaction, lapsTable, now, lapsToNote, lapResultColumns());
    changeRows(transaction, tables::riders, now, riders, lapResultColumns());
    return corrections;
}

/// For whoever leaves the console: by then the finish says of them what the laps say.
void noteOverruled(platform::Transaction& transaction, const std::set<int>& dorsals)
{
    transaction.run("CREATE TABLE IF NOT EXISTS " + overruledTable + " (dorsal INTEGER PRIMARY KEY)");
    for (const int dorsal : dorsals)
        transaction.run("INSERT OR IGNORE INTO " + overruledTable + " VALUES (?)", {dorsal});
}

/// Without those who have withdrawn since: that stays, whatever the laps say.
std::vector<int> overruledMeanwhile(const platform::Database& race)
{
    if (!race.hasTable(overruledTable))
        return {};
    return race.read("SELECT dorsal FROM " + overruledTable + " EXCEPT SELECT dorsal FROM " + tables::riders
            + Condition::hasWithdrawn().where(),
        {}, [](const platform::Row& row) { return row.number(0); });
}

}

void keepResultsOfFinish(platform::Transaction& transaction)
{
    if (!areResultsOfOpenConsole(transaction))
        copiaSeguretatTaula(transaction, tables::riders, finishTable);
}

bool areResultsOfOpenConsole(const platform::Database& race)
{
    return race.hasTable(finishTable);
}

bool hasArrivalsOfFinish(const platform::Database& race)
{
    const Riders riders = readRows<Rider>(race, tables::riders);
    const Riders laps = withResultsOf(storedRiders(race, lapsTable), riders);
    return !std::ranges::equal(riders, laps, [](const Rider& rider, const Rider& left) {
        return !hasCrossedTheLine(rider.retirat) || haveSameResult(rider, left);
    });
}

std::set<int> correctedAtFinish(const common::Race& event, const std::function<bool(const Rider&)>& isListed)
{
    const platform::Database& database = event.database();
    if (!areResultsOfOpenConsole(database))
        return {};
    const Riders laps = readRows<Rider>(database, tables::riders);
    const Riders result
        = joinResults(event, storedRiders(database, finishTable), storedRiders(database, lapsTable), laps).riders;
    std::set<int> dorsals;
    for (const EventRace& race : racesToClassify(event)) {
        const std::vector<size_t> racing = ridingIn(race, laps);
        // Only between riders with one result does the order of arrival decide.
        const auto haveOtherOrder = [&](size_t a, size_t b) {
            return (laps[a].arribada <=> laps[b].arribada) != (result[a].arribada <=> result[b].arribada)
                && haveSameResult(laps[a], laps[b]) && haveSameResult(result[a], result[b]);
        };
        for (const size_t i : racing)
            if (isListed(laps[i])
                && (!haveSameResult(laps[i], result[i])
                    || std::ranges::any_of(racing, [&](size_t other) { return haveOtherOrder(i, other); })))
                dorsals.insert(laps[i].dorsal);
    }
    return dorsals;
}

Corrections joinLapsWithFinish(
    platform::Transaction& transaction, const common::Race& event, const std::vector<Rider>& finish)
{
    const Riders now = readRows<Rider>(transaction, tables::riders);
    return join(transaction, event, finish, now, now);
}

Corrections leaveResultsToFinish(platform::Transaction& transaction, const common::Race& event)
{
    Corrections corrections = joinLapsWithFinish(transaction, event, storedRiders(transaction, finishTable));
    for (const int dorsal : overruledMeanwhile(transaction))
        if (!corrections.kept.contains(dorsal))
            corrections.overruled.insert(dorsal);
    for (const QString& table : {finishTable, overruledTable})
        transaction.run("DROP TABLE IF EXISTS " + table);
    return corrections;
}

bool returnResultsToFinish(platform::Transaction& transaction, const common::Race& event)
{
    if (!areResultsOfOpenConsole(transaction))
        return false;
    const Riders now = readRows<Rider>(transaction, tables::riders);
    const Riders finish = withResultsOf(storedRiders(transaction, finishTable), now);
    Riders laps = withResultsOf(storedRiders(transaction, lapsTable), now);
    const auto isOut = [](const Rider& rider) { return rider.retirat == Status::withdrawn; };
    bool isWorkedOut = false;
    // A console classifies whole races. Who withdraws or comes back there is stored alone.
    for (const EventRace& race : racesToClassify(event)) {
        const std::vector<size_t> racing = ridingIn(race, now);
        const bool isClassified = std::ranges::any_of(racing, [&](size_t i) {
            return isOut(now[i]) == isOut(finish[i])
                && (!haveSameResult(now[i], finish[i]) || now[i].arribada != finish[i].arribada);
        });
        for (const size_t i : racing)
            if (isClassified || !haveSameResult(now[i], finish[i])) {
                giveResult(laps[i], now[i]);
                isWorkedOut = true;
            }
    }
    if (isWorkedOut)
        noteOverruled(transaction, join(transaction, event, finish, now, laps).overruled);
    return isWorkedOut;
}

void noteResultsOfFinish(platform::Transaction& transaction)
{
    if (areResultsOfOpenConsole(transaction))
        copiaSeguretatTaula(transaction, tables::riders, finishTable);
}

void leaveToLaps(platform::Transaction& transaction, const common::Race& event, const std::set<int>& riders)
{
    const Riders noted = riders.empty() ? Riders() : storedRiders(transaction, lapsTable);
    if (noted.empty())
        return;
    const Riders finish = readRows<Rider>(transaction, tables::riders);
    const auto isBack
        = [&](const Rider& rider) { return rider.retirat == Status::notArrived && riders.contains(rider.id); };
    if (std::ranges::none_of(finish, isBack))
        return;
    const Riders before = withResultsOf(noted, finish);
    Riders laps = before;
    for (size_t i = 0; i < laps.size(); ++i)
        if (isBack(finish[i]))
            giveResult(laps[i], finish[i]);
    changeRows(transaction, lapsTable, before, laps, lapResultColumns());
    forgetFieldOfLaps(transaction, event);
}

int dropFormerResultsOfLaps(platform::Transaction& transaction, const common::Race& event, const std::set<int>& riders)
{
    if (riders.empty() || !transaction.database().hasTable(lapsTable))
        return 0;
    const Riders then = readRows<Rider>(transaction, tables::riders);
    const Riders laps = withResultsOf(storedRiders(transaction, lapsTable), then);
    const Riders none = withResultsOf({}, then);
    Riders finish = then;
    int dropped = 0;
    for (size_t i = 0; i < finish.size(); ++i)
        if (riders.contains(then[i].id) && then[i].retirat != Status::withdrawn
            && (!hasCrossedTheLine(then[i].retirat) || haveSameResult(then[i], laps[i]))) {
            giveResult(finish[i], none[i]);
            dropped += hasCrossedTheLine(then[i].retirat);
        }
    changeRows(transaction, tables::riders, then, finish, lapResultColumns());
    leaveToLaps(transaction, event, riders);
    return dropped;
}

}
