#include "common/stored_names.h"
#include "mtb/classification/doubtful_passes.h"
#include "mtb/classification/lap_results.h"
#include "mtb/lap_fixture.h"
#include "mtb/passes/corrections.h"
#include "mtb/passes/naming.h"
#include "mtb/passes/pass_list.h"
#include "mtb/race/rider_changes.h"
#include "mtb/texts.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/text/listed.h"
#include "racedata/backups.h"
#include "racedata/laps/finish_and_laps.h"
#include "racedata/laps/lap_field.h"
#include "results/run/classification_run.h"
#include "results/texts.h"
#include "riders/changes/list_changes.h"
#include "riders/changes/recovery.h"
#include "riders/entry/rider_entry.h"
#include "riders/texts.h"
#include "road/arrivals/arrival_book.h"
#include "support/killed.h"

namespace mtb {

using Kind = View::Kind;
using racedata::Status;

/// A base, so that it outlives the race.
struct OtherSport {
    std::optional<common::Installation> triathlon_;
};

class LapClassification : protected OtherSport, public TimedLapEvent {
protected:
    /// 3 and 6 start two minutes later and ride two laps; 4 is lapped; 5 is still on the course.
    void rideTwoGroups()
    {
        start(7, twoGroups());
        ride("1@10:00 2@10:10 5@11:00 6@13:00 3@13:30 4@15:00 | 2@20:00 1@20:05 5@22:00 3@25:00 6@25:01 "
             "| 1@30:00 4@30:02 2@30:30");
    }
    void startTriathlon(int riders, int takings = 3, common::RaceCategory category = common::RaceCategory::triatlo)
    {
        prepareTriathlon(riders, takings, category);
        open();
        race_->startClock();
    }
};

TEST_F(LapClassification, GroupsAndCategoriesAreRankedByLapsAndTheirOwnTime)
{
    rideTwoGroups();
    EXPECT_EQ(listed({Kind::group, 1}), "1:1 2:2 3:4");
    EXPECT_EQ(classification_->standings().velocitatMitjana, 30);
    EXPECT_EQ(listed({Kind::group, 2}), "1:3 2:6");
    EXPECT_EQ(listed({Kind::categories, 0, "Elit", common::CategorySet({"ELITE"})}), "1:1 2:4");
    EXPECT_EQ(listed({Kind::categories, 0, "Tots", common::CategorySet({"ELITE", "SUB21"})}), "1:1 2:4 3:3 4:6")
        << "the longer race first";
    EXPECT_EQ(listed({Kind::notPassed}), "5 7");
    EXPECT_EQ(listed({Kind::notClassified}), "5 7");
    EXPECT_EQ(classification_->finishing(), QStringList({"ELITE", "SUB23", "SUB21"}));

    EXPECT_EQ(stored(3).tempsTotal, "00:23:00");
    const Rider lapped = stored(4);
    EXPECT_EQ(std::tuple(lapped.retirat, lapped.voltesG, lapped.voltes, lapped.ClasCat),
        std::tuple(Status::arrived, 2, 1, 2));
    EXPECT_EQ(stored(5).retirat, Status::notArrived);
    EXPECT_EQ(race_->timed().files.read(3)[1].Voltes, 1);

    set(&LapOptions::classifiesAll, true);
    EXPECT_EQ(listed({Kind::group, 1}), "1:1 2:2 3:5 4:4");
    set(&LapOptions::noClasVoltaPerduda, true);
    EXPECT_EQ(listed({Kind::group, 1}), "1:1 2:2");
}

TEST_F(LapClassification, WhoEndedBehindAWinnerWhoIsDisqualifiedHasStillPassed)
{
    start(5, oneGroup(3));
    ride("1@10:00 2@11:00 3@15:00 5@15:10 | 1@20:00 2@22:00 | 1@30:00 3@31:00 2@33:00");
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
    EXPECT_EQ(listed({Kind::notPassed}), "5 4");
    run("UPDATE master SET retirat='R' WHERE dorsal=1");
    EXPECT_EQ(listed(), "1:2 2:3");
    EXPECT_EQ(listed({Kind::notPassed}), "5 4");
    set(&LapOptions::classifiesAll, true);
    EXPECT_EQ(listed({Kind::notPassed}), "3 5 4") << "now it tells nothing that they are classified";
}

TEST_F(LapClassification, PassesOfEarlierLapsTellTheLapsThatTheirRiderHadMissedThen)
{
    const auto putIn = [this] {
        const auto missing = va6Insertar(*race_, {2, 2});
        setBib(*race_, *missing, 3);
        setTime(*race_, *missing, at("20:20"));
        listed();
    };
    const auto takeOut = [this] {
        esborraEntrada(*race_, {2, placeOfBib(race_->book().lap(2), 3)});
        listed();
    };
    const QString withoutSecond = "1@10:00 2@10:10 3@10:20 | 1@20:00 2@20:10 | 1@30:00 2@30:10 3@30:20";
    const QString withAll = "1@10:00 2@10:10 3@10:20 | 1@20:00 2@20:10 3@20:20 | 1@30:00 2@30:10 3@30:20";
    const struct {
        const char* what;
        QString ridden;
        QString next; ///< lap
        std::function<void()> change;
        int missed; ///< by 3, at the end of the third lap
    } cases[] = {
        {"nothing changes", withoutSecond, "3@40:20", [] {}, 1},
        {"the lap is put in", withoutSecond, "3@40:20", putIn, 0},
        {"the lap is put in, and he misses another one", withoutSecond, "", putIn, 0},
        {"it was put in by mistake", withoutSecond, "3@40:20",
            [=] {
                putIn();
                takeOut();
            },
            1},
        {"it was somebody else's", withAll, "3@40:20", takeOut, 1},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        start(3, oneGroup(6));
        ride(c.ridden);
        listed();
        ride("| 1@40:00 2@40:10 " + c.next);
        listed();
        c.change();
        EXPECT_EQ(race_->timed().files.read(3)[2].Voltes, c.missed);
    }

    start(3, oneGroup(6));
    ride(withoutSecond);
    retiraCorredor(*race_, 3);
    listed();
    ride("| 1@40:00 2@40:10");
    readmit(*race_, 3);
    listed();
    EXPECT_EQ(race_->timed().files.read(3)[2].Voltes, 1) << "withdrawn by mistake";

    start(3, oneGroup(6));
    ride("1@10:00 2@10:30 | 3@12:00");
    setTime(*race_, {2, 1}, at("10:20"));
    ride("1@20:00 2@20:30 3@20:20 | 1@30:00 2@30:30 3@30:20 | 1@40:00 2@40:30 3@40:20");
    listed();
    for (const int lap : {1, 2, 3})
        for (const DadesPas& pass : race_->timed().files.read(lap))
            EXPECT_EQ(pass.Voltes, 0) << "he was typed late, and missed none: " << lap << ' ' << pass.Dorsal;
}

TEST_F(LapClassification, OfRepeatedCategoriesEachGroupKeepsItsPlacesWhicheverIsShown)
{
    racedata::LapSetup setup = oneGroup(1);
    setup.groups.push_back(setup.groups.front());
    prepare(4, setup);
    storeSetup(*event_, setup, true);
    run("UPDATE master SET numCursa=2-dorsal%2");
    open();
    race_->startClock();
    ride("2@10:00 1@10:05 3@10:10 4@10:20");
    for (const int group : {1, 2}) {
        EXPECT_EQ(listed({View::Kind::group, group}), group == 1 ? "1:1 2:3" : "1:2 2:4");
        QStringList places;
        for (const Rider& rider : classification_->groupByGroup())
            places << QString("%1:%2").arg(rider.clasificacio).arg(rider.dorsal);
        EXPECT_EQ(places.join(u' '), "1:1 2:3 1:2 2:4");
    }
}

TEST_F(LapClassification, AStageIsRankedByArrivalButWhoeverIsLappedComesLast)
{
    start(3, oneGroup(2));
    event_->changeRecord(
        [](common::RegistreCursa& record) { record.ordreGeneral = "arribada,tempstotal,centesimesTotals,dorsal;"; });
    set(&LapOptions::classifiesAll, true);
    ride("3@10:00 1@10:10 2@10:20 | 1@20:00 2@20:10");
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
}

TEST_F(LapClassification, WhoIsAwaitedIsListedWithHisPlaceInTheRace)
{
    start(4, oneGroup(3));
    ride("1@10:00 2@10:10 3@10:20 4@10:30 | 1@20:00");
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");
    classification_->setView({Kind::notPassed});
    classification_->listAgain();
    for (const Rider& rider : classification_->standings().riders)
        EXPECT_EQ(rider.clasificacio, rider.dorsal);
}

TEST_F(LapClassification, InTheLastLapThePlacesOfThoseWhoAreStillRidingStayFree)
{
    using namespace std::chrono_literals;
    const View sub23 = {Kind::categories, 0, "SUB23", common::CategorySet({"SUB23"})};
    start(5, oneGroup(3));
    clock_.pass(31min);
    ride("1@10:00 2@11:00 4@11:10 5@16:00 | 1@20:00 2@22:00 4@22:20 | 1@30:00 5@31:00");
    EXPECT_EQ(listed(), "1:1 4:5") << "a lap behind the others";
    EXPECT_EQ(listed(sub23), "2:5");

    clock_.pass(2min);
    ride("2@33:00");
    EXPECT_EQ(listed(), "1:1 2:2 4:5");
    EXPECT_EQ(listed(sub23), "1:2 2:5");

    EXPECT_FALSE(classification_->isOutdated());
    clock_.pass(10min);
    EXPECT_TRUE(classification_->isOutdated());
    EXPECT_EQ(listed(), "1:1 2:2 3:5") << "4 has given up";
    EXPECT_FALSE(classification_->isOutdated());
    clock_.pass(24h - 18min); // the clock reads 25 minutes again
    open();
    EXPECT_EQ(listed(), "1:1 2:2 3:5");
}

TEST_F(LapClassification, InAListOfCategoriesWithDifferentLapsThePlacesOfTheLongerRaceStayFree)
{
    using namespace std::chrono_literals;
    const common::CategorySet both({"ELITE", "SUB21"});
    const View view = {Kind::categories, 0, "Tots", both};
    start(6, twoGroups());
    setup::writeSelection(event_->file(files::categorySelection), {{"Tots", both}});
    clock_.pass(27min);
    ride("1@10:00 4@11:00 3@13:00 6@13:30 | 1@20:00 4@21:30 3@24:00 6@25:00");
    EXPECT_EQ(listed(view), "1:1 2:4 3:3 4:6");
    ride("|");
    EXPECT_EQ(listed(view), "3:3 4:6");
    EXPECT_EQ(classification_->finishing(), QStringList());
    EXPECT_EQ(listed({Kind::group, 2}), "1:3 2:6");

    clock_.pass(4min);
    ride("1@30:00");
    EXPECT_EQ(listed(view), "1:1 3:3 4:6");
    clock_.pass(10min);
    EXPECT_EQ(listed(view), "1:1 2:3 3:6") << "4 has given up";
}

TEST_F(LapClassification, RidersOfGroupsThatStartApartAreRankedByTheTimeThatTheyHaveRidden)
{
    racedata::LapSetup setup = twoGroups();
    setup.groups[1].voltes = 3;
    start(6, setup);
    ride("1@10:00 3@11:00 4@11:30");
    const View both = {Kind::categories, 0, "Tots", common::CategorySet({"ELITE", "SUB21"})};
    for (const char* order : {"voltes,tempstotal,centesimesTotals,arribada,dorsal;", "arribada,tempstotal,dorsal;"}) {
        event_->changeRecord([&](common::RegistreCursa& record) { record.ordreGeneral = order; });
        EXPECT_EQ(listed(both), "1:3 2:1 3:4") << order;
        EXPECT_TRUE(classification_->standings().title.endsWith("Tots  (grups 1, 2 junts)"));
        EXPECT_EQ(listed(), "1:3 2:1 3:4") << order;
    }
}

TEST_F(LapClassification, WhoIsLapsBehindHasArrivedOnlyBehindTheWinnerOfHisGroup)
{
    using namespace std::chrono_literals;
    const View ownGroup = {Kind::group, 2};
    start(12, twoGroups());
    clock_.pass(31min);
    // 9 ends his first lap when the longer race has opened the second list already, and gives up.
    ride("1@08:00 3@13:00 6@13:30 | 1@16:00 9@19:00 12@22:00");
    EXPECT_EQ(listed(ownGroup), "");
    ride("3@23:00 | 1@24:00 6@30:00 12@31:00");
    EXPECT_EQ(listed(ownGroup), "1:3 2:6 3:12");
    EXPECT_EQ(stored(9).retirat, Status::notArrived);
}

TEST_F(LapClassification, WhoGivesUpInTheLastLapHasNotArrivedThoughHeWasTheFirstInItsList)
{
    start(4, oneGroup(3));
    ride("1@10:00 2@10:30 3@14:00 4@15:00 | 1@20:00 2@21:00 | 3@29:50 1@30:00 2@31:30 4@32:00");
    EXPECT_EQ(listed(), "1:1 2:2 3:4");
    EXPECT_EQ(listed({Kind::notClassified}), "3");

    start(3, oneGroup(2)); // but a winner who was not read in his first lap has
    ride("2@10:05 3@11:00 | 1@20:00 2@20:05 3@22:00");
    EXPECT_EQ(listed(), "1:2 2:3 3:1");
}

TEST_F(LapClassification, WhoPassesAPointOnTheCourseBehindTheWinnersFinishHasStillToComeHome)
{
    startWithPoints(4, 1);
    ride("1@10:00 2@10:10 | 1@20:00 2@20:10");
    registration_->enterInto(1, {.dorsal = 4, .given = at("20:02")});
    registration_->enterInto(1, {.dorsal = 3, .given = at("21:00")});
    EXPECT_EQ(listed(), "1:1 2:2");
    ride("3@30:00");
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
}

TEST_F(LapClassification, PointsOnTheCourseMayStandAnywhereAndBeMissedOrUnmanned)
{
    const struct {
        const char* name;
        int points;
        const char* story;
        const char* listed;
    } cases[] = {
        {"a point shortly before the finish", 1, "1@30:00 2@30:10 3@30:20 4@30:30 | 1@36:00", "1:1"},
        {"nobody at the first of two", 2, "| 1@20:00 2@20:10 | 1@40:00 2@40:10", "1:1 2:2"},
        {"one of two has missed the winner", 2, "1@20:00 2@20:10 | 2@30:10 | 1@40:00 2@40:30", "1:2 2:1"},
    };
    for (const auto& example : cases) {
        SCOPED_TRACE(example.name);
        startWithPoints(6, example.points);
        ride(example.story);
        EXPECT_EQ(listed(), example.listed);
    }

    racedata::LapSetup setup = twoGroups();
    setup.groups[0].voltes = 2;
    prepare(6, setup);
    event_->changeRecord([](common::RegistreCursa& record) { record.passosIntermedis = 1; });
    open();
    race_->startClock();
    ride("1@10:00 2@10:10 | 1@20:00 3@24:00 2@24:10");
    EXPECT_EQ(listed(), "1:1 2:2 3:3") << "a point that has gone home before the second group";
}

TEST_F(LapClassification, WhoseCategoryIsInNoGroupArrivesBehindTheWinnerOfTheRace)
{
    racedata::LapSetup setup = oneGroup(3);
    setup.groups[0].categories = {{"ELITE"}};
    start(2, setup);
    ride("1@10:00 2@14:00 | 1@20:00 | 1@30:00 2@31:00");
    EXPECT_EQ(listed(), "1:1 2:2");
}

TEST_F(LapClassification, WhoLeavesTheConsoleExpectsNobody)
{
    start(5, oneGroup(3));
    clock_.pass(std::chrono::minutes(31));
    ride("1@10:00 2@11:00 5@16:00 | 1@20:00 2@22:00 | 1@30:00 5@31:00");
    EXPECT_EQ(listed(), "1:1 3:5");
    classification_->desaTancament();
    EXPECT_EQ(stored(5).clasificacio, 2);
}

TEST_F(LapClassification, PenaltiesAndBonusesCountAsInTheClassificationOfTheRace)
{
    start(3, oneGroup(1));
    run("UPDATE master SET penalTemps='00:00:07' WHERE dorsal=1");
    run("UPDATE master SET bonifTemps='00:00:10' WHERE dorsal=3");
    ride("1@01:31 2@01:36 3@01:40");
    EXPECT_EQ(listed(), "1:3 2:2 3:1");
    EXPECT_EQ(std::pair(stored(1).temps, stored(1).tempsTotal), std::pair(QString("00:01:31"), QString("00:01:38")));

    // The general classification of a stage race counts them.
    event_->changeRecord([](common::RegistreCursa& record) { record.setCompetition(common::Competition::stageRace); });
    open();
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
}

TEST_F(LapClassification, FiltersLeaveRidersOutWithoutTakingTheirResults)
{
    rideTwoGroups();
    run("UPDATE master SET competicion='P' WHERE dorsal=1");
    run("UPDATE master SET codiUCI='DIA19990101', numCursa=2 WHERE dorsal=2");
    classification_->setFilters({"C", true});
    EXPECT_EQ(listed({Kind::group, 1}), "1:2 2:4") << "a left-over race number does not count";
    EXPECT_EQ(listed({Kind::categories, 0, {}, common::CategorySet({"ELITE", "SUB23"})}), "1:4");
    EXPECT_EQ(stored(1).tempsTotal, "00:30:00");
}

TEST_F(LapClassification, APassWithoutATimeOrBeforeTheStartWinsNothing)
{
    start(6, twoGroups());
    ride("3@01:00 1@10:00 6@12:30");
    set(&LapOptions::withoutTimes, true);
    ride("2@13:00");
    EXPECT_EQ(listed(), "1:1 2:6 3:3 4:2");
}

TEST_F(LapClassification, WithoutTimesThePassesGiveTheOrderAlsoAfterARidersLastLap)
{
    start(3, twoGroups());
    set(&LapOptions::withoutTimes, true);
    ride("1@10:00 2@10:10 3@13:00 | 3@20:00 2@21:00 1@22:00");
    EXPECT_EQ(listed(), "1:3 2:2 3:1");
}

TEST_F(LapClassification, AWithdrawnRiderIsOutUntilHeIsReadmitted)
{
    rideTwoGroups();
    EXPECT_FALSE(retiraCorredor(*race_, 99));
    EXPECT_TRUE(retiraCorredor(*race_, 1));
    EXPECT_EQ(listed({Kind::group, 1}), "1:2 2:4");
    EXPECT_EQ(listed({Kind::withdrawn}), "1");
    EXPECT_EQ(stored(1).tempsTotal, "");
    readmit(*race_, 1);
    EXPECT_EQ(listed({Kind::group, 1}), "1:1 2:2 3:4");
}

TEST_F(LapClassification, ATeamRidesAndIsReadmittedWithoutWhoDidNotStart)
{
    start(2, oneGroup(2), common::RaceType::resistencia);
    run("UPDATE master SET dorsal=1");
    run("UPDATE master SET retirat='R',IRM='DNS' WHERE id=1");
    race_->catchUp();
    EXPECT_EQ(race_->field().buscaCorredor(1, 1)->id, 2);
    retiraCorredor(*race_, 1);
    for (const char* expected : {"RDNS A", "A A"}) {
        readmit(*race_, 1);
        QStringList team;
        for (const Rider& rider : ridersOf(*event_, "ORDER BY id"))
            team << letterOf(rider.retirat) + rider.IRM;
        EXPECT_EQ(team.join(u' '), expected);
    }
}

TEST_F(LapClassification, ABibThatIsRegisteredLaterGetsItsPassesAndANewCategoryItsLaps)
{
    start(3, twoGroups());
    ride("1@10:00 50@12:30 | 1@20:00 50@23:00");
    EXPECT_EQ(listed(), "1:1");
    run("INSERT INTO master (dorsal,nom,cognom1,categoria,retirat) VALUES (50,'Anna','Prat','ELITE','A')");
    EXPECT_EQ(listed(), "1:1 2:50");
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "50 12:30"}));

    changeCategory(*race_, *riderOfPass(*race_, {1, 2}), "SUB21");
    EXPECT_EQ(listed({Kind::group, 2}), "1:50");
    EXPECT_EQ(std::tuple(stored(50).retirat, stored(50).tempsTotal), std::tuple(Status::arrived, QString("00:21:00")));
    EXPECT_EQ(stored(1).categoria, "ELITE");

    const auto placeOfPass = [this] { return race_->book().lap(2).front().ClasCat; };
    EXPECT_EQ(placeOfPass(), 1);
    run("UPDATE master SET categoria='SUB23' WHERE dorsal=1");
    race_->catchUp();
    EXPECT_EQ(placeOfPass(), 0) << "he was the first Elite rider";
}

