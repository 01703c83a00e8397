#include "common/texts.h"
#include "platform/files/files.h"
#include "platform/tables/workbook.h"
#include "platform/ui/grids/grid.h"
#include "printing/texts.h"
#include "racedata/backups.h"
#include "racedata/event_race.h"
#include "racedata/texts.h"
#include "riders/exchange/export_files.h"
#include "riders/texts.h"
#include "riders/ui/changes/form_particio_cursa.h"
#include "riders/ui/list/form_llistat_master.h"
#include "support/desk/clerk.h"
#include "support/desk/desktop.h"
#include "support/desk/hands.h"
#include "support/office.h"
#include "support/other_computer.h"

#include <QAbstractButton>
#include <QClipboard>
#include <QGuiApplication>
#include <QLabel>
#include <QListWidget>

namespace riders {

using platform::Answer;

class ExchangeCommandsTest : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        race_ = race(5);
        window_ = std::make_unique<FormLlistatMaster>(race_, platform::Reply<common::NextJob>());
        test::show(*window_);
    }

    void choose(const QString& menuEntry) { test::command(*window_, menuEntry); }

    test::Clerk clerk_;
    std::shared_ptr<common::Race> race_;
    std::unique_ptr<FormLlistatMaster> window_;
};

TEST_F(ExchangeCommandsTest, AnImportNamesTheLinesThatItLeftOut)
{
    platform::writeLines(race_->file("bibs.dor"), {"77,40000002", "78,5"});
    clerk_.chooses(text::fileToImport, race_->file("bibs.dor"));
    choose("subMenuImportar336");
    test::waitUntil([&] { return window_->findChild<QWidget*>("Frame3"); });
    EXPECT_EQ(test::control<QListWidget>(test::opened("Frame3"), "List6").count(), 1);
    EXPECT_EQ(ridersOf(*race_)[1].dorsal, 77);
}

TEST_F(ExchangeCommandsTest, ATextCopyAsksBeforeItTakesResultsAway)
{
    platform::writeLines(race_->file("copy.txt"), exportarCorredorsCSV(readByNames(race_->database(), "master")));
    race_->store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET retirat='',arribada=1 WHERE id=1");
    });
    clerk_.chooses(text::fileToImport, race_->file("copy.txt"));
    clerk_.answers(text::copyResetsResults, Answer::ok);
    choose("subMenuImportar");
    test::waitUntil([&] { return race_->database().number("SELECT sum(arribada) FROM master") == 0; });
}

