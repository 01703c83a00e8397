#pragma once
#include "common/race/race.h"
#include "racedata/rider.h"

#include <QHash>

/// A copy of the registration list says who is registered, and how. For the rider list it brings back results in road
/// races only: in the others laps, clocks and officials have made them, and go on doing so.
namespace racedata {

/// Whoever restores a copy in the finish entry wants its results, in the rider list its riders.
enum class CopiedResults { ofRoadRaces, ofAll };

/// Whether who has arrived or withdrawn since the copy goes back to what he was then.
bool haveResultsInCopies(const common::Race& event, CopiedResults wanted);
/// In a time trial, whatever is wanted: who was timed as often `then`, and has not withdrawn since, gets his times
/// back.
bool getsTimesBack(const common::Race& event, const Rider& now, const Rider& then);

/// Stands around the copy that takes the place of the list. In those other races whoever stands in it now keeps his
/// result, and who comes back into it is left to his laps. Only a list that has lost its finish gets that of the copy,
/// and riders of a time trial get their times back.
class ResultsBesideCopy {
public:
    ResultsBesideCopy(
        platform::Transaction& riders, const common::Race& event, const QString& copy, CopiedResults wanted);

    /// After the change, before its commit. Says who has arrived or withdrawn in the copy, but not now: that may have
    /// been lost by mistake, as withdrawals are when a start order is made anew.
    QString follow();

private:
    void keepResultsOfNow(const QString& copy);

    platform::Transaction& riders_;
    const common::Race& event_;
    bool isRoadRace_; ///< or one whose laps nobody has ridden yet
    QHash<int, Rider> known_; ///< results as they are now, by the ids of their riders in the copy
};

}
