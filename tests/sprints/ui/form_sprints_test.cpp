#include "sprints/ui/form_sprints.h"

#include "common/texts.h"
#include "platform/files/files.h"
#include "platform/ui/windows/application.h"
#include "results/run/classification_run.h"
#include "setup/ties/race_rules.h"
#include "sprints/texts.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "support/desk/public_screen.h"
#include "support/office.h"
#include "support/set_clock.h"

#include <QLayout>
#include <QListWidget>
#include <QScrollBar>
#include <QTextEdit>
#include <QWheelEvent>

namespace sprints {
namespace {

using namespace test;
using FormSprintsTest = Office;

TEST_F(FormSprintsTest, SprintsAndLapsAreKeyedAndListed)
{
    const std::shared_ptr<common::Race> event = race(8);
    platform::writeLines(installation().folders().punts + "\\Sprints per punts.pts", {"4", "5", "3", "2", "1"});
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);

    typeOn("2\n5\n6");
    QTest::mouseDClick(find(window, "Text1(1)"), Qt::LeftButton);
    typeOn("7\n8\n\n");
    EXPECT_EQ(ridersOf(*event)[4].puntos, 5);
    EXPECT_TRUE(control<QLineEdit>(window, "Text1(0)").hasFocus());

    type(window, "Text3", "5\n6\n");
    EXPECT_EQ(ridersOf(*event)[4].voltesP, 0) << "6 is the next rider, and its Enter no lap for 5";
    // Without Enter: the lap is this rider's, not that of the current row.
    type(window, "Text3", "5");
    click(window, "Command3(0)");
    click(window, "Command3(0)");
    EXPECT_EQ(ridersOf(*event)[4].voltesP, 2);
    EXPECT_EQ(ridersOf(*event)[4].clasificacio, 8);
    typeOn("5\n\n\n"); // looked up, given a lap, and an Enter too many
    EXPECT_EQ(ridersOf(*event)[4].voltesP, 3);
    typeOn("6\n");
    click(window, "Command3(0)");
    EXPECT_EQ(ridersOf(*event)[5].voltesP, 1);
    EXPECT_TRUE(control<QLineEdit>(window, "Text3").hasFocus());

