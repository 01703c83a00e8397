#pragma once
#include <vector>

/// Lists are put together as those of Qt are: `first + second`, `list += {one, other}`.
namespace platform {

template <class Entry>
std::vector<Entry>& operator+=(std::vector<Entry>& list, const std::vector<Entry>& more)
{
    list.insert(list.end(), more.begin(), more.end());
    return list;
}

template <class Entry>
std::vector<Entry> operator+(std::vector<Entry> list, const std::vector<Entry>& more)
{
    list += more;
    return list;
}

}
