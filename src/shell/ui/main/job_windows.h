#pragma once
#include "common/ui/job_window.h"

#include <map>

namespace shell {

/// Makes the window in which a job of a race is done. It closes through `closed`. A job without a window is done then,
/// and gives none.
using MakeWindow = common::JobWindow* (*)(std::shared_ptr<common::Race>, platform::Reply<common::NextJob> closed,
    QWidget* opener, const common::Handover&);

/// A job that is not here has no window yet, and its button is off.
using JobWindows = std::map<common::Job, MakeWindow>;
const JobWindows& jobWindows();

/// A window that takes something over from the one before has the `Handover` as its last argument.
template <class Kind>
common::JobWindow* a(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener,
    [[maybe_unused]] const common::Handover& handed)
{
    if constexpr (requires { new Kind(race, closed, opener, handed); })
        return new Kind(std::move(race), std::move(closed), opener, handed);
    else
        return new Kind(std::move(race), std::move(closed), opener);
}

}
