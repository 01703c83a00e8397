#include "road/arrivals/status_listings.h"
#include "support/office.h"

#include <gtest/gtest.h>

namespace road {

TEST(StatusListings, BibsStandInColumnsByStatus)
{
    auto riders = test::someRiders(18);
    riders[3].retirat = racedata::Status::withdrawn;
    riders[4].retirat = racedata::Status::arrived;
    riders[17].dorsal = 12345;
    const QStringList lines = escriuPendentsRetirats(riders);
    ASSERT_EQ(lines.size(), 8);
    EXPECT_EQ(lines[2], "     1    2    3    6    7    8    9   10   11   12   13   14   15   16   17");
    EXPECT_EQ(lines[3], "  2345");
    EXPECT_EQ(lines[4], "");
    EXPECT_EQ(lines[7], "     4");
}

}
