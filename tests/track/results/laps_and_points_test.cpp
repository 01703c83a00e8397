#include "platform/failure.h"
#include "platform/files/files.h"
#include "road/texts.h"
#include "track/results/results_fixture.h"
#include "track/texts.h"

#include <functional>
#include <map>

namespace track {

class LapsAndPoints : public ResultsFixture { };

TEST_F(LapsAndPoints, EveryEnterIsStoredWithPlacesAndPoints)
{
    open({"Puntuacion_1"});
    type("3,0,7,1,0,12,2,1,5");
    EXPECT_EQ(finishers("dorsal,voltes,puntos,clasificacio,puntsTotals"), "3 0 7 2 6, 1 0 12 1 10, 2 1 -15 3 3");
    correct(3, ResultPart::points, "13");
    EXPECT_EQ(finishers("dorsal,clasificacio"), "3 1, 1 2, 2 3");
}

TEST_F(LapsAndPoints, LapsThatAreTypedWithoutSprintsCountByTheRuleOfTheEvent)
{
    using Laps = racedata::PointsRules::Laps;
    const auto ranked = [&] { return stored("dorsal,voltes,puntos", "Puntuacion_1 ORDER BY clasificacio"); };
    open({"Puntuacion_1"});
    type("1,1,23,2,0,5,3,0,,4,1,,5,-1,"); // who has gained one is entered as it happened
    EXPECT_EQ(ranked(), "5 -1 20, 2 0 5, 1 1 3, 3 0 0, 4 1 -20");
    EXPECT_EQ(lapsBehindLeader(), "5:0 2:0 1:1 3:0 4:1");
    book_->decideBy({Laps::comeFirst});
    EXPECT_EQ(ranked(), "5 -1 0, 2 0 5, 3 0 0, 1 1 23, 4 1 0");
    EXPECT_EQ(lapsBehindLeader(), "5:0 2:1 3:1 1:2 4:2");
    book_->decideBy({Laps::areWorthPoints});

    entry_->correct(1, ResultPart::points);
    EXPECT_EQ(entry_->proposal(), "23") << "the points that were won, as they were typed";
    type("24");
    entry_->correct(1, ResultPart::laps);
    EXPECT_EQ(entry_->hint(), text::minusForGainedLap) << "that may be what he has";
    type("0");
    EXPECT_EQ(ranked(), "1 0 24, 5 -1 20, 2 0 5, 3 0 0, 4 1 -20");
    EXPECT_EQ(entry_->refusals(), QStringList());
    correct(4, ResultPart::points, "-15");
    EXPECT_EQ(entry_->refusals().size(), 1) << "his lap has been taken off by hand";
}

TEST_F(LapsAndPoints, WhoHasGainedALapInAScratchIsAheadOfAllOthers)
{
    open({"Scratch_1"});
    strike("3 001000 - 1 - - 2 - 1 4 001005 -1");
    EXPECT_EQ(finishers("dorsal,clasificacio"), "3 2, 1 3, 2 4, 4 1");
    EXPECT_EQ(lapsBehindLeader(), "4:0 3:1 1:1 2:2");
}

TEST_F(LapsAndPoints, WithoutSprintsLapsAndPointsGoWithTheResultOfAMisreadBib)
{
    open({"Puntuacion_1"});
    strike("5 -1 23 1 0 5 2 - -");
    entry_->remove(5);
    EXPECT_EQ(lapsBehindLeader(), "1:0 2:0");
    strike("5 - -");
    EXPECT_EQ(finishers("dorsal,voltes,puntos"), "1 0 5, 2 0 0, 5 0 0");
}

TEST_F(LapsAndPoints, WithoutSprintsALapThatMostHaveLostIsNamedWhenItGoesWithAResult)
{
    open({"Puntuacion_1"});
    strike("5 0 12 1 1 9 2 1 8 3 1 5");
    entry_->remove(2);
    entry_->enterAtOnce(2);
    EXPECT_EQ(
        entry_->refusals(), QStringList(text::aboutBib.with(2, text::lapsWentWithResult.with(1, text::canviarVoltes))));
}

TEST_F(LapsAndPoints, LapsOfWhoeverLosesHisResultAreNamedUntilTheyArePutRight)
{
    open({"Puntuacion_1"});
    const auto named = [](int dorsal, const platform::Text& fate) {
        return QStringList(text::aboutBib.with(dorsal, fate.with(-1, text::canviarVoltes)));
    };
    sprints::PointsRace race = sprints();
    strike("1 - - 2 -1 - 3 - - 4 - -"); // 2 was 5
    race.setNumEsprints(1);
    race.changeLaps(1, &racedata::Rider::voltesG, 1);
    entry_->remove(1);
    entry_->enterAtOnce(1);
    EXPECT_EQ(entry_->refusals(), named(1, text::lapsWentWithResult));
    correct(1, ResultPart::laps, "-1");
    EXPECT_EQ(entry_->refusals(), QStringList());

    race.readAgain();
    race.storeSprint(1, {1, 5, 3, 4});
    entry_->remove(2);
    entry_->begin();
    type("5,2");
    EXPECT_EQ(entry_->refusals(), named(2, text::lapsStayWithBib));
    correct(2, ResultPart::laps, "0");
    EXPECT_EQ(entry_->refusals(), QStringList());

    run("UPDATE Puntuacion_1 SET voltes=1,voltesP=1 WHERE dorsal>1");
    book_->read();
    entry_->remove(3);
    EXPECT_EQ(entry_->refusals(), QStringList()) << "a lap that others have gained is nobody's slip";
}

TEST_F(LapsAndPoints, PointsThatWereTypedGoWithTheFinishAlsoWhenTheOnlyLapThatHadScoredIsTakenBack)
{
    open({"Puntuacion_1"});
    run("UPDATE Puntuacion_1 SET voltes=1,voltesP=1,puntos=-20 WHERE dorsal=2");
    type("1,0,4,2,0,");
    correct(1, ResultPart::points, "10");
    entry_->remove(1);
    type("1,0");
    EXPECT_EQ(entry_->proposal(), "0");
}

TEST_F(LapsAndPoints, ALapOfAPointsRaceCountsOnceWhateverIsTypedFirst)
{
    using racedata::Rider;
    using Laps = racedata::PointsRules::Laps;
    open({"Puntuacion_1"});
    platform::writeLines(installation().folders().punts + "\\Sprints per punts.pts", {"3", "5", "3", "2"});
    const auto enterSprint = [&] {
        sprints::PointsRace race = sprints();
        race.setNumEsprints(1);
        race.storeSprint(1, {3, 1, 2, 0});
    };
    const std::map<QString, std::function<void()>> steps = {
        {"arrivals", [&] { entry_->enterAtOnce(3), entry_->enterAtOnce(1), entry_->enterAtOnce(2); }},
        {"laps", [&] { correct(1, ResultPart::laps, "1"), correct(2, ResultPart::laps, "-1"); }},
        {"wrong-laps", [&] { correct(1, ResultPart::laps, "-1"), correct(2, ResultPart::laps, "2"); }},
        {"points", [&] { correct(1, ResultPart::points, "9"), correct(3, ResultPart::points, "4"); }},
        {"sprint", [&] { enterSprint(); }},
        {"laps-at-sprints",
            [&] { sprints().changeLaps(1, &Rider::voltesP, 1), sprints().changeLaps(2, &Rider::voltesG, 1); }},
        {"look", [&] { sprints().classify(); }},
    };
    for (const Laps rule : {Laps::areWorthPoints, Laps::comeFirst})
        for (const char* order : {"arrivals laps sprint", "arrivals sprint laps", "sprint arrivals laps",
                 "sprint laps arrivals", "laps sprint arrivals", "laps arrivals look sprint",
                 "laps points arrivals sprint", "arrivals points look laps sprint", "arrivals wrong-laps sprint laps",
                 "wrong-laps look laps sprint arrivals", "arrivals laps-at-sprints sprint",
                 "points laps-at-sprints laps arrivals sprint", "sprint laps-at-sprints laps arrivals",
                 "arrivals laps look laps sprint look laps"}) {
            SCOPED_TRACE(order);
            book_->clearEvent();
            book_->decideBy({rule});
            for (const QString& step : QString(order).split(u' ')) {
                steps.at(step)();
                book_->classify();
            }
            EXPECT_EQ(stored("dorsal,voltes,puntos", "Puntuacion_1 WHERE retirat='' ORDER BY clasificacio"),
                rule == Laps::comeFirst ? "2 -1 2, 3 0 5, 1 1 3" : "2 -1 22, 3 0 5, 1 1 -17");
        }
}

TEST_F(LapsAndPoints, AnotherRuleHoldsForAllEventsOfItsKindOrForNone)
{
    using Laps = racedata::PointsRules::Laps;
    open({"Puntuacion_1", "Puntuacion_2", "Puntuacion_3"});
    enter("Puntuacion_2", {1, 2});
    enter("Puntuacion_3", {1, 2});
    book_->decideBy({Laps::comeFirst});
    type("1,1,5,2,0,3"); // without sprints
    for (const char* event : {"Puntuacion_2", "Puntuacion_3"})
        sprints(event).loseLap({1});
    const auto points = [&] {
        return QStringList{stored("puntos", "Puntuacion_1 WHERE dorsal=1"),
            stored("puntos", "Puntuacion_2 WHERE dorsal=1"), stored("puntos", "Puntuacion_3 WHERE dorsal=1")}
            .join(u' ');
    };
    EXPECT_EQ(points(), "5 0 0");

    run("CREATE TRIGGER cut BEFORE UPDATE ON Puntuacion_3 BEGIN SELECT RAISE(ABORT,'power cut'); END");
    EXPECT_THROW(book_->decideBy({Laps::areWorthPoints}), platform::Failure);
    EXPECT_EQ(points(), "5 0 0");
    EXPECT_EQ(book_->rules().points.codiVoltes, Laps::comeFirst);
    EXPECT_EQ(racedata::PointsRules::llegirDesempats(*race_, "Puntuacion_1").codiVoltes, Laps::comeFirst);

    run("DROP TRIGGER cut");
    book_->decideBy({Laps::areWorthPoints});
    EXPECT_EQ(points(), "-15 -20 -20");
}

}
