#include "common/stored_names.h"
#include "racedata/ranking/sprint_file.h"
#include "results/texts.h"
#include "road/texts.h"
#include "setup/categories/category_selection.h"
#include "support/desk/public_screen.h"
#include "track/texts.h"
#include "track/ui/meeting_windows.h"
#include "track/ui/results/form_pista_entrada.h"

#include <QAbstractButton>
#include <QApplication>
#include <QTimer>

namespace track {

class ResultsOfAMeeting : public MeetingWindows {
protected:
    static bool isToldOld(const FormPistaEntrada& window) { return window.said().contains(text::resultsAreOld); }

    /// With an event that only these riders are entered for, and that nobody has ended.
    std::unique_ptr<FormPistaEntrada> openAnew(const char* event, const std::vector<int>& bibs)
    {
        run(QString("DELETE FROM ") + event);
        enter(event, bibs);
        auto window = std::make_unique<FormPistaEntrada>(race_, platform::Reply<common::NextJob>());
        test::show(*window);
        test::choose(*window, "Combo1", event);
        return window;
    }
};

TEST_F(ResultsOfAMeeting, ABibTypedUnderAQuestionIsTheNextFinisher)
{
    struct Hasty : platform::Operator {
        platform::Answer answer(QWidget* window, const platform::Question& question) override
        {
            QTimer::singleShot(0, window, [] { typeOn("2\n"); });
            return Operator::answer(window, question);
        }
    } official;
    const struct {
        const char* event;
        const char* before;
        const char* results;
    } cases[] = {
        {"Eliminacion_1", "3\n", "1 3 0, 2 2 0, 3 1 0"},
        {"Eliminacion_1", "3\n1", "1 3 0, 3 1 0, 12 2 0"},
        {"Scratch_1", "3\n001000\n", "1 3 0, 2 2 0, 3 1 0"},
        {"Scratch_1", "3\n001000\n1", "1 3 0, 2 2 0, 3 1 1"},
    };
    hold({"Eliminacion_1", "Scratch_1"}, 12);
    for (const auto& each : cases) {
        SCOPED_TRACE(QString("%1 %2").arg(each.event, each.before).toStdString());
        const auto opened = openAnew(each.event, {1, 2, 3, 12});
        FormPistaEntrada& window = *opened;
        typeOn(each.before);
        platform::seat(&official);
        click(window, "Command14");
        platform::seat(&clerk_);
        test::waitUntil([] { return QApplication::focusWidget(); });
        typeOn(each.event == QString("Scratch_1") ? "\n\n1\n" : "1\n");
        EXPECT_EQ(
            stored("dorsal,arribada,voltes", QString(each.event) + " WHERE retirat='' ORDER BY dorsal"), each.results);
    }
}

TEST_F(ResultsOfAMeeting, ClassifyingAnEliminationNamesTheWinnerWhoWasNotEntered)
{
    hold({"Eliminacion_1"});
    enter("Eliminacion_1", {1, 2, 3});
    FormPistaEntrada window(race_, {});
    test::show(window);
    typeOn("3\n1\n");
    click(window, "Command5(1)");
    EXPECT_EQ(window.said(), text::leftInElimination.with("Eliminacion_1", "2"));
    click(window, "Command5(2)");
    typeOn("2\n");
    click(window, "Command5(1)");
    EXPECT_EQ(window.said(), QString());
    EXPECT_EQ(stored("dorsal,clasificacio", "Eliminacion_1"), "1 2, 2 1, 3 3");
}

TEST_F(ResultsOfAMeeting, LapsThatWereRiddenAreNotTakenForLostOnesUnsaid)
{
    hold({"Scratch_1"});
    enter("Scratch_1", {1, 2});
    FormPistaEntrada window(race_, {});
    test::show(window);
    typeOn("1\n001000\n40\n2\n\n39\n");
    click(window, "Command5(1)");
    EXPECT_EQ(window.said(), text::everybodyHasLostLaps.with("Scratch_1"));
    race_->store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run("UPDATE Scratch_1 SET voltes=0,exequoArr=iif(dorsal=2,'*','')");
    });
    click(window, "Command5(2)");
    EXPECT_EQ(window.said(), "Scratch_1: " + text::tiedWithNobody.with(2));
}

