#include "common/stored_names.h"
#include "common/texts.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/texts.h"
#include "platform/ui/grids/grid.h"
#include "racedata/arrivals/arrivals.h"
#include "racedata/bibs/files_by_bib.h"
#include "racedata/texts.h"
#include "riders/texts.h"
#include "road/official/bib_check.h"
#include "road/texts.h"
#include "road/ui/form_entrada.h"
#include "road/ui/form_entrada_class.h"
#include "support/desk/clerk.h"
#include "support/desk/desktop.h"
#include "support/desk/hands.h"
#include "support/desk/public_screen.h"
#include "support/killed.h"
#include "support/office.h"
#include "support/series/season.h"

#include <QAction>
#include <QLineEdit>
#include <QListWidget>
#include <QTimer>

namespace road {

using platform::Answer;

class FormEntradaTest : public test::Office {
protected:
    void open(int riders, const std::function<void(common::RegistreCursa&)>& settings = {})
    {
        race_ = race(riders);
        if (settings)
            race_->changeRecord(settings);
        const platform::Reply<common::NextJob> closed(&opener_, [this](const common::NextJob& next) { next_ = next; });
        window_ = std::make_unique<FormEntrada>(race_, closed);
        test::show(*window_);
    }

    /// Intermediate sprints with three places.
    void openWithPasses(const std::vector<common::PassList::Pass>& passes)
    {
        open(9, [&](common::RegistreCursa& record) {
            record.clasMetesVolants = "S";
            record.puntsMetesVolants = "003050301";
            record.metesVolants = common::PassList{passes}.text(common::PassList::Kind::plain);
        });
    }
    void openWithPass() { openWithPasses({{"Ombradell", ""}}); }

    QString storedAtPass(const QString& file = "MV1 -  Ombradell.pas") const
    {
        const auto order = racedata::PassOrder::read(race_->file(file));
        QStringList bibs;
        for (const auto& place : order ? order->places : std::vector<racedata::PassOrder::Place>())
            bibs.append(place.dorsal);
        return bibs.join(',');
    }

    /// Keys go to whatever has the focus; "\n" is Enter.
    void keys(const QString& typed)
    {
        for (const QChar key : typed)
            test::press(key == u'\n' ? Qt::Key_Return : Qt::Key(key.unicode()));
    }

    QString stored(const QString& column = "temps")
    {
        QStringList bibs;
        race_->database().each("SELECT dorsal," + column + " FROM master WHERE retirat='' ORDER BY arribada", {},
            [&](const platform::Row& row) { bibs << row.text(0) + u' ' + row.text(1).right(5); });
        return bibs.join(", ");
    }
    QString focus() const { return window_->focusWidget()->objectName(); }
    QString typed(const QString& name) const { return test::control<QLineEdit>(*window_, name).text(); }
    platform::Grid& grid(const QString& name) const { return test::control<platform::Grid>(*window_, name); }

    void press(platform::Grid& list, int row, bool twice)
    {
        const QPoint place = list.visualRect(list.model()->index(row, 0)).center();
        QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, place);
        if (twice) {
            QTest::mouseDClick(list.viewport(), Qt::LeftButton, {}, place);
            QTest::mouseRelease(list.viewport(), Qt::LeftButton, {}, place);
        }
    }

    QWidget opener_;
    std::shared_ptr<common::Race> race_;
    common::NextJob next_ = {common::Job::raceData};
    std::unique_ptr<FormEntrada> window_;
};

/// An official who types on without reading the question.
struct TypesUnderQuestions : platform::Operator {
    Answer answer(QWidget* window, const platform::Question& question) override
    {
        QTimer::singleShot(0, window, [this] { test::typeOn(underQuestion); });
        return Operator::answer(window, question);
    }
    QString underQuestion;
};

TEST_F(FormEntradaTest, AFinishIsReadOnTheScreenWhichCanBeOpenedAgain)
{
    test::Clerk clerk;
    open(3);
    keys("2\n030010\n");
    clerk.answers(text::activarPantalla, Answer::first);
    window_->findChild<QAction*>("Command4")->trigger();
    test::waitForScreen("FormBTTPantallaChallenge", {"1 2 Roca, Marc SUB23 03:00:10"});
    keys("1\n030112\n");
    test::waitForScreen(
        "FormBTTPantallaChallenge", {"1 2 Roca, Marc SUB23 03:00:10", "2 1 Vidal, Oriol ELITE 03:01:12 +1:02"});
    EXPECT_EQ(focus(), "Text1(0)");

    window_->findChild<QAction*>("Command4")->trigger(); // in front again, without a question
    test::publicScreen("FormBTTPantallaChallenge")->close();
    clerk.answers(text::activarPantalla, Answer::first);
    window_->findChild<QAction*>("Command4")->trigger();
    test::waitUntil([] { return test::publicScreen("FormBTTPantallaChallenge"); });
}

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
    window_->findChild<QAction*>("Check1")->trigger();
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
        open(104, [this](common::RegistreCursa& record) {
            record.modalitat = installation().word(common::RaceType::gynkama);
        });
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

TEST_F(FormEntradaTest, WhatIsTypedUnderAQuestionIsTheNextEntry)
{
    /// The real question, and somebody who types on under it.
    struct Hasty : platform::Operator {
        Answer answer(QWidget* window, const platform::Question& question) override
        {
            QTimer::singleShot(0, window, typesOn);
            return Operator::answer(window, question);
        }
        std::function<void()> typesOn;
    } official;
    open(20);
    keys("5\n030000\n");
    platform::seat(&official);
    official.typesOn = [&] { keys("12\n"); };
    keys("5\n");
    test::waitUntil([] { return QApplication::focusWidget(); });
    EXPECT_EQ(typed("Text1(0)"), "12");
    keys("030005\n");
    EXPECT_EQ(stored(), "5 00:00, 12 00:05");
    EXPECT_TRUE(window_->said().contains(" 5 ")) << "refused, and named";

    // An earlier time: what is typed under that question neither answers it with yes nor is lost.
    official.typesOn = [&] { keys("7\n"); };
    keys("9\n025900\n");
    test::waitUntil([] { return QApplication::focusWidget(); });
    keys("030010\n");
    EXPECT_EQ(stored(), "5 00:00, 12 00:05, 7 00:10");
    EXPECT_TRUE(window_->said().contains(" 9 "));

    // Who has arrived too gets no question of his own, which would open over further keys.
    int questions = 0;
    official.typesOn = [&] { ++questions, keys("12\n"); };
    keys("5\n");
    test::waitUntil([] { return QApplication::focusWidget(); });
    EXPECT_EQ(questions, 1);
    EXPECT_TRUE(window_->said().contains(" 5 ") && window_->said().contains(" 12 "));
    EXPECT_EQ(stored(), "5 00:00, 12 00:05, 7 00:10");

    // Bibs alone, and still somebody types times.
    test::press(Qt::Key_Escape);
    test::click(*window_, "Option3(1)");
    official.typesOn = [&] { keys("030020\n"); };
    keys("8\n030015\n7\n");
    test::waitUntil([] { return QApplication::focusWidget(); });
    EXPECT_TRUE(window_->said().contains(text::timeBehindFinish.with("030015", 8, "03:00:10")))
        << window_->said().toStdString();
    EXPECT_TRUE(window_->said().contains("El dorsal 7 NO s'ha entrat (Dorsal ja entrat) (030020)"))
        << window_->said().toStdString();
    platform::seat(nullptr);
}

