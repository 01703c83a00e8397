#include "track/tournament/tournament.h"

#include "common/values/names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "racedata/track/event_ranking.h"
#include "support/killed.h"
#include "track/results/what_is_missing.h"
#include "track/texts.h"
#include "track/tournament/round_sheets.h"
#include "track/tournament/tournament_fixture.h"

#include <random>
#include <set>

namespace track {
namespace {

using Stage = Tournament::Stage;
using Bibs = std::vector<int>;

class TournamentTest : public TournamentFixture {
protected:
    Tournament opened() { return Tournament(race_, event_); }

    /// Gives the winners, of matches and of heats.
    Bibs rideAtRandom(Tournament& tournament)
    {
        Bibs winners;
        for (size_t row = 0; row < tournament.round().matches.size(); ++row) {
            tournament.changeMatch(row, [&](Match& match) {
                for (size_t race = 0; race < 3; ++race)
                    match.tick(race, random_() % 2);
            });
            winners.push_back(tournament.round().matches[row].winnerText().toInt());
        }
        for (int heat = 0; heat < tournament.round().plan.heats.count; ++heat) {
            const auto [first, end] = tournament.round().linesOf(heat);
            const Bibs all = tournament.round().bibs();
            Bibs order(all.begin() + long(first), all.begin() + long(end));
            std::erase(order, 0);
            std::shuffle(order.begin(), order.end(), random_);
            for (size_t place = 0; place < order.size(); ++place)
                tournament.enterFinisher(first + place, order[place]);
            winners.push_back(order.front());
        }
        return winners;
    }

    static void rideAsSeeded(Tournament& tournament)
    {
        for (size_t row = 0; row < tournament.round().matches.size(); ++row)
            tournament.changeMatch(row, [](Match& match) { match.races = {0}; });
        for (size_t line = 0; line < tournament.round().lines.size(); ++line)
            tournament.enterFinisher(line, tournament.round().lines[line].rider.dorsal);
        tournament.closeRound();
    }

    void rideTwoHeatsAndFinal()
    {
        opened().muntaRondaKeirin(KeirinPhase::normal, {2, 3});
        Tournament heats = opened();
        rideAsSeeded(heats);
        opened().muntaRondaKeirin(KeirinPhase::final, {1, 2});
        Tournament final = opened();
        rideAsSeeded(final);
    }

    static Bibs ranking(const Tournament& tournament)
    {
        Bibs bibs;
        for (const auto& rider : tournament.riders())
            bibs.push_back(rider.dorsal);
        return bibs;
    }

    void setStatus(int dorsal, const QString& letter)
    {
        race_->store({}, [&](auto& transaction) {
            transaction.run("UPDATE " + event_ + " SET retirat=? WHERE dorsal=?", {letter, dorsal});
        });
    }

    /// As the results say it.
    bool isGoingOn() const
    {
        const auto event = racedata::TrackEvent::of(event_);
        const QString missing = whatIsMissing(*race_, event);
        EXPECT_TRUE(missing.isEmpty()
            || missing == text::tournamentIsGoingOn.with(event.titol, text::rideTheRounds, text::entryOfResults));
        return !missing.isEmpty();
    }

    /// He has been the fastest all along.
    void correctTime(int dorsal)
    {
        race_->store({}, [&](auto& transaction) {
            transaction.run("UPDATE " + event_ + " SET temps='00:00:10:000' WHERE dorsal=?", {dorsal});
        });
    }

