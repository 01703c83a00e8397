#include "common/texts.h"
#include "sprints/texts.h"
#include "sprints/ui/sprints_window.h"
#include "support/desk/clerk.h"

#include <QListWidget>

namespace sprints {

using namespace test;

class LapsAtTheSprints : public SprintsWindow { };

TEST_F(LapsAtTheSprints, ASprintThatIsTypedWhereTheLapsAreCostsNobodyALap)
{
    open(12);
    const auto laps = [&] {
        QString figures;
        for (const racedata::Rider& rider : ridersOf(*event_, "ORDER BY dorsal"))
            figures += QString::number(rider.voltesP);
        return figures;
    };
    typeOn("3\n1\n2\n3\n4\n\n");
    for (const char* dorsal : {"9", "10"}) {
        QTest::mouseClick(find(*window_, "Text3"), Qt::LeftButton);
        typeOn(dorsal);
        click(*window_, "Command3(0)");
    }
    EXPECT_EQ(laps(), "000000001100");
    typeOn("5\n6\n77\n7\n8\n\n");
    const QString told = text::notInPointsRace.with(77) + u'\n' + text::onlyLookedUp.with("5, 6, 7, 8");
    EXPECT_EQ(window_->said(), told);
    type(*window_, "Text1(0)", "5\n6\n");
    EXPECT_EQ(window_->said(), told) << "he may not have seen it";
    press(Qt::Key_Escape);
    EXPECT_EQ(window_->said(), "");

    QTest::mouseClick(find(*window_, "Text3"), Qt::LeftButton);
    typeOn("11");
    click(*window_, "Command3(0)");
    typeOn("7\n\n");
    EXPECT_EQ(window_->said(), text::onlyLookedUp.with("7")) << "the rest of a sprint that has been begun";
    EXPECT_EQ(laps(), "000000001110");
    type(*window_, "Text1(2)", "7\n8\n\n");
    EXPECT_EQ(sprints()[1], (Sprint{5, 6, 7, 8}));
    EXPECT_EQ(window_->said(), "") << "7 is in a sprint now";

    scroll(Qt::Key_Home);
    type(*window_, "Text1(3)", "9");
    QTest::mouseClick(find(*window_, "Text3"), Qt::LeftButton);
    EXPECT_EQ(sprints()[0], (Sprint{1, 2, 3, 9})) << "only its Enter was missing";
    typeOn("3\n4\n");
    click(*window_, "Command3(0)");
    EXPECT_EQ(window_->said(), text::onlyLookedUp.with("3")) << "4 has his lap";
    click(*window_, "Command3(1)");
    press(Qt::Key_Escape);

    click(*window_, "Command6(1)");
    typeOn("78\n12\n");
    click(*window_, "Command5(0)");
    EXPECT_TRUE(window_->said().contains("78"));
    typeOn("1\n2\n3\n5\n\n");
    EXPECT_EQ(sprints()[2], (Sprint{1, 2, 3, 5}));
    EXPECT_EQ(laps(), "000000001111");
}

TEST_F(LapsAtTheSprints, BibsOfAGroupStayUntilTheyHaveTheirLapAndARefusedOneStaysNamed)
{
    open(8);
    typeOn("2\n");
    click(*window_, "Command6(1)");
    typeOn("5\n77\n6\n");
    EXPECT_EQ(window_->said(), text::notInPointsRace.with(77));
    typeOn("7");
    Clerk clerk;
    clerk.answers(text::leaveUnstored, Answer::no);
    EXPECT_FALSE(window_->close());
    click(*window_, "Command5(0)");
    for (const int rider : {4, 5, 6})
        EXPECT_EQ(ridersOf(*event_)[size_t(rider)].voltesP, 1);
}

TEST_F(LapsAtTheSprints, WhoeverComesBackBehindTheFinishIsToBeEnteredThereAgain)
{
    struct Reader : platform::Operator {
        platform::Answer answer(QWidget*, const platform::Question& question) override
        {
            shown = question.shown;
            return Answer::yes;
        }
        QString shown;
    } official;
    open(4);
    typeOn("2\n");
    click(*window_, "Command8");
    EXPECT_EQ(window_->said(), text::nobodyHasWithdrawn);
    platform::seat(&official);
    for (const bool hasFinish : {false, true}) {
        event_->store(common::Change::finishes, [&](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET arribada=dorsal*?", {int(hasFinish)});
        });
        PointsRace(event_, racedata::EventRace{}).withdraw(3);
        click(*window_, "Command8");
        auto& withdrawn = control<QListWidget>(*window_, "List2");
        Q_EMIT withdrawn.activated(withdrawn.model()->index(0, 0));
        EXPECT_EQ(official.shown.contains(text::arrivesAnew), hasFinish);
    }
    platform::seat(nullptr);
}

}
