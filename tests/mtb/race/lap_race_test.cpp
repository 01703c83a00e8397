#include "common/stored_names.h"
#include "mtb/lap_fixture.h"
#include "mtb/race/rider_changes.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "racedata/event_race.h"
#include "support/killed.h"
#include "support/series/season.h"

#include <latch>
#include <thread>

namespace mtb {

using namespace std::chrono_literals;

class LapRaces : public TimedLapEvent { };

TEST_F(LapRaces, EachRaceOfAnEventHasItsRidersLapsAndClock)
{
    start(6, twoGroups(2));
    ride("1@10:00 | 1@20:00 | 1@30:00");
    clock_.pass(40min);
    race_->carregaCursa(4);
    EXPECT_EQ(std::tuple(race_->timed().number(), race_->timed().laps, race_->voltaActual()), std::tuple(2, 2, 1));
    EXPECT_FALSE(race_->clock().isRunning());
    race_->startClock({}, at("01:00"));
    ride("3@12:00 1@12:05 | 3@24:00");
    EXPECT_EQ(passesOnDisk(1, 2), QStringList({"3 12:00", "1 12:05 NO INSCRITO"}));

    open();
    EXPECT_EQ(race_->clock().reading(), at("01:00"));
    leaveConsole();
    EXPECT_EQ(stored(1).tempsTotal, "00:30:00") << "by the lap in work of its own race";
    EXPECT_EQ(stored(3).tempsTotal, "00:24:00");
    race_->carregaCursa(1);
    EXPECT_EQ(race_->clock().reading(), at("40:00"));
}

TEST_F(LapRaces, ChildrensLapsOfAMinuteCountWithoutASetting)
{
    event_ = race(3, "Copa Kids");
    event_->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::kidsCup);
        record.particioProves = record.numGrups = 1;
        record.grup(1) = {.categories = "'ELITE','SUB23','SUB21',)", .km = 3, .voltes = 3};
    });
    open();
    set(&LapOptions::canviVoltaAutomatic, true);
    race_->startClock();
    ride("1@01:00 2@01:03 3@01:10 1@02:00 2@02:06 3@02:20 1@03:00 2@03:09 3@03:30");
    EXPECT_EQ(std::pair(race_->voltaActual(), listed()), std::pair(3, QString("1:1 2:2 3:3")));
}

TEST_F(LapRaces, AKidsEventIsTimedRaceByRaceAsItsRecordHoldsThem)
{
    event_ = race(6, "Copa Kids");
    event_->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::kidsCup);
        record.particioProves = record.numGrups = 3;
        record.grup(1) = {.categories = "'ELITE',)", .km = 3, .voltes = 2};
        record.grup(2) = {.categories = "'SUB23','CADET',)", .km = 9, .voltes = 3};
        record.grup(3) = {.categories = "'SUB21',)", .km = 1, .voltes = 1};
        record.grup(1).titol = installation().word(common::RaceType::sprintsPerPunts);
        racedata::posaTipusCursa(record, installation(), 1);
    });
    open();
    race_->carregaCursa(2);
    race_->startClock();
    ride("2@10:00 1@10:05 5@10:10 | 5@20:00 2@20:10 | 5@30:00 2@30:10");
    EXPECT_EQ(std::pair(race_->timed().laps, listed()), std::pair(3, QString("1:5 2:2")));
    EXPECT_EQ(race_->timed().kind.type, common::RaceType::linea) << "only the first race goes by points";
    EXPECT_EQ(stored(1).tempsTotal, "") << "who rides in another race does not count here";

    racedata::LapSetup shorter = race_->timed().setup;
    shorter.groups[1].voltes = 2;
    race_->gravasortida(shorter, race_->timed().setup);
    EXPECT_EQ(std::pair(event_->record().grup(1).voltes, event_->record().grup(2).voltes), std::pair(2.0, 2.0));
    EXPECT_EQ(event_->record().particioProves, 3);

    event_->changeRecord([](common::RegistreCursa& record) { record.particioProves = 8; });
    open();
    EXPECT_EQ(race_->timed().setup.groups.size(), 1u) << "everybody can be timed, if in one race";
}