    choose(window, "Combo1", "Sprints/classificació");
    EXPECT_TRUE(opened("formRichText").findChild<QTextEdit*>()->toPlainText().contains("1 .-    5-   6-   7-   8"));
}

TEST_F(FormSprintsTest, BehindARefusedBibEveryOtherKeepsItsPlaceAndNothingIsStored)
{
    const std::shared_ptr<common::Race> event = race(12);
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    typeOn("100\n");
    EXPECT_TRUE(window.said().contains("99")) << "no race has so many sprints";
    typeOn("2\n5\n77\n7\n88\n\n9\n10\n");
    EXPECT_EQ(window.said(), text::notInPointsRace.with("77, 88") + u'\n' + text::typedForNextSprint.with("9, 10"));
    const auto sprints = [&] { return llegeixEsprints(event->file(sprintFileOf(0))).esprints; };
    EXPECT_FALSE(sprints()[0]);

    press(Qt::Key_Escape);
    typeOn("8\n");
    press(Qt::Key_Escape);
    typeOn("5\n");
    EXPECT_TRUE(window.said().startsWith(text::twiceInSprint.with(5)));
    type(window, "Text1(1)", "6\n\n\n\n");
    EXPECT_EQ(sprints(), (std::vector<std::optional<Sprint>>{Sprint{5, 6, 7, 8}, std::nullopt}));
    typeOn("11\n77\n\n3\n");
    EXPECT_EQ(window.said(), text::notInPointsRace.with(77) + u'\n' + text::typedForNoSprint.with(3));
    press(Qt::Key_Escape);
    typeOn("12\n\n");
    EXPECT_EQ(sprints()[1], (Sprint{9, 10, 11, 12}));
    typeOn("11\n2\n");
    EXPECT_EQ(window.said(), text::typedForNoSprint.with("3, 11, 2")) << "all sprints have been ridden";
    EXPECT_EQ(sprints()[1], (Sprint{9, 10, 11, 12}));
}

TEST_F(FormSprintsTest, ABibThatIsLeftOutIsToldAndDoesNotLetTheNextSprintMoveUp)
{
    const std::shared_ptr<common::Race> event = race(12);
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    const auto sprints = [&] { return llegeixEsprints(event->file(sprintFileOf(0))).esprints; };
    typeOn("3\n1\n\n2\n3\n4\n\n");
    EXPECT_EQ(sprints()[0], (Sprint{1, 2, 3, 4})) << "an Enter too many";

    typeOn("5\n6\n7\n\n");
    EXPECT_EQ(window.said(), text::placeIsEmpty.with(4));
    typeOn("9\n10\n11\n12\n\n");
    EXPECT_EQ(window.said(), text::placeWasEmpty.with(4) + u'\n' + text::typedForNextSprint.with("10, 11, 12"));
    EXPECT_FALSE(sprints()[1]);
    press(Qt::Key_Escape);
    typeOn("8\n\n");
    EXPECT_EQ(sprints()[1], (Sprint{5, 6, 7, 8}));
    EXPECT_EQ(control<QLineEdit>(window, "Text1(0)").text(), "9") << "he stood in the place of 8";
    EXPECT_EQ(control<QLineEdit>(window, "Text1(3)").text(), "12");

    type(window, "Text1(0)", "0\n1\n2\n3\n\n");
    EXPECT_EQ(window.said(), text::notInPointsRace.with(0));
    EXPECT_FALSE(sprints()[2]);
}

TEST_F(FormSprintsTest, BibsThatWaitBehindARefusedOneKeepTheEntersOfTheirSprints)
{
    const std::shared_ptr<common::Race> event = race(16);
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    const auto sprints = [&] { return llegeixEsprints(event->file(sprintFileOf(0))).esprints; };
    typeOn("5\n1\n2\n77\n4\n\n5\n6\n7\n\n9\n10\n11\n12\n\n"); // 8 is left out
    press(Qt::Key_Escape);
    typeOn("3\n\n\n\n\n");
    EXPECT_EQ(window.said(), text::placeWasEmpty.with(4) + u'\n' + text::typedForNextSprint.with("10, 11, 12"));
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

TEST_F(FormSprintsTest, APlaceThatWasEmptyIsPutRightWithoutAnotherEnterAndEscLeadsToItFromAnyBox)
{
    const std::shared_ptr<common::Race> event = race(12);
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    typeOn("3\n1\n2\n4\n\n5\n6\n7\n8\n\n");
    type(window, "Text1(2)", "3");
    press(Qt::Key_Escape);
    EXPECT_TRUE(control<QLineEdit>(window, "Text1(3)").hasFocus());
    typeOn("4");
    click(window, "Command2");
    click(window, "Command2");
    EXPECT_EQ(llegeixEsprints(event->file(sprintFileOf(0))).esprints,
        (std::vector<std::optional<Sprint>>{Sprint{1, 2, 3, 4}, Sprint{5, 6, 7, 8}, std::nullopt}));
}

TEST_F(FormSprintsTest, ASprintThatIsTypedWhereTheLapsAreCostsNobodyALap)
{
    const std::shared_ptr<common::Race> event = race(12);
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    const auto laps = [&] {
        QString laps;
        for (const racedata::Rider& rider : ridersOf(*event, "ORDER BY dorsal"))
            laps += QString::number(rider.voltesP);
        return laps;
    };
    const auto sprints = [&] { return llegeixEsprints(event->file(sprintFileOf(0))).esprints; };
    typeOn("3\n1\n2\n3\n4\n\n");
    for (const char* dorsal : {"9", "10"}) {
        QTest::mouseClick(find(window, "Text3"), Qt::LeftButton);
        typeOn(dorsal);
        click(window, "Command3(0)");
    }
    EXPECT_EQ(laps(), "000000001100");
    typeOn("5\n6\n77\n7\n8\n\n");
    const QString told = text::notInPointsRace.with(77) + u'\n' + text::onlyLookedUp.with("5, 6, 7, 8");
    EXPECT_EQ(window.said(), told);
    type(window, "Text1(0)", "5\n6\n");
    EXPECT_EQ(window.said(), told) << "he may not have seen it";
    press(Qt::Key_Escape);
    EXPECT_EQ(window.said(), "");

    QTest::mouseClick(find(window, "Text3"), Qt::LeftButton);
    typeOn("11");
    click(window, "Command3(0)");
    typeOn("7\n\n");
    EXPECT_EQ(window.said(), text::onlyLookedUp.with("7")) << "the rest of a sprint that has been begun";
    EXPECT_EQ(laps(), "000000001110");
    type(window, "Text1(2)", "7\n8\n\n");
    EXPECT_EQ(sprints()[1], (Sprint{5, 6, 7, 8}));
    EXPECT_EQ(window.said(), "") << "7 is in a sprint now";

    control<QScrollBar>(window, "VScroll1").setFocus();
    press(Qt::Key_Home);
    type(window, "Text1(3)", "9");
    QTest::mouseClick(find(window, "Text3"), Qt::LeftButton);
    EXPECT_EQ(sprints()[0], (Sprint{1, 2, 3, 9})) << "only its Enter was missing";
    typeOn("3\n4\n");
    click(window, "Command3(0)");
    EXPECT_EQ(window.said(), text::onlyLookedUp.with("3")) << "4 has his lap";
    click(window, "Command3(1)");
    press(Qt::Key_Escape);

    click(window, "Command6(1)");
    typeOn("78\n12\n");
    click(window, "Command5(0)");
    EXPECT_TRUE(window.said().contains("78"));
    typeOn("1\n2\n3\n5\n\n");
    EXPECT_EQ(sprints()[2], (Sprint{1, 2, 3, 5}));
    EXPECT_EQ(laps(), "000000001111");
}

TEST_F(FormSprintsTest, ARefusedSprintStaysNamedAndMarkedWhateverIsDoneBesideIt)
{
    const std::shared_ptr<common::Race> event = race(12);
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    const auto isMarked = [&] { return find(window, "Text1(1)")->property("wrong").toBool(); };
    typeOn("2\n1\n99\n3\n4\n\n");
    type(window, "Text3", "7\n");
    click(window, "Command3(0)");
    EXPECT_EQ(ridersOf(*event)[6].voltesP, 1);
    EXPECT_TRUE(window.said().contains(text::notInPointsRace.with(99)));
    EXPECT_TRUE(isMarked());

    press(Qt::Key_Escape); // the bib that was looked up
    press(Qt::Key_Escape);
    EXPECT_TRUE(control<QLineEdit>(window, "Text1(1)").hasFocus());
    typeOn("2\n\n\n\n");
    EXPECT_EQ(llegeixEsprints(event->file(sprintFileOf(0))).esprints[0], (Sprint{1, 2, 3, 4}));
    EXPECT_EQ(window.said(), "");
    EXPECT_FALSE(isMarked());
}

TEST_F(FormSprintsTest, EscTakesBackWhatIsSaidAndOnlyThenLeaves)
{
    const std::shared_ptr<common::Race> event = race(12);
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    typeOn("3\n5\n6\n7\n77\n8\n");
    type(window, "Text1(3)", "8\n\n");
    EXPECT_EQ(window.said(), text::countedOnce.with(1, "8"));
    press(Qt::Key_Escape);
    EXPECT_EQ(window.said(), "");
    typeOn("1\n2\n3\n4\n\n");
    EXPECT_EQ(window.said(), "");
    EXPECT_EQ(llegeixEsprints(event->file(sprintFileOf(0))).esprints[1], (Sprint{1, 2, 3, 4}));
    press(Qt::Key_Escape);
    EXPECT_FALSE(window.isVisible());
}

TEST_F(FormSprintsTest, ASprintIsCorrectedAlsoWhenOneOfItsRidersHasWithdrawnSince)
{
    const std::shared_ptr<common::Race> event = race(12);
    gravaEsprints(event->file(sprintFileOf(0)), {{Sprint{1, 2, 3, 4}, std::nullopt}, 1});
    PointsRace(event, racedata::EventRace{}).withdraw(3);
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    press(Qt::Key_Home);
    type(window, "Text1(3)", "5\n\n");
    EXPECT_EQ(llegeixEsprints(event->file(sprintFileOf(0))).esprints[0], (Sprint{1, 2, 3, 5}));
    type(window, "Text1(0)", "3\n");
    EXPECT_EQ(window.said(), text::placeOfWithdrawn.with(3));
}

TEST_F(FormSprintsTest, WhoeverComesBackBehindTheFinishIsToBeEnteredThereAgain)
{
    struct Reader : platform::Operator {
        platform::Answer answer(QWidget*, const platform::Question& question) override
        {
            shown = question.shown;
            return platform::Answer::yes;
        }
        QString shown;
    } official;
    const std::shared_ptr<common::Race> event = race(4);
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    typeOn("2\n");
    platform::seat(&official);
    for (const bool hasFinish : {false, true}) {
        event->store(common::Change::finishes, [&](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET arribada=dorsal*?", {int(hasFinish)});
        });
        PointsRace(event, racedata::EventRace{}).withdraw(3);
        click(window, "Command8");
        auto& withdrawn = control<QListWidget>(window, "List2");
        Q_EMIT withdrawn.activated(withdrawn.model()->index(0, 0));
        EXPECT_EQ(official.shown.contains(text::arrivesAnew), hasFinish);
    }
    platform::seat(nullptr);
}

TEST_F(FormSprintsTest, TabLeadsOnAsEnterDoes)
{
    const std::shared_ptr<common::Race> event = race(12);
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    typeOn("3\n1\t\t2\t3\t4\t\t5\t6\t7\t77\t\t9\t10\t11\t12\t");
    EXPECT_EQ(window.said(), text::notInPointsRace.with(77) + u'\n' + text::typedForNextSprint.with("9, 10, 11, 12"));
    press(Qt::Key_Escape);
    typeOn("8\t\t\t");
    EXPECT_EQ(llegeixEsprints(event->file(sprintFileOf(0))).esprints,
        (std::vector<std::optional<Sprint>>{Sprint{1, 2, 3, 4}, Sprint{5, 6, 7, 8}, Sprint{9, 10, 11, 12}}));
}

TEST_F(FormSprintsTest, ABibThatIsPutRightInThisSprintDoesNotWinTheNext)
{
    const std::shared_ptr<common::Race> event = race(12);
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    typeOn("4\n1\n1\n2\n3\n4\n1\n");
    type(window, "Text1(1)", "2\n");
    type(window, "Text1(2)", "3\n");
    type(window, "Text1(3)", "4\n\n");
    EXPECT_EQ(llegeixEsprints(event->file(sprintFileOf(0))).esprints[0], (Sprint{1, 2, 3, 4}));
    EXPECT_EQ(control<QLineEdit>(window, "Text1(0)").text(), "1") << "who was typed for the next sprint too";
    EXPECT_EQ(control<QLineEdit>(window, "Text1(1)").text(), "");

    type(window, "Text1(0)", "10\n77\n11\n12\n9\n10\n11\n12\n");
    type(window, "Text1(1)", "9\n\n\n\n");
    EXPECT_EQ(llegeixEsprints(event->file(sprintFileOf(0))).esprints[1], (Sprint{10, 9, 11, 12}));
    EXPECT_EQ(control<QLineEdit>(window, "Text1(0)").text(), "9") << "he has won the next sprint as well";

    type(window, "Text1(0)", "5\n6\n7\n77\n8\n");
    type(window, "Text1(3)", "8\n\n");
    EXPECT_EQ(llegeixEsprints(event->file(sprintFileOf(0))).esprints[2], (Sprint{5, 6, 7, 8}));
    EXPECT_EQ(control<QLineEdit>(window, "Text1(0)").text(), "") << "he was only typed again at once";
    EXPECT_EQ(window.said(), text::countedOnce.with(3, "8")) << "which is a guess";
    typeOn("8\n");
    EXPECT_EQ(window.said(), "");
}

TEST_F(FormSprintsTest, BibsOfAGroupStayUntilTheyHaveTheirLapAndARefusedOneStaysNamed)
{
    const std::shared_ptr<common::Race> event = race(8);
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    typeOn("2\n");
    click(window, "Command6(1)");
    typeOn("5\n77\n6\n");
    EXPECT_EQ(window.said(), text::notInPointsRace.with(77));
    typeOn("7");
    Clerk clerk;
    clerk.answers(text::leaveUnstored, platform::Answer::no);
    EXPECT_FALSE(window.close());
    click(window, "Command5(0)");
    for (const int rider : {4, 5, 6})
        EXPECT_EQ(ridersOf(*event)[size_t(rider)].voltesP, 1);
}

TEST_F(FormSprintsTest, TheFirstFigureOfTheNextSprintStoresThisOne)
{
    const std::shared_ptr<common::Race> event = race(12);
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    typeOn("2\n5\n6\n7\n8\n12\n");
    EXPECT_EQ(control<QLineEdit>(window, "Text1(0)").text(), "12");
    EXPECT_EQ(control<QComboBox>(window, "Combo2").itemText(0).simplified(), "1 .- 5- 6- 7- 8");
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
    const std::shared_ptr<common::Race> event = race(12);
    event->store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run(
            "INSERT INTO Pista (dorsal,DNI,retirat,puntsAdicionals) SELECT dorsal,DNI,'',dorsal=7 FROM master");
    });
    FormSprints window(event, TrackRace{"Pista", "Puntuació"}, {}, nullptr);
    show(window);
    platform::seat(&official);
    const auto sprints = [&] { return llegeixEsprints(event->file(sprintFileOf("Pista"))).esprints; };