TEST_F(ExchangeCommandsTest, WhoeverPutsAnotherListInItsPlaceIsToldWhoHasArrived)
{
    struct Reader : test::Clerk {
        Answer answer(QWidget* window, const platform::Question& question) override
        {
            shown = question.shown;
            return Clerk::answer(window, question);
        }
        QString shown;
    } official;
    race_->store(common::Change::finishes,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET retirat='' WHERE id=2"); });
    const QString workbook = race_->file("riders.xlsx");
    platform::writeWorkbook(workbook, {"riders", {"Dorsal", "Cognom1"}, {{"1", "Mas"}}});

    const struct {
        const char* command;
        platform::Text question;
        QString file;
    } cases[] = {{"subMenuImportar334", text::opcioCrearaCopiaSeguretatBorraraTotes, workbook},
        {"subMenuImportar22", text::importarDadesInscripcio, race_->database().path()},
        {"actualM3(4)", text::opcioCrearaCopiaSeguretatBorraraTotes, {}}};
    for (const auto& c : cases) {
        official.shown.clear();
        official.answers(c.question, Answer::cancel);
        if (!c.file.isEmpty())
            official.chooses(text::fileToImport, c.file);
        choose(c.command);
        test::waitUntil([&] { return !official.shown.isEmpty(); });
        EXPECT_TRUE(official.shown.contains(text::deletionTakesResults + "\n2 - ")) << c.command;
    }
    EXPECT_EQ(ridersOf(*race_).size(), 5u);

    for (const Answer answer : {Answer::ok, Answer::cancel}) {
        official.shown.clear();
        official.answers(text::opcioCrearaCopiaSeguretatBorraraTotes, answer);
        official.chooses(text::fileToImport, workbook);
        choose("subMenuImportar334");
        test::waitUntil([&] { return !official.shown.isEmpty() && ridersOf(*race_).size() == 1; });
    }
    EXPECT_TRUE(official.shown.contains(text::deletionTakesResults)) << "now the copy is all that has the finish";
}

TEST_F(ExchangeCommandsTest, WhoeverArrivesOnAnotherComputerUnderAQuestionGoesOnlyOnceHeWasNamed)
{
    struct Official : test::Clerk {
        Answer answer(QWidget*, const platform::Question& question) override
        {
            asked.append(question.shown);
            if (asked.size() > 1)
                return Answer::cancel;
            test::runThere(folder, "UPDATE master SET retirat='',arribada=9 WHERE dorsal=4");
            return question.answers.front();
        }
        QString folder;
        QStringList asked;
    } official;
    official.folder = race_->folder();
    const QString workbook = race_->file("riders.xlsx"), copy = race_->file("copy.txt");
    platform::writeWorkbook(workbook, {"riders", {"Dorsal", "Cognom1"}, {{"1", "Mas"}}});
    platform::writeLines(copy, exportarCorredorsCSV(readByNames(race_->database(), "master")));
    race_->store(common::Change::finishes, [](platform::Transaction& transaction) {
        racedata::copiaSeguretatTaula(transaction, "master", racedata::manualBackup);
        transaction.run("UPDATE master SET retirat='',arribada=1 WHERE dorsal=2");
    });

    const struct {
        const char* command;
        QString file = {};
    } cases[] = {{"actualM3(2)"}, {"actualM3(4)"}, {"BorraNoEqui"}, {"Toolbar1(8)"}, {"subMenuImportar334", workbook},
        {"subMenuImportar22", race_->database().path()}, {"subMenuImportar", copy}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.command);
        official.asked.clear();
        if (!c.file.isEmpty())
            official.chooses(text::fileToImport, c.file);
        test::type(*window_, "Text1", "4\n");
        QString(c.command).startsWith("Toolbar") ? test::click(*window_, c.command) : choose(c.command);
        test::waitUntil([&] { return official.asked.size() == 2; });
        EXPECT_TRUE(official.asked.value(1).startsWith(text::moreWouldGo + "\n4 - "));
        EXPECT_EQ(race_->database().number("SELECT arribada FROM master WHERE dorsal=4"), 9);
        race_->store(common::Change::finishes, [](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET retirat='A',arribada=0 WHERE dorsal=4");
        });
    }
}

TEST_F(ExchangeCommandsTest, TheListShowsTheColumnsThatAnImportHasFilled)
{
    platform::writeLines(race_->file("chips.txt"), {"1,AB123,45"});
    clerk_.chooses(text::fileToImport, race_->file("chips.txt"));
    choose("SubMenuTrans");
    test::waitUntil([&] { return test::control<QAbstractButton>(*window_, "Command29(1)").isChecked(); });
    EXPECT_EQ(ridersOf(*race_)[0].nTransponder, "AB123");
}

TEST_F(ExchangeCommandsTest, AWholeMasterGoesOutInTheBackground)
{
    const racedata::MasterChoice principal = racedata::masterNamed(installation(), {});
    racedata::Masters(installation()).store([&](platform::Transaction& transaction) {
        for (racedata::Rider& rider : test::someRiders(3))
            addRow(transaction, principal.table, rider, racedata::entryColumns());
    });
    FormLlistatMaster master(installation(), principal, {});
    test::show(master);
    const QString file = race_->file("master.txt");
    clerk_.chooses(text::fileToExport, file);
    test::command(master, "extxt(0)");
    test::waitUntil([&] { return !master.said().isEmpty(); });
    EXPECT_EQ(platform::linesIn(file).size(), 3);

    test::Desktop desktop;
    test::command(master, "SupMenuWord(0)");
    test::waitUntil([&] { return !desktop.opened.isEmpty(); });
}

