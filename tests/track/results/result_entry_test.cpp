#include "track/results/result_entry.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/text/numbers.h"
#include "riders/texts.h"
#include "road/texts.h"
#include "sprints/points_race.h"
#include "timetrial/texts.h"
#include "track/meeting_fixture.h"
#include "track/results/arrivals.h"
#include "track/results/what_is_missing.h"
#include "track/texts.h"

#include <functional>
#include <numeric>

namespace track {

class Results : public test::OnTheTrack {
protected:
    /// The first event, with bibs 1 to 5 in the rows 1 to 5.
    void open(const QStringList& events)
    {
        hold(events);
        enter(events.front(), {1, 2, 3, 4, 5});
        book_.emplace(meeting_.emplace(race_)).chooseEvent(0);
        entry_.emplace(*book_).begin();
    }
    /// Each text between commas ends with Enter.
    void type(const QString& keys)
    {
        for (const QString& text : keys.split(u','))
            entry_->enter(text);
    }
    /// Figures as they are struck, each with its Enter; "-" is an Enter alone, which takes what the box offers.
    void strike(const QString& keys)
    {
        for (QString text : keys.split(u' ')) {
            if (text == u'-')
                text = entry_->proposal();
            else if (entry_->box() == ResultPart::time)
                for (const int colon : {2, 5, 8})
                    if (text.size() > colon)
                        text.insert(colon, u':');
            entry_->enter(text);
        }
    }
    QString finishers(const QString& columns) const
    {
        return stored(columns, meeting_->event().clau + " WHERE retirat='' ORDER BY arribada,dorsal");
    }
    /// Everybody in the classification as "bib:laps".
    QString lapsBehindLeader() const
    {
        QStringList behind;
        for (const Entrant& each : book_->classified())
            behind << QString("%1:%2").arg(each.dorsal).arg(each.voltes);
        return behind.join(u' ');
    }

    std::optional<Meeting> meeting_;
    std::optional<ResultBook> book_;
    std::optional<ResultEntry> entry_;
};

TEST_F(Results, EveryEnterIsStoredWithPlacesAndPoints)
{
    open({"Puntuacion_1"});
    type("3,0,7,1,0,12,2,1,5");
    EXPECT_EQ(finishers("dorsal,voltes,puntos,clasificacio,puntsTotals"), "3 0 7 2 6, 1 0 12 1 10, 2 1 -15 3 3");
    entry_->correct(3, ResultPart::points);
    type("13");
    EXPECT_EQ(finishers("dorsal,clasificacio"), "3 1, 1 2, 2 3");
}

TEST_F(Results, LapsThatAreTypedWithoutSprintsCountByTheRuleOfTheEvent)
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
    entry_->correct(4, ResultPart::points);
    type("-15");
    EXPECT_EQ(entry_->refusals().size(), 1) << "his lap has been taken off by hand";
}

TEST_F(Results, WhoHasGainedALapInAScratchIsAheadOfAllOthers)
{
    open({"Scratch_1"});
    strike("3 001000 - 1 - - 2 - 1 4 001005 -1");
    EXPECT_EQ(finishers("dorsal,clasificacio"), "3 2, 1 3, 2 4, 4 1");
    EXPECT_EQ(lapsBehindLeader(), "4:0 3:1 1:1 2:2");
}

class ScoredBySprints : public Results, public testing::WithParamInterface<racedata::PointsRules::Laps> {
protected:
    using Laps = racedata::PointsRules::Laps;

    /// Bibs 1, 2 and 3 win 5, 3 and 2 points and arrive in that order.
    void SetUp() override
    {
        Results::SetUp();
        open({"Puntuacion_1"});
        platform::writeLines(installation().folders().punts + "\\Sprints per punts.pts", {"3", "5", "3", "2"});
        book_->decideBy({GetParam()});
        sprints::PointsRace race = sprints();
        race.setNumEsprints(1);
        race.storeSprint(1, {1, 2, 3, 0});
        book_->classify();
        for (const int row : {1, 2, 3})
            book_->change(row, [](Entrants& all, Entrant& rider) { posaArribada(all, rider); });
    }
    sprints::PointsRace sprints() { return {race_, sprints::TrackRace{"Puntuacion_1", {}, book_->rules().points}}; }
    void lookIntoSprints()
    {
        sprints::PointsRace race = sprints();
        race.classify();
        book_->classify();
    }
    QString ranked() const
    {
        return stored("dorsal,voltes,puntos", "Puntuacion_1 WHERE retirat='' ORDER BY clasificacio");
    }
};

TEST_P(ScoredBySprints, ALapThatIsTypedAtTheResultsStays)
{
    const QString lapped = GetParam() == Laps::comeFirst ? "2 0 3, 3 0 2, 1 1 5" : "2 0 3, 3 0 2, 1 1 -15";
    entry_->correct(1, ResultPart::laps);
    type("1");
    EXPECT_EQ(ranked(), lapped);
    lookIntoSprints();
    EXPECT_EQ(ranked(), lapped);
    entry_->correct(1, ResultPart::laps);
    type("0");
    EXPECT_EQ(ranked(), "1 0 5, 2 0 3, 3 0 2");
}

TEST_P(ScoredBySprints, ALapThatAnotherHasGainedIsMovedToHimInEitherOrder)
{
    for (const std::vector<int>& order : {std::vector{1, 2}, {2, 1}}) {
        sprints().loseLap({2, 3, 4, 5}); // given to bib 1, but bib 2 has gained it
        lookIntoSprints();
        for (const int row : order) {
            entry_->correct(row, ResultPart::laps);
            EXPECT_EQ(entry_->hint(), row == 1 ? text::minusForGainedLap : QString());
            type(row == 1 ? "1" : "0");
        }
        const QString moved = ranked();
        EXPECT_EQ(moved, GetParam() == Laps::comeFirst ? "2 0 3, 1 1 5, 3 1 2" : "2 0 3, 1 1 -15, 3 1 -18");
        lookIntoSprints();
        EXPECT_EQ(ranked(), moved);
        run("UPDATE Puntuacion_1 SET voltes=0,voltesP=0,voltesG=0");
    }
}

