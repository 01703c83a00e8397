#include "mtb/ui/console_fixture.h"

namespace mtb {

TEST_F(LapConsole, TheFirstFourOfTheLapAreProposedForTheSprintAndItsPointsStay)
{
    prepare(6, oneGroup(3), common::RaceType::sprintsPerPunts);
    open();
    test::press(Qt::Key_Return);
    started_ = clock_.steady();
    ride("3@10:00 1@10:01 5@10:02 2@10:03 4@10:04");
    test::click(*window_, "sprints");
    QPointer<QWidget> sprints = &test::opened("FormSprints");
    test::typeOn("2\n");
    EXPECT_EQ(test::control<QLineEdit>(*sprints, "Text1(3)").text(), "2");
    test::click(*sprints, "Command2");
    const int points = stored(3).puntos;
    EXPECT_GT(points, stored(1).puntos);
    EXPECT_FALSE(test::control<QWidget>(*sprints, "Command3(0)").isEnabled()) << "laps follow from the passes";

    test::click(*sprints, "Command1(0)");
    test::waitUntil([&] { return sprints.isNull(); });
    EXPECT_EQ(stored(3).puntos, points);
    EXPECT_EQ(focus(), "Text1");
}

TEST_F(LapConsole, SprintsKnowTheLapsOfTheLastBibAtOnce)
{
    prepare(3, oneGroup(3), common::RaceType::sprintsPerPunts);
    open();
    test::press(Qt::Key_Return);
    started_ = clock_.steady();
    ride("1@10:00 2@10:05");
    test::click(*window_, "sprints");
    test::opened("FormSprints");
    EXPECT_EQ(std::pair(stored(2).voltesP, stored(3).voltesP), std::pair(0, 1));
}

}
