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

/// A note from before an update may lack some.
Columns<Rider> columnsIn(const platform::Database& list, const QString& note)
{
    auto columns = handedColumns();
    std::erase_if(columns, [there = list.columns(note)](const auto* column) { return !there.contains(column->name); });
    return columns;
}

QString named(const Columns<Rider>& columns)
{
    QStringList names = {"id"};
    for (const auto* column : columns)
        names.append(column->name);
    return names.join(u',');
}

}

const Columns<Rider>& handedColumns()
{
    static const auto columns = [] {
        auto all = KnownRider::columns();
        for (const char* name : {"sexe", "eMail", "mobil"})
            all.push_back(findColumn<Rider>(name));
        return all;
    }();
    return columns;
}

void keepHandedEntries(platform::Transaction& list)
{
    const QString riders = " FROM " + tables::riders;
    list.run("CREATE TABLE IF NOT EXISTS " + handedEntries + " AS SELECT " + named(handedColumns()) + riders);
    const QString columns = named(columnsIn(list, handedEntries));
    list.run("INSERT INTO " + handedEntries + " (" + columns + ") SELECT " + columns + riders
        + " WHERE id NOT IN (SELECT id FROM " + handedEntries + ")");
}

void noteHandedEntries(platform::Transaction& list, const std::vector<Rider>& riders)
{
    keepHandedEntries(list);
    const auto columns = columnsIn(list, handedEntries);
    QHash<int, Rider> noted;
    for (const Rider& rider : readRows<Rider>(list, handedEntries, columns))
        noted.insert(rider.id, rider);
    for (const Rider& rider : riders)
        changeRow(list, handedEntries, noted.value(rider.id), rider, columns);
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
        list, note, columnsIn(list, note), "WHERE id IN (SELECT id FROM " + tables::riders + ") ORDER BY id");
}

}
