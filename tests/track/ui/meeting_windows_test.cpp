#include "common/texts.h"
#include "racedata/ranking/sprint_file.h"
#include "racedata/texts.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "riders/ui/list/form_llistat_master.h"
#include "setup/categories/category_selection.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "support/desk/public_screen.h"
#include "track/meeting_fixture.h"
#include "track/texts.h"
#include "track/ui/entries/form_pista.h"
#include "track/ui/results/form_pista_entrada.h"

#include <QApplication>
#include <QLineEdit>
#include <QPointer>
#include <QTimer>

namespace track {

using test::click;
using test::control;
using test::typeOn;

class MeetingWindows : public test::OnTheTrack {
protected:
    test::Clerk clerk_;
};

TEST_F(MeetingWindows, ASingleMadisonBibIsNamedAndKeepsTheEntriesOpen)
{
    hold({"Scratch_1", "Madison_1"});
    FormPista window(race_, {});
    test::show(window);
    typeOn("3\n44\n1\n");
    EXPECT_TRUE(window.said().contains("44")) << "still, for whoever looks up now";
    EXPECT_EQ(stored("dorsal", "Scratch_1"), "3, 1");

    test::choose(window, "Combo1", "Madison_1");
    clerk_.enters(text::canviarElDorsalAlCorredor, "71");
    test::type(window, "Text1", "1\n");
    click(window, "Command1");
    EXPECT_TRUE(window.isVisible() && window.said().contains("71"));
    for (const bool isSaidAgain : {false, true}) {
        test::press(Qt::Key_Escape);
        EXPECT_TRUE(window.isVisible());
        EXPECT_EQ(window.said().contains("71"), isSaidAgain);
    }

    clerk_.enters(text::canviarElDorsalAlCorredor, "71");
    test::type(window, "Text1", "2\n");
    click(window, "Command1");
    EXPECT_FALSE(window.isVisible());
    EXPECT_EQ(stored("dorsal,retirat,noms", "Madison_1"), "71 R, 71 A Vidal-Roca");
}

TEST_F(MeetingWindows, WhoGetsAnotherBibInAnEventTakesHisSprintsAlongAndItIsSaid)
{
    hold({"Puntuacion_1"});
    enter("Puntuacion_1", {1, 2, 3});
    racedata::gravaEsprints(race_->file(racedata::sprintFileOf("Puntuacion_1")), {{racedata::Sprint{2, 1}}, 1});
    FormPista window(race_, {});
    test::show(window);
    const struct {
        int row;
        const char* bib;
        QString said;
    } cases[] = {{1, "20", text::bibAndFormerOne.with(20, 2)}, {1, "30", {}}};
    for (const auto& [row, bib, said] : cases) {
        control<platform::Grid>(window, "DataGrid1").goTo(row);
        clerk_.enters(text::canviarElDorsalAlCorredor, bib);
        click(window, "Command2(1)");
        EXPECT_TRUE(said.isEmpty() ? window.said().isEmpty() : window.said().contains(said))
            << window.said().toStdString();
    }
}

TEST_F(MeetingWindows, WhoeverDeletesARiderFromAnEventIsToldThatHeLosesWhatHeHasWonThere)
{
    hold({"Puntuacion_1"});
    enter("Puntuacion_1", {1, 2, 3, 4});
    run("UPDATE Puntuacion_1 SET retirat=iif(dorsal=1,'','A'),puntos=5*(dorsal=2),voltesG=(dorsal=3)");
    FormPista window(race_, {});
    test::show(window);
    for (const int row : {0, 1, 2, 3}) {
        control<platform::Grid>(window, "DataGrid1").goTo(row);
        clerk_.answers(row < 3 ? text::eventResultsGo : text::seraBorratEstasSegur, platform::Answer::cancel);
        click(window, "Command2(0)");
    }
    EXPECT_EQ(stored("dorsal", "Puntuacion_1"), "1, 2, 3, 4");

    control<platform::Grid>(window, "DataGrid1").setFocus();
    clerk_.answers(text::seraBorratEstasSegur, platform::Answer::ok);
    click(window, "Command2(0)");
    typeOn("5\n");
    EXPECT_EQ(stored("dorsal", "Puntuacion_1"), "1, 2, 3, 5") << "who replaces him is typed at once";
}

TEST_F(MeetingWindows, EveryRefusedEntryStaysNamedAndTheWindowOnTheScreen)
{
    hold({"Scratch_1"});
    run("UPDATE master SET DNI='' WHERE dorsal=2");
    FormPista window(race_, {});
    test::show(window);
    const int height = window.height();
    for (int dorsal = 51; dorsal < 80; ++dorsal)
        typeOn(QString("%1\n").arg(dorsal));
    EXPECT_LT(window.height(), height + 50);
    typeOn("2\n3\n");
    EXPECT_EQ(stored("dorsal", "Scratch_1"), "3");
    for (const QString& named : QStringList{"51", "65", "79", text::aboutBib.with(2, text::eventNeedsIdentity)})
        EXPECT_TRUE(window.said().contains(named)) << window.said().toStdString();

    run("UPDATE master SET DNI='4000' WHERE dorsal=2");
    typeOn("2\n");
    EXPECT_FALSE(window.said().contains(text::eventNeedsIdentity));
    test::press(Qt::Key_Escape);
    EXPECT_EQ(window.said(), "");
    EXPECT_TRUE(window.isVisible());
}

TEST_F(MeetingWindows, WhoIsTypedOverTheListOfSurnamesIsTheNextEntryAndNoChoice)
{
    hold({"Scratch_1"});
    FormPista window(race_, {});
    test::show(window);
    typeOn("roc\n");
    test::opened("FormSelCognoms");
    typeOn("3\n44\n1\n5");
    EXPECT_EQ(stored("dorsal", "Scratch_1"), "");
    test::press(Qt::Key_Escape);
    test::waitUntil([&] { return stored("dorsal", "Scratch_1") == "3, 1"; });
    EXPECT_TRUE(window.said().contains("44"));
    EXPECT_EQ(control<QLineEdit>(window, "Text1").text(), "5");
}

TEST_F(MeetingWindows, TheRiderListStoresTheTicksAtEveryStep)
{
    hold({"Scratch_1", "Keirin_1"}, 2);
    enter("Keirin_1", {2});
    riders::FormLlistatMaster list(race_, {});
    test::show(list);
    click(list, "Check2");
    test::press(Qt::Key_Return);
    QWidget& events = test::opened("Frame10");
    click(events, "Check3(0)");
    click(events, "Command18(1)");
    click(events, "Check3(1)");
    click(events, "Command18(0)");
    EXPECT_EQ(stored("dorsal", "Keirin_1"), "");

    run("UPDATE Scratch_1 SET retirat=''");
    clerk_.answers(text::eventResultsGo, platform::Answer::cancel);
    click(events, "Check3(0)");
    click(events, "Command16(1)");
    EXPECT_EQ(stored("dorsal", "Scratch_1"), "1");

    test::opened("formLlistatMaster");
    test::press(Qt::Key_Return);
    QWidget& again = test::opened("Frame10");
    click(again, "Check3(1)");
    clerk_.answers(text::leaveUnstored, platform::Answer::no);
    test::press(Qt::Key_Escape);
    ASSERT_TRUE(again.isVisible());
    click(again, "Check3(1)"); // as it was
    test::press(Qt::Key_Escape);
    test::opened("formLlistatMaster");
}

TEST_F(MeetingWindows, TheRiderListLeadsToTheEntriesOfTheEvents)
{
    hold({"Scratch_1"});
    common::NextJob next;
    QWidget office;
    {
        riders::FormLlistatMaster list(race_, {&office, [&](const common::NextJob& job) { next = job; }});
        test::show(list);
        click(list, "Command2(1)");
    }
    EXPECT_EQ(next.job, common::Job::trackEntries);
}

TEST_F(MeetingWindows, ABibTypedUnderAQuestionIsTheNextFinisher)
{
    struct Hasty : platform::Operator {
        platform::Answer answer(QWidget* window, const platform::Question& question) override
        {
            QTimer::singleShot(0, window, [] { typeOn("2\n"); });
            return Operator::answer(window, question);
        }
    } official;
    hold({"Eliminacion_1"});
    enter("Eliminacion_1", {1, 2, 3});
    FormPistaEntrada window(race_, {});
    test::show(window);
    typeOn("3\n");
    platform::seat(&official);
    click(window, "Command14");
    platform::seat(&clerk_);
    test::waitUntil([] { return QApplication::focusWidget(); });
    typeOn("1\n");
    EXPECT_EQ(stored("dorsal,arribada", "Eliminacion_1"), "1 3, 2 2, 3 1");
}

TEST_F(MeetingWindows, ClassifyingAnEliminationNamesTheWinnerWhoWasNotEntered)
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

TEST_F(MeetingWindows, LapsThatWereRiddenAreNotTakenForLostOnesUnsaid)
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

TEST_F(MeetingWindows, AGainedLapIsTypedWithItsMinus)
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

TEST_F(MeetingWindows, AMarkThatWasStruckBesideAFigureOfLapsOrPointsIsDropped)
{
    hold({"Puntuacion_1"});
    enter("Puntuacion_1", {1, 2, 3});
    FormPistaEntrada window(race_, {});
    test::show(window);
    typeOn("1\n0.\n3,\n2\n0-\n5\n3\n-1\n.2\n");
    EXPECT_EQ(stored("dorsal,voltes,puntos", "Puntuacion_1"), "1 0 3, 2 0 5, 3 -1 22");
}

TEST_F(MeetingWindows, WhoOpensTheRoundsOfASprintTooEarlyComesBackToTheEntry)
{
    hold({"Velocidad_1"});
    enter("Velocidad_1", {1, 2});
    FormPistaEntrada window(race_, {});
    test::show(window);
    click(window, "Command7");
    const QPointer<QWidget> rounds = &test::opened("FormVelocidad");
    rounds->close();
    test::waitUntil([&] { return !rounds; });
    QCoreApplication::sendPostedEvents(&window);
    test::show(window);
    typeOn("2\n");
    EXPECT_EQ(stored("dorsal", "Velocidad_1 WHERE retirat=''"), "2");
}

TEST_F(MeetingWindows, WhoIsMarkedForADeadHeatAloneIsNamedUntilTheOtherIsMarked)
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

TEST_F(MeetingWindows, ACorrectionGoesToTheSelectedRow)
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

TEST_F(MeetingWindows, TheGeneralOfAGroupAndTheTotalShowWhomTheyCount)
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

TEST_F(MeetingWindows, AnEmptyGeneralSaysThatNobodyIsMarked)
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

TEST_F(MeetingWindows, AGeneralThatLacksTheLastChangesGoesOutOnlyWhenTheOperatorWantsItSo)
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
        return !control<QLabel>(window, "bandNote").text().isEmpty();
    };
    for (const char* group : {"Option3(0)", "Option3(1)"}) {
        SCOPED_TRACE(group);
        click(window, "Command5(3)");
        control<QAbstractButton>(test::opened("Frame6"), group).setChecked(true);
        click(test::opened("Frame6"), "Command16");
        test::waitUntil([&] {
            return control<platform::Grid>(window, "DataGrid2").isVisible()
                && control<QLabel>(window, "bandNote").text().isEmpty();
        });
        EXPECT_FALSE(otherStores("UPDATE master SET puntsFondo=7,clasificacio=9,eMail='a@b.cat'"))
            << "somebody looks at another general";
        EXPECT_TRUE(otherStores("UPDATE Scratch_1 SET arribada=10-arribada"));
        clerk_.answers(text::listOldResults, platform::Answer::cancel);
        test::command(window, "subimp1(0)");
    }
    click(window, "Command5(2)");
    EXPECT_FALSE(otherStores("UPDATE Scratch_1 SET arribada=10-arribada")) << "an event is shown as it is";
}

