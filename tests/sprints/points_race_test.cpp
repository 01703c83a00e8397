#include "sprints/points_race.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/backups.h"
#include "results/run/classification_run.h"
#include "riders/changes/list_changes.h"
#include "riders/changes/recovery.h"
#include "setup/ties/race_rules.h"
#include "support/killed.h"
#include "support/office.h"

namespace sprints {
namespace {

using racedata::Rider;
using Laps = PointsRules::Laps;

class PointsRaceTest : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        race_ = race(6);
        platform::writeLines(
            installation().folders().punts + "\\Sprints per punts.pts", {"5", "5", "3", "2", "1", "1"});
    }
    void run(const QString& sql)
    {
        race_->store({}, [&](platform::Transaction& transaction) { transaction.run(sql); });
    }
    /// "place:bib=points" of all who have a place, as they are stored.
    std::string stored(const QString& table = "master")
    {
        const auto rows = race_->database().read("SELECT clasificacio||':'||dorsal||'='||puntos FROM " + table
                + " WHERE clasificacio>0 ORDER BY clasificacio,dorsal",
            {}, [](const platform::Row& row) { return row.text(0); });
        return QStringList(rows.begin(), rows.end()).join(u' ').toStdString();
    }

    std::shared_ptr<common::Race> race_;
};

TEST_F(PointsRaceTest, TheLastSprintCountsDoubleAndTheFileBringsAllBack)
{
    race_->changeRecord([](common::RegistreCursa& record) {
        record.numGrups = 9;
        record.grup(9).categories = "'ELITE','SUB23','SUB21')";
    });
    PointsRace points(race_, racedata::EventRace::of(*race_, 9));
    points.setNumEsprints(3);
    points.setUltimDoble(true);
    points.storeSprint(1, {1, 2, 3, 4});
    points.storeSprint(3, {2, 0, 4, 1});
    EXPECT_EQ(stored(), "1:2=13 2:1=7 3:4=5 4:3=2 5:5=0 5:6=0");
    EXPECT_EQ(*platform::readLines(race_->file("Sprints9.txt")),
        (QStringList{" 3 ", " 3 ", "D", "   1-   2-   3-   4", "", "   2-    -   4-   1"}));

    PointsRace again(race_, racedata::EventRace::of(*race_, 9));
    again.withdraw(2);
    again.gainLap({4, 5});
    EXPECT_EQ(stored(), "1:4=5 2:5=0 3:1=7 4:3=2 5:6=0");
    again.reinstate(2);
    EXPECT_EQ(stored(), "1:4=5 2:5=0 3:2=13 4:1=7 5:3=2 6:6=0");
    EXPECT_EQ(ridersOf(*race_).front().voltes, 1) << "which the finish offers";
}

TEST_F(PointsRaceTest, PointsWhoseSprintsAreMissingOutlastALookAtThem)
{
    PointsRace points(race_, racedata::EventRace{});
    points.setNumEsprints(1);
    points.storeSprint(1, {4, 2, 0, 0});
    const std::string before = stored();
    platform::removeFile(race_->file(racedata::sprintFileOf(0)));
    PointsRace(race_, racedata::EventRace{}).classify();
    EXPECT_EQ(stored(), before);
    points.classify();
    points.setNumEsprints(0);
    EXPECT_EQ(stored().find("=5"), std::string::npos) << "they were taken away";
}

TEST_F(PointsRaceTest, WhatIsRefusedOrFailsLeavesTheOldStandings)
{
    PointsRace points(race_, racedata::EventRace{});
    points.setNumEsprints(2);
    points.withdraw(6);
    const std::string before = stored();
    for (const Sprint& sprint : {Sprint{1, 77, 0, 0}, Sprint{1, 2, 1, 0}, Sprint{6, 0, 0, 0}})
        EXPECT_THROW(points.storeSprint(1, sprint), platform::Failure);
    {
        const test::FullDisk disk(10);
        EXPECT_THROW(points.storeSprint(1, {1, 2, 3, 4}), platform::Failure);
    }
    points.readAgain();
    EXPECT_EQ(points.sprints().esprintsEntrats, 0);
    EXPECT_EQ(stored(), before);
}

TEST_F(PointsRaceTest, TheSameBibInAnotherRaceIsLeftAlone)
{
    run("UPDATE master SET dorsal=1 WHERE dorsal=2");
    const Rider other = ridersOf(*race_)[1];
    race_->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    PointsRace points(race_, racedata::EventRace::of(*race_, 1));
    points.setNumEsprints(1);
    points.storeSprint(1, {1, 4, 0, 0});
    points.loseLap({1, 1});
    EXPECT_EQ(stored(), "1:4=3 2:1=5");
    points.withdraw(1);
    EXPECT_EQ(ridersOf(*race_)[1], other);
}