TEST_F(ResultsOfAMeeting, AGainedLapIsTypedWithItsMinus)
{
    hold({"Scratch_1"});
    enter("Scratch_1", {1, 2});
    FormPistaEntrada window(race_, {});
    test::show(window);
    typeOn("1\n001000\n\n2\n\n\n");
    control<platform::Grid>(window, "DataGrid1").goTo(1);
    click(window, "Command2(2)");
    typeOn("-1\n");
    EXPECT_EQ(stored("dorsal,clasificacio", "Scratch_1"), "1 2, 2 1");
}

TEST_F(ResultsOfAMeeting, AMarkThatWasStruckBesideAFigureOfLapsOrPointsIsDropped)
{
    hold({"Puntuacion_1"});
    enter("Puntuacion_1", {1, 2, 3});
    FormPistaEntrada window(race_, {});
    test::show(window);
    typeOn("1\n0.\n3,\n2\n0-\n5\n3\n-1\n.2\n");
    EXPECT_EQ(stored("dorsal,voltes,puntos", "Puntuacion_1"), "1 0 3, 2 0 5, 3 -1 22");
}

TEST_F(ResultsOfAMeeting, WhoIsMarkedForADeadHeatAloneIsNamedUntilTheOtherIsMarked)
{
    hold({"Scratch_1"});
    finish("Scratch_1", {1, 2, 3});
    FormPistaEntrada window(race_, {});
    test::show(window);
    const std::pair<int, QString> marks[]
        = {{1, text::tiedWithNobody.with(2)}, {2, QString()}, {1, text::tiedWithNobody.with(3)}};
    for (const auto& [row, said] : marks) {
        control<platform::Grid>(window, "DataGrid1").goTo(row);
        click(window, "Command2(4)");
        EXPECT_EQ(window.said(), said) << row;
    }
}

TEST_F(ResultsOfAMeeting, ACorrectionGoesToTheSelectedRow)
{
    hold({"Scratch_1"});
    enter("Scratch_1", {1, 2, 3});
    FormPistaEntrada window(race_, {});
    test::show(window);
    typeOn("2\n001000\n\n1\n\n1\n3");
    control<platform::Grid>(window, "DataGrid1").goTo(0);
    click(window, "Command2(1)");
    typeOn("000959\n");
    EXPECT_EQ(stored("dorsal,temps,voltes,retirat", "Scratch_1"), "1 00:10:00 1, 2 00:09:59 0, 3  0 A");

    click(window, "Command5(1)");
    control<platform::Grid>(window, "DataGrid1").goTo(1);
    clerk_.enters(text::askAdditionalPoints, "5");
    click(window, "Command2(11)");
    click(window, "Command5(3)");
    click(test::opened("Frame6"), "Command16");
    auto& general = control<platform::Grid>(window, "DataGrid2");
    test::waitUntil([&] { return general.isVisible(); });
    EXPECT_EQ(stored("dorsal,puntsTotals", "master WHERE clasificacio<3 ORDER BY clasificacio"), "1 11, 2 10");
}

TEST_F(ResultsOfAMeeting, ACorrectionAndAnInsertionFollowTheRowThatIsClicked)
{
    const struct {
        const char* command;
        const char* before; ///< typed between the button and the click
        int row;
        const char* told; ///< beside the boxes
        const char* after;
        const char* results;
    } cases[] = {
        {"Command2(1)", "", 2, "Güell", "000100500\n", "1 00:01:01:000, 2 00:01:02:000, 3 00:01:00:500"},
        {"Command2(1)", "000100500", 2, "Güell", "\n", "1 00:01:01:000, 2 00:01:02:000, 3 00:01:03:000"},
        {"Command2(1)", "000199500\n", 2, "Güell", "000100500\n", "1 00:01:01:000, 2 00:01:02:000, 3 00:01:00:500"},
        {"Command2(1)", "000100500", 0, "Vidal", "\n", "1 00:01:00:500, 2 00:01:02:000, 3 00:01:03:000"},
        {"Command2(0)", "", 2, " 3", "12\n\n", "1 00:01:01:000, 2 00:01:02:000, 12 00:01:02:000, 3 00:01:03:000"},
        {"Command2(0)", "1", 2, " 3", "2\n\n", "1 00:01:01:000, 2 00:01:02:000, 12 00:01:02:000, 3 00:01:03:000"},
        {"Command2(0)", "99\n", 2, " 3", "12\n\n", "1 00:01:01:000, 2 00:01:02:000, 12 00:01:02:000, 3 00:01:03:000"},
    };
    hold({"Kilometre_1"}, 12);
    for (const auto& each : cases) {
        SCOPED_TRACE(QString("%1 %2").arg(each.command, each.before).toStdString());
        run("DELETE FROM Kilometre_1");
        enter("Kilometre_1", {1, 2, 3, 4, 12});
        FormPistaEntrada window(race_, {});
        test::show(window);
        typeOn("1\n000101000\n2\n000102000\n3\n000103000\n");
        auto& grid = control<platform::Grid>(window, "DataGrid1");
        grid.goTo(0);
        click(window, each.command);
        typeOn(each.before);
        QTest::mouseClick(
            grid.viewport(), Qt::LeftButton, {}, grid.visualRect(grid.model()->index(each.row, 0)).center());
        const QString told = control<QLabel>(window, "rider").text() + control<QLabel>(window, "inserting").text();
        EXPECT_TRUE(told.contains(each.told)) << told.toStdString();
        typeOn(each.after);
        EXPECT_EQ(stored("dorsal,temps", "Kilometre_1 WHERE retirat='' ORDER BY arribada"), each.results);
    }
}

