#pragma once
#include "racedata/track/track_events.h"
#include "track/results/what_is_missing.h"
#include "track/texts.h"
#include "track/tournament/round_remarks.h"
#include "track/tournament/tournament_fixture.h"

#include <random>

namespace track {

/// A tournament that is ridden round by round, and opened anew for each step.
class RiddenTournament : public TournamentFixture {
protected:
    using Stage = Tournament::Stage;
    using Bibs = std::vector<int>;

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

    std::mt19937 random_{7};
};

}
