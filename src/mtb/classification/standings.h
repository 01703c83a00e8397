#pragma once
#include "common/values/ordering.h"
#include "mtb/classification/ridden_laps.h"
#include "mtb/race/lap_race.h"
#include "platform/text/text.h"
#include "setup/categories/category_selection.h"

/// The lists of a lap race, made of riders who have their results. Nothing is stored here.
namespace mtb {

/// Which list.
struct View {
    enum class Kind { general, group, categories, notPassed, notClassified, withdrawn };

    Kind kind = Kind::general;
    int group = 0; ///< of `Kind::group`
    QString title = {}; ///< of `Kind::categories`
    common::CategorySet categories = {};
    QString order = "voltes,dorsal"; ///< of those who have not passed
    platform::Language language = platform::language(); ///< of its title and count

    bool isRanking() const { return kind == Kind::general || kind == Kind::group || kind == Kind::categories; }
    /// Whether he belongs to its group or categories, if it is a list of these.
    bool isFor(const Rider& rider, const TimedRace& timed) const;
};

/// Who is left out of the lists while the console is open.
struct Filters {
    QString competicio; ///< "C" only riders who compete, "P" only popular ones
    bool withoutDayRiders = false; ///< in lists of categories: those whose UCI code begins with "DIA"
    int grupClassificacio = 0; ///< where categories are repeated: only the riders of this group

    /// Whatever the list; day riders are left out of those of categories alone.
    bool admit(const Rider& rider) const;
};

struct Standings {
    View view;
    std::vector<Rider> riders = {};
    QString title = {};
    QString count = {}; ///< "25 clasif."
    QString textClassificats = {}; ///< the same for reports
    double kmClassificacio = 0; ///< of a group or of categories
    double velocitatMitjana = 0; ///< of their leader, km/h
};

/// In km/h, over the laps that he has ridden so far; `km` is the distance of all his laps.
double averageSpeed(const TimedRace& timed, const Rider& rider, double km);

/// "  (grups 2, 3 junts)" behind the title of a list that ranks riders of several groups together: the classification
/// of the race has one for each group, with a winner of its own. Empty for any other list.
QString groupsTogether(const TimedRace& timed, const std::vector<Rider>& riders, platform::Language language);

/// Why some riders, or all, will not be in the classification, or will get the laps of others; else empty.
QString remarkOnRiders(const LapRace& race);

/// Ranks the riders of a race. Each list that is a ranking leaves its places in `riders()`.
///
/// `byBib` are the laps that they have ridden, and `now` is what the clock of the race reads. Riders who are laps
/// behind come in first in the last lap: the places of those who are still likely to beat them stay free. Without a
/// time the race is over.
class Placing {
public:
    Placing(const LapRace& race, const Filters& filters, std::vector<Rider> riders, const LapsByBib& byBib = {},
        std::optional<common::RaceTime> now = {});

    /// `ClasCat`, by the race's selection of categories, or without one category by category. Returns the titles of
    /// those whose leader has ridden all his laps.
    QStringList posaLlocsCategories();
    Standings list(const View& view);

    std::vector<Rider>& riders() { return riders_; }
    /// Those who are on their last lap.
    const std::vector<Rider>& expected() const { return expected_; }

private:
    using Choice = std::function<bool(const Rider&)>;
    enum class Places { general, ofCategory };

    std::vector<Rider> rank(const Choice& chosen, Places places);
    std::vector<Rider> listed(const Choice& chosen, const QString& order) const;

    QString said(const platform::Text& text) const { return text.in(language_); }
    Standings ranked(std::vector<Rider> riders, const QString& title, double km = 0) const;
    Standings general();
    Standings group(const View& view);
    Standings categories(const View& view);
    Standings notPassed(const QString& order) const;
    Standings notClassified() const;
    Standings withdrawn() const;

    const LapRace& race_;
    Filters filters_;
    platform::Language language_ = platform::language();
    std::vector<Rider> riders_; ///< in the order of the classification
    std::vector<Rider> expected_;
    QHash<int, int> placesByTime_; ///< by id, in a stage: for lists of riders who have not started together
};

}
