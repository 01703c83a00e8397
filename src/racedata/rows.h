#pragma once
#include "platform/tables/database.h"
#include "racedata/status.h"

#include <QStringList>

#include <type_traits>
#include <variant>
#include <vector>

/// Rows of a table as structs. Each struct has one table of its columns (`columnsOf`), from
/// which rows are read, added and changed; nobody writes column lists by hand.
namespace racedata {

template <class Entry>
struct ColumnOf {
    const char* name;
    std::variant<QString Entry::*, int Entry::*, double Entry::*, Status Entry::*> member;
    int width = 0; ///< greatest length of a text
};

/// Each struct's own, defined beside it.
template <class Entry>
const std::vector<ColumnOf<Entry>>& columnsOf();

/// A choice of columns. Reading takes only these, the others stay empty; storing touches only these.
template <class Entry>
using Columns = std::vector<const ColumnOf<Entry>*>;

template <class Entry>
const ColumnOf<Entry>* findColumn(const QString& name)
{
    for (const auto& column : columnsOf<Entry>())
        if (name.compare(QLatin1String(column.name), Qt::CaseInsensitive) == 0)
            return &column;
    return nullptr;
}

template <class Entry>
Columns<Entry> allColumns()
{
    Columns<Entry> all;
    for (const auto& column : columnsOf<Entry>())
        all.push_back(&column);
    return all;
}

/// Throws std::logic_error for a name that the struct lacks: a slip of ours, found by any test.
template <class Entry>
Columns<Entry> columnsNamed(const QStringList& names)
{
    Columns<Entry> chosen;
    for (const QString& name : names) {
        const auto* column = findColumn<Entry>(name);
        if (!column)
            throw std::logic_error("no column " + name.toStdString());
        chosen.push_back(column);
    }
    return chosen;
}

template <class Entry>
platform::Value valueOf(const Entry& entry, const ColumnOf<Entry>& column)
{
    return std::visit(
        [&](auto member) -> platform::Value {
            if constexpr (std::is_same_v<decltype(member), QString Entry::*>)
                return column.width > 0 ? (entry.*member).left(column.width) : entry.*member;
            else if constexpr (std::is_same_v<decltype(member), Status Entry::*>)
                return letterOf(entry.*member);
            else
                return entry.*member;
        },
        column.member);
}

/// Reads the id and these columns.
template <class Entry>
QString selectStatement(const QString& table, const Columns<Entry>& columns)
{
    QStringList names = {"id"};
    for (const auto* column : columns)
        names.append(column->name);
    return "SELECT " + names.join(u',') + " FROM " + platform::quotedName(table) + u' ';
}

/// Takes over a row of such a statement.
template <class Entry>
void takeRow(const platform::Row& row, const Columns<Entry>& columns, Entry& entry)
{
    entry.id = row.number(0);
    int place = 0;
    for (const auto* column : columns) {
        ++place;
        std::visit(
            [&](auto member) {
                if constexpr (std::is_same_v<decltype(member), QString Entry::*>)
                    entry.*member = row.text(place);
                else if constexpr (std::is_same_v<decltype(member), int Entry::*>)
                    entry.*member = row.number(place);
                else if constexpr (std::is_same_v<decltype(member), Status Entry::*>)
                    entry.*member = statusOf(row.text(place));
                else
                    entry.*member = row.decimal(place);
            },
            column->member);
    }
}

/// What is behind the table's name in the statement: `WHERE dorsal=? ORDER BY arribada`.
template <class Entry>
std::vector<Entry> readRows(const platform::Database& database, const QString& table,
    const Columns<Entry>& columns = allColumns<Entry>(), const QString& rest = {}, const platform::Values& values = {})
{
    return database.read(selectStatement(table, columns) + rest, values, [&](const platform::Row& row) {
        Entry entry;
        takeRow(row, columns, entry);
        return entry;
    });
}

template <class Entry>
QString insertStatement(const QString& table, const Columns<Entry>& columns)
{
    QStringList names;
    for (const auto* column : columns)
        names.append(column->name);
    return platform::insertStatement(table, names);
}

template <class Entry>
platform::Values valuesOf(const Entry& entry, const Columns<Entry>& columns)
{
    platform::Values values;
    values.reserve(columns.size());
    for (const auto* column : columns)
        values.push_back(valueOf(entry, *column));
    return values;
}

/// Adds the entry as a new row and gives it its id.
template <class Entry>
void addRow(platform::Transaction& transaction, const QString& table, Entry& entry,
    const Columns<Entry>& columns = allColumns<Entry>())
{
    transaction.run(insertStatement(table, columns), valuesOf(entry, columns));
    entry.id = int(transaction.lastId());
}

/// Stores the columns in which the entry differs from what was read; true when there were any.
template <class Entry>
bool changeRow(platform::Transaction& transaction, const QString& table, const Entry& before, const Entry& after,
    const Columns<Entry>& columns = allColumns<Entry>())
{
    QString changes;
    platform::Values values;
    for (const auto* column : columns) {
        if (std::visit([&](auto member) { return before.*member == after.*member; }, column->member))
            continue;
        platform::Value value = valueOf(after, *column);
        if (value == valueOf(before, *column)) // once cut to the column's width
            continue;
        for (const char* part : {changes.isEmpty() ? " SET " : ",", column->name, "=?"})
            changes += QLatin1String(part);
        values.push_back(std::move(value));
    }
    if (changes.isEmpty())
        return false;
    values.push_back(after.id);
    transaction.run("UPDATE " + platform::quotedName(table) + changes + " WHERE id=?", values);
    return true;
}

/// The same for many rows; both lists hold the same rows in the same order.
template <class Entry>
int changeRows(platform::Transaction& transaction, const QString& table, const std::vector<Entry>& before,
    const std::vector<Entry>& after, const Columns<Entry>& columns = allColumns<Entry>())
{
    int changed = 0;
    for (size_t i = 0; i < after.size(); ++i)
        changed += changeRow(transaction, table, before[i], after[i], columns);
    return changed;
}

}
