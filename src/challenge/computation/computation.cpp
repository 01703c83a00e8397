#include "challenge/computation/computation.h"

#include "challenge/computation/category_remarks.h"
#include "challenge/computation/places.h"
#include "challenge/computation/prizes.h"
#include "challenge/computation/remarks.h"
#include "challenge/computation/rider_totals.h"
#include "challenge/computation/team_totals.h"
#include "challenge/standings/classified_races.h"
#include "challenge/standings/stored_standings.h"
#include "challenge/texts.h"
#include "platform/failure.h"
#include "setup/race/damaged_files.h"

#include <cmath>
#include <numeric>

namespace challenge {

namespace {

std::vector<int> racesUpTo(int last)
{
    std::vector<int> numbers(size_t(std::max(last, 0)));
    std::iota(numbers.begin(), numbers.end(), 1);
    return numbers;
}

CountedRace countedRace(const RaceRows& race, int number)
{
    // The series' record has room for so many, and the standings are the same whether computed or read.
    constexpr int withTime = 30, withNumbers = 60;
    const common::RegistreCursa& record = race.record;
    CountedRace counted{race.name, record.prioritatPuntuacio == 1};
    if (number > withNumbers)
        return counted;
    counted.km = std::round(record.grup(1).km * 10) / 10;
    const QString& winner = record.numGrups > 1 ? record.grup(1).tempsGuanyador : record.tempsPrimer;
    if (const auto time = common::RaceTime::stored(winner); number <= withTime && time > common::RaceTime())
        counted.winnerTime = time;
    // The record holds the numbers of the race of the event that was looked at last.
    counted.started = int(race.riders.size());
    for (const RaceRider& rider : race.riders)
        ++(rider.result.outcome == Outcome::classified          ? counted.classified
                : rider.result.outcome == Outcome::outsideLimit ? counted.outsideLimit
                                                                : counted.withdrawn);
    return counted;
}

/// The settings and races, without anybody yet.
Standings emptyStandings(const SeriesRows& rows)
{
    Standings standings;
    standings.settings = rows.settings;
    for (const RaceRows& race : rows.races)
        standings.races.push_back(countedRace(race, int(standings.races.size()) + 1));
    return standings;
}

/// The operator has been told of the races that the stored standings hold as they are now, unless their lists are new.
/// The last race always is.
int firstToTell(const common::Series& series, const SeriesRows& rows)
{
    if (!areStoredForListsOfToday(series, rows.settings))
        return 1;
    const std::vector<CountedRace> races = emptyStandings(rows).races;
    const auto firstOther = std::ranges::mismatch(races, countedRaces(series, rows.settings)).in1;
    return std::min(int(firstOther - races.begin()) + 1, int(races.size()));
}

DividedRace dividedRaceOf(const SeriesRows& rows, const Standings& standings)
{
    std::vector<RaceOfSeries> races;
    for (const RaceRows& race : rows.races)
        races.push_back({race.record, race.kind});
    return dividedRace(races, standings);
}

/// In memory, from the rows of at least one race; not ranked yet. Takes the `entries` of the rows.
Standings calculaTotal(SeriesRows& rows, bool senseArribada)
{
    Standings standings = emptyStandings(rows);
    noteRaces(standings.settings, standings.races);
    standings.races.back().senseArribada = senseArribada;
    standings.riders = calculaChallengeCorredors(rows, standings.races);
    standings.teams = calculaChallengeEquips(rows, TeamTable::first);
    marcaEquipsCopa(standings.teams, rows);
    if (rows.settings.hasTwoTeamClassifications()) {
        standings.teams2 = calculaChallengeEquips(rows, TeamTable::second);
        marcaEquipsCopa(standings.teams2, rows);
    }
    return standings;
}

}

std::optional<Computed> calculaChallenge(const common::Series& series, const Computation& computation)
{
    if (computation.lastRace < 1)
        return Computed{{.settings = series.record()}, {}};
    auto rows
        = importaCurses(series, racesUpTo(computation.lastRace), [&](int read) { return computation.goesOn(read); });
    if (!rows)
        return {};
    if (!rows->settings.isSetUp())
        throw platform::Failure(text::seriesNotSetUp);
    const int from = computation.tellsAgain ? 1 : firstToTell(series, *rows);
    for (int number = 1; number <= computation.lastRace - (computation.senseArribada ? 1 : 0); ++number)
        demandClassified(*rows, number, from);

    Standings standings = calculaTotal(*rows, computation.senseArribada);
    const DividedRace divided = dividedRaceOf(*rows, standings);
    rankStandings(standings, divided);
    rows->remarks += repartirPremis(standings, divided, series.folder());
    remarkOnRiders(*rows, standings);
    remarkOnTeams(*rows, standings, series.folder(), from);
    if (rows->settings.isByPoints())
        remarkOnCategories(*rows, standings, divided, series.folder(), from);
    return Computed{std::move(standings), rows->remarks + setup::damagedSelections(series.folder())};
}

StandingsOfToday::StandingsOfToday(const common::Series& series, int race)
{
    std::vector<int> numbers = racesUpTo(race - 1);
    std::ranges::copy(laterClassified(series, race).ofSameDay, std::back_inserter(numbers));
    before_ = importaCurses(series, numbers, [](int) { return true; }).value();
    for (int number = 1; number <= int(before_.races.size()); ++number)
        demandClassified(before_, number, int(before_.races.size()));
}

StandingsOfToday::WithRace StandingsOfToday::with(
    const common::Series& series, const QString& raceFolder, const std::vector<racedata::Rider>& today) const
{
    SeriesRows rows = before_;
    afegeixCursaEnMarxa(rows, series, raceFolder, today);
    Standings standings = emptyStandings(rows);
    standings.riders = calculaChallengeCorredors(rows, standings.races);
    common::RegistreCursa divided = dividedRaceOf(rows, standings).record;
    return {std::move(standings), std::move(divided)};
}

}