TEST_F(FormEntradaTest, TimesThatAreTypedOnUnderAQuestionChangeNobodysAndHeIsNamedFromWhomTheyAreToBeRepeated)
{
    TypesUnderQuestions official;
    official.underQuestion = "030035\n";
    open(20);
    keys("4\n030010\n7\n030020\n9\n030030\n5\n030040\n");
    press(grid("DataGrid1"), 0, false);
    test::click(*window_, "Toolbar1(7)");
    platform::seat(&official);
    keys("030015\n030005\n");
    test::waitUntil([] { return QApplication::focusWidget(); });
    keys("030045\n");
    platform::seat(nullptr);
    EXPECT_EQ(stored(), "4 00:15, 7 00:20, 9 00:30, 5 00:40");
    EXPECT_TRUE(window_->said().contains(text::timeNotChanged.with(7))) << window_->said().toStdString();
    keys("7\n030021\n");
    EXPECT_EQ(stored(), "4 00:15, 7 00:21, 9 00:30, 5 00:40");
    EXPECT_FALSE(window_->said().contains(text::timeNotChanged.with(7)));
}

TEST_F(FormEntradaTest, WhoeverTypesPenaltiesWithoutReadingTheQuestionGivesNoneToAnotherRider)
{
    TypesUnderQuestions official;
    const struct {
        const char* underQuestion;
        const char* next;
        const char* stored;
    } cases[] = {
        {"000010\n", "5\n000030\n", "4 , 7 , 9 , 5 00:30"},
        {"5\n", "000030\n", "4 , 7 , 9 , 5 00:30"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.underQuestion);
        open(20);
        keys("4\n030010\n7\n030020\n9\n030030\n5\n030040\n");
        press(grid("DataGrid1"), 0, false);
        test::click(*window_, "Toolbar1(12)");
        official.underQuestion = c.underQuestion;
        platform::seat(&official);
        keys("7\n"); // seconds, or a bib
        test::waitUntil([] { return QApplication::focusWidget(); });
        platform::seat(nullptr);
        EXPECT_TRUE(window_->said().contains(text::secondsNotGiven.with(7))) << window_->said().toStdString();
        keys(c.next);
        EXPECT_EQ(stored("penalTemps"), c.stored);
        keys("7\n000020\n");
        EXPECT_EQ(stored("penalTemps"), "4 , 7 00:20, 9 , 5 00:30");
        EXPECT_FALSE(window_->said().contains(text::secondsNotGiven.with(7))) << window_->said().toStdString();
    }
}

TEST_F(FormEntradaTest, WhoeverHasArrivedAndIsNotWithdrawnAfterAllIsNamedOnlyWhereNobodyHasReadTheQuestion)
{
    open(20);
    keys("4\n030010\n");
    test::click(*window_, "Toolbar1(10)");
    {
        test::Clerk clerk;
        clerk.answers(text::jaHaArribat, Answer::cancel);
        keys("4\n");
    }
    EXPECT_FALSE(window_->said().contains("El dorsal 4")) << window_->said().toStdString();

    TypesUnderQuestions official;
    official.underQuestion = "9\n";
    platform::seat(&official);
    keys("4\n");
    test::waitUntil([] { return QApplication::focusWidget(); });
    platform::seat(nullptr);
    EXPECT_TRUE(window_->said().contains("El dorsal 4")) << window_->said().toStdString();
    EXPECT_EQ(stored(), "4 00:10");
    EXPECT_EQ(race_->database().number("SELECT dorsal FROM master WHERE retirat='R'"), 9);
}

TEST_F(FormEntradaTest, TwoTimesWithoutEnterBetweenThemAreNobodysWhereOneRiderAfterTheOtherIsCorrected)
{
    open(20);
    keys("4\n030010\n7\n030020\n9\n030030\n5\n030040\n");
    press(grid("DataGrid1"), 0, false);
    test::click(*window_, "Toolbar1(7)");
    keys("030011\n030021030031\n");
    EXPECT_EQ(stored(), "4 00:11, 7 00:20, 9 00:30, 5 00:40");
    EXPECT_EQ(typed("Text1(0)"), "7");
    EXPECT_TRUE(window_->said().contains("03:00:21 03:00:31")) << window_->said().toStdString();
    keys("030070030021\n"); // the first one is no time
    EXPECT_EQ(stored(), "4 00:11, 7 00:21, 9 00:30, 5 00:40");
}

