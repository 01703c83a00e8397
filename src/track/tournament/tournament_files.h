#pragma once
#include "racedata/track/round_files.h"
#include "track/tournament/round.h"

namespace track {

/// Where a tournament stands.
struct EstatTorneig {
    enum class Series { none, running, closed }; ///< `closed`: the official says how it goes on

    int formatTorneig = 0; ///< 1 to 8; 0 until one is chosen
    RoundCode codiRonda = {}; ///< the round in work
    QString composicioSeries = {};
    bool rondaFinal = false; ///< the final has been ridden; in a keirin, it has been reached
    Series estatSeries = Series::none;
    KeirinPhase faseKeirin = KeirinPhase::normal;

    bool hasBegun() const { return formatTorneig != 0 && codiRonda.number > 0; }
    const Format& format() const { return formats().at(size_t(formatTorneig - 1)); }
};

/// The files in the meeting's folder from which a tournament is taken up again: its state, and one for each round.
class TournamentFiles {
public:
    TournamentFiles(QString folder, QString event);

    EstatTorneig readState() const;
    void writeState(const EstatTorneig& state) const;
    /// Whether rounds are still to be closed, maybe for the second time. A pursuit can end with its qualifying.
    bool isGoingOn() const;

    /// All that is stored of the state and of this round. Another computer that stores either changes it.
    QByteArray contents(RoundCode code) const;

    void gravaRonda(const Round& round, const EstatTorneig& state) const;
    /// The round with the riders and results of its file; nothing without one. Names are not filled in.
    std::optional<Round> llegeixRonda(const Round& laidOut) const;
    /// A round from 1 with its matches; without any when it has no file.
    Round matchesOf(const Format& format, int round) const;
    /// What the file of a round of heats begins with.
    std::optional<EstatTorneig> stateOfHeats(RoundCode code) const;

    bool hasRounds() const { return !roundFiles().isEmpty(); }
    /// Removes the files of this round and all later ones.
    void dropFrom(int round) const;
    void drop(RoundCode code) const;

private:
    QString stem() const { return racedata::roundsOf(event_); }
    QString statePath() const;
    QString pathOf(RoundCode code) const;
    QString bibsPathOf(RoundCode code) const;
    QStringList roundFiles() const;

    QString folder_;
    QString event_;
    racedata::Discipline::Name discipline_;
};

}
