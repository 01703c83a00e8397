#pragma once
#include "common/race/race.h"
#include "platform/text/text.h"
#include "printing/listing.h"
#include "racedata/conditions.h"
#include "racedata/event_race.h"
#include "sprints/scoring.h"

#include <memory>

namespace sprints {

/// A points race or Madison of a track meeting.
struct TrackRace {
    QString table;
    QString title;
    PointsRules rules = {};
};

/// Timed lap by lap: who is how many laps behind follows from the passes.
struct RaceByLaps : racedata::EventRace { };

/// Whose sprints they are.
using Contest = std::variant<racedata::EventRace, RaceByLaps, TrackRace>;

/// A points race while it is being run, without a window. Every command stores its change together with the new
/// classification, and with the laps behind that the finish goes by; after a Failure the old ones stand.
class PointsRace {
public:
    /// Only reads; `classify` brings the stored places up to date.
    PointsRace(std::shared_ptr<common::Race> race, Contest contest);

    /// Nothing on the road.
    const TrackRace* trackRace() const { return std::get_if<TrackRace>(&contest_); }
    /// Which race of its event it is, 0 for all of them together. Nothing on the track, nor where laps are timed.
    std::optional<int> raceOfEvent() const;
    bool isMadison() const;
    /// Whether laps are gained and lost here.
    bool countsLaps() const { return !std::holds_alternative<RaceByLaps>(contest_); }
    /// Otherwise the scale gives seconds.
    bool scoresPoints() const;
    /// The seconds that riders have won come off their times, once somebody has finished.
    bool isRankedByTime() const;
    bool hasFixedTieBreak() const;
    const Scoring& scoring() const { return scoring_; }
    const Sprints& sprints() const { return sprints_; }

    /// In the order of the classification.
    const std::vector<racedata::Rider>& ranked() const { return ranked_; }
    /// The row in `ranked()`, or -1.
    int rowOf(int dorsal) const;
    /// Bibs, from the lowest.
    const std::vector<int>& withdrawn() const { return withdrawn_; }

    // Points by bib, without those of the laps, as "8: 20":
    /// Those that were typed into the results and that the first sprint will replace.
    QStringList typedPoints() const;
    /// Those of another scale, which `classify` will replace.
    QStringList outdatedPoints() const;

    /// The stored sprint, from 1. The first one, until it is stored, proposes the lap console's leaders.
    Sprint proposed(int number) const;
    /// Why the bib of this place cannot be stored; none when it can. Who stands in it may have withdrawn since.
    const platform::Text* faultOf(int number, const Sprint& sprint, size_t place) const;

    /// After somebody else has stored something.
    void readAgain();
    /// With the scale and the tie-break rule as they are now. On the road points stay as they are while the race has no
    /// sprints: these may have been lost.
    void classify();
    /// As it was read, within a command that changes more than this race.
    void classify(platform::Transaction& transaction) const { storeRanking(transaction, sprints_); }

    // All name the points, as `typedPoints` does, that were typed into the results of riders who have others now.
    QStringList setUltimDoble(bool isDouble);
    // Not over what another computer has stored since the sprints were last read:
    /// Only those sprints go that the race has no longer. With 0 the number is not set.
    QStringList setNumEsprints(int count);
    QStringList storeSprint(int number, const Sprint& sprint);

    /// One more or less of `voltesP` or `voltesG`, never below 0.
    void changeLaps(int dorsal, int racedata::Rider::*laps, int by);
    /// Everybody else loses one.
    void gainLap(const std::vector<int>& dorsals);
    /// A bib that is named twice loses two.
    void loseLap(const std::vector<int>& dorsals);
    void withdraw(int dorsal);
    /// What the withdrawal has cleared stays cleared.
    void reinstate(int dorsal);

    enum class Listed { both, sprintsOnly, classificationOnly };
    printing::Listing listing(Listed what) const;

private:
    using Riders = std::vector<racedata::Rider>;

    /// Nothing on the track.
    const racedata::EventRace* eventRace() const;
    QString table() const;
    QString path() const;
    racedata::Condition field() const;
    racedata::Condition inRace(int dorsal) const;
    void readRules();
    Riders readRiders() const;
    QString pointsByBib(const racedata::Rider& rider) const;
    void demandInRace(int dorsal) const;
    QStringList store(const std::function<void(platform::Transaction&)>& change,
        const std::function<void(Sprints&)>& changeSprints = {});
    QStringList replaceTyped(platform::Transaction& transaction, const Sprints& before, const Sprints& after) const;
    void storeRanking(platform::Transaction& transaction, const Sprints& sprints) const;

    std::shared_ptr<common::Race> race_;
    Contest contest_;
    Scoring scoring_;
    Sprints sprints_;
    Riders ranked_;
    std::vector<int> withdrawn_;
};

}
