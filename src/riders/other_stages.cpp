#include "riders/other_stages.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "racedata/track/track_events.h"

namespace riders {

using platform::joined;

namespace {

/// By the id of the row.
QHash<int, QString> identitiesIn(const platform::Database& database, const QString& table = tables::riders)
{
    QHash<int, QString> numbers;
    database.each("SELECT rowid,trim(DNI) FROM " + platform::quotedName(table) + " WHERE trim(DNI)<>''", {},
        [&](const platform::Row& row) { numbers.insert(row.number(0), row.text(1)); });
    return numbers;
}

/// The new number by the old one in capitals.
using Renumbered = QHash<QString, QString>;

Renumbered renumbered(const QHash<int, QString>& before, const QHash<int, QString>& after)
{
    Renumbered changes;
    for (auto rider = before.begin(); rider != before.end(); ++rider)
        if (const QString now = after.value(rider.key(), *rider); now != *rider)
            changes.insert(rider->toUpper(), now);
    return changes;
}

void renumber(platform::Transaction& transaction, const QString& table, const Renumbered& changes)
{
    const auto numbers = identitiesIn(transaction, table);
    for (auto rider = numbers.begin(); rider != numbers.end(); ++rider)
        if (const auto change = changes.find(rider->toUpper()); change != changes.end())
            transaction.run(
                "UPDATE " + platform::quotedName(table) + " SET DNI=? WHERE rowid=?", {*change, rider.key()});
}

}

QStringList databasesOfTheTour(const common::Race& race)
{
    QStringList paths;
    if (!race.record().isStageRace())
        return paths;
    const QString tour = race.folderAround();
    for (const QString& stage : platform::folderNames(tour))
        if (const QString path = joined(joined(tour, stage), files::raceDatabase);
            platform::exists(path) && platform::realPath(path) != platform::realPath(race.database().path()))
            paths.append(path);
    if (const QString master = joined(tour, files::seriesDatabase); platform::exists(master))
        paths.append(master);
    return paths;
}

SameRiders SameRiders::of(const RiderTable& table)
{
    if (!table.isRace())
        return {};
    return {databasesOfTheTour(*table.race()), racedata::eventTables(*table.race())};
}

/// Another list of the stage race, changed but not yet committed.
struct Renumbering::OtherList {
    explicit OtherList(const QString& path)
        : database(path)
        , transaction(database)
    {
    }

    platform::Database database;
    platform::Transaction transaction;
};

Renumbering::Renumbering(platform::Transaction& list, SameRiders elsewhere)
    : list_(list)
    , elsewhere_(std::move(elsewhere))
{
    if (!elsewhere_.databases.isEmpty() || !elsewhere_.events.isEmpty())
        before_ = identitiesIn(list_);
}

Renumbering::~Renumbering() = default;

void Renumbering::passOn()
{
    const Renumbered changes = before_.isEmpty() ? Renumbered() : renumbered(before_, identitiesIn(list_));
    if (changes.isEmpty())
        return;
    for (const QString& event : elsewhere_.events)
        renumber(list_, event, changes);
    for (const QString& path : elsewhere_.databases)
        try {
            renumber(others_.emplace_back(std::make_unique<OtherList>(path))->transaction, tables::riders, changes);
        } catch (const platform::Failure& failure) {
            throw platform::Failure(path + ": " + failure.message());
        }
}

void Renumbering::commit()
{
    for (const auto& other : others_)
        other->transaction.commit();
}

void storeWithIdentities(const RiderTable& table, const std::function<void(platform::Transaction&)>& work)
{
    std::optional<Renumbering> renumbering;
    table.store([&](platform::Transaction& transaction) {
        renumbering.emplace(transaction, SameRiders::of(table));
        work(transaction);
        renumbering->passOn();
    });
    renumbering->commit();
}

}
