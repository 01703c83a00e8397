#pragma once
#include "platform/machine/clock.h"
#include "road/arrivals/arrival_list.h"
#include "road/arrivals/neighbour_times.h"

namespace road {

/// The riders whom one window has entered at the finish, in the order at the line, and the one whom it has deleted
/// last. Those of a whole event come in among each other, whichever race they ride in.
class EnteredRiders {
public:
    using Arrivals = ArrivalBook::Arrivals;
    using Row = Arrivals::Row;
    using Rows = Arrivals::Rows;

    EnteredRiders(const ArrivalBook& book, const platform::Clock& clock);

    /// Another race of the event was chosen: those who came in for the whole event, and whoever followed, stay known.
    /// They say nothing of who comes in next.
    void goOnBehind(const EnteredRiders& earlier);
    /// Riders were entered or moved elsewhere: they stand where they have crossed the line.
    void refresh();
    /// While it is stored that a rider is put in front of the arrival `before`: the id of whoever of his race stands
    /// behind him then, 0 at its end. Where nobody was `seen` there, another computer may have entered one since.
    int behindPlaceNow(int before, const Rows& seen, const Arrivals& race);
    /// In front of the arrival `before`; 0 where he comes in now.
    void add(int id, bool tied, int before);
    void move(int id, int before);
    /// The place that either of them is about to give him, in the transaction that stores his arrival.
    void storePlace(platform::Transaction& event, int dorsal, int before) const;
    /// All arrivals of the book, behind each other as these riders are.
    ArrivalList list() const;

    /// A bib that was misread is deleted, and the right one put in its place.
    struct Deleted {
        Row rider; ///< as he was
        int behind = 0; ///< id of the next arrival; 0 where nobody has come in since
    };
    /// If he is deleted. Nobody where others of the event may have come in since.
    Deleted deletedNow(const Row& rider) const;
    void remove(const Deleted& deleted) { deleted_ = deleted; }
    /// Whoever has stood there; nobody once another one was entered.
    Row deletedInFrontOf(int behind) const { return deleted_.behind == behind ? deleted_.rider : nullptr; }

    /// Nobody when he is not among the arrivals any more.
    Row latest() const { return latest(1); }
    Row beforeLatest() const { return latest(2); }
    /// One has been entered just now: whoever comes next rides in his group.
    bool areInABunch() const;
    /// The last of them who is still among the arrivals.
    Row lastLeft() const;
    /// Whose time the next one may have.
    Row lastToArrive() const;
    /// Not the one of `lastToArrive`. Once somebody was entered here, whoever follows is taken for one of his group.
    bool mayHaveOtherClock(int dorsal) const;
    /// They ride in one race, or in two whose riders have come in among each other.
    bool haveOneClock(int dorsal, int other) const;
    /// Of all who have one clock with this arrival, whatever races they ride in; of nobody where all start apart.
    std::vector<Crossing> crossingsByClockOf(const Row& rider) const;
    /// Of those behind this arrival, the first with the same time by his clock.
    Row nextWithTimeOf(const Row& rider) const;
    /// Somebody of another race came in apart since the last one of his own.
    bool isCutOffFromHisRace(int dorsal) const;

private:
    struct Entered {
        int id;
        bool tied; ///< whatever became of it since
        bool isSeen = true; ///< among whom he came in; else only his time tells it
    };

    void put(const Entered& rider, int before);
    Row latest(size_t fromEnd) const;
    /// Of those who have a time, and came in among each other.
    std::vector<Crossing> crossings() const;
    /// Their riders have come in among each other: else the races may have started at different hours.
    bool haveOneClock(const Arrivals& one, const Arrivals& other) const;
    /// Those of `other` who came in right behind somebody of `race` have mostly no earlier time than he.
    bool isFollowedBy(const Arrivals& race, const Arrivals& other, const std::vector<Crossing>& all) const;

    const ArrivalBook& book_;
    const platform::Clock& clock_;
    std::vector<Entered> earlier_; ///< before this race was chosen, or the window opened
    std::vector<Entered> entered_;
    std::vector<int> order_; ///< at the line, of all these, and of those who were entered elsewhere
    Deleted deleted_;
    std::optional<std::chrono::milliseconds> latestAt_;
};

}