    std::mt19937 random_{7};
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
    EXPECT_TRUE(tournament.remarkOnRiders().startsWith(common::fullName(tournament.riders().front())));
    tournament.chooseFormat(6);
    rideAsSeeded(tournament);
    EXPECT_EQ(ranking(tournament), (Bibs{2, 4, 0, 3}));
}

TEST(RoundSheets, HaveTheirColumns)
{
    Round round{{{1}, "Ronda", 1}, {{{Seed{12, "Vidal Roca, Oriol Maria"}, Seed{7, "Mas, Pau"}}, {1}}}};
    const QString rule(59, u'_');
    EXPECT_EQ(escriuFullDuels("Elit", round, RoundSheet::results),
        (QStringList{"Elit", "", "Ronda", rule, "", "  12 - Vidal Roca, Oriol ",
            "   7 - Mas, Pau" + QString(29, u' ') + "Guanyador : 7", rule}));
    round = {keirinPlan(3, KeirinPhase::final, {2, 2}), {},
        {{{7, "Mas, Pau"}}, {{12, "Vidal, Ot"}}, {{3, "Roca, Pol"}}, {{5, "Puig, Jan"}}}};
    const QStringList keirin = escriuFullKeirin("Elit", round, KeirinPhase::final, RoundSheet::start);
    EXPECT_EQ(keirin[1], "Orden : 3 - Serie (FINALES) KEIRIN (FINALES)");
    EXPECT_EQ(keirin[4].mid(49), " _____");
    round.lines[0].finisher = 12;
    round.lines[1].finisher = 7;
    round.lines[2].finisher = 5;
    const QString keirinRule(56, u'_');
    EXPECT_EQ(escriuFullKeirin("Elit", round, KeirinPhase::final, RoundSheet::results).mid(4, 6),
        (QStringList{"  12 - Vidal, Ot" + QString(34, u' ') + " 1ª   12",
            "   7 - Mas, Pau" + QString(35, u' ') + " 2ª    7", keirinRule, "",
            "   5 - Puig, Jan" + QString(34, u' ') + " 3ª    5", "   3 - Roca, Pol" + QString(34, u' ')}));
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

TEST_F(TournamentTest, AKeirinGoesThroughARepechageToItsFinal)
{
    enter("Keirin_1", 15);
    EXPECT_THROW(opened().restart(), platform::Failure);
    opened().muntaRondaKeirin(KeirinPhase::normal, {2, 8});
    Tournament first = opened();
    const Bibs heats = {1, 4, 5, 8, 9, 12, 13, 15, 2, 3, 6, 7, 10, 11, 14};
    EXPECT_EQ(first.round().bibs(), heats);
    rideAsSeeded(first);
    EXPECT_EQ(opened().stage(), Stage::composingHeats);

    opened().muntaRondaKeirin(KeirinPhase::repechage, {1, 5, 11});
    Tournament repechage = opened();
    EXPECT_EQ(repechage.round().plan.title, "2 - Serie (REPESCAS)");
    EXPECT_EQ(repechage.round().bibs(), (Bibs{11, 12, 13, 14, 15}));
    repechage.enterFinisher(0, 15);
    repechage.closeRound();

    opened().muntaRondaKeirin(KeirinPhase::final, {2, 6});
    Tournament final = opened();
    EXPECT_EQ(final.round().bibs(), (Bibs{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 15, 11}));
    const Bibs winners = rideAtRandom(final);
    final.closeRound();
    EXPECT_EQ((Bibs{ranking(final)[0], ranking(final)[6]}), winners);
    EXPECT_TRUE(final.riders().back().hasResult());

    final.restart();
    EXPECT_EQ(opened().round().bibs(), heats);
    EXPECT_FALSE(opened().undecided());
    EXPECT_FALSE(opened().riders().front().hasResult());
}

TEST_F(TournamentTest, AKeirinHasResultsFromItsFinalOnAndTheirCorrectionsStay)
{
    enter("Keirin_1", 9);
    const auto placed = [this] {
        Bibs bibs;
        const Tournament tournament = opened();
        for (const auto& rider : tournament.riders())
            if (rider.hasResult())
                bibs.push_back(rider.dorsal);
        return bibs;
    };
    opened().muntaRondaKeirin(KeirinPhase::normal, {3, 3});
    Tournament first = opened();
    rideAsSeeded(first);
    opened().muntaRondaKeirin(KeirinPhase::final, {3, 3});
    EXPECT_EQ(placed(), Bibs());

    setStatus(9, "R");
    Tournament final = opened();
    const Bibs bestFirst = final.round().bibs();
    EXPECT_EQ(bestFirst, ranking(first));
    rideAsSeeded(final);
    EXPECT_EQ(placed(), (Bibs{1, 2, 3, 4, 5, 6, 7, 8}));

    setStatus(1, "A");
    Tournament again = opened();
    again.enterFinisher(1, 0);
    again.enterFinisher(2, 0);
    again.enterFinisher(1, 3);
    again.enterFinisher(2, 2);
    again.closeRound();
    EXPECT_EQ(placed(), (Bibs{3, 2, 4, 5, 6, 7, 8}));
}

TEST_F(TournamentTest, WhoHasFinishedInNoHeatOfAKeirinHasNoPlace)
{
    enter("Keirin_1", 9);
    opened().muntaRondaKeirin(KeirinPhase::normal, {2, 4});
    Tournament heats = opened();
    ASSERT_EQ(heats.round().bibs(), (Bibs{1, 4, 5, 8, 2, 3, 6, 7}));
    EXPECT_EQ(heats.remarkOnRiders(), text::ridersWithoutHeat.with("9", text::keirinCompose));
    const auto arrive = [](Tournament& round, size_t line, const Bibs& bibs) {
        for (const int dorsal : bibs)
            round.enterFinisher(line++, dorsal);
    };
    arrive(heats, 0, {1, 4, 5});
    arrive(heats, 4, {2, 3, 6, 7});
    heats.closeRound();

    opened().muntaRondaKeirin(KeirinPhase::final, {2, 4});
    Tournament final = opened();
    ASSERT_EQ(final.round().bibs(), (Bibs{1, 2, 3, 4, 5, 6, 7, 8}));
    arrive(final, 0, {2, 1, 4});
    arrive(final, 4, {5, 6, 7});
    final.closeRound();
    const auto places = [this] {
        QStringList shown;
        const Tournament tournament = opened();
        for (const Entrant& rider : tournament.riders())
            shown << QString("%1:%2%3")
                         .arg(rider.dorsal)
                         .arg(rider.clasificacio)
                         .arg(rider.hasResult() ? "" : letterOf(rider.retirat));
        return shown.join(u' ');
    };
    EXPECT_EQ(places(), "2:1 1:2 4:3 3:4 5:5 6:6 7:7 8:0A 9:0A") << "3 has fallen, and is ahead of the next heat";
    EXPECT_EQ(final.withoutPlace(), (Bibs{8, 9}));

    setStatus(6, "A");
    final = opened();
    final.enterFinisher(7, 8);
    EXPECT_TRUE(final.isCorrected());
    final.closeRound();
    EXPECT_EQ(places(), "2:1 1:2 4:3 3:4 5:5 7:6 8:7 6:0A 9:0A") << "he had ridden after all";
    final.enterFinisher(7, 0);
    final.closeRound();
    EXPECT_EQ(final.withoutPlace(), (Bibs{8, 9}));
}

TEST_F(TournamentTest, RidersWhoLeaveAKeirinInTheSamePlaceAreLevelWhateverWasDrawn)
{
    enter("Keirin_1", 6);
    race_->store({}, [](auto& transaction) { transaction.run("UPDATE Keirin_1 SET arribada=orden"); });
    rideTwoHeatsAndFinal();

    Entrants riders = opened().riders();
    auto placed = racedata::finishersOf(riders);
    racedata::ordenaProva(placed, racedata::disciplineOf(event_), {});
    Bibs places;
    for (const Entrant* rider : placed)
        places.push_back(rider->clasificacio);
    EXPECT_EQ(places, (Bibs{1, 2, 3, 3, 5, 5}));
}

TEST_F(TournamentTest, APursuitSendsItsFourFastestToTheFinals)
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
}

TEST_F(TournamentTest, APursuitWithEqualTimesWaitsForTheOfficial)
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
    EXPECT_TRUE(opened().remarkOnRiders().contains(": 5.")) << "as fast as the last finalist";

