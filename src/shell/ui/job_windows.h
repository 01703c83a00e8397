#pragma once
#include "common/ui/job_window.h"

#include <map>

namespace shell {

/// Makes the window in which a job of a race is done. It closes through `closed`.
using MakeWindow
    = common::JobWindow* (*)(std::shared_ptr<common::Race>, platform::Reply<common::NextJob> closed, QWidget* opener);

/// A job that is not here has no window yet, and its button is off.
using JobWindows = std::map<common::Job, MakeWindow>;
const JobWindows& jobWindows();

template <class Kind>
common::JobWindow* a(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener)
{
    return new Kind(std::move(race), std::move(closed), opener);
}

}
