#include "platform/texts.h"
#include "riders/texts.h"
#include "road/notices/bib_check.h"
#include "road/texts.h"
#include "road/ui/finish_window.h"
#include "screens/texts.h"
#include "support/desk/clerk.h"
#include "support/desk/desktop.h"
#include "support/desk/public_screen.h"
#include "support/killed.h"
#include "support/other_computer.h"

namespace road {

class FormEntradaTest : public FinishWindow { };

TEST_F(FormEntradaTest, ABunchArrives)
{
    open(20);
    EXPECT_EQ(focus(), "Text1(0)");
    keys("4\n032726\n");
    keys("11\n\n"); // the same time
    keys("7\n032728\n");
    EXPECT_EQ(stored(), "4 27:26, 11 27:26, 7 27:28");
    EXPECT_EQ(grid("DataGrid1").currentRow(), 2);
    EXPECT_EQ(grid("List1").model()->rowCount(), 17);

    // A wrong bib is said in the window's line, and the next one can be keyed at once.
    keys("77\n");
    EXPECT_TRUE(window_->said().contains("77"));
    keys("2\n032730\n");
    EXPECT_EQ(stored(), "4 27:26, 11 27:26, 7 27:28, 2 27:30");
    menu("Check1");
    EXPECT_TRUE(window_->said().contains("77")) << "until it has been seen";
    keys("78\n79\n80\n81\n");
    for (const char* bib : {"77", "78", "79", "80", "81"})
        EXPECT_TRUE(window_->said().contains(bib)) << bib;
    test::press(Qt::Key_Escape);
    EXPECT_TRUE(window_->said().isEmpty());

    race_->store(common::Change::finishes, [](platform::Transaction& ofAnotherComputer) {
        ofAnotherComputer.run("UPDATE master SET retirat='',arribada=5,temps='03:27:40' WHERE dorsal=9");
    });
    EXPECT_EQ(test::control<QLabel>(*window_, "count").text(), text::countOf.with(5, 20));
}

TEST_F(FormEntradaTest, MessagesStandBelowTheBoxes)
{
    open(5);
    keys("999\n");
    const auto leftOf
        = [&](const char* name) { return test::control<QWidget>(*window_, name).mapTo(window_.get(), QPoint()).x(); };
    EXPECT_EQ(leftOf("message"), leftOf("Text1(0)"));
}

TEST_F(FormEntradaTest, EscWipesAwayAMistypedTimeAndTheRightOneFollows)
{
    open(20);
    keys("11\n021011\n7\n0210");
    test::press(Qt::Key_Escape);
    keys("021013\n12\n\n");
    EXPECT_EQ(stored(), "11 10:11, 7 10:13, 12 10:13");
    EXPECT_EQ(window_->said(), "");
}

TEST_F(FormEntradaTest, KeyedWithoutLookingUpNobodyGetsAnotherRidersTime)
{
    const struct {
        const char* what;
        const char* typed;
        const char* stored;
        const char* said;
        bool isAsked = false;
    } cases[] = {
        {"unknown bib", "99\n000012\n6\n034115\n", "4 41:00, 6 41:15", "99"},
        {"no such time", "5\n034170\n6\n034115\n", "4 41:00, 6 41:15", "03:41:70"},
        {"a figure too many", "5\n0341155\n6\n034115\n", "4 41:00, 6 41:15", "El dorsal 5 NO s'ha entrat (03:41:155"},
        {"a time begun anew", "5\n034170034115\n6\n\n", "4 41:00, 5 41:15, 6 41:15", ""},
        {"a forgotten time", "5\n6\n034115\n", "4 41:00, 6 41:15", "El dorsal 5 NO"},
        {"an earlier one, which is said to be wrong", "5\n034000\n", "4 41:00", "03:40:00", true},
        {"the right one behind it", "5\n034000\n034115\n6\n\n", "4 41:00, 5 41:15, 6 41:15", "", true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        test::Desktop desktop;
        test::Clerk clerk;
        open(20);
        keys("4\n");
        EXPECT_EQ(test::control<QLabel>(*window_, "rider").text(), "Muñoz, Iván");
        keys("034100\n");
        EXPECT_TRUE(desktop.played.isEmpty());
        if (c.isAsked)
            clerk.answers(text::aquestTempsEsInferiorAAnterior, Answer::cancel);
        keys(c.typed);
        EXPECT_EQ(stored(), c.stored);
        EXPECT_TRUE(window_->said().contains(c.said)) << window_->said().toStdString();
        EXPECT_EQ(desktop.played.isEmpty(), !c.isAsked && QString(c.said).isEmpty());
    }
}

TEST_F(FormEntradaTest, TheHeadingOfAnEventNamesTheKilometresOfEachRace)
{
    openEvent(4);
    race_->changeRecord([](common::RegistreCursa& record) {
        record.grup(1).km = 54;
        record.grup(2).km = 72.5;
    });
    const std::pair<const char*, QString> buttons[]
        = {{"Command5(0)", "54 / 72,5 Kms"}, {"Command5(2)", "72,5 Kms"}, {"Command5(1)", "54 Kms"}};
    for (const auto& [button, kilometres] : buttons) {
        test::click(*window_, button);
        EXPECT_TRUE(test::control<QLabel>(*window_, "bandDetail").text().endsWith(kilometres)) << button;
    }
}

TEST_F(FormEntradaTest, WhoeverComesInWithARiderWhoseTimeWasRefusedHasItOrIsToBeLookedAt)
{
    const struct {
        const char* what;
        const char* typed; ///< two riders more follow with Enter alone
        const char* stored;
        const char* refused;
        bool isLookedAt = false;
    } cases[] = {
        {"Enter left out behind the bib", "61034115\n", "4 41:00, 61 41:15, 8 41:15, 9 41:15", ""},
        {"the same, and nobody has that bib", "199034115\n", "4 41:00, 8 41:15, 9 41:15", "199034115", true},
        {"Enter left out behind the time", "61\n03411555\n\n", "4 41:00, 55 41:15, 8 41:15, 9 41:15", " 61 ", true},
        {"the same before a bib of three figures", "61\n034115101\n\n", "4 41:00, 101 41:15, 8 41:15, 9 41:15", " 61 ",
            true},
        {"and that one has a time of his own", "61\n034115101\n034120\n", "4 41:00, 101 41:20, 8 41:20, 9 41:20",
            " 61 ", true},
        {"a nought struck twice", "61\n0034115\n", "4 41:00, 8 41:15, 9 41:15", " 61 ", true},
        {"no time", "61\n034170\n", "4 41:00, 8 41:00, 9 41:00", " 61 ", true},
        {"no time, and nobody has that bib", "999\n034170\n", "4 41:00, 8 41:00, 9 41:00", "999", true},
        {"Enter twice behind the bib", "61\n\n034115\n", "4 41:00, 61 41:00, 8 41:15, 9 41:15", " 61,"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        open(104);
        keys("4\n034100\n");
        keys(c.typed);
        keys("8\n\n9\n\n");
        EXPECT_EQ(stored(), c.stored);
        EXPECT_TRUE(window_->said().contains(c.refused)) << window_->said().toStdString();
        EXPECT_EQ(window_->said().contains(text::lookAtThoseWithHim), c.isLookedAt) << window_->said().toStdString();
    }
}

TEST_F(FormEntradaTest, WhereHundredthsAreAskedWhoKeysNoneLosesNobodyUnheard)
{
    const struct {
        const char* what;
        const char* typed;
        const char* stored;
        const char* said;
    } cases[] = {
        {"bib, time, bib, time", "102\n000130\n101\n000135\n104\n000140\n", "102 01:30 0, 101 01:35 0, 104 01:40 0",
            ""},
        {"a bib that can be hundredths", "2\n000130\n3\n000135\n", "2 01:30 30", "«000135» no és un dorsal. Si el 3"},
        {"one figure too many, and seen", "2\n000130\n455\n45\n", "2 01:30 450", ""},
        {"and not seen", "2\n000130\n455\n104\n000140\n\n", "104 01:40 0", "El dorsal 2 NO s'ha entrat (00:01:30 455)"},
        {"a time, whatever its value", "2\n000130\n000050\n", "2 01:30 0", "«000050»"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        open(104, Type::gynkama);
        keys(c.typed);
        EXPECT_TRUE(window_->said().contains(c.said)) << window_->said().toStdString();
        EXPECT_EQ(window_->said().isEmpty(), QString(c.said).isEmpty()) << window_->said().toStdString();
        window_->close();
        QStringList stored;
        race_->database().each("SELECT dorsal,temps,centesimes FROM master WHERE retirat='' ORDER BY arribada", {},
            [&](const platform::Row& row) {
                stored << row.text(0) + u' ' + row.text(1).right(5) + u' ' + row.text(2);
            });
        EXPECT_EQ(stored.join(", "), c.stored);
    }
}

TEST_F(FormEntradaTest, ABibGoesOnWhateverWasTouchedBetweenItsFigures)
{
    open(20);
    keys("2\n030010\n");
    auto& box = test::control<QLineEdit>(*window_, "Text1(0)");
    const struct {
        const char* what;
        std::function<void()> touched;
        const char* next;
    } cases[] = {
        {"a row of the list", [&] { clickArrival(0); }, "4"},
        {"a choice beside the box", [&] { test::find(*window_, "Option3(0)")->setFocus(); }, "5"},
        {"the empty part of the box",
            [&] {
                QTest::mouseClick(&box, Qt::LeftButton, {}, {4, 10});
            },
            "6"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        keys("1");
        c.touched();
        keys(c.next);
        EXPECT_EQ(box.text(), QString("1") + c.next);
        keys(QString("\n03001%1\n").arg(c.next));
    }
    EXPECT_EQ(stored(), "2 00:10, 14 00:14, 15 00:15, 16 00:16");
}

TEST_F(FormEntradaTest, ADoubleClickOnTheListEntersOneRider)
{
    for (const bool withTimes : {true, false}) {
        SCOPED_TRACE(withTimes);
        open(20);
        keys("4\n032726\n");
        if (!withTimes)
            test::click(*window_, "Option3(1)");
        clickRowTwice(grid("List1"), 0);
        EXPECT_EQ(stored(), "4 27:26, 1 27:26");
    }
}

TEST_F(FormEntradaTest, EscWipesABibThatLacksItsEnterAndNothingElse)
{
    open(9);
    keys("77\n7");
    test::press(Qt::Key_Escape);
    EXPECT_EQ(typed("Text1(0)"), "");
    EXPECT_TRUE(window_->said().contains(aboutBib(77, text::noEstaInscrit)));
    EXPECT_FALSE(window_->said().contains(text::finishNotEntered.with(7))) << window_->said().toStdString();
    test::press(Qt::Key_Escape);
    EXPECT_EQ(window_->said(), "");
}

TEST_F(FormEntradaTest, EscIsSaidToClearRefusalsOnlyWhereItDoes)
{
    open(3);
    keys("1\n010500\n77\n");
    EXPECT_TRUE(window_->said().contains(text::escapeClearsRefusals)) << window_->said().toStdString();
    test::click(*window_, "Toolbar1(7)");
    EXPECT_TRUE(window_->said().contains("77"));
    EXPECT_FALSE(window_->said().contains(text::escapeClearsRefusals));
}

TEST_F(FormEntradaTest, TheListOfADownhillShowsTheRunThatCounts)
{
    open(2, [&](common::RegistreCursa& record) {
        record.modalitat = installation().word(Type::contrarrellotgeIndividual);
        record.categoriaCursa = installation().word(common::RaceCategory::descens);
    });
    sql("UPDATE master SET retirat='',arribada=dorsal,temps='00:02:52',centesimes=541,temps2='00:02:49',"
        "centesimes2=576,tempsTotal='00:02:49',centesimesTotals=576");
    const auto* list = window_->findChild<platform::Grid*>("DataGrid1");
    QStringList shown;
    for (int column = 0; column < list->model()->columnCount(); ++column)
        shown << list->model()->index(0, column).data().toString();
    EXPECT_TRUE(shown.contains("00:02:49") && shown.contains("57,6")) << shown.join(u'|').toStdString();
}

TEST_F(FormEntradaTest, AnEmptiedTimeLimitStaysAsItWas)
{
    open(5);
    keys("4\n030000\n2\n030010\n");
    test::control<QLineEdit>(*window_, "Text3(1)").clear();
    test::type(*window_, "Text3(1)", "\n");
    EXPECT_EQ(stored(), "4 00:00, 2 00:10");
    EXPECT_EQ(typed("Text3(1)") + u' ' + focus(), "10 Text1(0)");
    test::type(*window_, "Text3(1)", "0\n");
    EXPECT_EQ(stored(), "4 00:00");
    EXPECT_EQ(window_->said(), text::limitPutsOut.with("2"));
}

TEST_F(FormEntradaTest, NumbersFromElsewhereArePutInOrderWhenItOpens)
{
    open(5);
    window_.reset();
    race_->store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET retirat='',arribada=10*dorsal,temps='03:00:00' WHERE dorsal>2");
    });
    openWindow();
    EXPECT_EQ(race_->database().number("SELECT max(arribada) FROM master"), 3);
}

TEST_F(FormEntradaTest, ASecondComputerNeitherStopsTheKeysNorLosesThem)
{
    open(20);
    keys("4\n032726\n7\n0327");
    test::runThere(race_->folder(), "UPDATE master SET retirat='',arribada=2,temps='03:27:27' WHERE dorsal=8");
    race_->lookForForeignChanges();
    EXPECT_EQ(grid("DataGrid1").model()->rowCount(), 2);
    EXPECT_EQ(typed("Text2"), "03:27");
    {
        common::Race other(installation(), race_->folder());
        platform::Transaction holds(other.database());
        keys("30\n");
        EXPECT_TRUE(window_->said().contains(text::databaseBusy));
        EXPECT_EQ(typed("Text1(0)") + u' ' + typed("Text2"), "7 03:27:30");
    }
    keys("\n");
    EXPECT_EQ(stored(), "4 27:26, 8 27:27, 7 27:30");
    EXPECT_EQ(window_->said(), "");
    {
        const test::FullDisk full(0);
        keys("9\n032731\n");
    }
    keys("11\n032740\n");
    EXPECT_EQ(stored(), "4 27:26, 8 27:27, 7 27:30, 11 27:40") << "the refusal went unseen";
    EXPECT_TRUE(window_->said().contains("03:27:31"));
}

TEST_F(FormEntradaTest, AFinishIsReadOnTheScreenWhichCanBeOpenedAgain)
{
    test::Clerk clerk;
    open(3);
    keys("2\n030010\n");
    clerk.answers(text::activarPantalla, Answer::first);
    menu("Command4");
    test::waitForScreen("FormBTTPantallaChallenge", {"1 2 Roca, Marc SUB23 03:00:10"});
    keys("1\n030112\n");
    test::waitForScreen(
        "FormBTTPantallaChallenge", {"1 2 Roca, Marc SUB23 03:00:10", "2 1 Vidal, Oriol ELITE 03:01:12 +1:02"});
    EXPECT_EQ(focus(), "Text1(0)");

    menu("Command4"); // in front again, without a question
    test::publicScreen("FormBTTPantallaChallenge")->close();
    clerk.answers(text::activarPantalla, Answer::first);
    menu("Command4");
    test::waitUntil([] { return test::publicScreen("FormBTTPantallaChallenge"); });
}

}
