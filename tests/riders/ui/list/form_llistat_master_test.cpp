#include "riders/ui/list/form_llistat_master.h"

#include "capture/texts.h"
#include "common/values/names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/workbook.h"
#include "platform/texts.h"
#include "printing/texts.h"
#include "racedata/backups.h"
#include "racedata/ranking/passes.h"
#include "racedata/texts.h"
#include "racedata/timing/chip_reads.h"
#include "riders/teams/cup_entries.h"
#include "riders/texts.h"
#include "support/desk/busy_official.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "support/office.h"
#include "support/series/season.h"
#include "support/set_clock.h"

#include <QAction>
#include <QComboBox>
#include <QDir>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QMenuBar>
#include <QTableView>
#include <QTextEdit>
#include <QTimer>

namespace riders {

using namespace std::chrono_literals;
using platform::Answer;
using racedata::Rider;

class RiderListWindowTest : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        race_ = race(5);
        racedata::Masters masters(installation());
        masters.store([](platform::Transaction& transaction) {
            for (Rider rider : test::someRiders(7)) {
                rider.dorsal = rider.dorsal > 5 ? 0 : rider.dorsal;
                afegeixCorredor(transaction, racedata::principalMaster, rider);
            }
        });
    }

    void open()
    {
        window_ = std::make_unique<FormLlistatMaster>(
            race_, platform::Reply<common::NextJob>(), nullptr, common::Handover(), clock_);
        test::show(*window_);
        clock_.pass(1s); // nobody types sooner
    }

    QTableView& grid() { return test::control<QTableView>(*window_, "DataGrid1"); }

    /// Bib and name of the current row.
    QString current()
    {
        const auto cell = [this](int column) {
            return grid().model()->index(grid().currentIndex().row(), column).data().toString();
        };
        return cell(1) + u' ' + cell(2);
    }

    QString bibs()
    {
        QStringList all;
        for (const Rider& rider : ridersOf(*race_))
            all.append(QString::number(rider.dorsal));
        return all.join(u' ');
    }

    void choose(const QString& menuEntry) { test::command(*window_, menuEntry); }

    test::SetClock clock_;
    std::shared_ptr<common::Race> race_;
    std::unique_ptr<FormLlistatMaster> window_;
};

TEST_F(RiderListWindowTest, AChipIsSeenWholeAndWhoeverGetsAnothersIsToldThatThePassesStayUntilTheyAreReadAgain)
{
    race_->store(common::Change::riders, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET nTransponder='3005FB63AC1F200' || dorsal");
        transaction.run(
            "INSERT INTO xips1 (xip, temps, dorsal, volta) VALUES ('3005FB63AC1F2002 ', '00:10:00:000 ', 2, 1)");
    });
    test::Clerk clerk;
    open();
    test::click(*window_, "Command29(1)");
    const QAbstractItemModel& list = *grid().model();
    int column = 0;
    while (column < list.columnCount() && list.index(0, column).data() != "3005FB63AC1F2001")
        ++column;
    EXPECT_LT(grid().fontMetrics().horizontalAdvance("3005FB63AC1F2001") + 6, grid().columnWidth(column));

    for (const auto& [bib, chip, told] :
        {std::tuple("1", "3005FB63AC1F2002", true), {"3", "3005FB63AC1F2009", false}}) {
        test::type(*window_, "Text1", bib + QString("\n"));
        clerk.enters(text::cambiarNumeroDeTransponderAlCorredor, chip);
        test::click(*window_, "Toolbar1(12)");
        EXPECT_EQ(window_->said().contains(text::chipWasReadForOthers.with("2", bib, text::conectar)), told);
    }
}

TEST_F(RiderListWindowTest, AChipThatIsChangedDuringATimeTrialTellsThatItsReadsHaveToBeTakenAgain)
{
    race_->store(common::Change::riders, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET tempsSortida='00:0' || dorsal || ':00:000'");
    });
    platform::writeLines(race_->file(racedata::chipReadsFile), {"1,0,0,00:02:30:000,0,00:02:30:000"});
    test::Clerk clerk;
    open();
    for (const auto& [bib, told] : {std::pair("2", true), {"3", false}}) {
        test::type(*window_, "Text1", bib + QString("\n"));
        clerk.enters(text::cambiarNumeroDeTransponderAlCorredor, QString("T%1").arg(bib));
        test::click(*window_, "Toolbar1(12)");
        const QString words = text::chipsWereReadSinceStart.with(bib, text::captureChips, text::conectar);
        EXPECT_EQ(window_->said().contains(words), told) << bib;
    }
}

TEST_F(RiderListWindowTest, ASmallScreenShowsFifteenRiders)
{
    open();
    window_->resize(1366, 720);
    test::waitUntil([&] { return grid().viewport()->height() >= 15 * grid().rowHeight(0); });
    EXPECT_EQ(window_->height(), 720);
}

TEST_F(RiderListWindowTest, RidersAreTypedOneAfterTheOther)
{
    test::Clerk clerk;
    open();
    clerk.enters(text::canviarElDorsalAlCorredor, "3"); // taken
    clerk.enters(text::canviarElDorsalAlCorredor, "33");
    test::type(*window_, "TexteEntrada", "10000006\n");
    EXPECT_EQ(current(), "33 Puig Vidal, Jan");
    EXPECT_TRUE(test::find(*window_, "TexteEntrada")->hasFocus());

    clerk.answers(text::jaEstaInscritVolsMarcarCom, Answer::yes);
    test::type(*window_, "TexteEntrada", "10000002\n");
    EXPECT_EQ(current(), "2 Roca Vidal, Marc");
    EXPECT_EQ(ridersOf(*race_)[1].preinscrito, "X");

    clerk.enters(text::canviarElDorsalAlCorredor, "34");
    test::type(*window_, "TexteEntrada", "cos\n");
    test::opened("FormSelCognoms");
    test::typeOn("57\n"); // the next one, who chooses nobody
    clock_.pass(400ms);
    test::press(Qt::Key_Return);
    test::waitUntil([&] { return ridersOf(*race_).size() == 7; });
    EXPECT_EQ(current(), "34 Costa Vidal, Biel");
    EXPECT_EQ(test::control<QLineEdit>(test::opened("FormEntradaDades"), "Texto(0)").text(), "57");
}

TEST_F(RiderListWindowTest, LettersThatWereToFindSomebodyInAListAreNotOfTheNextRider)
{
    test::Clerk clerk;
    open();
    clerk.enters(text::canviarElDorsalAlCorredor, "34");
    test::type(*window_, "TexteEntrada", "cos\n");
    QWidget& picker = test::opened("FormSelCognoms");
    test::typeOn("bi");
    test::click(picker, "Command1");
    test::waitUntil([&] { return test::find(*window_, "TexteEntrada")->hasFocus(); });
    EXPECT_EQ(current(), "34 Costa Vidal, Biel");
    EXPECT_EQ(test::control<QLineEdit>(*window_, "TexteEntrada").text(), "");
}

TEST_F(RiderListWindowTest, AWarningGoesWithTheNextEntryAndARefusalStaysToBeRead)
{
    race_->store(common::Change::riders, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET codiUCI='ESP20000101' WHERE dorsal=1");
    });
    racedata::Masters(installation()).store([](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET codiUCI='ESP20000101' WHERE llicencia='10000006'");
        transaction.run("UPDATE master SET DNI='40000002' WHERE llicencia='10000007'");
    });
    test::Clerk clerk;
    open();
    test::type(*window_, "TexteEntrada", "10000007\n");
    const QString refusal = window_->said();
    EXPECT_FALSE(refusal.isEmpty());
    clerk.enters(text::canviarElDorsalAlCorredor, "33");
    test::type(*window_, "TexteEntrada", "10000006\n");
    EXPECT_TRUE(window_->said().startsWith(refusal + u'\n')) << window_->said().toStdString();
    clerk.answers(text::jaEstaInscritVolsMarcarCom, Answer::yes);
    test::type(*window_, "TexteEntrada", "10000002\n");
    EXPECT_EQ(window_->said(), refusal);
}

