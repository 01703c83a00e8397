#pragma once
#include "common/category_set.h"
#include "common/print_titles.h"
#include "common/race_kind.h"
#include "common/registre_cursa.h"
#include "racedata/rider.h"
#include "racedata/team.h"

namespace printing {

/// One race as it was classified: all that a report needs, and nothing that it has to look up.
struct ClassifiedRace {
    common::RegistreCursa record;
    common::RaceKind kind;
    int race = 0; ///< of its event, 0 when the event is one race
    common::CategorySet categories;
    common::PrintTitles titles;

    /// In the order of the classification, places and gaps filled in.
    std::vector<racedata::Rider> riders;
    /// Withdrawn, outside the time limit, not arrived.
    std::vector<racedata::Rider> notClassified;
    std::vector<racedata::Team> teams;
    std::vector<racedata::Team> secondTeams; ///< by the second team classification, when there is one
};

}