    take(0, 0, 290);
    take(0, 1, 290);
    take(1, 1, 290);
    take(1, 0, 290);
    EXPECT_EQ(opened().remarkOnRiders(), "");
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

TEST_F(TournamentTest, WhoWasAsFastAsAFinalistOfAPursuitIsNamed)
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
    EXPECT_TRUE(opened().remarkOnRiders().contains(": 3."));

    opened().restart();
    qualify({{1, 300}, {2, 302}, {3, 301}, {4, 302}});
    EXPECT_EQ(opened().round().bibs(), (Bibs{1, 3, 2, 4}));
    EXPECT_EQ(opened().remarkOnRiders(), "") << "both ride for the third place";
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
    EXPECT_TRUE(opened().remarkOnRiders().contains(": 5."));

    giveTime(5, "00:00:11:999");
    EXPECT_EQ(opened().round().bibs(), (Bibs{1, 5, 2, 3}));
    EXPECT_EQ(opened().remarkOnRiders(), "");
}

TEST_F(TournamentTest, LateEntriesLeaveThePairsOfAPursuitsQualifying)
{
    enter("Persecucion_Individual_1", 7);
    opened().changeMatch(1, [](Match& match) { match.setTime(0, common::RaceTime::ofSeconds(300)); });
    race_->store({}, [&](auto& transaction) {
        transaction.run("INSERT INTO " + event_
            + " (dorsal,DNI,orden,retirat,temps) SELECT dorsal,DNI,0,'A','' FROM master WHERE dorsal IN (8,9)");
    });
    EXPECT_EQ(opened().round().bibs(), (Bibs{1, 7, 2, 6, 3, 5, 4, 8, 9, 0})) << "as on the start sheet";
    EXPECT_EQ(opened().round().matches[1].times[0], common::RaceTime::ofSeconds(300));
}

TEST_F(TournamentTest, WhoWinsTheMatchesBehindAPursuitsQualifyingRidesTheFinals)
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
    }
}

TEST_F(TournamentTest, AQualifyingTimeIsPutRightAfterThePursuitsFinals)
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

TEST_F(TournamentTest, ATimeThatIsCorrectedAtTheResultsStaysWhenAnotherIsCorrectedInTheQualifying)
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

TEST(Heats, AreFilledInTheirOrder)
{
    std::vector<Seed> ranking;
    for (int dorsal = 1; dorsal <= 9; ++dorsal)
        ranking.push_back({dorsal, {}});
    for (const auto& [fill, bibs] : {std::pair{Fill::byRows, Bibs{1, 4, 7, 2, 5, 8, 3, 6, 9}},
             {Fill::zigzag, {1, 6, 7, 2, 5, 8, 3, 4, 9}}, {Fill::inOrder, {1, 2, 3, 4, 5, 6, 7, 8, 9}}})
        EXPECT_EQ((Round{{}, {}, muntaSeries({3, 3, 1, fill}, ranking, 9)}.bibs()), bibs);
}

}
}
