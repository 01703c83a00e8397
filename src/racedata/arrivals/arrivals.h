#pragma once
#include "common/values/times.h"
#include "racedata/arrivals/finisher.h"
#include "racedata/event_race.h"
#include "racedata/ranking/ranking.h"
#include "racedata/timing/timed_results.h"

#include <QHash>

#include <memory>
#include <set>
#include <tuple>

namespace racedata {

/// What is known of a rider who crosses the line.
struct Finish {
    /// Who crossed together with others.
    enum class Tie {
        none,
        withPrevious,
        first, ///< of them, and apart from those before him, though these may be tied too
    };

    std::optional<common::RaceTime> time; ///< none for riders who are classified without one
    int laps = 0; ///< behind the leader
    Tie tie = Tie::none;
    bool losesOffset = false; ///< `time` is by the clock of all starts, and his own offset is taken off at once
};

/// The riders of one race in memory, those who have arrived in their order. Numbers run from
/// 1 without gaps, and only riders who crossed together share one; of those who started apart,
/// riders whom the timing has placed level.
///
/// A copy costs next to nothing. So a command changes a copy, stores the difference to the
/// old list, and takes the copy for the list once that is committed.
class Arrivals {
public:
    using Row = std::shared_ptr<const Finisher>;
    using Rows = std::vector<Row>;

    Arrivals() = default;
    /// `totals` is for races whose classification keeps them as they are stored.
    static Arrivals read(const platform::Database& database, const EventRace& race, common::RaceKind kind,
        TiedPoints points, TotalRule totals = {});

    const EventRace& race() const { return race_; }
    const Rows& riders() const { return riders_; }
    /// Somebody has ended the second run of a downhill. A time from the finish would go over that of the first one.
    bool hasSecondRun() const;
    /// In the order of arrival; those outside the time limit are among them.
    Rows arrived() const;
    /// Nobody as long as none has arrived.
    Row first() const { return order_.empty() ? nullptr : riders_[order_.front()]; }
    Row last() const { return order_.empty() ? nullptr : riders_[order_.back()]; }
    /// By bib; of a relay team the member who ends it.
    Rows onTheRoad() const;
    Rows withdrawn() const;

    /// How he stands: of a relay team one member comes in for all.
    Status statusOf(const Finisher& rider) const;

    Row find(int id) const;
    /// Everybody who carries the bib; relay teams share one.
    Rows withDorsal(int dorsal) const;
    /// Those of them who cross the line with it: a team goes on without who has withdrawn, but a relay lacks his leg.
    Rows crossingWith(int dorsal) const;

    /// One after another: the first to arrive need not be the fastest.
    bool startsApart() const { return startsApart_; }
    /// When he crossed the line, by the clock of all starts.
    std::optional<common::RaceTime> crossingOf(const Finisher& rider) const;
    /// Not when each has crossed by that clock, but what he has ridden: start offsets have been taken off.
    bool showsRiddenTimes() const;

    /// The bib crosses the line: last of all, or in front of the arrival `before`. Whoever had
    /// arrived already loses his old place.
    void posaArribada(int dorsal, const Finish& finish, int before = 0);
    /// A whole finish at once, one behind the other.
    void posaArribades(const std::vector<std::pair<int, Finish>>& finishes);
    /// Puts an arrival in front of another one; he is tied with nobody then.
    void move(int id, int before);
    /// Puts those among the others by their times who were numbered in other races until now; `races` has their ids,
    /// race by race. Riders with the same result stand as they have crossed the line by `placesAtLine`. Whom that does
    /// not tell comes behind them, and his bib is given: his place is a guess.
    std::vector<int> joinByTime(const std::vector<std::set<int>>& races, QHash<int, int> placesAtLine = {});
    void posaExequoArribada(int id, bool tied);
    /// Ties and numbers as they were `before`, if nobody's have changed since they were `after`.
    bool takeBackTies(const Arrivals& before, const Arrivals& after);
    void posaTemps(int id, std::optional<common::RaceTime> time);
    /// The time of the clock of all starts; his own offset is taken off.
    void correctCrossing(int id, common::RaceTime crossed);
    void posaVoltes(int id, int laps);
    /// "00:00:10"; an empty text takes it away.
    void posaBonifManual(int id, const QString& bonus);
    void posaPenalTemps(int id, const QString& penalty);
    /// Everybody who rides with this bib, in the stage `etapa`.
    void retiraCorredor(int dorsal, int etapa);
    /// As if he had neither arrived nor withdrawn. Whoever had withdrawn from a race in which riders start one after
    /// another has the times again that he had before.
    void esborraCorredor(int id);
    /// What the time limit goes by.
    std::optional<common::RaceTime> totalOf(const Finisher& rider, const TotalRules& rules) const;
    /// Marks the arrivals whose total is later, and no others. Riders without a time are never too late, and nobody is
    /// when there is no latest time.
    void foraDeControlTemps(std::optional<common::RaceTime> latest, const TotalRules& rules);

