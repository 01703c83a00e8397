#include "common/ui/race_buttons.h"
#include "support/desk/hands.h"

namespace common {

TEST(RacesOfAnEvent, AreAllChosenByKeyboardToo)
{
    RaceButtons races("race");
    races.offer(0, 2);
    races.setCurrent(1);
    int chosen = -1;
    QObject::connect(&races, &RaceButtons::chosen, [&](int number) { chosen = number; });
    test::show(races);
    test::find(races, "race(0)")->setFocus();
    for (const int race : {1, 2}) {
        test::press(Qt::Key_Tab);
        test::press(Qt::Key_Space);
        EXPECT_EQ(chosen, race);
    }
}

}
