#include "road/arrivals/arrival_book.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "racedata/laps/finish_and_laps.h"
#include "racedata/laps/lap_field.h"
#include "racedata/ranking/bonuses.h"
#include "racedata/ranking/classification.h"
#include "racedata/ranking/sprints_by_race.h"
#include "racedata/timing/returned_starters.h"
#include "racedata/timing/second_series.h"
#include "road/arrivals/neighbour_times.h"
#include "road/kind_rules.h"
#include "road/texts.h"
#include "setup/scales/special_scales.h"
#include "setup/ties/tie_breaks.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

#include <ranges>
#include <set>

namespace road {

using common::RaceTime;
using racedata::Condition;

namespace {

int ridersWith(const common::Race& event, const Condition& condition)
{
    return racedata::countRows(event.database(), tables::riders, condition);
}

}

ArrivalBook::ArrivalBook(std::shared_ptr<common::Race> race, int number)
    : race_(std::move(race))
    , countsBonuses_(racedata::countsBonuses(*race_))
    , limits_(*race_, countsBonuses_)
{
    field_.number = number;
    read();
    winningTimesWhenOpened_ = winningTimes();
    // By what places riders score, and who came too late, is the classification's to say, once there is one.
    const bool isClassified
        = std::ranges::any_of(arrivals_.riders(), [](const auto& rider) { return rider->clasificacio > 0; });
    if (!areNumbered() || (!isClassified && races_.empty() && !areJudged()))
        store({}, [](Arrivals& arrivals) { arrivals.renumber(); });
}

bool ArrivalBook::areNumbered() const
{
    // The timing of a time trial numbers by time, and equal times have one number.
    const auto isByTime = [&](const Arrivals::Row& rider) {
        return rules::startsApart.holdsFor(kind_) && rider->arribada == rider->clasificacio;
    };
    const auto isInOrder = [&](const Arrivals& race) {
        Arrivals inOrder = race;
        inOrder.renumber();
        return std::ranges::equal(race.riders(), inOrder.riders(),
            [&](const auto& now, const auto& ordered) { return now->arribada == ordered->arribada || isByTime(now); });
    };
    // An event that was one race keeps the one order of all until a race of it changes.
    return isInOrder(arrivals_) || (!races_.empty() && std::ranges::all_of(races_, isInOrder));
}

bool ArrivalBook::areJudged() const
{
    return std::ranges::all_of(lists(), [&](const Arrivals& race) {
        Arrivals judged = race;
        limits_.judge(judged);
        const auto statusOf = [](const Arrivals::Row& rider) { return rider->retirat; };
        return std::ranges::equal(race.riders(), judged.riders(), {}, statusOf, statusOf);
    });
}

void ArrivalBook::read()
{
    const int version = race_->database().foreignVersion();
    field_ = field_.asDividedNow(*race_).withTeams(*race_);
    kind_ = racedata::kindOfRace(*race_, number());
    isLapConsoleOpen_ = racedata::areResultsOfOpenConsole(race_->database());
    std::vector<Arrivals> races;
    if (number() == 0)
        for (const racedata::EventRace& race : racedata::racesIn(*race_))
            if (Arrivals riders = ridersOf(race); !riders.riders().empty())
                races.push_back(std::move(riders));
    arrivals_ = ridersOf(field_);
    races_ = std::move(races);
    limits_.read(kind_);
    version_ = version;
    isStale_ = false;
}

ArrivalBook::Arrivals ArrivalBook::ridersOf(const racedata::EventRace& field) const
{
    return Arrivals::read(race_->database(), field, kind_, racedata::tiedPoints(race_->record()),
        {racedata::SecondSeries::read(*race_).rule, countsBonuses_});
}

bool ArrivalBook::areLapsCounted() const
{
    return isLapConsoleOpen_ || racedata::isTimedByLaps(*race_);
}

std::span<const ArrivalBook::Arrivals> ArrivalBook::lists() const
{
    return races_.empty() ? std::span(&arrivals_, 1) : std::span(races_);
}

ArrivalBook::Arrivals::Rows ArrivalBook::arrived() const
{
    Arrivals::Rows rows;
    for (const Arrivals& race : lists())
        std::ranges::copy(race.arrived(), std::back_inserter(rows));
    return rows;
}

ArrivalBook::Arrivals::Rows ArrivalBook::onTheRoad() const
{
    if (!rules::isRelay.holdsFor(kind().type))
        return arrivals_.onTheRoad();
    Arrivals::Rows rows; // a team of another race may have the same bib
    for (const Arrivals& race : lists())
        std::ranges::copy(race.onTheRoad(), std::back_inserter(rows));
    return rows;
}

ArrivalBook::Arrivals::Row ArrivalBook::last() const
{
    if (races_.empty())
        return arrivals_.last();
    const auto crossing = [](const Arrivals& race) {
        const Arrivals::Row last = lastToCross(race);
        return std::pair(last != nullptr, last ? race.crossingOf(*last) : std::nullopt);
    };
    return lastToCross(*std::ranges::max_element(races_, {}, crossing));
}

ArrivalBook::Arrivals::Row ArrivalBook::arrivalOf(int id) const
{
    const Arrivals::Row rider = arrivals_.find(id);
    return rider && rider->hasArrived() ? rider : nullptr;
}

const ArrivalBook::Arrivals& ArrivalBook::raceOf(int dorsal) const
{
    const auto race
        = std::ranges::find_if(races_, [&](const Arrivals& each) { return !each.withDorsal(dorsal).empty(); });
    return race == races_.end() ? arrivals_ : *race;
}

const ArrivalBook::Arrivals& ArrivalBook::raceOf(const racedata::Finisher& rider) const
{
    const auto race
        = std::ranges::find_if(races_, [&](const Arrivals& each) { return each.find(rider.id) != nullptr; });
    return race == races_.end() ? arrivals_ : *race;
}

int ArrivalBook::numberOf(int dorsal) const
{
    return std::max(raceOf(dorsal).race().number, 1);
}

bool ArrivalBook::hasTimes() const
{
    return !rules::finishesWithoutTimes.holdsFor(kind().type);
}

bool ArrivalBook::withThousandths() const
{
    return rules::timedInThousandths.holdsFor(kind().type);
}

bool ArrivalBook::ranksByArrival(const Arrivals& race) const
{
    return !race.startsApart() && racedata::ranksByArrival(common::Ordering::parse(race_->record().ordreGeneral));
}

bool ArrivalBook::areLapsTyped() const
{
    return kind().circuit && hasTimes() && !rules::byPoints.holdsFor(kind().type);
}

int ArrivalBook::otherRaceOf(int dorsal) const
{
    for (const racedata::EventRace& race : racedata::racesIn(*race_))
        if (race.number != number() && ridersWith(*race_, Condition{"dorsal=?", {dorsal}} && race.condition()) > 0)
            return race.number;
    return 0;
}

void ArrivalBook::catchUp()
{
    if (race_->database().foreignVersion() != version_)
        read();
    else
        limits_.read(kind_);
}

void ArrivalBook::store(const Arrivals::Rows& concerned, const Edit& edit, const Beside& beside)
{
    const QScopedValueRollback storing(isStoring_, true);
    const auto forget = qScopeGuard([&] { next_.reset(); });
    race_->store(common::Change::finishes, [&](platform::Transaction& transaction) {
        catchUp();
        demandUnchanged(concerned);
        returnResults(transaction);
        if (races_.empty())
            next_ = storeEdited(transaction, arrivals_, edit);
        else
            for (const Arrivals* race : racesOf(concerned))
                storeEdited(transaction, *race, edit);
        if (beside)
            beside(transaction);
        isStale_ = !races_.empty();
    });
    if (next_)
        arrivals_ = std::move(*next_);
    else if (isStale_) // no window has had it read
        read();
}

void ArrivalBook::storeRiders(const std::function<void(platform::Transaction&)>& change)
{
    race_->store(common::Change::finishes, [&](platform::Transaction& transaction) {
        catchUp();
        returnResults(transaction);
        change(transaction);
        for (const Arrivals& race : lists())
            storeEdited(transaction, ridersOf(race.race()), [](Arrivals&) {});
    });
    read();
}

void ArrivalBook::returnResults(platform::Transaction& transaction)
{
    if (!racedata::returnResultsToFinish(transaction, *race_))
        return;
    read();
    version_ = -1; // if this fails, the next command reads again what is stored
}

void ArrivalBook::demandUnchanged(const Arrivals::Rows& concerned) const
{
    for (const auto& shown : concerned) {
        // Another computer may have taken him out of the list while he was being corrected.
        if (!shown)
            throw platform::Failure(text::riderGoneFromList);
        const auto now = arrivals_.find(shown->id);
        if (!now || now->dorsal != shown->dorsal || now->retirat != shown->retirat || now->temps != shown->temps)
            throw platform::Failure(text::riderChangedElsewhere.with(shown->dorsal));
    }
}

const racedata::EventRace& ArrivalBook::raceOfSprints() const
{
    auto placed = racedata::placedInSprints(race_->folder(), racedata::racesOf(race_->record(), race_->kind()));
    if (number() == 0 && racedata::eachRaceHasSprints(placed))
        throw platform::Failure(text::sprintsAreOfEachRace);
    if (number() <= 1 || placed.contains(number()))
        return arrivals_.race();
    QStringList onlyHere;
    for (const int dorsal : placed[1])
        if (!arrivals_.withDorsal(dorsal).empty() && otherRaceOf(dorsal) == 0)
            onlyHere.append(QString::number(dorsal));
    if (!onlyHere.isEmpty())
        throw platform::Failure(text::sprintsAreOfWholeEvent.with(onlyHere.join(", ")));
    return arrivals_.race();
}

bool ArrivalBook::isOfOneRace(int dorsal) const
{
    return racesWith(arrivals_.withDorsal(dorsal)).size() == 1;
}

bool ArrivalBook::isInRace(int dorsal) const
{
    return std::ranges::any_of(lists(), [&](const Arrivals& race) { return !race.withDorsal(dorsal).empty(); });
}

bool ArrivalBook::isOnTheRoad(int dorsal) const
{
    return std::ranges::any_of(lists(), [&](const Arrivals& race) {
        return std::ranges::any_of(race.withDorsal(dorsal),
            [&](const auto& rider) { return race.statusOf(*rider) == racedata::Status::notArrived; });
    });
}

std::vector<const ArrivalBook::Arrivals*> ArrivalBook::racesWith(const Arrivals::Rows& riders) const
{
    std::vector<const Arrivals*> races;
    for (const Arrivals& race : lists())
        if (std::ranges::all_of(riders, [&](const auto& rider) { return race.find(rider->id) != nullptr; }))
            races.push_back(&race);
    return races;
}

std::vector<const ArrivalBook::Arrivals*> ArrivalBook::racesOf(const Arrivals::Rows& concerned) const
{
    const std::vector<const Arrivals*> races = racesWith(concerned);
    if (!concerned.empty() && races.size() != 1)
        throw platform::Failure(text::chooseTheRaceFirst);
    return races;
}

ArrivalBook::Arrivals ArrivalBook::storeEdited(
    platform::Transaction& transaction, const Arrivals& before, const Edit& edit) const
{
    Arrivals after = before;
    edit(after);
    limits_.judge(after);
    racedata::PointsOfWithdrawn points(transaction);
    racedata::ReturnedStarters starters(transaction);
    Arrivals::store(transaction, before, after);
    const bool haveOtherPoints = points.follow(*race_, setup::sprintScale);
    const bool haveOtherStarts = starters.follow(*race_);
    // A general by time gives them for places; elsewhere they come by hand alone.
    const bool haveOtherBonuses = !countsBonuses_ && racedata::renewBonuses(transaction, *race_, kind_);
    if (haveOtherStarts || haveOtherPoints || haveOtherBonuses)
        after = ridersOf(before.race());
    racedata::noteResultsOfFinish(transaction);
    return after;
}

void ArrivalBook::refresh()
{
    if (next_) {
        arrivals_ = *std::exchange(next_, {});
        return;
    }
    read();
}

void ArrivalBook::setPercent(double percent)
{
    limits_.set(number(), percent);
    store({}, [](Arrivals&) {});
}

void ArrivalBook::judge()
{
    if (!areJudged())
        store({}, [](Arrivals&) {});
}

std::optional<RaceTime> ArrivalBook::winner() const
{
    return races_.empty() ? limits_.totalOfWinner(arrivals_) : std::nullopt;
}

bool ArrivalBook::isEventTimed() const
{
    return ridersWith(*race_, Condition::hasCrossedTheLine() && Condition{"temps>'00:00:00'", {}}) > 0;
}

std::optional<RaceTime> ArrivalBook::limit() const
{
    return races_.empty() ? limits_.limitOf(arrivals_) : std::nullopt;
}

ArrivalBook::WinningTimes ArrivalBook::winningTimes() const
{
    WinningTimes times;
    for (const Arrivals& race : lists()) {
        const auto winner = limits_.winnerOf(race);
        const RaceTime time = winner ? RaceTime::storedOrZero(winner->temps) : RaceTime();
        if (time.seconds() > 0)
            times[race.race().number] = time;
    }
    return times;
}

std::optional<RaceTime> ArrivalBook::totalOf(const racedata::Finisher& rider) const
{
    return limits_.totalOf(rider, raceOf(rider));
}

ArrivalBook::Counts ArrivalBook::counts() const
{
    QHash<int, racedata::Status> inTheirRaces; // by id
    for (const Arrivals& race : lists())
        for (const auto& rider : race.riders())
            inTheirRaces[rider->id] = race.statusOf(*rider);
    Counts counts;
    for (const auto& rider : arrivals_.riders()) {
        const racedata::Status status = inTheirRaces.value(rider->id, rider->retirat);
        ++counts.registered;
        counts.late += status == racedata::Status::outsideLimit;
        ++(racedata::hasCrossedTheLine(status)          ? counts.arrived
                : status == racedata::Status::withdrawn ? counts.withdrawn
                                                        : counts.missing);
    }
    return counts;
}

}
