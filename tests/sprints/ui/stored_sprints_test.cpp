#include "sprints/texts.h"
#include "sprints/ui/sprints_window.h"
#include "support/desk/clerk.h"

#include <QWheelEvent>

namespace sprints {

using namespace test;

class StoredSprints : public SprintsWindow { };

TEST_F(StoredSprints, ItOpensOnAStoredSprintAndWhatIsTypedThereIsTheFirstFreeOne)
{
    scoreBy({"1", "5"});
    open(8, {Sprint{1}, Sprint{2}, std::nullopt, std::nullopt});
    EXPECT_EQ(window_->said(), QString(text::sprintIsStored));

    typeOn("7\n\n");
    scroll(Qt::Key_Home);
    press(Qt::Key_End);
    typeOn("3\n\n");
    EXPECT_EQ(sprints(), (AllSprints{Sprint{1}, Sprint{2}, Sprint{7}, Sprint{3}}));
}

TEST_F(StoredSprints, TheArrowsLeadFromAnEmptySprintToThoseBefore)
{
    open(12, {Sprint{1, 2, 3, 4}, Sprint{5, 6, 7, 8}, std::nullopt});
    press(Qt::Key_End);
    EXPECT_TRUE(control<QLineEdit>(*window_, "Text1(0)").hasFocus());
    press(Qt::Key_Up);
    EXPECT_EQ(typed(0), "5");
    press(Qt::Key_Up);
    type(*window_, "Text1(3)", "9\n\n");
    EXPECT_EQ(sprints()[0], (Sprint{1, 2, 3, 9}));
}

TEST_F(StoredSprints, ASprintThatIsChosenInTheListIsTheOneThatIsPutRight)
{
    open(12, {Sprint{1, 2, 3, 4}, Sprint{5, 6, 7, 8}, std::nullopt});
    press(Qt::Key_End);
    typeOn("9\n");
    const QString first = control<QComboBox>(*window_, "Combo2").itemText(0);

    Clerk clerk;
    for (const auto& [answer, shown] : {std::pair{Answer::cancel, "9"}, {Answer::ok, "1"}}) {
        clerk.answers(text::leaveSprintUnstored, answer);
        choose(*window_, "Combo2", first);
        EXPECT_EQ(typed(0), shown);
    }
    type(*window_, "Text1(2)", "10\n\n\n");
    EXPECT_EQ(sprints(), (AllSprints{Sprint{1, 2, 10, 4}, Sprint{5, 6, 7, 8}, std::nullopt}));
}

TEST_F(StoredSprints, ASprintThatIsTypedOverAStoredOneReplacesItOnlyWhenTheOfficialAgrees)
{
    open(12, {Sprint{1, 2, 4, 5}, std::nullopt});
    Clerk clerk;
    clerk.answers(text::replaceSprint, Answer::cancel);
    type(*window_, "Text1(0)", "5\n2\n7\n8\n\n");
    EXPECT_EQ(sprints()[0], (Sprint{1, 2, 4, 5}));
    EXPECT_FALSE(sprints()[1]);
    EXPECT_EQ(window_->said(), text::sprintIsKept.with(1, 2));
    typeOn("\n");
    EXPECT_EQ(sprints()[1], (Sprint{5, 2, 7, 8}));

    for (const Sprint& corrected : {Sprint{1, 2, 4, 6}, Sprint{2, 1, 4, 6}, Sprint{2, 1, 4, 0}, Sprint{2, 3, 1, 4}}) {
        scroll(Qt::Key_Home);
        for (size_t place = 0; place < corrected.size(); ++place)
            control<QLineEdit>(*window_, platform::indexed("Text1", int(place)))
                .setText(corrected[place] == 0 ? QString() : QString::number(corrected[place]));
        click(*window_, "Command2");
        EXPECT_EQ(sprints()[0], corrected) << "unasked";
    }
    clerk.answers(text::replaceSprint, Answer::cancel);
    scroll(Qt::Key_Home);
    type(*window_, "Text1(0)", "9\n10\n11\n12\n\n");
    EXPECT_EQ(sprints()[0], (Sprint{2, 3, 1, 4}));
    EXPECT_EQ(window_->said(), text::typedForNoSprint.with("9, 10, 11, 12")) << "none is free";
}

TEST_F(StoredSprints, ATouchOfTheWheelDoesNotLetBibsGoOverAStoredSprint)
{
    open(20);
    typeOn("3\n1\n2\n3\n4\n\n");
    auto& scrollBar = control<QScrollBar>(*window_, "VScroll1");
    const QPoint middle = scrollBar.rect().center();
    QWheelEvent wheel(
        middle, scrollBar.mapToGlobal(middle), {}, {0, 120}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(&scrollBar, &wheel);
    typeOn("5\n6\n7\n8\n\n");
    EXPECT_EQ(sprints(), (AllSprints{Sprint{1, 2, 3, 4}, Sprint{5, 6, 7, 8}, std::nullopt}));
}

TEST_F(StoredSprints, WhoeverHasCorrectedAnEarlierSprintTypesOnInTheFirstFreeOne)
{
    open(12, {Sprint{1, 2, 3, 4}, Sprint{5, 6, 7, 8}, std::nullopt, std::nullopt, std::nullopt});
    type(*window_, "Text1(3)", "9");
    press(Qt::Key_Tab);
    typeOn("\n10\n11\n12\n1\n\n");
    EXPECT_EQ(sprints()[0], (Sprint{1, 2, 3, 9}));
    EXPECT_EQ(sprints()[2], (Sprint{10, 11, 12, 1}));

    scroll(Qt::Key_Home);
    type(*window_, "Text1(3)", "77\n5\n6\n");
    EXPECT_EQ(window_->said(), text::notInPointsRace.with(77) + u'\n' + text::typedForNextSprint.with("5, 6"));
    press(Qt::Key_Escape);
    typeOn("4\n\n7\n8\n\n");
    EXPECT_EQ(sprints()[0], (Sprint{1, 2, 3, 4}));
    EXPECT_EQ(sprints()[1], (Sprint{5, 6, 7, 8}));
    EXPECT_EQ(sprints()[3], (Sprint{5, 6, 7, 8}));
}

TEST_F(StoredSprints, ASprintIsCorrectedAlsoWhenOneOfItsRidersHasWithdrawnSince)
{
    prepare(12, {Sprint{1, 2, 3, 4}, std::nullopt});
    PointsRace(event_, racedata::EventRace{}).withdraw(3);
    openWindow();
    press(Qt::Key_Home);
    type(*window_, "Text1(3)", "5\n\n");
    EXPECT_EQ(sprints()[0], (Sprint{1, 2, 3, 5}));
    type(*window_, "Text1(0)", "3\n");
    EXPECT_EQ(window_->said(), text::placeOfWithdrawn.with(3));
}

TEST_F(StoredSprints, ASprintIsLeftUnstoredOnlyWhenTheOfficialAgrees)
{
    open(8, {Sprint{1}, std::nullopt});
    press(Qt::Key_End);
    typeOn("5\n6\n");

    Clerk clerk;
    clerk.answers(text::leaveSprintUnstored, Answer::cancel);
    auto& scrollBar = control<QScrollBar>(*window_, "VScroll1");
    constexpr int longerThanAClick = 700;
    QTest::mousePress(
        &scrollBar, Qt::LeftButton, {}, QPoint(scrollBar.width() / 2, 3)); // the question takes the release
    QTest::qWait(longerThanAClick);
    typeOn("7\n8\n");
    EXPECT_EQ(typed(0), "5");
    EXPECT_EQ(typed(3), "8");

    clerk.answers(text::leaveSprintUnstored, Answer::ok);
    scrollBar.setFocus();
    press(Qt::Key_Home);
    EXPECT_EQ(typed(0), "1");
}

}