TEST_F(MeetingWindows, AnEventThatAnotherComputerHasAddedCountsInTheGeneralAndIsOnOffer)
{
    hold({"Scratch_1"});
    finish("Scratch_1", {1, 2, 3});
    FormPistaEntrada window(race_, {});
    test::show(window);
    const auto& note = control<QLabel>(window, "bandNote");
    const auto count = [&] {
        click(window, "Command5(3)");
        click(test::opened("Frame6"), "Command16");
        test::waitUntil(
            [&] { return control<platform::Grid>(window, "DataGrid2").isVisible() && note.text().isEmpty(); });
        return stored("dorsal,puntsTotals", "master ORDER BY puntsTotals DESC LIMIT 1");
    };
    EXPECT_EQ(count(), "1 10");
    common::Race other(installation(), race_->folder());
    test::holdEvents(other, {"Scratch_1", "Scratch_2"});
    test::enterInto(other, "Scratch_2", {3});
    other.store(
        {}, [](platform::Transaction& transaction) { transaction.run("UPDATE Scratch_2 SET retirat='',arribada=1"); });
    race_->lookForForeignChanges();
    EXPECT_FALSE(note.text().isEmpty());
    EXPECT_EQ(count(), "3 13");

    click(window, "Command5(2)");
    control<QComboBox>(window, "Combo1").showPopup();
    test::choose(window, "Combo1", "Scratch_2");
    EXPECT_EQ(control<platform::Grid>(window, "DataGrid1").model()->rowCount(), 1);
}

