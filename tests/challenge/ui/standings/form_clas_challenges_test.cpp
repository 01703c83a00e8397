#include "challenge/standings/stored_standings.h"
#include "challenge/texts.h"
#include "challenge/ui/standings/form_clas_challenges.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/ui/boxes/choice_box.h"
#include "results/texts.h"
#include "support/desk/clerk.h"
#include "support/desk/desktop.h"
#include "support/desk/hands.h"
#include "support/office.h"
#include "support/series/small_series.h"

#include <QAction>
#include <QTextEdit>

namespace challenge {

class StandingsWindow : public test::Office {
protected:
    void open(const test::Season& season, int race)
    {
        race_ = season.race(race);
        window_ = std::make_unique<FormClasChallenges>(race_, platform::Reply<common::NextJob>(), nullptr);
        test::show(*window_);
    }

    platform::Grid& riders() { return test::control<platform::Grid>(*window_, "DataGrid1"); }
    void command(const char* name) { test::command(*window_, name); }

    /// In the order of the grid.
    QString bibs()
    {
        QStringList shown;
        for (int row = 0; row < riders().model()->rowCount(); ++row)
            shown << riders().model()->index(row, 2).data().toString();
        return shown.join(u' ');
    }

    QStringList firstRow()
    {
        QStringList cells;
        for (int column = 0; column < riders().model()->columnCount(); ++column)
            cells << riders().model()->index(0, column).data().toString();
        return cells;
    }

    /// What the editor shows; it is closed again.
    QString edited()
    {
        QWidget& editor = test::opened("formRichText");
        const QString text = editor.findChild<QTextEdit*>()->toPlainText();
        editor.close();
        test::opened("FormClasChallenges");
        return text;
    }

