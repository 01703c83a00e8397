#pragma once
#include "common/office/installation.h"
#include "common/office/print_titles.h"
#include "common/race/registre_cursa.h"
#include "common/series/registre_challenge.h"
#include "common/values/category_set.h"
#include "platform/text/text.h"
#include "racedata/ranking/special.h"
#include "racedata/team.h"

#include <QHash>

#include <set>

namespace printing {

/// Some of the riders ranked among themselves: places, ties and gaps are those of this classification.
struct Classification {
    QString title;
    std::vector<racedata::Rider> riders;
    /// Whose riders it takes; empty for all.
    common::CategorySet categories;
    /// 1 to 4 for the riders marked with "*" in `clas1` to `clas4`, who win `premiClas1` to `premiClas4`.
    int marks = 0;
    /// Who has no place, where the list names them too: in the cup.
    std::vector<racedata::Rider> notClassified;
};

struct PointsClassification {
    racedata::Special kind;
    std::vector<racedata::Rider> riders; ///< who have points
};

/// The first riders of one pass on the way.
struct PassResult {
    struct Place {
        int dorsal = 0;
        int points = 0;
        int rider = 0; ///< his id; 0 for a bib that nobody has
    };
    racedata::Special kind;
    QString title;
    std::vector<Place> places;
    std::set<int> repeated = {}; ///< bibs that were entered at another place too, which is nobody's
    int race = 0; ///< whose pass it is: somebody has told it, or only riders of that one were entered; else 0
};

/// A report that the classification itself has put into lines.
struct ReportText {
    QString path;
    QStringList lines;
};

/// One race as it was classified: all that a report needs, and nothing that it has to look up.
struct ClassifiedRace {
    common::RegistreCursa record; ///< with the counts, winner's time and average speed of this run
    common::RegistreChallenge challenge; ///< of the series or stage race to which the race belongs
    common::RaceKind kind;
    common::Sport sport = common::Sport::cycling;
    bool isTrackMeeting = false;
    QStringList countedEvents; ///< by which the riders of a meeting are ranked, a line for each group of events
    int race = 0; ///< of its event, 0 when the event is one race
    common::CategorySet categories;
    common::PrintTitles titles;
    platform::Language language = platform::language(); ///< of the sheets, for words that are no titles
    QString folder; ///< the race's
    double prizeMoney = 0; ///< of all its scales

    /// In the order of the classification, places and gaps filled in. One for each team where
    /// the riders of a team share a bib.
    std::vector<racedata::Rider> riders;
    /// Withdrawn, outside the time limit, not arrived.
    std::vector<racedata::Rider> notClassified;
    /// Where bibs are shared: everybody registered, by bib and leg.
    std::vector<racedata::Rider> sharingBibs;

    std::vector<Classification> byCategory; ///< of the race's category selection
    std::vector<Classification> marked;
    std::vector<PointsClassification> byPoints; ///< those that the race holds, also without riders
    /// The cup of a mountain-bike or cyclo-cross race: elites with the riders under 23, elites,
    /// riders under 23, juniors, women, women juniors.
    std::vector<Classification> cup;
    std::vector<PassResult> passes; ///< in their order; they are those of the whole event
    std::vector<racedata::Rider> atPasses; ///< who took a place there, in whatever race he rides

    /// Teams that are classified over a whole event stand in the lists of all its races, but their prizes in one only.
    bool paysTeams = true;

    std::vector<racedata::Team> teams;
    std::vector<racedata::Team> secondTeams; ///< by the second team classification, when there is one
    /// With what they bring a series from all races of the event, whichever riders are ranked; empty where `teams` have
    /// it.
    std::vector<racedata::Team> teamsOfEvent;

    std::vector<ReportText> texts; ///< belong to the set of reports as they are

    /// Places among the arrivals of this race, by the stored numbers. These may be those of the whole event, and one is
    /// kept free for whoever has changed race, as he may come back.
    QHash<int, int> arrivals;
    int arrivalOf(const racedata::Rider& rider) const { return arrivals.value(rider.arribada, rider.arribada); }

    /// Of a meeting those of all its events, which may give halves.
    double pointsOf(const racedata::Rider& rider) const { return isTrackMeeting ? rider.puntsChallenge : rider.puntos; }
};

/// Whose reports the race has: mostly those of the `chosen` one. The legs of a triathlon or duathlon that were timed
/// are printed anywhere, and no race of another kind has empty columns for them.
common::Sport sportOf(const common::RaceKind& kind, const std::vector<racedata::Rider>& riders, common::Sport chosen);

}