TEST_F(ResultsOfAMeeting, WhatAnotherComputerEntersMovesNoCorrectionAndNoInsertion)
{
    const struct {
        const char* command;
        const char* keys;
        const char* results;
    } cases[] = {{"Command2(0)", "3\n", "4, 1, 3, 2"}, {"Command2(1)", "000011000\n", "4, 1, 2 00:00:11:000"}};
    hold({"Keirin_1"});
    common::Race other(installation(), race_->folder());
    for (const auto& each : cases) {
        SCOPED_TRACE(each.command);
        run("DELETE FROM Keirin_1");
        enter("Keirin_1", {1, 2, 3, 4});
        FormPistaEntrada window(race_, {});
        test::show(window);
        typeOn("1\n2\n");
        click(window, each.command);
        other.store({}, [](platform::Transaction& transaction) {
            transaction.run("UPDATE Keirin_1 SET retirat='',arribada=0 WHERE dorsal=4");
        });
        race_->lookForForeignChanges();
        EXPECT_EQ(control<platform::Grid>(window, "DataGrid1").currentRow(), 2) << "bib 2 is still the one";
        typeOn(each.keys);
        EXPECT_EQ(stored("dorsal,temps", "Keirin_1 WHERE retirat='' ORDER BY arribada,dorsal"), each.results);
    }
}

TEST_F(ResultsOfAMeeting, BehindAResultThatWasTakenAwayTheNextBibIsTyped)
{
    const struct {
        const char* event;
        const char* before; ///< typed ahead of the button
        const char* command; ///< the one that was chosen ahead of it
        const char* after;
        const char* results;
    } cases[] = {
        {"Scratch_1", "1\n001000\n", nullptr, "12\n\n\n", "12 0 0"},
        {"Puntuacion_1", "1\n", nullptr, "12\n0\n5\n", "12 0 5"},
        {"Puntuacion_1", "1\n0\n5\n", "Command2(3)", "12\n0\n3\n", "12 0 3"},
        {"Keirin_1", "1\n", "Command2(0)", "12\n", "12 0 0"},
        {"Keirin_1", "3\n1", nullptr, "2\n", "12 0 0"},
    };
    hold({"Scratch_1", "Puntuacion_1", "Keirin_1"}, 12);
    for (const auto& each : cases) {
        SCOPED_TRACE(QString("%1 %2").arg(each.event, each.before).toStdString());
        const auto opened = openAnew(each.event, {1, 2, 3, 12});
        FormPistaEntrada& window = *opened;
        typeOn(each.before);
        if (each.command)
            click(window, each.command);
        click(window, "Command2(5)");
        typeOn(each.after);
        EXPECT_EQ(
            stored("dorsal,voltes,puntos", QString(each.event) + " WHERE retirat='' ORDER BY arribada"), each.results);
    }
}

TEST_F(ResultsOfAMeeting, WhatWasTakenAwayIsReadUntilItIsTypedAgain)
{
    hold({"Kilometre_1"});
    enter("Kilometre_1", {1, 2, 3});
    FormPistaEntrada window(race_, {});
    test::show(window);
    typeOn("1\n000101000\n2\n000102000\n3\n000103000\n");
    click(window, "Command2(5)");
    click(window, "Command2(5)"); // struck twice
    const QString third = "3 Güell Vidal, Pau · Arribada 3 · 00:01:03:000";
    EXPECT_EQ(window.said(), text::resultsTakenAway.with("2 Roca Vidal, Marc · Arribada 2 · 00:01:02:000; " + third));
    typeOn("2\n000102000\n");
    EXPECT_EQ(window.said(), text::resultsTakenAway.with(third));
    typeOn("3\n000103000\n");
    EXPECT_EQ(window.said(), "");
}

