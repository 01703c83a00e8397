#include "common/texts.h"
#include "road/texts.h"
#include "road/ui/finish_window.h"
#include "sprints/texts.h"
#include "support/desk/clerk.h"

namespace road {
namespace {

using namespace test;

class SprintsButton : public FinishWindow {
protected:
    /// Six riders have arrived, in the order of their bibs.
    void open(Type type, const QString& time = "'01:00:00'")
    {
        race_ = race(8);
        race_->changeRecord([&](common::RegistreCursa& record) { record.modalitat = installation().word(type); });
        sql("UPDATE master SET retirat='',arribada=dorsal,temps=" + time + " WHERE dorsal<=6");
        openWindow();
    }
    std::vector<int> arrivals() const
    {
        std::vector<int> places;
        for (const auto& rider : ridersOf(*race_, "WHERE dorsal<=6 ORDER BY dorsal"))
            places.push_back(rider.arribada);
        return places;
    }
};

TEST_F(SprintsButton, AWithdrawalAmongTheSprintsLeavesNoGapInTheArrivals)
{
    open(Type::sprintsPerPunts);
    window_->resize(window_->minimumSizeHint());
    QCoreApplication::processEvents();
    EXPECT_TRUE(find(*window_, "Command3")->isVisible());
    click(*window_, "Command3");
    QWidget& sprints = opened("FormSprints");
    typeOn("3\n");
    type(sprints, "Text3", "2\n");
    Clerk clerk;
    clerk.answers(text::compteContinuaDonaraCorredorComRetirat, Answer::ok);
    click(sprints, "Command7");
    click(sprints, "Command1(0)");
    waitUntil([&] { return arrivals() == std::vector{1, 0, 2, 3, 4, 5}; });
}

TEST_F(SprintsButton, IsThereWhenAMeetingOpensOnItsPointsRace)
{
    race_ = race(8);
    race_->changeRecord([&](common::RegistreCursa& record) {
        const auto word = [&](Type type) { return installation().word(type); };
        record.categoriaCursa = installation().word(common::RaceCategory::escoles);
        record.particioProves = 2;
        splitInTwo(record, "'ELITE')", "'SUB23')");
        record.grup(1).titol = word(Type::sprintsPerPunts);
        record.grup(2).titol = record.modalitat = word(Type::linea); // the race chosen last
    });
    openWindow();
    EXPECT_TRUE(find(*window_, "Command3")->isVisible());
}

TEST_F(SprintsButton, TheFastestRideTheFirstSkySpeedHeat)
{
    open(Type::contrarrellotgeGrups, "printf('00:10:%02d',20-dorsal)");
    click(*window_, "Command3");
    QWidget& heats = opened("Frame7");
    Clerk clerk;
    for (int heat = 0; heat < 2; ++heat)
        clerk.answers(text::heatTakesTimes, Answer::ok);
    for (const char* name : {"heat(1)", "store", "heat(0)", "tick(1)", "tick(4)", "store"})
        click(heats, name);
    EXPECT_EQ(arrivals(), (std::vector{6, 5, 4, 3, 1, 2})) << "the last to arrive was the fastest";
}

TEST_F(SprintsButton, AShortSkySpeedHeatPlacesOnlyThoseShown)
{
    open(Type::contrarrellotgeGrups);
    click(*window_, "Command3");
    QWidget& heats = opened("Frame7");
    Clerk clerk;
    clerk.answers(text::heatTakesTimes, Answer::ok);
    for (const char* name : {"heat(1)", "tick(1)", "tick(4)", "store"})
        click(heats, name);
    EXPECT_EQ(arrivals(), (std::vector{1, 2, 3, 4, 6, 5}));
    EXPECT_EQ(ridersOf(*race_)[4].temps, "");
    EXPECT_TRUE(control<QLabel>(heats, "Label6(0)").text().startsWith("   5.-   6"));
}

TEST_F(SprintsButton, ASkySpeedHeatTakesNoTimesAndSharesNoPlaceUnasked)
{
    open(Type::contrarrellotgeGrups);
    click(*window_, "Command3");
    QWidget& heats = opened("Frame7");
    Clerk clerk;
    clerk.answers(text::heatTakesTimes, Answer::cancel);
    click(heats, "store");
    click(heats, "tick(12)"); // the winner alone: who stood first is still so
    clerk.answers(text::heatPlaceIsShared, Answer::cancel);
    click(heats, "store");
    clerk.answers(text::leaveUnstored, Answer::no);
    click(heats, "leave");
    EXPECT_EQ(arrivals(), (std::vector{1, 2, 3, 4, 5, 6}));
    EXPECT_EQ(ridersOf(*race_)[0].temps, "01:00:00");
}

}
}
