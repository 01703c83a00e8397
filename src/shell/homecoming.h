#pragma once
#include "common/race/race_archive.h"
#include "shell/race_lists.h"

namespace shell {

/// Where a race or series from an archive belongs: a series among its kind, a race where races are listed.
struct Homecoming {
    Place place;
    QString folder; ///< there may be one already
    QString namesake = {}; ///< a series that has the same title there, but another number
    bool keepsScoring = false; ///< what the series has settled for the race that is there, and this one lacks
};

/// `shown` is where the operator is: a race joins the series that he has opened.
Homecoming homeOf(const common::Installation& installation, const common::RaceArchive& archive, const Place& shown);

/// Unpacks it there; what it replaces is packed into `former`. False when given up.
bool bringHome(const common::Installation& installation, const common::RaceArchive& archive, const Homecoming& home,
    const QString& former, const platform::Reached& goOn = {});
/// Then a race takes its place among the others, which is no work on it.
void settleIn(const common::Installation& installation, const Homecoming& home);

}
