#pragma once
#include "common/race/race_clock.h"
#include "common/series/registre_challenge.h"
#include "racedata/rider.h"
#include "screens/files/display_folder.h"
#include "setup/categories/category_selection.h"

/// The race that the display screen shows, as its folder holds it. The screen keeps all of it to itself: nothing here
/// is the program's current race.
namespace screens {

struct ShownRace {
    common::RegistreCursa record;
    common::RegistreChallenge series;
    common::RaceKind kind;
    ScreenSettings settings;
    bool isOpening = false; ///< the timing window has opened the screen anew: its settings are in force
    racedata::TimingPoint at;
    int race = 0; ///< 1 or 2 where categories ride in two races, else 0
    int course = 0; ///< the same of the general: its races need not all have been divided
    std::vector<racedata::Rider> riders;
    std::vector<racedata::Rider> general; ///< of the series with this race added, if it has one
    setup::CategorySelection groups; ///< without those that hold no category
    LastAndNext arrivals;
    std::optional<common::ClockStart> clock;

    bool isTrack() const { return kind.category == common::RaceCategory::pista; }
    /// 0 where neither the race nor the general has two.
    int courseOnShow() const { return std::max(race, course); }
};

/// Watches a folder for news. Runs beside the windows, as the folder may lie on a drive that does not answer.
class ShownFolder {
public:
    enum class Kind {
        display, ///< the timing windows' flags are taken back once they are seen
        race, ///< a race's own folder, picked by hand: only read
    };
    ShownFolder(const common::Installation& installation, QString folder, Kind kind);

    const QString& folder() const { return folder_; }
    Kind kind() const { return kind_; }

    /// The race when something is new there since the last look, or `anyway`. A Failure while it cannot be read whole;
    /// then the next look tries again.
    std::optional<ShownRace> look(bool anyway = false);

private:
    bool hasNews();
    bool takesFlagsBack();
    ShownRace read() const;

    const common::Installation& installation_;
    QString folder_;
    Kind kind_;
    int at_ = 0;
    bool isOpening_ = true;
    QString resultsStamp_, recordStamp_; ///< of the files when they were read last
    bool isToRead_ = true;
};

/// Which of the two races of an event the screen shows, and the next time trial opens.
int chosenRace(const common::Folders& folders);
void chooseRace(const common::Folders& folders, int race);
QString nameOfCourse(int race, platform::Language language = platform::language());

}
