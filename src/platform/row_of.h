#pragma once
#include <algorithm>
#include <stdexcept>

namespace platform {

/// Of a table in the code that has a row for each value. A forgotten one is a slip of ours, found by any test.
template <class Table, class Value, class Member>
const auto& rowOf(const Table& table, const Value& value, Member member)
{
    const auto row = std::ranges::find(table, value, member);
    if (row == std::ranges::end(table))
        throw std::logic_error("a table lacks a row");
    return *row;
}

}
