#include "sprints/texts.h"
#include "sprints/ui/sprints_window.h"
#include "support/desk/clerk.h"

namespace sprints {

using namespace test;

class RefusedSprints : public SprintsWindow { };

TEST_F(RefusedSprints, BehindARefusedBibEveryOtherKeepsItsPlaceAndNothingIsStored)
{
    open(12);
    typeOn("100\n");
    EXPECT_TRUE(window_->said().contains("99")) << "no race has so many sprints";
    typeOn("2\n5\n77\n7\n88\n\n9\n10\n");
    EXPECT_EQ(window_->said(), text::notInPointsRace.with("77, 88") + u'\n' + text::typedForNextSprint.with("9, 10"));
    EXPECT_FALSE(sprints()[0]);

    press(Qt::Key_Escape);
    typeOn("8\n");
    press(Qt::Key_Escape);
    typeOn("5\n");
    EXPECT_TRUE(window_->said().startsWith(text::twiceInSprint.with(5)));
    type(*window_, "Text1(1)", "6\n\n\n\n");
    EXPECT_EQ(sprints(), (AllSprints{Sprint{5, 6, 7, 8}, std::nullopt}));
    typeOn("11\n77\n\n3\n");
    EXPECT_EQ(window_->said(), text::notInPointsRace.with(77) + u'\n' + text::typedForNoSprint.with(3));
    press(Qt::Key_Escape);
    typeOn("12\n\n");
    EXPECT_EQ(sprints()[1], (Sprint{9, 10, 11, 12}));
    typeOn("11\n2\n");
    EXPECT_EQ(window_->said(), text::typedForNoSprint.with("3, 11, 2")) << "all sprints have been ridden";
    EXPECT_EQ(sprints()[1], (Sprint{9, 10, 11, 12}));
}

TEST_F(RefusedSprints, ABibThatIsLeftOutIsToldAndDoesNotLetTheNextSprintMoveUp)
{
    open(12);
    typeOn("3\n1\n\n2\n3\n4\n\n");
    EXPECT_EQ(sprints()[0], (Sprint{1, 2, 3, 4})) << "an Enter too many";

    typeOn("5\n6\n7\n\n");
    EXPECT_EQ(window_->said(), text::placeIsEmpty.with(4));
    typeOn("9\n10\n11\n12\n\n");
    EXPECT_EQ(window_->said(), text::placeWasEmpty.with(4) + u'\n' + text::typedForNextSprint.with("10, 11, 12"));
    EXPECT_FALSE(sprints()[1]);
    press(Qt::Key_Escape);
    typeOn("8\n\n");
    EXPECT_EQ(sprints()[1], (Sprint{5, 6, 7, 8}));
    EXPECT_EQ(typed(0), "9") << "he stood in the place of 8";
    EXPECT_EQ(typed(3), "12");

    type(*window_, "Text1(0)", "0\n1\n2\n3\n\n");
    EXPECT_EQ(window_->said(), text::notInPointsRace.with(0));
    EXPECT_FALSE(sprints()[2]);
}

TEST_F(RefusedSprints, BibsThatWaitBehindARefusedOneKeepTheEntersOfTheirSprints)
{
    open(16);
    typeOn("5\n1\n2\n77\n4\n\n5\n6\n7\n\n9\n10\n11\n12\n\n"); // 8 is left out
    press(Qt::Key_Escape);
    typeOn("3\n\n\n\n\n");
    EXPECT_EQ(window_->said(), text::placeWasEmpty.with(4) + u'\n' + text::typedForNextSprint.with("10, 11, 12"));
    EXPECT_FALSE(sprints()[1]);
    press(Qt::Key_Escape);
    typeOn("8\n\n\n");
    EXPECT_EQ(sprints()[1], (Sprint{5, 6, 7, 8}));
    EXPECT_EQ(sprints()[2], (Sprint{9, 10, 11, 12}));

    typeOn("13\n14\n15\n77\n\n16\n\n1\n2\n3\n4\n\n"); // 16 is put right at once, without a look
    press(Qt::Key_Escape);
    typeOn("16\n\n\n");
    EXPECT_EQ(sprints()[3], (Sprint{13, 14, 15, 16}));
    EXPECT_EQ(sprints()[4], (Sprint{1, 2, 3, 4}));
}

TEST_F(RefusedSprints, APlaceThatWasEmptyIsPutRightWithoutAnotherEnterAndEscLeadsToItFromAnyBox)
{
    open(12);
    typeOn("3\n1\n2\n4\n\n5\n6\n7\n8\n\n");
    type(*window_, "Text1(2)", "3");
    press(Qt::Key_Escape);
    EXPECT_TRUE(control<QLineEdit>(*window_, "Text1(3)").hasFocus());
    typeOn("4");
    click(*window_, "Command2");
    click(*window_, "Command2");
    EXPECT_EQ(sprints(), (AllSprints{Sprint{1, 2, 3, 4}, Sprint{5, 6, 7, 8}, std::nullopt}));
}

TEST_F(RefusedSprints, ASprintWithoutItsFirstPlacesIsStoredOnlyWhenTheOfficialInsists)
{
    open(12);
    typeOn("3\n");
    type(*window_, "Text1(3)", "4\n\n");
    EXPECT_EQ(window_->said(), text::placeIsEmpty.with(1));
    EXPECT_FALSE(sprints()[0]);
    typeOn("\n");
    EXPECT_EQ(sprints()[0], (Sprint{0, 0, 0, 4}));

    type(*window_, "Text1(1)", "6\n7\n8\n\n9\n10\n11\n12\n\n"); // without a look
    EXPECT_EQ(window_->said(), text::placeWasEmpty.with(1) + u'\n' + text::typedForNextSprint.with("9, 10, 11, 12"));
    EXPECT_FALSE(sprints()[1]);
    press(Qt::Key_Escape);
    typeOn("5\n\n\n\n\n\n");
    EXPECT_EQ(sprints(), (AllSprints{Sprint{0, 0, 0, 4}, Sprint{5, 6, 7, 8}, Sprint{9, 10, 11, 12}}));
}

TEST_F(RefusedSprints, ASprintWithoutAnybodyIsStoredOnlyByAPressOfItsOwn)
{
    open(12);
    typeOn("3\n1\n2\n3\n4\n");
    auto& store = control<QPushButton>(*window_, "Command2");
    QTest::mouseClick(&store, Qt::LeftButton);
    QTest::mouseDClick(&store, Qt::LeftButton);
    QTest::mouseRelease(&store, Qt::LeftButton);
    EXPECT_EQ(sprints()[0], (Sprint{1, 2, 3, 4}));
    EXPECT_EQ(window_->said(), "") << "a double click is one press";
    click(*window_, "Command2");
    EXPECT_EQ(window_->said(), text::placeIsEmpty.with(1));
    EXPECT_FALSE(sprints()[1]);
    click(*window_, "Command2");
    EXPECT_EQ(sprints()[1], Sprint{});
    typeOn("5\n6\n7\n8\n\n");
    EXPECT_EQ(sprints()[2], (Sprint{5, 6, 7, 8}));
}

TEST_F(RefusedSprints, ARefusedSprintStaysNamedAndMarkedWhateverIsDoneBesideIt)
{
    open(12);
    const auto isMarked = [&] { return find(*window_, "Text1(1)")->property("wrong").toBool(); };
    typeOn("2\n1\n99\n3\n4\n\n");
    type(*window_, "Text3", "7\n");
    click(*window_, "Command3(0)");
    EXPECT_EQ(ridersOf(*event_)[6].voltesP, 1);
    EXPECT_TRUE(window_->said().contains(text::notInPointsRace.with(99)));
    EXPECT_TRUE(isMarked());

    press(Qt::Key_Escape); // the bib that was looked up
    press(Qt::Key_Escape);
    EXPECT_TRUE(control<QLineEdit>(*window_, "Text1(1)").hasFocus());
    typeOn("2\n\n\n\n");
    EXPECT_EQ(sprints()[0], (Sprint{1, 2, 3, 4}));
    EXPECT_EQ(window_->said(), "");
    EXPECT_FALSE(isMarked());
}

TEST_F(RefusedSprints, ABibThatIsPutRightInThisSprintDoesNotWinTheNext)
{
    open(12);
    typeOn("4\n1\n1\n2\n3\n4\n1\n");
    type(*window_, "Text1(1)", "2\n");
    type(*window_, "Text1(2)", "3\n");
    type(*window_, "Text1(3)", "4\n\n");
    EXPECT_EQ(sprints()[0], (Sprint{1, 2, 3, 4}));
    EXPECT_EQ(typed(0), "1") << "who was typed for the next sprint too";
    EXPECT_EQ(typed(1), "");

    type(*window_, "Text1(0)", "10\n77\n11\n12\n9\n10\n11\n12\n");
    type(*window_, "Text1(1)", "9\n\n\n\n");
    EXPECT_EQ(sprints()[1], (Sprint{10, 9, 11, 12}));
    EXPECT_EQ(typed(0), "9") << "he has won the next sprint as well";

    type(*window_, "Text1(0)", "5\n6\n7\n77\n8\n");
    type(*window_, "Text1(3)", "8\n\n");
    EXPECT_EQ(sprints()[2], (Sprint{5, 6, 7, 8}));
    EXPECT_EQ(typed(0), "") << "he was only typed again at once";
    EXPECT_EQ(window_->said(), text::countedOnce.with(3, "8")) << "which is a guess";
    typeOn("8\n");
    EXPECT_EQ(window_->said(), "");
}

TEST_F(RefusedSprints, ABibThatHasMovedUpIntoTheLastSprintIsNoLongerNamedAsLeftOver)
{
    open(12);
    typeOn("1\n5\n9\n5\n7\n1\n");
    EXPECT_TRUE(window_->said().endsWith(text::typedForNoSprint.with(1)));
    type(*window_, "Text1(2)", "7\n1\n\n");
    EXPECT_EQ(sprints()[0], (Sprint{5, 9, 7, 1}));
    EXPECT_EQ(window_->said(), "");
}

TEST_F(RefusedSprints, BibsBehindTheLastSprintGoOverNoneAndStayNamed)
{
    open(12);
    typeOn("2\n5\n6\n7\n8\n\n1\n2\n3\n4");
    click(*window_, "Command2");
    typeOn("9\n10\n");
    EXPECT_EQ(window_->said(), text::typedForNoSprint.with("9, 10"));

    Clerk clerk;
    clerk.answers(text::leaveBibsOfNoSprint, Answer::cancel);
    scroll(Qt::Key_Up);
    EXPECT_EQ(window_->said(), text::typedForNoSprint.with("9, 10"));
    clerk.answers(text::leaveBibsOfNoSprint, Answer::ok);
    scroll(Qt::Key_Up);

    clerk.answers(text::replaceSprint, Answer::ok);
    type(*window_, "Text1(0)", "8\n7\n6\n5\n\n11\n12\n");
    EXPECT_EQ(window_->said(), text::typedForNoSprint.with("11, 12")) << "all are stored, the next one too";
    EXPECT_EQ(sprints(), (AllSprints{Sprint{8, 7, 6, 5}, Sprint{1, 2, 3, 4}}));
    clerk.answers(text::leaveBibsOfNoSprint, Answer::cancel);
    EXPECT_FALSE(window_->close());
}

TEST_F(RefusedSprints, TheFirstBibBehindAnEarlierSprintThatIsPutRightIsNamedWhole)
{
    open(12, {Sprint{1, 2, 3, 4}, Sprint{5, 6, 7, 8}});
    type(*window_, "Text1(3)", "9\n11\n12\n");
    EXPECT_EQ(window_->said(), text::typedForNoSprint.with("11, 12"));
    EXPECT_EQ(sprints(), (AllSprints{Sprint{1, 2, 3, 9}, Sprint{5, 6, 7, 8}}));
}

}