TEST_F(LapClassification, OfARelayTeamTheMemberOfTheLapCountsHoweverManyTheTeamHas)
{
    start(9, oneGroup(3), common::RaceType::skySpeed);
    // The first team has a member too many, the last one too few.
    run("UPDATE master SET dorsal=CASE WHEN id<=4 THEN 1 WHEN id<=7 THEN 2 ELSE 3 END, copa=substr('abcdabcab',id,1)");
    race_->catchUp();
    ride("1@10:00 2@10:10 3@10:20 | 3@20:00 2@20:10 1@20:20");
    EXPECT_EQ(listed(), "1:3 2:2 3:1");
    EXPECT_EQ(race_->book().lap(2)[1].Nom, "Puig,Jan");
    EXPECT_EQ(ridersOf(*event_, "WHERE arribada>0 AND copa='b'").size(), 3u);
    EXPECT_EQ(ridersOf(*event_, "WHERE arribada>0").size(), 3u);

    ride("| 3@30:00 1@30:10");
    EXPECT_EQ(listed(), "1:3 2:1") << "whoever rode before stands for a member that the team lacks";
    EXPECT_EQ(listed({Kind::notPassed}), "2");
    EXPECT_EQ(race_->book().lap(3)[0].Nom, race_->book().lap(2)[0].Nom);
    run("UPDATE master SET retirat='R' WHERE dorsal=2");
    race_->catchUp();
    EXPECT_EQ(listed({Kind::withdrawn}), "2") << "a team is one row";
}

TEST_F(LapClassification, WithASingleEntryTheRaceEndsWithTheLeadersLastLap)
{
    start(5, oneGroup(3));
    set(&LapOptions::singleEntry, true);
    ride("1@10:00 1@10:03 2@11:00 4@16:00 1@20:00");
    EXPECT_EQ(listed(), "1:1 2:2 3:4") << "as the race stands";
    EXPECT_EQ(std::pair(stored(1).voltes, stored(2).voltes), std::pair(0, 1));
    ride("2@22:00 5@29:00 1@30:00 4@32:00 2@33:00");
    EXPECT_EQ(passesOnDisk(1)[1], "1 10:03 ENTRADO");
    EXPECT_EQ(race_->leader().lastLap, at("10:00"));
    EXPECT_EQ(listed(), "1:1 2:2 3:4");
    EXPECT_EQ(classification_->standings().title, text::classificacioGeneral);
    EXPECT_EQ(stored(4).voltes, 1);
}

TEST_F(LapClassification, WithASingleEntryAWrongBibEndsNobodyElsesRaceAndIsSeen)
{
    start(4, oneGroup(3));
    set(&LapOptions::singleEntry, true);
    ride("1@10:00 2@10:01 3@10:02 4@10:03 1@15:00"); // the last one was nobody's
    ride("1@20:00 2@20:01 3@20:02 4@20:03 1@30:00 2@30:01 3@30:02");
    EXPECT_EQ(race_->leader().laps, 3);
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");
    EXPECT_EQ(std::pair(stored(2).tempsTotal, stored(2).voltes), std::pair(QString("00:30:01"), 0));
    EXPECT_EQ(platform::readLines(event_->file("voltes negatives.dat")), QStringList(" 1  3 -1 "));
    EXPECT_TRUE(isPassTooMany(*race_, {1, 10}));

    esborraEntrada(*race_, {1, 5});
    EXPECT_FALSE(isPassTooMany(*race_, {1, 9}));
    EXPECT_EQ(listed(), "1:1 2:2 3:3") << "4 is on his last lap again";
    EXPECT_EQ(stored(1).tempsTotal, "00:30:00");
}

