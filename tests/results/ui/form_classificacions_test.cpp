#include "results/ui/form_classificacions.h"

#include "capture/texts.h"
#include "common/office/workbook_order.h"
#include "common/race/journeys.h"
#include "common/race/team_rule.h"
#include "common/values/scales.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/ui/boxes/choice_box.h"
#include "printing/race/lot_informes.h"
#include "racedata/backups.h"
#include "racedata/ranking/passes.h"
#include "racedata/texts.h"
#include "results/texts.h"
#include "setup/categories/category_selection.h"
#include "setup/scales/prize_list.h"
#include "support/desk/clerk.h"
#include "support/desk/desktop.h"
#include "support/desk/hands.h"
#include "support/office.h"

#include <QAbstractButton>
#include <QAction>
#include <QClipboard>
#include <QGuiApplication>
#include <QLabel>
#include <QProgressDialog>

namespace results {

using platform::joined;

class FormClassificacionsTest : public test::Office {
protected:
    /// Everybody arrives in the order of the bibs, a minute apart, but for the last one.
    std::shared_ptr<common::Race> finishedRace(int riders)
    {
        std::shared_ptr<common::Race> race = this->race(riders);
        race->store(common::Change::finishes, [&](platform::Transaction& t) {
            t.run("UPDATE master SET retirat='',arribada=dorsal,temps=printf('03:%02d:00',dorsal)");
            t.run("UPDATE master SET retirat='R',arribada=0,temps='' WHERE dorsal=?", {riders});
        });
        return race;
    }

    void open(
        std::shared_ptr<common::Race> race, FormClassificacions::Opens opens = FormClassificacions::Opens::classifying)
    {
        race_ = std::move(race);
        window_ = std::make_unique<FormClassificacions>(race_, platform::Reply<common::NextJob>(), nullptr, opens);
        test::show(*window_);
        waitForResults();
    }
    void waitForResults()
    {
        test::waitUntil([this] { return !window_->findChild<QProgressDialog*>(); });
        window_->activateWindow();
        test::waitUntil([this] { return window_->isActiveWindow(); });
    }

    void choose(const QString& action) { test::command(*window_, action); }

    /// What stands in some columns of the list on screen.
    QStringList list(const QString& grid, const QStringList& titles)
    {
        const QAbstractItemModel& rows = *test::control<platform::Grid>(*window_, grid).model();
        QStringList lines;
        for (int row = 0; row < rows.rowCount(); ++row) {
            QStringList line;
            for (int column = 0; column < rows.columnCount(); ++column)
                if (titles.contains(rows.headerData(column, Qt::Horizontal, Qt::DisplayRole).toString()))
                    line.append(rows.index(row, column).data().toString());
            lines.append(line.join(u' '));
        }
        return lines;
    }
    QStringList riders() { return list("DataGrid1", {text::cls, text::dorsal}); }
    bool isToldOld() const { return window_->said().contains(text::resultsAreOld); }
    QString label(QWidget& window, const QString& name) { return test::control<QLabel>(window, name).text(); }
    QString report(const QString& name) const { return joined(installation().folders().impresio, name); }

