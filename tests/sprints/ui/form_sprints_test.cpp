#include "platform/ui/grids/grid.h"
#include "platform/ui/windows/application.h"
#include "sprints/texts.h"
#include "sprints/ui/sprints_window.h"
#include "support/desk/clerk.h"

#include <QLayout>
#include <QTextEdit>

namespace sprints {

using namespace test;

class FormSprintsTest : public SprintsWindow { };

TEST_F(FormSprintsTest, SprintsAndLapsAreKeyedAndListed)
{
    scoreBy({"4", "5", "3", "2", "1"});
    open(8);

    typeOn("2\n5\n6");
    QTest::mouseDClick(find(*window_, "Text1(1)"), Qt::LeftButton);
    typeOn("7\n8\n\n");
    EXPECT_EQ(ridersOf(*event_)[4].puntos, 5);
    EXPECT_TRUE(control<QLineEdit>(*window_, "Text1(0)").hasFocus());

    type(*window_, "Text3", "5\n6\n");
    EXPECT_EQ(ridersOf(*event_)[4].voltesP, 0) << "6 is the next rider, and its Enter no lap for 5";
    // Without Enter: the lap is this rider's, not that of the current row.
    type(*window_, "Text3", "5");
    click(*window_, "Command3(0)");
    click(*window_, "Command3(0)");
    EXPECT_EQ(ridersOf(*event_)[4].voltesP, 2);
    EXPECT_EQ(ridersOf(*event_)[4].clasificacio, 8);
    typeOn("5\n\n\n"); // looked up, given a lap, and an Enter too many
    EXPECT_EQ(ridersOf(*event_)[4].voltesP, 3);
    typeOn("6\n");
    click(*window_, "Command3(0)");
    EXPECT_EQ(ridersOf(*event_)[5].voltesP, 1);
    EXPECT_TRUE(control<QLineEdit>(*window_, "Text3").hasFocus());

    choose(*window_, "Combo1", "Sprints/classificació");
    EXPECT_TRUE(opened("formRichText").findChild<QTextEdit*>()->toPlainText().contains("1 .-    5-   6-   7-   8"));
}

TEST_F(FormSprintsTest, TheFirstFigureOfTheNextSprintStoresThisOne)
{
    open(12);
    typeOn("2\n5\n6\n7\n8\n12\n");
    EXPECT_EQ(typed(0), "12");
    EXPECT_EQ(control<QComboBox>(*window_, "Combo2").itemText(0).simplified(), "1 .- 5- 6- 7- 8");
}

TEST_F(FormSprintsTest, TabLeadsOnAsEnterDoes)
{
    open(12);
    typeOn("3\n1\t\t2\t3\t4\t\t5\t6\t7\t77\t\t9\t10\t11\t12\t");
    EXPECT_EQ(window_->said(), text::notInPointsRace.with(77) + u'\n' + text::typedForNextSprint.with("9, 10, 11, 12"));
    press(Qt::Key_Escape);
    typeOn("8\t\t\t");
    EXPECT_EQ(sprints(), (AllSprints{Sprint{1, 2, 3, 4}, Sprint{5, 6, 7, 8}, Sprint{9, 10, 11, 12}}));
}

TEST_F(FormSprintsTest, EscTakesBackWhatIsSaidAndOnlyThenLeaves)
{
    open(12);
    typeOn("3\n5\n6\n7\n77\n8\n");
    type(*window_, "Text1(3)", "8\n\n");
    EXPECT_EQ(window_->said(), text::countedOnce.with(1, "8"));
    press(Qt::Key_Escape);
    EXPECT_EQ(window_->said(), "");
    typeOn("1\n2\n3\n4\n\n");
    EXPECT_EQ(window_->said(), "");
    EXPECT_EQ(sprints()[1], (Sprint{1, 2, 3, 4}));
    press(Qt::Key_Escape);
    EXPECT_FALSE(window_->isVisible());
}

TEST_F(FormSprintsTest, ABibGoesOnAfterATouchOfTheClassification)
{
    open(12);
    typeOn("2\n1");
    const auto touch
        = [&] { QTest::mouseClick(control<platform::Grid>(*window_, "DataGrid1").viewport(), Qt::LeftButton); };
    touch();
    typeOn("2");
    touch();
    typeOn("\n");
    EXPECT_EQ(typed(0), "12");
    EXPECT_TRUE(control<QLineEdit>(*window_, "Text1(1)").hasFocus());
}

TEST_F(FormSprintsTest, BibsThatAreTypedUnderAQuestionAreTheNextSprint)
{
    struct Hasty : platform::Operator {
        platform::Answer answer(QWidget*, const platform::Question&) override
        {
            typeOn(keys);
            return given;
        }
        QString keys;
        platform::Answer given;
    } official;
    prepare(12);
    sql("INSERT INTO Pista (dorsal,DNI,retirat,puntsAdicionals) SELECT dorsal,DNI,'',dorsal=7 FROM master");
    openWindow(TrackRace{"Pista", "Puntuació"});
    platform::seat(&official);
    const auto sprints = [&] { return llegeixEsprints(event_->file(sprintFileOf("Pista"))).esprints; };

    official.given = Answer::cancel;
    official.keys = "0\n11\n";
    typeOn("3\n1\n2\n3\n4\n1");
    EXPECT_FALSE(sprints()[0]);
    EXPECT_EQ(window_->said(), text::typedPointsStay + u'\n' + text::typedForNextSprint.with("10, 11"));

    official.given = Answer::ok;
    official.keys = "12\n9\n1\n1";
    typeOn("\n");
    platform::seat(nullptr);
    typeOn("1\n\n");
    EXPECT_EQ(sprints(), (AllSprints{Sprint{1, 2, 3, 4}, Sprint{10, 11, 12, 9}, std::nullopt}));
    EXPECT_EQ(typed(0), "1");
    EXPECT_EQ(typed(1), "11");

    typeOn("77\n");
    platform::seat(&official);
    official.keys.clear();
    click(*window_, "Command4");
    typeOn("2\n");
    platform::seat(nullptr);
    EXPECT_EQ(window_->said(), QString(text::sprintIsStored)) << "the sprint of 77 has gone";
}

TEST_F(FormSprintsTest, AnotherNumberOfSprintsLeavesAllThatItHasRoomFor)
{
    open(12);
    const auto& count = control<QLineEdit>(*window_, "Text2");
    typeOn("3\n1\n2\n3\n4\n\n5\n6\n7\n8\n\n9\n10\n");
    click(*window_, "Command4");
    typeOn("4\t");
    EXPECT_EQ(typed(1), "10");
    typeOn("11\n12\n\n");
    const AllSprints all = {Sprint{1, 2, 3, 4}, Sprint{5, 6, 7, 8}, Sprint{9, 10, 11, 12}, std::nullopt};
    EXPECT_EQ(sprints(), all);

    click(*window_, "Command4");
    typeOn("2");
    press(Qt::Key_Escape);
    EXPECT_EQ(count.text(), "4");
    EXPECT_FALSE(count.isEnabled());
    Clerk clerk;
    clerk.answers(text::fewerSprints, Answer::cancel);
    click(*window_, "Command4");
    typeOn("2\n");
    EXPECT_EQ(sprints(), all);
    EXPECT_EQ(count.text(), "4");

    click(*window_, "Command4");
    typeOn("3\n");
    EXPECT_EQ(sprints(), (AllSprints{all[0], all[1], all[2]})) << "nothing is lost";
    clerk.answers(text::fewerSprints, Answer::ok);
    click(*window_, "Command4");
    typeOn("2\n");
    EXPECT_EQ(sprints(), (AllSprints{all[0], all[1]}));
    EXPECT_EQ(window_->said(), QString(text::sprintIsStored));
    clerk.answers(text::fewerSprints, Answer::ok);
    click(*window_, "Command4");
    typeOn("0\n");
    typeOn("2\n9\n10\n11\n12\n\n");
    EXPECT_EQ(sprints(), (AllSprints{all[2], std::nullopt}));
}

TEST_F(FormSprintsTest, ALongMessageLeavesTheWindowItsSize)
{
    static_cast<platform::Application*>(qApp)->dress("white");
    open(12);
    const QWidget* contents = window_->centralWidget();
    const int height = contents->height();
    typeOn("2\n5\n77\n88\n5\n\n9\n10\n11\n12\n1\n2\n3\n4\n6\n7\n8\n99\n98\n97\n96\n95\n");
    EXPECT_LE(contents->layout()->totalMinimumHeightForWidth(contents->width()), height)
        << window_->said().toStdString();
    qApp->setStyleSheet({});
}

}