TEST_F(PointsRaceTest, WhoComesIntoTheRaceWhileItIsRiddenScoresInIt)
{
    race_->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    PointsRace points(race_, racedata::EventRace::of(*race_, 1));
    points.setNumEsprints(2);
    points.storeSprint(1, {1, 4, 0, 0});
    race_->changeRecord(
        [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE','SUB21')", "'SUB23')"); });
    points.readAgain();
    points.storeSprint(2, {3, 1, 0, 0});
    EXPECT_EQ(stored(), "1:1=8 2:3=5 3:4=3 4:6=0");
}

TEST_F(PointsRaceTest, AnotherNumberOfSprintsCountsAtOnceAndTakesNoneThatIsStoredElsewhere)
{
    PointsRace points(race_, racedata::EventRace{});
    points.setNumEsprints(3);
    points.setUltimDoble(true);
    points.storeSprint(1, {1, 0, 0, 0});
    points.storeSprint(2, {2, 0, 0, 0});
    points.setNumEsprints(2);
    EXPECT_EQ(stored(), "1:2=10 2:1=5 3:3=0 3:4=0 3:5=0 3:6=0") << "the second is the last one now";
    points.setNumEsprints(3);
    PointsRace there(std::make_shared<common::Race>(installation(), race_->folder()), racedata::EventRace{});
    there.storeSprint(3, {3, 0, 0, 0});
    EXPECT_THROW(points.setNumEsprints(2), platform::Failure);
    EXPECT_EQ(llegeixEsprints(race_->file(sprintFileOf(0))).esprintsEntrats, 3);
}

TEST_F(PointsRaceTest, WhoComesBackHasNoPlaceInSprintsThatWereEnteredAnew)
{
    race_->store({}, [](platform::Transaction& transaction) {
        racedata::copiaSeguretatTaula(transaction, "master", racedata::manualBackup);
    });
    const riders::RiderTable list(race_);
    PointsRace points(race_, racedata::EventRace{});
    points.setNumEsprints(2);
    points.storeSprint(1, {2, 1, 4, 3});
    points.storeSprint(2, {2, 1, 4, 3});
    riders::esborraCorredors(list, {ridersOf(*race_)[2]});
    points.readAgain();
    points.setNumEsprints(1);
    points.setNumEsprints(2);
    points.storeSprint(2, {1, 2, 4, 0});
    riders::recuperaCopiaSeguretat(list, racedata::manualBackup);
    EXPECT_EQ(llegeixEsprints(race_->file(sprintFileOf(1))).esprints,
        (std::vector<std::optional<Sprint>>{Sprint{2, 1, 4, 3}, Sprint{1, 2, 4, 0}}));
}

TEST_F(PointsRaceTest, AnotherRuleForTiesCountsInTheClassificationWithoutALookIntoTheSprints)
{
    race_->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::sprintsPerPunts);
    });
    const auto breakTies = [&](int option) {
        auto rules = setup::RaceRules::read(*race_, [](const QString&) {});
        rules.opcioGeneral = option;
        rules.store(*race_);
    };
    breakTies(1);
    PointsRace points(race_, racedata::EventRace{});
    points.setNumEsprints(2);
    points.storeSprint(1, {1, 2, 0, 0});
    points.storeSprint(2, {3, 4, 2, 0});
    run("UPDATE master SET retirat='',arribada=iif(dorsal<3,1,dorsal) WHERE dorsal<5"); // 1 and 2 side by side
    for (const auto& [option, places] : {std::pair{1, "1:1=5 1:2=5 3:3=5 4:4=3"}, {2, "1:1=5 2:3=5 3:2=5 4:4=3"}}) {
        breakTies(option);
        results::ferClassificacioCursa(*race_);
        EXPECT_EQ(stored(), places);
    }
    points.classify();
    EXPECT_EQ(stored(), "1:1=5 2:3=5 3:2=5 4:4=3 5:5=0 5:6=0");
}

TEST_F(PointsRaceTest, LapsDecideFirstOrAreWorthTwentyPoints)
{
    run("INSERT INTO Pista (dorsal,DNI,retirat) SELECT dorsal,DNI,'A' FROM master WHERE dorsal<4");
    run("UPDATE Pista SET voltesP=1,voltesG=2 WHERE dorsal=3");
    for (const auto& [rule, standings] :
        {std::pair{Laps::comeFirst, "1:3=2 2:2=5 3:1=3"}, {Laps::areWorthPoints, "1:3=22 2:2=5 3:1=3"}}) {
        PointsRace points(race_, TrackRace{"Pista", "Puntuació", {rule}});
        points.setNumEsprints(1);
        points.storeSprint(1, {2, 1, 3, 0});
        EXPECT_EQ(stored("Pista"), standings);
    }
}