    /// Numbers that are not in order, as other programs may leave them.
    void renumber();

    /// The very same rows, not only equal ones.
    bool operator==(const Arrivals& other) const { return riders_ == other.riders_; }

    /// Stores what `after` has otherwise than `before`, in one statement where many riders
    /// move up or down together.
    static void store(platform::Transaction& transaction, const Arrivals& before, const Arrivals& after);

private:
    /// Places in `riders_` of those who share the rider's result: himself, or his team; those of it who have withdrawn
    /// and the others are apart.
    std::vector<size_t> sharing(int id) const;
    /// Those of them who stand in the list; nobody while he is on the road.
    std::vector<size_t> arrivedWith(int id) const;
    std::vector<size_t> carrying(int dorsal) const;
    std::vector<size_t> crossing(int dorsal) const;
    /// Relay teams arrive with the member who rides last.
    bool arrivesFor(size_t index) const;
    /// Copies of the list share their rows: whoever changes gets a new one.
    template <class Change>
    void change(size_t index, Change change)
    {
        auto changed = std::make_shared<Finisher>(*riders_[index]);
        change(*changed);
        if (!(*changed == *riders_[index]))
            riders_[index] = std::move(changed);
    }
    /// While others of his time trial have one: the clock has counted his time from its zero.
    bool lacksStart(const Finisher& rider) const;
    void setTime(Finisher& rider, std::optional<common::RaceTime> time) const;
    void setTotal(Finisher& rider) const;
    void setCrossing(Finisher& rider, common::RaceTime crossed) const;
    void setFinish(Finisher& rider, const Finish& finish) const;
    void cross(int dorsal, const Finish& finish, int before);
    bool hasTimesOfHisOwn(const Finisher& rider) const;
    void returnWithTimes(const std::vector<size_t>& team);

    // The order of arrival
    /// The less the better: laps behind, then when he crossed. Whoever has no time comes last.
    std::tuple<int, bool, common::RaceTime> resultOf(const Finisher& rider) const;
    void mark(const std::vector<size_t>& team, bool tied);
    enum class Neighbour { ofSameTime, any };
    void joinNeighbour(const std::vector<size_t>& team, Neighbour neighbour);
    void setNumber(const std::vector<size_t>& team, int number);
    void takeOut(size_t index);
    void putIn(const std::vector<size_t>& team, int before);
    /// Who shares a number stands as he crossed, and by bib where that is not stored.
    void sortByNumber();
    bool areTogether(size_t before, size_t after) const;
    std::vector<bool> sharingNumbers() const;
    /// For riders who crossed together, so that nobody comes between them.
    void shareFirstPlace(const std::vector<size_t>& race, QHash<int, int>& placesAtLine) const;
    std::vector<size_t>::const_iterator placeByTime(size_t index, const QHash<int, int>& placesAtLine) const;

    EventRace race_;
    TiedPoints points_ = TiedPoints::firstPlace;
    bool isRelay_ = false;
    bool ridesInTeams_ = false; ///< all with the bib of their team cross as one
    bool startsApart_ = false; ///< numbered by time: those who were level stay so without a mark
    bool hasSprints_ = false; ///< which give the points
    bool countsLapsInSprints_ = false; ///< laps are won and lost there
    bool storesTotals_ = false; ///< no classification works out the total time
    TotalRule totals_; ///< of those
    Rows riders_; ///< by bib
    std::vector<size_t> order_; ///< in which they crossed, places in `riders_`
    std::vector<bool> together_; ///< for each of `riders_`: shares his number
};

}