    test::Desktop desktop_;
    std::shared_ptr<common::Race> race_;
    std::unique_ptr<FormClassificacions> window_;
};

TEST_F(FormClassificacionsTest, LookingAtARaceOfACupIsNobodysWorkWhereTheScalesOfTheCupAreMissing)
{
    const auto race = finishedRace(5);
    race->changeRecord([](common::RegistreCursa& record) {
        record.modeEquips = int(common::TeamRule::groupsByPoints);
        record.fitxerPuntsChallenge = "Copa";
        record.puntsRepartits = 25;
    });
    common::noteAsUntouched(race->folder());
    open(race);
    window_->close();
    EXPECT_FALSE(common::wasWorkedOn(race->folder()));
}

TEST_F(FormClassificacionsTest, OpeningClassifiesAndTheListsAreLookedThrough)
{
    const auto race = finishedRace(7);
    setup::writeSelection(race->file("seleccion categorias.txt"),
        {{"Elits", common::CategorySet({"ELITE"})}, {"Joves", common::CategorySet({"SUB23", "SUB21"})}});
    race->changeRecord([](common::RegistreCursa& record) { record.nomClas1 = record.nomClas2 = "*Comarca"; });
    race->store(common::Change::riders,
        [](platform::Transaction& t) { t.run("UPDATE master SET clas1='*' WHERE dorsal IN (3,5)"); });
    open(race);
    EXPECT_EQ(riders(), QStringList({"1 1", "2 2", "3 3", "4 4", "5 5", "6 6"}));
    EXPECT_EQ(ridersOf(*race_)[5].clasificacio, 6);
    EXPECT_TRUE(platform::exists(report("Clasificacion-General.txt")));
    EXPECT_TRUE(label(*window_, "StatusBar1(3)").endsWith(" 1")) << "withdrawn";

    test::click(*window_, "Check2(0)");
    EXPECT_EQ(riders(), QStringList({"1 3", "2 5"})) << "of all categories";
    test::click(*window_, "Check2(0)");
    EXPECT_EQ(riders().size(), 6);
    test::click(*window_, "Check2(0)");
    test::click(*window_, "Command2(2)");
    EXPECT_EQ(riders(), QStringList("7"));
    EXPECT_FALSE(test::control<QAbstractButton>(*window_, "Check2(0)").isChecked()) << "these are all";
    test::choose(*window_, "Combo1", "Joves");
    EXPECT_EQ(riders(), QStringList({"1 2", "2 3", "3 5", "4 6"}));
    EXPECT_EQ(ridersOf(*race_)[1].clasificacio, 2) << "places among some riders are not stored";
    test::click(*window_, "Check2(0)");
    EXPECT_EQ(riders(), QStringList({"1 3", "2 5"}));
    test::click(*window_, "Check2(1)");
    EXPECT_FALSE(test::control<QAbstractButton>(*window_, "Check2(1)").isChecked());
    test::click(*window_, "Check2(0)");
    EXPECT_EQ(riders().size(), 4);
    test::click(*window_, "Command2(2)");
    EXPECT_EQ(riders(), QStringList()) << "7 is of the others";
    test::click(*window_, "Command4");
    EXPECT_EQ(riders().size(), 6);

    test::type(*window_, "Text1", "4\n");
    EXPECT_EQ(test::control<platform::Grid>(*window_, "DataGrid1").currentRow(), 3);
    test::type(*window_, "Text1", "7\n");
    EXPECT_TRUE(window_->said().startsWith("7 - "));
    EXPECT_EQ(test::control<platform::Grid>(*window_, "DataGrid1").currentRow(), 3);
}

TEST_F(FormClassificacionsTest, ATimeIsCopiedOnlyOnceItsRiderIsChosen)
{
    QGuiApplication::clipboard()->setText("copied before");
    open(finishedRace(3));
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "copied before");
    test::type(*window_, "Text1", "1\n"); // he is the current one already
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "03:01:00");
    QGuiApplication::clipboard()->setText("copied before");
    auto& grid = test::control<platform::Grid>(*window_, "DataGrid1");
    QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, grid.visualRect(grid.model()->index(0, 0)).center());
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "03:01:00");
    test::type(*window_, "Text1", "2\n");
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "03:02:00");
}

TEST_F(FormClassificacionsTest, EachRaceOfAnEventIsLookedAt)
{
    const auto race = finishedRace(7);
    race->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')"); });
    open(race);
    EXPECT_EQ(riders(), QStringList({"1 1", "2 4"}));
    test::click(*window_, "Command2(2)"); // the list of those who withdrew
    test::click(*window_, "Command5(2)");
    waitForResults();
    EXPECT_EQ(riders(), QStringList({"1 2", "2 3", "3 5", "4 6"}));
    EXPECT_EQ(platform::readLines(report("Clasificacion-General.txt"))->filter("ELITE").size(), 0)
        << "what is printed is the race on screen";
    EXPECT_FALSE(window_->findChild<QWidget*>("Command5(3)"));
}

TEST_F(FormClassificacionsTest, ARaceBehindAnEmptyOneIsLookedAtToo)
{
    const auto race = finishedRace(7);
    race->changeRecord([](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE')", "");
        record.numGrups = 3;
        record.grup(3).categories = "'SUB23','SUB21')";
    });
    open(race);
    test::click(*window_, "Command5(3)");
    waitForResults();
    EXPECT_EQ(riders(), QStringList({"1 2", "2 3", "3 5", "4 6"}));
}

