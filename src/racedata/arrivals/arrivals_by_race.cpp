#include "racedata/arrivals/arrivals_by_race.h"

#include "common/stored_names.h"
#include "common/values/names.h"
#include "platform/tables/former_files.h"
#include "platform/text/in_lines.h"
#include "racedata/arrivals/arrivals.h"
#include "racedata/arrivals/kept_arrivals.h"
#include "racedata/arrivals/places_at_line.h"
#include "racedata/kind_rules.h"
#include "racedata/ranking/resets.h"
#include "racedata/ranking/sprints_by_race.h"
#include "racedata/texts.h"
#include "racedata/timing/time_text.h"

#include <algorithm>
#include <map>

namespace racedata {

namespace {

const Condition arrived = Condition::hasCrossedTheLine();
constexpr int noRace = 10; // behind them all

using Races = std::vector<EventPlan::Race>;

Races racesOf(const EventPlan& event)
{
    return event.whole ? Races{*event.whole} : event.races;
}

/// By id.
QHash<int, int> racesOf(const Condition& riders, const platform::Database& database, const Races& races)
{
    QHash<int, int> found;
    const auto enter = [&](const Condition& field, int race) {
        const Condition those = riders && field;
        database.each("SELECT id FROM " + tables::riders + those.where(), those.values,
            [&](const platform::Row& row) { found[row.number(0)] = race; });
    };
    enter({}, noRace);
    for (const EventPlan::Race& race : races)
        enter(race.riders.condition(), race.riders.number);
    return found;
}

std::set<int> absentWithFinish(const platform::Database& riders)
{
    const Condition absent = areAbsentWithFinish();
    const auto ids = riders.read("SELECT id FROM " + tables::riders + absent.where(), absent.values,
        [](const platform::Row& row) { return row.number(0); });
    return {ids.begin(), ids.end()};
}

void takeOut(const std::set<int>& absent, QHash<int, int>& races)
{
    for (const int id : absent)
        races[id] = noRace;
}

/// Starts may have been put right while he was marked as absent: then his row knows better.
void returnFinish(Finisher& rider, const Finisher& was)
{
    if (rider.arribada == 0 && rider.temps.isEmpty()) {
        rider = was;
        return;
    }
    rider.retirat = was.retirat;
    if (rider.tempsTotal.isEmpty()) {
        rider.tempsTotal = rider.temps;
        rider.centesimesTotals = rider.centesimes;
    }
}

/// Under which its arrivals are kept, as numbers and categories change: those of the only race need none.
QString nameOf(int number, const Races& races)
{
    const auto race = std::ranges::find(races, number, [](const auto& each) { return each.riders.number; });
    if (race == races.end())
        return {};
    if (races.size() == 1)
        return "*";
    QStringList codes = race->riders.categories.codes();
    codes.sort();
    return codes.join(u',') + u'/' + QString::number(race->riders.numCursa.value_or(0));
}

/// In one order nobody has a number below his place, and only riders who crossed together share one; all of these are
/// marked, and one behind the other in `orden2`, unless other programs have numbered them. Where that holds for races
/// numbered apart, too, riders of several who share a number have other times, and nobody's is above his place in his
/// race.
bool areNumberedApart(const platform::Database& riders, const QHash<int, int>& races)
{
    struct Finisher {
        int race;
        bool isTied;
        int orden2;
        QString temps;
    };
    std::map<int, std::vector<Finisher>> byNumber;
    riders.each(
        "SELECT id,arribada,exequoArr,orden2,temps FROM " + tables::riders + arrived.where() + " AND arribada>0",
        arrived.values, [&](const platform::Row& row) {
            byNumber[row.number(1)].push_back({races[row.number(0)], row.text(2) == u'*', row.number(3), row.text(4)});
        });
    size_t place = 1;
    std::map<int, int> ofRace; // how many of each have a lower number
    bool haveOtherTimes = false, isAboveOwnPlace = false;
    for (const auto& [number, sharing] : byNumber) {
        if (size_t(number) < place || (sharing.size() > 1 && !std::ranges::all_of(sharing, &Finisher::isTied)))
            return true;
        std::set<int> order;
        std::ranges::transform(sharing, std::inserter(order, order.end()), &Finisher::orden2);
        if (order.size() > 1 && order.size() < sharing.size())
            return true;
        const Finisher& first = sharing.front();
        for (const Finisher& each : sharing) {
            haveOtherTimes |= each.race != first.race && each.temps != first.temps;
            isAboveOwnPlace |= number > ofRace[each.race] + 1;
        }
        for (const Finisher& each : sharing)
            ++ofRace[each.race];
        place += sharing.size();
    }
    return haveOtherTimes && !isAboveOwnPlace;
}

}

ArrivalsByRace::ArrivalsByRace(platform::Transaction& riders, const EventPlan& event)
    : riders_(riders)
    , races_(racesOf(event))
    , points_(event.points)
    , isOneRace_(event.whole)
{
    if (races_.empty())
        return;
    forgetOutdatedArrivals();
    before_ = racesOf(arrived, riders_, races_);
    notArrivedBefore_ = racesOf({"retirat=?", {letterOf(Status::notArrived)}}, riders_, races_);
    absentBefore_ = absentWithFinish(riders_);
    takeOut(absentBefore_, notArrivedBefore_);
    areNumberedApart_ = areNumberedApart(riders, before_);
}

void ArrivalsByRace::forgetOutdatedArrivals()
{
    for (const EventPlan::Race& race : races_)
        racedata::forgetOutdatedArrivals(riders_, nameOf(race.riders.number, races_), race.riders.condition());
}

QString ArrivalsByRace::follow(const common::Race& event)
{
    const EventPlan now = EventPlan::of(event);
    Races races = racesOf(now);
    if (races.empty())
        races.push_back({EventRace::of(event, 0), event.kind()});
    keepArrivalsOfLeft(races);
    races_ = std::move(races);
    points_ = now.points;
    notArrivedBefore_.clear();
    forgetOutdatedArrivals();
    renumberRacesBefore();
    takeBackArrivals();
    return joinNumberedApart();
}

QString ArrivalsByRace::follow()
{
    keepArrivalsOfLeft(races_);
    return platform::inLines(
        {leaveTimesOfOtherTypes(), takeBackArrivals(), timesOfOtherRides(), finishesOfAbsent(), joinNumberedApart()});
}

void ArrivalsByRace::keepArrivalsOfLeft(const Races& racesNow)
{
    if (before_.empty())
        return;
    QHash<int, int> now = racesOf(arrived, riders_, racesNow);
    takeOut(absentWithFinish(riders_), now);
    std::set<int> left;
    for (const auto& [id, race] : before_.asKeyValueRange())
        if (race != noRace && now.contains(id) && nameOf(now[id], racesNow) != nameOf(race, races_))
            left.insert(race);
    if (left.empty())
        return;
    const Condition haveFinish = arrived || areAbsentWithFinish();
    auto arrivals = readRows<Finisher>(riders_, tables::riders, columnsOfArrival(),
        haveFinish.where() + " ORDER BY arribada,orden2,dorsal", haveFinish.values);
    for (Finisher& rider : arrivals)
        if (rider.hasWithdrawn())
            rider.retirat = Status::arrived; // the time limit judges him again
    const QHash<int, int> places = placesAtLine(riders_);
    for (const int race : left) {
        std::vector<Finisher> ofRace;
        std::ranges::copy_if(arrivals, std::back_inserter(ofRace),
            [&](const Finisher& rider) { return before_.value(rider.id, noRace) == race; });
        const QString name = nameOf(race, races_);
        keepArrivals(riders_, name, withThoseAway(ofRace, keptArrivals(riders_, name), places));
    }
}

void ArrivalsByRace::renumberRacesBefore()
{
    std::map<int, std::map<int, QList<int>>> riders; // ids by race, and by the race before
    const QHash<int, int> now = racesOf(arrived, riders_, races_);
    for (const auto& [id, race] : now.asKeyValueRange())
        riders[race][before_.value(id, noRace)].append(id);
    for (const auto& [race, byRaceBefore] : riders)
        if (const auto& [first, ids] = *byRaceBefore.begin(); !byRaceBefore.contains(race) && first != noRace)
            for (const int id : ids)
                before_[id] = race;
}

void ArrivalsByRace::returnArrivals(const EventPlan::Race& race, const std::set<int>& newcomers)
{
    const std::vector<Finisher> kept = keptArrivals(riders_, nameOf(race.riders.number, races_));
    if (std::ranges::none_of(kept, [&](const Finisher& was) { return newcomers.contains(was.id); }))
        return;
    const Condition isThere = race.riders.condition();
    const auto before = readRows<Finisher>(riders_, tables::riders, columnsOfArrival(),
        isThere.where() + " ORDER BY arribada,orden2,dorsal", isThere.values);
    auto after = before;
    std::vector<Finisher> others, asBefore;
    std::ranges::copy_if(before, std::back_inserter(others),
        [&](const Finisher& rider) { return rider.hasArrived() && !newcomers.contains(rider.id); });
    for (const Finisher& was : kept) {
        const auto rider = std::ranges::find(after, was.id, &Finisher::id);
        if (rider == after.end())
            continue;
        const bool isBack = newcomers.contains(was.id);
        if (isBack && rider->isOnTheRoad())
            returnFinish(*rider, was);
        if (!crossedWhen(*rider, was))
            continue; // he has got another time since
        asBefore.push_back(was);
        if (isBack)
            returned_.insert(was.id);
    }
    for (const Finisher& placed : withThoseAway(others, asBefore, placesAtLine(riders_))) {
        Finisher& rider = *std::ranges::find(after, placed.id, &Finisher::id);
        areNumberedApart_ |= !newcomers.contains(rider.id) && rider.arribada != placed.arribada;
        std::tie(rider.arribada, rider.exequoArr, rider.orden2)
            = std::tie(placed.arribada, placed.exequoArr, placed.orden2);
    }
    changeRows(riders_, tables::riders, before, after, columnsOfArrival());
}

QString ArrivalsByRace::takeBackArrivals()
{
    const QHash<int, int> now = racesOf({}, riders_, races_);
    std::map<int, std::set<int>> newcomers;
    for (const auto& [id, race] : now.asKeyValueRange())
        if (before_.value(id, notArrivedBefore_.value(id, race)) != race)
            newcomers[race].insert(id);
    for (const EventPlan::Race& race : races_)
        if (newcomers.contains(race.riders.number))
            returnArrivals(race, newcomers[race.riders.number]);
    return returned_.empty() ? QString()
                             : text::arrivalAsBefore.with(namedWithTimes({returned_.begin(), returned_.end()}));
}

QString ArrivalsByRace::leaveTimesOfOtherTypes()
{
    QHash<int, common::RaceType> types;
    for (const EventPlan::Race& race : races_)
        types[race.riders.number] = race.kind.type;
    if (std::ranges::all_of(types, [&](common::RaceType type) { return type == *types.cbegin(); }))
        return {};
    QList<int> newcomers;
    const QHash<int, int> now = racesOf(arrived, riders_, races_);
    for (const auto& [id, race] : now.asKeyValueRange())
        // Out of no race he comes back, as a rule: his category was put right. His time stays and is told.
        if (const int earlier = before_.value(id, race);
            earlier != noRace && race != noRace && types[earlier] != types[race])
            newcomers.append(id);
    if (newcomers.isEmpty())
        return {};
    const QString left = namedWithTimes(newcomers);
    esborraCorredor(riders_, tables::riders, Condition::riders(newcomers));
    return text::notArrivedInOtherRace.with(left);
}

QString ArrivalsByRace::timesOfOtherRides() const
{
    if (isOneRace_)
        return {};
    QList<int> newcomers;
    const QHash<int, int> now = racesOf(arrived, riders_, races_);
    for (const auto& [id, race] : now.asKeyValueRange())
        if (before_.value(id, race) != race && race != noRace && !returned_.contains(id))
            newcomers.append(id);
    return newcomers.isEmpty() ? QString() : text::timeOfOtherRace.with(namedWithTimes(newcomers));
}

QString ArrivalsByRace::finishesOfAbsent()
{
    if (absentBefore_.empty())
        return {};
    const Condition haveFinish{"arribada>0 OR coalesce(temps,'')<>''", {}};
    const Condition areBack = Condition::riders({absentBefore_.begin(), absentBefore_.end()})
        && Condition::equal("retirat", letterOf(Status::notArrived)) && haveFinish;
    const auto before
        = readRows<Finisher>(riders_, tables::riders, columnsOfArrival(), areBack.where(), areBack.values);
    if (before.empty())
        return {};
    auto after = before;
    QList<int> ids;
    for (Finisher& rider : after) {
        rider.retirat = Status::arrived;
        returnFinish(rider, Finisher(rider));
        ids.append(rider.id);
        before_[rider.id] = noRace; // he joins the others by his time
    }
    changeRows(riders_, tables::riders, before, after, columnsOfArrival());
    areNumberedApart_ = true;
    return text::arrivalAsBefore.with(namedWithTimes(ids));
}

QString ArrivalsByRace::namedWithTimes(const QList<int>& ids) const
{
    const Condition those = Condition::riders(ids);
    QStringList riders;
    for (const Finisher& rider : readRows<Finisher>(riders_.database(), tables::riders,
             columnsNamed<Finisher>({"dorsal", "nom", "cognom1", "temps", "centesimes"}),
             those.where() + " ORDER BY dorsal", those.values)) {
        const auto time = timeOfText(rider.temps, rider.centesimes);
        const QString shown = !time ? "-" : time->fraction() ? time->textWithThousandths() : time->text();
        riders.append(QString("%1 %2 (%3)").arg(rider.dorsal).arg(common::shownName(rider), shown));
    }
    return riders.join("; ");
}

QString ArrivalsByRace::joinNumberedApart()
{
    if (!areNumberedApart_)
        return {};
    std::map<int, std::map<int, std::set<int>>> finishers; // ids by race, and by the race that has numbered them
    const QHash<int, int> now = racesOf(arrived, riders_, races_);
    for (const auto& [id, race] : now.asKeyValueRange())
        finishers[race][returned_.contains(id) ? race : before_.value(id, race)].insert(id);
    std::set<int> returnedTo;
    for (const int id : returned_)
        returnedTo.insert(now.value(id));
    QStringList guessed;
    for (const auto& [riders, kind] : races_) {
        auto& newcomers = finishers[riders.number];
        const bool hasOwn = newcomers.erase(riders.number) > 0;
        if ((newcomers.empty() && !returnedTo.contains(riders.number)) || rules::startsApart.holdsFor(kind))
            continue;
        if (!hasOwn) // those of one race keep their order, and the others join them
            newcomers.erase(newcomers.begin());
        std::vector<std::set<int>> joining;
        for (const auto& [race, ids] : newcomers)
            joining.push_back(ids);
        const Arrivals before = Arrivals::read(riders_, riders, kind, points_);
        Arrivals after = before;
        for (const int dorsal : after.joinByTime(joining, placesAtLine(riders_)))
            guessed.append(QString::number(dorsal));
        Arrivals::store(riders_, before, after);
    }
    return guessed.isEmpty() ? QString() : text::orderOfArrivalGuessed.with(guessed.join(", "));
}

QString changeRaces(common::Race& event, const std::function<void(common::RegistreCursa&)>& change)
{
    QString remark;
    event.store(common::Change::finishes,
        [&](platform::Transaction& transaction) { remark = changeRaces(transaction, event, change); });
    return remark;
}

QString changeRaces(
    platform::Transaction& transaction, common::Race& event, const std::function<void(common::RegistreCursa&)>& change)
{
    const EventPlan before = EventPlan::of(event);
    ArrivalsByRace arrivals(transaction, before);
    platform::changeTogether(transaction, {files::raceRecord});
    event.changeRecord(change);
    renumberSprints(transaction, before, EventPlan::of(event));
    return arrivals.follow(event);
}

}
