#include "setup/ui/race/form_dades_inicials.h"

#include "common/texts.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/ui/grids/grid.h"
#include "racedata/categories/admitted_categories.h"
#include "racedata/event_race.h"
#include "racedata/ranking/passes.h"
#include "setup/categories/category_selection.h"
#include "setup/race/new_race.h"
#include "setup/race/time_limit.h"
#include "setup/texts.h"
#include "setup/ties/race_rules.h"
#include "setup/ui/panels/panel.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "support/office.h"

#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QPointer>

namespace setup {

using platform::Answer;

class FormDadesInicialsTest : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        race_ = race(3);
    }
    std::unique_ptr<FormDadesInicials> open()
    {
        auto window = std::make_unique<FormDadesInicials>(race_, platform::Reply<common::NextJob>(), nullptr);
        test::show(*window);
        return window;
    }
    static QString text(QWidget& window, const QString& name) { return test::control<QLineEdit>(window, name).text(); }

    test::Clerk clerk_;
    std::shared_ptr<common::Race> race_;
};

TEST_F(FormDadesInicialsTest, WhatIsTypedIsThereTheNextTime)
{
    auto window = open();
    test::type(*window, "Text1(1)", "c.c. vallverd\n08 123\n");
    EXPECT_TRUE(test::find(*window, "ComboCaracter")->hasFocus());
    test::choose(*window, "ComboCaracter", "Nacional");
    test::type(*window, "Text3", "1.N\n1/5/2026\nvallverd\n");
    EXPECT_TRUE(test::find(*window, "Text1(6)")->hasFocus());
    test::click(*window, "Option1(2)");
    test::type(*window, "Text1(7)", "10\n2.5\n");
    EXPECT_EQ(text(*window, "Text1(9)"), "25");
    test::click(*window, "Option2(3)");
    test::click(*window, "Command5");
    EXPECT_FALSE(window->isVisible());
    EXPECT_EQ(platform::nameOf(race_->folder()), "26-05-01 Cursa de prova");

    window = open();
    EXPECT_EQ(text(*window, "Text1(1)"), "C.C. VALLVERD");
    EXPECT_EQ(text(*window, "Text1(3)"), "01/05/26");
    EXPECT_EQ(text(*window, "Text3"), "1.N");
    EXPECT_EQ(text(*window, "Text1(8)"), "2,5");
    const QByteArray stored = *platform::readBytes(race_->file("volta.dat"));
    window->close();
    EXPECT_EQ(platform::readBytes(race_->file("volta.dat")), stored);
    EXPECT_EQ(race_->record().idiomaImpresio, "frances");
}

TEST_F(FormDadesInicialsTest, LettersMeantForABoxChangeNoList)
{
    auto window = open();
    for (const char* name : {"ComboCaracter", "ComboCategoria", "ComboModalitat", "Combo1"}) {
        SCOPED_TRACE(name);
        auto& list = test::control<platform::ChoiceBox>(*window, name);
        const QString before = list.text();
        for (int entry = 0; entry < list.count(); ++entry) {
            list.setFocus();
            test::typeOn(list.itemText(entry).left(1) + " \n");
            EXPECT_EQ(list.text(), before);
        }
    }
}

TEST_F(FormDadesInicialsTest, BesideTheDistanceOfASplitRaceStandsThatOfTheSecond)
{
    const auto shown = [&] {
        const auto window = open();
        const auto& label = test::control<QLabel>(*window, "secondRace");
        return label.isVisible() ? label.text() : QString();
    };
    EXPECT_EQ(shown(), "");
    race_->changeRecord([](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE')", "'SUB23')");
        record.tipusEscenari = "Carretera";
        record.grup(1).km = 40;
        record.grup(2).km = 25;
    });
    EXPECT_EQ(shown(), text::secondRaceHasItsWay.with("25 Kms"));
}

