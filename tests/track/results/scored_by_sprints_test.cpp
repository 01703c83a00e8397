#include "platform/files/files.h"
#include "platform/text/numbers.h"
#include "track/results/results_fixture.h"
#include "track/texts.h"

namespace track {

class ScoredBySprints : public ResultsFixture, public testing::WithParamInterface<racedata::PointsRules::Laps> {
protected:
    using Laps = racedata::PointsRules::Laps;

    /// Bibs 1, 2 and 3 win 5, 3 and 2 points and arrive in that order.
    void SetUp() override
    {
        ResultsFixture::SetUp();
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
    correct(1, ResultPart::laps, "1");
    EXPECT_EQ(ranked(), lapped);
    lookIntoSprints();
    EXPECT_EQ(ranked(), lapped);
    correct(1, ResultPart::laps, "0");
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
    correct(3, ResultPart::laps, "-1");
    const auto order = [&] { return stored("dorsal", "Puntuacion_1 WHERE retirat='' ORDER BY clasificacio"); };
    EXPECT_EQ(order(), "3, 1, 2");
    lookIntoSprints();
    EXPECT_EQ(order(), "3, 1, 2");
    const QString once = ranked();
    correct(3, ResultPart::laps, "-1"); // it has been counted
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
    correct(3, ResultPart::laps, "0");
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
    correct(1, ResultPart::laps, "-1");
    EXPECT_EQ(lapsBehindLeader(), "1:0 3:0 2:1");
    book_->decideBy({Laps::areWorthPoints});
    EXPECT_EQ(ranked(), "1 -1 25, 3 -1 22, 2 0 3");
    correct(3, ResultPart::laps, "0"); // another one has gained it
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
    correct(3, ResultPart::points, "4");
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

TEST_P(ScoredBySprints, WhoHasPointsButNoArrivalIsNamed)
{
    EXPECT_EQ(missing(), QString());
    entry_->remove(2);
    EXPECT_EQ(missing(), text::scorersWithoutArrival.with("Puntuacion_1", "2"));
}

TEST_P(ScoredBySprints, SprintsThatWereSetButNotEnteredAreNamed)
{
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
    correct(1, ResultPart::laps, "1");
    correct(1, ResultPart::points, "9");
    entry_->remove(1);
    type("1");
    EXPECT_EQ(ranked(), GetParam() == Laps::comeFirst ? "2 0 3, 3 0 2, 1 1 5" : "2 0 3, 3 0 2, 1 1 -15");
    sprints().changeLaps(1, &racedata::Rider::voltesP, -1);
    lookIntoSprints();
    EXPECT_EQ(ranked(), "1 0 5, 2 0 3, 3 0 2");
}

INSTANTIATE_TEST_SUITE_P(ByEitherRule, ScoredBySprints,
    testing::Values(racedata::PointsRules::Laps::comeFirst, racedata::PointsRules::Laps::areWorthPoints));

}