TEST_F(PointsRaceTest, TypedPointsStandUntilASprintIsStoredAndGoWithItButLapsStay)
{
    run("INSERT INTO Pista (dorsal,DNI,retirat,puntsAdicionals,voltesP) SELECT dorsal,DNI,'',dorsal*5,dorsal=3 "
        "FROM master WHERE dorsal<4");
    const TrackRace event{"Pista", "Puntuació", {Laps::areWorthPoints}};
    PointsRace points(race_, event);
    points.setNumEsprints(2);
    points.storeSprint(1, {});
    points.changeLaps(1, &Rider::voltesG, 1);
    EXPECT_EQ(stored("Pista"), "1:1=25 2:2=10 3:3=-5");
    EXPECT_EQ(points.typedPoints(), (QStringList{"1: 5", "2: 10", "3: 15"}));

    EXPECT_EQ(points.storeSprint(1, {1, 2, 0, 0}), (QStringList{"1: 5", "2: 10", "3: 15"}));
    EXPECT_EQ(stored("Pista"), "1:1=25 2:2=3 3:3=-20");
    EXPECT_EQ(points.typedPoints(), QStringList());
    run("UPDATE Pista SET puntos=4 WHERE dorsal=2");
    EXPECT_EQ(PointsRace(race_, event).outdatedPoints(), QStringList("2: 4"));

    run("UPDATE Pista SET puntsAdicionals=4 WHERE dorsal=3");
    EXPECT_EQ(points.setNumEsprints(0), QStringList("3: 4"));
    EXPECT_EQ(stored("Pista"), "1:1=20 2:2=0 3:3=-20");
}

TEST_F(PointsRaceTest, LapsThatHaveCostTheirPointsLeaveEqualPointsToTheFinalSprint)
{
    run("INSERT INTO Pista (dorsal,DNI,retirat,voltesG,voltesP) SELECT dorsal,DNI,'A',0,0 FROM master WHERE dorsal<4");
    run("UPDATE Pista SET voltesG=dorsal,voltesP=1 WHERE dorsal<3");
    PointsRace points(race_, TrackRace{"Pista", "Puntuació", {Laps::areWorthPoints}});
    points.classify();
    EXPECT_EQ(stored("Pista"), "1:2=20 2:1=0 2:3=0");
    const auto lapsBehind = race_->database().read(
        "SELECT voltes FROM Pista ORDER BY dorsal", {}, [](const platform::Row& row) { return row.number(0); });
    EXPECT_EQ(lapsBehind, std::vector({0, -1, 0})) << "a lap that was lost and gained is neither";
}

TEST_F(PointsRaceTest, AMadisonPairWithdrawsAndComesBackAsOneRow)
{
    run("INSERT INTO Pista (dorsal,DNI,retirat,noms) SELECT 7,DNI,IIF(dorsal=1,'R','A'),IIF(dorsal=1,'','Vidal-Roca') "
        "FROM master WHERE dorsal<3");
    run("ALTER TABLE Pista RENAME TO Madison_1");
    PointsRace points(race_, TrackRace{"Madison_1", "Americana"});
    EXPECT_TRUE(points.withdrawn().empty());
    points.withdraw(7);
    EXPECT_EQ(points.withdrawn(), std::vector{7});
    points.reinstate(7);
    ASSERT_EQ(points.ranked().size(), 1u);
    EXPECT_EQ(points.ranked().front().noms, "Vidal-Roca");
}

TEST_F(PointsRaceTest, EachRaceOfAnEventHasAListOfItsOwn)
{
    const auto nameOf
        = [this](const Contest& contest) { return PointsRace(race_, contest).listing(PointsRace::Listed::both).name; };
    EXPECT_EQ(nameOf(TrackRace{"Pista", "Puntuació júnior"}), "Entrada Sprints - Puntuació júnior");
    EXPECT_EQ(nameOf(racedata::EventRace{}), "Entrada Sprints");
    race_->changeRecord([](common::RegistreCursa& record) { record.numGrups = 2; });
    EXPECT_EQ(nameOf(racedata::EventRace::of(*race_, 2)), "Entrada Sprints - Cursa 2");
}

TEST(Scoring, CountedPlacesSplitRidersWhoAreLevelOnPoints)
{
    const Sprints sprints{{Sprint{3, 2, 1, 0}, Sprint{0, 2, 1, 0}, Sprint{0, 0, 1, 0}}, 3, false};
    for (const auto& [option, places] : {std::pair{1, "1:1 1:2 1:3 "}, {2, "1:3 2:1 2:2 "}, {3, "1:3 2:2 3:1 "}}) {
        QString ranked;
        for (const Rider& rider : faClasificacio(
                 test::someRiders(3), sprints, {{{6, 3, 2}}, {Laps::comeFirst, PointsRules::TieBreak(option)}}))
            ranked += QString("%1:%2 ").arg(rider.clasificacio).arg(rider.dorsal);
        EXPECT_EQ(ranked, places);
    }
}

}
}