TEST_F(FormDadesInicialsTest, TimesTakenInTheTransitionsOfATriathlonOutliveAnotherEntry)
{
    race_->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::triatlo);
        record.grup(1).voltes = 5;
    });
    const auto takingsAfter = [&](const QStringList& clicked) {
        const auto window = open();
        test::type(*window, "Text1(1)", "vallverd\n");
        for (const QString& option : clicked)
            test::click(*window, option);
        test::click(*window, "Command5");
        EXPECT_FALSE(window->isVisible());
        return race_->record().grup(1).voltes;
    };
    EXPECT_EQ(takingsAfter({}), 5);
    EXPECT_EQ(takingsAfter({"Option4(1)", "Option4(0)"}), 5);
    EXPECT_EQ(takingsAfter({"Option4(1)"}), 1);
    EXPECT_EQ(takingsAfter({"Option4(0)"}), 3);
}

TEST_F(FormDadesInicialsTest, ANewDateIsAskedAboutOnlyWhileAnotherComputerHasTheRaceOpen)
{
    race_->showAsOpen();
    const QString before = race_->folder();
    auto window = open();
    test::type(*window, "Text1(3)", "1/5/2026");
    {
        common::Race there(installation(), before);
        there.showAsOpen();
        clerk_.answers(text::movesWhatIsOpenElsewhere, Answer::cancel);
        test::click(*window, "Command5");
        EXPECT_EQ(race_->folder(), before);
    }
    test::click(*window, "Command5");
    EXPECT_EQ(platform::nameOf(race_->folder()), "26-05-01 Cursa de prova");
}

TEST_F(FormDadesInicialsTest, WhatAnotherComputerStoresMeanwhileStays)
{
    auto window = open();
    test::type(*window, "Text1(4)", "VALLVERD");
    common::Race other(installation(), race_->folder());
    other.changeRecord([](common::RegistreCursa& record) {
        record.llicenciaClub = "08 777";
        record.clasMuntanya = "S";
        record.grup(1).km = 120;
    });
    test::click(*window, "Command5");
    EXPECT_FALSE(window->isVisible());
    EXPECT_EQ(race_->record().llocCelebracio, "VALLVERD");
    EXPECT_EQ(race_->record().llicenciaClub, "08 777");
    EXPECT_EQ(race_->record().clasMuntanya, "S");
    EXPECT_EQ(race_->record().grup(1).km, 120);
}

TEST_F(FormDadesInicialsTest, WhatAnotherComputerHasStoredInTheSameBoxIsWrittenOverOnlyByWhoeverKnowsOfIt)
{
    auto window = open();
    test::type(*window, "Text1(4)", "VALLVERD");
    test::type(*window, "Text1(9)", "140");
    test::type(*window, "Text1(6)", "CATALANA");
    common::Race other(installation(), race_->folder());
    other.changeRecord([](common::RegistreCursa& record) {
        record.llocCelebracio = "OSONA";
        record.grup(1).km = 130;
    });
    test::click(*window, "Command5");
    EXPECT_TRUE(window->isVisible());
    for (const char* entry : {"OSONA", "VALLVERD", "130", "140"})
        EXPECT_TRUE(window->said().contains(entry)) << entry;
    EXPECT_EQ(text(*window, "Text1(9)"), "130");

    test::type(*window, "Text1(9)", "140");
    test::click(*window, "Command5");
    EXPECT_FALSE(window->isVisible());
    EXPECT_EQ(race_->record().grup(1).km, 140);
    EXPECT_EQ(race_->record().llocCelebracio, "OSONA");
    EXPECT_EQ(race_->record().federacio, "CATALANA");
}

TEST_F(FormDadesInicialsTest, DistancesThatAnotherKindOfRaceHasStoredRefuseNone)
{
    race_->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::mountainBike);
        record.tipusEscenari = "Circuito";
    });
    const RaceEntries shown = RaceEntries::of(*race_);
    RaceEntries entered = shown, stored = shown;
    entered.record.categoriaCursa = installation().word(common::RaceCategory::elitesSub23);
    entered.distancies[0] = "120";
    stored.distancies[0] = "24";
    common::TypedOver refused;
    EXPECT_EQ(entered.changesSince(shown, stored, *race_, refused).distancies[0], "120");
    EXPECT_TRUE(refused.isEmpty());
}

