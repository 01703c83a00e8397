#include "track/tournament/round.h"

#include <gtest/gtest.h>

namespace track {

using Bibs = std::vector<int>;

TEST(Heats, AreFilledInTheirOrder)
{
    std::vector<Seed> ranking;
    for (int dorsal = 1; dorsal <= 9; ++dorsal)
        ranking.push_back({dorsal, {}});
    for (const auto& [fill, bibs] : {std::pair{Fill::byRows, Bibs{1, 4, 7, 2, 5, 8, 3, 6, 9}},
             {Fill::zigzag, {1, 6, 7, 2, 5, 8, 3, 4, 9}}, {Fill::inOrder, {1, 2, 3, 4, 5, 6, 7, 8, 9}}})
        EXPECT_EQ((Round{{}, {}, muntaSeries({3, 3, 1, fill}, ranking, 9)}.bibs()), bibs);
}

}
