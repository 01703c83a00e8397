#pragma once
#include "common/race/race.h"
#include "racedata/entries/merged_entries.h"

namespace riders {

/// In a stage race every stage has a list of its own. The registration list of the first one hands them its riders when
/// it is left; what is entered anywhere else, as at the finish of a later stage, would be put back by that. This stands
/// around such a change, and hands it on at once.
class StageEntries {
public:
    explicit StageEntries(common::Race& stage);

    /// Once the change is stored. Gives what the operator should look at in the other stages, and which of them could
    /// not take it.
    QStringList handOn() const;

private:
    /// The list of the first stage notes how the others know its riders; `missed` could not take the change.
    void note(const QString& firstList, const racedata::ChangedEntries& riders, const QStringList& missed) const;

    common::Race& stage_;
    std::vector<racedata::Rider> before_;
};

}