TEST_F(FormDadesInicialsTest, ARefusedEntryStandsAtItsBoxAndTheRestStays)
{
    auto window = open();
    test::type(*window, "Text1(4)", "VALLVERD");
    test::type(*window, "Text1(3)", "30/02/2026\n");
    EXPECT_TRUE(test::find(*window, "Text1(3)")->hasFocus());
    EXPECT_EQ(window->said(), QString(text::dataEstaMalEntradaEntralaFormat));
    test::click(*window, "Command5");
    EXPECT_TRUE(window->isVisible());
    EXPECT_EQ(text(*window, "Text1(4)"), "VALLVERD");
    EXPECT_EQ(race_->record().llocCelebracio, "");

    test::click(*window, "Command3");
    EXPECT_EQ(text(*window, "Text1(3)"), "19/04/26");
    EXPECT_EQ(text(*window, "Text1(4)"), "");
    EXPECT_EQ(window->said(), "");
}

TEST_F(FormDadesInicialsTest, AnotherTypeBringsItsRulesAndItsLayout)
{
    auto window = open();
    const common::RegistreCursa before = race_->record();
    test::type(*window, "Text1(4)", "VALLVERD");
    clerk_.answers(text::compteCanviarModalitatCursaCarreguen, Answer::cancel);
    test::choose(*window, "ComboModalitat", "Sprints por Puntos");
    EXPECT_EQ(race_->record(), before);
    EXPECT_EQ(test::control<platform::ChoiceBox>(*window, "ComboModalitat").text(), before.modalitat);
    EXPECT_EQ(text(*window, "Text1(4)"), "VALLVERD");

    clerk_.answers(text::compteCanviarModalitatCursaCarreguen, Answer::ok);
    test::choose(*window, "ComboModalitat", "Sprints por Puntos");
    EXPECT_TRUE(race_->record().ordreGeneral.startsWith("voltes,[puntos] DESC"));
    EXPECT_FALSE(test::find(*window, "Option1(1)")->isVisible());
    EXPECT_TRUE(test::find(*window, "Text1(7)")->isVisible());
    EXPECT_FALSE(test::find(*window, "Text2")->isVisible());
    test::click(*window, "Command3");
    EXPECT_EQ(test::control<platform::ChoiceBox>(*window, "ComboModalitat").text(), "Sprints por Puntos");
    window->close();
    EXPECT_EQ(race_->kind().type, common::RaceType::sprintsPerPunts);
    EXPECT_TRUE(race_->kind().circuit);
}

TEST_F(FormDadesInicialsTest, LapsAreAskedForWhateverMakesItALapRace)
{
    auto window = open();
    test::choose(*window, "ComboCategoria", "MOUNTAIN_BIKE");
    test::click(*window, "Option1(2)");
    test::click(test::opened("FormBTT"), "Command1(0)");
    test::click(*window, "Option1(1)");
    clerk_.answers(text::compteCanviarModalitatCursaCarreguen, Answer::ok);
    test::choose(*window, "ComboModalitat", "Sprints por Puntos");
    test::click(test::opened("FormBTT"), "Command1(0)");
    EXPECT_TRUE(race_->record().ordreGeneral.startsWith("voltes,[puntos] DESC"));
}

TEST_F(FormDadesInicialsTest, ALapRaceWhoseLapsWereOnlyLookedAtIsToldOnce)
{
    const auto continues = [&](FormDadesInicials& window) {
        test::click(window, "Command5");
        return !window.isVisible();
    };
    const auto setType = [&](common::RaceType type) {
        race_->changeRecord([&](common::RegistreCursa& record) {
            record.categoriaCursa = "MOUNTAIN_BIKE";
            record.modalitat = installation().word(type);
            record.tipusEscenari = "Circuito";
            record.grup(1).voltes = 0;
        });
    };
    setType(common::RaceType::contrarrellotgeIndividual);
    EXPECT_TRUE(continues(*open()));
    setType(common::RaceType::teamRelay);
    auto window = open();
    EXPECT_FALSE(continues(*window));
    EXPECT_EQ(window->said(), text::lapsNotEntered.with(text::datosCircuitoDeBtt.trimmed()));
    test::press(Qt::Key_Return);
    test::opened("FormBTT").close();
    EXPECT_TRUE(continues(*window)) << "one may be meant";

    window = open();
    test::click(*window, "Command6");
    test::click(test::opened("FormBTT"), "Command1(0)");
    EXPECT_TRUE(continues(*window));
}

