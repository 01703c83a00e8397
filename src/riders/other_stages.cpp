#include "riders/other_stages.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/paths.h"

#include <QHash>

#include <list>

namespace riders {

using platform::joined;

namespace {

/// By the rider's id.
QHash<int, QString> identitiesIn(const platform::Database& database)
{
    QHash<int, QString> numbers;
    database.each("SELECT id,upper(trim(DNI)) FROM master WHERE trim(DNI)<>''", {},
        [&](const platform::Row& row) { numbers.insert(row.number(0), row.text(1)); });
    return numbers;
}

/// The new number by the old one.
using Renumbered = QHash<QString, QString>;

Renumbered renumbered(const QHash<int, QString>& before, const QHash<int, QString>& after)
{
    Renumbered changes;
    for (auto rider = before.begin(); rider != before.end(); ++rider)
        if (const QString now = after.value(rider.key(), *rider); now != *rider)
            changes.insert(*rider, now);
    return changes;
}

/// Another list of the stage race, changed but not yet committed.
struct OtherList {
    OtherList(const QString& path, const Renumbered& changes)
        : database(path)
        , transaction(database)
    {
        const auto numbers = identitiesIn(database);
        for (auto rider = numbers.begin(); rider != numbers.end(); ++rider)
            if (changes.contains(*rider))
                transaction.run("UPDATE master SET DNI=? WHERE id=?", {changes.value(*rider), rider.key()});
    }

    platform::Database database;
    platform::Transaction transaction;
};

}

QStringList databasesOfTheTour(const common::Race& race)
{
    QStringList paths;
    if (!race.record().isStageRace())
        return paths;
    const QString tour = platform::folderOf(race.folder());
    for (const QString& stage : platform::folderNames(tour))
        if (const QString path = joined(joined(tour, stage), files::raceDatabase);
            platform::exists(path) && platform::realPath(path) != platform::realPath(race.database().path()))
            paths.append(path);
    if (const QString master = joined(tour, files::seriesDatabase); platform::exists(master))
        paths.append(master);
    return paths;
}

void storeWithIdentities(const RiderTable& table, const std::function<void(platform::Transaction&)>& work)
{
    const QStringList paths = table.isRace() ? databasesOfTheTour(*table.race()) : QStringList();
    if (paths.isEmpty())
        return table.store(work);
    std::list<OtherList> others;
    table.store([&](platform::Transaction& transaction) {
        const auto before = identitiesIn(transaction);
        work(transaction);
        const Renumbered changes = renumbered(before, identitiesIn(transaction));
        for (const QString& path : changes.isEmpty() ? QStringList() : paths)
            try {
                others.emplace_back(path, changes);
            } catch (const platform::Failure& failure) {
                throw platform::Failure(path + ": " + failure.message());
            }
    });
    for (OtherList& other : others)
        other.transaction.commit();
}

}