TEST_F(LapRaces, WhereNoSetUpHoldsStartsRidersKeepThoseThatTheyWereGiven)
{
    const struct {
        common::RaceCategory category;
        const char* start;
        const char* time;
    } cases[] = {{common::RaceCategory::triatlo, "0:01:30", "00:08:30"},
        {common::RaceCategory::elitesSub23, "0:01:30", "00:08:30"},
        {common::RaceCategory::mountainBike, "0:00:00", "00:10:00"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.start);
        event_ = race(2, installation().word(c.category));
        event_->changeRecord([&](common::RegistreCursa& record) {
            record.categoriaCursa = installation().word(c.category);
            record.grup(1) = {.km = 5, .voltes = 1};
        });
        run("UPDATE master SET difTemps='0:01:30' WHERE dorsal=2");
        open();
        ride("1@09:00 2@10:00");
        listed();
        EXPECT_EQ(stored(2).difTemps, c.start);
        EXPECT_EQ(stored(2).tempsTotal, c.time);
    }
}

TEST_F(LapRaces, AStartThatLiesAheadStillDoesAfterALookAtAnotherRace)
{
    start(6, twoGroups(2));
    race_->carregaCursa(2);
    race_->startClock(race_->clock().timeOfDay() + at("05:00"));
    race_->carregaCursa(1);
    race_->carregaCursa(2);
    clock_.pass(12min);
    EXPECT_EQ(race_->clock().reading(), at("07:00"));
}

TEST_F(LapRaces, TheClockIsThatOfWhicheverProgramStartsOrStopsIt)
{
    prepare(3, oneGroup(2));
    open();
    common::Race same(installation(), event_->folder());
    LapRace other(same, 0, clock_);
    race_->startClock({}, at("01:00"));
    clock_.pass(12min);
    other.readPassesAgain();
    EXPECT_EQ(other.clock().reading(), at("13:00"));
    EXPECT_EQ(other.clock().started(), race_->clock().started());
    race_->desactivarRavod();
    other.readPassesAgain();
    EXPECT_FALSE(other.clock().isRunning());
}

TEST_F(LapRaces, WhatWasRiddenStaysInSightWhileTheDriveIsOutOfReach)
{
    start(2, oneGroup(3));
    ride("1@10:00 2@10:05 | 1@20:00");
    const QString folder = event_->folder(), away = folder + " away";
    platform::move(folder, away);
    race_->readPassesAgain();
    EXPECT_THROW(ride("2@20:05"), platform::Failure);
    EXPECT_EQ(std::pair(race_->voltaActual(), race_->book().lap(1).size()), std::pair(2, size_t(2)));
    EXPECT_EQ(race_->book().lap(2).size(), 1u);
    platform::move(away, folder);
}

TEST_F(LapRaces, ACategoryThatRidesInBothRacesKeepsTheResultsOfEach)
{
    racedata::LapSetup setup = twoGroups(2);
    setup.groups[1].categories = {{"ELITE"}, {"SUB21"}};
    prepare(4, setup);
    storeSetup(*event_, setup, true);
    run("UPDATE master SET numCursa=CASE dorsal WHEN 4 THEN 2 ELSE 1 END");
    open();
    ride("1@10:00 2@10:30");
    EXPECT_EQ(listed(), "1:1 2:2");
    race_->carregaCursa(2);
    ride("4@11:00");
    EXPECT_EQ(listed(), "1:4");
    EXPECT_EQ(stored(1).tempsTotal, "00:10:00");

    changeRaceOfRider(*race_, {1, 1});
    EXPECT_EQ(std::pair(stored(4).numCursa, stored(4).nVoltes), std::pair(1, 3));
    changeRaceOfRider(*race_, {1, 1});
    EXPECT_EQ(listed(), "1:4") << "the same again undoes it";

    race_->carregaCursa(1);
    changeCategory(*race_, *riderOfPass(*race_, {1, 2}), "SUB21");
    EXPECT_EQ(stored(2).numCursa, 2) << "the one race in which his new category rides";
    changeCategory(*race_, *riderOfPass(*race_, {1, 2}), "SUB23");
    EXPECT_EQ(listed(), "1:1 2:2");
}