TEST_F(MeetingWindows, SprintsWithoutAnArrivalAreNamedUntilSomebodyArrives)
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

TEST_F(MeetingWindows, NoEventWidensTheWindowForThoseBehindIt)
{
    hold({"Madison_1", "Keirin_1"});
    FormPistaEntrada window(race_, {});
    test::show(window);
    const int width = window.width();
    for (const char* event : {"Madison_1", "Keirin_1"})
        test::choose(window, "Combo1", event);
    EXPECT_EQ(window.width(), width);
}

TEST_F(MeetingWindows, AResultIsReadOnTheScreen)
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

TEST_F(MeetingWindows, ABibTypedRightBehindAWholeTimeIsTheNextEntry)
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

TEST_F(MeetingWindows, AFigureTooManyInATimeReachesNobodyElseUnsaid)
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
        run(QString("DELETE FROM ") + each.event);
        enter(each.event, {1, 2, 5});
        FormPistaEntrada window(race_, {});
        test::show(window);
        test::choose(window, "Combo1", each.event);
        typeOn(each.keys);
        EXPECT_EQ(
            stored("dorsal,temps,voltes", QString(each.event) + " WHERE retirat='' ORDER BY arribada"), each.results);
        const QString said = window.said();
        EXPECT_TRUE(each.inDoubt ? said.contains(text::figureBehindTime.with(each.inDoubt)) : said.isEmpty())
            << said.toStdString();
    }
}