TEST_F(FormEntradaTest, WhoComesInWhileATimeOrLapsAreCorrectedHasHisOwn)
{
    TypesUnderQuestions official;
    const struct {
        const char* what;
        const char* tool;
        const char* typed;
        const char* underQuestion;
        const char* next;
    } cases[] = {
        {"instead of the time", "Toolbar1(7)", "16\n", "", "0\n030020\n"},
        {"under the question about it", "Toolbar1(7)", "025900\n", "16\n", "0\n030020\n"},
        {"instead of laps", "Toolbar1(8)", "16\n", "0\n", "030020\n"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        open(20, [](common::RegistreCursa& record) {
            record.tipusEscenari = "Circuito";
            record.grup(1).voltes = 20;
        });
        keys("5\n0\n030000\n7\n0\n030010\n");
        test::click(*window_, c.tool);
        official.underQuestion = c.underQuestion;
        platform::seat(&official);
        keys(c.typed);
        test::waitUntil([] { return QApplication::focusWidget(); });
        keys(c.next);
        platform::seat(nullptr);
        EXPECT_EQ(stored(), "5 00:00, 7 00:10, 16 00:20");
    }
}

TEST_F(FormEntradaTest, WhoeverIsAskedAboutWhenTheComputerIsShutDownIsNamedBeforeTheWindowIsLeft)
{
    class : public platform::Operator {
        Answer answer(QWidget* window, const platform::Question&) override
        {
            EXPECT_FALSE(window->close());
            return Answer::cancel;
        }
    } official;
    for (const char* typed : {"4\n", "7\n030005\n"}) {
        SCOPED_TRACE(typed);
        open(9);
        keys("4\n030000\n5\n030010\n");
        platform::seat(&official);
        keys(typed);
        platform::seat(nullptr);
        EXPECT_TRUE(window_->said().contains(QString("El dorsal %1 NO s'ha entrat").arg(typed[0])));
        keys("8\n030020\n");
        EXPECT_EQ(stored(), "4 00:00, 5 00:10, 8 00:20");
    }
}

TEST_F(FormEntradaTest, UnderTheQuestionOfAScreenTheEntryGoesOn)
{
    open(20);
    QTimer::singleShot(0, [this] {
        QWidget& question = test::opened("question");
        keys("5\n030000\n1");
        EXPECT_TRUE(question.isVisible());
        question.close();
    });
    window_->findChild<QAction*>("Command4")->trigger();
    test::waitUntil([] { return QApplication::focusWidget(); });
    keys("2\n030005\n");
    EXPECT_EQ(stored(), "5 00:00, 12 00:05");
}

TEST_F(FormEntradaTest, ADigitInTheListBeginsABibAndEndsTheMode)
{
    open(20);
    keys("4\n032726\n7\n032730\n");
    test::Clerk clerk;
    clerk.answers(text::seraBorratDeArribada, Answer::ok);
    test::click(*window_, "Toolbar1(5)");
    EXPECT_TRUE(test::find(*window_, "mode")->isVisible());
    keys("12\n032731\n");
    EXPECT_FALSE(test::find(*window_, "mode")->isVisible());
    press(grid("DataGrid1"), 0, false);
    keys("9\n\n");
    EXPECT_EQ(stored(), "4 27:26, 12 27:31, 9 27:31");
}

TEST_F(FormEntradaTest, EachClickedRiderIsDeletedUntilTheModeEnds)
{
    open(20);
    keys("4\n032726\n7\n032730\n9\n032731\n11\n032732\n");
    test::Clerk clerk;
    for (int times = 0; times < 2; ++times)
        clerk.answers(text::seraBorratDeArribada, Answer::ok);
    press(grid("DataGrid1"), 1, false);
    test::click(*window_, "Toolbar1(5)");
    press(grid("DataGrid1"), 1, false);
    EXPECT_EQ(stored(), "4 27:26, 11 27:32");
    test::click(*window_, "Toolbar1(5)");
    press(grid("DataGrid1"), 1, false);
    EXPECT_EQ(stored(), "4 27:26, 11 27:32");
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
        {"a row of the list", [&] { press(grid("DataGrid1"), 0, false); }, "4"},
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

TEST_F(FormEntradaTest, APenaltyStaysInSightAndTheChosenRaceIsRemembered)
{
    open(9, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    test::click(*window_, "Command5(2)");
    keys("2\n032726\n");
    test::click(*window_, "Toolbar1(12)");
    keys("000020\n");
    window_ = std::make_unique<FormEntrada>(race_, platform::Reply<common::NextJob>());
    const QAbstractItemModel& rows = *grid("DataGrid1").model();
    QStringList cells;
    for (int column = 0; column < rows.columnCount(); ++column)
        cells << rows.index(0, column).data().toString();
    EXPECT_TRUE(cells.contains("00:00:20"));
}

TEST_F(FormEntradaTest, AllRacesAreEnteredTogetherUntilOneIsChosenAndAgainOnceTheyAre)
{
    open(9, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    keys("1\n030000\n2\n030010\n");
    test::click(*window_, "Command5(2)");
    test::click(*window_, "Command5(0)");
    window_ = std::make_unique<FormEntrada>(race_, platform::Reply<common::NextJob>()); // behind the registrations
    test::show(*window_);
    keys("4\n030020\n5\n030030\n");
    EXPECT_EQ(stored(), "1 00:00, 2 00:10, 4 00:20, 5 00:30");
}

TEST_F(FormEntradaTest, TheListOfAWholeEventKeepsItsOrderWhileOneRaceIsLookedAt)
{
    open(15, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    const auto bibs = [this] {
        QStringList all;
        const QAbstractItemModel& rows = *grid("DataGrid1").model();
        for (int row = 0; row < rows.rowCount(); ++row)
            all << rows.index(row, 4).data().toString();
        return all.join(u' ');
    };
    test::click(*window_, "Command5(2)");
    keys("2\n030000\n");
    test::click(*window_, "Command5(1)");
    keys("1\n030000\n");
    test::click(*window_, "Command5(0)");
    EXPECT_EQ(bibs(), "1 2") << "entered race by race";
    keys("5\n030010\n4\n030010\n8\n030020\n");
    test::click(*window_, "Command5(1)");
    EXPECT_EQ(bibs(), "1 4");
    keys("7\n030030\n");
    test::click(*window_, "Command5(0)");
    keys("11\n030040\n");
    EXPECT_EQ(bibs(), "1 2 5 4 8 7 11");
}

TEST_F(FormEntradaTest, AnEventThatAnotherComputerDividesOtherwiseIsEnteredRaceByRaceAsItIsNow)
{
    open(9, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    test::click(*window_, "Command5(2)");
    common::Race other(installation(), race_->folder());
    const auto dividesInto = [&](const QStringList& categories) {
        other.changeRecord([&](common::RegistreCursa& record) {
            record.numGrups = int(categories.size());
            for (int number = 1; number <= 3; ++number)
                record.grup(number).categories = categories.value(number - 1);
        });
        race_->lookForForeignChanges();
    };
    dividesInto({"'ELITE')", "'SUB23','SUB21')"});
    keys("3\n032726\n");
    EXPECT_EQ(stored(), "3 27:26");
    dividesInto({"'SUB21')", "'ELITE')", "'SUB23')"});
    keys("6\n032727\n1\n032728\n");
    EXPECT_EQ(stored(), "3 27:26, 6 27:27") << "the window has followed its riders to race 1";
    test::click(*window_, "Command5(3)");
    keys("2\n032728\n");
    dividesInto({});
    keys("1\n032729\n");
    EXPECT_EQ(race_->database().number("SELECT count(*) FROM master WHERE retirat=''"), 4);
}

TEST_F(FormEntradaTest, TheNextRaceIsEnteredWithoutTimesTooAndWhatWasRefusedStaysNamed)
{
    open(9, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    test::click(*window_, "Command5(1)");
    test::click(*window_, "Option3(1)");
    keys("1\n88\n2\n");
    EXPECT_TRUE(window_->said().contains("88") && window_->said().contains("El dorsal 2 "));
    test::click(*window_, "Command5(2)");
    keys("2\n5\n");
    EXPECT_EQ(race_->database().number("SELECT count(*) FROM master WHERE retirat=''"), 3);
    EXPECT_TRUE(window_->said().contains("88"));
    EXPECT_FALSE(window_->said().contains("El dorsal 2 ")) << "he has been entered in his race";
}

TEST_F(FormEntradaTest, EachRaceOfATimedEventAsksForItsWinnersTimeWhateverTheBunchBeforeWasSpared)
{
    open(9, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    test::click(*window_, "Command5(1)");
    keys("1\n032726\n");
    test::click(*window_, "Option3(1)");
    keys("4\n");
    test::click(*window_, "Command5(2)");
    keys("2\n032800\n");
    EXPECT_EQ(stored(), "1 27:26, 2 28:00, 4 27:26");
}

TEST_F(FormEntradaTest, ARaceBehindAnEliminationAsksForTimes)
{
    open(9, [&](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE')", "'SUB23')");
        record.categoriaCursa = installation().word(common::RaceCategory::escoles);
        record.particioProves = 2;
        record.grup(1).titol = installation().word(common::RaceType::eliminacio);
        record.grup(2).titol = installation().word(common::RaceType::linea);
    });
    test::click(*window_, "Command5(1)");
    keys("1\n");
    test::click(*window_, "Command5(2)");
    keys("2\n000500\n");
    EXPECT_EQ(stored(), "1 00:00, 2 05:00");
}

TEST_F(FormEntradaTest, NumbersFromElsewhereArePutInOrderWhenItOpens)
{
    open(5);
    window_.reset();
    race_->store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET retirat='',arribada=10*dorsal,temps='03:00:00' WHERE dorsal>2");
    });
    window_ = std::make_unique<FormEntrada>(race_, platform::Reply<common::NextJob>());
    EXPECT_EQ(race_->database().number("SELECT max(arribada) FROM master"), 3);
}

TEST_F(FormEntradaTest, AnEnterInTheViewOfAllRacesLeavesEachTheTimeLimitOfItsOwn)
{
    open(9, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    test::click(*window_, "Command5(2)");
    test::type(*window_, "Text3(1)", "20\n");
    test::click(*window_, "Command5(0)");
    test::type(*window_, "Text3(1)", "\n");
    test::click(*window_, "Command5(2)");
    EXPECT_EQ(typed("Text3(1)"), "20");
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
}

TEST_F(FormEntradaTest, ATimeLimitIsInForceOnceItsBoxIsLeft)
{
    const struct {
        const char* what;
        std::function<void()> leave;
    } ways[] = {
        {"with Tab", [] { test::press(Qt::Key_Tab); }},
        {"for the list", [&] { press(grid("DataGrid1"), 0, false); }},
        {"for a tool", [&] { test::click(*window_, "Toolbar1(6)"); }},
        {"for the next race", [&] { test::click(*window_, "Command5(2)"); }},
    };
    for (const auto& way : ways) {
        SCOPED_TRACE(way.what);
        open(9, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
        test::click(*window_, "Command5(2)");
        test::type(*window_, "Text3(1)", "20\n");
        test::click(*window_, "Command5(1)");
        keys("4\n030000\n7\n032000\n");
        test::type(*window_, "Text3(1)", "5");
        way.leave();
        EXPECT_EQ(stored(), "4 00:00") << "7 is outside the limit";
        test::click(*window_, "Command5(2)");
        EXPECT_EQ(typed("Text3(1)"), "20");
    }
}

TEST_F(FormEntradaTest, AForgottenRiderIsPutInWithTheToolbar)
{
    open(20);
    keys("4\n032726\n7\n032730\n9\n032731\n");
    press(grid("DataGrid1"), 1, false);
    test::click(*window_, "Toolbar1(6)");
    EXPECT_EQ(focus(), "Text1(0)");
    keys("5\n032728\n");
    EXPECT_EQ(stored(), "4 27:26, 5 27:28, 7 27:30, 9 27:31");

    // And taken out again.
    test::Clerk clerk;
    clerk.answers(text::seraBorratDeArribada, Answer::ok);
    press(grid("DataGrid1"), 1, false);
    test::press(Qt::Key_Delete);
    EXPECT_EQ(stored(), "4 27:26, 7 27:30, 9 27:31");
}

TEST_F(FormEntradaTest, AModeWorksOnTheRowThatWasReachedLastThoughItWasPressedFirst)
{
    const struct {
        const char* tool;
        const char* typed;
        const char* column;
        const char* expected;
    } modes[] = {
        {"Toolbar1(6)", "5\n032728\n", "temps", "4 27:26, 5 27:28, 7 27:30, 9 27:31, 11 27:32"},
        {"Toolbar1(7)", "032729\n", "temps", "4 27:26, 7 27:29, 9 27:31, 11 27:32"},
        {"Toolbar1(11)", "000010\n", "bonifManual", "4 , 7 00:10, 9 , 11 "},
        {"Toolbar1(12)", "000010\n", "penalTemps", "4 , 7 00:10, 9 , 11 "},
    };
    const struct {
        const char* what;
        std::function<void()> reach;
    } ways[] = {
        {"click", [&] { press(grid("DataGrid1"), 1, false); }},
        {"double click", [&] { press(grid("DataGrid1"), 1, true); }},
        {"search", [&] { test::type(*window_, "Text4", "7\n"); }},
        {"arrows",
            [&] {
                grid("DataGrid1").setFocus();
                for (const auto key : {Qt::Key_Up, Qt::Key_Up, Qt::Key_Return})
                    test::press(key);
            }},
    };
    for (const auto& mode : modes)
        for (const auto& way : ways) {
            SCOPED_TRACE(std::string(mode.tool) + ' ' + way.what);
            open(20);
            keys("4\n032726\n7\n032730\n9\n032731\n11\n032732\n");
            test::click(*window_, mode.tool);
            way.reach();
            keys(mode.typed);
            EXPECT_EQ(stored(mode.column).toStdString(), mode.expected);
        }
}

TEST_F(FormEntradaTest, ABibThatWasBegunIsPutInAtTheRowThatIsReachedMeanwhile)
{
    const struct {
        const char* what;
        std::function<void()> reach;
    } ways[] = {
        {"click", [&] { press(grid("DataGrid1"), 1, false); }},
        {"double click", [&] { press(grid("DataGrid1"), 1, true); }},
        {"arrow",
            [&] {
                grid("DataGrid1").setFocus();
                test::press(Qt::Key_Up);
            }},
        {"arrow and Enter",
            [&] {
                grid("DataGrid1").setFocus();
                test::press(Qt::Key_Up);
                test::press(Qt::Key_Return);
            }},
    };
    for (const auto& way : ways) {
        SCOPED_TRACE(way.what);
        open(20);
        keys("4\n032726\n7\n032730\n9\n032731\n");
        test::click(*window_, "Toolbar1(6)");
        keys("1");
        way.reach();
        keys("5\n032728\n");
        EXPECT_EQ(stored(), "4 27:26, 15 27:28, 7 27:30, 9 27:31");
    }
}

TEST_F(FormEntradaTest, ARiderIsEditedByADoubleClickAndChosenByOne)
{
    open(20);
    keys("4\n032726\n7\n032730\n9\n032731\n");
    const auto edited = [] {
        QWidget& registration = test::opened("FormEntradaDades");
        const QString dorsal = test::control<QLineEdit>(registration, "Texto(0)").text();
        registration.close();
        return dorsal;
    };
    test::click(*window_, "Toolbar1(4)");
    EXPECT_EQ(edited(), "9");
    press(grid("DataGrid1"), 0, false);
    EXPECT_TRUE(std::ranges::none_of(QApplication::topLevelWidgets(),
        [](const QWidget* each) { return each->isVisible() && each->objectName() == "FormEntradaDades"; }));
    press(grid("DataGrid1"), 1, true);
    EXPECT_EQ(edited(), "7");
}

TEST_F(FormEntradaTest, ADoubleClickOnTheListEntersOneRider)
{
    for (const bool withTimes : {true, false}) {
        SCOPED_TRACE(withTimes);
        open(20);
        keys("4\n032726\n");
        if (!withTimes)
            test::click(*window_, "Option3(1)");
        press(grid("List1"), 0, true);
        EXPECT_EQ(stored(), "4 27:26, 1 27:26");
    }
}

TEST_F(FormEntradaTest, AClickInTheBoxForBibsEndsACorrection)
{
    open(20);
    keys("4\n032726\n7\n032730\n");
    press(grid("DataGrid1"), 0, false);
    test::click(*window_, "Toolbar1(7)");
    EXPECT_EQ(focus(), "Text2");
    test::click(*window_, "Text1(0)");
    test::waitUntil([&] { return typed("Text1(0)").isEmpty(); });
    keys("9\n032731\n");
    EXPECT_EQ(stored(), "4 27:26, 7 27:30, 9 27:31");
}

TEST_F(FormEntradaTest, EachClickedRiderGetsTheLapsThatAreTyped)
{
    open(20, [](common::RegistreCursa& record) { record.tipusEscenari = "Circuito"; });
    keys("4\n1\n032726\n7\n1\n032730\n");
    press(grid("DataGrid1"), 0, false);
    test::click(*window_, "Toolbar1(8)");
    keys("2\n"); // though somebody carries that bib
    press(grid("DataGrid1"), 1, false);
    keys("0\n");
    EXPECT_EQ(race_->database().number("SELECT voltes FROM master WHERE dorsal=4"), 2);
    EXPECT_EQ(race_->database().number("SELECT voltes FROM master WHERE dorsal=7"), 0);
    EXPECT_TRUE(test::find(*window_, "mode")->isVisible());
}

TEST_F(FormEntradaTest, EachClickedRiderIsTiedByOneClickOrTwo)
{
    open(20);
    keys("4\n032726\n7\n032726\n9\n032726\n11\n032726\n");
    const auto tied = [this] {
        QStringList bibs;
        race_->database().each("SELECT dorsal FROM master WHERE exequoArr='*' ORDER BY dorsal", {},
            [&](const platform::Row& row) { bibs << row.text(0); });
        return bibs.join(u' ');
    };
    press(grid("DataGrid1"), 0, false);
    test::click(*window_, "Toolbar1(9)");
    press(grid("DataGrid1"), 1, false);
    press(grid("DataGrid1"), 2, true);
    EXPECT_EQ(tied(), "4 7 9");
    press(grid("DataGrid1"), 1, true);
    EXPECT_EQ(window_->said(), text::partsTheTied.with(7, "4", "9"));
    press(grid("DataGrid1"), 1, true);
    EXPECT_EQ(tied(), "4 7 9");
    press(grid("DataGrid1"), 2, false);
    EXPECT_EQ(tied(), "4 7") << "a mistake";
    test::click(*window_, "Toolbar1(9)");
    press(grid("DataGrid1"), 3, true);
    EXPECT_EQ(tied(), "4 7") << "the mode has ended";
}

TEST_F(FormEntradaTest, ASecondComputerNeitherStopsTheKeysNorLosesThem)
{
    open(20);
    keys("4\n032726\n7\n0327");
    common::Race other(installation(), race_->folder());
    {
        platform::Transaction elsewhere(other.database());
        elsewhere.run("UPDATE master SET retirat='',arribada=2,temps='03:27:27' WHERE dorsal=8");
        elsewhere.commit();
    }
    race_->lookForForeignChanges();
    EXPECT_EQ(grid("DataGrid1").model()->rowCount(), 2);
    EXPECT_EQ(typed("Text2"), "03:27");
    {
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

TEST_F(FormEntradaTest, WhoLeavesWithAFullDiskIsToldThatTheArrivalsAreStored)
{
    open(5);
    keys("4\n032726\n");
    {
        test::Clerk clerk;
        const test::FullDisk full(0);
        clerk.answers(text::leaveUncounted, platform::Answer::no);
        window_->close();
        EXPECT_TRUE(window_->isVisible());
        clerk.answers(text::leaveUncounted, platform::Answer::yes);
        window_->close();
    }
    window_.reset();
    EXPECT_EQ(stored(), "4 27:26");
    ArrivalBook::closeInterrupted(race_);
    EXPECT_EQ(race_->record().classificats, 1) << "counted when the race is chosen again";
}

TEST_F(FormEntradaTest, WhoLeavesARaceThatAnotherComputerDeletedOrReplacedIsNotToldThatItIsStored)
{
    open(5);
    keys("4\n032726\n");
    const QString folder = race_->folder(), aside = folder + " bis";
    test::Clerk clerk;
    platform::move(folder, aside);
    clerk.answers(text::leaveUnstored, platform::Answer::no);
    window_->close();
    platform::makeFolder(folder);
    for (const QString& name : platform::fileNames(aside))
        platform::copyFile(platform::joined(aside, name), platform::joined(folder, name));
    clerk.answers(text::leaveUnstored, platform::Answer::no);
    window_->close();
    EXPECT_TRUE(window_->isVisible());
}

TEST_F(FormEntradaTest, WhoeverWaitsForHisTimeOrForEnterIsNamedBeforeHisRaceOrTheWindowIsLeft)
{
    const QString named = text::finishNotEntered.with(7);
    for (const char* last : {"7\n", "7"}) {
        SCOPED_TRACE(last);
        open(9, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
        test::click(*window_, "Command5(1)");
        keys("1\n032726\n");
        keys(last);
        test::click(*window_, "Command5(2)");
        EXPECT_TRUE(window_->said().contains(named)) << window_->said().toStdString();

        open(9);
        keys("4\n032726\n");
        keys(last);
        window_->close();
        EXPECT_TRUE(window_->isVisible());
        EXPECT_TRUE(window_->said().contains(named)) << window_->said().toStdString();
        EXPECT_EQ(focus(), "Text1(0)");
        window_->close();
        EXPECT_FALSE(window_->isVisible());
    }
}

TEST_F(FormEntradaTest, ABibWithoutItsEnterIsNamedWhateverTheOfficialTurnsToInstead)
{
    const struct {
        const char* what;
        std::function<void()> turns;
        bool isNamed = true;
    } cases[] = {
        {"the withdrawn", [this] { test::click(*window_, "Toolbar1(10)"); }},
        {"a correction", [this] { test::click(*window_, "Toolbar1(7)"); }},
        {"an insertion", [this] { test::click(*window_, "Toolbar1(6)"); }},
        {"the registration", [this] { test::click(*window_, "Command2(2)"); }},
        {"the box that seeks a bib", [this] { test::type(*window_, "Text4", "4\n"); }},
        {"the time limit", [this] { test::type(*window_, "Text3(1)", "20\n"); }},
        {"without times", [this] { test::click(*window_, "Option3(1)"); }},
        {"somebody who is still on the road", [this] { press(grid("List1"), 0, false); }},
        {"himself there", [this] { press(grid("List1"), 5, true); }, false},
        {"the box for bibs", [this] { test::click(*window_, "Text4"), test::click(*window_, "Text1(0)"); }, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        open(9);
        keys("4\n032726\n7");
        c.turns();
        QCoreApplication::processEvents();
        EXPECT_EQ(window_->said().contains(text::finishNotEntered.with(7)), c.isNamed) << window_->said().toStdString();
    }
    EXPECT_EQ(typed("Text1(0)"), "7");
    test::type(*window_, "Text4", "8\n");
    for (const QString& said : {text::finishNotEntered.with(7), aboutBib(8, text::noEstaEntrat)})
        EXPECT_TRUE(window_->said().contains(said)) << window_->said().toStdString();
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

TEST_F(FormEntradaTest, LeavingNamesTheNextJobAndKeepsACopy)
{
    const std::pair<const char*, common::Job> exits[]
        = {{"Command2(3)", common::Job::classifications}, {"Command2(4)", common::Job::none}};
    for (const auto& [button, job] : exits) {
        open(5);
        keys("4\n032726\n");
        test::click(*window_, button);
        window_.reset();
        EXPECT_EQ(next_.job, job);
        EXPECT_EQ(race_->database().number("SELECT count(*) FROM copiaSegAutomaticaMaster WHERE arribada=1"), 1);
    }

    open(5);
    keys("77\n4\n032726\n");
    test::click(*window_, "Command2(2)");
    window_.reset();
    EXPECT_EQ(next_.handed.dorsal, 77) << "a latecomer to register";
}

TEST_F(FormEntradaTest, WhatWasRefusedIsStillNamedBehindTheRegistrations)
{
    open(5);
    keys("77\n031017\n88\n031020\n4\n032726\n");
    test::click(*window_, "Command2(2)");
    window_.reset();
    race_->store(common::Change::riders,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET dorsal=77 WHERE dorsal=5"); });

    window_ = std::make_unique<FormEntrada>(race_, platform::Reply<common::NextJob>(), nullptr, next_.handed);
    test::show(*window_);
    const QString said = window_->said();
    EXPECT_TRUE(said.contains("031017") && said.contains("031020")) << said.toStdString();
    EXPECT_TRUE(said.contains(aboutBib(88, text::noEstaInscrit).chopped(1))) << said.toStdString();
    EXPECT_FALSE(said.contains(aboutBib(77, text::noEstaInscrit).chopped(1))) << "he is registered now";
    keys("77\n032730\n");
    EXPECT_FALSE(window_->said().contains("77")) << window_->said().toStdString();
}

TEST_F(FormEntradaTest, WhoWasRefusedForHisCategoryIsStillToBeEnteredOnceHeIsMovedHere)
{
    open(9, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    race_->store(common::Change::riders, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET categoria='SUB21' WHERE dorsal=3");
    });
    test::click(*window_, "Command5(1)");
    keys("2\n3\n");
    EXPECT_TRUE(window_->said().startsWith(text::bibRidesInOtherRace.with(2, 2)));
    EXPECT_TRUE(window_->said().contains(text::riderIsNotAdmitted.with("El dorsal 3", "SUB21")));
    test::click(*window_, "Command2(2)");
    window_.reset();
    race_->store(common::Change::riders, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET categoria='ELITE' WHERE dorsal IN (2,3)");
    });

    window_ = std::make_unique<FormEntrada>(race_, platform::Reply<common::NextJob>(), nullptr, next_.handed);
    test::show(*window_);
    for (const int dorsal : {2, 3})
        EXPECT_TRUE(window_->said().contains(text::stillToBeEntered.with(dorsal))) << window_->said().toStdString();
}

TEST_F(FormEntradaTest, WithdrawnRidersAreStillEnteredInTheNextRace)
{
    open(9, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    test::click(*window_, "Command5(1)");
    test::click(*window_, "Toolbar1(10)");
    keys("2\n");
    test::click(*window_, "Command5(2)");
    keys("2\n5\n");
    EXPECT_EQ(race_->database().number("SELECT count(*) FROM master WHERE retirat='R' AND dorsal IN (2,5)"), 2);
}

TEST_F(FormEntradaTest, AClassificationWhosePassesAreNotSetUpSaysWhereTheyAre)
{
    open(2, [](common::RegistreCursa& record) { record.clasMuntanya = "S"; });
    test::click(*window_, "Toolbar1(20)");
    EXPECT_EQ(test::control<QLabel>(*window_, "message").text(), text::noPassesSetUp);
}

TEST_F(FormEntradaTest, PassesAreEnteredOneAfterTheOther)
{
    open(9, [](common::RegistreCursa& record) {
        record.clasMetesVolants = "S";
        record.puntsMetesVolants = "003050301";
        common::PassList passes;
        passes.passes = {{"Ombradell", ""}, {"Puigdaura", ""}, {"Vallserena", ""}};
        record.metesVolants = passes.text(common::PassList::Kind::plain);
    });
    test::click(*window_, "Toolbar1(21)");
    QWidget* pass = &test::opened("FormEntradaClass");
    test::type(*pass, "Text1(1)", "4\n77\n4\n7\n\n");
    EXPECT_EQ(test::control<QLineEdit>(*pass, "Text1(2)").text(), "7") << "unknown, then twice, then right";
    EXPECT_TRUE(test::control<QLabel>(*pass, "message").text().contains("2º: El dorsal 77 "))
        << "7 may have been meant for the third place";
    test::typeOn("5\n\n");
    EXPECT_TRUE(pass->isVisible());
    EXPECT_TRUE(test::control<QLabel>(*pass, "message").text().endsWith(text::noPlaceForBib.with(5)));
    test::click(*pass, "Text1(3)");
    test::press(Qt::Key_Up);
    test::typeOn("7\n5\n");
    EXPECT_EQ(test::control<QLabel>(*pass, "message").text(), "") << "nothing refused remains";
    test::type(*pass, "Text1(3)", "77\n");
    test::press(Qt::Key_Escape);
    EXPECT_EQ(test::control<QLabel>(*pass, "message").text(), "");
    EXPECT_EQ(test::control<QLineEdit>(*pass, "Text1(3)").text(), "5") << "who stood there";
    test::type(*pass, "Text1(3)", "0\n");
    test::click(*pass, "Command1(1)");
    const auto second = [] {
        QWidget* active = QApplication::activeWindow();
        return active && active->windowTitle().contains("Puigdaura");
    };
    test::waitUntil(second);
    ASSERT_TRUE(second());
    test::typeOn("2"); // counts without its Enter too
    QApplication::activeWindow()->close();
    const auto order = racedata::PassOrder::read(race_->file("MV1 -  Ombradell.pas"));
    ASSERT_TRUE(order);
    EXPECT_EQ(order->places, (std::vector<racedata::PassOrder::Place>{{"4", 5}, {"7", 3}, {"", 1}}));
    EXPECT_TRUE(racedata::PassOrder::read(race_->file("MV2 -  Puigdaura.pas")));
    EXPECT_FALSE(racedata::PassOrder::read(race_->file("MV3 -  Vallserena.pas")));

    race_->store(common::Change::riders,
        [](platform::Transaction& transaction) { transaction.run("DELETE FROM master WHERE dorsal=7"); });
    PassEntry again(*race_, racedata::passesOf(race_->record(), racedata::Special::metesVolants).front());
    EXPECT_EQ(again.refusals().filter("2º: El dorsal 7 ").size(), 1) << "he drops out, but not in silence";
    again.settle(1);
    EXPECT_TRUE(again.refusals().isEmpty());
}

TEST_F(FormEntradaTest, EachPassIsTypedWhenTheFieldComesToItAndReplacesNone)
{
    openWithPasses({{"Ombradell", ""}, {"Puigdaura", ""}, {"Vallserena", ""}});
    const QStringList files = {"MV1 -  Ombradell.pas", "MV2 -  Puigdaura.pas", "MV3 -  Vallserena.pas"};
    const struct {
        const char* typed;
        QStringList stored;
    } cases[] = {
        {"5\n4\n9\n", {"5,4,9", "", ""}},
        {"7\n8\n2\n", {"5,4,9", "7,8,2", ""}},
        {"5\n", {"5,4,9", "7,8,2", "5,,"}},
        {"1\n3\n6\n", {"5,4,9", "7,8,2", "5,,"}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.typed);
        test::click(*window_, "Toolbar1(21)");
        QPointer<QWidget> pass = &test::opened("FormEntradaClass");
        test::typeOn(c.typed);
        pass->close();
        test::waitUntil([&] { return !pass; });
        for (int file = 0; file < files.size(); ++file)
            EXPECT_EQ(storedAtPass(files[file]), c.stored[file]);
    }
    platform::removeFile(race_->file(files[1]));
    EXPECT_EQ(passToType(*race_, racedata::passesOf(race_->record(), racedata::Special::metesVolants)), 1)
        << "the one that was left out";
}

TEST_F(FormEntradaTest, APassIsToldToServeTwoRacesOnceItHoldsRidersOfBoth)
{
    openWithPass();
    race_->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    const auto dorsal = [&](const char* category) {
        const QString lowest = QString("SELECT min(dorsal) FROM master WHERE categoria='%1'").arg(category);
        return QString::number(race_->database().number(lowest));
    };
    test::click(*window_, "Toolbar1(21)");
    QWidget& pass = test::opened("FormEntradaClass");
    const auto isTold = [&] { return test::control<QLabel>(pass, "message").text().contains(text::passOfAllRaces); };
    test::typeOn(dorsal("ELITE") + u'\n');
    EXPECT_FALSE(isTold());
    test::typeOn(dorsal("SUB23") + u'\n');
    EXPECT_TRUE(isTold());
}

TEST_F(FormEntradaTest, ThePlaceInWorkIsSeenWholeHoweverLittleRoomAPassHas)
{
    openWithPass();
    test::click(*window_, "Toolbar1(21)");
    QWidget& pass = test::opened("FormEntradaClass");
    const auto isWhole = [&] {
        const QWidget* box = pass.focusWidget();
        return box->visibleRegion().boundingRect() == box->rect();
    };
    test::typeOn("1\n2\n");
    pass.resize(pass.minimumSizeHint());
    test::waitUntil(isWhole);
    test::press(Qt::Key_Up);
    test::press(Qt::Key_Up);
    test::waitUntil(isWhole);
}

TEST_F(FormEntradaTest, WhoRidesInAnotherRaceThanTheChosenOneIsNamedAtAPassThatTakesHim)
{
    openWithPass();
    race_->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    window_ = std::make_unique<FormEntrada>(race_, platform::Reply<common::NextJob>());
    test::show(*window_);
    const struct {
        const char* chosen;
        const char* typed;
        QString told;
    } cases[] = {
        {"Command5(2)", "1\n", text::bibRidesInOtherRace.with(1, 1)},
        {"Command5(2)", "2\n5\n", ""},
        {"Command5(2)", "2\n1\n", text::bibRidesInOtherRace.with(1, 1) + u'\n' + text::passOfAllRaces},
        {"Command5(0)", "2\n1\n", text::passOfAllRaces},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.typed);
        platform::removeFile(race_->file("MV1 -  Ombradell.pas"));
        test::click(*window_, c.chosen);
        test::click(*window_, "Toolbar1(21)");
        QPointer<QWidget> pass = &test::opened("FormEntradaClass");
        test::typeOn(c.typed);
        EXPECT_EQ(test::control<QLabel>(*pass, "message").text(), c.told);
        pass->close();
        test::waitUntil([&] { return !pass; });
        EXPECT_EQ(storedAtPass().remove(u','), QString(c.typed).remove(u'\n'));
    }

    racedata::PassOrder{"", {{"1", 5}, {"", 3}}}.write(race_->file("MV1 -  Ombradell.pas"));
    test::click(*window_, "Command5(2)");
    test::click(*window_, "Toolbar1(21)");
    EXPECT_EQ(test::control<QLabel>(test::opened("FormEntradaClass"), "message").text(),
        text::passOfOtherRace.with("Cursa 1", "Cursa 2"));
}

TEST_F(FormEntradaTest, WhoGoesBackToAPassCorrectsItButIsAskedBeforeAnotherOrderReplacesIt)
{
    openWithPasses({{"Ombradell", ""}, {"Puigdaura", ""}});
    test::click(*window_, "Toolbar1(21)");
    test::opened("FormEntradaClass");
    test::typeOn("5\n4\n9\n\n");
    const auto isAt = [](const char* pass) {
        test::waitUntil([=] {
            const QWidget* active = QApplication::activeWindow();
            return active && active->windowTitle().contains(pass);
        });
        return QApplication::activeWindow();
    };
    isAt("Puigdaura");
    test::press(Qt::Key_PageUp);
    QWidget* pass = isAt("Ombradell");
    test::press(Qt::Key_Down);
    test::typeOn("7\n");
    EXPECT_EQ(storedAtPass(), "7,4,9");
    test::Clerk clerk;
    clerk.answers(text::passIsTypedOver, Answer::cancel);
    test::typeOn("8\n2\n");
    EXPECT_EQ(storedAtPass(), "5,4,9");
    for (const int refused : {7, 8, 2})
        EXPECT_TRUE(test::control<QLabel>(*pass, "message").text().contains(text::noPlaceForBib.with(refused)));
    test::press(Qt::Key_Down);
    clerk.answers(text::passIsTypedOver, Answer::ok);
    test::typeOn("7\n8\n2\n");
    EXPECT_EQ(storedAtPass(), "7,8,2");
    test::typeOn("1");
    EXPECT_FALSE(pass->close()) << "a bib that has no place is told before it is lost";
}

TEST_F(FormEntradaTest, AnOrderAtAPassIsTypedAnewFromTheTopAndARefusedBibTakesNoPlace)
{
    openWithPass();
    const racedata::RacePass pass = racedata::passesOf(race_->record(), racedata::Special::metesVolants).front();
    const QString leftSecond = "2º: " + text::bibHasMovedUp.with(2, 1);
    const struct {
        const char* typed;
        const char* stored;
        QString message;
    } cases[] = {
        {"2\n1\n3\n", "2,1,3", ""},
        {"3\n1\n2\n", "3,1,2", ""},
        {"4\n1\n2\n", "4,1,2", ""},
        {"2\n", "2,,3", leftSecond},
        {"1\n1\n", "1,2,3", "2º: El dorsal 1 ja està entrat"},
        {"77\n", "1,2,3", "1º: El dorsal 77 no està inscrit."},
        {"77", "1,2,3", "1º: El dorsal 77 no està inscrit."},
        {"2", "2,,3", leftSecond},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.typed);
        racedata::PassOrder{pass.title, {{"1", 5}, {"2", 3}, {"3", 1}}}.write(race_->file(pass.fileName()));
        test::click(*window_, "Toolbar1(21)");
        QPointer<QWidget> window = &test::opened("FormEntradaClass");
        test::press(Qt::Key_Down);
        test::typeOn(c.typed);
        if (!QString(c.typed).endsWith(u'\n'))
            EXPECT_FALSE(window->close()) << "nobody has read the message";
        EXPECT_EQ(test::control<QLabel>(*window, "message").text(), c.message);
        QStringList shown;
        for (const char* place : {"Text1(1)", "Text1(2)", "Text1(3)"})
            shown.append(test::control<QLineEdit>(*window, place).text());
        EXPECT_TRUE(window->close());
        EXPECT_EQ(storedAtPass(), c.stored);
        EXPECT_EQ(shown.join(u','), c.stored);
        test::waitUntil([&] { return !window; });
    }
}

TEST_F(FormEntradaTest, TwoComputersDoNotOverwriteEachOthersPasses)
{
    open(9, [](common::RegistreCursa& record) {
        record.puntsMetesVolants = "002050301";
        record.metesVolants = common::PassList{{{"Ombradell", ""}}}.text(common::PassList::Kind::plain);
    });
    const racedata::RacePass pass = racedata::passesOf(race_->record(), racedata::Special::metesVolants).front();
    const auto stored = [&] {
        const auto places = racedata::PassOrder::read(race_->file(pass.fileName()))->places;
        return places[0].dorsal + u' ' + places[1].dorsal;
    };
    common::Race elsewhere(installation(), race_->folder());
    PassEntry here(*race_, pass), idle(elsewhere, pass), late(elsewhere, pass);
    here.gravaPas();
    EXPECT_FALSE(platform::exists(race_->file(pass.fileName()))) << "so far somebody has only looked at it";
    here.comprobacions(0, "4");
    here.gravaPas();
    idle.gravaPas();
    EXPECT_EQ(stored(), "4 ") << "who has typed nothing stores nothing";
    EXPECT_EQ(idle.comprobacions(0, "9"), text::placeTakenElsewhere.with(9, 4)) << "he may not have seen it yet";
    EXPECT_EQ(idle.comprobacions(0, "9"), QString());
    late.comprobacions(0, "5");
    late.comprobacions(1, "6");
    late.gravaPas();
    EXPECT_EQ(stored(), "4 6");
    EXPECT_EQ(late.refusals(), QStringList("1º: " + text::placeTakenElsewhere.with(5, 4)));
    here.comprobacions(0, "7");
    late.comprobacions(1, "7");
    here.gravaPas();
    late.gravaPas();
    EXPECT_EQ(stored(), "7 6") << "one rider, entered at two places at once";
    EXPECT_EQ(late.refusals().last(), "2º: El dorsal 7 ja està entrat");
    elsewhere.changeRecord([](auto& record) { record.puntsMetesVolants = "002090301"; });
    late.comprobacions(1, "8");
    EXPECT_THROW(late.gravaPas(), platform::Failure) << "its points are no longer those of the race";
}

TEST_F(FormEntradaTest, WhoStoodBehindTheLastPlaceOfAPassWaitsForAScaleThatHasIt)
{
    open(9, [](common::RegistreCursa& record) {
        record.metesVolants = common::PassList{{{"Ombradell", ""}}}.text(common::PassList::Kind::plain);
    });
    const auto enter = [&](const char* scale, const QStringList& bibs) {
        race_->changeRecord([&](auto& record) { record.puntsMetesVolants = scale; });
        PassEntry entry(*race_, racedata::passesOf(race_->record(), racedata::Special::metesVolants).front());
        for (int place = 0; place < bibs.size(); ++place)
            entry.comprobacions(size_t(place), bibs[place]);
        entry.gravaPas();
        QStringList places;
        for (const PassEntry::Place& place : entry.places())
            places.append(place.dorsal);
        return places.join(u' ');
    };
    enter("003050301", {"4", "5", "6"});
    EXPECT_EQ(enter("001050301", {"7"}), "7");
    EXPECT_EQ(enter("003050301", {}), "7 5 6");
}

TEST_F(FormEntradaTest, AnOpenPassHasEachBibOnTheDiskAndFollowsTheRiders)
{
    openWithPass();
    test::click(*window_, "Toolbar1(21)");
    QWidget& pass = test::opened("FormEntradaClass");
    const auto box = [&](int place) { return test::control<QLineEdit>(pass, QString("Text1(%1)").arg(place)).text(); };
    test::type(pass, "Text1(1)", "4");
    test::press(Qt::Key_Tab);
    test::typeOn("7\n");
    EXPECT_EQ(storedAtPass(), "4,7,") << "with the first, which was left without Enter";
    test::press(Qt::Key_Up);
    test::press(Qt::Key_Delete);
    test::press(Qt::Key_Up);
    test::typeOn("7\n");
    EXPECT_EQ(storedAtPass(), "7,,") << "a bib that was wiped out is free for another place";

    common::Race elsewhere(installation(), race_->folder());
    elsewhere.store(common::Change::riders, [](platform::Transaction& transaction) {
        racedata::FilesByBib files(transaction);
        transaction.run("UPDATE master SET dorsal=dorsal+20 WHERE dorsal IN (5,7)");
        files.follow();
    });
    test::typeOn("2");
    race_->lookForForeignChanges();
    EXPECT_EQ(box(1), "27");
    test::typeOn("5\n");
    EXPECT_EQ(storedAtPass(), "27,25,") << "the bib that was being typed, of a rider who has just got it";
}

TEST_F(FormEntradaTest, TheScreenCountsTheBonusOfAPassLikeAFinish)
{
    const test::Season tour = [&] {
        test::Season made(installation(), test::Season::Kind::stages);
        made.set([](common::RegistreChallenge& series) { series.bonifMetesVolants = "03"; });
        made.addRace({test::timed(1, 1, "03:00:00"), test::timed(2, 2, "03:00:10")});
        made.addRace({test::timed(1, 1, "02:00:00"), test::timed(2, 2, "02:00:00")}, {}, [](auto& record) {
            record.clasMetesVolants = record.fitxersMetesVolants = "S";
            record.puntsMetesVolants = "00103";
            record.metesVolants = common::PassList{{{"Ombradell", ""}}}.text(common::PassList::Kind::plain);
        });
        return made;
    }();
    race_ = tour.race(2);
    window_ = std::make_unique<FormEntrada>(race_, platform::Reply<common::NextJob>(&opener_, [](const auto&) {}));
    test::show(*window_);
    const auto general = [&] {
        const platform::Database screens(platform::joined(installation().folders().transferencia, files::raceDatabase));
        const auto times = screens.read("SELECT tempsGen FROM Master_Challenge ORDER BY dorsal", {},
            [](const platform::Row& row) { return row.text(0); });
        return QStringList(times.begin(), times.end()).join(u' ');
    };
    test::Clerk clerk;
    clerk.answers(text::activarPantalla, Answer::second);
    window_->findChild<QAction*>("Command4")->trigger();
    test::waitUntil([&] { return general() == "05:00:00 05:00:10"; });

    test::click(*window_, "Toolbar1(21)");
    QWidget& pass = test::opened("FormEntradaClass");
    test::type(pass, "Text1(1)", "2\n");
    pass.close();
    test::waitUntil([&] { return general() == "05:00:00 05:00:07"; });
    EXPECT_EQ(general(), "05:00:00 05:00:07");
    EXPECT_EQ(ridersOf(*race_)[1].bonifTemps, "00:00:03");
}

TEST_F(FormEntradaTest, AFinishComesFromAFileAndTheRuleOf80PercentFromItsList)
{
    open(9);
    const QString file = race_->file("finish.csv");
    platform::writeLines(file, {"4;01:00:00;000;0", "77;01:00:01;000;0", "2;01:00:02;000;0"});
    test::Clerk clerk;
    clerk.answers(text::finishesByBibExplained, Answer::ok);
    clerk.chooses(text::fileToImport, platform::realPath(file));
    window_->findChild<QAction*>("finishesByBib")->trigger();
    EXPECT_EQ(stored(), "4 00:00, 2 00:02");
    EXPECT_TRUE(window_->said().contains(text::nextHaveTheTimeOfTheLast)) << window_->said().toStdString();
    QWidget& report = test::opened("Frame3");
    EXPECT_TRUE(test::control<QListWidget>(report, "List6").item(0)->text().contains("77"));
    report.close();

    window_->findChild<QAction*>("Command2(0)")->trigger();
    QWidget& list = test::opened("Frame10");
    test::typeOn("4\n3\n12\n6\n\n");
    EXPECT_EQ(test::control<platform::Grid>(list, "List2").model()->rowCount(), 2);
    // Too long for a bib, and then for laps.
    test::typeOn("99999999999\n1\n99999\n");
    EXPECT_EQ(test::control<platform::Grid>(list, "List2").model()->rowCount(), 2);
    test::click(list, "Command18(1)");
    EXPECT_EQ(stored(), "4 00:00, 2 00:02, 3 99:99, 6 99:99");
}

TEST_F(FormEntradaTest, StartOffsetsAreAskedAboutOnlyWhileSomeAreLeft)
{
    open(3);
    race_->store(common::Change::riders,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET difTemps='0:05:00'"); });
    keys("2\n010500\n");
    test::Clerk clerk;
    clerk.answers(text::estaOpcioRestaraIndividualmentTempsShagi, Answer::ok);
    window_->findChild<QAction*>("Command2(6)")->trigger();
    EXPECT_EQ(stored(), "2 00:00");
    window_->findChild<QAction*>("Command2(6)")->trigger();
    EXPECT_EQ(stored(), "2 00:00");
    EXPECT_TRUE(window_->said().startsWith(text::noOffsetIsLeft));
}

TEST_F(FormEntradaTest, OnceOffsetsAreTakenOffAWholeTimeIsTheClocksAndACorrectedOneIsListed)
{
    open(4);
    race_->store(common::Change::riders,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET difTemps='0:05:00'"); });
    keys("1\n013500\n2\n014000\n");
    test::Clerk clerk;
    clerk.answers(text::estaOpcioRestaraIndividualmentTempsShagi, Answer::ok);
    window_->findChild<QAction*>("Command2(6)")->trigger();
    keys("3\n");
    EXPECT_EQ(typed("Text2"), "01:35:00");
    for (int figure = 0; figure < 2; ++figure)
        test::press(Qt::Key_Backspace);
    keys("07\n");
    EXPECT_EQ(stored(), "1 30:00, 2 35:00, 3 35:07");
    clerk.answers(text::aquestTempsEsInferiorAAnterior, Answer::ok);
    keys("4\n013509\n");
    EXPECT_EQ(stored(), "1 30:00, 2 35:00, 3 35:07, 4 30:09");

    press(grid("DataGrid1"), 0, false);
    test::click(*window_, "Toolbar1(7)");
    EXPECT_EQ(typed("Text2"), "01:30:00");
    for (int figure = 0; figure < 5; ++figure)
        test::press(Qt::Key_Backspace);
    keys("3400\n");
    EXPECT_EQ(stored(), "1 34:00, 2 35:00, 3 35:07, 4 30:09");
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

TEST_F(FormEntradaTest, WhereNoStartOffsetIsLeftTheRacesAreNamedThatStillHaveSome)
{
    open(4, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    race_->store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET retirat='',temps='01:05:00',arribada=1");
        transaction.run("UPDATE master SET difTemps='0:05:00' WHERE categoria='SUB23'");
    });
    test::click(*window_, "Command5(1)");
    window_->findChild<QAction*>("Command2(6)")->trigger();
    EXPECT_EQ(window_->said(),
        text::noOffsetIsLeft + u'\n' + text::offsetsByCategory.with("ELITE 0:00:00") + u'\n'
            + text::offsetsLeftInOtherRaces.with(2));
}

TEST_F(FormEntradaTest, TheListOf80PercentNamesTheCategoryThatTheRaceDoesNotAdmit)
{
    open(3, [](common::RegistreCursa& record) {
        record.categoriesProva = "'ELITE')";
        record.grup(1).voltes = 9;
    });
    window_->findChild<QAction*>("Command2(0)")->trigger();
    auto& list = dynamic_cast<platform::Window&>(test::opened("Frame10"));
    test::typeOn("\n");
    EXPECT_EQ(list.said(), "") << "an Enter too many";
    test::typeOn("2\n");
    EXPECT_EQ(list.said(), text::riderIsNotAdmitted.with("El dorsal 2", "SUB23"));
    test::typeOn("1\n"); // the laps that he lost
    EXPECT_EQ(list.said(), text::lapsBehindRefusedBib.with(2, 1));
    EXPECT_TRUE(test::find(list, "Text5(0)")->hasFocus());
}

TEST_F(FormEntradaTest, WhoIsChosenWhileDiplomasAreOnGetsOne)
{
    open(5);
    keys("4\n032726\n");
    window_->findChild<QAction*>("Check1")->trigger();
    press(grid("DataGrid1"), 0, true);
    EXPECT_EQ(test::control<QLabel>(test::opened("Diploma"), "bandDetail").text(), "Iván Muñoz Vidal");
    test::press(Qt::Key_Escape);
    EXPECT_EQ(stored(), "4 27:26");
}

TEST_F(FormEntradaTest, TheDiplomaOfARelayTeamNamesItsRiders)
{
    open(3,
        [this](common::RegistreCursa& record) { record.modalitat = installation().word(common::RaceType::teamRelay); });
    race_->store(common::Change::riders, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET dorsal=7,copa=substr('cab',id,1)");
    });
    keys("7\n032726\n");
    window_->findChild<QAction*>("Check1")->trigger();
    press(grid("DataGrid1"), 0, true);
    EXPECT_EQ(test::control<QLabel>(test::opened("Diploma"), "bandDetail").text(), "Roca, Güell, Vidal");
}

}