TEST_F(FormClassificacionsTest, CategoriesAreShownInTheRaceInWhichTheyRide)
{
    const auto race = finishedRace(7);
    race->changeRecord([](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')");
        record.nomClas1 = "*Comarca";
    });
    race->store(common::Change::riders,
        [](platform::Transaction& t) { t.run("UPDATE master SET clas1='*' WHERE dorsal IN (1,3,5)"); });
    setup::writeSelection(race->file("seleccion categorias.txt"),
        {{"Joves", common::CategorySet({"SUB23", "SUB21"})}, {"Tots", common::CategorySet({"ELITE", "SUB23"})}});
    open(race);
    test::click(*window_, "Check2(0)");
    test::choose(*window_, "Combo1", "Joves");
    waitForResults();
    EXPECT_EQ(riders(), QStringList({"1 3", "2 5"})) << "the marks still hold";
    test::click(*window_, "Check2(0)");
    EXPECT_EQ(riders(), QStringList({"1 2", "2 3", "3 5", "4 6"}));
    EXPECT_TRUE(test::control<QAbstractButton>(*window_, "Command5(2)").isChecked());
    test::choose(*window_, "Combo1", "Tots · Cursa 1");
    waitForResults();
    EXPECT_EQ(riders(), QStringList({"1 1", "2 4"}));

    test::type(*window_, "Text1", "2\n");
    EXPECT_EQ(window_->said(), text::bibRidesInOtherRace.with(2, 2));
    test::type(*window_, "Text1", "7\n");
    EXPECT_TRUE(window_->said().startsWith("7 - ")) << "he withdrew in this one";
}

TEST_F(FormClassificacionsTest, WhereBibsAreSharedOnlyTeamsAreListed)
{
    const auto race = finishedRace(6);
    race->changeRecord([](common::RegistreCursa& record) { record.dorsalsRepetits = 1; });
    open(race);
    EXPECT_TRUE(test::find(*window_, "DataGrid2")->isVisible());
    test::waitUntil([this] { return !test::find(*window_, "Command4")->isVisible(); });
    EXPECT_FALSE(test::find(*window_, "Combo1")->isEnabled());
}

TEST_F(FormClassificacionsTest, TheCardTellsFractionSpeedAndPrizes)
{
    const auto race = finishedRace(3);
    race->changeRecord([](common::RegistreCursa& record) { record.grup(1).km = 90.5; });
    race->store(common::Change::places, [](platform::Transaction& t) {
        t.run("UPDATE master SET premiGeneral=1000,premiMuntaya=10,premiDieta=2.5,centesimesTotals=70");
    });
    open(race, FormClassificacions::Opens::asStored);
    test::control<platform::Grid>(*window_, "DataGrid1").setFocus();
    test::press(Qt::Key_Return);
    QWidget& card = test::opened("torv");
    EXPECT_EQ(label(card, "Label2(13)"), "30 Kms/h");
    EXPECT_TRUE(label(card, "Label2(16)").startsWith("1012,5 "));
    EXPECT_EQ(label(card, "Label2(9)"), "00:00:00");
    EXPECT_EQ(label(card, "Label2(21)"), "07");
    QTest::mouseClick(&card, Qt::LeftButton);
    EXPECT_FALSE(card.isVisible());
}

TEST_F(FormClassificacionsTest, AReportGoesOnPaperIntoTheEditorAndToTheWordProcessor)
{
    test::Clerk clerk;
    open(finishedRace(5));
    choose("subimpresionn(3)");
    test::click(test::opened("FormImpresioGeneral"), "botoImprimir");
    ASSERT_EQ(desktop_.opened.size(), 1);
    EXPECT_TRUE(desktop_.opened[0].endsWith(platform::nameOf(race_->folder()) + " - Classificació general.pdf"));

    choose("subWord(12)");
    ASSERT_EQ(desktop_.opened.size(), 2);
    EXPECT_TRUE(desktop_.opened[1].endsWith("Acta-de-la-Carrera.rtf"));

    // What is on screen, with the distance that the operator gives.
    clerk.enters(text::entraDistanciaCursaKms, "100");
    choose("subedicio(0)");
    test::opened("formRichText").close();
    EXPECT_EQ(platform::readLines(report("Categoria.txt"))->filter("Vidal").size(), 1);

    // The withdrawn rider is called so, and has no place.
    test::click(*window_, "Command2(2)");
    choose("subedicio(0)");
    test::opened("formRichText").close();
    EXPECT_TRUE(platform::readLines(report("Categoria.txt"))->filter("Serra").value(0).endsWith("NDF"));

    // Another race's report is not taken for this one's.
    platform::removeFile(report("informes.dat"));
    choose("subimpresionn(3)");
    EXPECT_FALSE(window_->said().isEmpty());
    EXPECT_EQ(desktop_.opened.size(), 2);
}

