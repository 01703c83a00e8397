#include "challenge/update/series_update.h"
#include "common/office/print_folder.h"
#include "common/race/race_archive.h"
#include "common/series/series_record.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/entries/merged_entries.h"
#include "results/run/classified_finish.h"
#include "results/texts.h"
#include "riders/changes/leaving.h"
#include "shell/race_creation.h"
#include "shell/texts.h"
#include "shell/ui/main/inici.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "support/killed.h"
#include "support/office.h"
#include "support/series/season.h"

#include <QApplication>
#include <QPushButton>
#include <QTabBar>
#include <QTableView>

namespace shell {

namespace {

using common::Job;
using test::click;
using test::Season;
using test::timed;

class SomeStandings : public common::JobWindow {
public:
    SomeStandings(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener)
        : JobWindow("Standings", std::move(race), std::move(closed), opener)
    {
        setTitle(this->race().record().titolCursa);
    }

    bool looksOld()
    {
        race().lookForForeignChanges();
        return !said().isEmpty();
    }

protected:
    void refresh(common::Changes) override { say("Han canviat dades de la cursa."); }
};

class SeriesJobs : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        windows[Job::viewStandings] = a<SomeStandings>;
        start();
    }
    void start()
    {
        inici.emplace(installation(), windows);
        test::show(*inici);
    }
    void TearDown() override { inici.reset(); }

    void enterTheTour() { enterThe(List::voltes); }
    /// Through the tab, and the first series there.
    void enterThe(List list)
    {
        test::control<QTabBar>(*inici, "TabStrip1").setCurrentIndex(int(list));
        test::press(Qt::Key_Home);
        test::press(Qt::Key_Return);
    }

    bool hasStandings(const Season& of) const
    {
        return common::PrintFolder(installation()).lastInStandings(of.folder()) > 0;
    }

    test::Clerk clerk;
    JobWindows windows = jobWindows();
    std::optional<Inici> inici;
};

TEST_F(SeriesJobs, TheFirstStageOpensTheSettingsOfItsRaceAndThenItsOwn)
{
    const QString tour = createSeries(installation(), Place::of(installation(), List::voltes), "Volta");
    enterTheTour();
    click(*inici, "Command2");
    test::typeOn("Primera etapa\n\n");

    QWidget& settings = test::opened("Datoschallenges");
    test::choose(settings, "ComboCategoria", installation().word(common::RaceCategory::cadets));
    click(settings, "Command2");

    test::opened("DatosDesempates");
    const common::Race stage(installation(), common::Series(installation(), tour).raceFolder(1));
    EXPECT_EQ(stage.kind().category, common::RaceCategory::cadets);
    EXPECT_TRUE(common::readSeriesRecord(tour).isByTime());
}

TEST_F(SeriesJobs, ANewRaceOpensTheSettingsOfASeriesThatHasOnlyRacesFromArchives)
{
    const QString challenge = createSeries(installation(), Place::of(installation(), List::challenges), "Copa");
    createRace(installation(), Place::of(installation(), List::challenges).inside(platform::nameOf(challenge)),
        "1 Crono", QDate(2026, 10, 3));
    enterThe(List::challenges);
    click(*inici, "Command2");
    test::typeOn("2 Crono\n\n");
    test::opened("Datoschallenges");
}

TEST_F(SeriesJobs, StandingsAreOfferedOnlyOnceTheyAreComputed)
{
    Season tour(installation(), Season::Kind::stages);
    tour.addRace({test::unplaced(1, racedata::Status::notArrived)});
    common::PrintFolder(installation()).markAsOf(tour.addRace({timed(1, 1, "01:00:00")}));
    enterTheTour();
    test::press(Qt::Key_Down);
    test::press(Qt::Key_Return);
    click(*inici, "CommandTria(10)");

    auto& computing = static_cast<platform::Window&>(test::opened("FormFerClasChallenge"));
    test::waitUntil([&] { return computing.said().contains("Cursa 1"); });
    EXPECT_FALSE(hasStandings(tour));

    tour.race(1)->store(common::Change::places,
        [](platform::Transaction& t) { t.run("UPDATE master SET retirat='', clasificacio=1, tempsTotal='01:00:00'"); });
    click(computing, "again");
    test::opened("Standings");
    EXPECT_TRUE(hasStandings(tour));
}