TEST_F(FormDadesInicialsTest, GroupsAndRacesOfAMistakenCategoryGoWithIt)
{
    const struct {
        const char* category;
        const char* window;
        const char* store;
        bool opensByItself;
    } cases[] = {{"MOUNTAIN_BIKE", "FormBTT", "Command1(0)", true}, {"ESCUELAS", "formescuelas", "Command1", false}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.category);
        auto window = open();
        test::click(*window, "Option1(2)");
        test::choose(*window, "ComboCategoria", c.category);
        if (!c.opensByItself)
            test::click(*window, "Command6");
        test::click(test::opened(c.window), c.store);
        race_->changeRecord([](common::RegistreCursa& record) { record.numGrups = record.particioProves = 2; });
        test::choose(*window, "ComboCategoria", "JUNIORS");
        test::click(*window, "prizes"); // stores the category
        test::opened("PremisCursa").close();
        EXPECT_EQ(race_->record().numGrups, 2) << "it may be put back";
        test::click(*window, "Command5");
        EXPECT_EQ(racedata::racesOf(race_->record(), race_->kind()), 0);
        EXPECT_EQ(race_->record().particioProves, 0);
    }
    race_->changeRecord([](common::RegistreCursa& record) { record.numGrups = 2; });
    auto window = open();
    test::choose(*window, "ComboCategoria", "MOUNTAIN_BIKE");
    test::opened("FormBTT").close();
    test::choose(*window, "ComboCategoria", "JUNIORS");
    window->close();
    EXPECT_EQ(race_->record().numGrups, 2) << "split on purpose";
}

TEST_F(FormDadesInicialsTest, ACategoryClickedByMistakeLeavesTypeAndCourse)
{
    const common::RegistreCursa before = race_->record();
    for (const QString wrong : {"DESCENSO", "ESCUELAS"}) {
        auto window = open();
        test::choose(*window, "ComboCategoria", wrong);
        EXPECT_EQ(test::control<platform::ChoiceBox>(*window, "ComboModalitat").text() == before.modalitat,
            wrong != "DESCENSO");
        test::choose(*window, "ComboCategoria", before.categoriaCursa);
        EXPECT_EQ(text(*window, "Text2"), "10");
        test::click(*window, "Command5");
        EXPECT_EQ(race_->record().modalitat, before.modalitat);
        EXPECT_EQ(race_->record().tipusEscenari, before.tipusEscenari);
    }
}

TEST_F(FormDadesInicialsTest, APrologueOutlivesATypeClickedByMistake)
{
    const QString timeTrial = installation().word(common::RaceType::contrarrellotgeIndividual);
    race_->changeRecord([&](common::RegistreCursa& record) {
        record.tipusCompeticio = "VOLTES";
        record.modalitat = timeTrial;
    });
    for (const bool isStoredBetween : {false, true}) {
        auto window = open();
        if (!isStoredBetween)
            test::click(*window, "Check45");
        clerk_.answers(text::compteCanviarModalitatCursaCarreguen, Answer::ok);
        test::choose(*window, "ComboModalitat", installation().word(common::RaceType::linea));
        if (isStoredBetween) {
            test::click(*window, "Command5");
            EXPECT_EQ(race_->record().prolog, 0);
            window = open();
        }
        clerk_.answers(text::compteCanviarModalitatCursaCarreguen, Answer::ok);
        test::choose(*window, "ComboModalitat", timeTrial);
        test::click(*window, "Command5");
        EXPECT_EQ(race_->record().prolog, 1);
        EXPECT_EQ(race_->record().senseBonificacions, 1);
        EXPECT_EQ(race_->record().senseClasEquips, 1);
    }
}

