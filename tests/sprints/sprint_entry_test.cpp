#include "sprints/sprint_entry.h"

#include "platform/files/files.h"
#include "sprints/texts.h"
#include "support/office.h"

namespace sprints {
namespace {

using SprintEntryTest = test::Office;

TEST_F(SprintEntryTest, BibsBehindAProposedSprintGoOnWhenAnotherComputerHasStoredIt)
{
    const std::shared_ptr<common::Race> event = race(12);
    platform::writeLines(event->file(lapLeadersFile), {"3", "4", "5", "6"});
    PointsRace points(event, racedata::EventRace{});
    points.setNumEsprints(3);
    SprintEntry entry(points, platform::computerClock());
    EXPECT_EQ(entry.bib(3), "6");
    entry.typeForNext("8");
    entry.endBibForNext();
    entry.typeForNext("9");
    points.storeSprint(1, {4, 5, 6, 7});
    EXPECT_TRUE(entry.follow(false));
    EXPECT_EQ(entry.number(), 2);
    EXPECT_EQ(entry.bib(0), "8");
    EXPECT_EQ(entry.bib(1), "9");
}

TEST_F(SprintEntryTest, ARefusedBibThatHasWaitedKeepsItsPlaceInTheNextSprint)
{
    PointsRace points(race(12), racedata::EventRace{});
    points.setNumEsprints(2);
    SprintEntry entry(points, platform::computerClock());
    entry.type(0, "1");
    entry.typeForNext("0");
    entry.store();
    EXPECT_TRUE(entry.hasUnstoredBibs());
    EXPECT_EQ(entry.remark().place, 0);
}

TEST_F(SprintEntryTest, QuestionsNameThePlacesAndTheSprintsThatWouldBeLost)
{
    PointsRace points(race(12), racedata::EventRace{});
    points.setNumEsprints(6);
    for (const int number : {1, 2, 3})
        points.storeSprint(number, {0, 0, 0, 12});
    SprintEntry entry(points, platform::computerClock());
    entry.type(0, "7");
    entry.type(1, "8");
    entry.type(3, "");
    EXPECT_EQ(entry.questionToReplace(), text::replaceSprint.with(1, "4º 12", "1º 7, 2º 8"));
    entry.show(4);
    EXPECT_EQ(entry.lostWith(3), std::vector<int>());
    entry.type(0, "7");
    EXPECT_EQ(entry.lostWith(2), (std::vector{3, 4}));
    EXPECT_EQ(entry.lostWith(4), std::vector<int>());
}

}
}