TEST_F(RiderListWindowTest, TheSecondEnterOfAScannerAsksForNoNewRider)
{
    test::Clerk clerk;
    open();
    clerk.enters(text::canviarElDorsalAlCorredor, "33");
    test::type(*window_, "TexteEntrada", "10000006\n\n");
    EXPECT_TRUE(test::find(*window_, "TexteEntrada")->hasFocus());
    EXPECT_EQ(current(), "33 Puig Vidal, Jan");
    clock_.pass(400ms);
    test::typeOn("\n");
    test::opened("FormEntradaDades");
}

TEST_F(RiderListWindowTest, AnEnterTooManyLeavesWhatThereIsToRead)
{
    racedata::Masters(installation()).store([](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET DNI='40000002' WHERE llicencia='10000007'");
    });
    open();
    test::type(*window_, "TexteEntrada", "10000007\n");
    const QString refusal = window_->said();
    EXPECT_FALSE(refusal.isEmpty());
    test::typeOn("\n");
    EXPECT_EQ(window_->said(), refusal) << "the second one of a scanner";
    clock_.pass(20s);
    test::typeOn("\n");
    const QPointer<QWidget> form = &test::opened("FormEntradaDades");
    test::press(Qt::Key_Escape);
    test::waitUntil([&] { return !form; });
    EXPECT_EQ(window_->said(), refusal) << "behind a form that nobody wanted";
}

TEST_F(RiderListWindowTest, TheSecondEnterThatClosesAFormAsksForNoNewRider)
{
    open();
    test::type(*window_, "TexteEntrada", "41554339\n");
    QWidget& form = test::opened("FormEntradaDades");
    clock_.pass(10s);
    test::find(form, "botoNoValidar")->setFocus();
    test::press(Qt::Key_Return);
    test::waitUntil([&] { return test::find(*window_, "TexteEntrada")->hasFocus(); });
    test::typeOn("\n\n");
    EXPECT_FALSE(QApplication::activeModalWidget());
    clock_.pass(400ms);
    test::press(Qt::Key_Return);
    test::opened("FormEntradaDades");
}

TEST_F(RiderListWindowTest, WhoIsScannedWhileSomethingElseIsInFrontIsEnteredAllTheSame)
{
    test::Clerk clerk;
    open();
    clerk.enters(text::canviarElDorsalAlCorredor, "10000007"); // under the question for the bib of the one before
    clerk.enters(text::canviarElDorsalAlCorredor, "34");
    test::type(*window_, "TexteEntrada", "10000006\n");
    test::waitUntil([&] { return bibs() == "1 2 3 4 5 6 34"; });

    test::type(*window_, "TexteEntrada", "99999999X\n");
    QWidget& form = test::opened("FormEntradaDades");
    clerk.answers(text::jaEstaInscritVolsMarcarCom, Answer::yes);
    const QString proposed = test::control<QLineEdit>(form, "Texto(0)").text();
    test::type(form, "Texto(0)", "10000002\n\n");
    EXPECT_EQ(test::control<QLineEdit>(form, "Texto(0)").text(), proposed);
    EXPECT_TRUE(test::find(form, "Texto(0)")->hasFocus());
    test::click(form, "botoNoValidar");
    test::waitUntil([&] { return ridersOf(*race_)[1].preinscrito == "X"; });
}

TEST_F(RiderListWindowTest, OfThoseWhoWaitOnlyTheLastIsAskedForHisBib)
{
    test::Clerk clerk;
    open();
    test::type(*window_, "TexteEntrada", "99999999X\n");
    QWidget& form = test::opened("FormEntradaDades");
    test::type(form, "Texto(0)", "10000006\n10000007\n");
    clerk.enters(text::canviarElDorsalAlCorredor, "34");
    test::click(form, "botoNoValidar");
    test::waitUntil([&] { return bibs() == "1 2 3 4 5 6 34"; });
}

TEST_F(RiderListWindowTest, ABibThatWaitsBehindALicenceBelongsToIt)
{
    test::Clerk clerk;
    open();
    clerk.enters(text::canviarElDorsalAlCorredor, "34");
    test::type(*window_, "TexteEntrada", "cos\n");
    test::opened("FormSelCognoms");
    test::typeOn("10000006\n33\n41554339\n57\n");
    clock_.pass(400ms);
    test::press(Qt::Key_Return);
    QWidget& form = test::opened("FormEntradaDades");
    EXPECT_EQ(bibs(), "1 2 3 4 5 34 33");
    EXPECT_EQ(test::control<QLineEdit>(form, "Texto(0)").text(), "57");
    test::typeOn("41554340\n58\n");
    EXPECT_EQ(dynamic_cast<platform::Window&>(form).said(), text::ridersWait.with(2, "41554340, 58"));
    test::click(form, "botoNoValidar");
    test::waitUntil([&] { return QApplication::activeModalWidget() && QApplication::activeModalWidget() != &form; });
    EXPECT_EQ(test::control<QLineEdit>(test::opened("FormEntradaDades"), "Texto(0)").text(), "58");
}

TEST_F(RiderListWindowTest, ANameThatIsTypedForTheBibOfANewRiderIsHis)
{
    open();
    test::type(*window_, "TexteEntrada", "41554339\n");
    QWidget& form = test::opened("FormEntradaDades");
    test::typeOn("3\njoan maria\nfont\n"); // the bib is taken
    EXPECT_EQ(test::control<QLineEdit>(form, "Texto(0)").text(), "6");
    EXPECT_EQ(test::control<QLineEdit>(form, "Texto(1)").text(), "Joan Maria");
    EXPECT_EQ(test::control<QLineEdit>(form, "Texto(2)").text(), "FONT");
    test::click(form, "Command3"); // fills the rest
    test::click(form, "botoValidarDades");
    EXPECT_EQ(bibs(), "1 2 3 4 5 6");
    const QString told = text::otherBibInEvent.with("FONT, Joan Maria", 3, 6); // he may wear another one
    EXPECT_EQ(window_->said(), told);
    test::type(*window_, "TexteEntrada", "41554340\n");
    test::click(test::opened("FormEntradaDades"), "botoNoValidar");
    test::waitUntil([&] { return window_->said() == told; });
}

