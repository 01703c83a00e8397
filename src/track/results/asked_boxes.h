#pragma once
#include "track/results/result_book.h"

#include <map>

namespace track {

using racedata::ResultPart;

/// Which boxes are asked for behind the bib: all that the event in work has. Where the rounds or stored sprints give
/// the rest, only bibs are asked for, until the operator ticks more: bibs that are typed in a row would be taken for
/// laps and points.
class AskedBoxes {
public:
    explicit AskedBoxes(const ResultBook& book)
        : book_(book)
    {
    }

    /// With the event in work. What was ticked for another one goes.
    void begin();
    /// Another computer may have stored the sprints.
    void follow();

    bool have(ResultPart part) const;
    bool haveNumbers() const { return have(ResultPart::laps) || have(ResultPart::points); }
    void tick(ResultPart part, bool on) { ticked_[part] = on; }

private:
    const ResultBook& book_;
    bool areOnlyBibs_ = false; ///< but for what is ticked
    std::map<ResultPart, bool> ticked_; ///< by the operator, or unticked; times also where the finishers have none
    QString ticksAreOf_; ///< this event
};

}