TEST_P(ScoredBySprints, ALapThatIsTypedAsGainedLeadsByEitherRule)
{
    entry_->correct(3, ResultPart::laps);
    type("-1");
    const auto order = [&] { return stored("dorsal", "Puntuacion_1 WHERE retirat='' ORDER BY clasificacio"); };
    EXPECT_EQ(order(), "3, 1, 2");
    lookIntoSprints();
    EXPECT_EQ(order(), "3, 1, 2");
    const QString once = ranked();
    entry_->correct(3, ResultPart::laps);
    type("-1"); // it has been counted
    EXPECT_EQ(ranked(), once);
}

TEST_P(ScoredBySprints, WhoHasGainedTheSameLapIsLevelThoughTheSprintsWereLookedIntoBetween)
{
    book_->decideBy({Laps::comeFirst});
    for (const int row : {2, 3}) {
        entry_->correct(row, ResultPart::laps);
        EXPECT_EQ(entry_->proposal(), "0");
        type("-1");
        lookIntoSprints();
    }
    EXPECT_EQ(lapsBehindLeader(), "2:0 3:0 1:1");
    entry_->correct(3, ResultPart::laps);
    type("0");
    lookIntoSprints();
    EXPECT_EQ(lapsBehindLeader(), "2:0 1:1 3:1");
    entry_->remove(2);
    EXPECT_EQ(lapsBehindLeader(), "1:0 3:0") << "who has no result leads nobody";
    book_->decideBy({Laps::areWorthPoints});
    EXPECT_EQ(ranked(), "1 0 5, 3 0 2");
}

TEST_P(ScoredBySprints, AGainedLapCountsUnderEitherRule)
{
    sprints().changeLaps(3, &racedata::Rider::voltesG, 1);
    lookIntoSprints();
    book_->decideBy({Laps::comeFirst});
    EXPECT_EQ(lapsBehindLeader(), "3:0 1:1 2:1");
    entry_->correct(1, ResultPart::laps);
    type("-1");
    EXPECT_EQ(lapsBehindLeader(), "1:0 3:0 2:1");
    book_->decideBy({Laps::areWorthPoints});
    EXPECT_EQ(ranked(), "1 -1 25, 3 -1 22, 2 0 3");
    entry_->correct(3, ResultPart::laps);
    type("0"); // another one has gained it
    EXPECT_EQ(ranked(), "1 -1 25, 2 0 3, 3 0 2");
}

TEST_P(ScoredBySprints, ALapThatAGroupHasGainedIsWorthPointsToItOnceTheRuleSaysSo)
{
    book_->decideBy({Laps::comeFirst});
    sprints().gainLap({2});
    lookIntoSprints();
    EXPECT_EQ(lapsBehindLeader(), "2:0 1:1 3:1");
    book_->decideBy({Laps::areWorthPoints});
    EXPECT_EQ(ranked(), "2 -1 23, 1 0 5, 3 0 2");
    book_->decideBy({Laps::comeFirst});
    EXPECT_EQ(lapsBehindLeader(), "2:0 1:1 3:1");
}

TEST_P(ScoredBySprints, PointsThatAreTypedAtTheResultsStayUntilASprintGivesTheRiderOthers)
{
    entry_->correct(3, ResultPart::points);
    type("4");
    lookIntoSprints();
    EXPECT_EQ(ranked(), "1 0 5, 3 0 4, 2 0 3");
    book_->decideBy({GetParam() == Laps::comeFirst ? Laps::areWorthPoints : Laps::comeFirst});
    EXPECT_EQ(ranked(), "1 0 5, 3 0 4, 2 0 3");

    EXPECT_EQ(sprints().storeSprint(1, {2, 1, 3, 0}), QStringList());
    book_->classify();
    EXPECT_EQ(ranked(), "2 0 5, 3 0 4, 1 0 3");
    EXPECT_EQ(sprints().storeSprint(1, {2, 3, 1, 0}), QStringList("3: 4"));
    book_->classify();
    EXPECT_EQ(ranked(), "2 0 5, 3 0 3, 1 0 2");
}

TEST_P(ScoredBySprints, AnotherRuleCountsAtOnceAndInThisMeetingOnly)
{
    sprints().loseLap({1});
    lookIntoSprints();
    const QString before = ranked();
    const Laps other = GetParam() == Laps::comeFirst ? Laps::areWorthPoints : Laps::comeFirst;
    book_->decideBy({other, racedata::PointsRules::TieBreak::firstPlaces});
    EXPECT_EQ(ranked(), other == Laps::comeFirst ? "2 0 3, 3 0 2, 1 1 5" : "2 0 3, 3 0 2, 1 1 -15");
    EXPECT_EQ(stored("Pllocs", "Puntuacion_1 WHERE dorsal=1"), "1");
    book_->decideBy({GetParam()});
    EXPECT_EQ(ranked(), before);

    platform::writeLines(installation().folders().desempats + "\\desempates_Puntuacion.dat",
        {platform::numberLine(int(other)), " 1 "}); // as another meeting leaves it
    book_->classify();
    EXPECT_EQ(ranked(), before);
}