TEST_F(ResultsOfAMeeting, TheGeneralOfAGroupAndTheTotalShowWhomTheyCount)
{
    hold({"Scratch_1"});
    run("UPDATE master SET categoria='F-ELI' WHERE dorsal=2");
    setup::writeSelection(race_->file(files::categorySelection), {{"FEMINAS", common::CategorySet({"F-ELI"})}});
    finish("Scratch_1", {1, 2, 3});
    FormPistaEntrada window(race_, {});
    test::show(window);
    const auto hasRows = [&](const char* group, int rows) {
        click(window, "Command5(3)");
        QWidget& groups = test::opened("Frame6");
        control<QAbstractButton>(groups, group).setChecked(true);
        click(groups, "Command16");
        const QAbstractItemModel& general = *control<platform::Grid>(window, "DataGrid2").model();
        test::waitUntil([&] { return general.rowCount() == rows; });
        return general.rowCount() == rows;
    };
    EXPECT_TRUE(hasRows("Option3(4)", 1));
    EXPECT_TRUE(hasRows("Option3(1)", 9));
    EXPECT_EQ(window.said(), "");
    EXPECT_TRUE(hasRows("Option3(0)", 9));
    test::waitUntil([&] { return !window.said().isEmpty(); });
    EXPECT_EQ(window.said(), text::eventsCountForEachGroup.with("Scratch_1"));
}

TEST_F(ResultsOfAMeeting, AnEmptyGeneralSaysThatNobodyIsMarked)
{
    hold({"Scratch_1"});
    finish("Scratch_1", {1, 2, 3});
    race_->changeRecord([](common::RegistreCursa& record) { record.repartimentPunts = "sacar"; });
    FormPistaEntrada window(race_, {});
    test::show(window);
    click(window, "Command5(3)");
    click(test::opened("Frame6"), "Command16");
    test::waitUntil([&] { return !window.said().isEmpty(); });
    EXPECT_EQ(window.said(), text::nobodyIsMarked);
}

TEST_F(ResultsOfAMeeting, AGeneralThatLacksTheLastChangesGoesOutOnlyWhenTheOperatorWantsItSo)
{
    hold({"Scratch_1", "Keirin_1"});
    finish("Scratch_1", {1, 2, 3});
    finish("Keirin_1", {4, 5, 6});
    FormPistaEntrada window(race_, {});
    test::show(window);
    common::Race other(installation(), race_->folder());
    const auto otherStores = [&](const char* statement) {
        other.store({}, [&](platform::Transaction& transaction) { transaction.run(statement); });
        race_->lookForForeignChanges();
        window.say({}); // it stays whatever is said meanwhile
        return isToldOld(window);
    };
    for (const char* group : {"Option3(0)", "Option3(1)"}) {
        SCOPED_TRACE(group);
        click(window, "Command5(3)");
        control<QAbstractButton>(test::opened("Frame6"), group).setChecked(true);
        click(test::opened("Frame6"), "Command16");
        test::waitUntil([&] { return control<platform::Grid>(window, "DataGrid2").isVisible() && !isToldOld(window); });
        EXPECT_FALSE(otherStores("UPDATE master SET puntsFondo=7,clasificacio=9,eMail='a@b.cat'"))
            << "somebody looks at another general";
        EXPECT_TRUE(otherStores("UPDATE Scratch_1 SET arribada=10-arribada"));
        clerk_.answers(text::listOldResults, platform::Answer::cancel);
        test::command(window, "subimp1(0)");
    }
    click(window, "Command5(2)");
    EXPECT_FALSE(otherStores("UPDATE Scratch_1 SET arribada=10-arribada")) << "an event is shown as it is";
}