TEST_F(LapClassification, WithASingleEntryADisqualifiedWinnerHasEndedTheRaceButNotWhoHangsAboutTheMat)
{
    const struct {
        const char* name;
        const char* story;
        const char* listed;
    } cases[] = {
        {"disqualified", "1@10:00 2@10:10 3@14:10 1@20:00 2@20:20 1@30:00 3@30:30 2@31:00", "1:2 2:3"},
        {"given up", "1@10:00 2@10:10 1@12:30 3@14:10 1@15:00 2@20:20 3@29:30 2@31:00", "1:2"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        start(3, oneGroup(3));
        set(&LapOptions::singleEntry, true);
        ride(c.story);
        retiraCorredor(*race_, 1);
        EXPECT_EQ(listed(), c.listed);
    }
}

TEST_F(LapClassification, WhomTheWinnerOfAnotherGroupHasLappedRidesOnToHisOwnFinish)
{
    racedata::LapSetup setup = twoGroups();
    setup.groups = {{2, 10, 0, {{"ELITE"}}}, {2, 10, 2, {{"SUB23", 2}, {"SUB21", 2}}}};
    for (const bool singleEntry : {false, true}) {
        SCOPED_TRACE(singleEntry);
        start(3, setup);
        set(&LapOptions::singleEntry, singleEntry);
        ride(singleEntry ? "1@05:00 1@10:00" : "1@05:00 | 1@10:00");
        ride("2@11:00 3@11:30 3@11:40");
        EXPECT_EQ(listed({Kind::notPassed}), "2 3");
        ride("3@19:00 2@20:00");
        EXPECT_EQ(listed({Kind::notPassed}), "");
        EXPECT_EQ(listed({Kind::group, 2}), "1:3 2:2");
        EXPECT_EQ(std::pair(stored(3).voltes, stored(3).tempsTotal), std::pair(0, QString("00:17:00")));
        std::vector<Rider> riders = race_->field().riders();
        tempsParcials(riders, riddenLaps(*race_), race_->timed(), race_->options());
        EXPECT_EQ(riders[2].tempsTotals, "00:09:30-00:07:30-");
    }

    start(3, setup);
    ride("1@05:00 | 1@10:00 2@11:00 2@19:00 3@19:30 3@28:00");
    EXPECT_EQ(listed({Kind::group, 2}), "1:2 2:3");
    EXPECT_EQ(std::pair(stored(3).voltes, stored(3).tempsTotal), std::pair(1, QString("00:17:30")))
        << "his race has ended behind his own winner";
    EXPECT_TRUE(countsAsLap(*race_, {2, 3}));
    EXPECT_FALSE(countsAsLap(*race_, {2, 5}));

    setup.groups = {{2, 10, 0, {{"ELITE"}, {"SUB23"}}}, {2, 10, 0, {{"SUB21"}}}};
    start(3, setup);
    ride("3@09:00 2@12:00 | 3@18:00 1@19:00 1@27:30 2@28:00");
    EXPECT_EQ(listed({Kind::group, 1}), "1:1 2:2") << "a puncture in his first lap makes the second no shorter";
}

TEST_F(LapClassification, WhoHasEndedALapInTheListBeforeHasPassedAndHisRowSaysSo)
{
    for (const int laps : {3, 4}) {
        SCOPED_TRACE(laps);
        start(4, oneGroup(laps));
        ride("1@10:00 2@10:05 3@10:10 4@10:15 | 1@20:00 2@20:05 3@20:10 3@20:12 4@20:15 1@30:00 | 2@30:05");
        EXPECT_EQ(listed(), laps == 3 ? "1:1 2:2" : "1:1 2:2 3:3 4:4");
        EXPECT_EQ(listed({Kind::notPassed}), "3 4");
        QStringList repeated;
        for (const PassRow& row : omplirPassosVolta(*race_, 2))
            if (row.isMarked())
                repeated << QString("%1 %2 %3").arg(row.pass.Dorsal).arg(row.furtherLap).arg(row.pass.Nom);
        EXPECT_EQ(repeated, QStringList({"3 0 ENTRADO lugar 3", "1 3 Vidal,Oriol"}));
    }
}

TEST_F(LapClassification, WhoWasTypedForAnotherAndOpensNoLapHasNotRiddenIt)
{
    const struct {
        const char* name;
        const char* story; ///< 1 is typed once too often at its end
        const char* finish;
        const char* time;
    } cases[] = {
        {"laps of ten minutes", "2@10:00 1@10:01 3@10:02 4@10:03 | 2@20:00 1@20:01 3@20:02 4@20:03 1@28:00",
            "| 2@30:00 3@30:01 1@30:03 4@30:04", "00:30:03"},
        {"behind a short first lap", "2@01:00 1@01:01 3@01:02 4@01:03 | 2@05:00 1@05:01 3@05:02 4@05:03 1@09:23",
            "| 2@09:55 3@09:56 1@09:58 4@09:59", "00:09:58"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        start(4, oneGroup(3));
        ride(c.story);
        EXPECT_EQ(listed(), "1:2 2:1 3:3 4:4");
        EXPECT_EQ(omplirPassosVolta(*race_, 2).back().pass.Nom, "ENTRADO lugar 2");
        ride(c.finish);
        EXPECT_EQ(listed(), "1:2 2:3 3:1 4:4");
        EXPECT_EQ(stored(1).tempsTotal, c.time);
    }
}

TEST_F(LapClassification, WhoWasTypedForALappedRiderBeforeTheLastLapHasNotWonTheRace)
{
    for (const bool hasShortFirstLap : {false, true}) {
        SCOPED_TRACE(hasShortFirstLap);
        start(4, oneGroup(3));
        ride(hasShortFirstLap ? "1@02:00 2@02:05 3@02:10 4@03:00 |" : "1@10:00 2@10:05 3@10:10 4@13:00 |");
        ride("1@20:00 2@20:05 3@20:10 2@27:30"); // it was 4
        ride("| 1@30:00 3@30:10");
        EXPECT_EQ(listed(), "1:1 2:3");
        ride("4@38:00 2@38:01");
        EXPECT_EQ(listed(), "1:1 2:3 3:2 4:4") << "he has changed a tyre";
        EXPECT_EQ(stored(2).tempsTotal, "00:38:01");

        setBib(*race_, {2, 4}, 4);
        EXPECT_EQ(listed(), "1:1 2:3 3:4 4:2");
    }
}

TEST_F(LapClassification, WhoWasTypedForAnotherShortlyBeforeHisOwnPassHasNoFurtherLapThoughAListWasOpenedBetween)
{
    start(5, oneGroup(3));
    ride("1@10:00 2@10:05 3@10:10 5@13:30 4@15:30 | 1@20:00 2@20:05 3@20:10 4@27:30"); // it was 5
    ride("| 1@30:00 2@30:05 4@31:00 3@31:10");
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
    setBib(*race_, {2, 4}, 5);
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");
    EXPECT_EQ(std::pair(stored(4).voltesG, stored(4).tempsTotal), std::pair(2, QString("00:31:00")));
}

TEST_F(LapClassification, WhoRidesOnBeforeTheNextListIsOpenedLosesNoLap)
{
    const struct {
        const char* name;
        int laps;
        const char* story;
        const char* listed;
    } cases[] = {
        {"behind a long first lap", 2, "1@10:00 2@10:10 3@10:20 4@10:30 5@10:40 1@17:55 | 2@18:15", "1:1 2:2"},
        {"and the list holds two laps", 3,
            "1@10:00 2@10:10 3@10:20 4@10:30 1@20:00 2@20:10 3@20:20 4@20:30 | 1@30:00 | 2@30:10 3@30:20 4@30:30",
            "1:1 2:2 3:3 4:4"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        start(5, oneGroup(c.laps));
        ride(c.story);
        EXPECT_EQ(listed(), c.listed);
    }
}

TEST_F(LapClassification, WhereTheFieldPassesAgainALapHasBegunThoughNobodyOpensIt)
{
    start(4, oneGroup(2));
    ride("1@10:00 2@10:05 3@10:10 4@10:15 2@20:00 1@20:05");
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");
    ride("3@20:10 4@20:15");
    EXPECT_EQ(listed(), "1:2 2:1 3:3 4:4");
}

TEST_F(LapClassification, ACategoryThatStartsALapLaterThanOthersOfItsGroupRidesAllItsLaps)
{
    racedata::LapSetup setup = oneGroup(2);
    setup.start = racedata::StartType::byCategories;
    setup.groups[0].categories = {{"ELITE"}, {"SUB23", 12}, {"SUB21", 12}};
    for (const bool singleEntry : {false, true}) {
        SCOPED_TRACE(singleEntry);
        start(3, setup);
        set(&LapOptions::singleEntry, singleEntry);
        ride(singleEntry ? "1@10:00 1@20:00" : "1@10:00 | 1@20:00");
        ride("2@22:00 3@22:10 2@32:00 3@32:10");
        EXPECT_EQ(listed(), "1:1 2:2 3:3");
        EXPECT_EQ(std::pair(stored(3).voltes, stored(3).tempsTotal), std::pair(0, QString("00:20:10")));
    }
}

TEST_F(LapClassification, WhoCrossesBehindAnEarlierStartersFinishRidesOnToHisOwn)
{
    racedata::LapSetup setup = oneGroup(2);
    setup.start = racedata::StartType::byCategories;
    setup.groups[0].categories = {{"ELITE"}, {"SUB23", 1}, {"SUB21", 1}};
    start(3, setup);
    ride("1@10:00 2@19:55 | 1@20:00 3@20:05 3@38:00 2@39:00");
    EXPECT_EQ(listed(), "1:1 2:3 3:2");
    EXPECT_EQ(stored(3).voltes, 0);
}

TEST_F(LapClassification, WhoPassesTwiceInAListHasRiddenAnotherLapIfItIsAsLongAsOne)
{
    racedata::LapSetup setup = twoGroups();
    setup.groups = {{4, 20, 0, {{"ELITE"}}}, {3, 15, 12, {{"SUB23", 12}, {"SUB21", 12}}}};
    const struct {
        const char* name;
        const char* story;
        const char* times; ///< of bibs 2 and 3
    } cases[] = {
        {"faster than the leader of the other group",
            "1@10:00 | 1@20:00 2@20:30 3@20:42 2@28:30 | 1@30:00 3@30:30 2@36:30 | 1@40:00 3@40:30",
            "0 00:24:30, 0 00:28:30"},
        {"entered again once the lap was opened",
            "1@10:00 2@20:30 3@20:42 2@28:50 | 2@29:00 1@30:00 3@30:30 | 2@36:50 3@40:30 | 1@41:00",
            "0 00:24:50, 0 00:28:30"},
        {"typed for another rider", "1@10:00 2@20:30 3@20:42 2@25:00 | 2@28:30 3@30:30 | 2@36:50 3@40:30 | 1@41:00",
            "0 00:24:50, 0 00:28:30"},
    };
    for (const bool withoutTimes : {false, true})
        for (const auto& c : cases) {
            SCOPED_TRACE(c.name);
            start(3, setup);
            set(&LapOptions::withoutTimes, withoutTimes);
            ride(c.story);
            EXPECT_EQ(listed({Kind::group, 2}), "1:2 2:3");
            if (!withoutTimes)
                EXPECT_EQ(QString("%1 %2, %3 %4")
                              .arg(stored(2).voltes)
                              .arg(stored(2).tempsTotal)
                              .arg(stored(3).voltes)
                              .arg(stored(3).tempsTotal),
                    c.times);
        }
}

TEST_F(LapClassification, OfRidersWhoStartOneByOneTheFirstToArriveEndsNobodyElsesRace)
{
    racedata::LapSetup setup = oneGroup(2);
    setup.start = racedata::StartType::individual;
    start(2, setup);
    run("UPDATE master SET difTemps='0:11:00' WHERE dorsal=2");
    race_->catchUp();
    ride("1@10:00 | 1@20:00 2@21:00 2@30:00");
    EXPECT_EQ(listed(), "1:2 2:1");
    EXPECT_EQ(std::pair(stored(2).voltes, stored(2).tempsTotal), std::pair(0, QString("00:19:00")));
}

TEST_F(LapClassification, ABibThatIsRegisteredAfterItWasReadTwiceHasRiddenOneLap)
{
    start(2, oneGroup(2));
    ride("50@10:00 50@10:04 1@10:10 | 1@20:00 50@20:10");
    run("INSERT INTO master (dorsal,nom,cognom1,categoria,retirat) VALUES (50,'Anna','Prat','ELITE','A')");
    EXPECT_EQ(listed(), "1:1 2:50");
    EXPECT_EQ(stored(50).tempsTotal, "00:20:10");
}

TEST_F(LapClassification, ABibThatIsTypedTwiceHasRiddenOneLapThoughTheClockWasStartedAsTheFirstLapEnded)
{
    start(3, oneGroup(2));
    set(&LapOptions::tempsMinimVolta, common::RaceTime());
    ride("1@00:02 2@00:04 2@00:08 3@00:09 | 1@05:00 2@05:05 3@05:10");
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
}

TEST_F(LapClassification, OneCrossingIsOneLapThoughItIsReadOnBothSidesOfAChangeOfLap)
{
    for (const bool withoutTimes : {false, true}) {
        SCOPED_TRACE(withoutTimes);
        start(3, oneGroup(2));
        set(&LapOptions::withoutTimes, withoutTimes);
        ride("1@10:00 3@10:30 2@20:00 | 1@20:01 2@20:04 3@21:00");
        EXPECT_EQ(listed(), "1:1 2:3 3:2");
        EXPECT_EQ(stored(2).voltes, 1);
        EXPECT_EQ(listed({Kind::notPassed}), "2");
        ride("2@30:00");
        EXPECT_EQ(listed(), "1:1 2:3 3:2");
        EXPECT_EQ(stored(2).voltes, 0);
    }
}

TEST_F(LapClassification, WhoIsLappedInTheMomentOfTheWinnersFinishHasTheLapsThatHeRides)
{
    const struct {
        const char* lastPasses;
        const char* list;
        int laps;
    } cases[] = {
        {"3@29:57 | 1@30:00 2@30:10", "1:1 2:2 3:3", 2}, // ahead of him
        {"3@29:57 | 1@30:00 2@30:10 3@45:00", "1:1 2:2 3:3", 3},
        {"| 1@30:00 3@30:03 2@30:10", "1:1 2:2 3:3", 2}, // or behind
        {"| 1@30:00 3@30:03 2@30:10 3@45:00", "1:1 2:2 3:3", 3},
        {"| 1@30:00 3@30:03 2@30:10 1@40:00 2@40:10 3@45:00", "1:1 2:2 3:3", 3}, // others ride a lap too many
        {"3@29:50 | 1@30:00 2@30:10", "1:1 2:2", 2}, // he has to ride on
        {"| 1@30:00 2@30:10 3@30:12 3@45:00", "1:1 2:2 3:3", 2}, // he need not
    };
    for (const auto& c : cases)
        for (const bool singleEntry : {false, true}) {
            SCOPED_TRACE(std::string(c.lastPasses) + (singleEntry ? ", one list" : ""));
            start(3, oneGroup(3));
            set(&LapOptions::singleEntry, singleEntry);
            QString story = "1@10:00 2@10:10 3@15:00 | 1@20:00 2@20:10 " + QString(c.lastPasses);
            ride(singleEntry ? story.remove(u'|') : story);
            EXPECT_EQ(listed(), c.list);
            EXPECT_EQ(stored(3).voltesG, c.laps);
        }
}

TEST_F(LapClassification, TheRaceEndsForWhoeverCameBehindTheWinnerWhereverHisPassStands)
{
    // The winner was missed, and the official looks for him in the last list.
    start(5, oneGroup(3));
    ride("1@10:00 2@10:10 3@10:20 5@15:00 4@15:05 | 1@20:00 2@20:20 3@20:40 4@29:50 5@30:20 | 2@30:40 3@31:00");
    insertPack(*race_, {3, 1}, {1});
    setTime(*race_, {3, 1}, at("30:00"));
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:5");

    // A lapped rider was typed late, and gets his time.
    start(4, oneGroup(3));
    ride("1@10:00 2@10:10 4@14:40 3@14:50 | 1@20:00 2@20:10 4@29:20 | 1@30:00 2@30:10 3@30:15");
    setTime(*race_, {3, 3}, at("29:40"));
    EXPECT_EQ(listed(), "1:1 2:2");
    ride("3@44:30 4@44:40");
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");

    // Another one is only put into the lap that he had ended.
    start(4, oneGroup(3));
    ride("1@10:00 2@10:10 3@10:20 4@14:00 | 1@20:00 2@20:10 3@20:20 | 1@30:00 2@30:10 4@30:20 3@30:30");
    moveToPreviousLap(*race_, {3, 3});
    ride("4@42:00");
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");
    EXPECT_EQ(stored(4).voltesG, 3);
}

TEST_F(LapClassification, ATimeTypedWrongOnTheWayTakesNoLap)
{
    start(3, oneGroup(3));
    ride("1@10:00 2@10:10 3@10:20 | 1@20:00 2@20:10 3@20:20 | 1@30:00 2@30:10 3@30:20");
    setTime(*race_, {2, 3}, common::RaceTime::parse(u"01:20:20"));
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
    EXPECT_EQ(stored(3).voltesG, 3);
}

TEST_F(LapClassification, WhoIsTypedBehindHisNextPassHasTheLapOnceHisTimeIsPutRight)
{
    const struct {
        const char* name;
        const char* story;
        const char* time;
        const char* list;
        const char* result; ///< of bib 3
    } cases[] = {
        {"in the last lap",
            "1@10:00 2@10:10 3@10:20 4@10:30 | 1@20:00 2@20:10 4@20:30 | 1@30:00 2@30:10 3@30:20 4@30:30 3@35:05",
            "20:20", "1:1 2:2 3:3 4:4", "3 00:30:20"},
        {"two thirds of a lap behind it",
            "1@10:00 2@10:10 3@10:20 4@10:30 | 1@20:00 2@20:10 4@20:30 | 1@30:00 2@30:10 3@30:20 4@30:30 3@38:05",
            "20:20", "1:1 2:2 3:3 4:4", "3 00:30:20"},
        {"the first one of a lapped rider",
            "1@10:00 2@10:10 4@10:30 | 1@20:00 2@20:10 4@20:30 3@28:40 | 1@30:00 2@30:10 4@30:30 3@43:00 3@45:00",
            "14:20", "1:1 2:2 3:4 4:3", "3 00:43:00"},
        {"the second one of a lapped rider",
            "1@10:00 2@10:10 3@14:00 4@15:00 | 1@20:00 2@20:10 4@30:00 | 1@30:05 2@30:10 4@45:00 3@45:10 3@46:00",
            "28:00", "1:1 2:2 3:4 4:3", "3 00:45:10"},
        {"the leader, who is missing in the last list then",
            "3@10:00 1@10:10 2@10:20 4@10:30 | 1@20:20 2@20:30 4@20:40 3@30:00 | 1@30:10 2@30:20 4@30:30 3@35:05",
            "20:10", "1:3 2:1 3:2 4:4", "3 00:30:00"},
        {"where his other laps were longer",
            "1@15:00 2@15:10 4@15:30 3@15:40 | 1@25:00 2@25:10 4@25:30 | 1@36:00 2@36:10 3@36:20 4@36:30 3@40:05",
            "25:20", "1:1 2:2 3:3 4:4", "3 00:36:20"},
    };
    enum class Moved { no, theLateOne, theOther, beforeItsTimeIsPutRight };
    for (const auto& c : cases)
        for (const Moved moved : {Moved::no, Moved::theLateOne, Moved::theOther, Moved::beforeItsTimeIsPutRight}) {
            SCOPED_TRACE(c.name);
            SCOPED_TRACE(int(moved));
            start(4, oneGroup(3));
            ride(c.story);
            const LapPasses& passes = race_->book().lap(3);
            const int late = int(passes.size()), other = placeOfBib(passes, 3);
            if (moved == Moved::beforeItsTimeIsPutRight) {
                moveToPreviousLap(*race_, {3, late});
                setTime(*race_, {2, int(race_->book().lap(2).size())}, at(c.time));
            } else {
                setTime(*race_, {3, late}, at(c.time));
                if (moved != Moved::no)
                    moveToPreviousLap(*race_, {3, moved == Moved::theLateOne ? late : other});
            }
            EXPECT_EQ(listed(), c.list);
            EXPECT_EQ(QString("%1 %2").arg(stored(3).voltesG).arg(stored(3).tempsTotal), c.result);
            EXPECT_TRUE(doubtfulPasses(*race_).empty());
        }
}

TEST_F(LapClassification, AListOpenedOnceTooOftenCostsNobodyALapThoughTheFirstLapIsShort)
{
    start(3, oneGroup(3));
    ride("1@07:00 2@07:10 3@07:20 | | 1@17:00 2@17:10 3@17:20 1@27:00 2@27:10 3@27:20");
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
    EXPECT_EQ(std::pair(stored(1).voltesG, stored(1).tempsTotal), std::pair(3, QString("00:27:00")));
}

TEST_F(LapClassification, WhoIsFasterThanMostHasTheLapOfHisMissedPassToo)
{
    start(12, oneGroup(2));
    ride("1@12:00 2@12:08 4@15:30 5@15:42 6@15:54 7@16:06 8@16:18 9@16:30 10@16:42 11@16:54 12@17:06 | 1@24:00 2@24:16"
         " 3@24:30 3@24:55 4@31:00 5@31:24 6@31:48 7@32:12 8@32:36 9@33:00 10@33:24 11@33:48 12@34:12");
    setTime(*race_, {2, 4}, at("12:15"));
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4 5:5 6:6 7:7 8:8 9:9 10:10 11:11 12:12");
}

TEST_F(LapClassification, AMissedPassBehindAShortLoopFromTheStartIsALapToo)
{
    start(4, oneGroup(4));
    ride("2@01:16 3@01:17 4@01:18 | 1@06:17 2@06:20 3@06:25 4@06:30 | 1@11:20 2@11:25 3@11:30 4@11:35 1@11:50"
         " | 1@16:20 2@16:30 3@16:40 4@16:50");
    setTime(*race_, {3, 5}, at("01:17"));
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");
}

TEST_F(LapClassification, WhoseLastPassIsTypedLateHasNotArrivedWhereHeHadGivenUp)
{
    const struct {
        const char* story;
        const char* time;
    } cases[] = {
        {"1@05:00 2@05:10 3@05:20 4@05:30 | 1@15:00 2@15:10 4@15:30 | 1@25:00 2@25:10 4@25:30 3@30:05", "15:20"},
        {"1@10:00 2@10:10 4@10:30 | 1@20:00 2@20:10 4@20:30 | 1@30:00 2@30:10 4@30:30 3@35:05", "10:20"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.time);
        start(4, oneGroup(3));
        ride(c.story);
        setTime(*race_, {3, 4}, at(c.time));
        EXPECT_EQ(listed(), "1:1 2:2 3:4");
    }
}

TEST_F(LapClassification, AMissingPassCountsByItsTimeThoughItIsPutIntoTheListWithTheNumberOfTheRidersOwnLap)
{
    racedata::LapSetup setup = oneGroup(5);
    setup.start = racedata::StartType::byGroups;
    setup.groups = {{5, 25, 0, {{"ELITE"}, {"SUB23"}}}, {4, 20, 18, {{"SUB21", 18}}}};
    start(6, setup);
    ride("1@10:00 | 1@20:00 3@28:00 6@28:30 | 1@30:00 3@39:00 6@39:40 | 1@40:00 | 1@50:00 3@50:10 6@50:50");
    registration_->enter({6, common::RaceTime::parse(u"01:02:30")}, no);
    const auto missing = va6Insertar(*race_, {4, 1});
    setBib(*race_, *missing, 3);
    setTime(*race_, *missing, common::RaceTime::parse(u"01:01:00"));
    EXPECT_EQ(listed({Kind::group, 2}), "1:3 2:6");
    EXPECT_EQ(std::pair(stored(3).voltesG, stored(3).tempsTotal), std::pair(4, QString("00:43:00")));
}

TEST_F(LapClassification, OfABibThatWasTypedTwiceEitherPassMayGetTheTimeOfTheMissedLap)
{
    for (const int number : {3, 4}) {
        SCOPED_TRACE(number);
        start(3, oneGroup(4));
        ride("1@10:00 2@10:10 3@10:20 | 1@20:00 2@20:10 | 1@30:00 2@30:10 3@30:18 3@30:20");
        setTime(*race_, {3, number}, at("20:20"));
        ride("| 1@40:00 2@40:10 3@40:20");
        EXPECT_EQ(listed(), "1:1 2:2 3:3");
        EXPECT_EQ(std::pair(stored(3).voltesG, stored(3).tempsTotal), std::pair(4, QString("00:40:20")));
    }
}

TEST_F(LapClassification, ALastTimeFarTooEarlyLetsNobodyArriveWhoHasGivenUp)
{
    const Sighting typed{.dorsal = 3, .read = at("30:20")}, stated{.dorsal = 3, .given = at("30:20")};
    for (const Sighting& last : {typed, stated}) {
        start(4, oneGroup(3));
        ride("1@10:00 2@10:10 3@10:20 4@10:30 | 1@20:00 2@20:10 3@20:20 4@20:30 | 1@30:00 2@30:10");
        const auto place = registration_->enter(last, no);
        setTime(*race_, *place, at("03:20"));
        EXPECT_EQ(listed(), "1:3 2:1 3:2");
        EXPECT_FALSE(doubtfulPasses(*race_).empty());
    }
}

TEST_F(LapClassification, WhoRollsBackOverTheMatBehindHisFinishHasRiddenNoFurtherLap)
{
    for (const auto& [shortestLap, readAgain] : {std::pair(120, "1@33:00"), std::pair(0, "1@30:01")}) {
        SCOPED_TRACE(readAgain);
        start(2, oneGroup(3));
        set(&LapOptions::tempsMinimVolta, common::RaceTime::ofSeconds(shortestLap));
        ride("1@10:00 2@10:05 | 2@20:00 | 1@30:00 2@30:05");
        ride(readAgain);
        EXPECT_EQ(listed({Kind::general}), "1:2 2:1");
        EXPECT_EQ(std::pair(stored(1).voltes, stored(1).tempsTotal), std::pair(1, QString("00:30:00")));
    }

    start(2, oneGroup(3));
    set(&LapOptions::singleEntry, true);
    ride("1@10:00 2@18:00 1@20:00 1@30:00 2@36:00 2@40:00 2@54:00");
    EXPECT_EQ(listed({Kind::general}), "1:1 2:2");
    EXPECT_EQ(std::pair(stored(2).voltes, stored(2).tempsTotal), std::pair(1, QString("00:36:00")));

    racedata::LapSetup setup = oneGroup(3);
    setup.start = racedata::StartType::byCategories;
    setup.groups[0].categories = {{"ELITE"}, {"SUB23", 1}, {"SUB21", 1}};
    start(3, setup);
    set(&LapOptions::singleEntry, true);
    ride("1@10:00 2@11:00 3@15:30 1@20:00 2@21:30 1@30:00 3@31:30 2@32:00 3@34:00");
    EXPECT_EQ(listed({Kind::general}), "1:1 2:2 3:3");
    EXPECT_EQ(std::pair(stored(3).voltes, stored(3).tempsTotal), std::pair(1, QString("00:30:30")))
        << "he was stopped behind the first winner";
}

TEST_F(LapClassification, WhoRollsOverTheMatWhileALongerGroupRidesOnHasRiddenNoFurtherLap)
{
    racedata::LapSetup setup;
    setup.groups = {{5, 25, 0, {{"ELITE"}}}, {3, 15, 0, {{"SUB23"}, {"SUB21"}}}};
    start(3, setup);
    ride("1@10:00 2@10:10 3@15:00 | 1@20:00 2@20:10 | 1@30:00 2@30:10 3@30:20 | 1@40:00 3@45:00 | 1@50:00");
    EXPECT_EQ(listed({Kind::group, 2}), "1:2 2:3");
    EXPECT_EQ(std::pair(stored(3).voltes, stored(3).tempsTotal), std::pair(1, QString("00:30:20")));
}

TEST_F(LapClassification, AWrongPassThatHasOpenedALapCostsNobodyAnotherOnceItIsDeleted)
{
    start(3, oneGroup(3));
    ride("1@10:00 2@10:10 3@10:20 | 1@13:00 | 1@20:00 2@20:10 3@20:20 1@24:00 1@30:00 2@30:10 3@30:20");
    EXPECT_EQ(std::pair(isPassTooMany(*race_, {3, 4}), isPassTooMany(*race_, {3, 5})), std::pair(false, true));
    esborraEntrada(*race_, {2, 1});
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
    EXPECT_EQ(std::pair(stored(3).voltes, stored(3).tempsTotal), std::pair(0, QString("00:30:20")));

    start(3, oneGroup(3)); // here nobody was recorded in the second lap
    ride("1@10:00 2@10:10 3@10:20 | | 1@30:00 2@30:10 3@30:20 1@43:00");
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
    EXPECT_EQ(stored(1).tempsTotal, "00:30:00");

    start(2, oneGroup(3)); // and here the clock was started in the second lap
    race_->desactivarRavod();
    for (const int dorsal : {1, 2})
        registration_->enter({dorsal}, no);
    race_->startClock();
    ride("| 1@10:00 2@10:10 1@20:00 2@20:10");
    EXPECT_EQ(listed(), "1:1 2:2");
    EXPECT_EQ(stored(1).tempsTotal, "00:20:00");
}

TEST_F(LapClassification, RidersOfDifferentLapsStandAsTheyHaveCrossedTheLine)
{
    for (const bool withoutTimes : {false, true}) {
        SCOPED_TRACE(withoutTimes);
        start(4, twoGroups());
        run("UPDATE master SET categoria='SUB21' WHERE dorsal=2");
        race_->catchUp();
        set(&LapOptions::withoutTimes, withoutTimes);
        ride("1@10:00 4@10:06 2@14:00 3@14:06 | 1@20:00 4@20:12 2@30:00 | 1@30:00 3@30:00 4@30:12");
        EXPECT_EQ(listed({Kind::group, 2}), "1:2 2:3");
    }

    start(3, oneGroup(2));
    ride("3@04:00 1@05:00 2@05:10 | 2@10:00 1@10:10");
    EXPECT_EQ(listed({Kind::general}), "1:2 2:1");
    EXPECT_EQ(std::pair(stored(2).arribada, stored(1).arribada), std::pair(1, 2))
        << "whoever has stopped before does not count ahead";
}

TEST_F(LapClassification, TheRaceLastsAsLongAsTheGroupWithMostLapsWhicheverItsNumber)
{
    racedata::LapSetup shortFirst = oneGroup(1);
    shortFirst.groups = {{1, 5, 0, {{"SUB21"}}}, {2, 10, 0, {{"ELITE"}, {"SUB23"}}}};
    start(3, shortFirst);
    ride("3@10:00 1@10:05 2@10:10 | 1@20:00 2@20:10");
    EXPECT_EQ(listed(), "1:3 2:1 3:2");
    EXPECT_EQ(std::pair(race_->timed().laps, ridersOf(*event_, "WHERE retirat=''").size()), std::pair(2, size_t(3)));
}

TEST_F(LapClassification, AShortenedRaceIsDecidedInItsNewLastLap)
{
    const struct {
        bool singleEntry;
        const char* story;
    } cases[] = {
        // 3 is lapped, 4 comes last in lap 2 and ends it when the leaders have ridden on.
        {false, "1@10:00 2@10:01 4@10:30 | 2@20:00 1@20:01 3@25:00 | 1@30:00 2@30:01 4@30:10 3@38:00"},
        {true, "1@10:00 2@10:01 4@10:30 2@20:00 1@20:01 3@25:00 1@30:00 2@30:01 4@30:10 3@38:00"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.singleEntry);
        start(4, oneGroup(4));
        set(&LapOptions::singleEntry, c.singleEntry);
        ride(c.story);
        EXPECT_EQ(listed().section(u' ', 0, 1), "1:1 2:2");
        race_->gravasortida(oneGroup(2), race_->timed().setup);
        EXPECT_EQ(listed(), "1:2 2:1 3:4 4:3");
        EXPECT_EQ(std::tuple(stored(1).voltes, stored(1).voltesG, stored(1).tempsTotal),
            std::tuple(0, 2, QString("00:20:01")));
    }
}

TEST_F(LapClassification, AListThatIsOpenedTooLateIsNoLapThatEverybodyLacks)
{
    start(3, oneGroup(4));
    ride("1@10:00 2@10:10 3@10:20 1@20:00 2@20:10 3@20:20 | | 1@30:00 2@30:10 3@30:20 1@40:00 | 2@40:10 3@40:20");
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
}

TEST_F(LapClassification, ABibThatIsTypedAgainWithinSecondsHasRiddenNoLapThoughItOpensOne)
{
    start(4, oneGroup(3));
    set(&LapOptions::canviVoltaAutomatic, true);
    set(&LapOptions::tempsMinimVolta, common::RaceTime()); // children's laps take a minute
    ride("1@00:55 2@01:04 3@01:09 2@01:12 4@01:18 1@01:52 2@02:09 3@02:12 4@02:20 1@02:51 2@03:15 3@03:20 4@03:25");
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");
    EXPECT_EQ(std::pair(stored(1).voltes, stored(2).tempsTotal), std::pair(0, QString("00:03:15")));

    // The list of the last lap is open before anybody else has ridden his first.
    start(4, oneGroup(2));
    set(&LapOptions::canviVoltaAutomatic, true);
    set(&LapOptions::tempsMinimVolta, common::RaceTime());
    ride("1@10:00 1@10:12 2@10:13 3@10:14 4@10:16");
    listed();
    EXPECT_EQ(stored(1).voltesG, 1);
    ride("2@20:00 1@20:10 3@20:20 4@20:30");
    EXPECT_EQ(listed(), "1:2 2:1 3:3 4:4");
    EXPECT_EQ(std::pair(stored(4).voltes, stored(1).tempsTotal), std::pair(0, QString("00:20:10")));

    // Behind a long first lap the leader's second one is none of those.
    start(4, oneGroup(3));
    set(&LapOptions::canviVoltaAutomatic, true);
    set(&LapOptions::tempsMinimVolta, common::RaceTime());
    ride("1@10:00 2@10:05 3@10:10 4@10:15 4@14:00");
    EXPECT_EQ(listed(), "1:4 2:1 3:2 4:3");
}

TEST_F(LapClassification, ALapWhoseListNobodyOpenedMakesTheLastOneOfTheFastestNoRepeatedBib)
{
    start(5, oneGroup(3));
    ride("1@10:00 2@10:20 3@10:40 4@11:00 5@11:30 1@19:50 2@20:20 3@20:50 4@21:20 5@22:30");
    set(&LapOptions::canviVoltaAutomatic, true);
    ride("1@29:40 2@30:20 3@31:00 4@31:40 5@33:30");
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4 5:5");
}

TEST_F(LapClassification, WhereAllGroupsAreShortenedTheirLappedRidersKeepTheSameLaps)
{
    const auto groups = [](double longer, double shorter) {
        racedata::LapSetup setup;
        setup.groups = {{longer, 5 * longer, 0, {{"ELITE"}, {"SUB23"}}}, {shorter, 5 * shorter, 0, {{"SUB21"}}}};
        return setup;
    };
    start(9, groups(5, 4));
    ride("1@10:00 3@11:00 6@16:00 9@16:10 | 1@20:00 3@22:00 | 1@30:00 3@33:00 6@34:00 9@34:10");
    ride("| 1@40:00 3@44:00 9@49:30 | 1@50:00 6@51:00");
    race_->gravasortida(groups(4, 3), race_->timed().setup);
    EXPECT_EQ(listed({Kind::group, 2}), "1:3 2:9 3:6");
    EXPECT_EQ(std::pair(stored(9).voltesG, stored(6).voltesG), std::pair(3, 3));
}

TEST_F(LapClassification, OnceARaceByTimeHasTheLapsOfItsWinnerNobodyLosesHisLastOne)
{
    start(3, oneGroup(10));
    set(&LapOptions::canviVoltaAutomatic, true);
    // 2 is lapped early, then faster than the others, and opens lists ahead of the winner.
    ride("1@11:00 3@12:00 1@15:00 2@16:00 3@17:00 1@19:00 2@20:00 3@22:00 2@24:00 1@26:00 3@28:00 2@29:00");
    ride("1@31:00 3@32:00 2@33:00");
    race_->gravasortida(oneGroup(5), race_->timed().setup);
    EXPECT_EQ(listed(), "1:1 2:3 3:2");
    EXPECT_EQ(std::pair(stored(2).voltes, stored(2).tempsTotal), std::pair(0, QString("00:33:00")));
}

TEST_F(LapClassification, ARaceThatGetsMoreLapsThanItHasListsIsDecidedAllTheSame)
{
    start(4, oneGroup(2));
    set(&LapOptions::canviVoltaAutomatic, true);
    ride("1@10:00 2@10:10 3@13:00 4@13:10 1@20:00 2@20:10 3@26:00 4@26:10 1@30:00 2@30:10 4@39:10 1@40:00");
    ride("2@40:10 3@41:00");
    race_->gravasortida(oneGroup(4), race_->timed().setup);
    EXPECT_EQ(listed(), "1:1 2:2 3:3") << "4 is on his way to the finish";
    EXPECT_EQ(std::tuple(stored(1).retirat, stored(1).voltes, stored(3).retirat, stored(3).voltes),
        std::tuple(Status::arrived, 0, Status::arrived, 1));
    set(&LapOptions::classifiesAll, true);
    EXPECT_EQ(listed(), "1:1 2:2 3:4 4:3");
}

TEST_F(LapClassification, WhenTheDiskIsFullTheOldResultsStay)
{
    start(3, oneGroup(3));
    ride("1@10:00");
    EXPECT_EQ(listed(), "1:1");
    ride("2@10:10");
    const auto before = ridersOf(*event_);
    {
        const test::FullDisk full(100);
        EXPECT_THROW(classification_->faClasificacio(), platform::Failure);
    }
    EXPECT_EQ(ridersOf(*event_), before);
    EXPECT_EQ(classification_->standings().riders.size(), 1u);
    EXPECT_TRUE(classification_->isOutdated()) << "it is tried again without a further pass";

    platform::removeFile(event_->file("voltes negatives.dat"));
    platform::makeFolder(event_->file("voltes negatives.dat"));
    EXPECT_EQ(classification_->faClasificacio(Classification::Copies::ofTheLap).size(), 1);
    EXPECT_FALSE(classification_->isOutdated());
    EXPECT_EQ(stored(2).clasificacio, 2);
    EXPECT_EQ(platform::readLines(event_->file("001volta.txt")), QStringList({" 1 00:10:00", " 2 00:10:10"}));
}

TEST_F(LapClassification, LegsAreTheTimesBetweenPasses)
{
    rideTwoGroups();
    std::vector<Rider> riders = race_->field().riders();
    tempsParcials(riders, riddenLaps(*race_), race_->timed(), race_->options());
    EXPECT_EQ(riders[0].tempsTotals, "00:10:00-00:10:05-00:09:55-");
    EXPECT_EQ(riders[2].tempsTotals, "00:11:30-00:11:30-        -");
    EXPECT_EQ(riders[3].tempsTotals, "00:15:00-        -        -");
    EXPECT_EQ(riders[6].tempsTotals, "");
}

TEST_F(LapClassification, InATriathlonLeavingStoresTheLegs)
{
    prepare(3, twoGroups());
    common::Installation::storeSport(installation().folders(), common::Sport::triathlon);
    triathlon_ = common::Installation::open(common::tascor);
    event_ = std::make_shared<common::Race>(*triathlon_, event_->folder());
    open();
    set(&LapOptions::singleEntry, true);
    ride("1@10:00 3@13:00 1@25:00 3@29:30 1@31:00");
    classification_->desaTancament();
    EXPECT_EQ(stored(1).tempsTotals, "00:10:00-00:15:00-00:06:00-");
    EXPECT_EQ(stored(3).tempsTotals, "00:11:00-00:16:30-        -");

    setTime(*race_, {1, 1}, at("11:00"));
    classification_->desaTancament();
    EXPECT_EQ(stored(1).tempsTotals, "00:11:00-00:14:00-00:06:00-") << "though his result is the same";
}

TEST_F(LapClassification, InATriathlonEverybodyCompletesAllLegs)
{
    startTriathlon(3);
    ride("3@10:00 1@11:00 2@14:00 | 3@40:00 1@41:00 | 3@50:00 2@52:00 1@54:00 2@59:30");
    EXPECT_EQ(listed(), "1:3 2:1 3:2");
    EXPECT_EQ(std::pair(stored(2).voltes, stored(2).tempsTotal), std::pair(0, QString("00:59:30")))
        << "he was still on the bicycle when the winner came in";
    classification_->desaTancament();
    EXPECT_EQ(stored(1).tempsTotals, "00:11:00-00:30:00-00:13:00-");

    // 3 is typed by mistake while he is on the bicycle, and once more when he has ended that leg.
    startTriathlon(3);
    ride("1@10:00 2@11:00 3@12:00 | 3@22:00 2@37:00 1@38:00 3@38:30 | 2@56:00 1@58:00");
    EXPECT_EQ(listed(), "1:2 2:1") << "3 has not ended the last leg";
    ride("3@59:00");
    EXPECT_EQ(listed(), "1:2 2:1 3:3");

    // The last leg is a short one: the winner ends it while 3 is on the bicycle.
    startTriathlon(3);
    ride("1@08:00 2@08:30 3@09:36 | 1@24:00 2@25:20 | 1@28:30 3@28:50 2@30:00 3@34:00");
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
    EXPECT_EQ(std::pair(stored(3).voltes, stored(3).tempsTotal), std::pair(0, QString("00:34:00")));
}

TEST_F(LapClassification, ALegWhoseListWasOpenedTooLateOrTooEarlyIsNotMissingInATriathlon)
{
    const std::pair<const char*, const char*> cases[] = {
        {"1@10:00 2@11:00 | 1@40:00 2@41:00 1@55:00 2@56:00", "00:11:00-00:30:00-00:15:00-"},
        {"1@10:00 2@11:00 1@20:00 2@21:00 | 1@55:00 2@56:00", "00:11:00-00:10:00-00:35:00-"},
        {"1@10:00 2@11:00 | | 1@40:00 2@41:00 1@55:00 2@56:00", "00:11:00-00:30:00-00:15:00-"},
    };
    for (const auto& [story, legs] : cases) {
        SCOPED_TRACE(story);
        startTriathlon(2);
        ride(story);
        EXPECT_EQ(classification_->desaTancament(), QStringList());
        EXPECT_EQ(stored(2).tempsTotals, legs);
    }
}

TEST_F(LapClassification, InATriathlonAQuickChangeOfShoesIsALegToo)
{
    startTriathlon(4, 5);
    set(&LapOptions::tempsMinimVolta, common::RaceTime());
    ride("1@06:00 2@06:10 3@06:20 4@06:30 | 1@08:00 2@08:05 3@08:20 4@08:30 | 1@28:00 3@28:10 4@28:20 2@28:30 2@29:00 "
         "| 1@29:30 3@29:40 4@29:50 | 2@37:00 1@39:30 3@40:00 4@41:00");
    EXPECT_EQ(listed(), "1:2 2:1 3:3 4:4");
}

TEST_F(LapClassification, APointsRaceIsRankedByLapsAndThenByItsRuleForTies)
{
    start(4, oneGroup(2), common::RaceType::sprintsPerTemps);
    run("UPDATE master SET puntos=CASE dorsal WHEN 1 THEN 2 WHEN 4 THEN 9 ELSE 5 END, Pllocs=(dorsal=3)");
    ride("1@10:00 2@10:01 3@10:02 | 1@20:00 2@20:01 3@20:02 4@20:03");
    platform::writeLines(event_->file(files::tieBreaks), {" 1 "});
    EXPECT_EQ(listed(), "1:2 2:3 3:1 4:4") << "the most points, but a lap behind";
    platform::writeLines(event_->file(files::tieBreaks), {" 2 "});
    EXPECT_EQ(listed(), "1:3 2:2 3:1 4:4");

    classification_->desaTancament();
    EXPECT_EQ(std::pair(stored(3).clasificacio, stored(4).clasificacio), std::pair(1, 4));
}

TEST_F(LapClassification, LeavingDropsThousandthsAndLappedRidersIfSoAsked)
{
    start(3, oneGroup(2));
    set(&LapOptions::thousandths, true);
    set(&LapOptions::noClasVoltaPerduda, true);
    ride("1@10:00 | 1@20:00:450 2@20:10");
    EXPECT_EQ(classification_->desaTancament(), QStringList());
    const auto classifiedAfterCategoryOf = [&](int dorsal) {
        run("UPDATE master SET categoria='JUNIO' WHERE dorsal=" + QString::number(dorsal));
        results::ClassificationRun day(*event_);
        event_->store({}, [&](platform::Transaction& transaction) { day.classify(transaction); });
        return day.remarks().join(u'\n');
    };
    const QString outdated = text::lapsCountOtherwise.with(text::lapTiming);
    EXPECT_FALSE(classifiedAfterCategoryOf(3).contains(outdated)) << "he has no laps";
    EXPECT_TRUE(classifiedAfterCategoryOf(2).contains(outdated));
    EXPECT_EQ(std::pair(stored(1).centesimes, stored(1).centesimesTotals), std::pair(0, 450));
    EXPECT_EQ(stored(2).retirat, Status::notArrived);
    EXPECT_EQ(std::pair(event_->record().inscrits, event_->record().classificats), std::pair(3, 1));
    EXPECT_EQ(platform::readBytes(event_->file("002Seguro Sortida volta.vts")),
        platform::readBytes(event_->file("002volta.vts")).value());
}

TEST_F(LapClassification, WhoeverOpensTheRaceAfterAPowerCutDoesTheWorkOfLeaving)
{
    start(3, twoGroups(2));
    set(&LapOptions::noClasVoltaPerduda, true);
    ride("1@10:00 2@10:10 | 1@20:00 | 1@30:00 2@30:10");
    classification_->faClasificacio();
    const auto statusAfterOpening = [&] {
        leaveInterruptedConsole(*event_);
        return stored(2).retirat;
    };
    {
        const common::UnfinishedWork console(*event_, common::Job::lapTiming);
        EXPECT_EQ(statusAfterOpening(), Status::arrived) << "the console is still open";
    }
    EXPECT_EQ(statusAfterOpening(), Status::arrived) << "the console was left";
    test::killedWithOpen(*event_, common::Job::lapTiming);
    run("CREATE TRIGGER fault BEFORE UPDATE ON master BEGIN SELECT RAISE(ABORT,'fault'); END");
    EXPECT_THROW(leaveInterruptedConsole(*event_), platform::Failure);
    run("DROP TRIGGER fault");
    event_->cursaTriada = 0;
    EXPECT_EQ(statusAfterOpening(), Status::notArrived) << "tried again";
    EXPECT_EQ(event_->cursaTriada, 0) << "the whole event stays in view";
}

TEST_F(LapClassification, WhatWasCorrectedSinceAPowerCutStays)
{
    start(2, oneGroup(1));
    ride("1@10:00 2@10:10");
    classification_->faClasificacio();
    const auto timeAfterOpening = [&] {
        leaveInterruptedConsole(*event_);
        return stored(2).temps;
    };
    test::killedWithOpen(*event_, common::Job::lapTiming);
    road::ArrivalBook(event_, 0).store(
        {}, [&](racedata::Arrivals& arrivals) { arrivals.posaTemps(stored(2).id, at("10:20")); });
    EXPECT_EQ(timeAfterOpening(), "00:10:20") << "in the finish";

    test::killedWithOpen(*event_, common::Job::lapTiming);
    classification_->desaTancament();
    run("UPDATE master SET temps='00:10:30' WHERE dorsal=2");
    EXPECT_EQ(timeAfterOpening(), "00:10:30") << "after another computer had left its console";

    test::killedWithOpen(*event_, common::Job::lapTiming);
    platform::removeFile(event_->file("voltesCronometrades.dat"));
    EXPECT_EQ(timeAfterOpening(), "00:10:30");
    EXPECT_TRUE(racedata::isTimedByLaps(*event_)) << "the results were stored, but not yet by which riders";
}

TEST_F(LapClassification, WhoeverClassifiesIsToldOfAConsoleThatWasNotLeft)
{
    start(2, oneGroup(1));
    ride("1@10:00 2@10:10");
    classification_->faClasificacio();
    const auto isTold = [&] {
        results::ClassificationRun day(*event_);
        event_->store({}, [&](platform::Transaction& transaction) { day.classify(transaction); });
        return day.remarks().contains(text::lapConsoleIsOpen.with(text::lapTiming));
    };
    EXPECT_TRUE(isTold()) << "it may be on another computer, which never comes back";
    classification_->desaTancament();
    EXPECT_FALSE(isTold());
}

class LeftLapRace : public LapClassification {
protected:
    /// Who carries the bib, and what he has: "laps behind, time".
    QString resultOf(int dorsal) const
    {
        const Rider rider = stored(dorsal);
        return QString("%1 %2").arg(rider.voltes).arg(rider.temps);
    }

    QString arrived() const
    {
        QStringList riders;
        for (const Rider& rider : ridersOf(*event_, "WHERE retirat='' ORDER BY arribada"))
            riders << QString::number(rider.dorsal) + u' ' + resultOf(rider.dorsal);
        return riders.join(", ");
    }

    void correctFinish(const std::function<void(racedata::Arrivals&)>& correct) const
    {
        road::ArrivalBook(event_, 0).store({}, correct);
    }

    bool isFollowed() const
    {
        const common::Race elsewhere(installation(), event_->folder());
        event_->cursaTriada = 0;
        followLaterChanges(*event_);
        EXPECT_EQ(event_->cursaTriada, 0) << "the whole event stays in view";
        return !racedata::hasFieldOfLapsChanged(elsewhere);
    }
};

TEST_F(LeftLapRace, FollowsItsRidersAndLeavesWhatWasCorrectedByHand)
{
    rideTwoGroups();
    classification_->desaTancament();
    EXPECT_EQ(resultOf(4), "1 00:30:02");
    correctFinish([&](racedata::Arrivals& arrivals) {
        arrivals.posaTemps(stored(2).id, at("29:00"));
        arrivals.posaPenalTemps(stored(1).id, "00:00:30");
        arrivals.retiraCorredor(6, 1);
    });
    run("UPDATE master SET categoria='SUB21' WHERE dorsal=4");
    EXPECT_TRUE(isFollowed());
    EXPECT_EQ(resultOf(4), "0 00:28:02");
    EXPECT_EQ(resultOf(2), "0 00:29:00");
    EXPECT_EQ(stored(1).penalTemps, "00:00:30");
    EXPECT_EQ(stored(6).retirat, Status::withdrawn);

    run("UPDATE master SET dorsal=CASE dorsal WHEN 1 THEN 7 ELSE 1 END WHERE dorsal IN (1,7)");
    EXPECT_TRUE(isFollowed());
    EXPECT_EQ(std::pair(resultOf(1), stored(7).retirat), std::pair(QString("0 00:30:00"), Status::notArrived));

    run("UPDATE master SET categoria='SUB21' WHERE dorsal=2");
    EXPECT_FALSE(isFollowed()) << "nobody knows what his time would be";
    EXPECT_EQ(resultOf(2), "0 00:29:00");
}

TEST_F(LeftLapRace, FollowsChipsThatGetTheirRiderOnlyAfterwards)
{
    start(6, twoGroups(2));
    run("UPDATE master SET nTransponder='T' || dorsal WHERE dorsal<>4");
    for (const char* const lap : {"10", "20", "30"}) {
        ride(QString("1@%1:00").arg(lap));
        for (const char* const chip : {"T4", "T6"})
            registration_->enter({0, at(lap + QString(":05")), {}, chip, true}, no);
        if (race_->hasNextLap())
            race_->openNextLap();
    }
    race_->carregaCursa(2);
    classification_->desaTancament();
    run("UPDATE master SET categoria='ELITE' WHERE dorsal=6"); // he was entered for the other race
    EXPECT_TRUE(isFollowed());
    EXPECT_EQ(resultOf(6), "0 00:30:05");
    run("UPDATE master SET nTransponder='T4' WHERE dorsal=4");
    EXPECT_TRUE(isFollowed());
    EXPECT_EQ(resultOf(4), "0 00:30:05");
}

TEST_F(LeftLapRace, CountsWithTheStartOffsetsOfNowAndKeepsTheOrderOfAPhotoFinish)
{
    racedata::LapSetup setup = oneGroup(1);
    setup.start = racedata::StartType::individual;
    start(6, setup);
    const auto startLater = [this](const QString& offset, const QString& riders) {
        run(QString("UPDATE master SET difTemps='%1' WHERE dorsal IN (%2)").arg(offset, riders));
    };
    const auto results = [this] {
        QStringList arrived;
        for (const Rider& rider : ridersOf(*event_, "WHERE retirat='' ORDER BY arribada"))
            arrived << QString::number(rider.dorsal) + u' ' + rider.temps;
        return arrived.join(", ");
    };
    startLater("0:02:00", "3,6");
    ride("1@20:00 2@21:00 3@25:00 6@25:00");
    classification_->desaTancament();
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.move(stored(6).id, stored(3).id); });
    startLater("0:03:00", "3,6");
    EXPECT_TRUE(isFollowed());
    EXPECT_EQ(results(), "1 00:20:00, 2 00:21:00, 6 00:22:00, 3 00:22:00");

    open();
    classification_->faClasificacio();
    startLater("0:02:00", "3,6");
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.move(stored(6).id, stored(3).id); });
    classification_->desaTancament();
    EXPECT_EQ(results(), "1 00:20:00, 2 00:21:00, 6 00:23:00, 3 00:23:00") << "corrected while the console was open";
    startLater("0:03:00", "3,6");
    EXPECT_TRUE(isFollowed());

    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.posaTemps(stored(3).id, at("22:10")); });
    startLater("0:01:00", "2");
    EXPECT_TRUE(isFollowed());
    EXPECT_EQ(results(), "1 00:20:00, 2 00:20:00, 6 00:22:00, 3 00:22:10");
    startLater("0:04:00", "3,6");
    EXPECT_FALSE(isFollowed()) << "nobody knows whether the corrected time was reckoned with the old start";
    EXPECT_EQ(results(), "1 00:20:00, 2 00:20:00, 6 00:22:00, 3 00:22:10");
}