TEST_F(Results, AnotherRuleHoldsForAllEventsOfItsKindOrForNone)
{
    using Laps = racedata::PointsRules::Laps;
    open({"Puntuacion_1", "Puntuacion_2", "Puntuacion_3"});
    enter("Puntuacion_2", {1, 2});
    enter("Puntuacion_3", {1, 2});
    book_->decideBy({Laps::comeFirst});
    type("1,1,5,2,0,3"); // without sprints
    for (const char* event : {"Puntuacion_2", "Puntuacion_3"})
        sprints::PointsRace(race_, {sprints::TrackRace{event, {}, book_->rules().points}}).loseLap({1});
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

TEST_P(ScoredBySprints, WhoHasPointsButNoArrivalIsNamed)
{
    EXPECT_EQ(whatIsMissing(*race_, meeting_->event()), QString());
    entry_->remove(2);
    EXPECT_EQ(whatIsMissing(*race_, meeting_->event()), text::scorersWithoutArrival.with("Puntuacion_1", "2"));
}

TEST_P(ScoredBySprints, SprintsThatWereSetButNotEnteredAreNamed)
{
    const auto missing = [&] { return whatIsMissing(*race_, meeting_->event()); };
    sprints().setNumEsprints(4);
    EXPECT_EQ(missing(), text::sprintsAreMissing.with("Puntuacion_1", "2, 3, 4"));
    sprints().storeSprint(3, {2, 0, 0, 0});
    EXPECT_EQ(missing(), text::sprintsAreMissing.with("Puntuacion_1", "2, 4"));
    sprints().storeSprint(2, {}); // nobody was left to take it
    sprints().setNumEsprints(3);
    EXPECT_EQ(missing(), QString());
}

TEST_P(ScoredBySprints, ThePlaceOfWhoWasDeletedAndEnteredAgainIsNamedUntilItIsFilled)
{
    const auto missing = [&] { return whatIsMissing(*race_, meeting_->event()); };
    race_->store({}, [](platform::Transaction& transaction) {
        racedata::esborraCorredorProva(transaction, "Puntuacion_1", test::identityOf(2));
    });
    enter("Puntuacion_1", {2});
    book_->classify();
    type("2");
    EXPECT_EQ(missing(), text::sprintsHaveGaps.with("Puntuacion_1", "1"));
    sprints().storeSprint(1, {1, 2, 3, 0});
    EXPECT_EQ(missing(), QString());
}

TEST_P(ScoredBySprints, BibsInARowAreTheNextFinishersUntilMoreIsAskedFor)
{
    type("4,77,5"); // the sprints were stored since the entry began
    EXPECT_EQ(ranked(), "1 0 5, 2 0 3, 3 0 2, 4 0 0, 5 0 0");
    entry_->begin();
    EXPECT_FALSE(entry_->asks(ResultPart::laps) || entry_->asks(ResultPart::points));
    entry_->remove(5);
    entry_->ask(ResultPart::points, true);
    type("5,4");
    EXPECT_EQ(ranked(), "1 0 5, 5 0 4, 2 0 3, 3 0 2, 4 0 0");
}

TEST_P(ScoredBySprints, PointsThatWereTypedGoWithTheFinish)
{
    entry_->correct(1, ResultPart::laps);
    type("1");
    entry_->correct(1, ResultPart::points);
    type("9");
    entry_->remove(1);
    type("1");
    EXPECT_EQ(ranked(), GetParam() == Laps::comeFirst ? "2 0 3, 3 0 2, 1 1 5" : "2 0 3, 3 0 2, 1 1 -15");
    sprints().changeLaps(1, &racedata::Rider::voltesP, -1);
    lookIntoSprints();
    EXPECT_EQ(ranked(), "1 0 5, 2 0 3, 3 0 2");
}

INSTANTIATE_TEST_SUITE_P(ByEitherRule, ScoredBySprints,
    testing::Values(racedata::PointsRules::Laps::comeFirst, racedata::PointsRules::Laps::areWorthPoints));

TEST_F(Results, WithoutSprintsLapsAndPointsGoWithTheResultOfAMisreadBib)
{
    open({"Puntuacion_1"});
    strike("5 -1 23 1 0 5 2 - -");
    entry_->remove(5);
    EXPECT_EQ(lapsBehindLeader(), "1:0 2:0");
    strike("5 - -");
    EXPECT_EQ(finishers("dorsal,voltes,puntos"), "1 0 5, 2 0 0, 5 0 0");
}

TEST_F(Results, WithoutSprintsALapThatMostHaveLostIsNamedWhenItGoesWithAResult)
{
    open({"Puntuacion_1"});
    strike("5 0 12 1 1 9 2 1 8 3 1 5");
    entry_->remove(2);
    entry_->enterAtOnce(2);
    EXPECT_EQ(
        entry_->refusals(), QStringList(text::aboutBib.with(2, text::lapsWentWithResult.with(1, text::canviarVoltes))));
}

TEST_F(Results, LapsOfWhoeverLosesHisResultAreNamedUntilTheyArePutRight)
{
    open({"Puntuacion_1"});
    const auto named = [](int dorsal, const platform::Text& fate) {
        return QStringList(text::aboutBib.with(dorsal, fate.with(-1, text::canviarVoltes)));
    };
    sprints::PointsRace sprints(race_, sprints::TrackRace{"Puntuacion_1", {}, book_->rules().points});
    strike("1 - - 2 -1 - 3 - - 4 - -"); // 2 was 5
    sprints.setNumEsprints(1);
    sprints.changeLaps(1, &racedata::Rider::voltesG, 1);
    entry_->remove(1);
    entry_->enterAtOnce(1);
    EXPECT_EQ(entry_->refusals(), named(1, text::lapsWentWithResult));
    entry_->correct(1, ResultPart::laps);
    type("-1");
    EXPECT_EQ(entry_->refusals(), QStringList());

    sprints.readAgain();
    sprints.storeSprint(1, {1, 5, 3, 4});
    entry_->remove(2);
    entry_->begin();
    type("5,2");
    EXPECT_EQ(entry_->refusals(), named(2, text::lapsStayWithBib));
    entry_->correct(2, ResultPart::laps);
    type("0");
    EXPECT_EQ(entry_->refusals(), QStringList());

    run("UPDATE Puntuacion_1 SET voltes=1,voltesP=1 WHERE dorsal>1");
    book_->read();
    entry_->remove(3);
    EXPECT_EQ(entry_->refusals(), QStringList()) << "a lap that others have gained is nobody's slip";
}

TEST_F(Results, PointsThatWereTypedGoWithTheFinishAlsoWhenTheOnlyLapThatHadScoredIsTakenBack)
{
    open({"Puntuacion_1"});
    run("UPDATE Puntuacion_1 SET voltes=1,voltesP=1,puntos=-20 WHERE dorsal=2");
    type("1,0,4,2,0,");
    entry_->correct(1, ResultPart::points);
    type("10");
    entry_->remove(1);
    type("1,0");
    EXPECT_EQ(entry_->proposal(), "0");
}

TEST_F(Results, ALapOfAPointsRaceCountsOnceWhateverIsTypedFirst)
{
    using racedata::Rider;
    using Laps = racedata::PointsRules::Laps;
    open({"Puntuacion_1"});
    platform::writeLines(installation().folders().punts + "\\Sprints per punts.pts", {"3", "5", "3", "2"});
    const auto sprints = [&] {
        return sprints::PointsRace(race_, sprints::TrackRace{"Puntuacion_1", {}, book_->rules().points});
    };
    const auto enterSprint = [&] {
        sprints::PointsRace race = sprints();
        race.setNumEsprints(1);
        race.storeSprint(1, {3, 1, 2, 0});
    };
    const auto correct = [&](int row, ResultPart part, const QString& typed) {
        entry_->correct(row, part);
        type(typed);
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

TEST_F(Results, BibsInARowAreTheNextFinishersOfAPointsRaceWithoutSprintsToo)
{
    const struct {
        const char* typed;
        const char* finishers;
        QStringList told;
    } cases[] = {
        {"14,15,18,16,19,20", "14 0 0, 15 0 0, 18 0 0, 16 0 0, 19 0 0, 20 0 0", {}},
        {"14,15,8,18,3,99,16", "14 0 0, 15 0 0, 8 0 0, 18 0 0, 3 0 0, 16 0 0",
            {text::aboutBib.with(99, text::corredorNoEstaInscritInscripcioGeneral)}},
        {"4,7,12,11,3,15", "4 7 -140, 12 0 0, 11 0 0, 3 0 0, 15 0 0",
            {text::aboutBib.with(4, text::bibAmongNumbers.with(7))}},
        {"14,15,2,18,16", "14 0 0, 15 2 -40, 18 0 0, 16 0 0", {text::aboutBib.with(15, text::bibAmongNumbers.with(2))}},
        {"13,1,2,15,18", "13 1 -18, 15 0 0, 18 0 0",
            {text::aboutBib.with(13, text::bibAmongNumbers.with(1)),
                text::aboutBib.with(13, text::bibAmongNumbers.with(2))}},
        {"14,1,12,15,0,18,16,,3", "14 1 -8, 15 0 18, 16 0 3", {}},
    };
    hold({"Puntuacion_1"}, 20);
    std::vector<int> all(20);
    std::iota(all.begin(), all.end(), 1);
    enter("Puntuacion_1", all);
    book_.emplace(meeting_.emplace(race_)).chooseEvent(0);
    entry_.emplace(*book_);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.typed);
        book_->clearEvent();
        entry_->begin();
        entry_->cancel();
        type(c.typed);
        EXPECT_EQ(finishers("dorsal,voltes,puntos"), c.finishers);
        EXPECT_EQ(entry_->refusals(), c.told);
    }
}

TEST_F(Results, BibsThatWereTakenForLapsAreNoticedThoughNoSprintIsStored)
{
    open({"Puntuacion_1"});
    type("1,2,3,4,5");
    EXPECT_EQ(whatIsMissing(*race_, meeting_->event()), text::everybodyHasLostLaps.with("Puntuacion_1"));
}

TEST_F(Results, WhatFollowsARefusedBibReachesNobody)
{
    open({"Puntuacion_1"});
    run("UPDATE Puntuacion_1 SET retirat='R' WHERE dorsal=4");
    book_->read();
    type("1,0,9,77,2,5,1,3,5,4,2,3,2,0,1");
    EXPECT_EQ(finishers("dorsal,voltes,puntos"), "1 0 9, 2 0 1");
    EXPECT_EQ(entry_->refusals().size(), 3);
}

TEST_F(Results, WhatFollowsRefusedLapsOrPointsIsNotTakenForThem)
{
    open({"Puntuacion_1"});
    strike("1 0 5 2 - 3 3 1 -15 4 0 2");
    entry_->enter("5");
    entry_->enter("-");
    entry_->enter("4");
    EXPECT_EQ(finishers("dorsal,voltes,puntos"), "1 0 5, 2 0 3, 3 1 -20, 4 0 2, 5 0 4");
    EXPECT_EQ(entry_->refusals(),
        (QStringList{text::aboutBib.with(3, text::lapsAreTakenOff.with(-15)),
            text::aboutBib.with(5, text::notLapsOrPoints.with("-"))}));
    entry_->correct(3, ResultPart::points);
    strike("-15 5");
    EXPECT_EQ(finishers("puntos").section(", ", 2, 2), "-15") << "a correction waits for the right number";
}

TEST_F(Results, ANumberTooManyOrTooFewInAPointsRaceIsToldAndCostsNobodyElseHisResult)
{
    const struct {
        const char* slip;
        const char* results;
        std::vector<int> near;
    } cases[] = {
        {"2 0 0 0 3 0 5 4 0 0", "2 0 0, 3 0 5, 4 0 0", {2}},
        {"2 0 0 3 3 0 5 4 0 0", "2 0 0, 3 3 -60, 5 4 -80", {5}},
        {"2 0 3 0 5 4 0 0", "2 0 3, 5 4 -80", {2, 5}},
    };
    open({"Puntuacion_1"});
    enter("Puntuacion_1", {6, 7, 8});
    for (const auto& c : cases) {
        SCOPED_TRACE(c.slip);
        book_->clearEvent();
        entry_->begin();
        entry_->cancel();
        strike(QString("1 0 5 %1 6 0 2 7 0 0 8 1 1").arg(c.slip));
        EXPECT_EQ(finishers("dorsal,voltes,puntos"), QString("1 0 5, %1, 6 0 2, 7 0 0, 8 1 -19").arg(c.results));
        QStringList told;
        for (const int dorsal : c.near)
            told << text::numberTooManyOrTooFew.with(dorsal);
        EXPECT_EQ(entry_->refusals(), told);
    }
}

TEST_F(Results, ARefusedTimeIsNotMadeGoodByTheNextRidersTime)
{
    open({"Kilometre_1"});
    type("1,00:01:75:000,00:01:15:000");
    EXPECT_TRUE(entry_->refusals().isEmpty());
    type("2,00:61:00,3,00:01:09:000");
    EXPECT_EQ(finishers("dorsal,temps"), "1 00:01:15:000, 2, 3 00:01:09:000");
    EXPECT_FALSE(entry_->refusals().isEmpty());
}

TEST_F(Results, AnEmptyEnterAfterARefusedTimeLeadsOnAndKeepsTheRefusal)
{
    open({"Kilometre_1"});
    type("1,00:01:15:000,2,00:61:00,");
    EXPECT_EQ(entry_->refusals(), QStringList(text::aboutBib.with(2, text::notATrackTime.with("00:61:00"))));
    type("3,00:01:09:000");
    EXPECT_EQ(finishers("dorsal,temps"), "1 00:01:15:000, 2, 3 00:01:09:000");
}

TEST_F(Results, ASlipCostsNobodyElseHisResult)
{
    const QString noTimeOf1 = text::bibGotNoTime.with(1);
    const auto aboutTime = [](int dorsal, const platform::Text& reason, const char* time) {
        return text::aboutBib.with(dorsal, reason.with(time).replace("%2", "00:00:10:698"));
    };
    const auto notEntered
        = [](int dorsal) { return text::aboutBib.with(dorsal, text::corredorNoEstaInscritInscripcioGeneral); };
    const struct {
        const char* slip;
        const char* event;
        const char* keys;
        const char* results;
        QStringList refusals;
    } cases[] = {
        {"time left out", "Kilometre_1", "1 2 000106230 4 000107000", "1  0, 2 00:01:06:230 0, 4 00:01:07:000 0",
            {noTimeOf1}},
        {"and typed later", "Kilometre_1", "1 2 000106230 1 000105000", "1 00:01:05:000 0, 2 00:01:06:230 0", {}},
        {"refused time, typed again with the bib", "Kilometre_1", "1 007105120 1 000105120 2 000106230",
            "1 00:01:05:120 0, 2 00:01:06:230 0", {}},
        {"no hours", "Kilometre_1", "1 105123 2 000106230", "1  0, 2 00:01:06:230 0",
            {aboutTime(1, text::trackTimeLacksFigures, "10:51:23")}},
        {"refused bib, whole seconds", "Kilometre_1", "1 000106 99 000005 3 000107", "1 00:01:06 0, 3 00:01:07 0",
            {notEntered(99), aboutTime(99, text::timeOfNobody, "000005")}},
        {"Enter struck twice", "Kilometre_1", "1 000106 2 - 000107 3 000108",
            "1 00:01:06 0, 2 00:01:06 0, 3 00:01:08 0", {aboutTime(2, text::timeOfNobody, "000107")}},
        {"refused time", "Scratch_1", "1 0010 - 2 001001 - 3 001002 1", "1  0, 2 00:10:01 0, 3 00:10:02 1",
            {aboutTime(1, text::trackTimeLacksFigures, "00:10")}},
        {"refused time of a lapped rider", "Scratch_1", "1 001060 1 2 001001 -", "1  1, 2 00:10:01 0",
            {aboutTime(1, text::notATrackTime, "00:10:60")}},
        {"laps left out", "Scratch_1", "1 001000 2 001001 - 3 001002 -", "1 00:10:00 2, 3 00:10:02 0",
            {aboutTime(1, text::timeOfNobody, "001001")}},
        {"bib left out", "Scratch_1", "1 001000 - 001001 4 3 001002 -", "1 00:10:00 0, 3 00:10:02 0",
            {aboutTime(1, text::timeOfNobody, "001001")}},
        {"Enter struck twice", "Scratch_1", "1 001000 - 2 - 001001 - 3 001002 -",
            "1 00:10:00 0, 2 00:10:00 0, 3 00:10:02 0", {aboutTime(2, text::timeOfNobody, "001001")}},
        {"and he was lapped", "Scratch_1", "1 001000 - 2 - 001001 1 3 - -", "1 00:10:00 0, 2 00:10:00 1, 3 00:10:00 0",
            {aboutTime(2, text::timeOfNobody, "001001")}},
        {"and typed again", "Kilometre_1", "1 000106 2 - 000105 2 000105", "1 00:01:06 0, 2 00:01:05 0", {}},
        {"misread bib, typed again with its time", "Kilometre_1", "1 000106 2 000107 1 000108 1 000108",
            "1 00:01:06 0, 2 00:01:07 0",
            {text::aboutBib.with(1, text::riderHasHisResult), aboutTime(1, text::timeOfNobody, "000108")}},
        {"bib struck twice", "Kilometre_1", "1 1 000106", "1 00:01:06 0", {}},
        {"Enter left out", "Scratch_1", "1 001000 4 - - 2 - -", "1 00:10:00 4, 2 00:10:00 0",
            {aboutTime(1, text::bibAmongNumbers, "4")}},
        {"none, he has lost two laps", "Scratch_1", "1 001000 2 2 - -", "1 00:10:00 2, 2 00:10:00 0", {}},
        {"refused time, and a 0 too many", "Kilometre_1", "1 00001123 04 000012450", "1  0, 4 00:00:12:450 0",
            {aboutTime(1, text::trackTimeLacksFigures, "00:00:11:23")}},
        {"Enter within a time", "Kilometre_1", "1 0004 05120 2 000106000", "1  0, 2 00:01:06:000 0",
            {aboutTime(1, text::trackTimeLacksFigures, "05:12:0")}},
        {"bib of somebody who rides in another event", "Scratch_1", "9 1 001000 -", "1 00:10:00 0",
            {text::aboutBib.with(9, text::entersAnotherEvent.with(text::trackEntries))}},
        {"first figure left out", "Kilometre_1", "1 000106 0 2 000107", "1 00:01:06 0, 2 00:01:07 0", {notEntered(0)}},
    };
    open({"Kilometre_1", "Scratch_1"});
    enter("Scratch_1", {1, 2, 3, 4, 5});
    for (const auto& each : cases) {
        SCOPED_TRACE(QString("%1: %2").arg(each.event, each.keys).toStdString());
        book_->chooseEvent(QString(each.event) == "Scratch_1");
        book_->clearEvent();
        entry_->begin();
        entry_->cancel();
        strike(each.keys);
        EXPECT_EQ(finishers("dorsal,temps,voltes"), each.results) << each.slip;
        EXPECT_EQ(entry_->refusals(), each.refusals) << each.slip;
    }
}

TEST_F(Results, BibsWithoutTimesAreToldTogetherBehindTheOnesThatWereRefused)
{
    open({"Scratch_1"});
    strike("5 3 17 2 88 1");
    const auto refused
        = [](int dorsal) { return text::aboutBib.with(dorsal, text::corredorNoEstaInscritInscripcioGeneral); };
    EXPECT_EQ(entry_->refusals(), (QStringList{refused(17), refused(88)})) << "nobody is timed";
    strike("- - 3 001000");
    EXPECT_EQ(entry_->refusals(), (QStringList{refused(17), refused(88), text::bibGotNoTime.with("5, 2")}));
}

TEST_F(Results, BibsInARowAreNotTakenForLaps)
{
    const auto amongLaps = [](int dorsal, const char* bib) {
        return QString(text::aboutBib.with(dorsal, text::bibAmongNumbers.with(bib)));
    };
    const struct {
        const char* keys;
        const char* results;
        QStringList refusals;
    } cases[] = {
        {"3 5 21 4", "3 0, 5 0, 21 0, 4 0", {}},
        {"3 5 1 21 4", "3 0, 5 1, 21 0, 4 0", {amongLaps(5, "1")}}, // he may have lost it
        {"5 1 3 21 4", "5 1, 3 0, 21 0, 4 0", {amongLaps(5, "1")}},
        {"3 - 5 1 21 - 4 3", "3 0, 5 1, 21 0, 4 3", {}},
        {"21 - 3 21", "21 0, 3 0", {text::aboutBib.with(21, text::riderHasHisResult)}},
        {"3 77 5", "3 0, 5 0", {text::aboutBib.with(77, text::corredorNoEstaInscritInscripcioGeneral)}},
        {"88 4 - 21", "4 0, 21 0", {text::aboutBib.with(88, text::corredorNoEstaInscritInscripcioGeneral)}},
    };
    open({"Scratch_1"});
    run("UPDATE Scratch_1 SET dorsal=21 WHERE dorsal=2");
    book_->read();
    for (const auto& each : cases) {
        SCOPED_TRACE(each.keys);
        book_->clearEvent();
        entry_->begin();
        entry_->cancel();
        entry_->ask(ResultPart::time, false);
        strike(each.keys);
        EXPECT_EQ(finishers("dorsal,voltes"), each.results);
        EXPECT_EQ(entry_->refusals(), each.refusals);
    }
}

TEST_F(Results, ABibInPlaceOfACorrectedTimeIsTheNextFinisher)
{
    open({"Kilometre_1"});
    strike("1 000105000");
    entry_->correct(1, ResultPart::time);
    strike("4 000108000");
    EXPECT_EQ(finishers("dorsal,temps"), "1 00:01:05:000, 4 00:01:08:000");
    EXPECT_EQ(entry_->refusals(), QStringList(text::riderStaysAsHeWas.with(1, 4)));
}

TEST_F(Results, WhatWasRefusedIsKeptForEachEvent)
{
    open({"Kilometre_1", "Scratch_1"});
    strike("7");
    const QStringList refused = entry_->refusals();
    for (const int event : {1, 0}) {
        book_->chooseEvent(event);
        entry_->begin();
        EXPECT_EQ(entry_->refusals(), event == 0 ? refused : QStringList());
    }
}

TEST_F(Results, RidersWithOneTimeShareAPlaceWhoeverRodeBetweenThem)
{
    open({"Kilometre_1"});
    strike("4 000011000 5 000012000 3 000011000");
    for (const int row : {4, 3})
        book_->change(row, commutaExequoArribada);
    EXPECT_EQ(finishers("dorsal,clasificacio,puntsTotals"), "3 1 10, 4 1 10, 5 3 3");
    book_->change(4, commutaExequoArribada);
    EXPECT_EQ(finishers("dorsal,clasificacio"), "4 1, 3 2, 5 3");
}

TEST_F(Results, ARefusedTimeIsToldFromOneThatLacksFigures)
{
    const struct {
        const char* typed;
        qsizetype fraction; ///< figures that the event's times have behind the seconds
        QString reason;
    } cases[] = {{"10:25:0", 0, text::trackTimeLacksFigures.with("10:25:0", "00:12:30")},
        {"00:00:10:2", 2, text::trackTimeLacksFigures.with("00:00:10:2", "00:00:10:69")},
        {"00:01:02:31", 3, text::trackTimeLacksFigures.with("00:01:02:31", "00:00:10:698")},
        {"00:61:00", 3, text::notATrackTime.with("00:61:00")}};
    open({"Kilometre_1"});
    for (const auto& each : cases) {
        entry_->cancel();
        entry_->enterAtOnce(1);
        entry_->correct(1, ResultPart::time);
        entry_->enter(each.typed, each.fraction);
        EXPECT_EQ(entry_->refusals(), QStringList(text::aboutBib.with(1, each.reason)));
    }
}

TEST_F(Results, BibFollowsBibWhereTheOrderDecidesUntilTimesAreAskedFor)
{
    open({"Keirin_1"});
    type("5,4,2");
    entry_->ask(ResultPart::time, true);
    type("1,00:00:11:000");
    EXPECT_EQ(finishers("dorsal,temps"), "5, 4, 2, 1 00:00:11:000");
}

TEST_F(Results, ATimeThatWasNotAskedForIsTheOneOfTheBibAheadOfIt)
{
    open({"Velocidad_1"});
    strike("5 000010698 4 2 000099000 000011200 77 000011500 1");
    EXPECT_EQ(finishers("dorsal,temps"), "5 00:00:10:698, 4, 2 00:00:11:200, 1");
    EXPECT_EQ(entry_->refusals().size(), 2) << entry_->refusals().join(u'\n').toStdString();
}

TEST_F(Results, InsertingAndTakingBackKeepDeadHeats)
{
    open({"Scratch_1"});
    run("UPDATE Scratch_1 SET retirat='R' WHERE dorsal=5");
    entry_->enterAtOnce(1);
    type("2,00:10:00,0,3,00:10:00,0");
    for (const int row : {2, 3})
        book_->change(row, commutaExequoArribada);
    entry_->insertAt(1);
    entry_->ask(ResultPart::laps, true); // noticed only now
    type("9,,,4,,0");
    entry_->enterAtOnce(5);
    EXPECT_EQ(finishers("dorsal,arribada,clasificacio,puntsTotals"), "4 1 1 10, 1 2 2 6, 2 3 3 3, 3 3 3 3, 5 5 5 0");

    entry_->remove(4);
    EXPECT_EQ(finishers("dorsal,arribada,temps"), "1 1, 2 2 00:10:00, 3 2 00:10:00, 5 4 00:10:00");
}

TEST_F(Results, TwoDeadHeatsStayTwoWhenNobodyStandsBetweenThemAnyMore)
{
    open({"Keirin_1"});
    const auto expect = [&](const char* what, auto change, const char* expected) {
        SCOPED_TRACE(what);
        change();
        EXPECT_EQ(finishers("dorsal,arribada"), expected);
    };
    const auto mark = [&](int row) { book_->change(row, commutaExequoArribada); };
    const auto insert = [&](int dorsal, int position) {
        entry_->insertAt(position);
        type(QString::number(dorsal));
    };
    type("1,2,3,4,5");
    for (const int row : {1, 2, 4, 5})
        mark(row);
    expect(
        "he who stood between them is gone", [&] { entry_->remove(3); }, "1 1, 2 1, 4 3, 5 3");
    expect(
        "nobody can be tied who is gone", [&] { mark(3); }, "1 1, 2 1, 4 3, 5 3");
    expect(
        "one of them crossed alone", [&] { mark(1); }, "1 1, 2 2, 4 3, 5 3");
    expect(
        "the next finisher changes nothing of that", [&] { type("3"); }, "1 1, 2 2, 4 3, 5 3, 3 5");
    expect(
        "he was a mistake, and so was that", [&] { entry_->remove(3), mark(1); }, "1 1, 2 1, 4 3, 5 3");
    expect(
        "he stood there after all", [&] { insert(3, 3); }, "1 1, 2 1, 3 3, 4 4, 5 4");
    expect(
        "and they crossed all together", [&] { mark(3); }, "1 1, 2 1, 3 1, 4 1, 5 1");
    expect(
        "but for the first", [&] { entry_->remove(1); }, "2 1, 3 1, 4 1, 5 1");
    expect(
        "who was put among them by mistake", [&] { insert(1, 2); }, "2 1, 1 2, 3 3, 4 3, 5 3");
    expect(
        "and is taken away", [&] { entry_->remove(1); }, "2 1, 3 1, 4 1, 5 1");
}

TEST_F(Results, TheRightBibBehindARefusedOneIsTheNextFinisher)
{
    open({"Scratch_1"});
    type("1,00:10:00,0,77,4,00:10:01,0,88,00:10:02,0,5,00:10:03,0");
    EXPECT_EQ(finishers("dorsal,temps"), "1 00:10:00, 4 00:10:01, 5 00:10:03");
    entry_->insertAt(2);
    type("77,3,00:10:00,0");
    EXPECT_EQ(finishers("dorsal"), "1, 3, 4, 5");
}

TEST_F(Results, WhoWasTiedInTheRoundsStaysSoWhenAnotherIsDisqualified)
{
    open({"Keirin_1"});
    run("UPDATE Keirin_1 SET retirat='',arribada=0,VictoriesVelo=iif(dorsal=1,'09',iif(dorsal=2,'08','05'))");
    book_->read();
    entry_->remove(2);
    EXPECT_EQ(finishers("dorsal,clasificacio"), "1 1, 3 2, 4 2, 5 2");
    entry_->remove(4);
    type("4");
    EXPECT_EQ(finishers("dorsal,clasificacio"), "1 1, 3 2, 4 2, 5 2") << "his result was deleted by mistake";
    book_->change(5, [](Entrants& all, Entrant& rider) { posaArribada(all, rider, 2); });
    EXPECT_EQ(finishers("dorsal,clasificacio"), "1 1, 5 2, 3 3, 4 3") << "put in front of them";
}

TEST_F(Results, ADeadHeatThatIsTakenBackLeavesTheOrderInWhichTheyWereEntered)
{
    open({"Scratch_1"});
    type("4,00:10:00,0,1,00:10:00,0,3,00:10:00,0");
    for (const int row : {4, 1})
        book_->change(row, commutaExequoArribada);
    EXPECT_EQ(finishers("dorsal,clasificacio"), "1 1, 4 1, 3 3");
    book_->change(1, commutaExequoArribada);
    EXPECT_EQ(finishers("dorsal,clasificacio"), "4 1, 1 2, 3 3");
}

TEST_F(Results, WhoIsPutAmongOthersIsOfferedTheTimeOfTheOneAhead)
{
    open({"Scratch_1"});
    entry_->ask(ResultPart::laps, false);
    type("1,00:10:00,2,00:10:00,3,00:10:09");
    entry_->insertAt(2);
    type("4");
    EXPECT_EQ(entry_->proposal(), "00:10:00");
    type("00:10:00,5");
    EXPECT_EQ(entry_->proposal(), "00:10:09") << "he comes in behind the last one";
    type("00:10:09");
    EXPECT_EQ(finishers("dorsal,clasificacio"), "1 1, 4 2, 2 3, 3 4, 5 5");
}

TEST_F(Results, ATimeThatWasPutRightIsTheOneThatIsOffered)
{
    open({"Scratch_1"});
    strike("1 000100 - 2 001200 -");
    entry_->correct(1, ResultPart::time);
    strike("001000");
    entry_->remove(2);
    strike("3 - -");
    entry_->enterAtOnce(4);
    EXPECT_EQ(finishers("dorsal,temps"), "1 00:10:00, 3 00:10:00, 4 00:10:00");
}

TEST_F(Results, NobodyGetsTheTimeOfAnotherByAMouseWhereTimesDecide)
{
    open({"Persecucion_Individual_1"});
    run("UPDATE Persecucion_Individual_1 SET retirat='R',temps='xx:xx:xx:xxx' WHERE dorsal=4");
    strike("1 000405000");
    type("4");
    EXPECT_TRUE(entry_->refusals().join("").contains(text::notArrivedYet)) << "says where he can be taken back";
    entry_->enterAtOnce(4);
    EXPECT_EQ(entry_->refusals(), QStringList());
    EXPECT_EQ(
        whatIsMissing(*race_, meeting_->event()), text::finishersWithoutTime.with("Persecucion_Individual_1", "4"));
    strike("000406000 2 000407000");
    EXPECT_EQ(finishers("dorsal,temps"), "1 00:04:05:000, 4 00:04:06:000, 2 00:04:07:000");
}

TEST_F(Results, AFinisherWithoutATimeIsNamedWhereTimesDecideUntilHeHasOne)
{
    open({"Kilometre_1"});
    strike("1 2 000105000");
    entry_->correct(1, ResultPart::laps);
    strike("0");
    EXPECT_EQ(entry_->refusals(), QStringList(text::bibGotNoTime.with(1)));
    entry_->cancel();
    EXPECT_EQ(whatIsMissing(*race_, meeting_->event()), text::finishersWithoutTime.with("Kilometre_1", "1"));
    strike("1 000106000");
    EXPECT_EQ(whatIsMissing(*race_, meeting_->event()), QString());
}

TEST_F(Results, TheBibsOfAMadisonAreNamedUntilEachIsThatOfAPair)
{
    open({"Madison_1"});
    run("UPDATE Madison_1 SET dorsal=1 WHERE id=2");
    EXPECT_EQ(
        whatIsMissing(*race_, meeting_->event()), QString("Madison_1: %1 3, 4, 5").arg(text::dorsalsSenseParella));
    run("UPDATE Madison_1 SET dorsal=iif(id=5,0,(id+1)/2)"); // 0 for who has none yet
    EXPECT_EQ(whatIsMissing(*race_, meeting_->event()), QString());
}

TEST_F(Results, WhoHasTheSameTimeIsNamedUntilTheDeadHeatIsMarked)
{
    open({"Kilometre_1", "Scratch_1"});
    strike("4 000104500 1 000105000 2 000104500 3 000105001 -");
    EXPECT_EQ(finishers("dorsal,clasificacio"), "4 1, 1 3, 2 2, 3 4");
    EXPECT_EQ(whatIsMissing(*race_, meeting_->event()), text::sameTimeWithoutTie.with("Kilometre_1", "4, 2"));
    for (const int row : {4, 2})
        book_->change(row, commutaExequoArribada);
    EXPECT_EQ(whatIsMissing(*race_, meeting_->event()), QString());

    book_->chooseEvent(1); // a bunch has one time, and an order
    entry_->begin();
    strike("1 001000 - 2 001000 -");
    EXPECT_EQ(whatIsMissing(*race_, meeting_->event()), QString());
}

TEST_F(Results, ALappedRiderPartsTheDeadHeatsThatHeRodeBetween)
{
    open({"Scratch_1"});
    strike("1 001000 - 2 - - 3 - 1 4 - - 5 - -");
    for (const int row : {1, 2, 4, 5})
        book_->change(row, commutaExequoArribada);
    EXPECT_EQ(finishers("dorsal,clasificacio"), "1 1, 2 1, 3 5, 4 3, 5 3");
}

TEST_F(Results, WhatAnotherComputerHasJustEnteredStandsAndMovesNoInsertion)
{
    open({"Keirin_1"});
    strike("1 2 3");
    entry_->insertAt(3);
    Meeting there(std::make_shared<common::Race>(installation(), race_->folder()));
    ResultBook book(there);
    book.chooseEvent(0);
    book.change(
        1, [&](Entrants& all, Entrant& rider) { esborraResultat(all, rider, book.rules().points, book.sprints()); });
    strike("5");
    EXPECT_EQ(finishers("dorsal"), "2, 5, 3");

    for (const int row : {4, 1})
        book.change(row, [](Entrants& all, Entrant& rider) { posaArribada(all, rider); });
    strike("4");
    EXPECT_EQ(finishers("dorsal"), "2, 5, 3, 4, 1");
    EXPECT_EQ(entry_->refusals(), QStringList(text::aboutBib.with(4, text::riderHasHisResult)));
}

TEST_F(Results, WhoWasRefusedAsEnteredIsStillToBeEnteredOnceHisResultIsDeleted)
{
    open({"Keirin_1"});
    strike("1 2 1");
    entry_->remove(1);
    EXPECT_EQ(entry_->refusals(), QStringList(text::stillToBeEntered.with(1)));
    strike("1");
    EXPECT_EQ(entry_->refusals(), QStringList());
}

TEST_F(Results, AScratchWithoutTimesAsksForNoneWhenItIsOpenedAgain)
{
    const struct {
        const char* event;
        const char* keys;
        bool asksForTime;
    } cases[]
        = {{"Scratch_1", "1 - 2 -", false}, {"Scratch_2", "1 001000 - 2 - -", true}, {"Kilometre_1", "1 -", true}};
    open({"Scratch_1", "Scratch_2", "Kilometre_1"});
    for (const char* other : {"Scratch_2", "Kilometre_1"})
        enter(other, {1, 2});
    for (const auto& each : cases) {
        SCOPED_TRACE(each.event);
        book_->chooseEvent(int(&each - cases));
        entry_->begin();
        entry_->ask(ResultPart::time, each.asksForTime);
        strike(each.keys);
        entry_.emplace(*book_).begin();
        EXPECT_EQ(entry_->asks(ResultPart::time), each.asksForTime);
    }
}

TEST_F(Results, ClearingAnEventTouchesNoOther)
{
    open({"Keirin_1", "Keirin_10"});
    for (const ResultPart part : {ResultPart::time, ResultPart::laps, ResultPart::points})
        entry_->ask(part, true);
    type("2,00:00:11:000,1,2");
    book_->giveAdditionalPoints(2, 4);
    for (const char* name : {"Keirin_1seri1Z.txt", "Keirin_1_cami.txt", "Keirin_10_cami.txt"})
        platform::writeLines(race_->file(name), {"1"});
    book_->clearEvent();
    EXPECT_EQ(stored("retirat,arribada,clasificacio,puntsTotals,puntsTotalsAd,temps", "Keirin_1 WHERE dorsal=2"),
        "A 0 0 0 0");
    EXPECT_EQ(platform::fileNames(race_->folder(), "Keirin*.txt"), QStringList{"Keirin_10_cami.txt"});
}

TEST_F(Results, ASprintKeepsItsEntriesUnlessTheFlyingTimesArrive)
{
    open({"Velocidad_1", "Mts_200_1"});
    for (const char* source : {"Mts_200_1", "Mts_200_2"})
        EXPECT_THROW(book_->copiaResultats(source), platform::Failure);
    EXPECT_EQ(stored("count(*)", "Velocidad_1"), "5");

    finish("Mts_200_1", {7, 8});
    run("UPDATE Mts_200_1 SET temps='00:00:1'||(9-dorsal)||':000'");
    book_->copiaResultats("Mts_200_1");
    EXPECT_EQ(stored("dorsal,clasificacio", "Velocidad_1"), "7 2, 8 1");

    EXPECT_EQ(whatIsMissing(*race_, meeting_->event()), QString());
    run("UPDATE Mts_200_1 SET temps='00:00:10:800' WHERE dorsal=7");
    const QString putRight = text::flyingTimesPutRight.with("Velocidad_1", "Mts_200_1", "7 (00:00:10:800)");
    EXPECT_EQ(whatIsMissing(*race_, meeting_->event()), putRight);
    run("UPDATE Mts_200_1 SET temps='00:00:09:000'");
    EXPECT_EQ(whatIsMissing(*race_, meeting_->event()), QString()) << "another series";
}

}
