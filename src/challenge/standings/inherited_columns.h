#pragma once
#include "racedata/rows.h"

namespace challenge {

/// The columns of rows that are a rider or team with more to it: these as that has them, and behind them their own.
template <class Entry, class Row>
std::vector<racedata::ColumnOf<Row>> inheritedColumns(
    const QStringList& names, const std::vector<racedata::ColumnOf<Row>>& own)
{
    std::vector<racedata::ColumnOf<Row>> columns;
    for (const auto* column : racedata::columnsNamed<Entry>(names))
        std::visit([&](auto member) { columns.push_back({column->name, member, column->width}); }, column->member);
    columns.insert(columns.end(), own.begin(), own.end());
    return columns;
}

}