TEST_F(RiderListWindowTest, WhoseBibWasRefusedLeavesTheNextOneHisAndIsNamedUntilHeHasOne)
{
    test::Clerk clerk;
    open();
    clerk.enters(text::canviarElDorsalAlCorredor, "3"); // taken
    clerk.enters(text::canviarElDorsalAlCorredor, "10000007");
    clerk.enters(text::canviarElDorsalAlCorredor, "6");
    test::type(*window_, "TexteEntrada", "10000006\n");
    test::waitUntil([&] { return bibs() == "1 2 3 4 5 0 6"; });
    const QString refused = text::refusedABib.with("Puig, Jan (3)");
    EXPECT_EQ(window_->said(), refused);

    clock_.pass(60s);
    clerk.answers(text::jaEstaInscritVolsMarcarCom, Answer::yes);
    test::type(*window_, "TexteEntrada", "10000002\n");
    EXPECT_EQ(window_->said(), refused);
    race_->store(common::Change::riders,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET dorsal=33 WHERE dorsal=0"); });
    clerk.answers(text::jaEstaInscritVolsMarcarCom, Answer::yes);
    test::type(*window_, "TexteEntrada", "10000002\n");
    EXPECT_EQ(window_->said(), "");
}

TEST_F(RiderListWindowTest, WhatIsToldOfABibIsForgottenOnceItHasAnotherWearer)
{
    test::Clerk clerk;
    open();
    clerk.enters(text::canviarElDorsalAlCorredor, {});
    test::type(*window_, "TexteEntrada", "10000006\n");
    const QString told = text::enteredAllTheSame.with("Puig, Jan", 6);
    EXPECT_TRUE(window_->said().contains(told)) << window_->said().toStdString();
    race_->store(common::Change::riders,
        [](platform::Transaction& transaction) { transaction.run("DELETE FROM master WHERE llicencia='10000006'"); });
    clerk.enters(text::canviarElDorsalAlCorredor, "6");
    test::type(*window_, "TexteEntrada", "10000007\n");
    EXPECT_FALSE(window_->said().contains(told)) << window_->said().toStdString();
    EXPECT_EQ(bibs(), "1 2 3 4 5 6");
}

TEST_F(RiderListWindowTest, WhoseBibInTheMasterIsGivenToAnotherRiderIsNamedAsLongAsHeIsNotEntered)
{
    racedata::Masters(installation()).store([](platform::Transaction& transaction) {
        transaction.run("UPDATE MASTER SET dorsal=9 WHERE id=7");
        transaction.run("UPDATE MASTER SET dorsal=0 WHERE id=5");
    });
    race_->store(common::Change::riders,
        [](platform::Transaction& transaction) { transaction.run("DELETE FROM master WHERE id=5"); });
    test::Clerk clerk;
    open();
    clerk.enters(text::canviarElDorsalAlCorredor, "9"); // typed for the next one
    test::type(*window_, "TexteEntrada", "10000006\n");
    const QString told = text::bibIsAnothersInMaster.with(9, "Costa, Biel", "Puig, Jan");
    EXPECT_TRUE(window_->said().startsWith(told)) << window_->said().toStdString();
    clerk.enters(text::canviarElDorsalAlCorredor, "8"); // nobody's
    test::type(*window_, "TexteEntrada", "10000005\n");
    EXPECT_EQ(window_->said().count("master"), 1) << window_->said().toStdString();
    EXPECT_EQ(bibs(), "1 2 3 4 9 8");
}

TEST_F(RiderListWindowTest, WhoIsTypedIntoAFormThatNobodyWantedIsEnteredAsIfItWereNotThere)
{
    open();
    test::type(*window_, "TexteEntrada", "\n");
    QWidget& unwanted = test::opened("FormEntradaDades");
    test::typeOn("41208696X\n");
    test::waitUntil([&] { return QApplication::activeWindow() != &unwanted && QApplication::activeModalWidget(); });
    QWidget& form = test::opened("FormEntradaDades");
    EXPECT_EQ(test::control<QLineEdit>(form, "Texto(5)").text(), "41208696X");
    test::click(form, "botoNoValidar");
}

TEST_F(RiderListWindowTest, BibsThatAreTypedBehindAnUnknownOneWaitForItsForm)
{
    test::Clerk clerk;
    open();
    test::type(*window_, "TexteEntrada", "778\n");
    platform::Window& form = dynamic_cast<platform::Window&>(test::opened("FormEntradaDades"));
    test::typeOn("3\n4\n");
    EXPECT_EQ(test::control<QLineEdit>(form, "Texto(0)").text(), "778");
    EXPECT_EQ(form.said(), text::ridersWait.with(2, "3, 4"));
    test::press(Qt::Key_Backspace);
    test::typeOn("788\n");
    EXPECT_EQ(test::control<QLineEdit>(form, "Texto(0)").text(), "788") << "a slip can be corrected";
    for (int rider = 0; rider < 2; ++rider)
        clerk.answers(text::jaEstaInscritVolsMarcarCom, Answer::yes);
    test::click(form, "botoNoValidar");
    test::waitUntil([&] { return ridersOf(*race_)[3].preinscrito == "X"; });
    EXPECT_EQ(ridersOf(*race_)[2].preinscrito, "X");
}

TEST_F(RiderListWindowTest, LicencesAndBibsThatAreTypedIntoTheFormOfAnUnknownOneStoreNobody)
{
    open();
    test::type(*window_, "TexteEntrada", "41554339\n");
    platform::Window& form = dynamic_cast<platform::Window&>(test::opened("FormEntradaDades"));
    test::typeOn("205\n41562249F\n206\n10000007\nroca\n207\n41601844\n208\n41609763A\n209\n41538492D\n210\n\n\n\n");
    EXPECT_EQ(bibs(), "1 2 3 4 5");
    EXPECT_TRUE(test::find(form, "Texto(1)")->hasFocus());
    const QString typed = test::control<QLineEdit>(form, "Texto(1)").text();
    EXPECT_EQ(typed, "41562249f 206 100000") << "as much as there is room for";
    EXPECT_EQ(form.said(), text::figuresInName.with(typed));

    test::control<QLineEdit>(form, "Texto(1)").selectAll();
    test::typeOn("jan\nPuig 2\n");
    EXPECT_TRUE(test::find(form, "Texto(2)")->hasFocus());

    for (const char* box : {"Texto(7)", "Texto(8)"}) {
        test::type(form, box, "41562249F\n206\nMartí\n\n");
        EXPECT_EQ(test::control<QLineEdit>(form, box).text().trimmed(), "41562249F 206 MARTÍ");
        EXPECT_TRUE(test::find(form, box)->hasFocus());
        test::type(form, box, "C.C. 1907\n");
        EXPECT_FALSE(test::find(form, box)->hasFocus());
    }
    test::click(form, "botoNoValidar");
}

TEST_F(RiderListWindowTest, WhoIsScannedUnderAWarningAboutTheNewOneIsEnteredAllTheSame)
{
    open();
    test::type(*window_, "TexteEntrada", "41554339\n");
    QWidget& form = test::opened("FormEntradaDades");
    for (const char* box : {"Texto(1)", "Texto(2)", "Texto(4)", "Texto(5)", "Texto(7)"})
        test::control<QLineEdit>(form, box).setText("nou");
    test::control<QLineEdit>(form, "Texto(6)").setText("ESP20240101"); // no category is for him
    test::choose(form, "ComboCategoria", test::control<QComboBox>(form, "ComboCategoria").itemText(0));
    const test::BusyOfficial official({[] { test::typeOn("10000002\n1000"); }});
    test::click(form, "botoValidarDades");
    test::waitUntil([&] { return ridersOf(*race_)[1].preinscrito == "X"; });
    EXPECT_EQ(official.asked().size(), 2) << official.asked().join('\n').toStdString();
    EXPECT_EQ(test::control<QLineEdit>(*window_, "TexteEntrada").text(), "1000");
}

TEST_F(RiderListWindowTest, WhoIsTypedWhileTheNewOneIsComparedWithTheMasterIsEnteredNext)
{
    test::Clerk clerk;
    open();
    test::type(*window_, "TexteEntrada", "41554339\n");
    platform::Window& form = dynamic_cast<platform::Window&>(test::opened("FormEntradaDades"));
    test::type(form, "Texto(4)", "10000006\n");
    test::control<QLineEdit>(form, "Texto(7)").setText("C.C. MAS");
    test::click(form, "botoValidarDades");
    QWidget& comparison = test::opened("taulaPresentacio");
    test::typeOn("10000007\n34\n");
    EXPECT_TRUE(form.said().endsWith(text::ridersWait.with(2, "10000007, 34"))) << form.said().toStdString();
    test::click(comparison, "Command2");
    test::waitUntil([&] { return bibs() == "1 2 3 4 5 6 34"; });
    EXPECT_EQ(bibs(), "1 2 3 4 5 6 34");
}

TEST_F(RiderListWindowTest, TheNumberBehindARefusedRiderIsNotHis)
{
    open();
    test::type(*window_, "TexteEntrada", "41554339\n");
    platform::Window& form = dynamic_cast<platform::Window&>(test::opened("FormEntradaDades"));
    for (const char* box : {"Texto(1)", "Texto(2)", "Texto(4)", "Texto(5)", "Texto(7)"})
        test::control<QLineEdit>(form, box).setText("nou");
    test::control<QLineEdit>(form, "Texto(6)").setText("ESP20000101");
    test::choose(form, "ComboCategoria", test::control<QComboBox>(form, "ComboCategoria").itemText(0));
    race_->store(common::Change::riders, // at another table
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET DNI='nou' WHERE dorsal=1"); });
    test::click(form, "botoValidarDades");
    const QStringList refusal = form.said().split(u'\n');
    test::typeOn("10000002\n57\n");
    EXPECT_EQ(form.said(),
        (QStringList{refusal.first(), text::ridersWait.with(2, "10000002, 57"), refusal.last()}.join(u'\n')));
    EXPECT_EQ(test::control<QLineEdit>(form, "Texto(5)").text(), "");
    test::type(form, "Texto(5)", "555");
    EXPECT_EQ(test::control<QLineEdit>(form, "Texto(5)").text(), "555") << "who chooses the box has looked";
    EXPECT_EQ(bibs(), "1 2 3 4 5");
}

TEST_F(RiderListWindowTest, WhoeverIsEnteredInAnOutgrownCategoryIsNamedOnceWhenTheListIsLeft)
{
    test::Clerk clerk;
    open();
    clerk.enters(text::canviarElDorsalAlCorredor, "33");
    test::type(*window_, "TexteEntrada", "10000006\n");
    clerk.reads(text::categoriesOutgrown.with("33 (SUB21)")); // the others were left so before
    window_->close();
    open();
    window_->close();
}

TEST_F(RiderListWindowTest, ABibTypedBehindSomebodyWhoIsEnteredAlreadyIsNobodyElses)
{
    open();
    const test::BusyOfficial official({[] { test::typeOn("57\n"); }});
    test::type(*window_, "TexteEntrada", "10000002\n");
    test::waitUntil([&] { return ridersOf(*race_)[1].preinscrito == "X"; });
    EXPECT_TRUE(window_->said().contains(text::bibNotGiven.with("10000002", "57"))) << window_->said().toStdString();
    EXPECT_EQ(bibs(), "1 2 3 4 5");
}

TEST_F(RiderListWindowTest, ANameThatIsTypedOverTheListIsTheNextRider)
{
    open();
    grid().setFocus();
    test::typeOn("r");
    EXPECT_EQ(current(), "2 Roca Vidal, Marc");
    test::typeOn("oca");
    EXPECT_EQ(test::control<QLineEdit>(*window_, "TexteEntrada").text(), "roca");
}

TEST_F(RiderListWindowTest, ABibThatIsAcceptedWhileAnotherTableTakesItGivesWayToTheNext)
{
    struct SecretaryAtTwoTables : platform::Operator {
        std::shared_ptr<common::Race> race;
        std::optional<QString> enter(QWidget*, const platform::TextQuestion& question) override
        {
            race->store(common::Change::riders, [&](platform::Transaction& transaction) {
                transaction.run("UPDATE master SET dorsal=? WHERE id=5", {question.preset});
            });
            return question.preset;
        }
    };
    open();
    SecretaryAtTwoTables secretary;
    secretary.race = race_;
    platform::seat(&secretary);
    test::type(*window_, "TexteEntrada", "10000006\n");
    platform::seat(nullptr);
    EXPECT_EQ(bibs(), "1 2 3 4 6 7");
    EXPECT_TRUE(window_->said().contains(text::otherBibInEvent.with("Puig, Jan", 6, 7)))
        << window_->said().toStdString();
}

TEST_F(RiderListWindowTest, WhoWearsATypedBibInAnotherRaceIsNamedUnlessEachRaceHasItsOwn)
{
    race_->changeRecord(
        [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE','SUB21')", "'SUB23')"); });
    race_->store({}, [](platform::Transaction& transaction) { // race 2 has 1 3 5
        transaction.run("UPDATE master SET dorsal=1 WHERE id=2");
        transaction.run("UPDATE master SET categoria='SUB23' WHERE id=3");
    });
    race_->cursaTriada = 1;
    test::Clerk clerk;
    open();
    for (const char* rider : {"10000007 5", "10000006 3"}) {
        clerk.enters(text::canviarElDorsalAlCorredor, QString(rider).section(u' ', 1));
        test::type(*window_, "TexteEntrada", QString(rider).section(u' ', 0, 0) + u'\n');
    }
    EXPECT_EQ(bibs(), "1 1 3 4 5 5 3");
    EXPECT_TRUE(window_->said().contains("5 - Serra,Àlex (Cursa 2)")) << window_->said().toStdString();
    EXPECT_FALSE(window_->said().contains("Güell"));
}

TEST_F(RiderListWindowTest, InASeriesNobodyGetsTheBibOfAnotherRiderWhoIsStillToCome)
{
    struct OfficialWhoLooksAtHisSheet : platform::Operator {
        void read(QWidget* window, const QString& message) override
        {
            QTimer::singleShot(0, [] {
                QWidget* box = QApplication::activeModalWidget();
                test::waitUntil([&] { return QApplication::activeWindow() == box; });
                test::typeOn("3\n");
            });
            Operator::read(window, message);
        }
    };
    test::Season cup(installation(), test::Season::Kind::points);
    cup.addRace({});
    cup.addRace({});
    racedata::Masters(cup.series().database().path()).store([](platform::Transaction& transaction) {
        for (Rider rider : test::someRiders(4))
            afegeixCorredor(transaction, racedata::principalMaster, rider);
    });
    race_ = cup.race(2);
    open();
    test::type(*window_, "TexteEntrada", "\n");
    QWidget& form = test::opened("FormEntradaDades");
    EXPECT_EQ(test::control<QLineEdit>(form, "Texto(0)").text(), "5");
    test::click(form, "botoNoValidar");

    race_->store(common::Change::riders, [](platform::Transaction& transaction) {
        for (const int bib : {1, 2}) {
            Rider newcomer;
            newcomer.cognom1 = "Nou";
            newcomer.categoria = "ELITE";
            newcomer.dorsal = bib;
            afegeixCorredor(transaction, "master", newcomer);
        }
    });
    {
        test::Clerk clerk;
        clerk.reads(text::bibIsWorn.with("Vidal, Oriol", 1, "Nou, "));
        clerk.enters(text::canviarElDorsalAlCorredor, "44");
        test::type(*window_, "TexteEntrada", "1\n");
        EXPECT_EQ(bibs(), "1 2 44");
    }
    OfficialWhoLooksAtHisSheet official;
    platform::seat(&official);
    test::type(*window_, "TexteEntrada", "2\n");
    test::waitUntil([&] { return ridersOf(*race_).size() == 5; });
    platform::seat(nullptr);
    EXPECT_EQ(bibs(), "1 2 44 0 3");
    EXPECT_TRUE(window_->said().startsWith(text::refusedABib.with("Roca, Marc (2)"))) << window_->said().toStdString();
}

TEST_F(RiderListWindowTest, ANumberGoesOnInItsBoxWhateverWasTouchedMeanwhile)
{
    test::Clerk clerk;
    open();
    test::type(*window_, "TexteEntrada", "1000");
    grid().setFocus();
    clerk.enters(text::canviarElDorsalAlCorredor, "33");
    test::typeOn("0006\n");
    EXPECT_EQ(current(), "33 Puig Vidal, Jan");
}

TEST_F(RiderListWindowTest, ABibFromTheWindowBeforeWaitsInTheEntryBox)
{
    FormLlistatMaster window(race_, {}, nullptr, {.dorsal = 57});
    test::show(window);
    EXPECT_EQ(test::control<QLineEdit>(window, "TexteEntrada").selectedText(), "57");
}

TEST_F(RiderListWindowTest, TheRiderBehindTakesThePlaceOfADeletedOne)
{
    test::Clerk clerk;
    open();
    test::type(*window_, "Text1", "5\n");
    clerk.answers(text::compteContinuesBorrarasTotsCorredors, Answer::cancel);
    test::press(Qt::Key_Delete);
    EXPECT_EQ(current(), "5 Serra Vidal, Àlex");
    grid().clearSelection();
    clerk.answers(text::seraBorratDefinitivamentBaseDadesGeneral, Answer::ok);
    test::press(Qt::Key_Delete);
    EXPECT_EQ(current(), "4 Muñoz Vidal, Iván");
    test::press(Qt::Key_Home);
    QTest::keyClick(&grid(), Qt::Key_Down, Qt::ShiftModifier);
    clerk.answers(text::compteContinuesBorrarasTotsCorredors, Answer::ok);
    test::press(Qt::Key_Delete);
    EXPECT_EQ(ridersOf(*race_).size(), 2u);
    EXPECT_EQ(current().left(2), "3 ");
}

TEST_F(RiderListWindowTest, TheQuestionBeforeADeletionNamesWhoHasArrived)
{
    race_->store(common::Change::finishes,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET retirat='' WHERE dorsal=4"); });
    open();
    grid().setFocus();
    grid().selectAll();
    const test::BusyOfficial official({});
    test::press(Qt::Key_Delete);
    const QStringList question = official.asked().front().split(text::deletionTakesResults);
    ASSERT_EQ(question.size(), 2);
    EXPECT_EQ(question[1].trimmed().split(u'\n').size(), 1);
    EXPECT_TRUE(question[1].contains("Iván"));
}

TEST_F(RiderListWindowTest, WhoGetsAnotherBibAfterTheFinishIsToldToTakeHisArrivalAlong)
{
    race_->store(common::Change::finishes,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET retirat='' WHERE dorsal=1"); });
    test::Clerk clerk;
    open();
    for (const auto& [row, isTold] : {std::pair(1, false), {0, true}}) {
        grid().selectRow(row);
        clerk.enters(text::canviarElDorsalAlCorredor, QString::number(70 + row));
        test::click(*window_, "Toolbar1(10)");
        EXPECT_EQ(window_->said().contains(text::arrivalGoesWithRider), isTold) << row;
        test::click(*window_, "Toolbar1(10)");
    }
}

TEST_F(RiderListWindowTest, WhoRecoversACopyIsToldWhomItLacks)
{
    race_->store(common::Change::riders, [](platform::Transaction& transaction) {
        racedata::copiaSeguretatTaula(transaction, "master", racedata::manualBackup);
        Rider late = test::someRiders(6).back();
        afegeixCorredor(transaction, "master", late);
        transaction.run("UPDATE master SET id=id+100 WHERE dorsal>2"); // deleted and entered again
        transaction.run("UPDATE master SET retirat='F' WHERE dorsal IN (2,4)");
        transaction.run("UPDATE master SET retirat='R' WHERE dorsal=3");
    });
    const test::BusyOfficial official({});
    open();
    choose("actualM3(2)");
    const QStringList question = official.asked().value(0).split("\n\n");
    EXPECT_EQ(question.value(1), text::copyLacks.trimmed() + "\n6 - Puig Vidal, Jan");
    const QStringList arrived = question.value(2).split(u'\n');
    EXPECT_EQ(arrived.value(0), text::copyLacksArrival.trimmed());
    EXPECT_TRUE(arrived.value(1).startsWith("2 - ") && arrived.value(2).startsWith("4 - "));
    EXPECT_TRUE(question.value(3).startsWith(text::copyLacksWithdrawal.trimmed() + "\n3 - "));
    EXPECT_EQ(bibs(), "1 2 3 4 5");
}

TEST_F(RiderListWindowTest, ASelectionNeverPassesToOtherRiders)
{
    test::Clerk clerk;
    open();
    test::type(*window_, "Text1", "2\n");
    QTest::keyClick(&grid(), Qt::Key_Down, Qt::ShiftModifier);
    // Another computer, and everybody moves up a row.
    race_->store(common::Change::riders,
        [](platform::Transaction& transaction) { transaction.run("DELETE FROM master WHERE dorsal=1"); });
    clerk.answers(text::compteContinuesBorrarasTotsCorredors, Answer::ok);
    test::press(Qt::Key_Delete);
    EXPECT_EQ(bibs(), "2 4 5");
}

TEST_F(RiderListWindowTest, TheFirstEscWipesWhatWasRefused)
{
    racedata::Masters(installation()).store([](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET DNI='40000002' WHERE llicencia='10000007'");
    });
    open();
    test::type(*window_, "TexteEntrada", "10000007\n");
    ASSERT_NE(window_->said(), "");
    test::press(Qt::Key_Escape);
    EXPECT_EQ(window_->said(), "");
    EXPECT_EQ(test::control<QLineEdit>(*window_, "TexteEntrada").text(), "");
    EXPECT_TRUE(window_->isVisible());
    window_->report(text::backupMade);
    test::press(Qt::Key_Escape);
    EXPECT_FALSE(window_->isVisible());
}

TEST_F(RiderListWindowTest, TheRidersOfAFilterAreNumberedAlone)
{
    test::Clerk clerk;
    open();
    choose("menuEdicioFiltro(5)");
    clerk.enters(text::opcioPosaraPartirPosicioNoPodra, "101");
    clerk.answers(text::totsElsDorsalsCorrelatius, Answer::ok);
    choose("SubMenuModifDorsales(2)");
    EXPECT_EQ(bibs(), "101 2 3 102 5");
    EXPECT_TRUE(grid().hasFocus());
    test::press(Qt::Key_Escape);
    EXPECT_EQ(grid().model()->rowCount(), 5);
}

TEST_F(RiderListWindowTest, WhomTheRaceDoesNotAdmitIsFoundAndLosesHisBibToWhoRaces)
{
    race_->store(common::Change::riders, [](platform::Transaction& transaction) {
        posaCamp(transaction, "master", "categoria", "ZZZZZ", racedata::Condition::rider(2));
        posaCamp(transaction, "master", "categoria", "ZZZZZ", racedata::Condition::rider(5));
    });
    test::Clerk clerk;
    open();
    EXPECT_EQ(grid().model()->rowCount(), 3);
    clerk.answers(text::opcioPosaraCorrelatiusDesde1Tots, Answer::ok);
    choose("SubMenuModifDorsales(1)");
    EXPECT_EQ(bibs(), "1 0 2 3 5");
    EXPECT_TRUE(window_->said().contains(text::bibsLost.with(1))) << window_->said().toStdString();

    choose("menuEdicioFiltro(20)");
    EXPECT_EQ(grid().model()->rowCount(), 2);
}

TEST_F(RiderListWindowTest, ANewRiderGetsACategoryThatRacesOrTheOfficialHearsOfIt)
{
    const struct {
        const char* what;
        common::RaceCategory category;
        QStringList groups;
        int age;
        const char* proposed;
        const platform::Text* admission; ///< what the official hears, if anything
    } cases[] = {
        {"one race", common::RaceCategory::social, {}, 35, "MA-30", nullptr},
        {"two races", common::RaceCategory::social, {"'JUNIO')", "'ELITE')"}, 35, "ELITE", nullptr},
        {"two races, and none for him", common::RaceCategory::social, {"'JUNIO')", "'ELITE')"}, 20, "SUB23",
            &text::splitAgainToAdmit},
        {"groups of laps", common::RaceCategory::mountainBike, {"'ELITE','SUB23')", "'JUNIO')"}, 35, "ELITE", nullptr},
        {"no group for him", common::RaceCategory::mountainBike, {"'SUB23')"}, 35, "MA-30", &text::admittedBySettings},
    };
    for (const auto& [what, category, groups, age, proposed, admission] : cases) {
        SCOPED_TRACE(what);
        race_->changeRecord([&](common::RegistreCursa& record) {
            record.categoriaCursa = installation().word(category);
            record.numGrups = int(groups.size());
            for (int group = 0; group < record.numGrups; ++group)
                record.grup(group + 1).categories = groups[group];
        });
        open();
        choose("subMenuModif(8)");
        QWidget& form = test::opened("FormEntradaDades");
        for (const char* box : {"Texto(1)", "Texto(2)", "Texto(4)", "Texto(5)", "Texto(7)"})
            test::control<QLineEdit>(form, box).setText(QString("nou %1").arg(ridersOf(*race_).size()));
        test::type(form, "Texto(6)", QString("ESP%1\n").arg(race_->record().day().year() - age));
        test::click(form, "botoValidarDades");
        EXPECT_EQ(ridersOf(*race_).back().categoria, proposed);
        test::waitUntil([&] { return !window_->findChild<QWidget*>("FormEntradaDades"); });
        EXPECT_EQ(window_->said().isEmpty(), !admission) << window_->said().toStdString();
        if (admission)
            EXPECT_TRUE(window_->said().endsWith(*admission)) << window_->said().toStdString();
    }
}

TEST_F(RiderListWindowTest, WhereCategoriesRideTwiceARaceIsChosenFirst)
{
    test::Clerk clerk;
    race_->changeRecord([](common::RegistreCursa& record) { record.categoriesRepetides = "S"; });
    open();
    const auto isOpen = [&] {
        return std::pair(test::find(*window_, "TexteEntrada")->isEnabled(),
            window_->findChild<QMenu*>("menuEdicio")->menuAction()->isEnabled());
    };
    EXPECT_EQ(isOpen(), std::pair(false, false));
    test::click(*window_, "Command1(2)");
    EXPECT_EQ(isOpen(), std::pair(true, true));
    clerk.enters(text::canviarElDorsalAlCorredor, "");
    test::typeOn("10000006\n");
    EXPECT_EQ(ridersOf(*race_).back().numCursa, 2);
    EXPECT_EQ(grid().model()->rowCount(), 1);
}

TEST_F(RiderListWindowTest, TheChosenMasterServesTheEntryBoxAndStaysWithTheRace)
{
    racedata::Masters(installation()).store([](platform::Transaction& transaction) {
        Rider holder = test::someRiders(40).back();
        holder.categoria = "ELITE";
        afegeixCorredor(transaction, "MasterTORV", holder);
    });
    open();
    choose("subMasAct(2)");
    test::typeOn("40\n");
    EXPECT_EQ(bibs(), "1 2 3 4 5 40");
    EXPECT_EQ(racedata::masterOf(*race_).table, "MasterTORV");
}

TEST_F(RiderListWindowTest, WhoEmptiesTheListIsToldWhatStaysAtItsPassesUnlessAllIsOfAFormerRace)
{
    struct : test::Clerk {
        QString shown;
        Answer answer(QWidget* window, const platform::Question& question) override
        {
            shown = question.shown;
            return test::Clerk::answer(window, question);
        }
    } clerk;
    race_->changeRecord([](common::RegistreCursa& record) {
        record.clasMuntanya = "S";
        record.passosMuntanya = common::PassList{{{"Coll", "3ª"}}}.text(common::PassList::Kind::mountain);
    });
    open();
    const QString ofPasses = text::placesStayWithBibs.with(QString("Pas de muntanya 3ª : Coll"));
    for (const bool isEntered : {false, true}) {
        if (isEntered) {
            racedata::PassOrder{"Coll", {{"3", 9}}}.write(race_->file("MU1 -  Coll.pas"));
            clerk.answers(text::formerRaceMayGo, Answer::second);
        }
        clerk.answers(text::opcioCrearaCopiaSeguretatBorraraTotes, Answer::cancel);
        choose("actualM3(4)");
        EXPECT_EQ(clerk.shown.contains(ofPasses), isEntered) << clerk.shown.toStdString();
    }
    EXPECT_EQ(bibs(), "1 2 3 4 5");

    clerk.answers(text::formerRaceMayGo, Answer::first);
    choose("actualM3(4)");
    EXPECT_EQ(bibs(), "");
    EXPECT_FALSE(platform::exists(race_->file("MU1 -  Coll.pas")));
    EXPECT_TRUE(window_->said().contains(installation().folders().copies)) << window_->said().toStdString();
}

TEST_F(RiderListWindowTest, AListWhoseRidersHaveArrivedIsPackedBeforeItIsEmptied)
{
    test::Clerk clerk;
    open();
    clerk.answers(text::opcioCrearaCopiaSeguretatBorraraTotes, Answer::ok);
    choose("actualM3(4)");
    EXPECT_EQ(bibs(), "");
    const QString copies = installation().folders().copies;
    const QString archive = platform::joined(copies, platform::fileNames(copies, "*.zip").value(0));
    EXPECT_EQ(window_->said(), text::formerRaceIsPacked.with(archive));
}

TEST_F(RiderListWindowTest, TeamsAreListedAndEnteredIntoTheCup)
{
    test::Clerk clerk;
    race_->store(
        {}, [](platform::Transaction& transaction) { transaction.run("UPDATE master SET clas1='*' WHERE id<3"); });
    open();
    const QString entries = riders::usualCupEntries(installation());
    clerk.chooses(text::cupTeamEntries, entries);
    clerk.answers(text::opcioCrearaCopiaSeguretatBorraraTotes, Answer::ok);
    choose("Subespecials");
    EXPECT_EQ(window_->said(), text::cupTeamsEntered.with(2, QString("Inscripció Equips Copa Tarvenca.xlsx")));

    choose("SupMenuEdicio(4)");
    EXPECT_TRUE(test::opened("formRichText").findChild<QTextEdit*>()->toPlainText().contains(" C.C. Montclar - "));
}

TEST_F(RiderListWindowTest, ASheetIsNamedInItsOwnLanguage)
{
    race_->changeRecord([this](common::RegistreCursa& record) {
        record.carpetaIdiomaImpresio = installation().folders().castella + u'\\';
    });
    const struct {
        const char* entry;
        const char* name;
    } cases[] = {{"SupMenuEdicio(1)", "Inscripción comprimida"}, {"SupMenuEdicio(4)", "Número corredores por equipo"}};
    for (const auto& c : cases) {
        open();
        choose(c.entry);
        EXPECT_EQ(test::opened("formRichText").windowTitle(), c.name);
    }
}

TEST_F(RiderListWindowTest, WhileSanctionsAreMarkedNothingElseHappens)
{
    const auto master = racedata::masterNamed(installation(), "Master_Principal");
    window_ = std::make_unique<FormLlistatMaster>(installation(), master, platform::Reply<common::NextJob>());
    test::show(*window_);
    test::Clerk clerk;
    test::click(*window_, "Command3(1)");
    test::press(Qt::Key_Delete);
    test::press(Qt::Key_Return);
    QWidget& sanction = test::opened("Frame1");
    test::control<QLineEdit>(sanction, "Text2").setText("31/12/2098");
    test::click(sanction, "Command4(0)");
    test::click(*window_, "Command3(1)");
    choose("menuEdicioFiltro(13)");
    EXPECT_EQ(grid().model()->rowCount(), 1);
}

TEST_F(RiderListWindowTest, WhoComesBackToTheHoldersOfAnUnpluggedDriveIsToldInTheLine)
{
    const auto master = racedata::masterNamed(installation(), "Master_Principal");
    window_ = std::make_unique<FormLlistatMaster>(installation(), master, platform::Reply<common::NextJob>());
    test::show(*window_);
    test::Clerk clerk;
    QDir drives(qEnvironmentVariable("TASCOR_DRIVES"));
    const auto comeBack = [&] {
        QEvent event(QEvent::ActivationChange);
        QApplication::sendEvent(window_.get(), &event);
    };
    ASSERT_TRUE(drives.rename("C", "away"));
    comeBack();
    EXPECT_EQ(window_->said(), text::driveSilent.with("C:"));
    ASSERT_TRUE(drives.rename("away", "C"));
    comeBack();
    EXPECT_EQ(window_->said(), "");
}

TEST_F(RiderListWindowTest, SanctionsAreLiftedWithNobodyInView)
{
    const auto master = racedata::masterNamed(installation(), "Master_Principal");
    const RiderTable holders(std::make_shared<racedata::Masters>(master.path));
    holders.store([](platform::Transaction& transaction) { transaction.run("DELETE FROM master"); });
    window_ = std::make_unique<FormLlistatMaster>(installation(), master, platform::Reply<common::NextJob>());
    test::show(*window_);
    test::Clerk clerk;
    clerk.answers(text::opcioBorraraTotsCorredorsMarcatsCom, Answer::ok);
    choose("SepMenuSAncio1");
    EXPECT_EQ(window_->said(), text::ridersChanged.with(0));
}

TEST_F(RiderListWindowTest, AFilterClosesTheEntryUntilItIsTakenOff)
{
    open();
    choose("menuEdicioFiltro(5)");
    EXPECT_EQ(grid().model()->rowCount(), 2);
    EXPECT_FALSE(test::find(*window_, "TexteEntrada")->isEnabled());
    EXPECT_FALSE(window_->findChild<QAction*>("subMenuModif(8)")->isEnabled());
    test::click(*window_, "Toolbar1(17)");
    EXPECT_EQ(grid().model()->rowCount(), 5);
    EXPECT_TRUE(test::find(*window_, "TexteEntrada")->hasFocus());
}

TEST_F(RiderListWindowTest, APressedButtonWorksOnEveryRiderWhoIsChosen)
{
    test::Clerk clerk;
    open();
    clerk.enters(text::canviarElDorsalAlCorredor, "101");
    test::click(*window_, "Toolbar1(10)");
    grid().setFocus();
    test::press(Qt::Key_Home);
    clerk.enters(text::canviarElDorsalAlCorredor, "102");
    test::press(Qt::Key_Return);
    EXPECT_EQ(ridersOf(*race_)[0].dorsal, 101);
    EXPECT_EQ(ridersOf(*race_)[1].dorsal, 102);
    // Whoever marks does not change bibs any more.
    test::choose(*window_, "Combo3", text::corredorsPreInscrits.trimmed());
    test::press(Qt::Key_Return);
    EXPECT_EQ(ridersOf(*race_)[1].preinscrito, "X");
    // Nor does he mark once he has gone back to entering riders.
    test::press(Qt::Key_Escape);
    grid().setFocus();
    test::press(Qt::Key_Return);
    EXPECT_EQ(ridersOf(*race_)[1].preinscrito, "X");
    EXPECT_TRUE(test::find(*window_, "TexteEntrada")->hasFocus());
}

TEST_F(RiderListWindowTest, APressedButtonIsReleasedOnlyOverTheRiderOnWhomItWorkedLast)
{
    test::Clerk clerk;
    open();
    for (const auto& [bib, newBib] : {std::pair("1", "101"), std::pair("2", "102")}) {
        test::type(*window_, "Text1", bib + QString("\n"));
        clerk.enters(text::canviarElDorsalAlCorredor, newBib);
        test::click(*window_, "Toolbar1(10)");
    }
    EXPECT_EQ(bibs(), "101 102 3 4 5");
    test::click(*window_, "Toolbar1(10)");
    test::typeOn("57\n"); // meant for the question that did not come
    EXPECT_EQ(bibs(), "101 102 3 4 5");
    EXPECT_TRUE(window_->said().startsWith(text::corredorNoTrobat));
    test::press(Qt::Key_Return); // to the list
    test::press(Qt::Key_Return);
    EXPECT_TRUE(test::find(*window_, "TexteEntrada")->hasFocus());
}

TEST_F(RiderListWindowTest, ABibThatNobodyHasIsCorrectedWhereItWasTyped)
{
    open();
    test::type(*window_, "Text1", "99\n");
    EXPECT_TRUE(window_->said().startsWith(text::corredorNoTrobat));
    test::typeOn("3\n");
    EXPECT_EQ(current().left(2), "3 ");
    EXPECT_TRUE(grid().hasFocus());
}

TEST_F(RiderListWindowTest, AfterANameThatNobodyHasTheNextKeyChangesNobody)
{
    open();
    test::choose(*window_, "Combo3", text::corredorsPreInscrits.trimmed());
    test::type(*window_, "Text1", "2\n");
    test::Clerk clerk;
    clerk.enters(text::busquedaPelCamp, "Ningú");
    choose("SubMenuEdicioBusqueda(1)");
    EXPECT_EQ(window_->said(),
        text::corredorNoTrobat + '\n' + text::corredorSeleccionat.caption() + " : "
            + common::bibAndFullName(ridersOf(*race_)[1]));
    test::press(Qt::Key_Return);
    EXPECT_EQ(ridersOf(*race_)[1].preinscrito, "");
}

TEST_F(RiderListWindowTest, APressedButtonIsReleasedAlsoWhenItsRiderHasLeftTheList)
{
    race_->changeRecord(
        [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE','SUB21')", "'SUB23')"); });
    race_->cursaTriada = 1;
    open();
    const auto giveSub23 = [&] {
        test::click(*window_, "Toolbar1(11)");
        QWidget& picker = test::opened("FormTriaCategories");
        auto& list = test::control<platform::Grid>(picker, "ComboCategories");
        for (int row = 0; row < list.model()->rowCount(); ++row)
            if (list.model()->index(row, 0).data() == "SUB23")
                list.goTo(row);
        test::press(Qt::Key_Return);
        test::waitUntil([&] { return window_->isActiveWindow(); });
    };
    test::type(*window_, "Text1", "1\n");
    giveSub23();
    EXPECT_EQ(current().left(2), "3 ");
    test::type(*window_, "Text1", "4\n");
    giveSub23();
    EXPECT_EQ(current().left(2), "3 ");
    test::click(*window_, "Toolbar1(11)");
    test::typeOn("57\n");
    EXPECT_TRUE(window_->said().startsWith(text::corredorNoTrobat)) << "nobody has chosen 3";
    EXPECT_EQ(ridersOf(*race_)[2].categoria, "SUB21");
}

TEST_F(RiderListWindowTest, WhoIsSoughtInTheWrongRaceIsSaidToRideInTheOther)
{
    race_->changeRecord([](common::RegistreCursa& record) {
        record.numGrups = 2;
        record.grup(1).categories = "'ELITE','SUB21')";
        record.grup(2).categories = "'SUB23')";
    });
    race_->cursaTriada = 1;
    open();
    test::type(*window_, "Text1", "2\n");
    EXPECT_TRUE(window_->said().contains(text::riderIsInRace.with("", 2))) << window_->said().toStdString();
}

TEST_F(RiderListWindowTest, ClubsAndSponsorsAreBroughtTogether)
{
    test::Clerk clerk;
    open();
    clerk.answers(text::compteContinuaCanviaraTotsClubsLlista, Answer::ok);
    test::type(*window_, "Text3", "C.C.\n");
    test::click(test::opened("FormSelEquips"), "Command1");
    EXPECT_EQ(ridersOf(*race_)[0].club, "C.C. Montclar");
    EXPECT_EQ(ridersOf(*race_)[1].club, "U.C. Riudecols");

    clerk.answers(text::compteContinuaCanviaraTotesPublicitats, Answer::ok);
    test::type(*window_, "Text3", "montclar");
    test::click(*window_, "Command6");
    test::click(test::opened("FormSelEquips"), "Command1");
    EXPECT_EQ(ridersOf(*race_)[0].publicitat, ridersOf(*race_)[3].publicitat);

    clerk.enters(text::entraEquipModificarBeCadenaText, "taller marti");
    clerk.enters(text::opcioCanviaraPublicitatTotsCorredors, "Forn");
    choose("subMenuModif(6)");
    test::click(test::opened("FormSelEquips"), "Command1");
    EXPECT_EQ(ridersOf(*race_)[2].publicitat, "FORN");
}

/// Agrees to everything, types a 7 and has no file.
class YesMan : public platform::Operator {
public:
    YesMan() { platform::seat(this); }
    ~YesMan() override { platform::seat(nullptr); }
    Answer answer(QWidget*, const platform::Question& question) override { return question.answers.front(); }
    std::optional<QString> enter(QWidget*, const platform::TextQuestion&) override { return "7"; }
    std::optional<QString> choose(QWidget*, const platform::FileQuestion&) override { return {}; }
    void read(QWidget*, const QString& message) override { ADD_FAILURE() << message.toStdString(); }
};

TEST_F(RiderListWindowTest, AnOrderThatHasNoRoomStandsWholeInItsTip)
{
    open();
    test::click(*window_, "Command29(3)");
    const QHeaderView& titles = *grid().horizontalHeader();
    const QAbstractItemModel& list = *grid().model();
    int ranking = 0;
    while (ranking < list.columnCount() && list.headerData(ranking, Qt::Horizontal) != "UCI-XC")
        ++ranking;
    QTest::mouseClick(
        titles.viewport(), Qt::LeftButton, {}, {titles.sectionViewportPosition(ranking) + 5, titles.height() / 2});
    EXPECT_EQ(
        test::control<QLabel>(*window_, "LabelTipusdeMaster").toolTip(), text::puntsUciLlocsUciPuntsCopa.caption());
}

TEST_F(RiderListWindowTest, NoOpenEntryOfTheMenusFails)
{
    race_->changeRecord([](common::RegistreCursa& record) {
        record.nomClas1 = "*Muntanya";
        record.tipusLlicencies = "P";
    });
    const auto master = racedata::masterNamed(installation(), "Master_Principal");
    for (const RiderTable& table : {RiderTable(race_), RiderTable(std::make_shared<racedata::Masters>(master.path))}) {
        const auto fill = [&](platform::Transaction& transaction) {
            transaction.run("DELETE FROM master");
            for (Rider rider : test::someRiders(5))
                afegeixCorredor(transaction, table.name(), rider);
            racedata::copiaSeguretatTaula(transaction, table.name(), racedata::automaticBackup);
        };
        const auto openAnew = [&] {
            window_.reset();
            table.store(fill);
            if (table.isRace())
                return open();
            window_ = std::make_unique<FormLlistatMaster>(installation(), master, platform::Reply<common::NextJob>());
            test::show(*window_);
        };
        openAnew();
        QStringList names;
        for (const QAction* entry : window_->menuBar()->findChildren<QAction*>())
            if (entry->isEnabled() && !entry->objectName().isEmpty() && entry->objectName() != "MenuSortir")
                names.append(entry->objectName());
        ASSERT_GT(names.size(), 60);
        YesMan clerk;
        for (const QString& name : names) {
            SCOPED_TRACE(name.toStdString());
            choose(name);
            QStringList fine = {"", text::corredorNoTrobat.trimmed(), text::backupMade, text::nothingToList,
                text::backupRestored.with(5), text::comparisonEnded.with(0)};
            for (int riders = 0; riders <= 5; ++riders)
                fine.append(text::ridersChanged.with(riders));
            const QString said = window_->said().section(u'\n', 0, 0);
            const bool isPacked = said.contains(installation().folders().copies); // by a name that tells the time
            EXPECT_TRUE(fine.contains(said) || isPacked) << said.toStdString();
            for (QWidget* other : window_->findChildren<QMainWindow*>())
                other->close();
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
            if (grid().model()->rowCount() != 5 || !window_->findChild<QAction*>("subMenuModif(8)")->isEnabled())
                openAnew();
        }
    }
}

TEST_F(RiderListWindowTest, DirectorsOfTheTeamsAreThoseOfTheListAsItIs)
{
    open();
    choose("directors1(1)");
    auto& directors = test::opened("FormEntradaDirectors");
    EXPECT_TRUE(directors.windowTitle().startsWith(text::equipsInscrits.trimmed() + " 5"));
}

TEST_F(RiderListWindowTest, AMasterIsReplacedByTheLicencesOfItsFederation)
{
    test::Clerk clerk;
    const auto master = racedata::masterNamed(installation(), "MasterTORV");
    racedata::Masters(master.path).store([](platform::Transaction& transaction) {
        Rider old;
        old.cognom1 = "Vell";
        old.nom = "Pau";
        afegeixCorredor(transaction, "MasterTORV", old);
    });
    const QByteArray licence = "C,*,X,123, JOAN,O'BRIEN,,2,esp,,1234,08,777,,,,,,,,15012004\r\n";
    platform::writeBytes("C:\\torv.txt", licence + "half a li");
    platform::writeBytes("C:\\other.txt", licence + "of another\r\nfederation\r\n");
    window_ = std::make_unique<FormLlistatMaster>(installation(), master, platform::Reply<common::NextJob>());
    test::show(*window_);
    EXPECT_EQ(current(), "0 Vell, Pau");
    clerk.chooses(text::licenceFile, "C:\\other.txt");
    choose("MenuActualitzarMaster2");
    test::waitUntil([&] { return !window_->said().isEmpty(); });
    EXPECT_EQ(window_->said(), text::noLicencesInFile.with(2));
    window_->say({});
    platform::writeWorkbook("C:\\torv.xlsx", {"riders", {"Dorsal", "Cognom1"}, {{"1", "Vila"}}});
    clerk.chooses(text::licenceFile, "C:\\torv.xlsx");
    choose("MenuActualitzarMaster2");
    test::waitUntil([&] { return !window_->said().isEmpty(); });
    EXPECT_EQ(window_->said(), text::licencesInWorkbook.with(text::ampegarDadesCopiadesAnteriormentFull));
    window_->say({});
    clerk.chooses(text::licenceFile, "C:\\torv.txt");
    clerk.answers(text::opcioCrearaCopiaSeguretatBorraraTotes, Answer::ok);
    clerk.answers(text::volsCarregarFitxerSancionatsTorv, Answer::cancel);
    choose("MenuActualitzarMaster2");
    test::waitUntil([&] { return !window_->said().isEmpty(); });
    EXPECT_EQ(current(), "123 O´BRIEN, JOAN");
    EXPECT_TRUE(window_->said().startsWith(text::licencesLoaded.with(1, 1))); // in December it says more
    QWidget& report = test::opened("Frame3");
    EXPECT_EQ(test::control<QListWidget>(report, "List6").item(0)->text(),
        text::importLineLeftOut.with(2, text::lineHasOtherForm.trimmed(), "half a li"));
    test::click(report, "Command9");
    test::waitUntil([&] { return !window_->findChild<QWidget*>("Frame3"); });
}

}
