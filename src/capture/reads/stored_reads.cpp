#include "capture/reads/stored_reads.h"

#include "capture/reads/timing_systems.h"
#include "racedata/laps/lap_setup.h"

#include <algorithm>
#include <map>

namespace capture {

namespace {

/// What tells one read from another. Stored texts end with a blank.
using Key = std::tuple<QString, QString, int>;

Key keyOf(const StoredRead& read)
{
    return {read.xip.trimmed(), read.temps.trimmed(), read.dorsal};
}

/// Texts of times sort as the times do.
std::vector<StoredRead> readRows(
    const platform::Database& database, const QString& table, const QString& from, const QString& until = "~")
{
    return database.read("SELECT xip, temps, dorsal, volta, hora FROM " + platform::quotedName(table)
            + " WHERE temps >= ? AND temps < ? ORDER BY id",
        {from, until}, [](const platform::Row& row) {
            return StoredRead{row.text(0).chopped(row.text(0).endsWith(u' ')), row.text(1).trimmed(), row.number(2),
                row.number(3), row.text(4)};
        });
}

}

std::optional<common::RaceTime> StoredRead::time() const
{
    return temps.isEmpty() ? std::nullopt : common::RaceTime::stored(temps, 0);
}

QString tableOfReads(CourseLine line, int race)
{
    return QString(line == CourseLine::finish ? "xips%1" : "Sortida%1").arg(std::max(race, 1));
}

std::vector<StoredRead> readsIn(const platform::Database& database, const QString& table)
{
    return readRows(database, table, {});
}

std::vector<StoredRead> readsBetween(
    const platform::Database& database, const QString& table, common::RaceTime from, common::RaceTime until)
{
    return readRows(database, table, from.textWithThousandths(), until.textWithThousandths());
}

bool isStored(const platform::Database& database, const QString& table, const StoredRead& read)
{
    return !database
                .read("SELECT 1 FROM " + platform::quotedName(table) + " WHERE trim(temps) = ? AND trim(xip) = ?",
                    {read.temps.trimmed(), read.xip.trimmed()}, [](const platform::Row& row) { return row.number(0); })
                .empty();
}

std::set<int> bibsOfChip(const platform::Database& database, const QString& chip)
{
    std::set<int> bibs;
    for (int race = 1; race <= racedata::LapSetup::mostRaces; ++race)
        for (const StoredRead& read : readsIn(database, tableOfReads(CourseLine::finish, race)))
            if (read.dorsal > 0 && chipIn(read.xip) == chip)
                bibs.insert(read.dorsal);
    return bibs;
}

void storeReads(platform::Transaction& transaction, const QString& table, std::span<const StoredRead> reads)
{
    if (reads.empty())
        return;
    std::map<Key, int> known;
    for (const StoredRead& read : readRows(transaction, table, std::ranges::min(reads, {}, &StoredRead::temps).temps))
        ++known[keyOf(read)];
    const QString insert
        = "INSERT INTO " + platform::quotedName(table) + " (xip, temps, dorsal, volta, hora) VALUES (?,?,?,?,?)";
    for (const StoredRead& read : reads)
        if (--known[keyOf(read)] < 0)
            transaction.run(insert, {read.xip + u' ', read.temps + u' ', read.dorsal, read.volta, read.hora});
}

void giveRead(platform::Transaction& transaction, const QString& table, const StoredRead& read)
{
    transaction.run("UPDATE " + platform::quotedName(table) + " SET dorsal = ? WHERE trim(temps) = ? AND trim(xip) = ?",
        {read.dorsal, read.temps.trimmed(), read.xip.trimmed()});
}

void giveReadsOfNobody(
    platform::Transaction& transaction, const QString& table, const std::function<int(const QString& chip)>& bibOf)
{
    const QString name = platform::quotedName(table);
    std::map<QString, std::vector<int>> byChip; // the ids of their rows
    transaction.database().each("SELECT id, xip FROM " + name + " WHERE dorsal = 0", {},
        [&](const platform::Row& row) { byChip[chipIn(row.text(1))].push_back(row.number(0)); });
    for (const auto& [chip, ids] : byChip)
        if (const int dorsal = bibOf(chip); dorsal > 0)
            for (const int id : ids)
                transaction.run("UPDATE " + name + " SET dorsal = ? WHERE id = ?", {dorsal, id});
}

void timeReadsAgain(platform::Transaction& transaction, const QString& table,
    const std::function<common::RaceTime(common::RaceTime timeOfDay)>& timeOfRace)
{
    const QString name = platform::quotedName(table);
    const auto hours = transaction.database().read("SELECT id, hora FROM " + name + " WHERE hora <> ''", {},
        [](const platform::Row& row) { return std::pair(row.number(0), common::RaceTime::parse(row.text(1))); });
    for (const auto& [id, timeOfDay] : hours)
        if (timeOfDay)
            transaction.run("UPDATE " + name + " SET temps = ? WHERE id = ?",
                {timeOfRace(*timeOfDay).textWithThousandths() + u' ', id});
}

StartReport startReport(const std::vector<StoredRead>& reads, const std::vector<int>& registered)
{
    StartReport report;
    for (const int dorsal : registered)
        if (std::ranges::count(reads, dorsal, &StoredRead::dorsal) == 0)
            report.missing.push_back(dorsal);
    for (const StoredRead& read : reads)
        if (read.dorsal > 0 && std::ranges::count(registered, read.dorsal) == 0)
            report.notRegistered.push_back(read.dorsal);
    return report;
}

}