TEST_F(MeetingWindows, WhatLacksItsEnterCountsWhenTheMouseLeadsOn)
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

TEST_F(MeetingWindows, ARefusedBibIsReadAmongManyThatHaveNoTime)
{
    hold({"Scratch_1"});
    enter("Scratch_1", {1, 2, 3, 4, 5, 6});
    FormPistaEntrada window(race_, {});
    test::show(window);
    typeOn("5\n3\n2\n77\n4\n88\n1\n001000\n\n6\n");
    for (const char* bib : {"77", "88", "5, 3, 2, 4"})
        EXPECT_TRUE(window.said().contains(bib)) << window.said().toStdString();
}

TEST_F(MeetingWindows, WhoIsDoubleClickedInATimedEventIsAskedForHisTime)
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

TEST_F(MeetingWindows, AProposedTimeKeepsItsFiguresWhateverThePrecision)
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

TEST_F(MeetingWindows, ALookAtTheClassificationLeavesWhatIsAskedForWithEachBib)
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

TEST_F(MeetingWindows, TabLeadsOnAndWhatWasRefusedIsStillSaidAtTheClassification)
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

TEST_F(MeetingWindows, ATypedTimeReplacesTheProposedOne)
{
    hold({"Kilometre_1"});
    enter("Kilometre_1", {1, 2});
    FormPistaEntrada window(race_, {});
    test::show(window);
    typeOn("2\n000105\n1\n000107\n");
    EXPECT_EQ(stored("dorsal,temps", "Kilometre_1 WHERE retirat='' ORDER BY arribada"), "2 00:01:05, 1 00:01:07");
}

TEST_F(MeetingWindows, ABibGoesOnWhateverWasTouchedBetweenItsFigures)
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

