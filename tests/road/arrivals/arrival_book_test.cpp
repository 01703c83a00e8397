#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/entries/rider_counts.h"
#include "racedata/ranking/sprint_file.h"
#include "results/run/classification_run.h"
#include "road/arrivals/arrival_book.h"
#include "road/arrivals/start_offsets.h"
#include "road/arrivals_fixture.h"
#include "road/leaving.h"
#include "sprints/points_race.h"

namespace road {

class ArrivalBookTest : public ArrivalsFixture { };

TEST_F(ArrivalBookTest, TheRacesOfAnEventCloseTheirGapsUnlessTheyHaveOneOrder)
{
    const struct {
        const char* categories;
        const char* before;
        const char* after;
    } events[] = {
        {"EEEESS", "1 2 5 6 1 2", "1 2 3 4 1 2"}, // two of the first race are in the second one now
        {"ESESES", "1 2 3 4 5 6", "1 2 3 4 5 6"},
    };
    for (const auto& [categories, before, after] : events) {
        makeRace(6);
        race_->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
        const QStringList places = QString(before).split(u' ');
        for (int id = 1; id <= 6; ++id)
            sql(QString("UPDATE master SET retirat='',temps='01:00:00',arribada=%1,categoria='%2' WHERE id=%3")
                    .arg(places[id - 1], categories[id - 1] == 'E' ? "ELITE" : "SUB23")
                    .arg(id));
        ArrivalBook(race_, 0);
        EXPECT_EQ(stored("arribada"), after);
    }
}

TEST_F(ArrivalBookTest, OnceOffsetsAreTakenOffTheFastestOfThoseWhoWereNotLappedSetsTheTimeLimit)
{
    makeRace(4);
    sql("UPDATE master SET retirat='',arribada=dorsal,difTemps='0:00:00',temps='01:00:00'");
    sql("UPDATE master SET difTemps='0:05:00',temps='01:00:10' WHERE dorsal=2");
    sql("UPDATE master SET temps='01:01:00' WHERE dorsal=3");
    sql("UPDATE master SET voltes=1,temps='00:50:00' WHERE dorsal=4");
    ArrivalBook book(race_, 0);
    book.setPercent(10);
    restaDifTemps(book);
    EXPECT_EQ(book.winner()->text(), "00:55:10");
    EXPECT_EQ(book.limit()->text(), "01:00:41");
    EXPECT_EQ(stored("dorsal||retirat"), "1 2 3F 4");
}

TEST_F(ArrivalBookTest, WhoWinsTheClassificationSetsTheTimeLimitOfTheFinishToo)
{
    const struct {
        const char* order;
        const char* riders;
    } cases[] = {
        {"voltes,tempstotal,centesimesTotals,arribada,dorsal;", "1 2 3F"}, // the first to cross has a penalty
        {"arribada,tempstotal,centesimesTotals,dorsal;", "1 2 3"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.order);
        makeRace(3);
        race_->changeRecord([&](common::RegistreCursa& record) { record.ordreGeneral = c.order; });
        sql("UPDATE master SET retirat='',arribada=dorsal,temps='01:00:0'||dorsal");
        sql("UPDATE master SET penalTemps='00:05:00' WHERE dorsal=1");
        sql("UPDATE master SET temps='01:08:00' WHERE dorsal=3");
        ArrivalBook(race_, 0).setPercent(10);
        EXPECT_EQ(stored("dorsal||retirat"), c.riders);
        results::ferClassificacioCursa(*race_);
        EXPECT_EQ(stored("dorsal||retirat"), c.riders);
    }
}

TEST_F(ArrivalBookTest, ALappedRiderIsAsLateHereAsInTheClassificationAndLookingInChangesNothingOfIt)
{
    makeRace(4);
    race_->changeRecord([](common::RegistreCursa& record) { record.grup(1).voltes = 8; });
    sql("UPDATE master SET retirat='',arribada=dorsal,temps='02:00:0'||dorsal");
    sql("UPDATE master SET bonifManual='00:00:05',bonifTemps='00:00:05' WHERE dorsal<3");
    sql("UPDATE master SET penalTemps='00:00:30' WHERE dorsal=1");
    sql("UPDATE master SET voltes=1 WHERE dorsal=4");
    handOverFinish(ArrivalBook(race_, 0));
    EXPECT_EQ(stored("dorsal||retirat"), "1 2 3 4F");

    results::ferClassificacioCursa(*race_);
    const QString columns = "dorsal||retirat||' '||puntometro||tempsTotal";
    const QString classified = stored(columns);
    const common::RegistreCursa record = race_->record();
    EXPECT_EQ(record.grup(1).tempsGuanyador, "01:59:57");
    ArrivalBook book(race_, 0);
    EXPECT_EQ(book.winner()->text() + u' ' + book.limit()->text(), "01:59:57 02:11:57") << "from his total";
    handOverFinish(book);
    EXPECT_EQ(stored(columns), classified);
    EXPECT_EQ(race_->record(), record);

    book.store({}, [](ArrivalBook::Arrivals& arrivals) {
        arrivals.posaTemps(arrivals.withDorsal(2).front()->id, common::RaceTime(7200'000));
    });
    handOverFinish(book);
    EXPECT_EQ(stored("dorsal||retirat"), "1 2 3 4F");
    EXPECT_EQ(race_->record().grup(1).tempsGuanyador, "02:00:00");
}

TEST_F(ArrivalBookTest, TheTimeLimitIsTheOneThatWasSetLastOnWhicheverComputer)
{
    makeRace(3);
    sql("UPDATE master SET retirat='',arribada=dorsal,temps=printf('01:0%d:00',dorsal) WHERE dorsal<3");
    ArrivalBook here(race_, 0);
    here.setPercent(1);
    EXPECT_EQ(stored("dorsal||retirat"), "1 2F 3A");
    ArrivalBook(std::make_shared<common::Race>(installation(), race_->folder()), 0).setPercent(10);
    here.store({}, [](racedata::Arrivals& list) { list.posaArribada(3, {common::RaceTime::ofSeconds(3780)}); });
    EXPECT_EQ(stored("dorsal||retirat"), "1 2 3");
    EXPECT_EQ(here.percent(), 10);
}

TEST_F(ArrivalBookTest, EachRaceOfAnEventHasATimeLimitOfItsOwnUntilOneIsSetForAll)
{
    makeRace(4);
    race_->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    sql("UPDATE master SET retirat='',categoria=iif(dorsal<3,'ELITE','SUB23'),arribada=dorsal");
    sql("UPDATE master SET temps=iif(dorsal%2,'01:00:00','01:09:00')");
    const auto late = [&] { return stored("dorsal||retirat"); };
    const auto set = [&](int race, double percent) { ArrivalBook(race_, race).setPercent(percent); };
    set(1, 5);
    EXPECT_EQ(late(), "1 2F 3 4");
    set(2, 20);
    EXPECT_EQ(ArrivalBook(race_, 1).percent(), 5);
    results::ferClassificacioCursa(*race_);
    EXPECT_EQ(late(), "1 2F 3 4");
    for (const int races : {0, 2}) {
        race_->changeRecord([&](common::RegistreCursa& record) { record.numGrups = races; });
        EXPECT_EQ(ArrivalBook(race_, 0).haveRacesDifferentLimits(), races == 2);
    }
    set(0, 6);
    EXPECT_EQ(late(), "1 2F 3 4F");

    // Men alone make one race of a time trial for groups.
    race_->changeRecord([&](common::RegistreCursa& record) {
        record.numGrups = 0;
        record.modalitat = installation().word(common::RaceType::contrarrellotgeGrups);
    });
    sql("UPDATE master SET categoria='HOMES'");
    set(1, 20);
    results::ferClassificacioCursa(*race_);
    EXPECT_EQ(late(), "1 2 3 4");
    for (const auto& [percent, expected] : {std::pair(5, "1 2F 3 4F"), std::pair(0, "1 2 3 4")}) {
        set(1, percent);
        EXPECT_EQ(late(), expected) << "0 is no limit against the clock";
    }
}

TEST_F(ArrivalBookTest, WithoutTheWinnersTimeNobodyIsTooLate)
{
    makeRace(2);
    race_->changeRecord([](common::RegistreCursa& record) { record.ordreGeneral = "arribada,dorsal;"; });
    sql("UPDATE master SET retirat='',arribada=dorsal,temps='00:1'||(dorsal*2-2)||':00'");
    ArrivalBook book(race_, 0);
    EXPECT_EQ(stored("dorsal||retirat"), "1 2F");
    results::ferClassificacioCursa(*race_);
    book.store({}, [](ArrivalBook::Arrivals& arrivals) { arrivals.posaTemps(arrivals.first()->id, {}); });
    EXPECT_EQ(stored("dorsal||retirat"), "1 2");
    // His time may also have gone by another way.
    sql("UPDATE master SET retirat='F' WHERE dorsal=2");
    results::ferClassificacioCursa(*race_);
    EXPECT_EQ(stored("dorsal||retirat||clasificacio"), "11 22");
}

TEST_F(ArrivalBookTest, EqualTimesOfATimeTrialStayTogetherUntilTheyAreParted)
{
    makeRace(4);
    race_->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::contrarrellotgeIndividual);
    });
    sql("UPDATE master SET "
        "retirat='',arribada=(dorsal+1)/2*2-1,clasificacio=(dorsal+1)/2*2-1,temps='00:10:0'||arribada");
    ArrivalBook book(race_, 0);
    handOverFinish(book);
    EXPECT_EQ(stored("arribada"), "1 1 3 3");
    const auto& riders = book.arrivals();
    const auto idOf = [&](int dorsal) { return riders.withDorsal(dorsal)[0]->id; };
    book.store({}, [&](ArrivalBook::Arrivals& arrivals) { arrivals.esborraCorredor(idOf(1)); });
    EXPECT_EQ(stored("arribada"), "0 1 2 2") << "nor does a change of another rider part them";
    book.store({}, [&](ArrivalBook::Arrivals& arrivals) { arrivals.move(idOf(4), idOf(3)); });
    EXPECT_EQ(stored("arribada"), "0 1 3 2") << "who is put in front of another one stands there";
}

