#pragma once
#include "common/race/race.h"
#include "racedata/arrivals/arrivals.h"
#include "road/arrivals/arrival_limits.h"

#include <functional>
#include <map>
#include <memory>
#include <span>

namespace road {

/// The arrivals of the race in work, as they are stored: each command is one transaction, and
/// what it made of the list is known at once, without reading it again. In the book of a whole
/// event each of its races keeps its own numbers and its own time limit.
class ArrivalBook {
public:
    using Arrivals = racedata::Arrivals;
    using Edit = std::function<void(Arrivals&)>;
    /// What the event stores beside its lists.
    using Beside = std::function<void(platform::Transaction&)>;

    /// `number` is the race of the event, 0 the whole event: race 1 where each has a type of its own. Numbers that are
    /// out of order, and riders who came too late, are put right.
    ArrivalBook(std::shared_ptr<common::Race> race, int number);

    // ---- The race in work, and its arrivals

    common::Race& race() const { return *race_; }
    int number() const { return field_.number; }
    const common::RaceKind& kind() const { return kind_; }
    const Arrivals& arrivals() const { return arrivals_; }
    /// Each has numbers of its own: those of the races of a whole event, else the one of the race.
    std::span<const Arrivals> lists() const;
    /// In the order of arrival, race after race.
    Arrivals::Rows arrived() const;
    /// Who came in last of all: in a whole event the clock of all starts tells, as each race has numbers of its own.
    Arrivals::Row last() const;
    /// Who is still to come in.
    Arrivals::Rows onTheRoad() const;
    /// Nobody when he is not among the arrivals any more.
    Arrivals::Row arrivalOf(int id) const;
    /// The riders who race against the one with this bib.
    const Arrivals& raceOf(int dorsal) const;
    /// The same where riders of two races have one bib.
    const Arrivals& raceOf(const racedata::Finisher& rider) const;

    struct Counts {
        int registered = 0;
        int arrived = 0;
        int late = 0; ///< those of them who came in outside the time limit
        int withdrawn = 0;
        int missing = 0;
    };
    Counts counts() const;

    // ---- What is entered of a rider

    /// The race of the event that the one with this bib rides in, from 1.
    int numberOf(int dorsal) const;
    /// Those that his race has; up to 1 where nobody has counted them.
    double lapsOf(int dorsal) const { return race_->record().grup(numberOf(dorsal)).voltes; }
    bool hasTimes() const;
    /// Behind each time.
    bool withThousandths() const;
    /// Whoever stands behind others has crossed behind them, whatever his time is: those who have fallen in the last
    /// kilometres have that of their group.
    bool ranksByArrival(const Arrivals& race) const;
    /// In front of each time. In a points race the sprints tell who has lost some.
    bool areLapsTyped() const;
    /// By the console of a lap race. This does not fail while the drive is away, when somebody may be keyed.
    bool areLapsCounted() const;

    // ---- Who rides here

    /// The other race of the event in which somebody with this bib rides; 0 when there is none.
    int otherRaceOf(int dorsal) const;
    /// False in the book of a whole event for a bib that rides in none of its races, or in several.
    bool isOfOneRace(int dorsal) const;
    /// False for a bib that nobody carries here, and in a whole event for a rider whose category none of its races has.
    bool isInRace(int dorsal) const;
    /// Somebody here has not arrived yet who carries this bib.
    bool isOnTheRoad(int dorsal) const;

    /// Sprints are entered race by race, or for the whole event together. The race in work; a Failure when the other
    /// way was begun, whose points would be lost.
    const racedata::EventRace& raceOfSprints() const;

    // ---- Changes

    /// Stores what `edit` makes of the list. When another computer has stored something in
    /// the meantime, the command works on that; it is refused with a Failure when it is about
    /// riders who are no longer as they were shown; null stands for one who was gone before.
    void store(const Arrivals::Rows& concerned, const Edit& edit, const Beside& beside = {});
    /// For a command that changes the stored riders itself: their list and the time limit follow.
    void storeRiders(const std::function<void(platform::Transaction&)>& change);

    /// Takes up what another computer has stored since, the time limit too.
    void catchUp();
    /// After something was stored: reads it, unless it was this book's own command.
    void refresh();
    bool isStoring() const { return isStoring_; }

    // ---- The time limit

    /// How much longer than the winner one may take; nothing in races without a time limit.
    std::optional<double> percent() const { return limits_.percentOf(number()); }
    /// In the book of a whole event no single one holds then.
    bool haveRacesDifferentLimits() const { return !races_.empty() && limits_.haveRacesDifferentOnes(); }
    void setPercent(double percent);
    /// After a copy has taken the place of the list: it may be older than the time limit.
    void judge();
    /// His total, from which the limit is reckoned.
    std::optional<common::RaceTime> winner() const;
    std::optional<common::RaceTime> limit() const;
    /// Somebody has a time, in whichever race of the event.
    bool isEventTimed() const;
    /// By the number of the race; none where nobody has a time.
    using WinningTimes = std::map<int, common::RaceTime>;
    WinningTimes winningTimes() const;
    /// A classification from before may have given its winners other times, by their bonuses.
    const WinningTimes& winningTimesWhenOpened() const { return winningTimesWhenOpened_; }
    /// What is held against the limit: with penalties, and stretched to the whole distance for who was lapped.
    std::optional<common::RaceTime> totalOf(const racedata::Finisher& rider) const;

private:
    /// From 1 on and without gaps.
    bool areNumbered() const;
    /// Who came too late is marked so, and nobody else.
    bool areJudged() const;
    void read();
    /// As they are stored now.
    Arrivals ridersOf(const racedata::EventRace& field) const;
    /// Those that a lap console, open elsewhere, has replaced by its own.
    void returnResults(platform::Transaction& transaction);
    void demandUnchanged(const Arrivals::Rows& concerned) const;
    /// Of the races of a whole event: the one that these riders ride in; all of them for nobody.
    std::vector<const Arrivals*> racesOf(const Arrivals::Rows& concerned) const;
    std::vector<const Arrivals*> racesWith(const Arrivals::Rows& riders) const;
    Arrivals storeEdited(platform::Transaction& transaction, const Arrivals& before, const Edit& edit) const;

    std::shared_ptr<common::Race> race_;
    racedata::EventRace field_;
    common::RaceKind kind_;
    bool isLapConsoleOpen_ = false;
    bool countsBonuses_; ///< in the riders' total times, and penalties too
    ArrivalLimits limits_;
    Arrivals arrivals_;
    std::vector<Arrivals> races_; ///< those of a whole event that have riders; else none
    WinningTimes winningTimesWhenOpened_;
    std::optional<Arrivals> next_; ///< while a command is being stored
    int version_ = 0; ///< of the database when the list was read
    bool isStoring_ = false;
    bool isStale_ = false; ///< a command has changed the races of a whole event
};

}