TEST_F(FormClassificacionsTest, PrizesAndCategoriesThatAnotherComputerHasChangedAreAskedAboutBeforeAListGoesOut)
{
    test::Clerk clerk;
    open(finishedRace(4));
    const auto isAskedAbout = [&] {
        clerk.answers(text::listOldResults, platform::Answer::cancel);
        choose("submenuEXCEL(0)");
        const bool isSaid = isToldOld();
        test::click(*window_, "Command5(0)");
        waitForResults();
        return isSaid && !isToldOld();
    };
    setup::Scale prizes;
    prizes.places = {60, 30};
    const setup::PrizeTable general{setup::generalIndividual, {}};
    prizes.write(general.scaleFile(race_->folder()), setup::Scale::Layout::prizes);
    EXPECT_TRUE(isAskedAbout());
    setup::writeSelection(setup::SelectionFiles::ofRace(*race_).own, {{"Joves", common::CategorySet({"SUB21"})}});
    EXPECT_TRUE(isAskedAbout());
}

TEST_F(FormClassificacionsTest, ResultsThatLackTheLastChangesGoOutOnlyWhenTheOperatorWantsThemSo)
{
    test::Clerk clerk;
    open(finishedRace(4));
    const auto print = [] { test::click(test::opened("FormImpresioGeneral"), "botoImprimir"); };
    common::Race other(installation(), race_->folder());
    other.changeRecord([](common::RegistreCursa& record) { record.inscrits = 77; }); // of another race of the event
    choose("subimpresionn(3)");
    race_->lookForForeignChanges();
    EXPECT_FALSE(isToldOld());
    other.store({}, [](platform::Transaction& t) { racedata::copiaSeguretatTaula(t, "master", "copia"); });
    race_->lookForForeignChanges();
    EXPECT_FALSE(isToldOld()) << "somebody has only opened and left another window";
    other.store({}, [](platform::Transaction& t) {
        t.run("UPDATE master SET eMail='a@b.cat',pagat='X',nTransponder='7',orden2=dorsal");
    });
    race_->lookForForeignChanges();
    EXPECT_FALSE(isToldOld()) << "no list shows it";

    other.store({}, [](platform::Transaction& t) {
        t.run("UPDATE master SET temps='03:09:00',eMail='r@example.org' WHERE dorsal=1");
    });
    race_->lookForForeignChanges();
    clerk.answers(text::listOldResults, platform::Answer::cancel);
    print();
    EXPECT_EQ(desktop_.opened, QStringList());
    clerk.answers(text::listOldResults, platform::Answer::ok);
    print();
    EXPECT_EQ(desktop_.opened.size(), 1);
    EXPECT_TRUE(isToldOld()) << "whatever the window has said since";
    for (const char* way : {"submenuEXCEL(0)", "submenuEXCE2(0)", "Command6(4)", "Command2(15)"}) {
        SCOPED_TRACE(way);
        clerk.answers(text::listOldResults, platform::Answer::cancel);
        choose(way);
    }
    test::click(*window_, "Check1");
    test::control<platform::Grid>(*window_, "DataGrid1").setFocus();
    clerk.answers(text::listOldResults, platform::Answer::cancel);
    test::press(Qt::Key_Return);
    EXPECT_EQ(desktop_.opened.size() + desktop_.started.size() + desktop_.mails.size(), 1);

    test::click(*window_, "Command5(0)");
    waitForResults();
    EXPECT_FALSE(isToldOld());
    EXPECT_EQ(race_->database().number("SELECT count(*) FROM master WHERE pagat<>'X'"), 0);
    choose("subimpresionn(3)");
    print();
    EXPECT_EQ(desktop_.opened.size(), 2);
}

