#pragma once
#include "challenge/computation/computation.h"
#include "common/race/race.h"
#include "common/race/race_clock.h"
#include "platform/failure.h"
#include "platform/machine/worker.h"
#include "racedata/rider.h"
#include "racedata/track/screen_copy.h"
#include "screens/files/display_folder.h"

#include <atomic>

/// How a race gets to the screens, from whatever window it is timed in: a copy of its results in the display folder, in
/// a series with the general as it is with this race added. The race and its series are only read.
///
/// A timing window has a `ScreenLink` that asks it for the hand-off:
///
///     , screens_(*this, [this] { return screens::HandOff::of(race(), screens::asOnPaper(race())); })
///     screens_.resultEntered();   // wherever the window shows what was stored
namespace screens {

/// Fills the tables of the display folder that hold the race, from the race's database. Runs beside the windows.
using Results = std::function<void(const platform::Database& race, platform::Transaction& screens)>;

/// Ranked as the classification of the race would be now.
Results asOnPaper(const common::Race& race);
/// By a window that ranks its riders itself: gives each of the list his place and times, or leaves him out with false.
/// At a timing point the times are those taken there.
Results placedBy(std::function<bool(racedata::Rider&)> place, int point = 0);
/// The same from riders who have both already; the others of the list have no place.
Results placedAs(std::vector<racedata::Rider> ranked);
/// With the places that are stored: a points race renews them with each sprint.
Results asStored();
/// An event of a track meeting, by its table.
Results ofTrackEvent(const QString& table, const racedata::PointsRules& rules = {},
    racedata::TrackScreen when = racedata::TrackScreen::duringRace);

enum class Extent {
    results,
    withGeneral, ///< the races before this one are read again, and the screens load anew
    opening, ///< the screens also get their settings
};

/// One race on its way. It holds values only, so no key waits while it is written.
struct HandOff {
    /// Of an event of several races the screens can show one by its number, as if it were the whole, or with 0 each in
    /// its turn.
    static HandOff of(const common::Race& race, Results results, std::optional<int> raceOfEvent = {});

    const common::Installation* installation = nullptr;
    QString raceFolder;
    common::RegistreCursa record;
    common::RaceKind kind;
    Results results;
    racedata::TimingPoint at = {};
    bool hasGeneral = false; ///< from the second race on of a stage race, or of a challenge by time

    /// What a screen shows of riders who start one by one.
    struct OneByOne {
        LastAndNext riders;
        std::optional<common::ClockStart> clock;
    };
    std::optional<OneByOne> oneByOne = {};
    bool showsArrivals = false; ///< the screen opens with them and the clock

    /// The races before this one, read for its first results.
    using Earlier = std::optional<challenge::StandingsOfToday>;
    /// Gives what the operator should know of them, when they are read.
    QStringList write(Extent extent, Earlier& earlier) const;
    QStringList write(Extent extent) const;

private:
    /// Race and general. Gives why the general is missing; then the screens show the race alone.
    std::optional<platform::Failure> fillTables(const QString& folder, Extent extent, Earlier& earlier) const;
    std::vector<racedata::Rider> general(const platform::Transaction& screens, Earlier& earlier) const;
};

/// Writes what a window hands on, one after the other beside it. Results that newer ones have overtaken are dropped,
/// and the earlier races of a series are worked out once.
class Feed : public QObject {
    Q_OBJECT

public:
    /// The first one always brings the general.
    void send(HandOff handOff, Extent extent = Extent::results);
    /// Another race or timing point: its general is worked out with the next one.
    void renewGeneral() { hasGeneral_ = false; }
    /// Waits for the last one.
    void finish() { worker_.finish(); }

Q_SIGNALS:
    /// `failure` is empty when all went well; then `remarks` tell what is doubtful in the races before this one.
    void written(screens::Extent extent, const QString& failure, const QStringList& remarks);

private:
    bool hasGeneral_ = false;
    std::atomic<int> newest_ = 0;
    HandOff::Earlier earlier_; ///< the worker's
    platform::Worker worker_;
};

}
