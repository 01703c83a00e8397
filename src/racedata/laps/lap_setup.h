#pragma once
#include "common/race/race.h"
#include "common/values/category_set.h"
#include "common/values/times.h"

#include <optional>
#include <vector>

/// The set-up of a lap race: up to nine groups of categories, each with its laps, distance and start, that ride in up
/// to five races. A race's own set-up, the presets and those that the operator names have one format.
namespace racedata {

enum class StartType { together, byGroups, byCategories, individual };

struct GroupCategory {
    QString code;
    double minutes = 0; ///< its start behind the first one

    common::RaceTime offset() const { return common::RaceTime::ofSeconds(qRound64(minutes * 60)); }

    bool operator==(const GroupCategory&) const = default;
};

struct LapGroup {
    double voltes = 0;
    double km = 0; ///< of all its laps
    double interval = 0; ///< minutes; 0 unless the start is by groups
    std::vector<GroupCategory> categories = {};
    int race = 1; ///< in which it rides, 0 in none

    common::CategorySet categorySet() const;
    bool has(const QString& category) const;

    bool operator==(const LapGroup&) const = default;
};

struct LapSetup {
    static constexpr int mostGroups = 9;
    static constexpr int mostRaces = 5;

    QString tipusSeleccio = "Seleccio Propia";
    int races = 1;
    StartType start = StartType::together;
    std::vector<LapGroup> groups;

    /// Groups count from 1.
    const LapGroup& group(int number) const { return groups.at(size_t(number - 1)); }
    /// Nine digits: the race of each group, "0" for none.
    QString codiCombinacio() const;

    QStringList lines() const;
    /// Nothing unless the lines are a whole set-up.
    static std::optional<LapSetup> parse(const QStringList& lines);
    /// For a race without a set-up: all its categories in one group, with the laps and distance of its record.
    static LapSetup ofWholeRace(const common::Race& race);
    /// A kids' event has no set-up either, but its record holds the races. Of any other, and of more races than a
    /// set-up can hold, it gives one race, and no group.
    static LapSetup ofKidsEvent(const common::RegistreCursa& record, common::RaceKind kind);

    bool operator==(const LapSetup&) const = default;
};

/// Of one race of the event, none for one that holds no rider. `combination` holds a character for each group: the race
/// in which it rides, "0" for none.
common::CategorySet categoriesCursa(const common::RegistreCursa& record, const QString& combination, int race);

/// The race's own set-up, which may be missing.
QString ownLapSetup(const common::Race& race);
QString ownLapSetup(const QString& raceFolder);
QString standardLapSetup(const common::Folders& folders);
/// Whether its kind has one, or this race alone. In other races nobody but the rider list holds who starts later.
bool usesLapSetup(const common::Race& race);
/// Whether its categories have laps or races of their own there, and not as the rider list has split them.
bool isDividedBySetup(const common::Race& race);
/// Whether riders start with the offset that the rider list gives each of them, and not with their group.
bool haveOwnStarts(const common::Race& race);

/// Only reads. Nothing when the file is missing or not whole.
std::optional<LapSetup> readLapSetup(const QString& path);

/// The finish entry has a race for each group, the console of the laps and the rider list one for all groups that ride
/// together. This is the one of `Race::cursaTriada` as these two number it.
int chosenJointRace(const common::Race& event);
/// The group that is chosen stays if it rides in that race.
void chooseJointRace(common::Race& event, int number);

struct LapSetupRead {
    LapSetup setup;
    QString complaint = {}; ///< for the operator, when the file is damaged and the preset stands in for it
};
/// Only reads: the set-up of the file, else the preset of the race's type. A Failure says that neither is there.
LapSetupRead lleguirFitxer(const common::Race& race, const QString& path);

/// What the riders of a category get from their group.
struct GroupStart {
    int voltes = 0;
    /// Behind the first start; riders who start one by one keep their own.
    std::optional<common::RaceTime> offset;
    /// Where a category may ride in several races: only its riders of this one.
    std::optional<int> numCursa;
    int grup = 0; ///< its number, 1 to 9
};
void posaVoltesCategoria(
    platform::Transaction& transaction, const QString& table, const QString& categoria, const GroupStart& start);

/// Gives the riders the laps, start offset and number of their group; the first group has `firstNumber`. Who rides in
/// none has 0. The teams of a relay ride with their first leg.
void applyLapSetup(
    platform::Transaction& transaction, const common::Race& race, const LapSetup& setup, int firstNumber = 1);

/// Makes it the race's own set-up, and writes its groups into the race's record. A set-up whose categories do not fit
/// into the record is refused with a Failure, and nothing is written. Gives what the operator should look at in the
/// order of arrival.
QString gravasortida(
    platform::Transaction& transaction, common::Race& race, const LapSetup& setup, bool repeatedCategories);

}
