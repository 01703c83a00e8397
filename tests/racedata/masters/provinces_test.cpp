#include "racedata/masters/provinces.h"

#include <gtest/gtest.h>

namespace racedata {

TEST(Provinces, AreKnownByTheirNumbers)
{
    EXPECT_EQ(nomProvincia(" 08"), "BARCELONA");
    EXPECT_EQ(nomProvincia("53"), "53");
    EXPECT_EQ(nomProvincia("0"), "0");
}

}