TEST_F(ArrivalBookTest, ARelayTeamCountsWithAllItsRidersInTimeOrNot)
{
    makeRace(9);
    race_->changeRecord(
        [&](common::RegistreCursa& record) { record.modalitat = installation().word(common::RaceType::skySpeed); });
    sql("UPDATE master SET dorsal=(id+2)/3,copa=substr('abcabcabc',id,1)");
    ArrivalBook book(race_, 0);
    book.setPercent(10);
    book.store({}, [](racedata::Arrivals& list) {
        list.posaArribada(1, {common::RaceTime::ofSeconds(3600)});
        list.posaArribada(2, {common::RaceTime::ofSeconds(4000)});
    });
    EXPECT_EQ(std::tuple(book.counts().arrived, book.counts().late, book.counts().missing), std::tuple(6, 3, 3));
    const auto countedBy = [&](const std::function<void()>& command) {
        command();
        const common::RegistreCursa record = race_->record();
        return std::tuple(record.inscrits, record.classificats, record.foraControl, record.retirats);
    };
    const std::tuple all(9, 3, 3, 3);
    EXPECT_EQ(countedBy([&] { handOverFinish(book); }), all);
    EXPECT_EQ(countedBy([&] { racedata::countRiders(*race_); }), all);
}

TEST_F(ArrivalBookTest, WhoeverComesBackIntoAPointsRaceHasWhatItsSprintsAndLapsGiveHim)
{
    makeRace(6);
    race_->changeRecord([this](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::sprintsPerPunts);
    });
    platform::writeLines(installation().folders().punts + "\\Sprints per punts.pts", {"4", "5", "3", "2", "1"});
    sprints::PointsRace sprints(race_, racedata::EventRace{});
    sprints.setNumEsprints(1);
    sprints.storeSprint(1, {2, 5, 0, 0});
    ArrivalBook book(race_, 0);
    const auto withdrawAtFinish
        = [&](int dorsal) { book.store({}, [&](racedata::Arrivals& list) { list.retiraCorredor(dorsal, 0); }); };
    const auto takeBack = [&](int dorsal) {
        book.refresh();
        book.store({}, [&](racedata::Arrivals& list) { list.esborraCorredor(list.withDorsal(dorsal).front()->id); });
    };
    const QString columns = "puntos||':'||Pllocs||':'||voltes";

    withdrawAtFinish(2);
    sprints.gainLap({5, 6});
    EXPECT_EQ(stored(columns), "0:0:1 0:0:0 0:0:1 0:0:1 3:0:0 0:0:0");
    const QString all = "0:0:1 5:1:1 0:0:1 0:0:1 3:0:0 0:0:0";
    takeBack(2);
    EXPECT_EQ(stored(columns), all) << "the lap was lost while he was out";
    EXPECT_EQ(book.arrivals().withDorsal(2).front()->puntos, 5) << "also in the list on screen";
    sprints.readAgain();
    sprints.withdraw(2);
    takeBack(2);
    EXPECT_EQ(stored(columns), all);

    withdrawAtFinish(5);
    withdrawAtFinish(6);
    EXPECT_EQ(stored("voltes").left(7), "0 0 0 0") << "nobody is ahead of them any more";
    takeBack(5);
    EXPECT_EQ(stored(columns), all);
}