TEST_F(FormClassificacionsTest, AFinishedRaceIsPrintedWhileTheOtherOneOfItsEventComesIn)
{
    test::Clerk clerk;
    const auto event = finishedRace(7);
    event->changeRecord(
        [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')"); });
    open(event);
    common::Race other(installation(), event->folder());
    other.store({}, [](platform::Transaction& t) { t.run("UPDATE master SET temps='03:09:00' WHERE dorsal=2"); });
    event->lookForForeignChanges();
    EXPECT_FALSE(isToldOld());
    const auto print = [this](const char* report) {
        choose(report);
        test::click(test::opened("FormImpresioGeneral"), "botoImprimir");
    };
    print("subimpresionn(3)");
    EXPECT_EQ(desktop_.opened.size(), 1);
    clerk.answers(text::listOldResults, platform::Answer::cancel);
    print("subimpresionn(15)"); // the prizes of both
    EXPECT_EQ(desktop_.opened.size(), 1);
}

TEST_F(FormClassificacionsTest, SpecialClassificationsCanBeProvisional)
{
    const auto race = finishedRace(4);
    race->changeRecord([](common::RegistreCursa& record) {
        record.clasMetesVolants = "S";
        record.metesVolants = common::PassList{{{"Vallverd", ""}}}.text(common::PassList::Kind::plain);
    });
    race->store(common::Change::finishes,
        [](platform::Transaction& t) { t.run("UPDATE master SET retirat='A' WHERE dorsal=3"); });
    racedata::PassOrder{"Vallverd", {{"3", 3}, {"2", 1}}}.write(
        race->file(racedata::passesOf(race->record(), racedata::Special::metesVolants)[0].fileName()));
    open(race);
    test::click(*window_, "Command2(8)");
    EXPECT_EQ(riders(), QStringList("1 2"));

    const auto official = platform::readLines(report("Acta-de-la-Carrera.txt"));
    test::Clerk clerk;
    clerk.answers(text::activarOpcioClassificacioMetesVolants, platform::Answer::ok);
    choose("Command2(12)");
    waitForResults();
    EXPECT_EQ(riders(), QStringList({"1 3", "2 2"}));
    EXPECT_EQ(platform::readLines(report("Clasificaciones-Especiales.txt"))->filter("Güell").size(), 1);
    test::click(*window_, "Command5(0)");
    waitForResults();
    EXPECT_EQ(riders(), QStringList({"1 3", "2 2"}));
    EXPECT_EQ(platform::readLines(report("Acta-de-la-Carrera.txt")), official);
    EXPECT_FALSE(window_->findChild<QAction*>("Command2(12)")->isEnabled());
}

TEST_F(FormClassificacionsTest, AFailureIsToldAndLeavesTheFormerResults)
{
    open(finishedRace(4));
    const auto before = platform::readLines(report("Clasificacion-General.txt"));
    race_->store(common::Change::finishes,
        [](platform::Transaction& t) { t.run("UPDATE master SET temps='02:00:00' WHERE dorsal=3"); });
    EXPECT_FALSE(window_->said().isEmpty()) << "the list is old";

    platform::makeFolder(report(".Podiums.txt.old\\in use"));
    test::Clerk clerk;
    clerk.reads("Podiums.txt");
    test::click(*window_, "Command5(0)");
    waitForResults();
    EXPECT_EQ(riders(), QStringList({"1 1", "2 2", "3 3"}));
    EXPECT_EQ(ridersOf(*race_)[2].clasificacio, 3);
    EXPECT_EQ(platform::readLines(report("Clasificacion-General.txt")), before);
}

TEST_F(FormClassificacionsTest, LookingAtStoredResultsChangesNothing)
{
    open(finishedRace(4));
    window_->close();
    race_->store(common::Change::finishes,
        [](platform::Transaction& t) { t.run("UPDATE master SET temps='02:00:00' WHERE dorsal=3"); });
    const auto files = [&] {
        QList<std::optional<QByteArray>> all;
        for (const char* name : {"cursa.mdb", "volta.dat"})
            all.append(platform::readBytes(race_->file(name)));
        for (const QString& name : platform::fileNames(installation().folders().impresio))
            all.append(platform::readBytes(report(name)));
        return all;
    };
    const auto before = files();
    open(race_, FormClassificacions::Opens::asStored);
    EXPECT_EQ(riders(), QStringList({"1 1", "2 2", "3 3"}));
    EXPECT_TRUE(isToldOld()) << "rider 3 would win today";
    test::press(Qt::Key_Escape);
    EXPECT_EQ(files(), before);
}

TEST_F(FormClassificacionsTest, APenaltyShowsAndLeavingThePopularRidersRanksEverybodyAgain)
{
    const auto race = finishedRace(4);
    race->changeRecord([](common::RegistreCursa& record) { record.tipusLlicencies = "P"; });
    race->store(common::Change::riders, [](platform::Transaction& t) {
        t.run("UPDATE master SET competicion='C'");
        t.run("UPDATE master SET competicion='P',penalTemps='00:00:20' WHERE dorsal=2");
    });
    open(race);
    choose("Option1(2)");
    waitForResults();
    EXPECT_EQ(list("DataGrid1", {text::cls, text::dorsal, text::penalitzacio.caption()}), QStringList("1 2 +00:00:20"));
    window_->close();
    EXPECT_EQ(ridersOf(*race)[2].clasificacio, 3);
    EXPECT_EQ(race->record().competicio, "");
}

TEST_F(FormClassificacionsTest, WorkbooksAreOrderedAndNothingIsStoredInTheRace)
{
    const auto race = finishedRace(5);
    race->changeRecord([](common::RegistreCursa& record) {
        record.llocCelebracio = "Vila/Ter, Alt";
        record.grup(1).km = 90.5;
    });
    open(race);
    const auto before = ridersOf(*race);
    const struct {
        const char* command;
        const char* source;
        const char* target;
        const char* mode;
        int lines;
    } cases[] = {
        {"submenuEXCEL(0)", "Clasificacion-EXCEL.txt", "Classificacio EXCEL amb tots els camps - Vila-Ter, Alt.XLSX",
            "Clasificacion", 5},
        {"submenuEXCEL(1)", "Clasificacion-EXCEL_Formato.txt", "Classificacio EXCEL amb Format - Vila-Ter, Alt.XLSX",
            "Clasificacion1", 5},
        {"submenuEXCEL(2)", "Clasificacion_General_TORV.txt", "Classificacio EXCEL ranking TORV - Vila-Ter, Alt.XLSX",
            "EXCELClas_TORV", 4},
        {"submenuEXCEL(3)", "Clasificacion_General_Orden_UCI.txt",
            "Classificacio EXCEL Ordre de sortida - Vila-Ter, Alt.XLSX", "EXCELClas_Orden_UCI", 4},
        {"submenuEXCEL(4)", "Clasificacion_General_Format_UCI.txt",
            "Classificacio EXCEL amb format UCI - Vila-Ter, Alt.XLSX", "EXCELClas_Format_UCI", 4},
        {"submenuEXCE2(1)", "Orden cursa de dia.txt", "orden sortida cursa de dia - Vila-Ter, Alt.CSV", "EXCELOrdre",
            4},
    };
    const common::WorkbookHandOff handOff(installation().folders().programa);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.command);
        choose(c.command);
        const common::WorkbookOrder order = handOff.read();
        handOff.markRead();
        EXPECT_EQ(order.source, report(c.source));
        EXPECT_EQ(order.target, joined(installation().folders().copies, c.target));
        EXPECT_EQ(order.mode, c.mode);
        EXPECT_EQ(order.distance, "90.5");
        EXPECT_EQ(platform::readLines(order.source)->size(), c.lines);
    }
    EXPECT_EQ(desktop_.started, QStringList(6, "Excel"));
    choose("submenuEXCE2(0)");
    EXPECT_EQ(platform::readLines(joined(installation().folders().copies, "Clasificacion-EXCEL_CSV.CSV"))->size(), 4);
    EXPECT_EQ(ridersOf(*race), before);

    choose("Command6(4)");
    EXPECT_TRUE(desktop_.opened.last().endsWith("correos/Clasificacion.htm"));
    test::click(*window_, "Check1");
    test::control<platform::Grid>(*window_, "DataGrid1").setFocus();
    test::press(Qt::Key_Return);
    EXPECT_TRUE(label(test::opened("Diploma"), "Label6").endsWith("1º Clas."));
}

