#pragma once
#include "platform/tables/database.h"

#include <map>
#include <vector>

/// Places at passes and sprints that became empty as their riders left the registration list. The race keeps them until
/// a copy of the list brings these riders back.
namespace racedata {

struct KeptPlace {
    QString file;
    int sprint = 0; ///< of a file of sprints, from 0; else 0
    int place = 0; ///< from 0
    int rider = 0; ///< his id, which no other rider gets
};

/// In older races the next rider gets the id of a deleted one, so that nothing can be kept for him.
bool keepsPlaces(const platform::Database& race);
void keepPlaces(platform::Transaction& riders, const std::vector<KeptPlace>& places);

/// To those who are in the list again, under the bibs that they have now. Where another rider has been entered since,
/// he stays; says who has not got his place back.
QString returnPlaces(platform::Transaction& riders);

/// Passes or sprints lie in other files from now on: their new names by the former ones.
void followFiles(platform::Transaction& riders, const std::map<QString, QString>& names);

}