TEST_F(LapRaces, TheRaceWhoseClockWasStartedLastIsOpenedAgainAfterThePowerCut)
{
    start(3, twoGroups(3));
    const auto opened = [this] {
        event_ = std::make_shared<common::Race>(installation(), event_->folder());
        open();
        return race_->timed().number();
    };
    EXPECT_EQ(opened(), 1);
    for (const int number : {3, 2}) {
        race_->carregaCursa(number);
        clock_.pass(std::chrono::hours(8)); // over midnight
        race_->startClock();
        EXPECT_EQ(opened(), number);
    }
    race_->desactivarRavod();
    EXPECT_EQ(opened(), 3);
}

TEST_F(LapRaces, WhoIsMovedGoesRoundTheRacesOfHisCategory)
{
    racedata::LapSetup setup = twoGroups(3);
    setup.groups[1] = {3, 15, 0, {{"ELITE"}, {"SUB23"}}, 2};
    setup.groups.push_back({2, 10, 0, {{"ELITE"}, {"SUB21"}}, 3});
    prepare(3, setup);
    storeSetup(*event_, setup, true);
    run("UPDATE master SET numCursa=CASE dorsal WHEN 3 THEN 3 ELSE 2 END");
    open();
    race_->carregaCursa(2);
    ride("1@10:00 2@10:10");
    QList<int> races;
    for (const int pass : {1, 1, 1, 2, 2})
        races << changeRaceOfRider(*race_, {1, pass}).number;
    EXPECT_EQ(races, QList<int>({3, 1, 2, 1, 2}));
    race_->carregaCursa(3);
    ride("3@11:00");
    EXPECT_THROW(changeRaceOfRider(*race_, {1, 1}), platform::Failure);
    EXPECT_EQ(stored(3).numCursa, 3);
}

TEST_F(LapRaces, KilledAtAnyMomentAMovedRiderAndHisPassAreInOneRace)
{
    racedata::LapSetup setup = twoGroups(2);
    setup.groups[1].categories = {{"ELITE"}};
    prepare(1, setup);
    storeSetup(*event_, setup, true);
    run("UPDATE master SET numCursa=1");
    open();
    ride("1@10:00");
    for (int kill = 0; kill < 5; ++kill) {
        test::killedDuring([this] { changeRaceOfRider(*race_, {1, 1}); }, 20 * kill, [this] { openAnew(); });
        openAnew();
        EXPECT_EQ(race_->book().lap(1).front().NumCursa, stored(1).numCursa);
    }
}

TEST_F(LapRaces, ACategoryThatIsPutRightInALaterStageIsSoInAllOfThem)
{
    test::Season tour(installation(), test::Season::Kind::stages);
    for (int stage = 1; stage <= 2; ++stage)
        tour.addRace({test::unplaced(1, racedata::Status::notArrived)}, {}, [&](common::RegistreCursa& record) {
            record.tipusEscenari = "Circuito";
            record.categoriaCursa = installation().word(common::RaceCategory::mountainBike);
        });
    event_ = tour.race(2);
    storeSetup(*event_, oneGroup(3), false);
    open();
    race_->startClock();
    ride("1@10:00");
    EXPECT_EQ(changeCategory(*race_, *riderOfPass(*race_, {1, 1}), "SUB23"), QStringList());
    EXPECT_EQ(ridersOf(*tour.race(1)).front().categoria, "SUB23");
}