TEST_F(FormClassificacionsTest, ReportsThatSomebodyHasRemovedAreMadeAgain)
{
    open(finishedRace(3));
    for (const QString& name : platform::fileNames(installation().folders().impresio, "*"))
        platform::removeFile(report(name));
    choose("subedicio(3)");
    EXPECT_EQ(label(*window_, "message"), text::reportIsGone.with(text::classificacioGeneral.caption()));
    test::click(*window_, "Command5(0)");
    waitForResults();
    choose("subedicio(3)");
    test::opened("formRichText");
}

TEST_F(FormClassificacionsTest, RidersGetMailInBlindCopy)
{
    const auto race = finishedRace(95);
    race->store(common::Change::riders, [](platform::Transaction& t) {
        t.run("UPDATE master SET eMail=printf('r%d@example.org ',dorsal) WHERE dorsal<95");
        t.run("UPDATE master SET eMail='r1@example.org' WHERE dorsal=2");
    });
    const QString folder = joined(installation().folders().programa, "correos");
    platform::writeLines(
        joined(folder, "adreces_ELITS.txt"), {"C:\\resultats.pdf", "a@example.org", "b@example.org", "c@example.org"});
    platform::writeLines("C:\\resultats.pdf", {"pdf"});
    open(race);
    choose("Command2(15)");
    ASSERT_EQ(desktop_.mails.size(), 2);
    for (const platform::Mail& mail : desktop_.mails) {
        EXPECT_EQ(mail.recipients, QStringList({"a@example.org", "b@example.org"}));
        EXPECT_EQ(mail.copies, QStringList("c@example.org"));
        EXPECT_TRUE(mail.attachment.endsWith("resultats.pdf"));
    }
    EXPECT_EQ(desktop_.mails[0].hiddenCopies.size(), 90);
    EXPECT_EQ(desktop_.mails[1].hiddenCopies, QStringList({"r92@example.org", "r93@example.org", "r94@example.org"}));
    EXPECT_EQ(window_->said(), text::mailedRiders.with(94, 1));
    EXPECT_EQ(platform::readLines(joined(folder, "adreça_cursa.txt"))->size(), 17);

    // Who is written to anyway gets the results of riders without an address too.
    race->store(common::Change::riders, [](platform::Transaction& t) { t.run("UPDATE master SET eMail=''"); });
    choose("Command2(15)");
    ASSERT_EQ(desktop_.mails.size(), 3);
    EXPECT_EQ(desktop_.mails[2].recipients.size(), 2);

    platform::removeFile("C:\\resultats.pdf");
    choose("Command2(15)");
    EXPECT_EQ(desktop_.mails.size(), 3);
    EXPECT_TRUE(window_->said().startsWith(text::mailedRiders.with(0, 95)));
}

