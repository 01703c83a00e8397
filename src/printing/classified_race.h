#pragma once
#include "common/category_set.h"
#include "common/print_titles.h"
#include "common/race_kind.h"
#include "common/registre_challenge.h"
#include "common/registre_cursa.h"
#include "racedata/rider.h"
#include "racedata/special.h"
#include "racedata/team.h"

namespace printing {

/// Riders ranked among themselves: places, tie marks and gaps are those of this list.
struct RankedList {
    QString title;
    common::CategorySet categories; ///< who can stand in it
    int marked = 0; ///< 1 to 4: the riders marked in `clas1` to `clas4`, prizes in `premiClas1` to `premiClas4`
    std::vector<racedata::Rider> riders;
    /// Of the same categories: withdrawn, not arrived, outside the time limit.
    std::vector<racedata::Rider> notClassified;
};

/// A pass on the way, as the officials entered it.
struct Pass {
    struct Place {
        QString bib; ///< as typed; empty for a place that nobody took
        int points = 0;
        racedata::Rider rider; ///< empty when nobody carries the bib
    };
    QString title; ///< "Meta volant de :  Vallverd"
    std::vector<Place> places;
};

/// A special classification, in the order of its places, prizes filled in.
struct SpecialList {
    racedata::Special kind;
    QString title; ///< in the print language
    std::vector<racedata::Rider> riders;
    std::vector<Pass> passes;
};

/// A file that the classification has already put into lines.
struct ReportText {
    QString path;
    QStringList lines;
};

/// One race as it was classified: all that a report needs, and nothing that it has to look up.
struct ClassifiedRace {
    common::RegistreCursa record; ///< with this race's counts, winner's time and average speed
    common::RegistreChallenge challenge; ///< of the series or stage race around it; empty without one
    common::RaceKind kind;
    int race = 0; ///< of its event, 0 when the event is one race
    common::CategorySet categories;
    common::PrintTitles titles;

    /// In the order of the classification, places and gaps filled in; those outside the
    /// time limit (status "F") are ranked with the others.
    std::vector<racedata::Rider> riders;
    /// Withdrawn, outside the time limit, not arrived: by `IRM`, then by bib.
    std::vector<racedata::Rider> notClassified;
    std::vector<racedata::Team> teams;
    std::vector<racedata::Team> secondTeams; ///< by the second team classification, when there is one

    std::vector<RankedList> categoryLists; ///< one for each entry of the race's category selection with riders in it
    std::vector<RankedList> markedLists;
    std::vector<RankedList> cupLists; ///< in mountain bike and cyclo-cross, six: see `road/cup.h`
    std::vector<SpecialList> specials; ///< in the order of `racedata::Special`, those that the race holds
    std::vector<ReportText> texts; ///< join the files of the reports
};

}