TEST_F(ExchangeCommandsTest, OneRiderOrTheWholeListIsPassedToAMaster)
{
    racedata::Masters masters(installation());
    const racedata::MasterChoice principal = racedata::masterNamed(installation(), {});
    masters.store([&](platform::Transaction& transaction) {
        for (racedata::Rider& rider : test::someRiders(3))
            addRow(transaction, principal.table, rider, racedata::entryColumns());
    });
    FormLlistatMaster master(installation(), principal, {});
    test::show(master);
    const auto passes = [&](Answer whom, int there) {
        clerk_.answers(text::passWhomToMaster, whom);
        test::command(master, "subMasPass(0)");
        test::waitUntil([&] { return masters.database().number("SELECT count(*) FROM Master_BTT") == there; });
    };
    passes(Answer::first, 1);
    clerk_.answers(text::contestesTraspasaraTotsCorredorsNous, Answer::yes);
    passes(Answer::second, 3);
}

TEST_F(ExchangeCommandsTest, EveryListingAndPrintoutComesOut)
{
    test::Desktop desktop;
    for (const int index : {0, 1, 2, 3, 7, 9, 10, 11, 13}) {
        choose(platform::indexed("SupMenuWord", index));
        EXPECT_EQ(std::exchange(desktop.opened, {}).size(), 1) << index;
    }
    for (int index = 1; index <= 6; ++index) {
        choose(platform::indexed("SupMenuacces", index));
        test::click(test::opened("FormImpresion"), "botoVisualitzar");
        EXPECT_EQ(std::exchange(desktop.opened, {}).size(), 1) << index;
        test::waitUntil([&] { return !window_->findChild<QWidget*>("FormImpresion"); });
    }
}

TEST_F(ExchangeCommandsTest, TheClubsOfTheListAreMarkedOnceItHasBeenSeen)
{
    race_->store(common::Change::riders, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET copa='',club=CASE WHEN id<3 THEN 'C.C. PÈNYA '||id ELSE 'Other' END");
    });
    clerk_.enters(text::entraEquipModificarBeCadenaText, "cc penya");
    choose("SubMenuModifCopes(5)");
    test::click(test::opened("FormSelEquips"), "Command1");
    EXPECT_EQ(race_->database().number("SELECT sum(id) FROM master WHERE copa='*'"), 1 + 2);
}

TEST_F(ExchangeCommandsTest, ARiderEnteredTwiceIsMarkedInBothRowsAndNobodyElseWithHisLicence)
{
    race_->store(common::Change::riders, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET copa='',llicencia='B1',cognom1='Mas',cognom2='',"
                        "nom=CASE WHEN id<3 THEN 'Pau' ELSE 'Pere' END");
    });
    choose("SubMenuModifCopes(9)");
    EXPECT_EQ(race_->database().number("SELECT count(*) FROM master WHERE copa='*' AND nom='Pau'"), 2);
    EXPECT_EQ(race_->database().number("SELECT count(*) FROM master WHERE copa='*'"), 2);
}