TEST_F(LeftLapRace, LeavesTheRidersTheirOffsetsWhereEachGroupHasItsStart)
{
    rideTwoGroups();
    classification_->desaTancament();
    run("UPDATE master SET difTemps='0:03:00' WHERE dorsal=3"); // for the finish entry, which can take it off
    EXPECT_TRUE(isFollowed());
    EXPECT_EQ(std::pair(stored(3).difTemps, resultOf(3)), std::pair(QString("0:03:00"), QString("0 00:23:00")));
}

TEST_F(LeftLapRace, SaysThatItHasMoreLapsThanAnybodyHasRidden)
{
    start(2, oneGroup(5));
    ride("1@10:00 2@10:10 | 1@20:00 2@20:10");
    const auto isTold = [&] {
        classification_->desaTancament();
        results::ClassificationRun day(*event_);
        event_->store({}, [&](platform::Transaction& transaction) { day.classify(transaction); });
        return day.remarks().contains(text::nobodyHasAllLaps.with(5, 2, text::lapTiming, text::canviVoltesIKms));
    };
    EXPECT_TRUE(isTold());
    race_->gravasortida(oneGroup(2), race_->timed().setup);
    EXPECT_FALSE(isTold());
}

TEST_F(LeftLapRace, SaysThatItsRidersRodeOnWhenItEndsAfterATime)
{
    const struct {
        int laps;
        bool singleEntry;
        const char* story;
    } cases[] = {
        {1, false, "1@10:00 2@10:10 3@12:00 1@20:00 2@20:10 3@24:00 1@30:30 2@30:10 2@30:13 3@36:00 2@40:10 1@40:30"},
        {3, false,
            "1@10:00 2@10:10 3@12:00 | 1@20:00 2@20:10 3@24:00 | 1@30:30 2@30:10 2@30:13 3@36:00 2@40:10 1@40:30"},
        {3, true, "1@10:00 2@10:10 3@12:00 1@20:00 2@20:10 3@24:00 1@30:30 2@30:10 2@30:13 3@36:00 2@40:10 1@40:30"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(QString("%1 laps, single entry %2").arg(each.laps).arg(each.singleEntry).toStdString());
        start(3, oneGroup(each.laps), common::RaceType::resistencia);
        set(&LapOptions::singleEntry, each.singleEntry);
        ride(each.story);
        const int last = race_->voltaActual();
        EXPECT_TRUE(isPassTooMany(*race_, {last, int(race_->book().lap(last).size())})) << "the console says it";
        const auto isTold = [&] {
            classification_->desaTancament();
            results::ClassificationRun day(*event_);
            event_->store({}, [&](platform::Transaction& transaction) { day.classify(transaction); });
            return day.remarks().contains(
                text::lapsRiddenDontCount.with(each.laps, 4, text::lapTiming, text::canviVoltesIKms));
        };
        EXPECT_TRUE(isTold());
        race_->gravasortida(oneGroup(4), race_->timed().setup);
        set(&LapOptions::classifiesAll, true);
        EXPECT_FALSE(isTold());
        EXPECT_EQ(listed(), "1:2 2:1 3:3");
    }
}

TEST_F(LeftLapRace, InATriathlonWhoGivesUpOnTheRunHasNotArrivedButWhoWasMissedOnTheWayHas)
{
    // 4 gets off the bicycle when the winner is home, and 5 or 1 was missed after the swim.
    const struct {
        const char* story;
        const char* listed;
        const char* missed;
        const char* legsOfMissed;
    } cases[] = {
        {"1@06:00 2@06:30 3@07:00 4@09:00 | 1@26:00 2@27:30 3@29:00 5@30:00 | 1@37:00 4@38:00 2@39:00 3@41:00 5@43:00",
            "1:1 2:2 3:3 4:5", "5", "        -        -00:13:00-"},
        {"2@06:30 3@07:00 4@09:00 5@09:10 | 1@26:00 2@27:30 3@29:00 5@30:00 | 1@37:00 4@38:00 2@39:00 3@41:00 5@43:00",
            "1:2 2:3 3:5 4:1", "1", "        -        -00:11:00-"},
    };
    for (const auto& [story, list, missed, legs] : cases)
        for (const bool singleEntry : {false, true}) {
            SCOPED_TRACE(QString("%1 missed, single entry %2").arg(missed).arg(singleEntry).toStdString());
            startTriathlon(5);
            set(&LapOptions::singleEntry, singleEntry);
            ride(singleEntry ? QString(story).remove(u'|') : story);
            EXPECT_EQ(listed(), list);
            classification_->desaTancament();
            EXPECT_EQ(stored(4).tempsTotals, "00:09:00-00:29:00-        -");
            EXPECT_EQ(stored(QString(missed).toInt()).tempsTotals, legs);
            results::ClassificationRun day(*event_);
            event_->store({}, [&](platform::Transaction& transaction) { day.classify(transaction); });
            EXPECT_TRUE(day.remarks().contains(text::arrivedWithoutTaking.with(missed, text::lapTiming)));
        }
}

TEST_F(LapClassification, ATriathleteMayChangeFasterThanALapIsRidden)
{
    startTriathlon(3, 5);
    set(&LapOptions::singleEntry, true);
    ride("1@12:00 2@12:50 1@13:10 3@13:30 2@14:30 3@16:00 1@50:00 1@51:05 2@52:00 2@53:30 3@53:00 3@54:30 "
         "1@58:00 2@58:50 3@59:40");
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
}

TEST_F(LapClassification, ATriathleteWinsNothingByABibThatIsTypedTwiceOrForAnotherInASingleList)
{
    const QString swim = "1@15:00 2@15:20 3@15:40 4@16:00 5@16:20 ";
    const QString change = "1@16:20 2@16:50 3@17:00 4@17:20 5@17:45 ";
    const QString bicycle = "1@40:00 2@41:00 3@42:00 4@43:00 5@44:00 ";
    const struct {
        const char* name;
        int takings;
        QString untilBicycle;
    } cases[] = {
        {"twice after the first leg", 3, swim + "5@18:30 " + bicycle},
        {"for another on the bicycle", 3, swim + "5@25:00 " + bicycle},
        {"twice after the swim", 4, swim + "5@16:55 " + change + bicycle},
        {"twice after the change", 4, swim + change + "5@18:30 " + bicycle},
        {"twice after the bicycle", 4, swim + change + bicycle + "5@44:40 "},
        {"for another on the bicycle, with a timed change", 4, swim + change + "5@27:00 " + bicycle},
        {"twice for another on the bicycle", 4, swim + change + "5@27:00 5@27:10 " + bicycle},
    };
    for (const auto category : {common::RaceCategory::triatlo, common::RaceCategory::duatlo})
        for (const auto& [name, takings, untilBicycle] : cases) {
            SCOPED_TRACE(name);
            startTriathlon(5, takings, category);
            set(&LapOptions::singleEntry, true);
            ride(untilBicycle + "1@55:00 2@56:10 3@57:20 4@58:30 5@59:40 1@59:50");
            EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4 5:5");
            EXPECT_EQ(stored(1).tempsTotal, "00:55:00");
            EXPECT_EQ(stored(5).tempsTotal, "00:59:40");
        }
}

TEST_F(LapClassification, ATriathleteInASingleListLosesNoLegHoweverFarHisTimesAreFromTheOthers)
{
    const struct {
        const char* name;
        QString passes;
        QString again; ///< typed when he is home
    } cases[] = {
        {"far ahead of all", "1@07:00 2@12:00 3@12:20 1@30:00 2@40:00 1@41:00 3@41:30 2@57:00 3@58:00 ", "1@59:00"},
        {"all others have punctures", "1@08:00 2@08:20 3@08:40 1@24:00 1@34:00 2@42:00 3@48:00 2@54:00 3@59:00 ",
            "3@59:30"},
        {"a short course", "1@06:00 2@12:00 3@12:20 1@18:00 1@25:00 2@38:00 3@39:00 2@55:00 3@56:00 ", "1@57:00"},
    };
    for (const auto& [name, passes, again] : cases) {
        SCOPED_TRACE(name);
        startTriathlon(3);
        set(&LapOptions::singleEntry, true);
        ride(passes);
        EXPECT_EQ(listed(), "1:1 2:2 3:3");
        ride(again);
        EXPECT_EQ(listed(), "1:1 2:2 3:3");
    }
}

TEST_F(LapClassification, ATriathleteWhoIsTypedAgainAtHomeKeepsHisTimeThoughOthersWhoWereTypedTwiceAreOnTheRun)
{
    startTriathlon(3, 4);
    set(&LapOptions::singleEntry, true);
    ride("1@15:00 2@15:20 3@15:40 1@16:20 2@16:50 3@17:00 1@35:00 2@36:00 2@36:50 3@37:00 3@37:45 1@50:00 1@50:45");
    listed();
    EXPECT_EQ(stored(1).tempsTotal, "00:50:00");
}

TEST_F(LapClassification, ATriathleteWhoseChipIsReadOnceTooOftenArrivesWhenHeComesHome)
{
    const QString swim = "1@12:00 2@12:20 3@12:40 4@13:00 ", run = "1@44:00 2@52:00 3@53:30 4@55:00 ";
    const struct {
        const char* name;
        QString passes;
    } cases[] = {
        {"at home, where the winner was far ahead on the bicycle",
            swim + "1@34:00 2@42:00 3@43:00 4@44:00 " + run + "1@55:30"},
        {"on his way to the run", swim + "1@34:00 1@37:30 2@42:00 3@43:00 4@44:00 " + run},
    };
    for (const auto& [name, passes] : cases)
        for (const int source : {1, 0}) { // the keyboard again, once the reader is gone
            SCOPED_TRACE(QString("%1, source %2").arg(name).arg(source).toStdString());
            startTriathlon(4);
            this->run("UPDATE master SET nTransponder='T' || dorsal");
            set(&LapOptions::singleEntry, true);
            set(&LapOptions::source, source);
            ride(passes);
            EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");
            EXPECT_EQ(stored(1).tempsTotal, "00:44:00");
        }
}

TEST_F(LapClassification, ATriathleteWhoWasMissedOnceArrivesThoughTheWinnerWasHomeBeforeHisRun)
{
    startTriathlon(4);
    ride("1@06:00 2@06:20 3@07:00 | 1@30:00 2@31:00 3@33:00 | 1@40:00 4@40:40 2@41:30 3@44:00 4@52:00");
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");

    // 4 was missed when he set off on his bicycle, and sets off on the run when the winner is home.
    startTriathlon(4, 5);
    ride("1@06:00 2@06:10 3@06:20 4@07:30 | 1@08:00 2@08:10 3@08:30 | 1@28:00 2@28:20 3@28:40 "
         "| 1@30:00 2@30:30 3@30:50 4@36:00 | 1@37:30 4@38:10 2@39:00 3@40:00 4@48:00");
    EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");
}

TEST_F(LapClassification, ATriathleteWhoMayBeOnTheRunHasNotArrivedThoughHeMayHaveBeenMissedAndBeHome)
{
    using namespace std::chrono_literals;
    for (const bool singleEntry : {false, true}) {
        SCOPED_TRACE(singleEntry);
        const auto rideUntil = [&](std::chrono::minutes time, QString story) {
            startTriathlon(4);
            set(&LapOptions::singleEntry, singleEntry);
            clock_.pass(time);
            ride(singleEntry ? story.remove(u'|') : story);
        };
        // 4 swims well, and is slow on the bicycle.
        rideUntil(38min, "4@05:00 1@06:00 2@06:30 3@07:00 | 1@26:00 2@27:30 3@29:00 4@30:00 | 1@37:00");
        EXPECT_EQ(listed(), "1:1");
        clock_.pass(6min);
        ride("2@39:00 3@41:00 4@43:30");
        EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");

        // 4 was missed when he set off on the run, which is a short one.
        const QString story
            = "1@06:00 4@06:20 2@06:30 3@07:00 | 1@26:00 2@27:00 3@28:00 | 1@31:00 2@32:10 4@33:00 3@34:00";
        for (const bool stopsClock : {false, true}) {
            rideUntil(34min, story);
            EXPECT_EQ(listed(), "1:1 2:2 3:3");
            EXPECT_EQ(classification_->mayLackTaking(), std::set<int>({4}));
            EXPECT_FALSE(classification_->isOutdated());
            if (stopsClock)
                race_->desactivarRavod();
            else
                clock_.pass(7min);
            EXPECT_TRUE(classification_->isOutdated()) << "no further pass brings him into the list";
            EXPECT_EQ(listed(), "1:1 2:2 3:3 4:4");
            EXPECT_FALSE(classification_->isOutdated());
        }
        rideUntil(34min, story);
        classification_->desaTancament();
        EXPECT_EQ(stored(4).retirat, Status::arrived) << "who leaves the console expects nobody";
    }
}

TEST_F(LapClassification, WhoLacksATakingIsNamedWhenHeShouldBeHomeThoughHisTimesSayThatHeGaveUp)
{
    using namespace std::chrono_literals;
    startTriathlon(4);
    set(&LapOptions::singleEntry, true);
    clock_.pass(16min);
    ride("1@03:00 2@03:05 3@03:10 4@03:30 1@12:30 2@13:00 3@13:30 1@14:20 4@14:30 2@15:00 3@15:30");
    EXPECT_EQ(listed(), "1:1 2:2 3:3");
    EXPECT_EQ(classification_->lackingTaking(), std::set<int>()) << "he may be on the run";
    EXPECT_EQ(classification_->mayLackTaking(), std::set<int>({4}));
    clock_.pass(4min);
    EXPECT_TRUE(classification_->isOutdated()) << "no further pass names him";
    listed();
    EXPECT_EQ(classification_->lackingTaking(), std::set<int>({4}));
    EXPECT_FALSE(classification_->isOutdated());
}

TEST_F(LapClassification, NobodyLacksATakingOnThePaperBeforeTheFirstTriathleteIsHome)
{
    startTriathlon(4);
    set(&LapOptions::singleEntry, true);
    clock_.pass(std::chrono::minutes(37));
    ride("1@06:00 2@06:20 3@06:30 4@06:40 1@26:00 2@27:00 3@28:00");
    EXPECT_EQ(classification_->mayLackTaking(), std::set<int>());
    ride("1@37:00");
    EXPECT_EQ(classification_->mayLackTaking(), std::set<int>({2, 3, 4}));
}

TEST_F(LapClassification, ChildrenWhoRunTheLastLegOfATriathlonInAMinuteArrive)
{
    const struct {
        int takings;
        const char* story; ///< a chip is read once more on the way out of the transition area
        const char* time;
    } cases[] = {
        {3, "1@02:00 2@02:10 1@02:40 3@02:20 2@02:55 1@07:00 1@07:25 2@07:30 3@07:40 1@08:10 2@08:45 3@09:05",
            "00:08:10"},
        {2, "1@02:00 2@02:10 1@02:40 3@02:20 2@02:55 1@03:20 2@03:40 3@03:50", "00:03:20"},
    };
    for (const auto& [takings, story, time] : cases)
        for (const bool singleEntry : {false, true}) {
            SCOPED_TRACE(QString("%1 takings, single %2").arg(takings).arg(singleEntry).toStdString());
            startTriathlon(3, takings);
            set(&LapOptions::canviVoltaAutomatic, true);
            set(&LapOptions::singleEntry, singleEntry);
            ride(story);
            EXPECT_EQ(listed(), "1:1 2:2 3:3");
            EXPECT_EQ(stored(1).tempsTotal, time);
            classification_->desaTancament();
            EXPECT_EQ(stored(1).tempsTotal, time);
        }
}

TEST_F(LapClassification, ChildrenArriveWithTheirOwnTimesThoughAPassIsMissingOrWrong)
{
    const struct {
        const char* what;
        const char* story;
        bool isWrongPassDeleted; ///< that of 1 at 5:00
        const char* rest;
        QStringList times; ///< of 1, 2 and 3
    } cases[] = {
        {"1 was missed out of the water", "2@02:10 3@02:20 4@02:30 1@07:00 2@07:30 3@07:40", false,
            "1@08:10 2@08:45 4@08:50 3@09:05 4@10:05", {"00:08:10", "00:08:45", "00:09:05"}},
        {"the mat reads who leaves the transition area, where 4 needs long",
            "1@02:20 2@02:30 3@02:40 4@02:50 4@04:55 1@12:00 2@12:05 3@12:06 1@12:40 2@12:44 3@12:50 4@13:00", false,
            "1@16:00 3@16:20 2@16:40 4@17:00", {"00:16:00", "00:16:40", "00:16:20"}},
        {"and where 4 needs so long that he opens the second list",
            "4@03:00 2@04:10 3@04:20 1@04:35 2@04:45 3@04:58 4@05:10 1@05:15 4@12:40 2@12:50 4@13:05 2@13:15 3@13:20 "
            "1@13:30 3@13:45 1@13:55",
            false, "4@14:55 2@15:05 3@15:40 1@15:50", {"00:15:50", "00:15:05", "00:15:40"}},
        {"the pass that had opened the second list was wrong", "1@02:00 2@02:10 3@02:20 4@02:30 1@05:00 1@07:00", true,
            "2@07:30 3@07:40 1@08:10 2@08:45 4@08:50 3@09:05 4@10:05", {"00:08:10", "00:08:45", "00:09:05"}},
    };
    for (const auto& [what, story, isWrongPassDeleted, rest, times] : cases)
        for (const bool singleEntry : {false, true}) {
            SCOPED_TRACE(QString("%1, single %2").arg(what).arg(singleEntry).toStdString());
            startTriathlon(4);
            set(&LapOptions::canviVoltaAutomatic, true);
            set(&LapOptions::singleEntry, singleEntry);
            ride(story);
            if (isWrongPassDeleted)
                esborraEntrada(*race_, singleEntry ? Place{1, 5} : Place{2, 1});
            ride(rest);
            classification_->desaTancament();
            EXPECT_EQ(QStringList({stored(1).tempsTotal, stored(2).tempsTotal, stored(3).tempsTotal}), times);
        }
}

TEST_F(LapClassification, WhoIsReadWhenHeLeavesTheTransitionAreaHasEndedNoLegHoweverLongHeWasThere)
{
    const struct {
        const char* what;
        int takings;
        QStringList passes; ///< of each rider
        const char* listed;
        const char* legs; ///< of 4
    } cases[] = {
        {"both times", 3,
            {"03:00 05:30 15:30 17:40 21:40", "03:10 05:20 16:00 18:20 22:10", "03:20 06:20 16:50 19:10 23:30",
                "03:30 06:00 16:20 18:30 22:40"},
            "1:1 2:2 3:4 4:3", "00:03:30-00:12:50-00:06:20-"},
        {"but for 4 on his way to the run, and 3 is still there", 3,
            {"03:00 05:30 15:30 17:40 21:40", "03:10 05:20 16:00 18:20 22:10", "03:20 06:20 16:50",
                "03:30 06:00 16:20 22:40"},
            "1:1 2:2 3:4", "00:03:30-00:12:50-00:06:20-"},
        {"once, where 4 needs half as long as in the water", 2,
            {"03:00 05:30 20:00", "03:10 05:40 21:00", "03:20 06:20 22:00", "04:00 06:00 21:30"}, "1:1 2:2 3:4 4:3",
            "00:04:00-00:17:30-"},
        {"both times, and 1 once more in between", 3,
            {"03:00 03:30 05:30 15:30 17:40 21:40", "03:10 05:20 16:00 18:20 22:10", "03:20 06:20 16:50 19:10 23:30",
                "03:30 06:00 16:20 18:30 22:40"},
            "1:1 2:2 3:4 4:3", "00:03:30-00:12:50-00:06:20-"},
        {"never, but most fetch their bicycles, and 3 was missed in the water", 3,
            {"03:00 15:30 21:40 24:00 26:10", "03:10 16:00 22:10 31:00 33:30", "16:50 23:30 36:00",
                "03:30 16:20 22:40 25:10 34:00"},
            "1:1 2:2 3:4 4:3", "00:03:30-00:12:50-00:06:20-"},
        {"never, but most walk over the mat when they are home", 3,
            {"03:00 15:30 21:40 24:00 26:10", "03:10 16:00 22:10 31:00 33:30", "03:20 16:50 23:30 36:00",
                "03:30 16:20 22:40 25:10 34:00"},
            "1:1 2:2 3:4 4:3", "00:03:30-00:12:50-00:06:20-"},
    };
    for (const auto& [what, takings, passes, list, legs] : cases)
        for (const bool singleEntry : {false, true}) {
            SCOPED_TRACE(QString("%1, single %2").arg(what).arg(singleEntry).toStdString());
            startTriathlon(4, takings);
            set(&LapOptions::canviVoltaAutomatic, true);
            set(&LapOptions::singleEntry, singleEntry);
            std::map<QString, int> byTime;
            for (int bib = 1; bib <= int(passes.size()); ++bib)
                for (const QString& time : passes[bib - 1].split(u' '))
                    byTime[time] = bib;
            QStringList story;
            for (const auto& [time, bib] : byTime)
                story << QString("%1@%2").arg(bib).arg(time);
            ride(story.join(u' '));
            EXPECT_EQ(listed(), list);
            classification_->desaTancament();
            EXPECT_EQ(stored(4).tempsTotals, legs);
        }
}

TEST_F(LapClassification, NobodyHasArrivedFromATriathlonBeforeTheFirstIsHomeHoweverOftenChipsAreRead)
{
    using namespace std::chrono_literals;
    startTriathlon(4);
    set(&LapOptions::singleEntry, true);
    clock_.pass(19min);
    ride("1@03:00 2@03:10 3@03:20 4@03:30 2@05:20 1@05:30 4@06:00 3@06:20 1@15:30 2@16:00 4@16:20 3@16:50 1@17:40 "
         "2@18:20 4@18:30");
    listed();
    EXPECT_EQ(stored(1).retirat, Status::notArrived) << "he has left the transition area, and is on the run";

    startTriathlon(4, 5);
    set(&LapOptions::singleEntry, true);
    clock_.pass(58min);
    ride("1@09:30 2@10:50 1@10:40 1@11:10 3@11:20 2@12:00 4@12:10 3@12:40 4@13:30 1@38:30 1@39:40 2@41:00 2@42:10 "
         "3@42:40 3@43:50 4@44:00 4@45:10 1@57:50");
    EXPECT_EQ(listed(), "1:1") << "he was read twice when he set off on his bicycle";
    EXPECT_EQ(stored(1).tempsTotal, "00:57:50");
}

TEST_F(LapClassification, WhoStartsLaterInATriathlonIsNotOnTheLastLegWithTheOthers)
{
    startTriathlon(3);
    racedata::LapSetup setup = oneGroup(3);
    setup.start = racedata::StartType::byGroups;
    setup.groups = {{3, 15, 0, {{"ELITE"}, {"SUB23"}}}, {3, 15, 10, {{"SUB21", 10}}}}; // 3 alone
    storeSetup(*event_, setup, false);
    open();
    race_->startClock();
    set(&LapOptions::canviVoltaAutomatic, true);
    ride("1@02:30 2@02:40 1@12:05 2@12:10 3@12:30 3@14:05 1@15:30 2@15:40 3@22:10 3@25:30");
    classification_->desaTancament();
    EXPECT_EQ(stored(3).tempsTotal, "00:15:30") << "he was read on his way out of the transition area";
}

TEST_F(LapClassification, TheLegsOfATriathleteAreToldByThoseWhoHaveTheSameDistance)
{
    using namespace std::chrono_literals;
    startTriathlon(9);
    racedata::LapSetup setup = twoGroups(); // SUB21, who are 3, 6 and 9, have half the distance
    setup.groups[1].voltes = 3;
    storeSetup(*event_, setup, false);
    open();
    race_->startClock();
    set(&LapOptions::singleEntry, true);
    clock_.pass(27min);
    ride("3@05:00 6@05:10 9@05:20 1@06:00 2@06:10 4@06:20 5@06:30 3@15:00 9@15:40 3@20:30 6@20:50 9@21:20 "
         "1@26:00 2@26:20 4@26:40");
    EXPECT_EQ(listed(), "1:3 2:9 6:6") << "6 was missed when he set off on the run, where the others are";
    clock_.pass(12min);
    ride("5@27:10 1@37:00 2@37:30 4@38:00 5@38:50");
    EXPECT_EQ(listed(), "1:3 2:9 3:1 4:2 5:4 6:5 7:6");
}

TEST_F(LapClassification, ASlowTriathleteIsOnTheRunThoughMostWhoHaveLeftTheBicycleHaveAShorterDistance)
{
    using namespace std::chrono_literals;
    startTriathlon(12);
    racedata::LapSetup setup = twoGroups(); // SUB21, who are 3, 6, 9 and 12, have half the distance
    setup.groups[1].voltes = 3;
    storeSetup(*event_, setup, false);
    open();
    race_->startClock();
    set(&LapOptions::singleEntry, true);
    clock_.pass(39min);
    ride("3@05:00 6@05:10 9@05:20 12@05:30 7@05:30 1@06:00 2@06:10 4@06:20 5@06:30 3@15:00 6@15:20 9@15:40 12@16:00 "
         "3@20:30 9@21:20 1@26:00 2@26:20 7@31:30 1@37:00 2@37:30");
    EXPECT_EQ(listed(), "1:3 2:9 3:1 4:2");
}

TEST_F(LapClassification, AChildWhoLeavesTheBicycleWhenTheFirstOfTheOthersIsHomeArrivesFromAShorterRun)
{
    startTriathlon(9);
    racedata::LapSetup setup = twoGroups(); // SUB21, who are 3, 6 and 9
    setup.groups[1].voltes = 3;
    storeSetup(*event_, setup, false);
    open();
    race_->startClock();
    ride("3@04:00 6@04:10 9@04:30 1@06:00 2@06:10 4@06:20 5@06:30 | 3@09:00 6@09:20 1@26:00 2@26:20 4@26:40 5@27:10 "
         "| 3@11:10 6@11:40 9@12:00 9@14:30 1@37:00 2@37:30 4@38:00 5@38:50");
    EXPECT_EQ(listed(), "1:3 2:6 3:9 4:1 5:2 6:4 7:5");
    EXPECT_EQ(stored(9).tempsTotal, "00:12:30");
}

TEST_F(LeftLapRace, FollowsTheTakingsThatAreChosenAfterwards)
{
    const QString story = "1@10:00 2@10:10 3@10:20 | 1@40:00 2@40:10 3@41:00 | 3@55:00 2@56:00 1@57:00";
    const struct {
        common::RaceCategory category;
        int first, then; ///< takings
        const char* timeAtFirst;
        bool isToldAtFirst;
    } cases[] = {
        {common::RaceCategory::triatlo, 1, 3, "00:10:00", true},
        {common::RaceCategory::triatlo, 3, 1, "00:57:00", false},
        {common::RaceCategory::elitesSub23, 1, 3, "00:10:00", false},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(QString("%1, then %2").arg(each.first).arg(each.then).toStdString());
        event_ = race(3, QString("Sprint %1 %2").arg(int(each.category)).arg(each.first));
        const auto choose = [&](int takings) {
            event_->changeRecord([&](common::RegistreCursa& record) { record.grup(1).voltes = takings; });
        };
        const auto isTold = [&] {
            results::ClassificationRun day(*event_);
            event_->store({}, [&](platform::Transaction& transaction) { day.classify(transaction); });
            return day.remarks().contains(text::lapsRiddenDontCount.with(1, 3, text::lapTiming, text::canviVoltesIKms));
        };
        event_->changeRecord([&](common::RegistreCursa& record) {
            record.tipusEscenari = "Circuito";
            record.categoriaCursa = installation().word(each.category);
        });
        choose(each.first);
        open();
        race_->startClock();
        ride(each.first == 1 ? QString(story).remove(u'|') : story);
        classification_->desaTancament();
        EXPECT_EQ(stored(1).tempsTotal, each.timeAtFirst);
        EXPECT_EQ(isTold(), each.isToldAtFirst);
        choose(each.then);
        EXPECT_TRUE(isFollowed());
        EXPECT_EQ(stored(1).tempsTotal, "00:57:00");
        EXPECT_FALSE(isTold());
    }
}

TEST_F(LeftLapRace, SaysHowThoseAreRankedWhoRodeLapsAndDidNotArrive)
{
    for (const common::RaceType type : {common::RaceType::linea, common::RaceType::resistencia}) {
        SCOPED_TRACE(int(type));
        start(5, oneGroup(3), type); // 5 does not start
        ride("1@10:00 3@10:20 2@12:10 4@12:20 | 1@20:00 3@21:00 2@24:10 | 1@30:00 3@32:00");
        const auto isTold = [&](const QString& bibs) {
            classification_->desaTancament();
            results::ClassificationRun day(*event_);
            event_->store({}, [&](platform::Transaction& transaction) { day.classify(transaction); });
            return day.remarks().contains(text::lapsWithoutFinish.with(bibs, text::classificarTots, text::lapTiming));
        };
        EXPECT_TRUE(isTold("2, 4"));
        retiraCorredor(*race_, 4);
        EXPECT_TRUE(isTold("2"));
        set(&LapOptions::classifiesAll, true);
        EXPECT_FALSE(isTold("2"));
        EXPECT_EQ(listed(), "1:1 2:3 3:2");
    }
}

TEST_F(LeftLapRace, NamesBibsThatHavePassedAndThatNobodyCarriesAndTheConsoleMarksThem)
{
    const QString twoLaps = "1@10:00 2@10:10 4@10:20 | 1@20:00 ";
    const struct {
        const char* what;
        QString story;
        std::function<void()> change; ///< after the race
        const char* named;
    } cases[] = {
        {"typed for 2 at the finish", twoLaps + "99@20:10 4@20:20", [] {}, "99"},
        {"the winner has another bib since", twoLaps + "2@20:10 4@20:20",
            [this] { run("UPDATE master SET dorsal=40 WHERE dorsal=1"); }, "1"},
        {"typed and deleted", twoLaps + "99@20:05 2@20:10 4@20:20",
            [this] {
                esborraEntrada(*race_, {2, 2});
            },
            ""},
        {"a pass without a bib, and a rider of the other race", twoLaps + "0@20:05 3@20:06 2@20:10 4@20:20", [] {}, ""},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        racedata::LapSetup setup = twoGroups(2);
        setup.groups[0].voltes = 2;
        start(4, setup); // 3 rides in the second race
        ride(each.story);
        each.change();
        classification_->desaTancament();
        race_->catchUp();
        std::set<int> marked;
        for (const int lap : {1, 2})
            for (const PassRow& row : omplirPassosVolta(*race_, lap))
                if (row.isMarked() && row.pass.Dorsal > 0)
                    marked.insert(row.pass.Dorsal);
        EXPECT_EQ(platform::listed(marked), each.named);
        results::ClassificationRun day(*event_);
        event_->store({}, [&](platform::Transaction& transaction) { day.classify(transaction); });
        const QStringList told = day.remarks().filter(QString(text::unknownBibsWithLaps).section(u':', 0, 0));
        EXPECT_EQ(told,
            marked.empty() ? QStringList() : QStringList(text::unknownBibsWithLaps.with(each.named, text::lapTiming)));
    }
}

TEST_F(LeftLapRace, NamesWhoeverHasLapsButACategoryOfNoGroup)
{
    racedata::LapSetup setup = twoGroups();
    setup.groups[0].categories = {{"ELITE"}};
    start(5, setup); // 2 and 5 are SUB23
    ride("1@10:00 2@10:10 5@12:00 3@12:30 | 1@20:00 2@20:10 3@22:30 | 1@30:00 2@30:10");
    classification_->desaTancament();
    results::ClassificationRun day(*event_);
    event_->store({}, [&](platform::Transaction& transaction) { day.classify(transaction); });
    EXPECT_TRUE(day.remarks().contains(text::finishersInNoList.with("2, 5")))
        << day.remarks().join(u'\n').toStdString();
}

TEST_F(LeftLapRace, KeepsTheOrderThatWasCorrectedByHand)
{
    start(4, twoGroups());
    set(&LapOptions::withoutTimes, true);
    ride("1@10:00 2@10:00 4@10:00 | 1@20:00 2@20:00 4@20:00 | 4@30:00 2@30:00 1@30:00");
    classification_->desaTancament();
    const auto arrived = [this] {
        QStringList bibs;
        for (const Rider& rider : ridersOf(*event_, "WHERE retirat='' ORDER BY arribada"))
            bibs << QString::number(rider.dorsal);
        return bibs.join(u' ');
    };
    run("UPDATE master SET dorsal=6-dorsal WHERE dorsal IN (2,4)");
    EXPECT_TRUE(isFollowed());
    EXPECT_EQ(arrived(), "4 2 1");
    EXPECT_EQ(stored(4).categoria, "SUB23");

    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.move(stored(1).id, stored(4).id); });
    run("UPDATE master SET categoria='SUB23' WHERE dorsal=1");
    EXPECT_TRUE(isFollowed());
    EXPECT_EQ(arrived(), "1 4 2");
    run("UPDATE master SET dorsal=6-dorsal WHERE dorsal IN (2,4)");
    EXPECT_FALSE(isFollowed());
    EXPECT_EQ(arrived(), "1 2 4") << "each has kept his place";
}

