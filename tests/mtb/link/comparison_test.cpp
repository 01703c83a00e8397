#include "mtb/link/comparison.h"

#include <gtest/gtest.h>

namespace mtb {

TEST(Comparison, TellsWhoIsMissingInOneOfTwoClassifications)
{
    const ArrivalsCompared longer = comparaDorsalsBTT({7, 4, 9}, {7, 4});
    EXPECT_FALSE(longer.equal);
    EXPECT_EQ(longer.missingThere, std::vector{9});
    const ArrivalsCompared shuffled = comparaDorsalsBTT({7, 4}, {4, 7});
    EXPECT_FALSE(shuffled.equal);
    EXPECT_TRUE(shuffled.missingHere.empty() && shuffled.missingThere.empty());
}

}