TEST_F(SeriesJobs, AStageIsAddedAfterAnotherRacesReportsHaveReplacedItsOwn)
{
    Season tour(installation(), Season::Kind::stages);
    racedata::Rider finisher = timed(1, 0, "01:00:00"); // his place has yet to be worked out again
    finisher.arribada = 1;
    tour.addRace({timed(1, 1, "01:00:00")});
    tour.addRace({finisher});
    results::noteClassifiedFinish(*tour.race(2));
    common::PrintFolder(installation()).markAsOf(tour.race(1)->folder());
    enterTheTour();
    test::press(Qt::Key_Down);
    test::press(Qt::Key_Return);
    click(*inici, "CommandTria(10)");
    EXPECT_FALSE(static_cast<SomeStandings&>(test::opened("Standings")).looksOld());
    EXPECT_EQ(tour.series().database().number("SELECT count(*) FROM master WHERE tempsTotal='02:00:00'"), 1);
    EXPECT_TRUE(common::PrintFolder(installation()).isOf(tour.race(2)->folder()));
}

TEST_F(SeriesJobs, TheStageThatWasChosenStaysSoWhereLaterOnesAreCountedToo)
{
    Season tour(installation(), Season::Kind::stages);
    for (int stage = 1; stage <= 2; ++stage) {
        tour.addRace({timed(1, 1, "01:00:00")});
        tour.race(stage)->store(
            common::Change::finishes, [](platform::Transaction& t) { t.run("UPDATE master SET arribada=1"); });
        results::noteClassifiedFinish(*tour.race(stage));
    }
    enterTheTour();
    test::press(Qt::Key_Return);
    click(*inici, "CommandTria(10)");

    auto& computing = static_cast<platform::Window&>(test::opened("FormFerClasChallenge"));
    test::waitUntil([&] { return test::control<QPushButton>(computing, "countLater").isVisible(); });
    click(computing, "countLater");
    test::opened("Standings").close();
    test::opened("Inici");
    EXPECT_TRUE(common::PrintFolder(installation()).isOf(tour.race(2)->folder()));
    EXPECT_TRUE(hasStandings(tour));
    EXPECT_EQ(inici->windowTitle(), text::cursaSeleccionada + "Cursa 1");
    EXPECT_TRUE(test::control<QAbstractButton>(*inici, "CommandTria(9)").isEnabled());
}

TEST_F(SeriesJobs, EnterAloneCountsNoRaceThatIsStillToBeRidden)
{
    Season cup(installation(), Season::Kind::points);
    common::PrintFolder(installation()).markAsOf(cup.addRace({timed(1, 1, "01:00:00")}));
    racedata::Rider entered = test::unplaced(1, racedata::Status::notArrived);
    entered.puntsChallenge = 1; // somebody has looked at its classification, which gives points to all on the list
    cup.addRace({entered});
    enterThe(List::challenges);
    test::press(Qt::Key_Return);
    click(*inici, "CommandTria(10)");

    QWidget& computing = test::opened("FormFerClasChallenge");
    test::waitUntil([&] { return test::control<QPushButton>(computing, "countLater").isVisible(); });
    test::waitUntil([] { return QApplication::focusWidget() != nullptr; });
    test::press(Qt::Key_Return);
    test::opened("Standings");
    EXPECT_EQ(common::PrintFolder(installation()).lastInStandings(cup.folder()), 1);
}

TEST_F(SeriesJobs, TheGeneralIsOpenAtEachStageUntilOneOfThemIsWorkedOn)
{
    Season tour(installation(), Season::Kind::stages);
    for (int stage = 1; stage <= 2; ++stage) {
        tour.addRace({timed(1, 1, "01:00:00")});
        challenge::calculaUltimaCursa(installation(), tour.race(stage)->folder(), [](int, int) { return true; });
    }
    const auto offersTheGeneralAt = [&](int stage) {
        start();
        enterTheTour();
        for (int line = 1; line < stage; ++line)
            test::press(Qt::Key_Down);
        test::press(Qt::Key_Return);
        return test::control<QAbstractButton>(*inici, "CommandTria(9)").isEnabled();
    };
    for (const int stage : {1, 2, 1})
        EXPECT_TRUE(offersTheGeneralAt(stage)) << stage;
    tour.addRace({timed(1, 1, "01:00:00")});
    EXPECT_FALSE(offersTheGeneralAt(3)) << "it does not count yet";
    EXPECT_TRUE(offersTheGeneralAt(1));

    click(*inici, "CommandTria(0)");
    test::opened("FormDadesInicials");
    for (const int stage : {2, 1})
        EXPECT_FALSE(offersTheGeneralAt(stage)) << stage;
}

