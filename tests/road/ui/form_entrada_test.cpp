#include "platform/texts.h"
#include "platform/ui/grid.h"
#include "racedata/ranking/arrivals.h"
#include "road/texts.h"
#include "road/ui/form_entrada.h"
#include "road/ui/form_entrada_class.h"
#include "support/clerk.h"
#include "support/hands.h"
#include "support/office.h"

#include <QAction>
#include <QLineEdit>

namespace road {

using platform::Answer;

class FormEntradaTest : public test::Office {
protected:
    void open(int riders, const std::function<void(common::RegistreCursa&)>& settings = {})
    {
        race_ = race(riders);
        if (settings)
            race_->changeRecord(settings);
        const platform::Reply<common::NextJob> closed(
            &opener_, [this](const common::NextJob& next) { next_ = next.job; });
        window_ = std::make_unique<FormEntrada>(race_, closed);
        test::show(*window_);
    }

    /// Keys go to whatever has the focus; "\n" is Enter.
    void keys(const QString& typed)
    {
        for (const QChar key : typed)
            test::press(key == u'\n' ? Qt::Key_Return : Qt::Key(key.unicode()));
    }

    QString stored()
    {
        QStringList bibs;
        race_->database().each("SELECT dorsal,temps FROM master WHERE retirat='' ORDER BY arribada", {},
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
        if (twice)
            QTest::mouseDClick(list.viewport(), Qt::LeftButton, {}, place);
    }

    QWidget opener_;
    std::shared_ptr<common::Race> race_;
    std::unique_ptr<FormEntrada> window_;
    common::Job next_ = common::Job::raceData;
};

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
    EXPECT_TRUE(window_->said().isEmpty());
    EXPECT_EQ(stored(), "4 27:26, 11 27:26, 7 27:28, 2 27:30");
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
        EXPECT_EQ(window_->said(), QString(text::databaseBusy));
        EXPECT_EQ(typed("Text1(0)") + u' ' + typed("Text2"), "7 03:27:30");
    }
    keys("\n");
    EXPECT_EQ(stored(), "4 27:26, 8 27:27, 7 27:30");
}

TEST_F(FormEntradaTest, LeavingNamesTheNextJobAndKeepsACopy)
{
    open(5);
    keys("4\n032726\n");
    test::click(*window_, "Command2(3)");
    window_.reset();
    EXPECT_EQ(next_, common::Job::classifications);
    EXPECT_FALSE(race_->database().hasTable("copiaSegAutomaticaMaster"));

    open(5);
    keys("4\n032726\n");
    test::click(*window_, "Command2(4)");
    window_.reset();
    EXPECT_EQ(next_, common::Job::none);
    EXPECT_TRUE(race_->database().hasTable("copiaSegAutomaticaMaster"));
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
    test::click(*pass, "Command1(1)");
    const auto second = [] {
        QWidget* active = QApplication::activeWindow();
        return active && active->windowTitle().contains("Puigdaura");
    };
    test::waitUntil(second);
    ASSERT_TRUE(second());
    QApplication::activeWindow()->close();
    const auto order = racedata::PassOrder::read(race_->file("MV1 -  Ombradell.pas"));
    ASSERT_TRUE(order);
    EXPECT_EQ(order->places, (std::vector<racedata::PassOrder::Place>{{"4", 5}, {"7", 3}, {"", 1}}));
    EXPECT_TRUE(racedata::PassOrder::read(race_->file("MV2 -  Puigdaura.pas")));
    EXPECT_FALSE(racedata::PassOrder::read(race_->file("MV3 -  Vallserena.pas")));
}

}
