#include "racedata/entries/status_listings.h"
#include "support/office.h"

#include <gtest/gtest.h>

namespace racedata {

TEST(Listings, BibsStandInColumnsByStatus)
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
    EXPECT_EQ(escriuRetirats(riders), QStringList({" 4 "}));
}

TEST(Listings, ASecondComputerFindsTimesByTheirColumns)
{
    std::vector<Rider> riders(1);
    riders[0].dorsal = 7;
    riders[0].tempsArribada = "10:02:03:456";
    riders[0].temps = "00:32:10";
    riders[0].centesimes = 56;
    EXPECT_EQ(exportaTempsText(riders, 0), QStringList({"0007,10:02:03:456,00:32:10,056,"}));
    EXPECT_EQ(exportaTempsText(riders, 2), QStringList({"0007,,"}));
}

}