TEST_F(ExchangeCommandsTest, TheRidersOfTheRegionAreUnmarkedWithLicencesOfFiguresToo)
{
    race_->store(common::Change::riders,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET copa='',federacio='GIRONA'"); });
    choose("SubMenuModifCopes(7)");
    EXPECT_EQ(race_->database().number("SELECT count(*) FROM master WHERE copa='*'"), 5);
    choose("SubMenuModifCopes(8)");
    EXPECT_EQ(race_->database().number("SELECT count(*) FROM master WHERE copa='*'"), 0);
}

TEST_F(ExchangeCommandsTest, RowsOfASpreadsheetArePastedAsRiders)
{
    race_->changeRecord([](common::RegistreCursa& record) { record.tipusLlicencies = "P"; });
    QGuiApplication::clipboard()->setText("Dorsal\tNom\tCognom1\n77\tPau\tNou\n78\tPere\tNou\n");
    test::control<QLineEdit>(*window_, "TexteEntrada").paste();
    test::waitUntil([&] { return window_->said().contains(text::enganxar.caption()); }); // the button that takes them
    clerk_.answers(text::continuesCarregarasDadesAmpegades, Answer::ok);
    test::click(*window_, "Command11");
    test::waitUntil([&] { return race_->database().number("SELECT count(*) FROM master") == 7; });
    test::waitUntil([&] {
        return window_->said().contains(
            text::takenAsFederated.with(2, text::marcarFederads.caption(), text::marcarCompeticio.caption()));
    });
    QGuiApplication::clipboard()->clear();
}

TEST_F(ExchangeCommandsTest, LinesOfATextFileArePastedAsRidersToo)
{
    QGuiApplication::clipboard()->setText("Dorsal;Nom;Cognom1\n77;Pau;Nou\n");
    clerk_.answers(text::continuesCarregarasDadesAmpegades, Answer::ok);
    choose("pegar");
    const auto isEntered = [&](int dorsal) {
        return race_->database().number("SELECT count(*) FROM master WHERE dorsal=?", {dorsal}) == 1;
    };
    test::waitUntil([&] { return isEntered(77); });

    // The list comes again, with one more.
    QGuiApplication::clipboard()->setText("Dorsal;Nom;Cognom1\n77;Pau;Nou\n78;Pere;Vell\n");
    clerk_.answers(text::continuesCarregarasDadesAmpegades, Answer::first);
    test::click(*window_, "Command11");
    test::waitUntil([&] { return isEntered(78); });
    EXPECT_TRUE(isEntered(77));
    QGuiApplication::clipboard()->clear();
}

TEST_F(ExchangeCommandsTest, PastedRidersWhomNoRaceOfTheEventHasAreCounted)
{
    race_->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    const auto saidOf = [&](int dorsal, const char* category) {
        const int before = int(ridersOf(*race_).size());
        window_->say({});
        QGuiApplication::clipboard()->setText(
            QString("Dorsal\tNom\tCognom1\tCategoria\n%1\tPau\tNou%1\t%2\n").arg(dorsal).arg(category));
        clerk_.answers(text::continuesCarregarasDadesAmpegades, Answer::ok);
        test::click(*window_, "Command11");
        test::waitUntil([&] { return int(ridersOf(*race_).size()) > before && !window_->said().isEmpty(); });
        QGuiApplication::clipboard()->clear();
        return window_->said();
    };
    const QString counted = text::notAdmitted + QString(": 1.");
    EXPECT_FALSE(saidOf(77, "ELITE").contains(counted)) << "rider 3 was there before";
    const QString said = saidOf(78, "SUB21");
    EXPECT_TRUE(said.contains(counted) && said.endsWith(text::splitAgainToAdmit)) << said.toStdString();
}

TEST_F(ExchangeCommandsTest, NoBibChangesWhenTheyWouldPassTheHighest)
{
    clerk_.enters(text::opcioPosaraPartirPosicioNoPodra, "9998");
    clerk_.answers(text::totsElsDorsalsCorrelatius, Answer::ok);
    test::control<platform::Grid>(*window_, "DataGrid1").goTo(0);
    choose("SubMenuModifDorsales(2)");
    EXPECT_EQ(race_->database().number("SELECT max(dorsal) FROM master"), 5);
}

TEST_F(ExchangeCommandsTest, WhoDidNotStartCanBeDeleted)
{
    choose("SubMenuDorsal");
    QWidget& panel = test::opened("Frame9");
    test::typeOn("1\n99999\n3\n44\n");
    const auto absent = [&] { return test::control<QLabel>(panel, "Label22").text(); };
    EXPECT_EQ(absent(), "3");
    EXPECT_EQ(test::control<QLabel>(panel, "Label23").text(), "1");
    const QString noted = race_->file("control de salida 0.txtFormato_Masters.dat");
    platform::writeLines(noted, {"1", "3", "44", "5"}); // at another table
    test::waitUntil([&] { return absent() == "2"; });
    platform::writeLines(noted, {"1", "3", "44"});
    test::waitUntil([&] { return absent() == "3"; });
    clerk_.answers(text::compteContinuesBorrarasTotsAquets, Answer::ok);
    test::click(panel, "Command24");
    EXPECT_EQ(ridersOf(*race_).size(), 2u);
    EXPECT_EQ(
        platform::readLines(race_->file("control de salida 0.txtFormato_Masters.dat")), QStringList({"1", "3", "44"}));
}

TEST_F(ExchangeCommandsTest, BibsOfTheStartWaitOneByOneWhileAnotherComputerHoldsTheRace)
{
    choose("SubMenuDorsal");
    QWidget& panel = test::opened("Frame9");
    platform::Database other(race_->database().path());
    {
        const platform::Transaction holds(other);
        test::typeOn("1\n3\n");
        EXPECT_EQ(test::control<QLabel>(panel, "Label22").text(), "3") << "both have started";
        clerk_.answers(text::notedBibsWillBeLost, Answer::cancel);
        panel.close();
    }
    EXPECT_TRUE(panel.isVisible());
    panel.close();
    EXPECT_EQ(platform::readLines(race_->file("control de salida 0.txtFormato_Masters.dat")), QStringList({"1", "3"}));
}

TEST_F(ExchangeCommandsTest, RidersStartOneAfterTheOther)
{
    choose("menuTempsSortida");
    QWidget& panel = test::opened("Frame6");
    test::click(panel, "Option5(1)");
    test::click(panel, "Command14(0)");
    EXPECT_EQ(ridersOf(*race_, "ORDER BY difTemps").back().difTemps, "0:02:00");
    test::waitUntil([&] { return !window_->findChild<QWidget*>("Frame6"); });
    const QString given = text::offsetsGiven.with(5, "0:00:00 – 0:02:00");
    EXPECT_EQ(window_->said(), given);
    race_->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::mountainBike);
    });
    choose("menuTempsSortida");
    QWidget& again = test::opened("Frame6");
    EXPECT_TRUE(test::control<QAbstractButton>(again, "Option5(1)").isChecked());
    test::click(again, "Command14(0)");
    EXPECT_EQ(
        window_->said(), given + u'\n' + text::groupsHaveStarts.with("Tipus de sortida", "Per grups", "Individual"));
}