TEST_F(ResultsOfAMeeting, AnEventThatAnotherComputerHasAddedCountsInTheGeneralAndIsOnOffer)
{
    hold({"Scratch_1"});
    finish("Scratch_1", {1, 2, 3});
    FormPistaEntrada window(race_, {});
    test::show(window);
    const auto count = [&] {
        click(window, "Command5(3)");
        click(test::opened("Frame6"), "Command16");
        test::waitUntil([&] { return control<platform::Grid>(window, "DataGrid2").isVisible() && !isToldOld(window); });
        return stored("dorsal,puntsTotals", "master ORDER BY puntsTotals DESC LIMIT 1");
    };
    EXPECT_EQ(count(), "1 10");
    common::Race other(installation(), race_->folder());
    test::holdEvents(other, {"Scratch_1", "Scratch_2"});
    test::enterInto(other, "Scratch_2", {3});
    other.store(
        {}, [](platform::Transaction& transaction) { transaction.run("UPDATE Scratch_2 SET retirat='',arribada=1"); });
    race_->lookForForeignChanges();
    EXPECT_TRUE(isToldOld(window));
    EXPECT_EQ(count(), "3 13");

    click(window, "Command5(2)");
    control<QComboBox>(window, "Combo1").showPopup();
    test::choose(window, "Combo1", "Scratch_2");
    EXPECT_EQ(control<platform::Grid>(window, "DataGrid1").model()->rowCount(), 1);
}

TEST_F(ResultsOfAMeeting, SprintsWithoutAnArrivalAreNamedUntilSomebodyArrives)
{
    hold({"Scratch_1", "Puntuacion_1"});
    enter("Puntuacion_1", {1, 2, 3});
    racedata::gravaEsprints(race_->file(racedata::sprintFileOf("Puntuacion_1")), {{racedata::Sprint{1, 2, 3}}, 1});
    FormPistaEntrada window(race_, {});
    test::show(window);
    const auto said = [&] { return window.said().contains("Puntuacion"); };
    click(window, "Command5(3)");
    click(test::opened("Frame6"), "Command16");
    test::waitUntil(said);
    EXPECT_TRUE(said()) << "in the general classification";
    click(window, "Command5(2)");
    EXPECT_FALSE(said());
    test::choose(window, "Combo1", "Puntuacion_1");
    EXPECT_TRUE(said());
    typeOn("2\n");
    click(window, "Command5(1)");
    EXPECT_FALSE(said());
}

TEST_F(ResultsOfAMeeting, NoEventWidensTheWindowForThoseBehindIt)
{
    hold({"Madison_1", "Keirin_1"});
    FormPistaEntrada window(race_, {});
    test::show(window);
    const int width = window.width();
    for (const char* event : {"Madison_1", "Keirin_1"})
        test::choose(window, "Combo1", event);
    EXPECT_EQ(window.width(), width);
}

TEST_F(ResultsOfAMeeting, AResultIsReadOnTheScreen)
{
    hold({"Scratch_1", "Scratch_2"});
    race_->changeRecord(
        [this](auto& record) { record.categoriaCursa = installation().word(common::RaceCategory::pista); });
    enter("Scratch_1", {1, 2, 3});
    FormPistaEntrada window(race_, {});
    test::show(window);
    typeOn("2\n001000\n\n");
    test::command(window, "Command18");
    test::waitForScreen("FormBTTPantallaChallenge", {"1 2 Roca, Marc SUB23 00:10:00"});
    typeOn("1\n\n1\n");
    test::waitForScreen(
        "FormBTTPantallaChallenge", {"1 2 Roca, Marc SUB23 00:10:00", "2 1 Vidal, Oriol ELITE 1 00:10:00"});

    test::choose(window, "Combo1", "Scratch_2");
    test::waitForScreen("FormBTTPantallaChallenge", {});
}

TEST_F(ResultsOfAMeeting, ABibTypedRightBehindAWholeTimeIsTheNextEntry)
{
    hold({"Kilometre_1"}, 13);
    enter("Kilometre_1", {1, 2, 13});
    FormPistaEntrada window(race_, {});
    test::show(window);
    typeOn("2\n000110310"
           "13\n000109500\n");
    EXPECT_EQ(
        stored("dorsal,temps", "Kilometre_1 WHERE retirat='' ORDER BY arribada"), "2 00:01:10:310, 13 00:01:09:500");
}

