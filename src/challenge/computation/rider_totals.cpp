#include "challenge/computation/rider_totals.h"

#include "challenge/computation/merged_riders.h"
#include "challenge/kind_rules.h"

#include <cmath>
#include <numeric>
#include <ranges>

namespace challenge {

using common::RaceTime;
using racedata::Rider;
using racedata::Special;
using racedata::Status;

namespace {

// What counts of one race

/// How the results of one race go into this series.
class RaceRules {
public:
    RaceRules(const SeriesRows& series, const RaceRows& race, bool senseArribada)
        : byTime_(series.settings.isByTime())
        , senseArribada_(senseArribada)
        , withThousandths_(!rules::isTeamTimeTrial.holdsFor(race.kind))
        , race_(race)
    {
        for (const RaceRider& rider : race.riders)
            lastTimes_[rider.ridden.group] = std::max(lastTimes_[rider.ridden.group], rider.result.time);
        for (const auto& columns : racedata::passColumns)
            if (series.isOnTrack || !isHeld(series.settings, columns.kind))
                notHeld_.push_back(columns.kind);
    }

    void applyTo(RiderStanding& rider, RiderResult& result) const
    {
        const bool isClassified = result.outcome == Outcome::classified;
        if (!isClassified || senseArribada_)
            result.in(Strand::general).place = 0;
        if (result.outcome == Outcome::outsideLimit)
            result.in(Strand::category).place = result.in(Strand::lapGroup).place = 0;
        if (!isClassified && !senseArribada_)
            result.passes = {};
        for (const Special kind : notHeld_)
            result.at(kind) = {};
        const int ridden = std::exchange(result.group, 0);
        if (!byTime_)
            return keepPoints(result);
        const int group = ridden > 0 ? ridden : race_.distances.groupOf(rider);
        keepTimes(result, group);
        rider.nVoltes += distanceOf(group);
    }

private:
    /// In metres, or in laps where not all groups have their kilometres.
    int distanceOf(int group) const
    {
        const auto& groups = race_.record.grups;
        const auto last = groups.begin() + std::clamp(race_.record.numGrups, 1, int(groups.size()));
        const bool haveKilometres = std::all_of(groups.begin(), last, [](const auto& each) { return each.km > 0; });
        return haveKilometres ? int(std::lround(race_.record.grup(group).km * 1000)) : race_.distances.lapsOf(group);
    }

    /// Who has no time or place gets the last rider's.
    void keepTimes(RiderResult& result, int group) const
    {
        result.scores = {Score{.place = result.in(Strand::general).place}};
        result.numCursa = 0;
        if (!withThousandths_ || result.time == RaceTime())
            result.thousandths = 0;
        if (result.time == RaceTime())
            result.time = lastTimes_.contains(group) ? lastTimes_.at(group) : RaceTime();
        result.placeValue
            = result.placeValue > 0 ? std::round(result.placeValue * 10) / 10 : double(race_.riders.size());
    }

    static void keepPoints(RiderResult& result)
    {
        result.bonus = result.penalty = {};
        result.thousandths = 0;
        result.placeValue = 0;
    }