TEST_F(LeftLapRace, FollowsInAllItsRacesUnlessAConsoleIsOpen)
{
    start(3, twoGroups(2));
    ride("1@10:00 | 1@20:00 | 1@30:00");
    race_->carregaCursa(2);
    race_->startClock();
    ride("3@11:00 | 3@21:00");
    classification_->desaTancament();
    const auto shorten = [this](int laps) {
        racedata::LapSetup setup = twoGroups(2);
        for (racedata::LapGroup& group : setup.groups)
            group.voltes -= laps;
        storeSetup(*event_, setup, false);
    };
    shorten(1);
    EXPECT_TRUE(isFollowed());
    EXPECT_EQ(std::pair(resultOf(1), resultOf(3)), std::pair(QString("0 00:20:00"), QString("0 00:11:00")));

    open();
    classification_->faClasificacio();
    shorten(0);
    EXPECT_FALSE(isFollowed());
    EXPECT_EQ(resultOf(1), "0 00:20:00");
}

TEST_F(LeftLapRace, KeepsWhatWasCorrectedWhenItsConsoleIsOpenedAgain)
{
    rideTwoGroups();
    classification_->desaTancament();
    EXPECT_FALSE(racedata::hasArrivalsOfFinish(event_->database()));
    correctFinish([&](racedata::Arrivals& arrivals) {
        arrivals.posaTemps(stored(2).id, at("29:00"));
        arrivals.posaTemps(stored(4).id, at("31:00"));
        arrivals.posaArribada(7, {at("33:00")}, stored(2).id);
    });
    EXPECT_TRUE(racedata::hasArrivalsOfFinish(event_->database()));
    const auto openAgain = [&](const std::function<void()>& work) {
        open();
        classification_->faClasificacio();
        EXPECT_EQ(resultOf(2), "0 00:30:30") << "the console shows the laps";
        EXPECT_EQ(racedata::correctedAtFinish(*event_, [](const Rider&) { return true; }), (std::set{2, 4, 7}))
            << "and names whom it leaves out";
        work();
        classification_->desaTancament();
    };
    results::ferClassificacioCursa(*event_);
    const auto classified = ridersOf(*event_);
    openAgain([] {});
    EXPECT_EQ(ridersOf(*event_), classified);

    openAgain([&] {
        ride("5@30:20");
        setTime(*race_, {3, 2}, at("30:04"));
        retiraCorredor(*race_, 6);
    });
    QStringList arrived;
    for (const Rider& rider : ridersOf(*event_, "WHERE retirat='' AND categoria<>'SUB21' ORDER BY arribada"))
        arrived << QString::number(rider.dorsal) + u' ' + resultOf(rider.dorsal);
    EXPECT_EQ(arrived.join(", "), "1 0 00:30:00, 7 0 00:33:00, 2 0 00:29:00, 5 0 00:30:20, 4 1 00:30:04");
    EXPECT_EQ(stored(6).retirat, Status::withdrawn);
}

