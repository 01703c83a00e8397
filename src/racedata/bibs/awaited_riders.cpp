#include "racedata/bibs/awaited_riders.h"

#include "common/race/race_database.h"
#include "common/stored_names.h"
#include "platform/files/paths.h"
#include "platform/text/listed.h"
#include "racedata/backups.h"
#include "racedata/bibs/pass_bibs.h"
#include "racedata/entries/paired_riders.h"
#include "racedata/texts.h"

#include <set>

namespace racedata {

namespace {

const QString awaited = "inscripcioBuidada";

/// Whom no backup has can never come back.
QString idsInBackups(const platform::Database& race)
{
    QStringList ids = {"SELECT 0"};
    for (const QString& backup : {manualBackup, automaticBackup})
        if (race.hasTable(backup))
            ids.append("SELECT id FROM " + backup);
    return ids.join(" UNION ");
}

void await(platform::Transaction& riders, const Condition& those)
{
    riders.run("CREATE TABLE IF NOT EXISTS " + awaited + " AS SELECT * FROM " + tables::riders + " WHERE false");
    riders.run("CREATE INDEX IF NOT EXISTS idBuidada ON " + awaited + " (id)");
    riders.run("DELETE FROM " + awaited + " WHERE id IN (SELECT id FROM " + tables::riders + ") OR id NOT IN ("
        + idsInBackups(riders) + ")");
    tornaFiles(riders, awaited, tables::riders, those);
}

std::vector<Rider> ridersOf(const platform::Database& race, const QString& table, const Condition& those)
{
    return readRows<Rider>(race, table, KnownRider::columns(), those.where());
}

/// "3 Maria Roca", where 3 comes back to somebody else.
QStringList wearersOfOthersBibs(const std::vector<Rider>& riders, const std::vector<Rider>& returning)
{
    QHash<int, int> bibs;
    for (const Rider& rider : riders)
        bibs.insert(rider.id, rider.dorsal);
    const PairedRiders same(
        {returning.begin(), returning.end()}, {riders.begin(), riders.end()}, PairedRiders::Lists::ofTwoRaces);
    std::set<int> ofOthers;
    for (const Rider& rider : returning)
        if (const auto row = same.rowOf(rider.id); !row || bibs[*row] != rider.dorsal)
            ofOthers.insert(rider.dorsal);
    QStringList named;
    for (const Rider& rider : riders)
        if (ofOthers.contains(rider.dorsal))
            named.append(QString("%1 %2 %3").arg(rider.dorsal).arg(rider.nom, rider.cognom1));
    return named;
}

}

void awaitRiders(platform::Transaction& riders, const QString& table)
{
    if (table == tables::riders && common::isRaceDatabase(riders.database().path()))
        await(riders, {});
}

void moveAwaited(platform::Transaction& riders, const MovesByRace& moves)
{
    if (!riders.database().hasTable(awaited))
        return;
    std::map<int, std::vector<Rider>> byRace;
    for (const Rider& rider :
        readRows<Rider>(riders, awaited, columnsNamed<Rider>({"dorsal", "categoria", "numCursa"})))
        byRace[moves.raceOf(rider)].push_back(rider);
    for (const auto& [race, awaitedThere] : byRace)
        for (const BibMoves ofRace = moves.of(race); const Rider& rider : awaitedThere)
            if (const auto bib = ofRace.bibNow(rider.dorsal); bib != rider.dorsal)
                posaCamp(riders, awaited, "dorsal", bib.value_or(0), Condition::rider(rider.id));
}

QString tornaInscrits(platform::Transaction& riders, const QString& backup)
{
    const platform::Database& race = riders.database();
    if (!race.hasTable(backup))
        return {};
    const QString idsOfBackup = "(SELECT id FROM " + platform::quotedName(backup) + ")";
    await(riders, {"id NOT IN " + idsOfBackup, {}});
    const Condition comeBack{"id IN " + idsOfBackup, {}};
    const Condition carryTheirBibs{
        "dorsal>0 AND dorsal IN (SELECT dorsal FROM " + awaited + comeBack.where() + ")", {}};

    std::vector<Rider> giveWay = ridersOf(race, tables::riders, carryTheirBibs);
    std::erase_if(giveWay, [entered = enteredBibs(platform::folderOf(race.path()))](const Rider& rider) {
        return !entered.contains(rider.dorsal);
    });
    const QStringList toCheck = wearersOfOthersBibs(giveWay, ridersOf(race, awaited, comeBack));

    posaCamp(riders, tables::riders, "dorsal", 0, carryTheirBibs);
    tornaFiles(riders, tables::riders, awaited, comeBack);
    riders.run("DELETE FROM " + awaited + comeBack.where());
    return toCheck.isEmpty() ? QString() : text::bibsWereOthers.with(platform::listed(toCheck));
}

}
