#include "shell/ui/job_windows.h"

#include <map>

namespace shell {

using common::Job;
using common::JobWindow;
using common::NextJob;
using common::Race;

namespace {

using Make = JobWindow* (*)(std::shared_ptr<Race>, platform::Reply<NextJob>, QWidget*);

template <class Kind>
JobWindow* a(std::shared_ptr<Race> race, platform::Reply<NextJob> closed, QWidget* opener)
{
    return new Kind(std::move(race), std::move(closed), opener);
}

/// A job that is not here has no window yet, and its button is off.
const std::map<Job, Make>& windows()
{
    static const std::map<Job, Make> all = {
        // {Job::finishEntry, a<road::FormEntrada>},
    };
    return all;
}

}

bool hasWindow(Job job)
{
    return windows().count(job) > 0;
}

JobWindow* makeWindow(const NextJob& next, std::shared_ptr<Race> race, platform::Reply<NextJob> closed, QWidget* opener)
{
    return windows().at(next.job)(std::move(race), std::move(closed), opener);
}

}
