#include "racedata/entries/handed_entries.h"

#include "common/stored_names.h"
#include "racedata/entries/paired_riders.h"

namespace racedata {

using platform::quotedName;

namespace {

const QString handedEntries = "inscripcioRepartida";

QString noteOfMissed(const QString& stage)
{
    return handedEntries + u' ' + stage;
}

}

void keepHandedEntries(platform::Transaction& list)
{
    QStringList names = {"id"};
    for (const auto* column : KnownRider::columns())
        names.append(column->name);
    const QString columns = names.join(u','), riders = "SELECT " + columns + " FROM " + tables::riders;
    list.run("CREATE TABLE IF NOT EXISTS " + handedEntries + " AS " + riders);
    list.run("INSERT INTO " + handedEntries + " (" + columns + ") " + riders + " WHERE id NOT IN (SELECT id FROM "
        + handedEntries + ")");
}

void noteHandedEntries(platform::Transaction& list, const std::vector<Rider>& riders)
{
    keepHandedEntries(list);
    QHash<int, Rider> noted;
    for (const Rider& rider : readRows<Rider>(list, handedEntries, KnownRider::columns()))
        noted.insert(rider.id, rider);
    for (const Rider& rider : riders)
        changeRow(list, handedEntries, noted.value(rider.id), rider, KnownRider::columns());
}

void moveHandedEntry(platform::Transaction& list, int from, int to)
{
    if (list.database().hasTable(handedEntries))
        list.run("UPDATE " + handedEntries + " SET id=? WHERE id=?", {to, from});
}

void forgetHandedEntries(platform::Transaction& list)
{
    list.run("DROP TABLE IF EXISTS " + handedEntries);
}

void keepNoteOfMissed(platform::Transaction& list, const QStringList& stages)
{
    keepHandedEntries(list);
    for (const QString& stage : stages)
        list.run(
            "CREATE TABLE IF NOT EXISTS " + quotedName(noteOfMissed(stage)) + " AS SELECT * FROM " + handedEntries);
}

void forgetNoteOfMissed(platform::Transaction& list, const QStringList& stages)
{
    for (const QString& stage : stages)
        list.run("DROP TABLE IF EXISTS " + quotedName(noteOfMissed(stage)));
}

std::vector<Rider> ridersHandedOn(const platform::Database& list, const QString& stage)
{
    const QString note = list.hasTable(noteOfMissed(stage)) ? noteOfMissed(stage) : handedEntries;
    if (!list.hasTable(note))
        return {};
    return readRows<Rider>(
        list, note, KnownRider::columns(), "WHERE id IN (SELECT id FROM " + tables::riders + ") ORDER BY id");
}

}
