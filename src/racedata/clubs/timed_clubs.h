#pragma once
#include "common/race/race.h"
#include "racedata/team.h"
#include "racedata/timing/starter.h"

#include <map>

/// In a team time trial starts and times stand with the clubs.
namespace racedata {

/// Those of the start order, from which their table is made anew.
void desaEquipsRavod(const QString& folder, const Starters& teams);

/// A new registration begins without the starts and times of teams that have ridden already.
void forgetTimedClubs(platform::Transaction& riders);

/// Beside each copy of a registration list; other tables have no clubs of their own.
void copyTimedClubs(platform::Transaction& riders, const QString& table, const QString& copy);
/// Whose start and time come back with the copy. It knows nothing of a start order that nobody had ridden then, and of
/// who was timed only since.
struct ReturningClub {
    Team now; ///< without an id where it has left the table
    Team then;
};
std::vector<ReturningClub> returningClubs(const common::Race& event, const QString& copy);
/// Once the copy is the list again. Gives what the operator should look at.
QString returnTimedClubs(platform::Transaction& riders, const common::Race& event, const QString& copy);

/// Riders may be given the right name of their club one by one: with the last of them it takes along what it has,
/// unless the other club has a start of its own.
class TimedClubs {
public:
    explicit TimedClubs(platform::Transaction& riders);

    /// After the change, before its commit. Says which clubs have a time, but no riders any more.
    QString follow();

private:
    platform::Transaction& riders_;
    std::map<int, QString> before_; ///< by the riders' ids; nobody where no club has a start
};

}