TEST_F(FormClassificacionsTest, RidersGetTheWebPageOfTheirRaceWhichIsOnScreen)
{
    const auto race = finishedRace(4);
    race->store(common::Change::riders,
        [](platform::Transaction& t) { t.run("UPDATE master SET eMail=lower(categoria)||dorsal||'@x.org'"); });
    open(race);
    choose("Command2(15)");
    EXPECT_TRUE(desktop_.mails.last().attachment.endsWith("correos/Clasificacion.htm"));

    race->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')"); });
    open(race);
    test::click(*window_, "Command5(2)");
    waitForResults();
    choose("Command2(15)");
    EXPECT_TRUE(desktop_.mails.last().attachment.endsWith("correos/Clasificacion-2.htm"));
    EXPECT_EQ(desktop_.mails.last().hiddenCopies, QStringList({"sub232@x.org", "sub213@x.org"}));
    EXPECT_EQ(window_->said(), text::mailedRace.with("Cursa 2", text::mailedRiders.with(2, 0)));

    race->store(common::Change::riders,
        [](platform::Transaction& t) { t.run("UPDATE master SET eMail='' WHERE categoria<>'ELITE'"); });
    choose("Command2(15)");
    EXPECT_EQ(window_->said(), text::mailedRace.with("Cursa 2", text::nobodyHasAddress));
    race->store(common::Change::riders, [](platform::Transaction& t) { t.run("UPDATE master SET eMail='r@x.org'"); });

    // Another computer classifies its race.
    const QString page = printing::webPage(2, installation().folders());
    printing::ReportSet others(installation().folders(), "classification", "C:\\Brunvel\\Pruebas\\Altra");
    others.add(printing::ReportFile{page}, {"<html>"});
    others.putInPlace();
    choose("Command2(15)");
    EXPECT_EQ(desktop_.mails.size(), 2);
    EXPECT_TRUE(window_->said().contains("Clasificacion-2.htm"));
}

}