TEST_F(LapRaces, AChangeOfCategoryIntoAnotherRaceCanBeUndone)
{
    start(3, twoGroups(2));
    ride("1@10:00 2@10:10");
    changeCategory(*race_, *riderOfPass(*race_, {1, 1}), "SUB21");
    EXPECT_EQ(listed(), "1:2");
    changeCategory(*race_, *riderOfPass(*race_, {1, 1}), "ELITE");
    EXPECT_EQ(listed(), "1:1 2:2");

    event_->store(
        common::Change::riders, [](platform::Transaction& t) { t.run("UPDATE master SET dorsal=1 WHERE id=3"); });
    EXPECT_THROW(changeCategory(*race_, *riderOfPass(*race_, {1, 1}), "SUB21"), platform::Failure)
        << "somebody wears his bib there";
    EXPECT_EQ(stored(1).categoria, "ELITE");
}

TEST_F(LapRaces, WithoutASetUpAllRideTheLapsOfTheRaceUntilTheyAreChanged)
{
    prepare(3, oneGroup(4));
    platform::removeFile(racedata::ownLapSetup(*event_));
    open();
    EXPECT_EQ(stored(3).nVoltes, 4);

    racedata::LapSetup shorter = race_->timed().setup;
    shorter.groups[0].voltes = 2;
    race_->gravasortida(shorter, race_->timed().setup);
    ride("3@10:00 | 3@20:00");
    EXPECT_EQ(listed(), "1:3");
    EXPECT_EQ(stored(3).retirat, racedata::Status::arrived);
    EXPECT_FALSE(race_->hasNextLap());
}

TEST_F(LapRaces, ADuathlonKeepsTheLengthOfItsLegsWhenItsLapsAreChanged)
{
    prepare(3, oneGroup(2));
    platform::removeFile(racedata::ownLapSetup(*event_));
    event_->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::duatlo);
        record.grup(2).km = 5;
        record.grup(3).km = 20;
    });
    open();
    racedata::LapSetup setup = race_->timed().setup;
    setup.groups[0].voltes = 3;
    race_->gravasortida(setup, race_->timed().setup);
    EXPECT_EQ(race_->timed().laps, 3);
    EXPECT_EQ(std::pair(event_->record().grup(2).km, event_->record().grup(3).km), std::pair(5.0, 20.0));
}

TEST_F(LapRaces, OptionsComeBack)
{
    start(3, oneGroup(3));
    LapOptions options = race_->options();
    options.packs = options.noClasVoltaPerduda = options.classifiesAll = true;
    options.categoryPlaces = false;
    options.tempsMinimVolta = *parseShortestLap("00:07");
    race_->setOptions(options);
    EXPECT_EQ(platform::readLines(event_->file("sortidabtt.txt"))->join(u'|'),
        " 0 | 0 | 1 | 1 | 1 | 0 | 0 | 1 |True|False| 0 | 0 | 0 | 0 ");

    open();
    EXPECT_EQ(race_->options(), options);
    for (const char* typed : {"7", "00:60", "0060", "00:07:00", "ab:cd"})
        EXPECT_FALSE(parseShortestLap(typed)) << typed;
    EXPECT_EQ(parseShortestLap("0107"), parseShortestLap("01:07"));
    EXPECT_EQ(parseShortestLap("0000"), common::RaceTime());
}

TEST_F(LapRaces, WhatASingleListSwitchesOffIsThereAgainWithTheLaps)
{
    start(3, oneGroup(3));
    LapOptions options = race_->options();
    options.noClasVoltaPerduda = options.withoutTimes = options.showsFinishing = options.classifiesAll = true;
    options.warnsOfLapChange = false;
    const auto chooseSingleEntry = [&](bool single) { set(&LapOptions::singleEntry, single); };
    const auto chooseOneLap = [&](bool one) { race_->gravasortida(oneGroup(one ? 1 : 3), race_->timed().setup); };
    for (const std::function<void(bool)>& choose : {std::function<void(bool)>(chooseSingleEntry), {chooseOneLap}}) {
        race_->setOptions(options);
        choose(true);
        EXPECT_FALSE(race_->options().noClasVoltaPerduda);
        set(&LapOptions::packs, true);
        choose(false);
        set(&LapOptions::packs, false);
        EXPECT_EQ(race_->options(), options);
        EXPECT_TRUE(LapOptions::read(*event_).noClasVoltaPerduda);
    }
}