    bool byTime_;
    bool senseArribada_;
    bool withThousandths_;
    const RaceRows& race_;
    std::map<int, RaceTime> lastTimes_; ///< by group
    std::vector<Special> notHeld_;
};

// Totals

void countPlaces(RiderStanding& rider, const common::RegistreChallenge& settings)
{
    const int compared = std::max(settings.bestPlaces(), 1);
    for (const StrandColumns& columns : strandColumns) {
        const auto placeOf = [&](const RiderResult& result) { return result.in(columns.strand).place; };
        // Where the settings compare no places, the general still compares the victories.
        const bool isCompared = settings.bestPlaces() > 0 || columns.strand == Strand::general;
        rider.*columns.llocs = isCompared ? countersOf(rider.results, compared, placeOf) : QStringLiteral("00");
        const int last = placeOf(rider.results.back());
        rider.*columns.ultimaClas = last > 0 ? last : noPlace;
    }
}

void sumPoints(RiderStanding& rider, const std::vector<CountedRace>& races, int racesThatCount)
{
    for (const StrandColumns& columns : strandColumns) {
        const std::vector<double> points = ordenaMillorsResultats(rider, races, columns.strand);
        const double sum = std::accumulate(points.begin(), points.begin() + racesThatCount, 0.0);
        // Binary fractions must not part riders who have the same points.
        rider.*columns.punts = std::round(sum * 1000) / 1000;
    }
}

/// Thousandths are summed apart, and never carried into the time.
void sumTimes(RiderStanding& rider)
{
    RaceTime total;
    double tenths = 0;
    for (const RiderResult& result : rider.results) {
        total = total + result.time + result.penalty - result.bonus;
        rider.centesimesTotals += result.thousandths;
        tenths += std::round(result.placeValue * 10);
    }
    rider.tempsTotal = total.text();
    rider.puntometre = tenths / 10;
}

QString digits(int number, int width)
{
    return QString::number(number).rightJustified(width, u'0');
}

void sumPasses(RiderStanding& rider, const racedata::PassColumns& columns)
{
    PassScore sum;
    int lastRace = 0;
    for (int race = 1; const RiderResult& result : rider.results) {
        const PassScore& score = result.at(columns.kind);
        sum.points += score.points;
        std::ranges::transform(sum.places, score.places, sum.places.begin(), std::plus());
        if (score.lastPass > 0) {
            lastRace = race;
            sum.lastPass = score.lastPass;
        }
        ++race;
    }
    constexpr int most = 99;
    rider.*columns.punts = sum.points;
    for (int place = 0; place < placeCountersOf(columns.kind); ++place)
        rider.*columns.llocs += digits(std::min(sum.places[size_t(place)], most), 2);
    rider.*columns.ultimPas
        = digits(std::min(lastRace, most), 2) + digits(sum.lastPass, lastPassDigitsOf(columns.kind));
}

void sumSpecials(RiderStanding& rider, const common::RegistreChallenge& settings)
{
    for (const RiderResult& result : rider.results)
        rider.puntsReg += result.regularity;
    for (const auto& columns : racedata::passColumns)
        if (isHeld(settings, columns.kind))
            sumPasses(rider, columns);
    rider.llocsMunt = rider.llocsCatPort;
}

// Who stays in the standings

bool isClassified(const RiderResult& result)
{
    return result.outcome == Outcome::classified;
}

/// Who was entered has taken part. After one race nobody can have missed too many.
bool hasTakenPartEnough(const RiderStanding& rider, int percent)
{
    const auto races = int(rider.results.size());
    const auto tookPart = std::ranges::count_if(
        rider.results, [](const RiderResult& r) { return isClassified(r) || r.outcome == Outcome::notArrived; });
    return races == 1 || tookPart >= racesNeeded(percent, races);
}

/// By points he must be classified in the last race. Where all must be finished, he needs points in each that has given
/// any. One that had no race for his category asks nothing of him, and one that was called off no finish.
bool hasFinished(const RiderStanding& rider, const SeriesRows& rows)
{
    if (rows.settings.isByTime())
        return std::ranges::all_of(rider.results, isClassified);
    const bool needsAllRaces = rows.settings.acabar == u"terminar";
    for (size_t number = needsAllRaces ? 0 : rows.races.size() - 1; number < rows.races.size(); ++number) {
        const RaceRows& race = rows.races[number];
        const RiderResult& result = rider.results[number];
        if (result.outcome == Outcome::absent && !race.hasRaceFor(rider.categoria))
            continue;
        const bool needsPoints = needsAllRaces && race.givesPoints();
        const bool needsFinish = (!needsPoints || &race == &rows.races.back()) && race.wasFinished();
        if ((needsPoints && !result.hasPoints()) || (needsFinish && !isClassified(result)))
            return false;
    }
    return true;
}

Status statusAfter(const RiderStanding& rider, const SeriesRows& rows)
{
    const common::RegistreChallenge& settings = rows.settings;
    if (!settings.isByTime() && !hasTakenPartEnough(rider, rows.races.back().record.xifraRepte1))
        return Status::withdrawn;
    if (settings.acabar == u"no terminar")
        return Status::notArrived;
    return hasFinished(rider, rows) ? Status::arrived : Status::withdrawn;
}

/// The first race that he began and did not finish; 0 for none.
int raceOfWithdrawal(const RiderStanding& rider)
{
    const auto left = std::ranges::find_if(
        rider.results, [](const RiderResult& r) { return !isClassified(r) && r.outcome != Outcome::absent; });
    return left == rider.results.end() ? 0 : int(left - rider.results.begin()) + 1;
}

/// On the track all do.
int racesThatCount(const SeriesRows& rows)
{
    const auto races = int(rows.races.size());
    return rows.isOnTrack ? races : rows.races.back().record.racesThatCount(races);
}

}

std::vector<RiderStanding> calculaChallengeCorredors(SeriesRows& rows, const std::vector<CountedRace>& races)
{
    std::vector<RaceRules> rules;
    for (size_t race = 0; race < races.size(); ++race)
        rules.emplace_back(rows, rows.races[race], races[race].senseArribada);

    std::vector<RiderStanding> riders = fusionaCorredors(rows);
    for (RiderStanding& rider : riders) {
        for (size_t race = 0; race < rules.size(); ++race)
            rules[race].applyTo(rider, rider.results[race]);
        countPlaces(rider, rows.settings);
        if (rows.settings.isByTime())
            sumTimes(rider);
        else
            sumPoints(rider, races, racesThatCount(rows));
        sumSpecials(rider, rows.settings);
        rider.retirat = statusAfter(rider, rows);
        rider.etapaRet = rows.settings.acabar == u"no terminar" ? 0 : raceOfWithdrawal(rider);
        // In a stage race a bib is the same rider's from the first day to the last.
        if (!rows.settings.listsEverybody() && rider.copa != u"*" && !rows.races.back().record.isStageRace())
            rider.dorsal = 0;
    }
    return riders;
}

}
