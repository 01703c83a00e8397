#pragma once
#include "capture/reads/chip_read.h"
#include "platform/tables/database.h"

#include <functional>
#include <set>
#include <span>

/// The reads that a race has taken, one row each, in its database.
namespace capture {

struct StoredRead {
    QString xip;
    QString temps; ///< of the race; of the day for a read before its clock was started
    int dorsal = 0;
    int volta = 0; ///< the lap in work
    QString hora
        = {}; ///< time of day, by which `temps` follows the start; empty where the system tells times of the race

    std::optional<common::RaceTime> time() const;
    bool operator==(const StoredRead&) const = default;
};

/// "xips1" to "xips5" for the finish of each race of an event, "Sortida1" to "Sortida5" for its start.
QString tableOfReads(CourseLine line, int race);

std::vector<StoredRead> readsIn(const platform::Database& database, const QString& table);
/// Up to that time, but without it.
std::vector<StoredRead> readsBetween(
    const platform::Database& database, const QString& table, common::RaceTime from, common::RaceTime until);
/// Whatever bib its chip had then.
bool isStored(const platform::Database& database, const QString& table, const StoredRead& read);

/// For whom the chip was read at the finish, in all races of the event.
std::set<int> bibsOfChip(const platform::Database& database, const QString& chip);

/// Leaves out those that an earlier attempt has stored; two equal reads that come together are two rows.
void storeReads(platform::Transaction& transaction, const QString& table, std::span<const StoredRead> reads);

/// The read was stored for another rider, and is of the one whom it names now.
void giveRead(platform::Transaction& transaction, const QString& table, const StoredRead& read);

/// Those of chips that no rider had then are stored for whoever has them now.
void giveReadsOfNobody(
    platform::Transaction& transaction, const QString& table, const std::function<int(const QString& chip)>& bibOf);

/// After another start: the reads that know their time of day get the time of the race that it is now.
void timeReadsAgain(platform::Transaction& transaction, const QString& table,
    const std::function<common::RaceTime(common::RaceTime timeOfDay)>& timeOfRace);

/// Who was read at the start, against who is registered.
struct StartReport {
    std::vector<int> missing; ///< registered bibs that were not read
    std::vector<int> notRegistered; ///< once for each read
};
StartReport startReport(const std::vector<StoredRead>& reads, const std::vector<int>& registered);

}