    official.given = platform::Answer::cancel;
    official.keys = "0\n11\n";
    typeOn("3\n1\n2\n3\n4\n1");
    EXPECT_FALSE(sprints()[0]);
    EXPECT_EQ(window.said(), text::typedPointsStay + u'\n' + text::typedForNextSprint.with("10, 11"));

    official.given = platform::Answer::ok;
    official.keys = "12\n9\n1\n1";
    typeOn("\n");
    platform::seat(nullptr);
    typeOn("1\n\n");
    EXPECT_EQ(sprints(), (std::vector<std::optional<Sprint>>{Sprint{1, 2, 3, 4}, Sprint{10, 11, 12, 9}, std::nullopt}));
    EXPECT_EQ(control<QLineEdit>(window, "Text1(0)").text(), "1");
    EXPECT_EQ(control<QLineEdit>(window, "Text1(1)").text(), "11");

    typeOn("77\n");
    platform::seat(&official);
    official.keys.clear();
    click(window, "Command4");
    typeOn("2\n");
    platform::seat(nullptr);
    EXPECT_EQ(window.said(), QString(text::sprintIsStored)) << "the sprint of 77 has gone";
}

TEST_F(FormSprintsTest, AnotherNumberOfSprintsLeavesAllThatItHasRoomFor)
{
    const std::shared_ptr<common::Race> event = race(12);
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    const auto sprints = [&] { return llegeixEsprints(event->file(sprintFileOf(0))).esprints; };
    const auto& count = control<QLineEdit>(window, "Text2");
    typeOn("3\n1\n2\n3\n4\n\n5\n6\n7\n8\n\n9\n10\n");
    click(window, "Command4");
    typeOn("4\t");
    EXPECT_EQ(control<QLineEdit>(window, "Text1(1)").text(), "10");
    typeOn("11\n12\n\n");
    const std::vector<std::optional<Sprint>> all
        = {Sprint{1, 2, 3, 4}, Sprint{5, 6, 7, 8}, Sprint{9, 10, 11, 12}, std::nullopt};
    EXPECT_EQ(sprints(), all);

    click(window, "Command4");
    typeOn("2");
    press(Qt::Key_Escape);
    EXPECT_EQ(count.text(), "4");
    EXPECT_FALSE(count.isEnabled());
    Clerk clerk;
    clerk.answers(text::fewerSprints, platform::Answer::cancel);
    click(window, "Command4");
    typeOn("2\n");
    EXPECT_EQ(sprints(), all);
    EXPECT_EQ(count.text(), "4");

    click(window, "Command4");
    typeOn("3\n");
    EXPECT_EQ(sprints(), (std::vector<std::optional<Sprint>>{all[0], all[1], all[2]})) << "nothing is lost";
    clerk.answers(text::fewerSprints, platform::Answer::ok);
    click(window, "Command4");
    typeOn("2\n");
    EXPECT_EQ(sprints(), (std::vector<std::optional<Sprint>>{all[0], all[1]}));
    EXPECT_EQ(window.said(), QString(text::sprintIsStored));
    clerk.answers(text::fewerSprints, platform::Answer::ok);
    click(window, "Command4");
    typeOn("0\n");
    typeOn("2\n9\n10\n11\n12\n\n");
    EXPECT_EQ(sprints(), (std::vector<std::optional<Sprint>>{all[2], std::nullopt}));
}

