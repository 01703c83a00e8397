#include "platform/failure.h"
#include "timetrial/leaving.h"
#include "timetrial/start/list_edits.h"
#include "timetrial/texts.h"
#include "track/tournament/ridden_tournament.h"

namespace track {

using PursuitTest = RiddenTournament;

TEST_F(PursuitTest, APursuitSendsItsFourFastestToTheFinals)
{
    enter("Persecucion_Individual_1", 7);
    Tournament qualifying = opened();
    const Bibs pairs = {1, 7, 2, 6, 3, 5, 4, 0};
    ASSERT_EQ(qualifying.round().bibs(), pairs);
    for (size_t index = 1; index < 7; ++index)
        qualifying.changeMatch(index / 2,
            [&](Match& match) { match.setTime(index % 2, common::RaceTime::ofSeconds(300 - pairs[index])); });
    qualifying.closeRound();
    EXPECT_EQ(ranking(qualifying), (Bibs{7, 6, 5, 4, 3, 2, 1}));
    EXPECT_EQ(qualifying.riders().back().retirat, racedata::Status::withdrawn);

    EXPECT_EQ(opened().stage(), Stage::choosingPhases);
    EXPECT_EQ(opened().round().bibs(), pairs);
    opened().goToFinals();
    opened().changeMatch(0, [](Match& match) { match.faster = 1; });
    opened().changeMatch(1, [](Match& match) { match.setTime(0, common::RaceTime::ofSeconds(290)); });
    opened().closeRound();
    EXPECT_EQ(ranking(opened()), (Bibs{6, 7, 5, 4, 3, 2, 1}));
    EXPECT_EQ(opened().round().bibs(), (Bibs{7, 6, 5, 4}));
    EXPECT_EQ(lostWithoutTime(opened()), Bibs{4});
}

TEST_F(PursuitTest, APursuitWithEqualTimesWaitsForTheOfficial)
{
    enter("Persecucion_Individual_1", 5);
    const auto take = [this](size_t row, Side side, int seconds) {
        opened().changeMatch(row, [&](Match& match) { match.setTime(side, common::RaceTime::ofSeconds(seconds)); });
    };
    const Bibs pairs = opened().round().bibs();
    for (size_t index = 0; index < pairs.size(); ++index)
        if (pairs[index])
            take(index / 2, index % 2, std::min(300 + pairs[index], 304));
    opened().closeRound();
    opened().goToFinals();
    ASSERT_EQ(opened().round().bibs(), (Bibs{1, 2, 3, 4}));
    EXPECT_TRUE(remarkOnRiders(opened()).contains(": 5.")) << "as fast as the last finalist";

    take(0, 0, 290);
    take(0, 1, 290);
    take(1, 1, 290);
    take(1, 0, 290);
    EXPECT_EQ(remarkOnRiders(opened()), "");
    EXPECT_TRUE(opened().round().hasResults());
    for (const size_t row : {0u, 1u}) {
        ASSERT_TRUE(opened().undecided());
        EXPECT_EQ(opened().undecided()->row, row);
        opened().changeMatch(row, [](Match& match) { match.faster = 1; });
        take(row, 0, 290); // Enter once more
    }
    opened().closeRound();
    EXPECT_EQ(ranking(opened()), (Bibs{2, 1, 4, 3, 5}));
}

TEST_F(PursuitTest, WhoWasAsFastAsAFinalistOfAPursuitIsNamed)
{
    enter("Persecucion_Individual_1", 4);
    const auto qualify = [this](const std::map<int, int>& seconds) {
        for (size_t row = 0; row < opened().round().matches.size(); ++row)
            for (const Side side : {0u, 1u})
                opened().changeMatch(row, [&](Match& match) {
                    match.setTime(side, common::RaceTime::ofSeconds(seconds.at(match.riders[side].dorsal)));
                });
        opened().closeRound();
        opened().goToFinals();
    };
    qualify({{1, 300}, {2, 301}, {3, 301}, {4, 302}});
    ASSERT_EQ(opened().round().bibs(), (Bibs{1, 2, 3, 4}));
    EXPECT_TRUE(remarkOnRiders(opened()).contains(": 3."));

    opened().restart();
    qualify({{1, 300}, {2, 302}, {3, 301}, {4, 302}});
    EXPECT_EQ(opened().round().bibs(), (Bibs{1, 3, 2, 4}));
    EXPECT_EQ(remarkOnRiders(opened()), "") << "both ride for the third place";
}

TEST_F(PursuitTest, LateEntriesLeaveThePairsOfAPursuitsQualifying)
{
    enter("Persecucion_Individual_1", 7);
    opened().changeMatch(1, [](Match& match) { match.setTime(0, common::RaceTime::ofSeconds(300)); });
    enterLate({8, 9});
    EXPECT_EQ(opened().round().bibs(), (Bibs{1, 7, 2, 6, 3, 5, 4, 8, 9, 0})) << "as on the start sheet";
    EXPECT_EQ(opened().round().matches[1].times[0], common::RaceTime::ofSeconds(300));
}

TEST_F(PursuitTest, WhoIsMovedInTheStartOrderGetsAnotherOpponentUnlessSomebodyHasRidden)
{
    enter("Persecucion_Individual_1", 4);
    opened().keepStartSheet();
    ASSERT_EQ(opened().round().bibs(), (Bibs{1, 4, 2, 3}));
    const auto moveLastToTheFront = [this] {
        timetrial::Trial order(race_, timetrial::TimedEvent{event_, {}});
        const auto list = order.startList();
        const QString told = moveInStartList(order, list.back()->id, list.front()->id);
        handOverResults(order, common::Job::none);
        return told;
    };
    EXPECT_EQ(moveLastToTheFront(), "");
    EXPECT_EQ(opened().round().bibs(), (Bibs{4, 3, 1, 2}));
    opened().changeMatch(1, [](Match& match) { match.setTime(0, common::RaceTime::ofSeconds(300)); });
    EXPECT_EQ(moveLastToTheFront(), text::heatsStay);
    EXPECT_EQ(opened().round().bibs(), (Bibs{4, 3, 1, 2}));
}

TEST_F(PursuitTest, WhoWinsTheMatchesBehindAPursuitsQualifyingRidesTheFinals)
{
    // The higher bib is the faster winner, though it was the slower one in the qualifying.
    const auto ride = [this](Side winner) {
        Tournament tournament = opened();
        for (size_t row = 0; row < tournament.round().matches.size(); ++row)
            tournament.changeMatch(row, [&](Match& match) {
                for (const Side side : {0u, 1u})
                    match.setTime(
                        side, common::RaceTime::ofSeconds((side == winner ? 290 : 320) - match.riders[side].dorsal));
            });
        tournament.closeRound();
    };
    const struct {
        int format;
        Bibs finalists, others; ///< when the slower one of the qualifying wins each match, and when the faster one does
    } cases[] = {{5, {8, 7, 6, 5}, {4, 3, 2, 1}}, {6, {4, 3, 2, 1}, {2, 1, 4, 3}}};
    for (const auto& [format, finalists, others] : cases) {
        SCOPED_TRACE(format);
        enter(QString("Persecucion_Individual_%1").arg(format), 9);
        EXPECT_THROW(opened().chooseFormat(format), platform::Failure) << "nobody has a time";
        Tournament qualifying = opened();
        for (size_t row = 0; row < qualifying.round().matches.size(); ++row)
            qualifying.changeMatch(row, [](Match& match) {
                for (const Side side : {0u, 1u})
                    match.setTime(side, common::RaceTime::ofSeconds(300 + match.riders[side].dorsal));
            });
        qualifying.closeRound();
        opened().chooseFormat(format);
        ride(1);
        EXPECT_TRUE(opened().goToFinals());
        EXPECT_EQ(opened().round().bibs(), finalists);
        ride(0);
        Bibs places = ranking(opened());
        places.resize(4);
        EXPECT_EQ(places, finalists);
        EXPECT_FALSE(isGoingOn());

        opened().restart();
        EXPECT_FALSE(opened().undecided()) << "the matches are back with their results";
        opened().closeRound();
        EXPECT_TRUE(opened().goToFinals());
        EXPECT_TRUE(opened().round().hasResults());
        opened().restart();
        ride(0);
        EXPECT_FALSE(opened().goToFinals()) << "the finals were ridden by others";
        opened().dropLaterRounds();
        EXPECT_TRUE(opened().goToFinals());
        EXPECT_EQ(opened().round().bibs(), others);
        EXPECT_FALSE(opened().round().hasResults());

        opened().restart();
        const int passedOver = opened().round().matches[0].riders[0].dorsal;
        opened().changeMatch(0, [](Match& match) { match.setTime(0, {}); });
        opened().closeRound();
        EXPECT_EQ(lostWithoutTime(opened()), Bibs{passedOver});
    }
}

TEST_F(PursuitTest, AQualifyingTimeIsPutRightAfterThePursuitsFinals)
{
    enter("Persecucion_Individual_1", 5);
    const auto take = [&](int dorsal, int seconds) {
        Tournament qualifying = opened();
        const Bibs bibs = qualifying.round().bibs();
        const auto index = size_t(std::ranges::find(bibs, dorsal) - bibs.begin());
        qualifying.changeMatch(
            index / 2, [&](Match& match) { match.setTime(index % 2, common::RaceTime::ofSeconds(seconds)); });
    };
    for (int dorsal = 1; dorsal <= 5; ++dorsal)
        take(dorsal, 300 + dorsal);
    opened().closeRound();
    opened().goToFinals();
    for (const size_t row : {0u, 1u})
        opened().changeMatch(row, [](Match& match) { match.faster = 1; });
    EXPECT_TRUE(isGoingOn());
    opened().closeRound();
    ASSERT_EQ(ranking(opened()), (Bibs{2, 1, 4, 3, 5}));
    EXPECT_FALSE(isGoingOn());

    race_->store({},
        [&](auto& transaction) { transaction.run("UPDATE " + event_ + " SET temps='00:05:06:000' WHERE dorsal=5"); });
    opened().restart();
    EXPECT_TRUE(opened().isQualifying());
    EXPECT_TRUE(isGoingOn()) << "the finals wait to be closed again";
    {
        platform::Transaction withoutCommit(race_->database());
        withoutCommit.run("UPDATE " + event_ + " SET temps='00:05:04:000',arribada=dorsal WHERE dorsal IN (3,4)");
        EXPECT_TRUE(isGoingOn()) << "which matters more than that two are level";
    }
    take(2, 299);
    EXPECT_EQ(ranking(opened()), (Bibs{2, 1, 3, 4, 5}));
    EXPECT_EQ(opened().riders().back().temps, "00:05:06:000") << "as it was corrected at the results";
    EXPECT_TRUE(opened().goToFinals());
    opened().closeRound();
    EXPECT_EQ(ranking(opened()), (Bibs{2, 1, 4, 3, 5})) << "the same four: their finals stand";

    opened().restart();
    take(4, 310);
    EXPECT_FALSE(opened().goToFinals());
    EXPECT_TRUE(opened().isQualifying());
    opened().dropLaterRounds();
    EXPECT_TRUE(opened().goToFinals());
    EXPECT_EQ(opened().round().bibs(), (Bibs{2, 1, 3, 5}));
    EXPECT_FALSE(opened().round().hasResults());
}

TEST_F(PursuitTest, ATimeThatIsCorrectedAtTheResultsStaysWhenAnotherIsCorrectedInTheQualifying)
{
    enter("Persecucion_Individual_1", 2);
    const auto take = [&](Side side, int seconds) {
        Tournament qualifying = opened();
        qualifying.changeMatch(0, [&](Match& match) { match.setTime(side, common::RaceTime::ofSeconds(seconds)); });
        return qualifying;
    };
    take(0, 300);
    take(1, 310).closeRound();
    race_->store({},
        [&](auto& transaction) { transaction.run("UPDATE " + event_ + " SET temps='00:05:20:000' WHERE dorsal=1"); });
    Tournament again = opened();
    again.restart();
    again.closeRound();
    EXPECT_EQ(again.riders().back().temps, "00:05:20:000") << "also when the qualifying is opened anew";
    take(1, 315).closeRound();
    EXPECT_EQ(ranking(opened()), (Bibs{2, 1}));
    take(1, 330); // counts at once, as the next correction may follow at the results
    EXPECT_EQ(ranking(opened()), (Bibs{1, 2}));
}

}
