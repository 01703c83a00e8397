#pragma once
#include "common/ui/job_window.h"

/// The windows in which the jobs of a race are done.
namespace shell {

bool hasWindow(common::Job job);

/// Opens the job's window, which closes through `closed`.
common::JobWindow* makeWindow(const common::NextJob& next, std::shared_ptr<common::Race> race,
    platform::Reply<common::NextJob> closed, QWidget* opener);

}