TEST_F(LapRaces, TwoConsolesRankByTheSameAndKeepEachOthersOptions)
{
    start(3, oneGroup(3));
    ride("1@10:00 2@10:10 | 1@20:00");
    common::Race same(installation(), event_->folder());
    LapRace other(same, 0, clock_);
    Classification otherList(other);

    set(&LapOptions::noClasVoltaPerduda, true);
    set(&LapOptions::tempsMinimVolta, *parseShortestLap("00:07"));
    set(&LapOptions::withoutTimes, true);
    LapOptions others = other.options();
    others.packs = true;
    other.setOptions(others);
    otherList.faClasificacio();
    EXPECT_EQ(otherList.standings().riders.size(), 1u) << "2 has lost a lap";
    EXPECT_FALSE(other.options().withoutTimes) << "who takes times there goes on taking them";

    desaTancament(other, otherList);
    EXPECT_EQ(listed(), "1:1");
    const LapOptions stored = LapOptions::read(*event_);
    EXPECT_TRUE(stored.noClasVoltaPerduda && stored.withoutTimes && stored.packs);
    EXPECT_EQ(stored.tempsMinimVolta, parseShortestLap("00:07"));
}

TEST_F(LapRaces, ASingleEntryThatAnotherConsoleChoosesOrTakesBackCostsNoOption)
{
    for (const int laps : {3, 1}) {
        SCOPED_TRACE(laps);
        start(3, oneGroup(laps));
        common::Race same(installation(), event_->folder());
        LapRace other(same, 0, clock_);
        const auto choose = [](LapRace& here, LapRace& there, bool single) {
            LapOptions options = here.options();
            options.singleEntry = single;
            here.setOptions(options);
            there.catchUp();
        };
        set(laps == 1 ? &LapOptions::withoutTimes : &LapOptions::noClasVoltaPerduda, true);
        other.catchUp();
        const LapOptions ours = race_->options(), others = other.options();
        choose(other, *race_, true);
        EXPECT_EQ(race_->options().withoutTimes, ours.withoutTimes);
        EXPECT_FALSE(race_->options().noClasVoltaPerduda);
        choose(*race_, other, false);
        EXPECT_EQ(race_->options(), ours);
        EXPECT_EQ(other.options(), others);
    }
}

TEST_F(LapRaces, APassThatIsTakenWhileAnotherComputerWritesItsLapIsNotLost)
{
    start(3, oneGroup(2));
    ride("1@10:00");
    std::latch isWriting(1);
    std::thread secondComputer([&] {
        common::Race same(installation(), event_->folder());
        LapRace other(same, 0, clock_);
        other.changePasses([&](LapBook&) {
            const auto file = other.timed().files.lap(1);
            const LapPasses passes = file.read();
            isWriting.count_down();
            std::this_thread::sleep_for(300ms); // a slow disk
            file.rewrite(passes);
        });
    });
    isWriting.wait();
    ride("2@10:05");
    secondComputer.join();
    EXPECT_EQ(passesOnDisk(1), QStringList({"1 10:00", "2 10:05"}));
}

TEST_F(LapRaces, TwoConsolesShortenTheirRacesAndLeaveEachOthersLaps)
{
    start(6, twoGroups(2));
    common::Race same(installation(), event_->folder());
    LapRace second(same, 0, clock_);
    second.carregaCursa(2);
    const racedata::LapSetup shown = race_->timed().setup;
    const auto withLaps = [&](size_t group, double laps) {
        racedata::LapSetup typed = shown;
        typed.groups[group].voltes = laps;
        return typed;
    };
    race_->gravasortida(withLaps(0, 2), shown);
    second.gravasortida(withLaps(1, 1), shown);
    EXPECT_THROW(second.gravasortida(withLaps(0, 5), shown), platform::Failure) << "typed over the other's";
    race_->catchUp();
    EXPECT_EQ(std::pair(race_->timed().laps, second.timed().laps), std::pair(2, 1));
    EXPECT_EQ(std::pair(stored(1).nVoltes, stored(3).nVoltes), std::pair(2, 1));
}

