#pragma once
#include "challenge/standings/standings.h"
#include "common/race/race_kind.h"
#include "common/race/registre_cursa.h"
#include "common/series/series.h"
#include "racedata/entries/known_across_races.h"
#include "racedata/ranking/distances.h"

#include <QHash>

/// What the standings take from the folders of the races, as it stands there.
namespace challenge {

struct RaceRider {
    QString identity; ///< what joins his races; empty without an identity number
    int dorsal = 0;
    QString categoria;
    QString club;
    bool isMarkedForCup = false;
    racedata::RiddenTime ridden;
    RiderResult result;
};

struct RaceRows {
    QString name; ///< of its folder
    common::RegistreCursa record;
    common::RaceKind kind;
    racedata::Distances distances;
    std::vector<RaceRider> riders = {};
    std::vector<racedata::Team> teams = {};
    bool wasClassified = false;
    bool hasChangedSinceClassified = false;
    common::CategorySet categories = {}; ///< that have a race there
    QStringList withoutFinish = {}; ///< races of an event, by name, that have riders on the road and none home

    /// Whoever is of a category without a race could only stay at home.
    bool hasRaceFor(const QString& category) const { return categories.isEmpty() || categories.contains(category); }
    /// By anybody.
    bool wasFinished() const
    {
        return std::ranges::any_of(
            riders, [](const auto& rider) { return rider.result.outcome == Outcome::classified; });
    }
    /// To anybody.
    bool givesPoints() const { return std::ranges::any_of(riders, &RiderResult::hasPoints, &RaceRider::result); }
};

struct SeriesRows {
    common::RegistreChallenge settings;
    bool isOnTrack = false;
    std::vector<RaceRows> races; ///< race 1 first
    QHash<QString, RiderStanding> entries; ///< by identity: each rider as he was entered in his last race
    racedata::KnownAcrossRaces people; ///< who have more than one identity
    std::optional<QStringList> cupClubs; ///< where a file lists them
    QStringList remarks;
};

/// The races with these numbers. `goOn` hears how many have been read, and may give up. Throws a Failure that names the
/// race that cannot be read.
std::optional<SeriesRows> importaCurses(
    const common::Series& series, const std::vector<int>& numbers, const std::function<bool(int)>& goOn);

/// Adds the race that is being ridden. `today` are its riders with the places and times that they have now; in its own
/// folder most have none yet.
void afegeixCursaEnMarxa(
    SeriesRows& rows, const common::Series& series, const QString& folder, const std::vector<racedata::Rider>& today);
}
