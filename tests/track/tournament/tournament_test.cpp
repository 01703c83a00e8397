#include "common/values/names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "racedata/track/round_files.h"
#include "support/killed.h"
#include "track/tournament/ridden_tournament.h"
#include "track/tournament/round_sheets.h"

#include <set>

namespace track {

class TournamentTest : public RiddenTournament {
protected:
    /// He has been the fastest all along.
    void correctTime(int dorsal)
    {
        race_->store({}, [&](auto& transaction) {
            transaction.run("UPDATE " + event_ + " SET temps='00:00:10:000' WHERE dorsal=?", {dorsal});
        });
    }
};

TEST_F(TournamentTest, ARoundThatAnotherComputerHasClosedIsNotClosedAgain)
{
    enter("Velocidad_1", 4);
    opened().chooseFormat(6);
    Tournament here = opened();
    Tournament elsewhere = opened();
    rideAsSeeded(elsewhere);
    const auto fasterLoses = [](Match& match) { match.races = {1, 1}; };
    EXPECT_THROW(here.changeMatch(0, fasterLoses), platform::Failure);
    EXPECT_THROW(here.closeRound(), platform::Failure);
    EXPECT_TRUE(here.follow());
    EXPECT_FALSE(here.follow());
    EXPECT_EQ(here.round().plan.code.text(), elsewhere.round().plan.code.text());
    EXPECT_EQ(here.round().bibs(), elsewhere.round().bibs());
    here.changeMatch(0, fasterLoses);
    EXPECT_TRUE(elsewhere.follow());
    EXPECT_EQ(elsewhere.round().matches[0].winner(), 1u);
}

TEST_F(TournamentTest, EveryFormatIsRiddenToItsEndAndTakenUpAtEveryRound)
{
    for (int format = 1; format <= 8; ++format) {
        SCOPED_TRACE(format);
        const Format& rules = formats()[size_t(format - 1)];
        enter(QString("Velocidad_%1").arg(format), rules.riders + format % 2);
        opened().chooseFormat(format);
        Bibs winners;
        for (size_t number = 1; number <= rules.rounds.size(); ++number) {
            Tournament tournament = opened();
            ASSERT_EQ(tournament.round().plan.code.text(), rules.rounds[number - 1].code);
            const Bibs bibs = tournament.round().bibs();
            EXPECT_EQ(std::set(bibs.begin(), bibs.end()).size(), bibs.size());
            // Who has just won rides the next matches, or is spared the heats.
            for (const int winner : format == federationFormat ? Bibs() : winners)
                EXPECT_EQ(std::count(bibs.begin(), bibs.end(), winner), tournament.round().lines.empty() ? 1 : 0);
            winners = rideAtRandom(tournament);

            // Killed between the marks and the state, the round is open again and closes to the same result.
            const auto state = platform::readLines(race_->file(event_ + "_cami.txt"));
            opened().closeRound();
            const Entrants closed = opened().riders();
            platform::writeLines(race_->file(event_ + "_cami.txt"), *state);
            EXPECT_EQ(opened().round().bibs(), bibs);
            opened().closeRound();
            EXPECT_TRUE(opened().riders() == closed);
        }
        const Tournament over = opened();
        EXPECT_EQ(over.stage(), Stage::over);
        EXPECT_EQ(over.round().matches.front().winnerText().toInt(), winners.front());
        EXPECT_EQ(over.riders().front().dorsal, winners.front());
        if (winners.size() == 2)
            EXPECT_EQ(over.riders()[2].dorsal, winners.back());
        for (int place = 1; const auto& rider : over.riders())
            EXPECT_EQ(rider.clasificacio, place++);
    }
}

TEST_F(TournamentTest, AnUndecidedMatchKeepsTheRoundOpenAndOldTicksDecideNoNewMatch)
{
    enter("Velocidad_1", 8);
    Tournament tournament = opened();
    EXPECT_THROW(tournament.chooseFormat(2), platform::Failure);
    tournament.chooseFormat(5);
    EXPECT_EQ(tournament.round().bibs(), (Bibs{1, 8, 2, 7, 3, 6, 4, 5}));
    EXPECT_THROW(tournament.closeRound(), platform::Failure);
    rideAsSeeded(tournament);
    EXPECT_EQ(
        *platform::readLines(race_->file("Velocidad_1_cami.txt")), (QStringList{" 5 ", "1A", " 0 ", " 2 ", "0400"}));
    rideAsSeeded(tournament);

    tournament.restart();
    tournament.closeRound();
    EXPECT_FALSE(tournament.undecided());

    tournament.restart();
    tournament.changeMatch(0, [](Match& match) { match.tick(0, 0); });
    EXPECT_FALSE(tournament.closeRound());
    tournament.dropLaterRounds();
    tournament.closeRound();
    EXPECT_EQ(tournament.round().bibs(), (Bibs{2, 8, 3, 4}));
    EXPECT_TRUE(tournament.undecided());
}

TEST_F(TournamentTest, TheFinalsCountUntilARoundBeforeThemEndsOtherwise)
{
    enter("Velocidad_1", 8);
    EXPECT_FALSE(isGoingOn());
    opened().chooseFormat(5);
    const auto ride = [this](Side winner) {
        Tournament tournament = opened();
        for (size_t row = 0; row < tournament.round().matches.size(); ++row)
            tournament.changeMatch(row, [&](Match& match) { match.races = {winner}; });
        return tournament.closeRound();
    };
    for (const Side winner : {0u, 0u, 1u}) {
        EXPECT_TRUE(isGoingOn());
        ride(winner);
    }
    const Bibs places = ranking(opened());
    ASSERT_EQ(places, (Bibs{2, 1, 4, 3, 5, 6, 7, 8}));
    EXPECT_FALSE(isGoingOn());

    opened().restart();
    for (int round = 1; round <= 3; ++round) {
        EXPECT_EQ(ranking(opened()), places) << "before round " << round << " is closed again";
        EXPECT_TRUE(isGoingOn());
        opened().closeRound();
    }
    EXPECT_EQ(ranking(opened()), places);
    EXPECT_FALSE(isGoingOn());

    opened().restart();
    opened().closeRound();
    EXPECT_FALSE(ride(1));
    EXPECT_EQ(ranking(opened()), (Bibs{3, 4, 1, 2, 5, 6, 7, 8})) << "the finals were ridden by others";
}

TEST_F(TournamentTest, AWithdrawalMeanwhileLeavesTheMatchesThatWereRidden)
{
    enter("Velocidad_1", 5);
    opened().chooseFormat(6);
    opened().changeMatch(1, [](Match& match) { match.tick(0, 1); });
    setStatus(2, "R");
    EXPECT_EQ(opened().round().bibs(), (Bibs{1, 4, 2, 3}));
    EXPECT_EQ(opened().round().matches[1].winnerText(), "3");
}

TEST_F(TournamentTest, ACorrectedQualifyingTimeLeavesAllRoundsThatWereRidden)
{
    for (const int format : {3, 4, 5, 7})
        for (const int dorsal : {6, 20}) {
            SCOPED_TRACE(QString("%1: bib %2").arg(format).arg(dorsal).toStdString());
            enter(QString("Velocidad_%1%2").arg(format).arg(dorsal), 20);
            Tournament tournament = opened();
            tournament.chooseFormat(format);
            std::vector<Bibs> ridden;
            while (tournament.stage() != Stage::over) {
                ridden.push_back(tournament.round().bibs());
                rideAtRandom(tournament);
                tournament.closeRound();
            }
            const Bibs places = ranking(tournament);

            correctTime(dorsal);
            Tournament again = opened();
            again.restart();
            for (const Bibs& bibs : ridden) {
                ASSERT_EQ(again.round().bibs(), bibs);
                again.closeRound();
            }
            EXPECT_EQ(again.stage(), Stage::over);
            EXPECT_TRUE(std::equal(places.begin(), places.begin() + 4, ranking(again).begin()));
        }
}

TEST_F(TournamentTest, RoundsThatWereRiddenStandWhoeverIsOutOfTheResultsSince)
{
    for (int game = 0; game < 12; ++game) {
        const int format = game % 4 + 1;
        SCOPED_TRACE(QString("%1, format %2").arg(game).arg(format).toStdString());
        enter(QString("Velocidad_%1").arg(game), formats()[size_t(format - 1)].riders + 4);
        opened().chooseFormat(format);
        std::vector<Bibs> ridden;
        while (opened().stage() != Stage::over) {
            Tournament round = opened();
            ridden.push_back(round.round().bibs());
            rideAtRandom(round);
            if (random_() % 3 == 0)
                setStatus(int(random_() % 12) + 1, random_() % 2 ? "R" : "A");
            opened().closeRound();
        }
        Bibs places = ranking(opened());
        for (int out = 0; out < 2; ++out) {
            const int dorsal = places[random_() % 8];
            setStatus(dorsal, "R");
            std::erase(places, dorsal);
        }

        Tournament again = opened();
        again.restart();
        for (const Bibs& bibs : ridden) {
            ASSERT_EQ(again.round().bibs(), bibs);
            ASSERT_TRUE(again.closeRound());
        }
        EXPECT_EQ(ranking(again), places);
    }
}

TEST_F(TournamentTest, ACorrectedQualifyingTimeLetsNobodyInWhoHasNotRiddenTheFirstRound)
{
    enter("Velocidad_1", 19);
    opened().chooseFormat(3);
    Tournament tournament = opened();
    for (size_t row = 0; row < 9; ++row)
        tournament.changeMatch(row, [](Match& match) { match.races = {0}; });
    correctTime(19);
    Tournament again = opened();
    again.closeRound();
    const Bibs repechage = again.round().bibs();
    EXPECT_EQ(std::set(repechage.begin(), repechage.end()), (std::set{10, 11, 12, 13, 14, 15, 16, 17, 18}));
}

TEST_F(TournamentTest, AWithdrawalAheadOfARepechageQualifiesNobodyWhoLosesIt)
{
    enter("Velocidad_1", 18);
    Tournament first = opened();
    first.chooseFormat(3);
    rideAsSeeded(first);
    ASSERT_EQ(first.round().bibs(), (Bibs{10, 13, 16, 11, 14, 17, 12, 15, 18}));
    for (size_t line = 0; const int dorsal : {16, 13, 10, 11, 14, 17, 12, 15, 18})
        first.enterFinisher(line++, dorsal);
    setStatus(2, "R");

    Tournament again = opened();
    again.closeRound();
    Bibs order = ranking(again);
    order.resize(12);
    EXPECT_EQ(order, (Bibs{1, 3, 4, 5, 6, 7, 8, 9, 11, 12, 16, 13}));
}

TEST_F(TournamentTest, WhoComesBackDoesNotReachTheFinalsByAnEarlierWin)
{
    enter("Velocidad_1", 9);
    Tournament quarterFinals = opened();
    quarterFinals.chooseFormat(5);
    rideAsSeeded(quarterFinals);
    setStatus(1, "R");
    Tournament semifinals = opened();
    rideAsSeeded(semifinals);
    rideAsSeeded(semifinals);
    setStatus(1, "");
    EXPECT_EQ(ranking(opened()), (Bibs{2, 3, 4, 5, 1, 6, 7, 8, 9}));
}

TEST_F(TournamentTest, KilledAtAnyMomentItEndsAsIfNothingHadHappened)
{
    // The weaker seed wins every match, so that a round that is lost or marked twice changes the order.
    const auto step = [](Tournament& tournament) {
        if (tournament.stage() == Stage::choosingFormat)
            return tournament.chooseFormat(2);
        if (const auto open = tournament.undecided())
            return tournament.changeMatch(open->row, [](Match& match) { match.tick(0, 1); });
        if (tournament.stage() == Stage::riding)
            tournament.closeRound();
    };
    const auto rideToEnd = [&] {
        Tournament tournament = opened();
        while (tournament.stage() != Stage::over)
            step(tournament);
        return ranking(tournament);
    };
    enter("Velocidad_1", 16);
    const Bibs undisturbed = rideToEnd();

    enter("Velocidad_2", 16);
    for (int kill = 0, reached = 0; kill < 30 && opened().stage() != Stage::over; ++kill) {
        std::optional<Tournament> ownOfChild;
        test::killedDuring(
            [&] {
                if (!ownOfChild)
                    ownOfChild.emplace(std::make_shared<common::Race>(installation(), race_->folder()), event_);
                step(*ownOfChild);
            },
            5 + kill);
        EXPECT_GE(opened().state().codiRonda.number, reached);
        reached = opened().state().codiRonda.number;
    }
    EXPECT_EQ(rideToEnd(), undisturbed);
}

TEST_F(TournamentTest, ARiderWithoutBibIsNamedAndCostsHisOpponentNothing)
{
    enter("Velocidad_1", 4);
    race_->store({}, [](auto& transaction) { transaction.run("UPDATE Velocidad_1 SET dorsal=0 WHERE dorsal=1"); });
    Tournament tournament = opened();
    EXPECT_TRUE(remarkOnRiders(tournament).startsWith(common::fullName(tournament.riders().front())));
    tournament.chooseFormat(6);
    rideAsSeeded(tournament);
    EXPECT_EQ(ranking(tournament), (Bibs{2, 4, 0, 3}));
}

TEST_F(TournamentTest, ASpecialSeriesIsTakenUpAsItWasComposed)
{
    enter("Velocidad_1", 12);
    Tournament federation = opened();
    federation.chooseFormat(federationFormat);
    rideAsSeeded(federation);
    federation.startSpecialSeries(5, 4);

    Tournament tournament = opened();
    EXPECT_EQ(tournament.round().bibs(), (Bibs{5, 6, 7, 8}));
    tournament.enterFinisher(0, 8);
    tournament.enterFinisher(2, 6);
    EXPECT_THROW(tournament.enterFinisher(1, 8), platform::Failure);
    EXPECT_THROW(tournament.enterFinisher(1, 1), platform::Failure);
    EXPECT_EQ(
        escriuFullDuels("V", tournament.round(), RoundSheet::results)[7].mid(25), "         8             6       ");
    correctTime(5); // who stays behind those who need not ride the series
    Tournament again = opened();
    again.closeRound();
    EXPECT_EQ(ranking(again), (Bibs{1, 2, 3, 4, 8, 6, 5, 7, 9, 10, 11, 12}));
    EXPECT_FALSE(opened().round().hasRiders());
}

TEST_F(TournamentTest, WhoWasAsFastAsTheLastOneOfTheFirstSprintsIsNamed)
{
    enter("Velocidad_1", 5);
    const auto giveTime = [this](int dorsal, const QString& time) {
        race_->store({}, [&](auto& transaction) {
            transaction.run("UPDATE " + event_ + " SET temps=? WHERE dorsal=?", {time, dorsal});
        });
    };
    giveTime(4, "00:00:12:000");
    giveTime(5, "00:00:12:000");
    opened().chooseFormat(6);
    ASSERT_EQ(opened().round().bibs(), (Bibs{1, 4, 2, 3}));
    EXPECT_TRUE(remarkOnRiders(opened()).contains(": 5."));

    giveTime(5, "00:00:11:999");
    EXPECT_EQ(opened().round().bibs(), (Bibs{1, 5, 2, 3}));
    EXPECT_EQ(remarkOnRiders(opened()), "");
}

TEST_F(TournamentTest, BeginsAnewWhereverItIsOpenOnceItsStartOrderIsReplaced)
{
    for (const char* event : {"Velocidad_1", "Keirin_1", "Persecucion_Individual_1"}) {
        SCOPED_TRACE(event);
        enter(event, 4);
        Tournament tournament = opened();
        const Stage first = tournament.stage();
        if (tournament.isKeirin())
            tournament.muntaRondaKeirin(KeirinPhase::final, {1, 4});
        else if (!tournament.isPursuit())
            tournament.chooseFormat(finalsFormat);
        EXPECT_TRUE(racedata::bibsInRiddenRounds(race_->folder(), event_).empty());
        if (tournament.isKeirin())
            tournament.enterFinisher(0, 2);
        else
            tournament.changeMatch(1, [](Match& match) { match.races[0] = match.faster = 0; });
        EXPECT_FALSE(racedata::bibsInRiddenRounds(race_->folder(), event_).empty());

        race_->store({}, [&](auto& transaction) { racedata::removeTournament(transaction, event_); });
        EXPECT_TRUE(tournament.follow());
        EXPECT_FALSE(tournament.follow());
        EXPECT_EQ(tournament.stage(), first);
    }
}

}