TEST_F(LeftLapRace, KeepsWhoeverWasEnteredAtTheFinishWithoutALap)
{
    start(5, twoGroups());
    ride("1@10:00 2@10:10 | 1@20:00 2@20:10 | 1@30:00 2@30:10");
    classification_->desaTancament();
    run("INSERT INTO master (dorsal,nom,cognom1,categoria,retirat) VALUES (9,'Anna','Prat','ELITE','A')");
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.posaArribada(9, {at("31:00")}); });
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.posaArribada(4, {at("31:40")}); });
    run("UPDATE master SET categoria='SUB21' WHERE dorsal IN (2,4)");
    EXPECT_TRUE(isFollowed());
    open();
    classification_->desaTancament();
    EXPECT_EQ(std::tuple(resultOf(9), resultOf(4), resultOf(2)),
        std::tuple(QString("0 00:31:00"), QString("0 00:31:40"), QString("0 00:18:10")));
}

TEST_F(LeftLapRace, KeepsWhatWasCorrectedWhileAConsoleIsOpenOnAnotherComputer)
{
    start(4, oneGroup(2));
    const auto correct = [this](int dorsal, const char* time) {
        correctFinish([&](racedata::Arrivals& arrivals) { arrivals.posaTemps(stored(dorsal).id, at(time)); });
    };
    ride("1@10:00 2@10:10 3@10:20 4@10:30 | 1@20:00 2@20:10 3@20:20");
    classification_->faClasificacio();
    correct(1, "19:00");
    classification_->desaTancament();
    correct(2, "19:10");

    open();
    classification_->faClasificacio();
    correct(3, "19:20");
    EXPECT_EQ(resultOf(2), "0 00:19:10");
    EXPECT_TRUE(racedata::areResultsOfOpenConsole(event_->database()));
    ride("4@20:30");
    setTime(*race_, {2, 1}, at("20:01"));
    classification_->desaTancament();
    QStringList results;
    for (const int dorsal : {1, 2, 3, 4})
        results << resultOf(dorsal);
    EXPECT_EQ(results.join(", "), "0 00:20:01, 0 00:19:10, 0 00:19:20, 0 00:20:30");
    EXPECT_EQ(classification_->correctionsTold(),
        text::correctionsStay.with("2, 3") + u'\n' + text::correctionsGiveWay.with(1));
}