TEST_F(SeriesJobs, TheGeneralOfAnArchiveIsOpenAsItWasWhereItCameFrom)
{
    Season tour(installation(), Season::Kind::stages);
    tour.addRace({timed(1, 1, "01:00:00")});
    const QString folder = tour.folder(), archive = "C:\\" + platform::nameOf(folder) + ".zip", other = "C:\\Una altra";
    platform::makeFolder(other);
    for (const bool isCounted : {true, false}) {
        const common::PrintFolder here(installation());
        if (isCounted)
            challenge::calculaUltimaCursa(installation(), tour.race(1)->folder(), [](int, int) { return true; });
        else
            here.markStandingsOutdated(folder);
        ASSERT_TRUE(common::packRaces(folder, archive));
        here.markStandings(other, 1);
        clerk.chooses(text::triaLaCursaADescomprimir, platform::realPath(archive));
        clerk.answers(text::raceIsThereAlready, platform::Answer::ok);
        start();
        click(*inici, "Command5");
        test::waitUntil([&] { return !inici->said().isEmpty(); });
        start();
        enterTheTour();
        test::press(Qt::Key_Return);
        EXPECT_EQ(test::control<QAbstractButton>(*inici, "CommandTria(9)").isEnabled(), isCounted);
    }
}

TEST_F(SeriesJobs, AStageIsAddedWithoutANewClassificationUnlessItsFinishWasChanged)
{
    Season tour(installation(), Season::Kind::stages);
    tour.addRace({timed(1, 1, "01:00:00")});
    tour.race(1)->store(
        common::Change::finishes, [](platform::Transaction& t) { t.run("UPDATE master SET arribada=1"); });
    results::noteClassifiedFinish(*tour.race(1));
    enterTheTour();
    test::press(Qt::Key_Return);
    for (const bool isChanged : {false, true}) {
        click(*inici, "CommandTria(2)");
        QWidget& entry = test::opened("FormEntrada");
        if (isChanged) {
            click(entry, "Toolbar1(7)");
            test::typeOn("010020\n");
        }
        click(entry, "Command2(4)");
        test::waitUntil([&] { return inici->isVisible(); });
        EXPECT_EQ(test::control<QAbstractButton>(*inici, "CommandTria(10)").isEnabled(), !isChanged);
    }
}

TEST_F(SeriesJobs, OtherRulesOfTheSeriesOutdateItsGeneral)
{
    Season tour(installation(), Season::Kind::stages);
    tour.addRace({timed(1, 1, "01:00:00")});
    challenge::calculaUltimaCursa(installation(), tour.race(1)->folder(), [](int, int) { return true; });
    enterTheTour();
    test::press(Qt::Key_Return);
    const std::function<void()> changes[] = {[] {},
        [&] {
            common::changeSeriesRecord(
                tour.folder(), [](common::RegistreChallenge& record) { record.marcaCategoria = "S"; });
        },
        [&] {
            platform::writeLines(tour.folder() + "\\General Individual.prm", {"1", "500"});
        },
        [&] {
            platform::writeLines(tour.folder() + "\\seleccion categorias.txt", {"SUB-23", "('SUB23',)"});
        }};
    for (const auto& change : changes) {
        common::PrintFolder(installation()).markStandings(tour.folder(), 1);
        click(*inici, "CommandTria(8)");
        test::opened("Datoschallenges");
        change();
        test::press(Qt::Key_Escape);
        test::waitUntil([&] { return inici->isVisible(); });
        EXPECT_EQ(hasStandings(tour), &change == changes) << &change - changes;
    }
}

TEST_F(SeriesJobs, AStageWithoutItsFinishIsAddedOnlyProvisionally)
{
    Season tour(installation(), Season::Kind::stages);
    tour.addRace({timed(1, 1, "01:00:00")});
    common::PrintFolder(installation()).markAsOf(tour.addRace({test::unplaced(1, racedata::Status::notArrived)}));
    enterTheTour();
    test::press(Qt::Key_Down);
    test::press(Qt::Key_Return);
    click(*inici, "CommandTria(10)");

    auto& computing = static_cast<platform::Window&>(test::opened("FormFerClasChallenge"));
    test::waitUntil([&] { return computing.said().contains("Cursa 2"); });
    clerk.answers(text::activarOpcioClassificacioMetesVolants, platform::Answer::ok);
    click(computing, "provisional");
    test::opened("Standings");
}

TEST_F(SeriesJobs, AStageMadeLaterLeavesOutWhoHasLeftEvenAfterTheListWasOpened)
{
    Season tour(installation(), Season::Kind::stages);
    tour.addRace({timed(1, 1, "01:00:00"), timed(2, 2, "01:00:00")});
    const QString second = tour.addRace({timed(1, 1, "01:00:00"), test::unplaced(2, racedata::Status::outsideLimit)});
    challenge::calculaUltimaCursa(installation(), second, [](int, int) { return true; });
    common::Series series = tour.series();
    platform::Transaction transaction(series.database());
    racedata::copiaInscripcioChallenge(tour.race(1)->database(), transaction);
    transaction.commit();

    const Place place = Place::of(installation(), List::voltes).inside(platform::nameOf(tour.folder()));
    createRace(installation(), place, "Tercera", QDate(2026, 5, 1));

    const auto riders = ridersOf(*tour.race(3), "ORDER BY dorsal");
    EXPECT_EQ(riders.at(0).retirat, racedata::Status::notArrived);
    EXPECT_EQ(riders.at(1).retirat, racedata::Status::withdrawn);
    EXPECT_EQ(riders.at(1).etapaRet, 2);
}

