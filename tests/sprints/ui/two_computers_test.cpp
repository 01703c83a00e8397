#include "sprints/texts.h"
#include "sprints/ui/sprints_window.h"
#include "support/set_clock.h"

namespace sprints {

using namespace test;

class SprintsOfTwoComputers : public SprintsWindow {
protected:
    /// The window here is still to be opened.
    void begin(int riders, const AllSprints& stored = {})
    {
        there_.reset();
        prepare(riders, stored);
        there_.emplace(std::make_shared<common::Race>(installation(), event_->folder()), racedata::EventRace{});
    }
    void storesThere(int number, const Sprint& sprint)
    {
        there_->readAgain();
        there_->storeSprint(number, sprint);
        event_->lookForForeignChanges();
    }

    SetClock clock_;
    std::optional<PointsRace> there_;
};

TEST_F(SprintsOfTwoComputers, ASprintOfAnotherComputerIsNeverReplacedByOneThatWasTypedMeanwhile)
{
    begin(12);
    openWindow();
    const auto& first = control<QLineEdit>(*window_, "Text1(0)");

    there_->setNumEsprints(5);
    event_->lookForForeignChanges();
    EXPECT_TRUE(first.hasFocus());
    there_->storeSprint(1, {1, 2, 3, 4});
    event_->lookForForeignChanges();
    typeOn("5\n");
    EXPECT_EQ(window_->said(), text::sprintStoredElsewhere.with(1, "1º 1, 2º 2, 3º 3, 4º 4"))
        << "it may be the one that is typed here";
    typeOn("6\n7\n8\n\n");
    EXPECT_EQ(sprints()[0], (Sprint{1, 2, 3, 4}));
    EXPECT_EQ(sprints()[1], (Sprint{5, 6, 7, 8})) << "the empty boxes have gone on to the next sprint";

    typeOn("9\n10\n");
    there_->readAgain();
    there_->storeSprint(3, {11, 12, 1, 2});
    typeOn("3\n4\n\n");
    EXPECT_EQ(window_->said(), QString(text::sprintsChangedElsewhere)) << "before this window has heard of it";
    event_->lookForForeignChanges();
    typeOn("\n5\n");
    EXPECT_TRUE(window_->said().startsWith(text::sprintStoredElsewhere.with(3, "1º 11, 2º 12, 3º 1, 4º 2")));
    EXPECT_EQ(sprints()[2], (Sprint{11, 12, 1, 2}));
    scroll(Qt::Key_Down);
    EXPECT_EQ(window_->said(), text::typedForNextSprint.with(5));
    typeOn("\n");
    EXPECT_EQ(sprints()[3], (Sprint{9, 10, 3, 4}));

    control<QLineEdit>(*window_, "Text1(0)").clear(); // the bib that waited
    storesThere(5, {5, 6, 7, 8});
    typeOn("1\n2\n3\n4\n\n");
    EXPECT_EQ(sprints()[4], (Sprint{5, 6, 7, 8}));
}

TEST_F(SprintsOfTwoComputers, ASprintThatTwoComputersTypeIsStoredOnce)
{
    begin(16);
    openWindow();
    typeOn("7\n");
    storesThere(1, {1, 2, 3, 4});
    EXPECT_EQ(window_->said(), text::sprintStoredElsewhere.with(1, "1º 1, 2º 2, 3º 3, 4º 4"));
    storesThere(2, {5, 6, 7, 8});
    typeOn("1\n2\n3\n4\n\n5\n6\n7\n8\n\n");
    EXPECT_EQ(window_->said(), text::sprintStoredElsewhere.with(2, "1º 5, 2º 6, 3º 7, 4º 8"));
    typeOn("5\n6\n7\n8\n\n");
    EXPECT_EQ(sprints()[2], (Sprint{5, 6, 7, 8})) << "they have won the next one, too";

    storesThere(4, {9, 10, 12, 11});
    typeOn("9\n10\n11\n12\n\n13\n14\n15\n16\n\n");
    EXPECT_TRUE(window_->said().startsWith(text::sprintStoredElsewhere.with(4, "1º 9, 2º 10, 3º 12, 4º 11")));
    EXPECT_FALSE(sprints()[4]);
    for (const char* place : {"Text1(0)", "Text1(1)", "Text1(2)", "Text1(3)"})
        control<QLineEdit>(*window_, place).clear();
    click(*window_, "Command2");
    EXPECT_EQ(sprints()[3], (Sprint{9, 10, 12, 11}));
    EXPECT_EQ(sprints()[4], (Sprint{13, 14, 15, 16}));

    storesThere(6, {1, 2, 3, 4});
    typeOn("5\n2\n3\n1\n\n");
    EXPECT_EQ(sprints()[6], (Sprint{5, 2, 3, 1})) << "the officials take turns";
}

TEST_F(SprintsOfTwoComputers, ASprintWithOneScoringPlaceThatTwoComputersTypeIsStoredOnce)
{
    scoreBy({"1", "5"});
    begin(8);
    openWindow();
    typeOn("5\n");
    storesThere(1, {7});
    typeOn("7\n\n");
    EXPECT_FALSE(sprints()[1]);
    EXPECT_EQ(window_->said(), text::sprintStoredElsewhere.with(1, "1º 7"));
    typeOn("7\n\n");
    EXPECT_EQ(sprints()[1], Sprint{7}) << "he has won the next one, too";
}

TEST_F(SprintsOfTwoComputers, BibsStayWhileAnotherComputerChangesTheNumberOfSprints)
{
    for (const auto& [before, between, after] :
        {std::tuple{"5\n6\n", "7\n", "8\n\n"}, {"", "5\n6\n7\n", "8\n\n"}, {"5\n6\n7\n8\n", "\n", "\n"}}) {
        SCOPED_TRACE(before);
        begin(12);
        there_->setNumEsprints(0);
        openWindow();
        const auto setThere = [&](int count) {
            there_->readAgain();
            there_->setNumEsprints(count);
            event_->lookForForeignChanges();
            EXPECT_EQ(window_->said(), QString(text::sprintsChangedElsewhere)) << "this is the first sprint now";
        };
        typeOn("5\n1\n2\n3\n4\n\n");
        typeOn(before);
        setThere(0);
        typeOn(between);
        setThere(6);
        typeOn(after);
        EXPECT_EQ(sprints(), (AllSprints{Sprint{5, 6, 7, 8}, {}, {}, {}, {}, {}}));
    }
}

TEST_F(SprintsOfTwoComputers, TheNumberOfSprintsIsTypedOnWhileAnotherComputerStoresOne)
{
    begin(12);
    there_->setNumEsprints(5);
    openWindow();
    click(*window_, "Command4");
    typeOn("1");
    there_->storeSprint(1, {1, 2, 3, 4});
    event_->lookForForeignChanges();
    typeOn("2\n");
    EXPECT_EQ(llegeixEsprints(event_->file(sprintFileOf(0))).numEsprints(), 12);
}

TEST_F(SprintsOfTwoComputers, WhoeverTakesOverTypesTheNextSprintThoughTheSameRidersWinIt)
{
    begin(8);
    openWindow(racedata::EventRace{}, clock_);
    typeOn("9\n");
    for (const Sprint& sprint : {Sprint{1, 2, 3, 4}, Sprint{2, 1, 4, 3}, Sprint{3, 1, 2, 4}}) {
        clock_.pass(std::chrono::minutes(3));
        there_->readAgain();
        there_->storeSprint(there_->sprints().esprintsEntrats + 1, sprint);
        event_->lookForForeignChanges();
    }
    clock_.pass(std::chrono::minutes(3));
    typeOn("2\n1\n4\n3\n\n");
    EXPECT_EQ(sprints()[3], (Sprint{2, 1, 4, 3}));
}

TEST_F(SprintsOfTwoComputers, ACorrectionOfASprintThatAnotherComputerHasCorrectedBelongsToNoOther)
{
    begin(12, {Sprint{1, 2, 3, 4}, std::nullopt, std::nullopt});
    openWindow();
    type(*window_, "Text1(3)", "6\n");
    there_->storeSprint(1, {1, 2, 3, 5});
    event_->lookForForeignChanges();
    typeOn("\n7\n");
    const QString corrected = text::sprintCorrectedElsewhere.with(1, "1º 1, 2º 2, 3º 3, 4º 5");
    EXPECT_EQ(window_->said(), corrected + u'\n' + text::typedForNextSprint.with(7));
    scroll(Qt::Key_Down);
    EXPECT_EQ(window_->said(), corrected) << "the correction is lost";
    typeOn("8\n9\n10\n\n");
    EXPECT_EQ(sprints(), (AllSprints{Sprint{1, 2, 3, 5}, Sprint{7, 8, 9, 10}, std::nullopt}));
}

TEST_F(SprintsOfTwoComputers, ABibThatHasMovedUpGoesOnlyOnceToTheSprintBehindOneOfAnotherComputer)
{
    begin(12);
    openWindow();
    typeOn("4\n5\n9\n5\n7\n1\n");
    storesThere(1, {2, 3, 4, 6});
    type(*window_, "Text1(2)", "7\n1\n");
    scroll(Qt::Key_Down);
    typeOn("\n");
    EXPECT_EQ(sprints()[1], (Sprint{5, 9, 7, 1}));
    EXPECT_EQ(typed(0), "") << "nobody was typed for the third sprint";
}

}