TEST_F(ArrivalBookTest, SecondsOfSprintsOutlastAnArrivalThatWasAMistake)
{
    makeRace(3);
    race_->changeRecord([this](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::sprintsPerTemps);
    });
    sql("UPDATE master SET puntos=5,Pllocs=1 WHERE dorsal=2");
    ArrivalBook book(race_, 0);
    book.store({}, [](racedata::Arrivals& list) { list.posaArribada(2, {}); });
    book.store({}, [](racedata::Arrivals& list) { list.esborraCorredor(list.last()->id); });
    EXPECT_EQ(stored("puntos||':'||Pllocs"), "0:0 5:1 0:0");
}

TEST_F(ArrivalBookTest, SprintsOfEachRaceAndOfTheWholeEventDoNotReplaceEachOther)
{
    makeRace(6);
    race_->changeRecord(
        [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23','SUB21')"); });
    const struct {
        int sprintsOf;
        racedata::Sprint sprint;
        std::vector<int> refused; ///< races, 0 the whole event
    } cases[] = {{1, {1, 4}, {}}, {2, {2, 3}, {0}}, {1, {2, 1}, {2}}};
    for (const auto& c : cases) {
        for (const int number : {1, 2})
            platform::removeFile(race_->file(racedata::sprintFileOf(number)));
        racedata::gravaEsprints(race_->file(racedata::sprintFileOf(c.sprintsOf)), {{c.sprint}, 1});
        std::vector<int> refused;
        for (const int number : {0, 1, 2})
            try {
                EXPECT_EQ(ArrivalBook(race_, number).raceOfSprints().number, number);
            } catch (const platform::Failure& failure) {
                refused.push_back(number);
                EXPECT_EQ(failure.message().contains(": 2."), number == 2) << "bib 2 alone is of race 2";
            }
        EXPECT_EQ(refused, c.refused);
    }
}

/// Whoever manages the categories may name them as he likes.
TEST_F(ArrivalBookTest, ACategoryMayHaveAnApostrophe)
{
    makeRace(4);
    sql("UPDATE master SET categoria='D''OR' WHERE dorsal>2");
    const racedata::EventRace field{1, common::CategorySet({"D'OR"}), {}};
    EXPECT_EQ(racedata::Arrivals::read(race_->database(), field, race_->kind(), {}).riders().size(), 2u);
}

}