TEST_F(FormDadesInicialsTest, ClassificationsAreNamedWhenTheyAreSwitchedOn)
{
    auto window = open();
    clerk_.enters(text::entraNomVolsTinguiLocalProvincial, "Local");
    test::click(*window, "CheckClas(0)");
    clerk_.enters(text::entraNomVolsTinguiLocalProvincial, "Clas2");
    test::click(*window, "CheckClas(1)");
    test::click(*window, "Option2(4)");
    clerk_.enters(text::entraNomVolsTinguiPrimerAm, "Bertakoak / Local");
    test::click(*window, "CheckClas(2)");
    EXPECT_FALSE(test::control<QCheckBox>(*window, "CheckClas(1)").isChecked());
    clerk_.enters(text::entraNomVolsTingui, "Premi de la vila de Vallverd");
    test::click(*window, "CheckClasEsp(4)");
    EXPECT_EQ(test::control<QPushButton>(*window, "Command1(4)").text(), "Premi de la vila de Vallv")
        << "more than fits";
    test::click(*window, "Check3(0)");
    test::click(*window, "Check3(1)");
    test::click(*window, "Check3(0)");
    EXPECT_FALSE(test::control<QCheckBox>(*window, "Check3(1)").isChecked());
    window->close();
    EXPECT_EQ(race_->record().nomClas1, "*Local");
    EXPECT_EQ(race_->record().nomClas2, "");
    EXPECT_EQ(race_->record().nomClas3, "*Bertakoak / Local");
    EXPECT_EQ(race_->record().nomClasEspecial, "Premi de la vila de Vallv");
    EXPECT_EQ(race_->record().passosIntermedis, 0);
}

TEST_F(FormDadesInicialsTest, WhatIsConfirmedOfANewRaceIsStoredBeforeItsTieBreaksAreAskedFor)
{
    marcaCursaNova(race_->folder());
    auto window = open();
    test::choose(*window, "ComboCategoria", "JUNIORS");
    test::type(*window, "Text1(9)", "110");
    window->close();
    EXPECT_TRUE(window->isVisible());
    const auto stored = [this] { return common::Race(installation(), race_->folder()).record(); };
    EXPECT_EQ(stored().grup(1).km, 110);
    EXPECT_TRUE(stored().categoriesProva.startsWith("'JUNIO'"));
    EXPECT_FALSE(esCursaNova(*race_)) << "nothing sets it back at the next start";

    const QPointer<QWidget> tieBreaks = &test::opened("DatosDesempates");
    test::waitUntil([&] { // one that comes too soon was for the window behind
        test::press(Qt::Key_Return);
        return !tieBreaks || !tieBreaks->isVisible();
    });
    test::control<QLineEdit>(*window, "Text1(9)").clear();
    test::click(*window, "Command5");
    EXPECT_FALSE(window->isVisible());
    EXPECT_EQ(stored().grup(1).km, 0) << "as it was when the window opened";
}

TEST_F(FormDadesInicialsTest, ANewRaceOfASeriesShowsItsRulesInEverySport)
{
    race_->changeRecord([](common::RegistreCursa& record) { record.tipusCompeticio = "CHALLENGE"; });
    marcaCursaNova(race_->folder());
    common::Installation::storeSport(installation().folders(), common::Sport::mountain);
    const auto mountain = common::Installation::open(common::tascor);
    race_ = std::make_shared<common::Race>(mountain, race_->folder());
    const auto window = open();
    test::opened("DatosDesempates").close();
}

class RaceOfASeriesTest : public FormDadesInicialsTest {
protected:
    void SetUp() override
    {
        FormDadesInicialsTest::SetUp();
        const common::Folders& folders = installation().folders();
        series_ = platform::joined(folders.challenge, "001 Copa");
        platform::makeFolder(series_);
        platform::copyFile(
            platform::joined(folders.plantilles, "challenges.mdb"), platform::joined(series_, "challenges.mdb"));
    }
    std::shared_ptr<common::Race> inSeries(const QString& title)
    {
        const QString made = race(0, title)->folder(), folder = platform::joined(series_, platform::nameOf(made));
        platform::move(made, folder);
        auto race = std::make_shared<common::Race>(installation(), folder);
        race->changeRecord([](common::RegistreCursa& record) { record.tipusCompeticio = "CHALLENGE"; });
        valorsCursaNova(*race, test::unexpected);
        return race;
    }

    QString series_;
};

TEST_F(RaceOfASeriesTest, ATimeTrialAmongThemRanksItsTeamsLikeTheRaceBefore)
{
    const auto first = inSeries("Primera");
    RaceRules rules = RaceRules::read(*first, test::unexpected);
    rules.teamRule = common::TeamRule::timesOfTwo;
    rules.store(*first);
    race_ = inSeries("Segona");
    const auto window = open();
    test::opened("DatosDesempates").close();
    clerk_.answers(text::compteCanviarModalitatCursaCarreguen, Answer::ok);
    test::choose(*window, "ComboModalitat", installation().word(common::RaceType::contrarrellotgeIndividual));
    EXPECT_EQ(common::TeamRule(race_->record().modeEquips), rules.teamRule);
}

