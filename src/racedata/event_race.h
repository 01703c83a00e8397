#pragma once
#include "common/race/race.h"
#include "common/values/category_set.h"
#include "racedata/conditions.h"

#include <optional>

namespace racedata {

struct Rider;

/// One race of an event, or the event as a whole. All riders stand in one registration list;
/// a race is told by its categories, and by `numCursa` only where categories ride in several races.
struct EventRace {
    int number = 0; ///< 1 to 9; 0 the whole event
    common::CategorySet categories; ///< empty: all of them
    std::optional<int> numCursa;
    bool isVacant = false; ///< one of several whose categories are still to be chosen: nobody rides in it
    std::optional<QList<int>> riders = {}; ///< their ids, where categories do not tell them: see `withTeams`

    static EventRace of(const common::Race& event, int number);
    /// After another computer may have divided the event otherwise: the race in which these categories ride now. As
    /// long as one of them does, the number stays.
    EventRace asDividedNow(const common::Race& event) const;
    /// In a relay each of several races has whole teams, as they are registered now: they ride with their first leg.
    EventRace withTeams(const common::Race& event) const;

    /// Its riders in the registration list.
    Condition condition() const;
    bool has(const Rider& rider) const;
};

// An event is divided in three ways: riders are registered by the starts, which may hold several groups;
// finishes are entered and classified by groups.

/// For whom has the record alone: whether somebody of this category and `numCursa` rides in a race of the event.
bool ridesIn(const common::RegistreCursa& event, int race, const QString& category, int numCursa);

/// How many races the finish entry offers beside the whole event; 0 when it is one race.
int racesOf(const common::RegistreCursa& record, common::RaceKind kind);
/// These, with whole relay teams.
std::vector<EventRace> racesIn(const common::Race& event);

/// Whether what has a number in the finish entry and in the classifications is a group of categories: the console of
/// the laps times several of them as one race, which has a number of its own.
bool racesAreGroups(const common::RegistreCursa& record, common::RaceKind kind);
/// "Cursa 2"; of such a group "Grup 2".
QString nameOfRace(int number, bool isGroup, platform::Language language = platform::language());
QString nameOfRace(const common::RegistreCursa& record, common::RaceKind kind, int number,
    platform::Language language = platform::language());
/// "El dorsal 57 corre a la cursa 2.", or the group.
QString ridesInRace(const common::Race& event, int dorsal, int number);
/// What the buttons of the races say, `ofRaces`, unless they are those of groups: then their names.
QStringList tipsOfRaces(const common::Race& event, const QStringList& ofRaces);

/// At a schools event each race has a type of its own; what is not divided yet has that of race 1.
common::RaceKind kindOfRace(const common::Race& event, int number);

/// Those of a triathlon all have the whole course: what stands with the others are its legs. Women who start in groups
/// ride as far as the men, unless their race has a distance of its own.
double kmOfRace(const common::RegistreCursa& record, common::RaceKind kind, int number);

/// "54 / 72": the kilometres of these races, each length once.
QString lengthsOf(const common::Race& event, const std::vector<EventRace>& races);

/// In their order: one for each group that has categories, else the whole event. At a schools event that one has the
/// riders of race 1. Men and women who started apart in groups are two races, though nobody has divided them.
std::vector<EventRace> racesToClassify(const common::Race& event);

struct RacesToRegister {
    /// By `numCursa`, each race being open to every category; by starts apart; by groups, alone or joined.
    enum class By { number, starts, groups };
    By by = By::groups;
    std::vector<EventRace> races; ///< none when the list is not divided; here one without categories holds nobody
};
/// `whole` are the categories of the event.
RacesToRegister racesToRegister(const common::Race& event, const common::CategorySet& whole);

/// Those that a race or a group of the event has: nobody else is classified. None where it is not divided by them.
common::CategorySet racedCategories(const common::Race& event);

/// The rider list has made two races of one, by their categories. Those on a circuit are set up with the race.
bool isSplitInTwo(const common::Race& event);

/// In schools and kids' events each race has a type of its own (the title of its group). The
/// race in work lends it to the record, with the order of the riders that goes with it.
void posaTipusCursa(common::RegistreCursa& record, const common::Installation& installation, int number);

}
