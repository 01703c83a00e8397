#include "common/texts.h"
#include "road/texts.h"
#include "timetrial/texts.h"
#include "timetrial/ui/trial_window.h"

namespace timetrial {

class TeamTimeTrial : public TrialWindow { };

TEST_F(TeamTimeTrial, TeamOptionsOfAnotherComputerStay)
{
    showDrawn(4, Type::contrarrellotgeEquips);
    QWidget& dialog = test::opened("Frame14");
    common::Race elsewhere(installation(), race_->folder());
    elsewhere.changeRecord([](common::RegistreCursa& record) { record.modeTempsEquipCRE = 2; });
    click(dialog, "Option7(1)");
    click(dialog, "Command30");
    EXPECT_EQ(saidIn(dialog), QString(text::settingsChangedElsewhere));
    EXPECT_EQ(race_->record().modeTempsEquipCRE, 2);
    click(dialog, "Option7(0)"); // as it was
    finishWith(dialog, "Command30");
    EXPECT_EQ(race_->record().modeTempsEquipCRE, 2);

    command("teamOptions");
    click(test::opened("Frame14"), "Option7(1)");
    clerk_.answers(text::leaveUnstored, Answer::yes);
    press(Qt::Key_Escape);
    test::opened("FormRavod");
}

TEST_F(TeamTimeTrial, NamesTheKilometresOfEachRace)
{
    showDrawn(4, Type::contrarrellotgeEquips);
    race_->changeRecord([](common::RegistreCursa& record) {
        test::splitInTwo(record, "'ELITE','SUB21')", "'SUB23')");
        record.grup(2).km = 10;
    });
    race_->notify(common::Change::settings);
    EXPECT_TRUE(window_->windowTitle().contains("16,4 / 10 Kms")) << qPrintable(window_->windowTitle());
}

TEST_F(TeamTimeTrial, ATeamsTimeLeadsToItsRiders)
{
    makeRace(4, Type::contrarrellotgeEquips, [](auto& record) { record.retardMaximCRE = 105; });
    sql("UPDATE master SET club='Montclar'");
    begin();
    show();
    finishWith(test::opened("Frame14"), "Command30");
    click(*window_, "Command8");
    hour_.pass(25min + 10450ms);
    typeOn("1\n");

    QWidget& team = test::opened("FormCorredorsEquip");
    typeOn("3\n9\n3\n");
    test::control<platform::Grid>(team, "MSFlexGrid3").editCell(0, 4);
    typeOn("03000000"); // no Enter: the button takes it
    click(team, "Command1");
    EXPECT_FALSE(saidIn(team).isEmpty()) << "longer than a rider may take";
    clerk_.answers(text::riderWillNotHaveArrived, Answer::ok);
    type(team, "Text2", "2\n");
    type(team, "Text1(2)", "3");
    team.close();
    EXPECT_TRUE(team.isVisible()) << "bib 3 stands twice";
    team.close();
    EXPECT_EQ(stored("retirat,orden,temps,centesimes"), "|2|02:10:10|450 R|0||0 |1|00:25:10|450 |3|00:25:10|450");

    command("teamOptions");
    click(test::opened("Frame14"), "Option5(1)");
    finishWith(test::opened("Frame14"), "Command30");
    EXPECT_EQ(storedOf(1, "temps"), "03:00:00") << "riders may take as long as they like";
}

TEST_F(TeamTimeTrial, ATimeThatIsPutInByHandLeadsToTheRidersOnce)
{
    makeRace(4, Type::contrarrellotgeEquips);
    sql("UPDATE master SET club='Montclar'");
    begin();
    show();
    finishWith(test::opened("Frame14"), "Command30");
    const auto correct = [this](const QString& arrival) {
        command("submodif(1)");
        QWidget& dialog = test::opened("Frame6");
        type(dialog, "Text5(1)", arrival);
        click(dialog, "Command14(0)");
    };
    typeOn("1");
    correct("00250000");
    finishWith(test::opened("FormCorredorsEquip"), "Command30");
    EXPECT_EQ(stored("temps"), "00:25:00 00:25:00 00:25:00 00:25:00");
    correct("00250100");
    test::opened("FormRavod");
}

TEST_F(TeamTimeTrial, ATeamThatCrossesWhileAnotherIsPutRightIsNotThatOneWhoseRidersComeNext)
{
    makeRace(4, Type::contrarrellotgeEquips);
    sql("UPDATE master SET club='Montclar'");
    begin();
    show();
    finishWith(test::opened("Frame14"), "Command30");
    click(*window_, "Command8");
    hour_.pass(25min);
    typeOn("1\n");
    finishWith(test::opened("FormCorredorsEquip"), "Command30");
    typeOn("1");
    command("submodif(1)");
    QWidget& dialog = test::opened("Frame6");
    press(Qt::Key_F1);
    EXPECT_EQ(column("MSFlexGrid2", 1), "1 0");
    type(dialog, "Text5(1)", "00250100");
    finishWith(dialog, "Command14(0)");
    press(Qt::Key_F1);
    EXPECT_EQ(column("MSFlexGrid2", 1), "1 0 0");
    press(Qt::Key_Space);
    test::opened("FormCorredorsEquip");
}

TEST_F(TeamTimeTrial, TheScreensThatTheFinishEntryHasOpenedGetNoTimesOfTeamsAsThoseOfRiders)
{
    makeRace(4, Type::contrarrellotgeEquips);
    sql("UPDATE master SET club='Montclar'");
    begin();
    screens::HandOff::of(*race_, screens::asOnPaper(*race_)).write(screens::Extent::opening);
    show();
    finishWith(test::opened("Frame14"), "Command30");
    click(*window_, "Command8");
    hour_.pass(25min);
    typeOn("1\n");
    test::opened("FormCorredorsEquip").close();
    test::opened("FormRavod");
    window_.reset();
    EXPECT_EQ(platform::Database(platform::joined(installation().folders().transferencia, "cursa.mdb"))
                  .number("SELECT count(*) FROM masterCRI WHERE clasificacio>0"),
        0);
}

TEST_F(TeamTimeTrial, AfterAPowerCutTheNextTeamIsTypedAtOnce)
{
    makeRace(4, Type::contrarrellotgeEquips);
    sql("UPDATE master SET club='Montclar'");
    begin();
    show();
    finishWith(test::opened("Frame14"), "Command30");
    click(*window_, "Command8");
    window_.reset();
    hour_.pass(25min);
    show();
    typeOn("1\n");
    test::opened("FormCorredorsEquip");
}

TEST_F(TeamTimeTrial, WhoDrawsWhileTheRaceClockRunsIsAskedForTheOptions)
{
    showDrawn(4, Type::contrarrellotgeEquips);
    finishWith(test::opened("Frame14"), "Command30");
    click(*window_, "Command8");
    command("Command1");
    clerk_.answers(text::continuarFentOrdreSortidaNouCompte, Answer::yes);
    click(test::opened("Frame1"), "Command4(0)");
    test::opened("Frame14");
}

TEST_F(TeamTimeTrial, TheOrderOfATeamIsTypedOverTheFormerOne)
{
    makeRace(5, Type::contrarrellotgeEquips);
    sql("UPDATE master SET club='Montclar'");
    begin();
    show();
    finishWith(test::opened("Frame14"), "Command30");
    click(*window_, "Command8");
    hour_.pass(25min);
    typeOn("1\n");
    QWidget& team = test::opened("FormCorredorsEquip");
    typeOn("1\n2\n3\n4\n5\n");
    click(team, "Command1");
    test::control<QWidget>(team, "Text1(1)").setFocus(Qt::TabFocusReason);
    typeOn("1\n4\n");
    EXPECT_EQ(saidIn(team), text::bibHasMovedUp.with(4, 2));
    typeOn("2\n3\n5\n");
    team.close();
    EXPECT_EQ(stored("orden"), "1 3 4 2 5");
}

TEST_F(TeamTimeTrial, ATeamThatCrossesWhileTheRidersOfAnotherAreEnteredKeepsItsTime)
{
    makeRace(4, Type::contrarrellotgeEquips);
    sql("UPDATE master SET club=CASE WHEN dorsal<3 THEN 'A' ELSE 'B' END");
    begin();
    show();
    EXPECT_EQ(test::control<QAbstractButton>(test::opened("Frame14"), "Option5(0)").text(),
        QString(text::teamTimeForDroppedToo));
    finishWith(test::opened("Frame14"), "Command30");
    click(*window_, "Command8");
    hour_.pass(20min);
    typeOn("1\n");
    QWidget& team = test::opened("FormCorredorsEquip");
    hour_.pass(9s);
    typeOn("2\n");
    EXPECT_EQ(saidIn(team), text::otherTeamMayHaveArrived.with(2, "00:20:09:00"))
        << "a rider of this team has the same bib";
    typeOn("1\n3\n");
    finishWith(team, "Command30");

    EXPECT_EQ(column("MSFlexGrid2", 1), "1 0") << "team 1 is in, and there is no team 3";
    grid("MSFlexGrid2").editCell(1, 1);
    typeOn("2\n");
    QWidget& otherTeam = test::opened("FormCorredorsEquip");
    typeOn("9\n");
    press(Qt::Key_Escape); // takes the message away
    press(Qt::Key_Escape);
    EXPECT_FALSE(otherTeam.isVisible()) << "a bib of nobody holds no one up";
    EXPECT_EQ(stored("temps", "equips ORDER BY dorsal"), "00:19:00 00:20:09");
}

TEST_F(TeamTimeTrial, AfterAKillTheTeamsThatStillNeedItGetTheirRidersOrder)
{
    makeRace(3, Type::contrarrellotgeEquips);
    sql("UPDATE master SET club=char(64+dorsal)");
    begin();
    timekeeper_->pressStart(false);
    finish(3, "00:20:00");
    finish(1, "00:25:00");
    finish(2, "00:30:00");
    sql("UPDATE master SET orden=1 WHERE club='B'");
    show();
    QStringList asked;
    while (asked.size() < 2) {
        QWidget& team = test::opened("FormCorredorsEquip");
        asked << test::find(team, "bandTitle")->property("text").toString();
        team.close();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
    EXPECT_EQ(asked, (QStringList{"C", "A"}));
    test::opened("FormRavod");
}

}