TEST_F(RaceOfASeriesTest, CategoriesChosenForOneRaceHoldForThoseThatFollow)
{
    race_ = inSeries("Primera");
    treuMarcaCursaNova(race_->folder());
    const auto window = open();
    const CategorySelection lists = {{"JUNIORS", common::CategorySet({"JUNIO"})}};
    writeSelection(race_->file("seleccion categorias.txt"), lists);
    const auto nextIsOpenToJuniors = [&](const QString& title) {
        const auto next = inSeries(title);
        EXPECT_EQ(categorySelection(*next), lists) << title.toStdString();
        return racedata::zuzazivCategories(next->database(), next->record().categoriaCursa).contains("JUNIO");
    };

    const auto leave = [](QWidget& categories) {
        const QPointer<QWidget> left = &categories;
        test::click(categories, "Command1");
        test::waitUntil([&] { return !left; });
    };

    test::click(*window, "Command9");
    QWidget& categories = test::opened("FormCategories");
    auto& grid = test::control<platform::Grid>(categories, "DataGrid1");
    while (text(categories, "categoria") != "JUNIO")
        grid.goTo(grid.currentRow() + 1);
    test::click(categories, "ELITES_SUB23");
    leave(categories);
    EXPECT_TRUE(nextIsOpenToJuniors("Segona"));

    platform::Database settings(platform::joined(series_, "challenges.mdb"));
    platform::Transaction transaction(settings);
    transaction.run("UPDATE categorias SET ELITES_SUB23='' WHERE categoria='JUNIO'");
    transaction.commit();
    test::click(*window, "Command9");
    leave(test::opened("FormCategories"));
    EXPECT_FALSE(nextIsOpenToJuniors("Tercera")) << "nothing was changed in the first race since";
}

TEST_F(FormDadesInicialsTest, WindowsBesideGoByWhatIsOnScreen)
{
    auto window = open();
    test::click(*window, "CheckClasEsp(0)");
    test::click(*window, "Command1(0)");
    test::opened("Datos_Muntanya").close();
    test::click(*window, "prizes");
    const auto& tables = test::control<platform::Grid>(test::opened("PremisCursa"), "Combo3");
    EXPECT_EQ(tables.model()->index(tables.model()->rowCount() - 1, 0).data().toString(), "Muntanya");
    test::opened("PremisCursa").close();
    window->close();
    EXPECT_EQ(race_->record().clasMuntanya, "S");
}

TEST_F(FormDadesInicialsTest, EnteredPassesGoOnlyWithAYes)
{
    race_->changeRecord([](common::RegistreCursa& record) {
        record.clasMuntanya = "S";
        record.passosMuntanya = "01Coll";
    });
    racedata::PassOrder{"Coll", {{"3", 5}}}.write(race_->file("MU1 -  Coll.pas"));
    auto window = open();
    test::click(*window, "CheckClasEsp(0)");
    clerk_.answers(text::enteredPassesGo, Answer::cancel);
    test::press(Qt::Key_Escape);
    EXPECT_TRUE(window->isVisible());
    EXPECT_EQ(race_->record().passosMuntanya, "01Coll");
    clerk_.answers(text::enteredPassesGo, Answer::ok);
    test::press(Qt::Key_Escape);
    EXPECT_FALSE(window->isVisible());
    EXPECT_EQ(race_->record().passosMuntanya, "");
}