TEST_F(FormSprintsTest, TheNumberOfSprintsIsTypedOnWhileAnotherComputerStoresOne)
{
    const std::shared_ptr<common::Race> event = race(12);
    PointsRace there(std::make_shared<common::Race>(installation(), event->folder()), racedata::EventRace{});
    there.setNumEsprints(5);
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    click(window, "Command4");
    typeOn("1");
    there.storeSprint(1, {1, 2, 3, 4});
    event->lookForForeignChanges();
    typeOn("2\n");
    EXPECT_EQ(llegeixEsprints(event->file(sprintFileOf(0))).numEsprints(), 12);
}

TEST_F(FormSprintsTest, TheArrowsLeadFromAnEmptySprintToThoseBefore)
{
    const std::shared_ptr<common::Race> event = race(12);
    gravaEsprints(event->file(sprintFileOf(0)), {{Sprint{1, 2, 3, 4}, Sprint{5, 6, 7, 8}, std::nullopt}, 2});
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    press(Qt::Key_End);
    EXPECT_TRUE(control<QLineEdit>(window, "Text1(0)").hasFocus());
    press(Qt::Key_Up);
    EXPECT_EQ(control<QLineEdit>(window, "Text1(0)").text(), "5");
    press(Qt::Key_Up);
    type(window, "Text1(3)", "9\n\n");
    EXPECT_EQ(llegeixEsprints(event->file(sprintFileOf(0))).esprints[0], (Sprint{1, 2, 3, 9}));
}

TEST_F(FormSprintsTest, ASprintWithoutItsFirstPlacesIsStoredOnlyWhenTheOfficialInsists)
{
    const std::shared_ptr<common::Race> event = race(12);
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    const auto sprints = [&] { return llegeixEsprints(event->file(sprintFileOf(0))).esprints; };
    typeOn("3\n");
    type(window, "Text1(3)", "4\n\n");
    EXPECT_EQ(window.said(), text::placeIsEmpty.with(1));
    EXPECT_FALSE(sprints()[0]);
    typeOn("\n");
    EXPECT_EQ(sprints()[0], (Sprint{0, 0, 0, 4}));

    type(window, "Text1(1)", "6\n7\n8\n\n9\n10\n11\n12\n\n"); // without a look
    EXPECT_EQ(window.said(), text::placeWasEmpty.with(1) + u'\n' + text::typedForNextSprint.with("9, 10, 11, 12"));
    EXPECT_FALSE(sprints()[1]);
    press(Qt::Key_Escape);
    typeOn("5\n\n\n\n\n\n");
    EXPECT_EQ(
        sprints(), (std::vector<std::optional<Sprint>>{Sprint{0, 0, 0, 4}, Sprint{5, 6, 7, 8}, Sprint{9, 10, 11, 12}}));
}

TEST_F(FormSprintsTest, ABibGoesOnAfterATouchOfTheClassification)
{
    const std::shared_ptr<common::Race> event = race(12);
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    typeOn("2\n1");
    const auto touch
        = [&] { QTest::mouseClick(control<platform::Grid>(window, "DataGrid1").viewport(), Qt::LeftButton); };
    touch();
    typeOn("2");
    touch();
    typeOn("\n");
    EXPECT_EQ(control<QLineEdit>(window, "Text1(0)").text(), "12");
    EXPECT_TRUE(control<QLineEdit>(window, "Text1(1)").hasFocus());
}

TEST_F(FormSprintsTest, ABibThatHasMovedUpIntoTheLastSprintIsNoLongerNamedAsLeftOver)
{
    const std::shared_ptr<common::Race> event = race(12);
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    typeOn("1\n5\n9\n5\n7\n1\n");
    EXPECT_TRUE(window.said().endsWith(text::typedForNoSprint.with(1)));
    type(window, "Text1(2)", "7\n1\n\n");
    EXPECT_EQ(llegeixEsprints(event->file(sprintFileOf(0))).esprints[0], (Sprint{5, 9, 7, 1}));
    EXPECT_EQ(window.said(), "");
}

TEST_F(FormSprintsTest, ItOpensOnAStoredSprintAndWhatIsTypedThereIsTheFirstFreeOne)
{
    const std::shared_ptr<common::Race> event = race(8);
    platform::writeLines(installation().folders().punts + "\\Sprints per punts.pts", {"1", "5"});
    gravaEsprints(event->file(sprintFileOf(0)), {{Sprint{1}, Sprint{2}, std::nullopt, std::nullopt}, 2});
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    EXPECT_EQ(window.said(), QString(text::sprintIsStored));

    typeOn("7\n\n");
    control<QScrollBar>(window, "VScroll1").setFocus();
    press(Qt::Key_Home);
    press(Qt::Key_End);
    typeOn("3\n\n");
    EXPECT_EQ(llegeixEsprints(event->file(sprintFileOf(0))).esprints,
        (std::vector<std::optional<Sprint>>{Sprint{1}, Sprint{2}, Sprint{7}, Sprint{3}}));
}

