#include "results/reports/workbook_lines.h"

#include "platform/tables/csv.h"

#include <gtest/gtest.h>

namespace results {

TEST(WorkbookLines, ARunThatWasTypedHasItsTimeToo)
{
    racedata::Rider rider;
    rider.temps = "00:03:21";
    rider.centesimes = 45;
    rider.tempsSortida2 = "01:00:00:000";
    rider.tempsArribada2 = "01:03:20:500";
    EXPECT_EQ(platform::csvFields(carregaLiniesTempsMangues({rider}).first()).mid(7, 4),
        QStringList({"00:03:21", "045", "00:03:20", "500"}));
}

}