TEST_F(LeftLapRace, KeepsWhatWasCorrectedAlsoWhenAnotherConsoleIsLeftFirst)
{
    start(3, oneGroup(1));
    ride("1@10:00 2@10:10");
    classification_->faClasificacio();
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.posaTemps(stored(2).id, at("10:20")); });
    {
        common::Race elsewhere(installation(), event_->folder());
        LapRace spare(elsewhere, 0, clock_);
        Classification(spare).desaTancament();
    }
    ride("3@10:30");
    classification_->actualitzaMasterPas();
    classification_->desaTancament();
    EXPECT_EQ(std::pair(resultOf(2), resultOf(3)), std::pair(QString("0 00:10:20"), QString("0 00:10:30")));
}

TEST_F(LeftLapRace, KeepsAFinishThatWasEnteredUntilTheLapsReachIt)
{
    start(4, oneGroup(2));
    ride("1@10:00 2@10:10");
    classification_->faClasificacio();
    correctFinish([&](racedata::Arrivals& arrivals) {
        arrivals.posaArribades({{2, {at("19:50")}}, {3, {at("21:40")}}, {4, {at("21:50")}}});
    });
    ride("| 1@20:00 3@21:40 4@10:30"); // bib 3 was lapped, a pass of bib 4 had been missed
    classification_->faClasificacio();
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.posaPenalTemps(stored(1).id, "00:00:10"); });
    classification_->desaTancament();
    QStringList arrived;
    for (const Rider& rider : ridersOf(*event_, "ORDER BY arribada"))
        arrived << QString::number(rider.dorsal) + u' ' + resultOf(rider.dorsal);
    EXPECT_EQ(arrived.join(", "), "2 0 00:19:50, 1 0 00:20:00, 4 0 00:21:50, 3 1 00:21:40");
    EXPECT_EQ(classification_->correctionsTold(),
        text::correctionsStay.with("2, 4") + u'\n' + text::correctionsGiveWay.with(3));
}

