#include "common/stored_names.h"
#include "mtb/classification/classification_fixture.h"
#include "mtb/passes/corrections.h"
#include "mtb/passes/naming.h"
#include "mtb/race/rider_changes.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "racedata/laps/lap_field.h"
#include "results/run/classification_run.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "road/arrivals/arrival_book.h"
#include "road/arrivals/start_offsets.h"
#include "support/killed.h"

namespace mtb {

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
    leaveConsole();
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

TEST_F(LapClassification, ARelayWhosePassesAllStandInOneListHasOneRowForEachTeam)
{
    start(6, oneGroup(3), common::RaceType::skySpeed);
    run("UPDATE master SET dorsal=(id+2)/3, copa=substr('abcabc',id,1)");
    race_->catchUp();
    set(&LapOptions::singleEntry, true);
    ride("1@10:00 2@10:10 1@20:00 2@20:10 1@30:00");
    EXPECT_EQ(listed({Kind::notPassed}), "2");
    ride("2@30:10");
    EXPECT_EQ(listed(), "1:1 2:2");
    leaveConsole();
    road::ArrivalBook finish(event_, 0);
    EXPECT_EQ(finish.arrivals().onTheRoad().size(), 0u);
    finish.store({}, [](racedata::Arrivals& race) { race.posaArribada(1, {at("30:20")}); });
    EXPECT_EQ(finish.arrived().size(), 2u);
}

TEST_F(LapClassification, RelayTeamsThatPassAgainBeforeTheNextLapIsOpenedHaveRiddenIt)
{
    start(9, oneGroup(4), common::RaceType::skySpeed);
    run("UPDATE master SET dorsal=(id+2)/3, copa=substr('abcabcabc',id,1)");
    race_->catchUp();
    ride("1@10:00 2@10:10 3@10:20 | 1@20:00 2@20:10 3@20:20 3@30:00 2@30:10");
    EXPECT_EQ(listed(), "1:3 2:2 3:1");
}

TEST_F(LapClassification, ARelayTeamStartsWithItsFirstLegWhateverTheCategoriesOfTheOthers)
{
    racedata::LapSetup setup = oneGroup(3);
    setup.start = racedata::StartType::byCategories;
    setup.groups[0].categories[2].minutes = 1; // SUB21
    start(9, setup, common::RaceType::skySpeed);
    run("UPDATE master SET dorsal=(id+2)/3, copa=substr('abccbaabc',id,1)");
    race_->catchUp();
    ride("1@10:00 2@10:30 3@11:00 | 1@20:00 2@20:30 3@21:00 | 1@30:00 2@30:30 3@31:00");
    EXPECT_EQ(listed(), "1:2 2:1 3:3");
    leaveConsole();
    race_.reset();

    results::ClassificationRun day(*event_);
    event_->store({}, [&](platform::Transaction& transaction) { day.classify(transaction); });
    EXPECT_EQ(day.remarks(), QStringList()) << "no offset is doubtful, or still to be taken off";
    const road::ArrivalBook finish(event_, 0);
    EXPECT_EQ(dorsalsWithOffset(finish) + dorsalsWithOtherOffset(finish), QStringList());
    QStringList times;
    for (const Rider& rider : ridersOf(*event_, "WHERE clasificacio>0 ORDER BY clasificacio"))
        times << QString("%1 %2").arg(rider.dorsal).arg(rider.tempsTotal);
    EXPECT_EQ(times, QStringList({"2 00:29:30", "1 00:30:00", "3 00:31:00"}));
}

TEST_F(LapClassification, ARelayTeamRidesInTheGroupOfItsFirstLeg)
{
    start(12, twoGroups(), common::RaceType::skySpeed);
    run("UPDATE master SET dorsal=(id+2)/3, copa=substr('abc',(id-1)%3+1,1),"
        "categoria=CASE WHEN id<4 THEN 'ELITE' WHEN id=4 THEN 'SUB23' ELSE 'SUB21' END");
    race_->catchUp();
    ride("1@10:00 2@10:30 4@12:00 3@13:00 | 1@20:00 2@20:30 4@22:00 3@23:00 | 1@30:00 2@30:30");
    clock_.pass(std::chrono::minutes(31));
    EXPECT_EQ(listed({Kind::group, 1}), "1:1 2:2") << "who rode before is not awaited";
    EXPECT_EQ(listed({Kind::group, 2}), "1:4 2:3");
    leaveConsole();
    race_.reset();

    results::ClassificationRun day(*event_);
    event_->store({}, [&](platform::Transaction& transaction) { day.classify(transaction); });
    EXPECT_EQ(day.remarks(), QStringList());
    QStringList places;
    for (const Rider& rider : ridersOf(*event_, "WHERE clasificacio>0 ORDER BY dorsal"))
        places << QString("%1 %2:%3").arg(rider.categoria).arg(rider.clasificacio).arg(rider.dorsal);
    EXPECT_EQ(places, QStringList({"ELITE 1:1", "SUB21 2:2", "SUB21 2:3", "SUB21 1:4"}));

    const auto arrived = [&](int group) {
        QStringList bibs;
        for (const auto& rider : road::ArrivalBook(event_, group).arrived())
            bibs << QString::number(rider->dorsal);
        return bibs.join(u' ');
    };
    EXPECT_EQ(arrived(1) + " | " + arrived(2), "1 2 | 4 3");
    road::ArrivalBook finish(event_, 0);
    EXPECT_EQ(dorsalsWithOtherOffset(finish), QStringList());
    EXPECT_FALSE(finish.isOnTheRoad(2)) << "nor are the first legs";
    EXPECT_EQ(finish.counts().missing, 0);
    finish.store(finish.arrivals().withDorsal(2), [](racedata::Arrivals& race) { race.retiraCorredor(2, 1); });
    EXPECT_EQ(arrived(1) + " | " + arrived(2), "1 | 4 3");
}

TEST_F(LapClassification, ARelayTeamRidesInTheRaceOfItsFirstLegThoughOthersHaveCategoriesOfAnotherRace)
{
    start(12, twoGroups(2), common::RaceType::skySpeed);
    // Each race has a team with bib 2.
    run("UPDATE master SET dorsal=CASE WHEN id<4 THEN 1 WHEN id<10 THEN 2 ELSE 3 END, copa=substr('abc',(id-1)%3+1,1),"
        "nTransponder='T' || id, categoria=CASE WHEN id IN (1,3,4,5,6,11) THEN 'ELITE' ELSE 'SUB21' END");
    race_->catchUp();
    EXPECT_EQ(listed({Kind::notPassed}), "1 2");
    EXPECT_EQ(race_->field().bibOfChip("T2"), 1) << "of the second leg";
    race_->carregaCursa(2);
    EXPECT_EQ(listed({Kind::notPassed}), "2 3");
    EXPECT_EQ(race_->field().bibOfChip("T2"), 0);

    race_->carregaCursa(1);
    ride("1@10:00 2@10:10 | 1@20:00 2@20:10 | 1@30:00 2@30:10");
    leaveConsole();
    EXPECT_EQ(event_->record().classificats, 6) << "the other team with bib 2 is still to start";
    QStringList waiting;
    for (const auto& rider : road::ArrivalBook(event_, 0).onTheRoad())
        waiting << QString::number(rider->dorsal);
    EXPECT_EQ(waiting, QStringList({"2", "3"}));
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

TEST_F(LapClassification, APointsRaceIsRankedByLapsAndThenByItsRuleForTies)
{
    start(4, oneGroup(2), common::RaceType::sprintsPerTemps);
    run("UPDATE master SET puntos=CASE dorsal WHEN 1 THEN 2 WHEN 4 THEN 9 ELSE 5 END, Pllocs=(dorsal=3)");
    ride("1@10:00 2@10:01 3@10:02 | 1@20:00 2@20:01 3@20:02 4@20:03");
    platform::writeLines(event_->file(files::tieBreaks), {" 1 "});
    EXPECT_EQ(listed(), "1:2 2:3 3:1 4:4") << "the most points, but a lap behind";
    platform::writeLines(event_->file(files::tieBreaks), {" 2 "});
    EXPECT_EQ(listed(), "1:3 2:2 3:1 4:4");

    leaveConsole();
    EXPECT_EQ(std::pair(stored(3).clasificacio, stored(4).clasificacio), std::pair(1, 4));
}

TEST_F(LapClassification, LeavingDropsThousandthsAndLappedRidersIfSoAsked)
{
    start(3, oneGroup(2));
    set(&LapOptions::thousandths, true);
    set(&LapOptions::noClasVoltaPerduda, true);
    ride("1@10:00 | 1@20:00:450 2@20:10");
    EXPECT_EQ(leaveConsole().complaints, QStringList());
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
    leaveConsole();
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
    leaveConsole();
    EXPECT_FALSE(isTold());
}

}