TEST_F(ResultsOfAMeeting, AFigureTooManyInATimeReachesNobodyElseUnsaid)
{
    const struct {
        const char* event;
        const char* keys;
        const char* results;
        const char* inDoubt; ///< the time of bib 2, if anything is said
    } cases[] = {
        {"Kilometre_1", "2\n0001084055\n1\n000109000\n", "2 00:01:08:405 0, 1 00:01:09:000 0", "00:01:08:405"},
        {"Kilometre_1", "2\n0000112230\n", "2 00:00:11:223 0", "00:00:11:223"},
        {"Kilometre_1", "2\n0001108405\n1\n000109000\n", "2 00:01:10:840 0, 5  0, 1 00:01:09:000 0", "00:01:10:840"},
        {"Kilometre_1", "2\n0001084035\n000109000\n", "2 00:01:08:403 0, 5 00:01:09:000 0", nullptr},
        {"Scratch_1", "2\n0010011\n\n1\n\n\n", "2 00:10:01 0, 1 00:10:01 0", "00:10:01"},
        {"Scratch_1", "2\n0010003\n\n1\n\n\n", "2 00:10:00 3, 1 00:10:00 0", "00:10:00"},
        {"Scratch_1", "2\n0010012\n1\n\n\n", "2 00:10:01 2, 1 00:10:01 0", nullptr},
    };
    hold({"Kilometre_1", "Scratch_1"});
    for (const auto& each : cases) {
        SCOPED_TRACE(QString("%1 %2").arg(each.event, each.keys).toStdString());
        const auto opened = openAnew(each.event, {1, 2, 5});
        FormPistaEntrada& window = *opened;
        typeOn(each.keys);
        EXPECT_EQ(
            stored("dorsal,temps,voltes", QString(each.event) + " WHERE retirat='' ORDER BY arribada"), each.results);
        const QString said = window.said();
        EXPECT_TRUE(each.inDoubt ? said.contains(text::figureBehindTime.with(each.inDoubt)) : said.isEmpty())
            << said.toStdString();
    }
}

TEST_F(ResultsOfAMeeting, WhatLacksItsEnterCountsWhenTheMouseLeadsOn)
{
    const struct {
        const char* event;
        const char* keys;
        const char* button;
        const char* results;
    } cases[] = {
        {"Kilometre_1", "2\n000105000\n1\n000107000", "Command5(1)", "2 00:01:05:000 0, 1 00:01:07:000 0"},
        {"Kilometre_1", "2\n000105000\n1\n000107000", "Command2(0)", "2 00:01:05:000 0, 1 00:01:07:000 0"},
        {"Scratch_1", "2\n001000\n\n1\n\n1", "Command1", "2 00:10:00 0, 1 00:10:00 1"},
        {"Scratch_1", "2\n001000\n\n1\n\n1", "subedit1(0)", "2 00:10:00 0, 1 00:10:00 1"},
        {"Keirin_1", "2\n1", "Command5(1)", "2  0, 1  0"},
    };
    hold({"Kilometre_1", "Scratch_1", "Keirin_1"});
    for (const auto& each : cases) {
        SCOPED_TRACE(QString("%1 %2").arg(each.event, each.button).toStdString());
        run(QString("DELETE FROM ") + each.event);
        enter(each.event, {1, 2});
        FormPistaEntrada window(race_, {});
        window.setAttribute(Qt::WA_DeleteOnClose, false);
        test::show(window);
        test::choose(window, "Combo1", each.event);
        typeOn(each.keys);
        window.findChild<QAction*>(each.button) ? test::command(window, each.button) : click(window, each.button);
        EXPECT_EQ(
            stored("dorsal,temps,voltes", QString(each.event) + " WHERE retirat='' ORDER BY arribada"), each.results);
    }
}

TEST_F(ResultsOfAMeeting, ARefusedBibIsReadAmongManyThatHaveNoTime)
{
    hold({"Scratch_1"});
    enter("Scratch_1", {1, 2, 3, 4, 5, 6});
    FormPistaEntrada window(race_, {});
    test::show(window);
    typeOn("5\n3\n2\n77\n4\n88\n1\n001000\n\n6\n");
    for (const char* bib : {"77", "88", "5, 3, 2, 4"})
        EXPECT_TRUE(window.said().contains(bib)) << window.said().toStdString();
}