TEST_F(LeftLapRace, KeepsAFinishThatWasEnteredWhicheverPassesAreAddedOrDeletedBeforeIt)
{
    start(3, oneGroup(5));
    set(&LapOptions::classifiesAll, true);
    ride("1@10:00 3@10:10 | 1@20:00 3@20:10 | 1@30:00 3@30:10 | 1@40:00 2@40:00 3@40:10 | 1@50:00 3@51:00");
    classification_->desaTancament();
    correctFinish([&](racedata::Arrivals& arrivals) {
        arrivals.posaArribada(2, {at("50:10")}); // his chip was read once
        arrivals.posaTemps(stored(3).id, at("53:00")); // it was read before he was there
    });
    open();
    insertAt(*race_, 2, {{2, 2}});
    setTime(*race_, {2, 2}, at("20:05"));
    esborraEntrada(*race_, {5, 2});
    classification_->desaTancament();
    EXPECT_EQ(std::pair(resultOf(2), resultOf(3)), std::pair(QString("0 00:50:10"), QString("0 00:53:00")));
    EXPECT_EQ(classification_->correctionsTold(), text::correctionsStay.with("2, 3"));
}

TEST_F(LeftLapRace, KeepsNoFinishOfSomebodyWhoRodeOn)
{
    start(4, oneGroup(3));
    ride("1@10:00 2@10:10 4@10:20 | 1@20:00");
    classification_->faClasificacio();
    correctFinish([&](racedata::Arrivals& arrivals) {
        arrivals.posaArribada(2, {at("12:10")}); // another bib was meant
        arrivals.posaArribada(4, {}); // nobody knows when
    });
    ride("2@20:10 4@20:20");
    classification_->desaTancament();
    EXPECT_EQ(std::pair(stored(2).retirat, stored(4).retirat), std::pair(Status::notArrived, Status::arrived));
    EXPECT_EQ(
        classification_->correctionsTold(), text::correctionsStay.with(4) + u'\n' + text::correctionsGiveWay.with(2));
}

TEST_F(LeftLapRace, KeepsAFinishThatWasEnteredWhenItsRiderIsReadAgainWithinHalfALap)
{
    start(5, oneGroup(3));
    ride("1@10:00 2@10:10 3@10:20 | 1@20:00 2@20:10 3@20:20 4@20:30");
    classification_->faClasificacio();
    correctFinish([&](racedata::Arrivals& arrivals) {
        arrivals.posaArribada(2, {at("30:10")});
        arrivals.posaArribada(4, {at("30:40")}); // his chip is hardly ever read
        arrivals.posaArribada(3, {at("23:00")}); // another bib was meant
        arrivals.posaArribada(5, {at("03:00")}); // here too; he rides one lap and gives up
    });
    ride("5@20:40 | 1@30:00 3@30:20 2@33:00 4@35:00");
    classification_->desaTancament();
    EXPECT_EQ(std::tuple(resultOf(2), resultOf(4), resultOf(3), stored(5).retirat),
        std::tuple(QString("0 00:30:10"), QString("0 00:30:40"), QString("0 00:30:20"), Status::notArrived));
    EXPECT_EQ(classification_->correctionsTold(),
        text::correctionsStay.with("2, 4") + u'\n' + text::correctionsGiveWay.with("3, 5"));
}

TEST_F(LeftLapRace, TellsWhoRodeOnByTheReadsOfHisRace)
{
    start(4, twoGroups(2));
    run("UPDATE master SET dorsal=2 WHERE id=3");
    race_->catchUp();
    ride("1@10:00 2@10:10 4@10:20 | 1@20:00");
    classification_->faClasificacio();
    road::ArrivalBook(event_, 1).store({}, [&](racedata::Arrivals& arrivals) {
        arrivals.posaArribada(2, {at("30:10")});
        arrivals.posaArribada(4, {at("12:00")}); // another bib was meant
    });
    ride("2@20:10 4@20:20 | 1@30:00");
    race_->carregaCursa(2);
    race_->startClock();
    ride("2@25:00 | 2@50:00");
    run("UPDATE master SET categoria='SUB23' WHERE dorsal=4"); // the passes of his race have the other one
    classification_->desaTancament();
    QStringList times;
    for (const Rider& rider : ridersOf(*event_, "WHERE dorsal=2 ORDER BY id"))
        times << rider.temps;
    EXPECT_EQ(times, QStringList({"00:30:10", "00:50:00"}));
    EXPECT_EQ(stored(4).retirat, Status::notArrived);
}

TEST_F(LeftLapRace, GivesWhoWasMarkedAsWithdrawnByMistakeHisLapsAgain)
{
    const auto markAsAbsent = [&](bool isAbsent) {
        riders::RiderEntry entry(riders::RiderTable(event_), installation());
        entry.begin({stored(2).id});
        riders::setDNS(entry.typed, isAbsent, entry.stored());
        entry.store();
    };
    const auto withdrawAtFinish = [&](bool hasWithdrawn) {
        correctFinish([&](racedata::Arrivals& arrivals) {
            hasWithdrawn ? arrivals.retiraCorredor(2, 1) : arrivals.esborraCorredor(stored(2).id);
        });
    };
    const struct {
        const char* what;
        std::function<void(bool)> mark;
        bool isConsoleLeftMeanwhile;
    } cases[] = {
        {"withdrawn at the finish", withdrawAtFinish, false},
        {"withdrawn, and the console is left again", withdrawAtFinish, true},
        {"absent", markAsAbsent, false},
        {"absent, and the console is left again", markAsAbsent, true},
    };
    for (const auto& [what, mark, isConsoleLeftMeanwhile] : cases) {
        SCOPED_TRACE(what);
        start(4, oneGroup(2));
        ride("1@10:00 2@10:10 3@10:20 4@10:30 | 1@20:00 2@20:10 3@20:20");
        classification_->desaTancament();
        correctFinish([&](racedata::Arrivals& arrivals) { arrivals.posaTemps(stored(3).id, at("20:30")); });
        const QString before = arrived();
        mark(true);
        if (isConsoleLeftMeanwhile) {
            open();
            classification_->desaTancament();
        }
        EXPECT_EQ(arrived(), "1 0 00:20:00, 3 0 00:20:30");
        mark(false);
        EXPECT_TRUE(isFollowed());
        EXPECT_EQ(arrived(), before);
        open();
        classification_->desaTancament();
        EXPECT_EQ(arrived(), before);
        EXPECT_EQ(classification_->correctionsTold(), text::correctionsStay.with(3));
    }
}

TEST_F(LeftLapRace, KeepsItsResultsWhenACopyOfTheListIsRestored)
{
    const auto readmitHim = [&] { readmit(*race_, 2); };
    const auto withdraw = [&] { retiraCorredor(*race_, 2); };
    const auto deleteArrival = [&] {
        classification_->desaTancament();
        correctFinish([&](racedata::Arrivals& arrivals) { arrivals.esborraCorredor(stored(2).id); });
        open();
    };
    const auto deleteRider = [&] { riders::esborraCorredors(riders::RiderTable(event_), {stored(2)}); };
    const struct {
        const char* what;
        std::function<void()> beforeCopy, afterLap, afterFinish;
        const char* arrived = "1 0 00:20:00, 3 0 00:20:20";
    } cases[] = {
        {"withdrawn while nobody was home", [] {}, withdraw, [] {}},
        {"withdrawn after his finish", [] {}, [] {}, withdraw},
        {"his arrival was deleted", [] {}, [] {}, deleteArrival},
        {"his withdrawal was taken back", withdraw, readmitHim, [] {}, "1 0 00:20:00, 2 0 00:20:10, 3 0 00:20:20"},
        {"he was deleted", [] {}, [] {}, deleteRider, "1 0 00:20:00, 2 0 00:20:10, 3 0 00:20:20"},
    };
    for (const auto& [what, beforeCopy, afterLap, afterFinish, expected] : cases) {
        SCOPED_TRACE(what);
        start(4, oneGroup(2));
        const riders::RiderTable list(event_);
        const auto restore = [&] {
            classification_->desaTancament();
            EXPECT_TRUE(riders::changesWith(list, racedata::manualBackup).losingArrival.empty());
            riders::recuperaCopiaSeguretat(list, racedata::manualBackup);
            open();
        };
        beforeCopy();
        list.store(
            [](platform::Transaction& t) { racedata::copiaSeguretatTaula(t, "master", racedata::manualBackup); });
        ride("1@10:00 2@10:10 3@10:20 4@10:30");
        afterLap();
        restore();
        ride("| 1@20:00 2@20:10 3@20:20");
        afterFinish();
        restore();
        EXPECT_TRUE(isFollowed());
        EXPECT_EQ(arrived(), expected);
        classification_->desaTancament();
        EXPECT_EQ(arrived(), expected);
    }
}

TEST_F(LeftLapRace, NamesNobodyWhoHasWithdrawnSinceHisFinishGaveWay)
{
    start(2, oneGroup(2));
    ride("1@10:00 2@10:10");
    classification_->faClasificacio();
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.posaArribada(2, {at("20:50")}); });
    ride("| 1@20:00 2@20:30");
    classification_->faClasificacio();
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.retiraCorredor(2, 1); });
    classification_->desaTancament();
    EXPECT_EQ(stored(2).retirat, Status::withdrawn);
    EXPECT_EQ(classification_->correctionsTold(), "");
}

TEST_F(LeftLapRace, KeepsACorrectedOrderWhenAnotherComputerEntersSomethingMeanwhile)
{
    start(3, oneGroup(1));
    ride("1@20:00 2@20:00");
    classification_->desaTancament();
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.move(stored(2).id, stored(1).id); });
    open();
    classification_->faClasificacio();
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.retiraCorredor(3, 1); });
    classification_->desaTancament();
    EXPECT_EQ(std::pair(stored(2).arribada, stored(1).arribada), std::pair(1, 2));
}

TEST_F(LeftLapRace, KeepsTwoDeadHeatsApartWhenNobodyStandsBetweenThem)
{
    start(6, oneGroup(1));
    ride("1@20:00 2@20:00 3@20:00 4@20:00 5@20:00");
    classification_->desaTancament();
    correctFinish([&](racedata::Arrivals& arrivals) {
        for (const int dorsal : {1, 2, 4, 5})
            arrivals.posaExequoArribada(stored(dorsal).id, true);
        arrivals.retiraCorredor(3, 1);
    });
    open();
    ride("6@21:00");
    classification_->desaTancament();
    QStringList numbers;
    for (const Rider& rider : ridersOf(*event_, "WHERE retirat='' ORDER BY id"))
        numbers << QString::number(rider.arribada);
    EXPECT_EQ(numbers.join(u' '), "1 1 3 3 5");
}

TEST_F(LeftLapRace, GivesOneNumberOfArrivalToThoseWhoShareABib)
{
    start(6, oneGroup(2), common::RaceType::resistencia);
    run("UPDATE master SET dorsal=(id+1)/2");
    race_->catchUp();
    ride("1@10:00 2@10:10 3@10:20 | 1@20:00 2@20:10");
    classification_->desaTancament();
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.posaTemps(stored(2).id, at("19:00")); });
    open();
    ride("3@20:20");
    classification_->desaTancament();
    QStringList numbers;
    for (const Rider& rider : ridersOf(*event_, "ORDER BY id"))
        numbers << QString::number(rider.arribada);
    EXPECT_EQ(numbers.join(u' '), "1 1 3 3 5 5");
}

TEST_F(LeftLapRace, KeepsTheFinishOfThoseOfItsRacesThatHaveNoLaps)
{
    start(4, twoGroups(2));
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.posaArribada(1, {at("29:00")}); });
    open();
    race_->carregaCursa(2);
    race_->startClock();
    ride("3@11:00 | 3@21:00");
    classification_->desaTancament();
    EXPECT_EQ(std::pair(resultOf(1), resultOf(3)), std::pair(QString("0 00:29:00"), QString("0 00:21:00")));
}

TEST_F(LeftLapRace, NamesNobodyOfARaceThatItsConsoleHasLeftAlone)
{
    start(6, twoGroups(2));
    ride("1@10:00 | 1@20:00 | 1@30:00");
    race_->carregaCursa(2);
    race_->startClock();
    ride("3@11:00 6@11:00 | 3@21:00 6@21:00");
    classification_->desaTancament();
    correctFinish([&](racedata::Arrivals& arrivals) {
        arrivals.posaTemps(stored(1).id, at("29:00"));
        arrivals.move(stored(6).id, stored(3).id);
    });
    open();
    race_->carregaCursa(1);
    classification_->faClasificacio();
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.retiraCorredor(2, 1); });
    classification_->desaTancament();
    EXPECT_EQ(classification_->correctionsTold(), text::correctionsStay.with(1));
    EXPECT_LT(stored(6).arribada, stored(3).arribada);
}

TEST_F(LeftLapRace, NamesWhosePenaltyACopyOfTheRidersTakesBack)
{
    rideTwoGroups();
    classification_->desaTancament();
    const riders::RiderTable table(event_);
    table.store([](platform::Transaction& transaction) {
        racedata::copiaSeguretatTaula(transaction, "master", racedata::manualBackup);
    });
    correctFinish([&](racedata::Arrivals& arrivals) { arrivals.posaPenalTemps(stored(1).id, "00:00:30"); });
    const auto changes = riders::changesWith(table, racedata::manualBackup, racedata::CopiedResults::ofAll);
    ASSERT_EQ(changes.finishingOtherwise.size(), 1u);
    EXPECT_EQ(changes.finishingOtherwise.front().dorsal, 1);
}

TEST_F(LeftLapRace, KeepsItsFinishIfNobodyHasPassed)
{
    start(3, oneGroup(2));
    correctFinish([&](racedata::Arrivals& arrivals) {
        arrivals.posaArribades({{2, {at("29:00")}}, {1, {at("30:00")}}});
    });
    const auto finished = ridersOf(*event_);
    open();
    classification_->faClasificacio();
    EXPECT_EQ(resultOf(2), "1 ");
    classification_->desaTancament();
    EXPECT_EQ(ridersOf(*event_), finished);
    EXPECT_FALSE(racedata::isTimedByLaps(*event_));
}

TEST_F(LeftLapRace, ARaceOfOneLapLeavesTheOptionsOfTheOthers)
{
    racedata::LapSetup setup = twoGroups(2);
    setup.groups[1].voltes = 1;
    start(4, setup);
    set(&LapOptions::classifiesAll, true);
    ride("1@10:00 4@15:00 | 1@20:00 | 1@30:00");
    race_->carregaCursa(2);
    set(&LapOptions::thousandths, true);
    for (const bool ticked : {true, false})
        set(&LapOptions::withoutTimes, ticked);
    classification_->desaTancament();
    EXPECT_EQ(resultOf(4), "2 00:15:00");
    EXPECT_FALSE(LapOptions::read(*event_).withoutTimes);
}

}