TEST_F(SeriesJobs, WhoIsTakenBackIsFreeInAStageThatWasMadeBeforeTheFirstGeneral)
{
    Season tour(installation(), Season::Kind::stages);
    tour.addRace({timed(1, 1, "01:00:00"), test::unplaced(2, racedata::Status::notArrived)});
    const auto leaveListOfTheFirst = [&] { riders::leaveList(riders::RiderTable(tour.race(1)), QDate(2026, 4, 1)); };
    leaveListOfTheFirst();
    const auto change = [&](const char* statement) {
        tour.race(1)->store(common::Change::finishes, [&](platform::Transaction& t) { t.run(statement); });
    };
    change("UPDATE master SET retirat='R',etapaRet=1 WHERE dorsal=2");
    leaveListOfTheFirst();
    const Place place = Place::of(installation(), List::voltes).inside(platform::nameOf(tour.folder()));
    createRace(installation(), place, "Tarda", QDate(2026, 4, 1));
    const auto inTheSecond = [&] { return ridersOf(*tour.race(2), "ORDER BY dorsal").at(1).retirat; };
    ASSERT_EQ(inTheSecond(), racedata::Status::withdrawn);

    change("UPDATE master SET retirat='',etapaRet=0,clasificacio=2,tempsTotal='01:00:09' WHERE dorsal=2");
    challenge::calculaUltimaCursa(installation(), tour.race(1)->folder(), [](int, int) { return true; });
    EXPECT_EQ(inTheSecond(), racedata::Status::notArrived);
}

TEST_F(SeriesJobs, ALaterStageHasTheBibsThatAPowerCutCaughtInTheListOfTheFirst)
{
    Season tour(installation(), Season::Kind::stages);
    for (int stage = 1; stage <= 2; ++stage)
        tour.addRace({test::unplaced(1, racedata::Status::notArrived)});
    test::killedWithOpen(*tour.race(1), Job::registrations);
    tour.race(1)->store(common::Change::riders, [](platform::Transaction& t) { t.run("UPDATE master SET dorsal=24"); });

    enterTheTour();
    test::press(Qt::Key_Down);
    test::press(Qt::Key_Return);
    EXPECT_EQ(ridersOf(*tour.race(2)).at(0).dorsal, 24);

    test::find(*inici, "Dir1")->setFocus();
    test::press(Qt::Key_Up);
    test::press(Qt::Key_Return);
    click(*inici, "CommandTria(1)");
    test::opened("formLlistatMaster");
    EXPECT_EQ(platform::fileNames(tour.race(1)->folder(), "inacabat*").size(), 1) << "the next power cut";
}

TEST_F(SeriesJobs, AWholeStageRaceIsClassifiedAgainFromTheMenu)
{
    Season tour(installation(), Season::Kind::stages);
    racedata::Rider unclassified = timed(1, 0, "01:00:00");
    unclassified.arribada = 1;
    tour.addRace({unclassified});
    tour.addRace({unclassified});

    clerk.answers(text::opcioRecalcularaTotaVoltaEtapaPor, platform::Answer::ok);
    test::command(*inici, "subopes2(2)");
    test::opened("Frame6");
    test::press(Qt::Key_Space);
    test::press(Qt::Key_Return);

    EXPECT_EQ(static_cast<platform::Window&>(test::opened("Standings")).title(), "Cursa 2");
    EXPECT_EQ(tour.series().database().number("SELECT count(*) FROM master WHERE tempsTotal='02:00:00'"), 1);
}

TEST_F(SeriesJobs, TheirPrizesAreSharedTwiceOnlyWhenThatIsMeant)
{
    Season cup(installation(), Season::Kind::points);
    cup.addRace({timed(1, 1, "01:00:00")});
    test::command(*inici, "premis");
    QWidget& prizes = test::opened("Frame12");
    test::type(prizes, "Text6(0)", "1/1/26");
    test::type(prizes, "Text6(1)", "31/12/26");
    click(prizes, "Command25");
    const auto addTheCup = [&] {
        click(prizes, "Command19(1)");
        test::opened("Frame6");
        test::press(Qt::Key_Return);
    };
    const QAbstractItemModel& races = *test::control<QTableView>(prizes, "List2").model();
    clerk.reads("Cursa 1"); // it gives no points
    addTheCup();
    test::waitUntil([&] { return races.rowCount() == 1; });

    clerk.answers(text::seriesSharedTwice, platform::Answer::cancel);
    addTheCup();
    test::opened("Frame12");
    EXPECT_EQ(races.rowCount(), 1);
}

}

}
