#pragma once
#include "common/race/race.h"
#include "track/entrants.h"
#include "track/tournament/tournament_files.h"

#include <memory>

namespace track {

/// Who rides a round of one event: its pairs and heats, from the riders' marks and the rounds before it. What has been
/// ridden is not drawn anew.
class Draw {
public:
    Draw(std::shared_ptr<common::Race> race, const QString& event);

    bool isKeirin() const { return discipline_ == racedata::Discipline::Name::keirin; }
    bool isPursuit() const { return discipline_ == racedata::Discipline::Name::pursuit; }
    bool isQualifying(const EstatTorneig& state) const
    {
        return isPursuit() && state.formatTorneig == qualifyingFormat;
    }
    bool isClosedQualifying(const EstatTorneig& state) const
    {
        return isQualifying(state) && state.estatSeries == EstatTorneig::Series::closed;
    }
    /// Everybody rides it: the qualifying of a pursuit, or a keirin's first round.
    bool isForAll(const EstatTorneig& state) const
    {
        return isQualifying(state)
            || (isKeirin() && state.codiRonda.number == 1 && Heats::parse(state.composicioSeries).first == 1);
    }
    /// In a round behind the qualifying.
    bool mayRide(const Entrant& rider) const { return !isPursuit() || rider.time(); }
    /// The heat from a range of the ranking with which a sprint began, if it did.
    std::optional<EstatTorneig> specialSeries(const EstatTorneig& state) const;

    /// The ranking as it was before this round. Behind the qualifying of a pursuit ride only those who have a time, and
    /// its finals follow the times of the matches before them.
    std::vector<Seed> seedsOf(const EstatTorneig& state, Entrants before) const;
    /// As these riders would be drawn now.
    Round lineUp(const EstatTorneig& state, const Entrants& riders) const;
    /// As it goes on: with the pairings and results of its file, where they still hold.
    Round takenUp(const EstatTorneig& state, const Entrants& riders) const;
    /// Whether a round that has been ridden goes to others now, as the one before it has ended otherwise.
    bool goesToOthers(const Round& ridden, const EstatTorneig& state) const;

private:
    RoundPlan planOf(const EstatTorneig& state, const Entrants& riders) const;
    bool stands(const Round& stored, const Round& laidOut, const EstatTorneig& state) const;
    void addNames(Round& round) const;

    std::shared_ptr<common::Race> race_;
    QString event_;
    racedata::Discipline::Name discipline_;
    TournamentFiles files_;
};

}