TEST_F(ResultsOfAMeeting, WhoIsDoubleClickedInATimedEventIsAskedForHisTime)
{
    hold({"Kilometre_1"});
    enter("Kilometre_1", {1, 2, 3});
    FormPistaEntrada window(race_, {});
    test::show(window);
    typeOn("1\n000105000\n");
    QWidget* list = control<platform::Grid>(window, "List1").viewport();
    QTest::mouseClick(list, Qt::LeftButton, {}, {20, 10});
    QTest::mouseDClick(list, Qt::LeftButton, {}, {20, 10});
    QTest::mouseRelease(list, Qt::LeftButton, {}, {20, 10});
    typeOn("000106000\n3\n000107000\n");
    EXPECT_EQ(stored("dorsal,temps", "Kilometre_1 WHERE retirat='' ORDER BY arribada"),
        "1 00:01:05:000, 2 00:01:06:000, 3 00:01:07:000");
}

TEST_F(ResultsOfAMeeting, AProposedTimeKeepsItsFiguresWhateverThePrecision)
{
    hold({"Kilometre_1"});
    enter("Kilometre_1", {1, 2});
    FormPistaEntrada window(race_, {});
    test::show(window);
    typeOn("2\n000105123\n");
    click(window, "Option1(1)");
    typeOn("1\n\n");
    EXPECT_EQ(stored("temps", "Kilometre_1"), "00:01:05:123, 00:01:05:123");
}

TEST_F(ResultsOfAMeeting, ALookAtTheClassificationLeavesWhatIsAskedForWithEachBib)
{
    hold({"Scratch_1"});
    enter("Scratch_1", {1, 2, 3});
    FormPistaEntrada window(race_, {});
    test::show(window);
    click(window, "Check3(0)");
    click(window, "Check3(1)");
    typeOn("3\n");
    click(window, "Command5(1)");
    click(window, "Command5(2)");
    typeOn("2\n1\n");
    EXPECT_EQ(stored("dorsal,voltes", "Scratch_1 WHERE retirat='' ORDER BY arribada"), "3 0, 2 0, 1 0");
}

TEST_F(ResultsOfAMeeting, TabLeadsOnAndWhatWasRefusedIsStillSaidAtTheClassification)
{
    hold({"Kilometre_1"});
    enter("Kilometre_1", {1, 2});
    FormPistaEntrada window(race_, {});
    test::show(window);
    const auto isMarked = [&](const char* box) { return test::find(window, box)->property("wrong").toBool(); };
    typeOn("1\t000105120\t7\t");
    EXPECT_TRUE(isMarked("Text1(0)"));
    typeOn("2\t");
    EXPECT_FALSE(isMarked("Text1(0)") || isMarked("Text1(1)")) << "bib 2 was taken";
    typeOn("000106230\t");
    EXPECT_EQ(
        stored("dorsal,temps", "Kilometre_1 WHERE retirat='' ORDER BY arribada"), "1 00:01:05:120, 2 00:01:06:230");
    const QString refused = window.said();
    EXPECT_TRUE(refused.contains("7"));
    click(window, "Command5(1)");
    EXPECT_EQ(window.said(), refused);
    click(window, "Command5(3)");
    click(test::opened("Frame6"), "Command16");
    test::waitUntil([&] { return control<platform::Grid>(window, "DataGrid2").isVisible(); });
    EXPECT_EQ(window.said(), "") << "nobody can put it right in the general classification";
}

TEST_F(ResultsOfAMeeting, ATypedTimeReplacesTheProposedOne)
{
    hold({"Kilometre_1"});
    enter("Kilometre_1", {1, 2});
    FormPistaEntrada window(race_, {});
    test::show(window);
    typeOn("2\n000105\n1\n000107\n");
    EXPECT_EQ(stored("dorsal,temps", "Kilometre_1 WHERE retirat='' ORDER BY arribada"), "2 00:01:05, 1 00:01:07");
}

TEST_F(ResultsOfAMeeting, ABibGoesOnWhateverWasTouchedBetweenItsFigures)
{
    hold({"Velocidad_1"}, 14);
    enter("Velocidad_1", {1, 2, 3, 12, 13});
    FormPistaEntrada window(race_, {});
    test::show(window);
    test::choose(window, "Combo1", "Velocidad_1");
    const auto touch = [&](const char* list) {
        QTest::mouseClick(control<platform::Grid>(window, list).viewport(), Qt::LeftButton, {}, {20, 10});
    };
    typeOn("1");
    touch("List1");
    typeOn("2\n1");
    touch("DataGrid1");
    typeOn("3\n");
    EXPECT_EQ(stored("dorsal", "Velocidad_1 WHERE arribada>0 ORDER BY arribada"), "12, 13");
}

}
