#include "mtb/link/exchange.h"

#include "common/stored_names.h"
#include "mtb/passes/corrections.h"
#include "mtb/passes/naming.h"
#include "mtb/passes/pass_list.h"
#include "mtb/passes/pass_times.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "racedata/bibs/files_by_bib.h"
#include "racedata/entries/merged_entries.h"
#include "racedata/ranking/resets.h"

#include <map>
#include <set>
#include <span>

namespace mtb {

using common::RaceTime;
using racedata::Condition;

namespace {

void keepCopy(const LapRace& race, int lap)
{
    const racedata::LapFiles& files = race.timed().files;
    if (platform::exists(files.calculaFitxerVolta(lap)))
        platform::copyFile(files.calculaFitxerVolta(lap), files.replacedLap(lap));
}

/// The riders have the names that they are registered with here.
void replaceLap(LapRace& race, int lap, const LapPasses& passes)
{
    race.changePasses([&](LapBook& book) {
        book.rewrite({{lap, passes}});
        actualitzaVoltesInscrits(book, race.field());
    });
}

/// By their marks, times follow a start that is put right here. Those of a clock that counts from another one must not.
LapPasses withoutForeignMarks(
    const LapRace& race, LapPasses there, const LapPasses& here, const std::optional<common::ClockStart>& clock)
{
    const auto& started = race.clock().started();
    if (started && clock && !clockDifference(started, clock))
        return there;
    for (DadesPas& pass : there)
        if (std::ranges::none_of(here, [&](const DadesPas& own) { return isSamePass(own, pass); }))
            pass.Reserva.clear();
    return there;
}

/// When each bib was first seen in the lap, by the clock as it runs now.
std::map<int, RaceTime> timesByBib(const LapPasses& passes)
{
    std::map<int, RaceTime> times;
    for (const DadesPas& pass : passes)
        if (const auto time = seenAt(pass); time && pass.counts() && !isOfFormerStart(pass))
            times.emplace(pass.Dorsal, *time);
    return times;
}

/// Who was the first to pass in a lap; 0 for nobody.
int leaderOf(const LapPasses& passes)
{
    const auto first = std::ranges::find_if(passes, &DadesPas::counts);
    return first == passes.end() ? 0 : first->Dorsal;
}

/// How far the clock there is behind the one here.
struct ClockGap {
    RaceTime time;
    bool isGuess; ///< one start or rider tells it, and nobody confirms that
};

/// The starts tell it, and each rider whom both have seen. But the computers may show different hours, and riders were
/// typed late, or a lap later: it is the gap with the most others near it. Whoever leads both lists counts twice.
std::optional<ClockGap> gapOfClocks(const LapRace& race, const LapsThere& there)
{
    std::vector<RaceTime> gaps;
    if (const auto& started = race.clock().started(); started && there.clock)
        gaps.push_back(common::shortestWay(started->zeroHour(), there.clock->zeroHour()));
    constexpr RaceTime byTwoHands = RaceTime::ofSeconds(2);
    const bool isOneStart = !gaps.empty() && gaps.front().magnitude() <= byTwoHands;
    std::set<int> seenByBoth;
    for (int lap = 1; lap <= int(there.laps.size()); ++lap) {
        const LapPasses& here = race.book().lap(lap);
        const LapPasses theirs = there.lap(lap);
        const std::map<int, RaceTime> times = timesByBib(here);
        for (const auto& [dorsal, time] : timesByBib(theirs))
            if (const auto own = times.find(dorsal); own != times.end() && seenByBoth.insert(dorsal).second) {
                const bool leadsBoth = leaderOf(here) == dorsal && leaderOf(theirs) == dorsal;
                gaps.insert(gaps.end(), leadsBoth ? 2 : 1, own->second - time);
            }
    }
    if (gaps.empty())
        return {};
    constexpr RaceTime near = RaceTime::ofSeconds(10); // as some bibs are always typed late
    const auto support = [&](RaceTime gap) {
        RaceTime sum;
        for (const RaceTime other : gaps)
            sum += std::max(near - (gap - other).magnitude(), RaceTime());
        return sum;
    };
    const RaceTime likeliest = std::ranges::max(gaps, {}, support);
    return ClockGap{likeliest, support(likeliest) <= near && !isOneStart};
}

/// When they passed there, by the clock here.
std::vector<std::optional<RaceTime>> timesByClockHere(const LapPasses& theirs, const std::optional<ClockGap>& gap)
{
    std::vector<std::optional<RaceTime>> times;
    for (const DadesPas& their : theirs) {
        const auto time = seenAt(their);
        times.push_back(gap && time ? std::optional(*time + gap->time) : std::nullopt);
    }
    return times;
}

/// Where those stand there whom both have seen, by bib. Not whom one has seen long after the other: he was forgotten
/// and typed later, or that is his next lap.
std::map<int, int> placesOfBoth(
    const LapPasses& here, const LapPasses& theirs, const std::vector<std::optional<RaceTime>>& times)
{
    std::map<int, int> places;
    for (size_t i = 0; i < theirs.size(); ++i) {
        const auto isSame = [&](const DadesPas& own) {
            const auto time = seenAt(own);
            return own.Dorsal == theirs[i].Dorsal && own.counts()
                && (!time || !times[i] || (*time - *times[i]).magnitude() <= RaceTime::ofSeconds(60));
        };
        if (std::ranges::any_of(here, isSame))
            places.emplace(theirs[i].Dorsal, int(i) + 1);
    }
    return places;
}

/// For whoever is the `number`th there: where the fewest whom both have seen stand on the wrong side of him. Some have
/// been typed late, but nobody early, so of several such places it is the first where his time fits.
LapPasses::iterator placeAmong(
    LapPasses& passes, const std::map<int, int>& seenByBoth, int number, std::optional<RaceTime> time)
{
    auto place = passes.begin();
    int wrong = 0, fewest = 0; // more than in front of all
    for (auto pass = passes.begin(); pass != passes.end(); ++pass) {
        const auto both = seenByBoth.find(pass->Dorsal);
        if (both == seenByBoth.end() || !pass->counts())
            continue;
        wrong += both->second < number ? -1 : 1;
        const auto seen = seenAt(*pass);
        if (wrong < fewest || (wrong == fewest && time && seen && *seen <= *time)) {
            fewest = wrong;
            place = pass + 1;
        }
    }
    return place;
}

/// As near to `time` as somebody's can be who stands between these.
RaceTime timeBetween(std::span<const DadesPas> ahead, std::span<const DadesPas> behind, RaceTime time)
{
    const auto isTimed = [](const DadesPas& pass) { return seenAt(pass).has_value(); };
    if (const auto last = std::find_if(ahead.rbegin(), ahead.rend(), isTimed); last != ahead.rend())
        time = std::max(time, *seenAt(*last));
    if (const auto next = std::ranges::find_if(behind, isTimed); next != behind.end())
        time = std::min(time, *seenAt(*next));
    return time;
}

std::vector<int> bibsOf(const Withdrawals& withdrawn)
{
    std::vector<int> bibs;
    std::ranges::transform(withdrawn, std::back_inserter(bibs), &OtherComputer::Withdrawal::dorsal);
    return bibs;
}

/// Those of the passes that a registered rider carries.
std::set<int> carriedBibs(const LapRace& race)
{
    std::set<int> bibs;
    for (int lap = 1; lap <= race.voltaActual(); ++lap)
        for (const DadesPas& pass : race.book().lap(lap))
            if (race.field().buscaCorredor(pass.Dorsal, lap))
                bibs.insert(pass.Dorsal);
    return bibs;
}

}

WithdrawalsTaken takeOverLap(LapRace& race, int lap, const LapPasses& passes, const Withdrawals& withdrawn,
    const std::optional<common::ClockStart>& clock)
{
    race.catchUp();
    const std::vector<int> before = bibsOf(OtherComputer::withdrawnIn(race.race().database()));
    std::vector<int> now;
    const LapPasses former = race.book().lap(lap);
    keepCopy(race, lap);
    replaceLap(race, lap, withoutForeignMarks(race, passes, former, clock));
    try {
        race.changeRiders([&](platform::Transaction& transaction) {
            for (const auto& [dorsal, etapaRet] : withdrawn) {
                const Condition stillRiding = Condition{"dorsal=?", {dorsal}} && !Condition::hasWithdrawn();
                racedata::esborraCorredor(transaction, tables::riders, stillRiding);
                racedata::posaCamp(transaction, tables::riders, "etapaRet", etapaRet, stillRiding);
                racedata::posaCamp(
                    transaction, tables::riders, "retirat", letterOf(racedata::Status::withdrawn), stillRiding);
            }
            now = bibsOf(OtherComputer::withdrawnIn(transaction.database()));
        });
    } catch (const platform::Failure&) {
        replaceLap(race, lap, former);
        throw;
    }
    return {bibsWithout(now, before), bibsWithout(before, bibsOf(withdrawn))};
}

void recoverLap(LapRace& race, int lap, const LapPasses& passes)
{
    race.catchUp();
    keepCopy(race, lap);
    replaceLap(race, lap, passes);
}

int appendPasses(LapRace& race, int lap, const LapPasses& there, const std::optional<common::ClockStart>& clock)
{
    race.catchUp();
    LapPasses passes = race.book().lap(lap);
    const size_t known = placesUpToLast(passes, there).value_or(there.size());
    if (known == there.size())
        return 0;
    keepCopy(race, lap);
    const LapPasses added = withoutForeignMarks(race, {there.begin() + ptrdiff_t(known), there.end()}, passes, clock);
    passes.resize(size_t(lastRealPass(passes))); // what stands behind it comes from there
    passes.insert(passes.end(), added.begin(), added.end());
    replaceLap(race, lap, passes);
    return int(added.size());
}

void addPasses(LapRace& race, int lap, const LapPasses& added)
{
    if (added.empty())
        return;
    LapPasses passes = race.book().lap(lap);
    passes.insert(passes.end(), added.begin(), added.end());
    replaceLap(race, lap, passes);
}

std::vector<int> insertMissing(LapRace& race, int lap, const LapsThere& there)
{
    LapPasses passes = race.book().lap(lap);
    const LapPasses theirs = there.lap(lap);
    const auto gap = gapOfClocks(race, there);
    const auto times = timesByClockHere(theirs, gap);
    std::map<int, int> seenByBoth = placesOfBoth(passes, theirs, times);
    const bool isOrderTold = !seenByBoth.empty();
    std::vector<NewPass> added;
    std::vector<int> guessed;
    for (const OneSidedPass& missing : comparaPassos(passes, theirs).onlyThere) {
        if (!seenByBoth.emplace(missing.dorsal, missing.number).second) // he was read twice there
            continue;
        auto time = times[size_t(missing.number - 1)];
        auto place = time || isOrderTold ? placeAmong(passes, seenByBoth, missing.number, time) : passes.end();
        while (place != passes.end() && !seenByBoth.contains(place->Dorsal) && seenAt(*place) < time)
            ++place;
        if (time)
            time = timeBetween({passes.begin(), place}, {place, passes.end()}, *time);
        if ((!time || gap->isGuess) && (!isOrderTold || !race.options().withoutTimes))
            guessed.push_back(missing.dorsal);
        DadesPas pass;
        pass.Dorsal = missing.dorsal;
        pass.setTime(time, true);
        place = passes.insert(place, pass);
        added.push_back({int(place - passes.begin()) + 1, missing.dorsal, time});
    }
    insertAt(race, lap, added);
    return guessed;
}

QStringList filesOfTiming(const LapRace& race)
{
    const int races = race.timed().setup.races;
    QStringList names;
    for (int number = 1; number <= races; ++number)
        for (const QString& path : racedata::LapFiles(race.race().folder(), races, number).whole())
            names.append(platform::nameOf(path));
    return names;
}

std::vector<int> bibsOnlyHere(const LapRace& race, const common::RaceCopy& there)
{
    const int races = race.timed().setup.races;
    std::set<int> bibs;
    for (int number = 1; number <= races; ++number) {
        const racedata::LapFiles own(race.race().folder(), races, number);
        const racedata::LapFiles others(there.folder(), races, number);
        for (int lap = 1; lap <= own.lapInWork(); ++lap)
            for (const int dorsal : bibsOnlyHere(own.read(lap), others.read(lap)))
                bibs.insert(dorsal);
    }
    return {bibs.begin(), bibs.end()};
}

QStringList replacedByImport(const LapRace& race, const QString& database)
{
    const platform::Database there(database, platform::Database::Mode::readOnly);
    return racedata::replacedEntries(race.race().database(), racedata::EntryRules::of(race.race()),
        [&](platform::Transaction& transaction) { racedata::importaInscripcio(there, transaction); });
}

ImportedEntries importRegistrations(LapRace& race, const QString& database)
{
    const platform::Database there(database, platform::Database::Mode::readOnly);
    const std::set<int> before = carriedBibs(race);
    ImportedEntries imported;
    QStringList remarks = race.changeRiders([&](platform::Transaction& transaction) {
        racedata::FilesByBib files(transaction);
        imported.changed = racedata::importaInscripcio(there, transaction);
        imported.remark = files.follow();
    });
    imported.remark = (remarks << imported.remark).join(u'\n').trimmed();
    std::ranges::set_difference(before, carriedBibs(race), std::back_inserter(imported.abandoned));
    return imported;
}

}