TEST_F(FormDadesInicialsTest, WhatIsSetBackAfterASideWindowIsStoredAsShown)
{
    race_->changeRecord([](common::RegistreCursa& record) {
        record.clasMuntanya = "S";
        record.passosMuntanya = "01Coll";
    });
    const common::RegistreCursa before = race_->record();
    for (const bool byRestoring : {false, true}) {
        SCOPED_TRACE(byRestoring);
        auto window = open();
        test::click(*window, "CheckClasEsp(0)");
        test::choose(*window, "ComboCategoria", "JUNIORS");
        test::click(*window, "Option1(2)");
        test::click(*window, "prizes");
        test::opened("PremisCursa").close();
        if (byRestoring) {
            test::click(*window, "Command3");
        } else {
            test::click(*window, "CheckClasEsp(0)");
            test::choose(*window, "ComboCategoria", before.categoriaCursa);
            test::click(*window, "Option1(1)");
        }
        test::click(*window, "Command5");
        EXPECT_EQ(race_->record().passosMuntanya, "01Coll");
        EXPECT_EQ(race_->record().categoriaCursa, before.categoriaCursa);
        EXPECT_EQ(race_->record().tipusEscenari, "Carretera");
    }

    auto window = open();
    clerk_.answers(text::compteCanviarModalitatCursaCarreguen, Answer::ok);
    test::choose(*window, "ComboModalitat", installation().word(common::RaceType::contrarrellotgeIndividual));
    ASSERT_EQ(text(*window, "Text2"), "33");
    test::type(*window, "Text2", "10");
    test::click(*window, "Command5");
    EXPECT_EQ(llegeixForaControl(*race_), 10);
}

TEST_F(FormDadesInicialsTest, ARaceWithoutItsBackupIsNotNew)
{
    race_->changeRecord([](common::RegistreCursa& record) { record.categoriaCursa = "JUNIORS"; });
    platform::removeFile(race_->file("volta.BAK"));
    const common::RegistreCursa before = race_->record();
    const auto window = open();
    EXPECT_EQ(race_->record(), before);
}

TEST_F(FormDadesInicialsTest, EnterPassesTheButtonsOnItsWayToTheKilometresAndTheEnd)
{
    auto window = open();
    test::type(*window, "Text1(6)", "TARVENCA");
    QStringList visited;
    while (window->isVisible() && visited.size() < 40) {
        visited.append(window->focusWidget()->objectName());
        test::press(Qt::Key_Return);
    }
    EXPECT_TRUE(visited.contains("Text1(9)")) << visited.join(u' ').toStdString();
    EXPECT_EQ(visited.last(), "Command5");
}

TEST_F(FormDadesInicialsTest, MorePassesThanThereAreRowsEndAtTheLastRow)
{
    auto window = open();
    test::click(*window, "CheckClasEsp(0)");
    test::click(*window, "Command1(0)");
    QWidget& passes = test::opened("Datos_Muntanya");
    test::type(passes, "Text1", "9");
    test::type(passes, "Text2(7)", "Coll\n");
    EXPECT_TRUE(test::find(passes, "Command3")->hasFocus());
}

TEST_F(FormDadesInicialsTest, ADamagedSeriesOrMissingMastersAreToldAndTheWindowOpens)
{
    const QString series = platform::joined(installation().folders().challenge, "001 Copa");
    race_->letGoWhile([&] {
        platform::makeFolder(series);
        const QString folder = platform::joined(series, platform::nameOf(race_->folder()));
        platform::move(race_->folder(), folder);
        return folder;
    });
    race_->changeRecord([](common::RegistreCursa& record) { record.tipusCompeticio = "CHALLENGE"; });
    platform::writeBytes(platform::joined(series, "Datos de la Challenge.txt"), "puntos");
    EXPECT_TRUE(open()->said().contains("Datos de la Challenge.txt"));

    platform::removeFile(platform::joined(series, "Datos de la Challenge.txt"));
    platform::removeFile(platform::joined(installation().folders().masters, "masters.mdb"));
    auto window = open();
    EXPECT_TRUE(window->said().contains("masters.mdb"));
    test::type(*window, "Text3", "1.N");
    EXPECT_EQ(text(*window, "Text3"), "1.N");
}

TEST_F(FormDadesInicialsTest, WhatCannotBeStoredKeepsNobodyInside)
{
    auto window = open();
    test::type(*window, "Text1(4)", "VALLVERD");
    platform::removeFile(race_->file("volta.dat"));
    clerk_.answers(text::leaveUnstored, Answer::no);
    test::click(*window, "Command5");
    EXPECT_TRUE(window->isVisible());
    EXPECT_EQ(text(*window, "Text1(4)"), "VALLVERD");
    clerk_.answers(text::leaveUnstored, Answer::yes);
    window->close();
    EXPECT_FALSE(window->isVisible());
}

}