TEST_F(FormSprintsTest, ASprintThatIsTypedOverAStoredOneReplacesItOnlyWhenTheOfficialAgrees)
{
    const std::shared_ptr<common::Race> event = race(12);
    const auto sprints = [&] { return llegeixEsprints(event->file(sprintFileOf(0))).esprints; };
    gravaEsprints(event->file(sprintFileOf(0)), {{Sprint{1, 2, 4, 5}, std::nullopt}, 1});
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    Clerk clerk;
    clerk.answers(text::replaceSprint, platform::Answer::cancel);
    type(window, "Text1(0)", "5\n2\n7\n8\n\n");
    EXPECT_EQ(sprints()[0], (Sprint{1, 2, 4, 5}));
    EXPECT_FALSE(sprints()[1]);
    EXPECT_EQ(window.said(), text::sprintIsKept.with(1, 2));
    typeOn("\n");
    EXPECT_EQ(sprints()[1], (Sprint{5, 2, 7, 8}));

    for (const Sprint& corrected : {Sprint{1, 2, 4, 6}, Sprint{2, 1, 4, 6}, Sprint{2, 1, 4, 0}, Sprint{2, 3, 1, 4}}) {
        control<QScrollBar>(window, "VScroll1").setFocus();
        press(Qt::Key_Home);
        for (size_t place = 0; place < corrected.size(); ++place)
            control<QLineEdit>(window, platform::indexed("Text1", int(place)))
                .setText(corrected[place] == 0 ? QString() : QString::number(corrected[place]));
        click(window, "Command2");
        EXPECT_EQ(sprints()[0], corrected) << "unasked";
    }
    clerk.answers(text::replaceSprint, platform::Answer::cancel);
    control<QScrollBar>(window, "VScroll1").setFocus();
    press(Qt::Key_Home);
    type(window, "Text1(0)", "9\n10\n11\n12\n\n");
    EXPECT_EQ(sprints()[0], (Sprint{2, 3, 1, 4}));
    EXPECT_EQ(window.said(), text::typedForNoSprint.with("9, 10, 11, 12")) << "none is free";
}

TEST_F(FormSprintsTest, BibsBehindTheLastSprintGoOverNoneAndStayNamed)
{
    const std::shared_ptr<common::Race> event = race(12);
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    typeOn("2\n5\n6\n7\n8\n\n1\n2\n3\n4");
    click(window, "Command2");
    typeOn("9\n10\n");
    EXPECT_EQ(window.said(), text::typedForNoSprint.with("9, 10"));

    Clerk clerk;
    clerk.answers(text::leaveBibsOfNoSprint, platform::Answer::cancel);
    control<QScrollBar>(window, "VScroll1").setFocus();
    press(Qt::Key_Up);
    EXPECT_EQ(window.said(), text::typedForNoSprint.with("9, 10"));
    clerk.answers(text::leaveBibsOfNoSprint, platform::Answer::ok);
    control<QScrollBar>(window, "VScroll1").setFocus();
    press(Qt::Key_Up);

    clerk.answers(text::replaceSprint, platform::Answer::ok);
    type(window, "Text1(0)", "8\n7\n6\n5\n\n11\n12\n");
    EXPECT_EQ(window.said(), text::typedForNoSprint.with("11, 12")) << "all are stored, the next one too";
    EXPECT_EQ(llegeixEsprints(event->file(sprintFileOf(0))).esprints,
        (std::vector<std::optional<Sprint>>{Sprint{8, 7, 6, 5}, Sprint{1, 2, 3, 4}}));
    clerk.answers(text::leaveBibsOfNoSprint, platform::Answer::cancel);
    EXPECT_FALSE(window.close());
}

TEST_F(FormSprintsTest, TheFirstBibBehindAnEarlierSprintThatIsPutRightIsNamedWhole)
{
    const std::shared_ptr<common::Race> event = race(12);
    gravaEsprints(event->file(sprintFileOf(0)), {{Sprint{1, 2, 3, 4}, Sprint{5, 6, 7, 8}}, 2});
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    type(window, "Text1(3)", "9\n11\n12\n");
    EXPECT_EQ(window.said(), text::typedForNoSprint.with("11, 12"));
    EXPECT_EQ(llegeixEsprints(event->file(sprintFileOf(0))).esprints,
        (std::vector<std::optional<Sprint>>{Sprint{1, 2, 3, 9}, Sprint{5, 6, 7, 8}}));
}

