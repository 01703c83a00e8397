#include "racedata/arrivals/arrivals_by_race.h"

#include "common/stored_names.h"
#include "common/values/names.h"
#include "platform/tables/former_files.h"
#include "racedata/arrivals/arrivals.h"
#include "racedata/arrivals/kept_arrivals.h"
#include "racedata/arrivals/places_at_line.h"
#include "racedata/kind_rules.h"
#include "racedata/laps/lap_field.h"
#include "racedata/laps/lap_setup.h"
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

RacesByArrival RacesByArrival::of(const common::Race& event)
{
    RacesByArrival result{{}, tiedPoints(event.record())};
    const int count = isTimedByLaps(event) ? 0 : racesOf(event.record(), event.kind());
    for (int number = 1; number <= count; ++number) {
        const Race race{EventRace::of(event, number), kindOfRace(event, number)};
        if (!race.riders.isVacant)
            result.races.push_back(race);
    }
    result.groupStarts = GroupStarts::of(event);
    const bool isSetUp = result.groupStarts.areSetUp();
    const auto startsTogether = [&](const Race& race) {
        return (isSetUp || !race.riders.numCursa) && !rules::startsApart.holdsFor(race.kind);
    };
    result.startByCategory = (isSetUp || (!usesLapSetup(event) && !isTimedByLaps(event)))
        && (result.races.empty() ? !rules::startsApart.holdsFor(event.kind())
                                 : std::ranges::any_of(result.races, startsTogether));
    return result;
}

ArrivalsByRace::ArrivalsByRace(platform::Transaction& riders, const RacesByArrival& event)
    : riders_(riders)
    , event_(event)
{
    if (event_.races.empty())
        return;
    forgetOutdatedArrivals(riders_, event_.races);
    before_ = racesOfArrived();
    areNumberedApart_ = areNumberedApart(riders, before_);
}

QHash<int, int> ArrivalsByRace::racesOfArrived() const
{
    QHash<int, int> races;
    const auto enter = [&](const Condition& riders, int race) {
        const Condition those = arrived && riders;
        riders_.database().each("SELECT id FROM " + tables::riders + those.where(), those.values,
            [&](const platform::Row& row) { races[row.number(0)] = race; });
    };
    enter({}, noRace);
    for (const RacesByArrival::Race& race : event_.races)
        enter(race.riders.condition(), race.riders.number);
    return races;
}

QString ArrivalsByRace::follow(const common::Race& event)
{
    forgetArrivals(riders_);
    event_ = RacesByArrival::of(event);
    if (event_.races.empty())
        event_.races.push_back({EventRace::of(event, 0), event.kind()});
    return joinNumberedApart();
}

QString ArrivalsByRace::follow()
{
    keepArrivals(riders_, leftRaces());
    QStringList told = {leaveTimesOfOtherTypes(), takeBackArrivals(), timesOfOtherRides(), joinNumberedApart()};
    told.removeAll({});
    return told.join(u'\n');
}

QHash<int, int> ArrivalsByRace::leftRaces() const
{
    QHash<int, int> left;
    const QHash<int, int> now = racesOfArrived();
    for (const auto& [id, race] : before_.asKeyValueRange())
        if (race != noRace && now.value(id, race) != race)
            left[id] = race;
    return left;
}

QString ArrivalsByRace::takeBackArrivals()
{
    returned_ = returnArrivals(riders_, event_.races);
    return returned_.empty() ? QString()
                             : text::arrivalAsBefore.with(namedWithTimes({returned_.begin(), returned_.end()}));
}

QString ArrivalsByRace::leaveTimesOfOtherTypes()
{
    QHash<int, common::RaceType> types;
    for (const RacesByArrival::Race& race : event_.races)
        types[race.riders.number] = race.kind.type;
    if (std::ranges::all_of(types, [&](common::RaceType type) { return type == *types.cbegin(); }))
        return {};
    QList<int> newcomers;
    const QHash<int, int> now = racesOfArrived();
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
    QList<int> newcomers;
    const QHash<int, int> now = racesOfArrived();
    for (const auto& [id, race] : now.asKeyValueRange())
        if (before_.value(id, race) != race && race != noRace && !returned_.contains(id))
            newcomers.append(id);
    return newcomers.isEmpty() ? QString() : text::timeOfOtherRace.with(namedWithTimes(newcomers));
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
    const QHash<int, int> now = racesOfArrived();
    for (const auto& [id, race] : now.asKeyValueRange())
        finishers[race][returned_.contains(id) ? noRace : before_.value(id, race)].insert(id);
    QStringList guessed;
    for (const auto& [riders, kind] : event_.races) {
        auto& newcomers = finishers[riders.number];
        const bool hasOwn = newcomers.erase(riders.number) > 0;
        if (newcomers.empty() || rules::startsApart.holdsFor(kind))
            continue;
        if (!hasOwn) // those of one race keep their order, and the others join them
            newcomers.erase(newcomers.begin());
        std::vector<std::set<int>> joining;
        for (const auto& [race, ids] : newcomers)
            joining.push_back(ids);
        const Arrivals before = Arrivals::read(riders_, riders, kind, event_.points);
        Arrivals after = before;
        for (const int dorsal : after.joinByTime(joining, returned_, placesAtLine(riders_)))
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
    const RacesByArrival before = RacesByArrival::of(event);
    ArrivalsByRace arrivals(transaction, before);
    platform::changeTogether(transaction, {files::raceRecord});
    event.changeRecord(change);
    renumberSprints(transaction, before, RacesByArrival::of(event));
    return arrivals.follow(event);
}

}
