#pragma once
#include "common/race/race_archive.h"
#include "shell/race_lists.h"

namespace shell {

/// Where a race or series from an archive belongs: a series among its kind, a race where races are listed.
struct Homecoming {
    Place place;
    QString folder; ///< there may be one already
    QString namesake = {}; ///< a series that has the same title there, but another number
};

/// `shown` is where the operator is: a race joins the series that he has opened.
Homecoming homeOf(const common::Installation& installation, const common::RaceArchive& archive, const Place& shown);

}
