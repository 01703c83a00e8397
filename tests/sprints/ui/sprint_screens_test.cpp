#include "results/run/classification_run.h"
#include "setup/ties/race_rules.h"
#include "sprints/ui/sprints_window.h"
#include "support/desk/public_screen.h"

namespace sprints {

using namespace test;

class ScreensOfTheSprints : public SprintsWindow { };

TEST_F(ScreensOfTheSprints, EachSprintIsReadOnTheScreen)
{
    prepare(3);
    event_->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::sprintsPerPunts);
    });
    scoreBy({"3", "5", "3", "1"});
    openWindow();
    typeOn("2\n2\n1\n3\n\n");
    click(*window_, "Command9");
    waitForScreen(
        "FormBTTPantallaChallenge", {"1 2 Roca, Marc SUB23 5", "2 1 Vidal, Oriol ELITE 3", "3 3 Güell, Pau SUB21 1"});
    type(*window_, "Text1(0)", "3\n2\n1\n\n");
    waitForScreen(
        "FormBTTPantallaChallenge", {"1 2 Roca, Marc SUB23 8", "2 3 Güell, Pau SUB21 6", "3 1 Vidal, Oriol ELITE 4"});
    type(*window_, "Text3", "2\n");
    click(*window_, "Command3(0)"); // a lap lost
    waitForScreen(
        "FormBTTPantallaChallenge", {"1 3 Güell, Pau SUB21 6", "2 1 Vidal, Oriol ELITE 4", "3 2 Roca, Marc SUB23 1 8"});
}

TEST_F(ScreensOfTheSprints, OnTheScreenTheSecondsThatWereWonComeOffTheTimesAsOnPaper)
{
    prepare(4);
    event_->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::sprintsPerTemps);
    });
    setup::RaceRules::settle(*event_);
    scoreBy({"3", "5", "3", "1"});
    openWindow();
    typeOn("2\n2\n1\n3\n\n");
    click(*window_, "Command9");
    sql("UPDATE master SET retirat='',arribada=dorsal,temps='01:00:0'||dorsal WHERE dorsal<4");
    waitForScreen("FormBTTPantallaChallenge",
        {"1 2 Roca, Marc SUB23 00:59:57", "2 1 Vidal, Oriol ELITE 00:59:58 +1", "3 3 Güell, Pau SUB21 01:00:02 +5"});
    type(*window_, "Text1(0)", "3\n2\n1\n\n");
    waitForScreen("FormBTTPantallaChallenge",
        {"1 2 Roca, Marc SUB23 00:59:54", "2 3 Güell, Pau SUB21 00:59:57 +3", "3 1 Vidal, Oriol ELITE 00:59:57 +3"});
    QStringList paper;
    const auto classified = results::ferClassificacioCursa(*event_);
    for (const racedata::Rider& rider : classified.front().riders)
        paper.append(QString("%1 %2").arg(rider.dorsal).arg(rider.tempsTotal));
    EXPECT_EQ(paper, QStringList({"2 00:59:54", "3 00:59:57", "1 00:59:57"}));
}

TEST_F(ScreensOfTheSprints, TheScreenShowsTheRaceOfASchoolsEventWhoseSprintsTheyAre)
{
    prepare(9);
    event_->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::escoles);
        splitInTwo(record, "'ELITE')", "'SUB23')");
        record.grup(2).titol = installation().word(common::RaceType::sprintsPerPunts);
        record.particioProves = 2;
    });
    sql("UPDATE master SET retirat='',arribada=dorsal,temps='00:10:00' WHERE categoria='ELITE'");
    scoreBy({"3", "5", "3", "1"});
    openWindow(racedata::EventRace::of(*event_, 2));
    typeOn("2\n5\n2\n8\n\n");
    click(*window_, "Command9");
    waitForScreen(
        "FormBTTPantallaChallenge", {"1 5 Serra, Àlex SUB23 5", "2 2 Roca, Marc SUB23 3", "3 8 Font, Nil SUB23 1"});
}

}