TEST_F(LapRaces, ConsolesOfASchoolsEventRankEachByTheTypeOfItsRaceAndLeaveTheRecordAlone)
{
    event_ = race(6, "Escoles");
    event_->changeRecord([&](common::RegistreCursa& record) {
        record.categoriaCursa = installation().word(common::RaceCategory::escoles);
        record.particioProves = record.numGrups = 2;
        record.grup(1) = {.categories = "'ELITE',)", .km = 3, .voltes = 1};
        record.grup(2) = {.categories = "'SUB23',)", .km = 3, .voltes = 1};
        record.grup(1).titol = installation().word(common::RaceType::linea);
        record.grup(2).titol = installation().word(common::RaceType::sprintsPerPunts);
    });
    open();
    race_->startClock();
    ride("1@10:00 4@10:10");
    common::Race same(installation(), event_->folder());
    LapRace second(same, 0, clock_);
    second.carregaCursa(2);
    run("UPDATE master SET puntos=5 WHERE dorsal=4");

    const auto record = [this] { return platform::readBytes(event_->file(files::raceRecord)).value(); };
    const QByteArray before = record();
    for (LapRace* each : {&*race_, &second}) {
        each->race().lookForForeignChanges();
        each->catchUp();
        EXPECT_EQ(record(), before);
    }
    EXPECT_EQ(race_->timed().kind.type, common::RaceType::linea);
    EXPECT_EQ(second.timed().kind.type, common::RaceType::sprintsPerPunts);
    EXPECT_EQ(listed(), "1:1 2:4");
}

TEST_F(LapRaces, EachRaceOfAnEventHasASingleEntryOrNot)
{
    start(6, twoGroups(2));
    common::Race same(installation(), event_->folder());
    LapRace second(same, 0, clock_);
    second.carregaCursa(2);
    second.startClock();
    PassRegistration passes(second);
    Classification secondList(second);

    ride("1@10:00 4@10:10 1@20:00 4@20:10 1@30:00 4@30:10");
    set(&LapOptions::singleEntry, true);
    secondList.faClasificacio();
    EXPECT_TRUE(second.hasNextLap()) << "its laps change as before";
    const auto ridesOn = [&](int dorsal, const char* time) { passes.enter({dorsal, at(time)}, yes); };
    ridesOn(3, "11:00");
    ridesOn(3, "21:00");
    ridesOn(6, "21:30");

    const auto results = [&] {
        QStringList words;
        for (const Rider& rider : ridersOf(*event_, "WHERE retirat='' ORDER BY dorsal"))
            words << QString("%1 %2 %3").arg(rider.dorsal).arg(rider.voltes).arg(rider.temps);
        return words.join(", ");
    };
    const QString all = "1 0 00:30:00, 3 0 00:21:00, 4 0 00:30:10, 6 1 00:21:30";
    leaveConsole();
    EXPECT_EQ(results(), all);
    desaTancament(second, secondList);
    EXPECT_EQ(results(), all);
    race_->carregaCursa(2);
    EXPECT_FALSE(race_->options().singleEntry);
    race_->carregaCursa(1);
    EXPECT_TRUE(race_->options().singleEntry);

    second.carregaCursa(1); // now both consoles time the same race
    set(&LapOptions::singleEntry, false);
    LapOptions others = second.options();
    others.packs = true;
    second.setOptions(others);
    race_->catchUp();
    EXPECT_FALSE(race_->options().singleEntry) << "the other console has changed nothing but its packs";
    second.catchUp();
    EXPECT_FALSE(second.options().singleEntry);
}

}