TEST_F(FormSprintsTest, ATouchOfTheWheelDoesNotLetBibsGoOverAStoredSprint)
{
    const std::shared_ptr<common::Race> event = race(20);
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    typeOn("3\n1\n2\n3\n4\n\n");
    auto& sprints = control<QScrollBar>(window, "VScroll1");
    const QPoint middle = sprints.rect().center();
    QWheelEvent wheel(
        middle, sprints.mapToGlobal(middle), {}, {0, 120}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(&sprints, &wheel);
    typeOn("5\n6\n7\n8\n\n");
    EXPECT_EQ(llegeixEsprints(event->file(sprintFileOf(0))).esprints,
        (std::vector<std::optional<Sprint>>{Sprint{1, 2, 3, 4}, Sprint{5, 6, 7, 8}, std::nullopt}));
}

TEST_F(FormSprintsTest, WhoeverHasCorrectedAnEarlierSprintTypesOnInTheFirstFreeOne)
{
    const std::shared_ptr<common::Race> event = race(12);
    gravaEsprints(event->file(sprintFileOf(0)),
        {{Sprint{1, 2, 3, 4}, Sprint{5, 6, 7, 8}, std::nullopt, std::nullopt, std::nullopt}, 2});
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    const auto sprints = [&] { return llegeixEsprints(event->file(sprintFileOf(0))).esprints; };
    type(window, "Text1(3)", "9");
    press(Qt::Key_Tab);
    typeOn("\n10\n11\n12\n1\n\n");
    EXPECT_EQ(sprints()[0], (Sprint{1, 2, 3, 9}));
    EXPECT_EQ(sprints()[2], (Sprint{10, 11, 12, 1}));

    control<QScrollBar>(window, "VScroll1").setFocus();
    press(Qt::Key_Home);
    type(window, "Text1(3)", "77\n5\n6\n");
    EXPECT_EQ(window.said(), text::notInPointsRace.with(77) + u'\n' + text::typedForNextSprint.with("5, 6"));
    press(Qt::Key_Escape);
    typeOn("4\n\n7\n8\n\n");
    EXPECT_EQ(sprints()[0], (Sprint{1, 2, 3, 4}));
    EXPECT_EQ(sprints()[1], (Sprint{5, 6, 7, 8}));
    EXPECT_EQ(sprints()[3], (Sprint{5, 6, 7, 8}));
}

TEST_F(FormSprintsTest, ASprintWithoutAnybodyIsStoredOnlyByAPressOfItsOwn)
{
    const std::shared_ptr<common::Race> event = race(12);
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    const auto sprints = [&] { return llegeixEsprints(event->file(sprintFileOf(0))).esprints; };
    typeOn("3\n1\n2\n3\n4\n");
    auto& store = control<QPushButton>(window, "Command2");
    QTest::mouseClick(&store, Qt::LeftButton);
    QTest::mouseDClick(&store, Qt::LeftButton);
    QTest::mouseRelease(&store, Qt::LeftButton);
    EXPECT_EQ(sprints()[0], (Sprint{1, 2, 3, 4}));
    EXPECT_EQ(window.said(), "") << "a double click is one press";
    click(window, "Command2");
    EXPECT_EQ(window.said(), text::placeIsEmpty.with(1));
    EXPECT_FALSE(sprints()[1]);
    click(window, "Command2");
    EXPECT_EQ(sprints()[1], Sprint{});
    typeOn("5\n6\n7\n8\n\n");
    EXPECT_EQ(sprints()[2], (Sprint{5, 6, 7, 8}));
}

TEST_F(FormSprintsTest, ASprintIsLeftUnstoredOnlyWhenTheOfficialAgrees)
{
    const std::shared_ptr<common::Race> event = race(8);
    gravaEsprints(event->file(sprintFileOf(0)), {{Sprint{1}, std::nullopt}, 1});
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    press(Qt::Key_End);
    typeOn("5\n6\n");

    Clerk clerk;
    clerk.answers(text::leaveSprintUnstored, platform::Answer::cancel);
    auto& sprints = control<QScrollBar>(window, "VScroll1");
    constexpr int longerThanAClick = 700;
    QTest::mousePress(&sprints, Qt::LeftButton, {}, QPoint(sprints.width() / 2, 3)); // the question takes the release
    QTest::qWait(longerThanAClick);
    typeOn("7\n8\n");
    EXPECT_EQ(control<QLineEdit>(window, "Text1(0)").text(), "5");
    EXPECT_EQ(control<QLineEdit>(window, "Text1(3)").text(), "8");

    clerk.answers(text::leaveSprintUnstored, platform::Answer::ok);
    sprints.setFocus();
    press(Qt::Key_Home);
    EXPECT_EQ(control<QLineEdit>(window, "Text1(0)").text(), "1");
}

TEST_F(FormSprintsTest, ASprintThatIsChosenInTheListIsTheOneThatIsPutRight)
{
    const std::shared_ptr<common::Race> event = race(12);
    gravaEsprints(event->file(sprintFileOf(0)), {{Sprint{1, 2, 3, 4}, Sprint{5, 6, 7, 8}, std::nullopt}, 2});
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    press(Qt::Key_End);
    typeOn("9\n");
    const QString first = control<QComboBox>(window, "Combo2").itemText(0);

    Clerk clerk;
    for (const auto& [answer, shown] : {std::pair{platform::Answer::cancel, "9"}, {platform::Answer::ok, "1"}}) {
        clerk.answers(text::leaveSprintUnstored, answer);
        choose(window, "Combo2", first);
        EXPECT_EQ(control<QLineEdit>(window, "Text1(0)").text(), shown);
    }
    type(window, "Text1(2)", "10\n\n\n");
    EXPECT_EQ(llegeixEsprints(event->file(sprintFileOf(0))).esprints,
        (std::vector<std::optional<Sprint>>{Sprint{1, 2, 10, 4}, Sprint{5, 6, 7, 8}, std::nullopt}));
}

TEST_F(FormSprintsTest, ALongMessageLeavesTheWindowItsSize)
{
    static_cast<platform::Application*>(qApp)->dress("white");
    const std::shared_ptr<common::Race> event = race(12);
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    const QWidget* contents = window.centralWidget();
    const int height = contents->height();
    typeOn("2\n5\n77\n88\n5\n\n9\n10\n11\n12\n1\n2\n3\n4\n6\n7\n8\n99\n98\n97\n96\n95\n");
    EXPECT_LE(contents->layout()->totalMinimumHeightForWidth(contents->width()), height) << window.said().toStdString();
    qApp->setStyleSheet({});
}

TEST_F(FormSprintsTest, ASprintOfAnotherComputerIsNeverReplacedByOneThatWasTypedMeanwhile)
{
    const std::shared_ptr<common::Race> event = race(12);
    const auto sameRace = std::make_shared<common::Race>(installation(), event->folder());
    PointsRace there(sameRace, racedata::EventRace{});
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    const auto& first = control<QLineEdit>(window, "Text1(0)");
    const auto sprints = [&] { return llegeixEsprints(event->file(sprintFileOf(0))).esprints; };

    there.setNumEsprints(5);
    event->lookForForeignChanges();
    EXPECT_TRUE(first.hasFocus());
    there.storeSprint(1, {1, 2, 3, 4});
    event->lookForForeignChanges();
    typeOn("5\n");
    EXPECT_EQ(window.said(), text::sprintStoredElsewhere.with(1, "1º 1, 2º 2, 3º 3, 4º 4"))
        << "it may be the one that is typed here";
    typeOn("6\n7\n8\n\n");
    EXPECT_EQ(sprints()[0], (Sprint{1, 2, 3, 4}));
    EXPECT_EQ(sprints()[1], (Sprint{5, 6, 7, 8})) << "the empty boxes have gone on to the next sprint";

    typeOn("9\n10\n");
    there.readAgain();
    there.storeSprint(3, {11, 12, 1, 2});
    typeOn("3\n4\n\n");
    EXPECT_EQ(window.said(), QString(text::sprintsChangedElsewhere)) << "before this window has heard of it";
    event->lookForForeignChanges();
    typeOn("\n5\n");
    EXPECT_TRUE(window.said().startsWith(text::sprintStoredElsewhere.with(3, "1º 11, 2º 12, 3º 1, 4º 2")));
    EXPECT_EQ(sprints()[2], (Sprint{11, 12, 1, 2}));
    control<QScrollBar>(window, "VScroll1").setFocus();
    press(Qt::Key_Down);
    EXPECT_EQ(window.said(), text::typedForNextSprint.with(5));
    typeOn("\n");
    EXPECT_EQ(sprints()[3], (Sprint{9, 10, 3, 4}));

    control<QLineEdit>(window, "Text1(0)").clear(); // the bib that waited
    there.readAgain();
    there.storeSprint(5, {5, 6, 7, 8});
    event->lookForForeignChanges();
    typeOn("1\n2\n3\n4\n\n");
    EXPECT_EQ(sprints()[4], (Sprint{5, 6, 7, 8}));
}

TEST_F(FormSprintsTest, ASprintThatTwoComputersTypeIsStoredOnce)
{
    const std::shared_ptr<common::Race> event = race(16);
    PointsRace there(std::make_shared<common::Race>(installation(), event->folder()), racedata::EventRace{});
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    const auto sprints = [&] { return llegeixEsprints(event->file(sprintFileOf(0))).esprints; };
    const auto storesThere = [&](int number, const Sprint& sprint) {
        there.readAgain();
        there.storeSprint(number, sprint);
        event->lookForForeignChanges();
    };
    typeOn("7\n");
    storesThere(1, {1, 2, 3, 4});
    EXPECT_EQ(window.said(), text::sprintStoredElsewhere.with(1, "1º 1, 2º 2, 3º 3, 4º 4"));
    storesThere(2, {5, 6, 7, 8});
    typeOn("1\n2\n3\n4\n\n5\n6\n7\n8\n\n");
    EXPECT_EQ(window.said(), text::sprintStoredElsewhere.with(2, "1º 5, 2º 6, 3º 7, 4º 8"));
    typeOn("5\n6\n7\n8\n\n");
    EXPECT_EQ(sprints()[2], (Sprint{5, 6, 7, 8})) << "they have won the next one, too";

    storesThere(4, {9, 10, 12, 11});
    typeOn("9\n10\n11\n12\n\n13\n14\n15\n16\n\n");
    EXPECT_TRUE(window.said().startsWith(text::sprintStoredElsewhere.with(4, "1º 9, 2º 10, 3º 12, 4º 11")));
    EXPECT_FALSE(sprints()[4]);
    for (const char* place : {"Text1(0)", "Text1(1)", "Text1(2)", "Text1(3)"})
        control<QLineEdit>(window, place).clear();
    click(window, "Command2");
    EXPECT_EQ(sprints()[3], (Sprint{9, 10, 12, 11}));
    EXPECT_EQ(sprints()[4], (Sprint{13, 14, 15, 16}));

    storesThere(6, {1, 2, 3, 4});
    typeOn("5\n2\n3\n1\n\n");
    EXPECT_EQ(sprints()[6], (Sprint{5, 2, 3, 1})) << "the officials take turns";
}

TEST_F(FormSprintsTest, ASprintWithOneScoringPlaceThatTwoComputersTypeIsStoredOnce)
{
    platform::writeLines(installation().folders().punts + "\\Sprints per punts.pts", {"1", "5"});
    const std::shared_ptr<common::Race> event = race(8);
    PointsRace there(std::make_shared<common::Race>(installation(), event->folder()), racedata::EventRace{});
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    typeOn("5\n");
    there.readAgain();
    there.storeSprint(1, {7});
    event->lookForForeignChanges();
    const auto second = [&] { return llegeixEsprints(event->file(sprintFileOf(0))).esprints[1]; };
    typeOn("7\n\n");
    EXPECT_FALSE(second());
    EXPECT_EQ(window.said(), text::sprintStoredElsewhere.with(1, "1º 7"));
    typeOn("7\n\n");
    EXPECT_EQ(second(), Sprint{7}) << "he has won the next one, too";
}

TEST_F(FormSprintsTest, BibsStayWhileAnotherComputerChangesTheNumberOfSprints)
{
    for (const auto& [before, between, after] :
        {std::tuple{"5\n6\n", "7\n", "8\n\n"}, {"", "5\n6\n7\n", "8\n\n"}, {"5\n6\n7\n8\n", "\n", "\n"}}) {
        SCOPED_TRACE(before);
        const std::shared_ptr<common::Race> event = race(12);
        PointsRace there(std::make_shared<common::Race>(installation(), event->folder()), racedata::EventRace{});
        there.setNumEsprints(0);
        FormSprints window(event, racedata::EventRace{}, {}, nullptr);
        show(window);
        const auto setThere = [&](int count) {
            there.readAgain();
            there.setNumEsprints(count);
            event->lookForForeignChanges();
            EXPECT_EQ(window.said(), QString(text::sprintsChangedElsewhere)) << "this is the first sprint now";
        };
        typeOn("5\n1\n2\n3\n4\n\n");
        typeOn(before);
        setThere(0);
        typeOn(between);
        setThere(6);
        typeOn(after);
        EXPECT_EQ(llegeixEsprints(event->file(sprintFileOf(0))).esprints,
            (std::vector<std::optional<Sprint>>{Sprint{5, 6, 7, 8}, {}, {}, {}, {}, {}}));
    }
}

TEST_F(FormSprintsTest, WhoeverTakesOverTypesTheNextSprintThoughTheSameRidersWinIt)
{
    const std::shared_ptr<common::Race> event = race(8);
    PointsRace there(std::make_shared<common::Race>(installation(), event->folder()), racedata::EventRace{});
    SetClock clock;
    FormSprints window(event, racedata::EventRace{}, {}, nullptr, clock);
    show(window);
    typeOn("9\n");
    for (const Sprint& sprint : {Sprint{1, 2, 3, 4}, Sprint{2, 1, 4, 3}, Sprint{3, 1, 2, 4}}) {
        clock.pass(std::chrono::minutes(3));
        there.readAgain();
        there.storeSprint(there.sprints().esprintsEntrats + 1, sprint);
        event->lookForForeignChanges();
    }
    clock.pass(std::chrono::minutes(3));
    typeOn("2\n1\n4\n3\n\n");
    EXPECT_EQ(llegeixEsprints(event->file(sprintFileOf(0))).esprints[3], (Sprint{2, 1, 4, 3}));
}

TEST_F(FormSprintsTest, ACorrectionOfASprintThatAnotherComputerHasCorrectedBelongsToNoOther)
{
    const std::shared_ptr<common::Race> event = race(12);
    gravaEsprints(event->file(sprintFileOf(0)), {{Sprint{1, 2, 3, 4}, std::nullopt, std::nullopt}, 1});
    PointsRace there(std::make_shared<common::Race>(installation(), event->folder()), racedata::EventRace{});
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    type(window, "Text1(3)", "6\n");
    there.storeSprint(1, {1, 2, 3, 5});
    event->lookForForeignChanges();
    typeOn("\n7\n");
    const QString corrected = text::sprintCorrectedElsewhere.with(1, "1º 1, 2º 2, 3º 3, 4º 5");
    EXPECT_EQ(window.said(), corrected + u'\n' + text::typedForNextSprint.with(7));
    control<QScrollBar>(window, "VScroll1").setFocus();
    press(Qt::Key_Down);
    EXPECT_EQ(window.said(), corrected) << "the correction is lost";
    typeOn("8\n9\n10\n\n");
    EXPECT_EQ(llegeixEsprints(event->file(sprintFileOf(0))).esprints,
        (std::vector<std::optional<Sprint>>{Sprint{1, 2, 3, 5}, Sprint{7, 8, 9, 10}, std::nullopt}));
}

TEST_F(FormSprintsTest, ABibThatHasMovedUpGoesOnlyOnceToTheSprintBehindOneOfAnotherComputer)
{
    const std::shared_ptr<common::Race> event = race(12);
    PointsRace there(std::make_shared<common::Race>(installation(), event->folder()), racedata::EventRace{});
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    typeOn("4\n5\n9\n5\n7\n1\n");
    there.readAgain();
    there.storeSprint(1, {2, 3, 4, 6});
    event->lookForForeignChanges();
    type(window, "Text1(2)", "7\n1\n");
    control<QScrollBar>(window, "VScroll1").setFocus();
    press(Qt::Key_Down);
    typeOn("\n");
    EXPECT_EQ(llegeixEsprints(event->file(sprintFileOf(0))).esprints[1], (Sprint{5, 9, 7, 1}));
    EXPECT_EQ(control<QLineEdit>(window, "Text1(0)").text(), "") << "nobody was typed for the third sprint";
}

TEST_F(FormSprintsTest, EachSprintIsReadOnTheScreen)
{
    const std::shared_ptr<common::Race> event = race(3);
    event->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::sprintsPerPunts);
    });
    platform::writeLines(installation().folders().punts + "\\Sprints per punts.pts", {"3", "5", "3", "1"});
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    typeOn("2\n2\n1\n3\n\n");
    click(window, "Command9");
    waitForScreen(
        "FormBTTPantallaChallenge", {"1 2 Roca, Marc SUB23 5", "2 1 Vidal, Oriol ELITE 3", "3 3 Güell, Pau SUB21 1"});
    type(window, "Text1(0)", "3\n2\n1\n\n");
    waitForScreen(
        "FormBTTPantallaChallenge", {"1 2 Roca, Marc SUB23 8", "2 3 Güell, Pau SUB21 6", "3 1 Vidal, Oriol ELITE 4"});
    type(window, "Text3", "2\n");
    click(window, "Command3(0)"); // a lap lost
    waitForScreen(
        "FormBTTPantallaChallenge", {"1 3 Güell, Pau SUB21 6", "2 1 Vidal, Oriol ELITE 4", "3 2 Roca, Marc SUB23 1 8"});
}

