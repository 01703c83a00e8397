#pragma once
#include <algorithm>
#include <vector>

namespace printing {

/// How many rows of a list are on the podium, by the `place` of each: who shares its last step stands there too.
template <class Row>
int onPodium(const std::vector<Row>& rows, int Row::*place)
{
    constexpr int steps = 3;
    return int(std::ranges::count_if(
        rows, [](int own) { return own > 0 && own <= steps; }, place));
}

}