TEST_F(MeetingWindows, ATimedEventComesBackClassifiedAndKeepsItsCorrections)
{
    hold({"Persecucion_Individual_1", "Kilometre_1"});
    enter("Kilometre_1", {1, 2});
    run("UPDATE Kilometre_1 SET orden=id,tempsSortida='00:00:00:000',tempsArribada='00:01:0'||(5-id)||':120'");
    FormPistaEntrada window(race_, {});
    test::show(window);
    test::choose(window, "Combo1", "Kilometre_1");
    EXPECT_FALSE(test::find(window, "Command13")->isVisible());
    const auto visitTheClock = [&] {
        click(window, "Command9");
        test::opened("FormRavod").close();
        test::waitUntil([&] {
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
            return control<QLabel>(window, "Label8").text() == "CLASSIFICACIO";
        });
    };
    visitTheClock();
    EXPECT_EQ(stored("temps,clasificacio,puntsTotals", "Kilometre_1"), "00:01:04:120 2 6, 00:01:03:120 1 10");

    // Bib 1 gets another time, in hundredths, and bib 2 loses his.
    click(window, "Command5(2)");
    click(window, "Option1(1)");
    control<platform::Grid>(window, "DataGrid1").goTo(0);
    click(window, "Command2(1)");
    control<QLineEdit>(window, "Text1(1)").clear();
    typeOn("00010250\n");
    control<platform::Grid>(window, "DataGrid1").goTo(1);
    click(window, "Command2(5)");
    visitTheClock();
    EXPECT_EQ(stored("temps,retirat,puntsTotals", "Kilometre_1"), "00:01:02:500  10, A 0");
}

TEST_F(MeetingWindows, TheTimesOfASprintLeadOnToItsRounds)
{
    hold({"Velocidad_1"});
    enter("Velocidad_1", {1, 2});
    FormPistaEntrada window(race_, {});
    test::show(window);
    click(window, "Command3");
    click(test::opened("Frame9"), "Command19");
    test::opened("FormRavod").close();
    test::waitUntil([&] { return window.said() == text::roundsAreRiddenFromEntry.with("Entrada", "Sèries"); });
}

TEST_F(MeetingWindows, ALookIntoTheWindowsOfAnEventChangesNoResult)
{
    const struct {
        const char* event;
        const char* command;
        QStringList opens; ///< one after the other
    } looks[] = {
        {"Velocidad_1", "Command7", {"FormVelocidad"}},
        {"Kilometre_1", "Command9", {"FormRavod"}},
        {"Persecucion_Individual_1", "Command10", {"FormRavod", "FormVelocidad"}},
        {"Puntuacion_1", "Command8", {"FormSprints"}},
        {"Madison_1", "Command8", {"FormSprints"}},
        {"Keirin_1", "Command10", {"FormRavod", "FormVelocidad"}},
    };
    QStringList events;
    for (const auto& look : looks)
        events.append(look.event);
    hold(events);
    for (const auto& [event, command, opens] : looks) {
        SCOPED_TRACE(event);
        finish(event, {3, 1, 4, 2});
        run(QString("UPDATE %1 SET temps='00:01:0'||dorsal||':120',voltes=dorsal%2,voltesP=dorsal%2,"
                    "puntos=dorsal-20*(dorsal%2),puntsAdicionals=dorsal")
                .arg(event));
        run(QString("UPDATE %1 SET retirat='R' WHERE dorsal=4").arg(event));
        if (QString(event) == "Madison_1")
            run("UPDATE Madison_1 SET dorsal=dorsal%2+1");
        FormPistaEntrada window(race_, {});
        test::show(window);
        test::choose(window, "Combo1", event);
        const auto results = [&] {
            return stored("dorsal,arribada,exequoArr,temps,centesimes,voltes,voltesG,puntos,VictoriesVelo,"
                          "clasificacio,exequo,puntsTotals",
                QString(event) + " WHERE retirat=''");
        };
        const QString before = results();
        {
            FormPista entries(race_, {});
            test::show(entries);
            test::choose(entries, "Combo1", event);
            EXPECT_TRUE(entries.close());
        }
        EXPECT_EQ(results(), before);
        window.activateWindow();
        click(window, command);
        for (const QString& name : opens) {
            const QPointer<QWidget> look = &test::opened(name);
            look->close();
            test::waitUntil([&] { return !look; });
            QCoreApplication::sendPostedEvents(&window); // it classifies the event, and may open the next one
        }
        EXPECT_EQ(results(), before);
    }
}

}
