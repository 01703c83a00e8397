#include "screens/ui/analogue_clock/reloj_analogico.h"

#include <gtest/gtest.h>

namespace screens {

TEST(AnalogueClock, TheHourHandMovesWithTheMinutes)
{
    const struct {
        QTime hour;
        Agujas hands;
    } cases[] = {
        {{0, 0, 0}, {0, 0, 0}},
        {{12, 0, 0}, {0, 0, 0}},
        {{3, 30, 0}, {0, 180, 105}},
        {{21, 45, 59}, {354, 270, 292.5}},
    };
    for (const auto& [hour, hands] : cases)
        EXPECT_EQ(Agujas::at(hour), hands) << hour.toString().toStdString();
}

}