    test::Clerk clerk_;
    test::Desktop desktop_;
    std::shared_ptr<common::Race> race_;
    std::unique_ptr<FormClasChallenges> window_;
};

TEST_F(StandingsWindow, LookingAtOtherListsChangesNeitherTheStandingsNorTheStartOrder)
{
    const test::Season season = test::smallStageRace(installation());
    const Standings before = readStandings(season.series());
    open(season, 2);
    EXPECT_EQ(bibs(), "2 1 3 4 5");
    test::choose(*window_, "Combo1", "SUB-23");
    EXPECT_EQ(bibs(), "2 3 5");
    command("subedicio(1)");
    const QString screen = edited();
    EXPECT_TRUE(screen.contains("SUB-23") && screen.contains("Roca,Marc") && !screen.contains("Vidal,Oriol"));
    test::click(*window_, "Command2(2)");
    EXPECT_EQ(bibs(), "2 1");

    test::press(Qt::Key_Escape);
    EXPECT_FALSE(window_->isVisible());
    EXPECT_TRUE(readStandings(season.series()) == before);
    EXPECT_EQ(platform::readLines(race_->file("Orden general.txt"))->first(), "5,40000005,SUB23");
}

TEST_F(StandingsWindow, ShowsSevenHundredthsWithTheirZeroAndAllowancesAmongThePrizes)
{
    const test::Season season = test::smallStageRace(installation());
    {
        common::Series series = season.series();
        platform::Transaction transaction(series.database());
        transaction.run("UPDATE master SET centesimesTotals=70,premiDieta=12.5 WHERE dorsal=2");
        transaction.commit();
    }
    open(season, 2);
    EXPECT_TRUE(firstRow().contains("07")) << firstRow().join(u' ').toStdString();
    test::click(*window_, "Command2(10)");
    EXPECT_EQ(firstRow().last(), "12,5");
}

TEST_F(StandingsWindow, FindsABibAndShowsTheSheetsOfRidersAndTeams)
{
    open(test::smallCup(installation()), 3);
    test::type(*window_, "Text1", "77\n");
    EXPECT_TRUE(window_->said().startsWith("77 - "));
    test::type(*window_, "Text1", "5\n");
    EXPECT_EQ(riders().currentRow(), 1);
    test::press(Qt::Key_Return);
    EXPECT_TRUE(edited().contains("5 - Àlex , Serra"));

    test::choose(*window_, "Combo1", "ELITES");
    EXPECT_EQ(test::control<QLabel>(*window_, "StatusBar1(2)").text(), "Puntuan : 2 de 3");
    test::click(*window_, "Command2(1)");
    EXPECT_EQ(test::control<QLabel>(*window_, "StatusBar1(2)").text(), "Puntuan : 3 de 3") << "of a team all count";
    const auto& lists = test::control<platform::ChoiceBox>(*window_, "Combo1");
    EXPECT_EQ(lists.text(), QString(text::triarPerCategoria)) << "the teams are of all categories";
    test::press(Qt::Key_Return);
    EXPECT_TRUE(edited().contains(" 35,0"));
}

TEST_F(StandingsWindow, SaysThatAReportHasToBeMadeFirst)
{
    open(test::smallCup(installation()), 3);
    platform::removeFile(platform::joined(installation().folders().impresio, fileOf(Report::official)));
    command("subimpres(22)");
    EXPECT_EQ(window_->said(), QString(text::standingsMustBeMade));
}

TEST_F(StandingsWindow, OrdersTheWorkbookOfTheListOnShow)
{
    open(test::smallCup(installation()), 3);
    test::choose(*window_, "Combo1", "ELITES");
    command("submenuEXCEL(2)");
    const auto order = common::WorkbookHandOff(installation().folders().programa).read();
    EXPECT_EQ(order.mode, "EXCELClas_Format_UCI");
    EXPECT_TRUE(order.target.contains("format UCI - ELITES"));
    EXPECT_EQ(platform::readLines(order.source)->size(), 2);
}

TEST_F(StandingsWindow, ProvisionallyKeepsThoseWhoHaveJustLeft)
{
    open(test::smallStageRace(installation()), 2);
    clerk_.answers(text::activarOpcioClassificacioMetesVolants, platform::Answer::ok);
    command("Command2(8)");
    test::waitUntil([&] { return !window_->findChild<QAction*>("Command2(8)")->isEnabled(); });
    EXPECT_TRUE(bibs().contains(u'6'));
    test::opened("FormClasChallenges");
    command("subedicio(14)");
    EXPECT_TRUE(edited().contains(text::classificacioProvisionalAFaltaDeArribada));
}

TEST_F(StandingsWindow, ARaceButtonKeepsTheGeneralToItsCategoriesAlsoOnPaper)
{
    const test::Season cup = test::smallCup(installation());
    cup.race(3)->changeRecord([](common::RegistreCursa& record) {
        record.numGrups = 3;
        record.grup(3).categories = "'SUB23')";
    });
    open(cup, 3);
    test::click(*window_, "Command5(3)");
    EXPECT_EQ(bibs(), "5 2");
    command("subedicio(22)");
    const QString printed = edited();
    EXPECT_FALSE(printed.contains("Vidal,Oriol"));
    EXPECT_TRUE(printed.contains("LA GENERAL - Cursa 3"));
    test::click(*window_, "Command5(0)");
    EXPECT_EQ(bibs(), "1 5 2 3 4");
}

TEST_F(StandingsWindow, SaysThatAnotherComputerHasMadeNewStandings)
{
    const test::Season season = test::smallStageRace(installation());
    open(season, 1);
    StandingsDesk desk(*race_);
    const auto store = [&](const char* statement) {
        common::Series there = season.series();
        platform::Transaction transaction(there.database());
        transaction.run(statement);
        transaction.commit();
    };
    store("INSERT INTO master (dorsal,llocsEtapa) VALUES (7,'')");
    EXPECT_FALSE(desk.areOld()) << "somebody was entered late";
    store("UPDATE master SET clasificacio=9 WHERE dorsal=1");
    EXPECT_TRUE(desk.areOld());
    test::waitUntil(
        [&] { return test::control<QLabel>(*window_, "bandNote").text() == QString(text::standingsAreOld); });
}

TEST_F(StandingsWindow, SaysThatTheRaceHasChangedOnlyWhenItHas)
{
    open(test::smallStageRace(installation()), 2);
    const common::Changes everything = common::Change::riders | common::Change::finishes | common::Change::places;
    race_->notify(everything); // as after a while without its drive
    EXPECT_EQ(window_->said(), "");
    const auto giveTime = [&](const QString& time) {
        race_->store(
            everything, [&](platform::Transaction& t) { t.run("UPDATE master SET temps=? WHERE dorsal=1", {time}); });
    };
    const auto time = race_->database().readOne(
        "SELECT temps FROM master WHERE dorsal=1", {}, [](const platform::Row& row) { return row.text(0); });
    giveTime("01:00:07");
    test::type(*window_, "Text1", "1\n");
    EXPECT_EQ(window_->said(), QString(text::resultsAreOld)) << "whatever is looked up meanwhile";
    giveTime(*time);
    EXPECT_EQ(window_->said(), "") << "it was put right again";
}

TEST_F(StandingsWindow, DoesNotOpenWithoutStandings)
{
    test::Season season(installation(), test::Season::Kind::points);
    season.addRace({test::scored(1, 1, 25)});
    EXPECT_THROW(open(season, 1), platform::Failure);
}

TEST_F(StandingsWindow, ARidersSheetLeadsToHisDiploma)
{
    open(test::smallStageRace(installation()), 2);
    riders().setFocus();
    test::press(Qt::Key_Return);
    test::click(test::opened("formRichText"), "diploma");
    QWidget& diploma = test::opened("Diploma");
    test::click(diploma, "Option3(1)");
    test::click(diploma, "botoImprimir");
    const results::DiplomaLayout layout = results::DiplomaLayout::read(race_->folder(), installation().folders());
    EXPECT_TRUE(layout.withRaceTimes);
    const StandingsDesk desk(*race_);
    const results::DiplomaTexts texts = desk.diplomaOf(desk.view().riders.front());
    EXPECT_EQ(texts.raceTimes.size(), 2);
    EXPECT_EQ(common::RaceTime::storedOrZero(texts.time).text(),
        (common::RaceTime::storedOrZero(texts.raceTimes[0]) + common::RaceTime::storedOrZero(texts.raceTimes[1]))
            .text());
}

TEST_F(StandingsWindow, ADiplomaHasThePlaceOfTheListFromWhichItIsMade)
{
    open(test::smallStageRace(installation()), 2);
    StandingsDesk desk(*race_);
    const auto placeOfThird = [&] {
        const RiderList& riders = desk.view().riders;
        return desk.diplomaOf(*std::ranges::find_if(riders, [](const auto& rider) { return rider->dorsal == 3; }))
            .place;
    };
    desk.showGeneral();
    EXPECT_EQ(placeOfThird(), 3);
    desk.showEntry(*std::ranges::find(desk.entries(), "SUB-23", &ListEntry::caption));
    EXPECT_EQ(placeOfThird(), 2);
}

}