TEST_F(FormSprintsTest, OnTheScreenTheSecondsThatWereWonComeOffTheTimesAsOnPaper)
{
    const std::shared_ptr<common::Race> event = race(4);
    event->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::sprintsPerTemps);
    });
    setup::RaceRules::settle(*event);
    platform::writeLines(installation().folders().punts + "\\Sprints per punts.pts", {"3", "5", "3", "1"});
    FormSprints window(event, racedata::EventRace{}, {}, nullptr);
    show(window);
    typeOn("2\n2\n1\n3\n\n");
    click(window, "Command9");
    event->store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET retirat='',arribada=dorsal,temps='01:00:0'||dorsal WHERE dorsal<4");
    });
    waitForScreen("FormBTTPantallaChallenge",
        {"1 2 Roca, Marc SUB23 00:59:57", "2 1 Vidal, Oriol ELITE 00:59:58 +1", "3 3 Güell, Pau SUB21 01:00:02 +5"});
    type(window, "Text1(0)", "3\n2\n1\n\n");
    waitForScreen("FormBTTPantallaChallenge",
        {"1 2 Roca, Marc SUB23 00:59:54", "2 3 Güell, Pau SUB21 00:59:57 +3", "3 1 Vidal, Oriol ELITE 00:59:57 +3"});
    QStringList paper;
    const auto classified = results::ferClassificacioCursa(*event);
    for (const racedata::Rider& rider : classified.front().riders)
        paper.append(QString("%1 %2").arg(rider.dorsal).arg(rider.tempsTotal));
    EXPECT_EQ(paper, QStringList({"2 00:59:54", "3 00:59:57", "1 00:59:57"}));
}

TEST_F(FormSprintsTest, TheScreenShowsTheRaceOfASchoolsEventWhoseSprintsTheyAre)
{
    const std::shared_ptr<common::Race> event = race(9);
    event->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::escoles);
        splitInTwo(record, "'ELITE')", "'SUB23')");
        record.grup(2).titol = installation().word(common::RaceType::sprintsPerPunts);
        record.particioProves = 2;
    });
    event->store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET retirat='',arribada=dorsal,temps='00:10:00' WHERE categoria='ELITE'");
    });
    platform::writeLines(installation().folders().punts + "\\Sprints per punts.pts", {"3", "5", "3", "1"});
    FormSprints window(event, racedata::EventRace::of(*event, 2), {}, nullptr);
    show(window);
    typeOn("2\n5\n2\n8\n\n");
    click(window, "Command9");
    waitForScreen(
        "FormBTTPantallaChallenge", {"1 5 Serra, Àlex SUB23 5", "2 2 Roca, Marc SUB23 3", "3 8 Font, Nil SUB23 1"});
}

}
}
