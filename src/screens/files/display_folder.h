#pragma once
#include "common/office/installation.h"
#include "racedata/timing/starter.h"

#include <array>

/// The small files through which the timing windows and a display screen talk, on this computer or over a shared
/// drive. They lie in `folders().transferencia`, beside copies of the race's record and its series', and the database
/// with the riders. Whoever writes replaces a file in one step; reading one that is missing or not whole gives nothing,
/// and one that cannot be reached is a Failure, so a screen keeps what it last had.
namespace screens {

/// Tables of the display folder's `files::raceDatabase`. In both `arribada` above 0 means that the rider has a place.
inline const QString shownRace = QStringLiteral("masterCRI"); ///< the race as it stands
inline const QString shownGeneral = QStringLiteral("Master_Challenge"); ///< the series with this race added, `tempsGen`

/// "actual.dat": the timing side sets the flags, and the screen takes back those that it has seen.
struct ScreenState {
    bool hasNews = false;
    int at = 0; ///< the run of a downhill, 1 or 2; else the timing point, 0 the finish
    bool isToReload = false; ///< records and settings are new as well

    static std::optional<ScreenState> read(const QString& folder);
    void write(const QString& folder) const;

    bool operator==(const ScreenState&) const = default;
};

/// "configuracio Normal.dat" at the finish, "configuracio Intermitg.dat" at the other timing points.
struct ScreenSettings {
    int layout = 0; ///< 0 to 2
    bool isPublic = false; ///< without the operator's controls
    int colours = 0; ///< 0 to 2
    bool showsArrivals = false; ///< the last and next riders and the clock

    static std::optional<ScreenSettings> read(const QString& folder, int point);
    void write(const QString& folder, int point) const;

    bool operator==(const ScreenSettings&) const = default;
};

/// The last two riders in and the next two, as the time trial hands them on; empty texts where there is nobody.
struct LastAndNext {
    struct Arrived {
        QString rider; ///< "12-Vidal , Oriol"
        QString time;
        int dorsal = 0;
        bool operator==(const Arrived&) const = default;
    };
    struct Expected {
        QString rider;
        QString start; ///< "hh:mm:ss:mmm" on the race clock
        bool operator==(const Expected&) const = default;
    };
    std::array<Arrived, 2> arrived; ///< the last one first
    std::array<Expected, 2> expected;

    static QString named(int dorsal, const QString& surname, const QString& name);
    static std::optional<LastAndNext> read(const QString& folder, racedata::TimingPoint at);
    void write(const QString& folder, racedata::TimingPoint at) const;

    bool operator==(const LastAndNext&) const = default;
};

/// "ultimo en llegar.dat" and its kin. The race's own folder has files of the same names that hold only four bibs.
QString lastAndNextFile(racedata::TimingPoint at);

/// The race clock of each run, for `common::ClockStart`: "CRI.dat", "CRI2.dat".
QString clockFile(int serie);

}
