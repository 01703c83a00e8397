#pragma once
#include "racedata/bibs/pass_bibs.h"

/// Places at passes and sprints that became empty as their riders left the registration list. The race keeps them until
/// a copy of the list brings these riders back.
namespace racedata {

/// `list` is the one that their riders have left.
void keepPlaces(platform::Transaction& riders, const std::vector<KeptPlace>& places, const Starters& list);

/// To those who are in the list again, under the bibs that they have now. A place that was another rider's since stays
/// as it is. Says who has not got his back. The events of a track meeting keep none: there `returning` are named, the
/// bibs that have just come back.
QString returnPlaces(platform::Transaction& riders, const QStringList& returning = {});

/// Passes or sprints lie in other files from now on: their new names by the former ones.
void followFiles(platform::Transaction& riders, const std::map<QString, QString>& names);
/// The sprints of this file from this one on, counted from 0, are taken away, and nobody comes back to them.
void forgetPlaces(platform::Transaction& riders, const QString& file, int firstSprint);

}