TEST_F(ExchangeCommandsTest, TheStartOrderOfATimeTrialStaysUnlessItIsGivenUp)
{
    window_.reset();
    race_->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::contrarrellotgeIndividual);
    });
    race_->store(common::Change::riders, [](platform::Transaction& t) { t.run("UPDATE master SET orden=6-id"); });
    window_ = std::make_unique<FormLlistatMaster>(race_, platform::Reply<common::NextJob>());
    test::show(*window_);
    const auto drawn = [&] { return race_->database().number("SELECT count(*) FROM master WHERE orden=6-id"); };

    choose("menuTempsSortida");
    QWidget& panel = test::opened("Frame6");
    test::click(panel, "Option5(1)");
    test::click(panel, "Command14(0)");
    EXPECT_EQ(ridersOf(*race_, "ORDER BY difTemps").back().difTemps, "0:02:00");
    EXPECT_EQ(drawn(), 5);
    clerk_.answers(text::startOrderWillBeLost, Answer::cancel);
    choose("MenuModifordenar2(2)");
    EXPECT_EQ(drawn(), 5);
    clerk_.answers(text::startOrderWillBeLost, Answer::ok);
    choose("MenuModifordenar2(2)");
    EXPECT_EQ(drawn(), 0);
}

TEST_F(ExchangeCommandsTest, WhoeverLosesAStartOfHisOwnIsNamed)
{
    race_->store(common::Change::riders, [](platform::Transaction& transaction) {
        transaction.run(
            "UPDATE master SET categoria='ELITE',difTemps=CASE id WHEN 2 THEN '0:00:00' ELSE '0:10:00' END");
    });
    choose("menuTempsSortida");
    test::opened("Frame6");
    test::typeOn("300\n");
    test::click(test::opened("Frame6"), "Command14(0)");
    EXPECT_EQ(window_->said(),
        text::offsetsGiven.with(5, "0:05:00") + u'\n' + text::ownOffsetsReplaced.with("2 Roca, Marc (0:00:00)"));
}

TEST_F(ExchangeCommandsTest, ASplitRaceHasTwoRaces)
{
    platform::Window::open(
        new FormParticioCursa(race_, RaceSplit::proposed(*race_, common::CategorySet({"ELITE"})), {}, window_.get()));
    QWidget& form = test::opened("FormParticioCursa");
    test::type(form, "Text1(2)", "24,5");
    test::typeOn("\n\n");
    EXPECT_EQ(racedata::racesOf(race_->record(), race_->kind()), 2);
    EXPECT_EQ(race_->record().grup(2).km, 24.5);
    EXPECT_TRUE(racedata::EventRace::of(*race_, 2).categories.contains("SUB23"));
    EXPECT_FALSE(racedata::EventRace::of(*race_, 2).categories.contains("ELITE"));
}

