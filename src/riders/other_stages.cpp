#include "riders/other_stages.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "racedata/conditions.h"
#include "racedata/entries/handed_entries.h"
#include "racedata/entries/identities.h"
#include "racedata/track/track_events.h"

#include <QSet>

#include <algorithm>
#include <list>
#include <optional>

namespace riders {

using platform::joined;
using racedata::Rider;

namespace {

/// By the id of the row.
QHash<int, QString> identitiesIn(const platform::Database& database)
{
    QHash<int, QString> numbers;
    database.each("SELECT id,trim(DNI) FROM " + tables::riders + " WHERE trim(DNI)<>''", {},
        [&](const platform::Row& row) { numbers.insert(row.number(0), row.text(1)); });
    return numbers;
}

/// Whoever has no identity number is told by his licence.
QString numberOf(const Rider& rider)
{
    if (const QString DNI = rider.DNI.trimmed().toUpper(); !DNI.isEmpty())
        return DNI;
    const QString licence = rider.llicencia.trimmed().toUpper();
    return licence.isEmpty() ? QString() : "L\t" + licence;
}

/// Those of the table's columns that say who a rider is. The events of a track meeting have no names.
racedata::Columns<Rider> tellingColumns(const platform::Database& database, const QString& table)
{
    QStringList columns = {"DNI", "llicencia", "dorsal", "nom", "cognom1", "cognom2"};
    columns.removeIf([there = database.columns(table)](const QString& column) { return !there.contains(column); });
    return racedata::columnsNamed<Rider>(columns);
}

int likeness(const Rider& one, const Rider& other)
{
    const auto name = [](const Rider& rider) { return std::tie(rider.nom, rider.cognom1, rider.cognom2); };
    return 2 * int(name(one) == name(other)) + int(one.dorsal == other.dorsal);
}

/// Another list of the stage race, changed but not yet committed.
struct OtherList {
    explicit OtherList(const QString& path)
        : database(path)
        , transaction(database)
    {
    }

    platform::Database database;
    platform::Transaction transaction;
};

void renumber(platform::Transaction& transaction, const QString& table, const KnownHere& riders,
    const QHash<int, QString>& changes)
{
    const auto found = riders.foundIn(transaction, table);
    for (auto row = found.begin(); row != found.end(); ++row)
        if (const auto number = changes.find(*row); number != changes.end())
            racedata::posaCamp(transaction, table, "DNI", *number, racedata::Condition::rider(row.key()));
}

}

KnownHere::KnownHere(const platform::Database& database, const QString& table)
{
    QHash<int, Rider> elsewhere;
    if (table == tables::riders)
        for (const Rider& rider : racedata::ridersHandedOn(database))
            elsewhere.insert(rider.id, rider);
    for (const Rider& rider :
        racedata::readRows<Rider>(database, table, tellingColumns(database, table), "ORDER BY id")) {
        const QString number = numberOf(rider);
        if (number.isEmpty())
            continue;
        byNumber_[number].push_back(rider);
        if (const auto former = elsewhere.constFind(rider.id); former != elsewhere.cend())
            byNumber_[number].push_back(*former);
    }
}

QHash<int, int> KnownHere::foundIn(const platform::Database& database, const QString& table) const
{
    QHash<int, int> found;
    QSet<int> taken;
    const auto columns = tellingColumns(database, table);
    // Events have bibs of their own. Unless one of the riders has this one, the first was entered.
    const bool hasNames = std::ranges::count(columns, racedata::findColumn<Rider>("nom")) > 0;
    const int unlike = hasNames ? 0 : -1;
    for (const Rider& row : racedata::readRows<Rider>(database, table, columns, "ORDER BY id")) {
        const auto same = byNumber_.find(numberOf(row));
        if (same == byNumber_.end())
            continue;
        const bool needsName = hasNames && racedata::isMakeshift(row.DNI); // there it can be somebody else's
        const bool isOnePerson = same->front().id == same->back().id;
        if (isOnePerson && !needsName) {
            found.insert(row.id, same->front().id);
            continue;
        }
        const int least = needsName ? 1 : unlike; // the bib alone counts 1
        int who = 0, closest = least;
        for (const Rider& rider : *same)
            if (const int like = likeness(rider, row); like > closest && !taken.contains(rider.id)) {
                who = rider.id;
                closest = like;
            }
        if (closest > least) {
            taken.insert(who);
            found.insert(row.id, who);
        }
    }
    return found;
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

OtherLists OtherLists::of(const RiderTable& table)
{
    if (!table.isRace())
        return {};
    return {databasesOfTheTour(*table.race()), racedata::eventTables(*table.race())};
}

ChangeOfIdentities::ChangeOfIdentities(platform::Transaction& list, OtherLists elsewhere)
    : list_(list)
    , elsewhere_(std::move(elsewhere))
{
    if (elsewhere_.isEmpty())
        return;
    riders_ = KnownHere(list_, tables::riders);
    before_ = identitiesIn(list_);
}

void ChangeOfIdentities::passOn()
{
    if (elsewhere_.isEmpty())
        return;
    QHash<int, QString> changes = identitiesIn(list_);
    changes.removeIf([this](const auto& now) { return before_.value(now.key(), now.value()) == now.value(); });
    if (changes.isEmpty())
        return;
    for (const QString& event : elsewhere_.events)
        renumber(list_, event, riders_, changes);
    if (list_.database().hasTable(tables::waitingForBibs))
        renumber(list_, tables::waitingForBibs, riders_, changes);
    std::list<OtherList> others;
    for (const QString& path : elsewhere_.databases)
        try {
            renumber(others.emplace_back(path).transaction, tables::riders, riders_, changes);
        } catch (const platform::Failure& failure) {
            throw platform::Failure(path + ": " + failure.message());
        }
    for (OtherList& other : others)
        other.transaction.commit();
}

QString storeWithIdentities(const RiderTable& table, const std::function<void(platform::Transaction&)>& work)
{
    std::optional<ChangeOfIdentities> identities;
    return table.store(
        [&](platform::Transaction& transaction) {
            identities.emplace(transaction, OtherLists::of(table));
            work(transaction);
        },
        [&] { identities->passOn(); });
}

}