TEST_F(ExchangeCommandsTest, OfARaceThatIsOneAgainItsKilometresAreNamed)
{
    QString remark;
    const auto press = [&](const char* button) {
        platform::Window::open(new FormParticioCursa(race_, RaceSplit::proposed(*race_, common::CategorySet({"ELITE"})),
            {window_.get(), [&](const QString& given) { remark = given; }}, window_.get()));
        QWidget& form = test::opened("FormParticioCursa");
        test::type(form, "Text1(0)", "24,5");
        test::click(form, button);
        test::waitUntil([&] { return !window_->findChild<QWidget*>("FormParticioCursa"); });
    };
    press("Command1(1)");
    EXPECT_EQ(remark, "") << "nothing was stored";
    press("Command1(0)");
    press("Command1(1)");
    EXPECT_EQ(remark, text::joinedRaceHasCourseOfFirst.with("24,5"));
}

TEST_F(ExchangeCommandsTest, ASplitThatAnotherComputerHasChangedIsNotPutBack)
{
    race_->changeRecord([this](common::RegistreCursa& record) {
        RaceSplit::proposed(*race_, common::CategorySet({"ELITE"})).storeIn(record);
    });
    platform::Window::open(
        new FormParticioCursa(race_, RaceSplit::proposed(*race_, common::CategorySet({"ELITE"})), {}, window_.get()));
    QWidget& form = test::opened("FormParticioCursa");
    common::Race elsewhere(installation(), race_->folder());
    elsewhere.changeRecord([](common::RegistreCursa& record) { record.grup(2).km = 125; });
    const QString before = test::control<QLineEdit>(form, "Text1(0)").text();
    test::type(form, "Text1(0)", "82");
    test::click(form, "Command1(0)");
    EXPECT_EQ(dynamic_cast<platform::Window&>(form).said(), text::settingsChangedElsewhere);
    EXPECT_EQ(race_->record().grup(2).km, 125);
    clerk_.answers(text::leaveUnstored, platform::Answer::no);
    test::press(Qt::Key_Escape);
    EXPECT_TRUE(form.isVisible());
    test::type(form, "Text1(0)", before);
    test::press(Qt::Key_Escape);
    EXPECT_FALSE(form.isVisible());

    platform::Window::open(
        new FormParticioCursa(race_, RaceSplit::proposed(*race_, common::CategorySet({"SUB23"})), {}, window_.get()));
    clerk_.answers(text::leaveUnstored, platform::Answer::no);
    EXPECT_FALSE(test::opened("FormParticioCursa").close()) << "other categories were chosen";
}

TEST_F(ExchangeCommandsTest, EachRaceOfAnEventHasItsOwnSheets)
{
    race_->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    FormLlistatMaster window(race_, {});
    test::show(window);
    test::click(window, "Command1(2)");
    test::command(window, "SupMenuacces(1)");
    const QWidget* detail = test::find(test::opened("FormImpresion"), "bandDetail");
    EXPECT_TRUE(detail->property("text").toString().contains(text::raceOfEvent.with(2)));
}

TEST_F(ExchangeCommandsTest, ASplitTriathlonKeepsItsLegs)
{
    race_->changeRecord([this](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::triatlo);
        for (int number = 1; const double km : {26, 1, 20, 5}) // the whole, then its legs
            record.grup(number++).km = km;
    });
    for (const char* button : {"Command1(0)", "Command1(1)"}) {
        SCOPED_TRACE(button);
        platform::Window::open(new FormParticioCursa(
            race_, RaceSplit::proposed(*race_, common::CategorySet({"ELITE"})), {}, window_.get()));
        QWidget& form = test::opened("FormParticioCursa");
        EXPECT_EQ(test::control<QLineEdit>(form, "Text1(2)").text(), "26");
        test::click(form, button);
        test::waitUntil([&] { return !window_->findChild<QWidget*>("FormParticioCursa"); });
        EXPECT_EQ(racedata::racesOf(race_->record(), race_->kind()), button == QLatin1String("Command1(0)") ? 2 : 0);
        EXPECT_EQ((std::vector{race_->record().grup(1).km, race_->record().grup(2).km, race_->record().grup(3).km}),
            (std::vector{26.0, 1.0, 20.0}));
    }
}

}
