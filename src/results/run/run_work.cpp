#include "results/run/run_work.h"

#include "common/series/series_record.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "printing/print_language.h"
#include "racedata/arrivals/places_at_line.h"
#include "racedata/categories/admitted_categories.h"
#include "racedata/laps/lap_field.h"
#include "racedata/timing/start_offsets.h"
#include "racedata/track/track_events.h"
#include "results/kind_rules.h"
#include "results/prizes.h"
#include "results/texts.h"
#include "setup/race/damaged_files.h"
#include "setup/scales/prize_list.h"
#include "setup/scales/special_scales.h"

namespace results {

using racedata::Rider;
using racedata::Team;

namespace {

/// A lap console counts them by starts, which may hold several of these races.
std::map<int, racedata::Sprints> sprintsOfRaces(const common::Race& event, const std::vector<RaceOfTheDay>& races)
{
    std::map<int, racedata::Sprints> sprints;
    if (races.size() > 1 && !racedata::isTimedByLaps(event))
        for (const RaceOfTheDay& race : races)
            if (rules::withSprintsEntry.holdsFor(race.kind))
                sprints[race.number] = racedata::llegeixEsprints(event.file(racedata::sprintFileOf(race.number)));
    return sprints;
}

/// The series chooses it for all its races, and may have done so after this one was set up.
void takePassTieBreakOfSeries(RunSettings& settings)
{
    const auto chosen = setup::PassTieBreak::ofSeries(settings.series.desempatPassos);
    if (!chosen)
        return;
    chosen->storeIn(settings.record);
    for (RaceOfTheDay& race : settings.races)
        chosen->storeIn(race.record);
}

/// A choice of competition or popular riders changes nothing in the order at the line.
QHash<int, int> arrivalsIn(const racedata::Entrants& field, const std::vector<Rider>& riders)
{
    const racedata::Entrants everybody = {field.categories, field.race, {}};
    std::map<int, int> sharing;
    for (const Rider& rider : riders)
        if (racedata::isRanked(rider) && rider.arribada > 0 && everybody.has(rider))
            ++sharing[rider.arribada];
    QHash<int, int> places;
    int ahead = 0;
    for (const auto& [number, count] : sharing) {
        places[number] = ahead + 1;
        ahead += count;
    }
    return places;
}

/// In the order at the line. Whoever has no place there stands behind the one before him in his race, and who shares a
/// number in his race does so here.
QHash<int, int> numberedTogether(const RunSettings& settings, const std::vector<Rider>& riders)
{
    std::map<std::pair<int, int>, std::vector<int>> arrivals; // by the place at the line and the number in the race
    for (const RaceOfTheDay& race : settings.races) {
        std::multimap<std::pair<int, int>, int> ofRace;
        for (const Rider& rider : riders)
            if (rider.arribada > 0 && race.field.has(rider))
                ofRace.insert({{rider.arribada, settings.placesAtLine.value(rider.id)}, rider.id});
        int place = 0, last = 0;
        for (const auto& [arrival, id] : ofRace) {
            const auto& [number, atLine] = arrival;
            if (std::exchange(last, number) != number)
                place = std::max(place, atLine);
            arrivals[{place, number}].push_back(id);
        }
    }
    QHash<int, int> numbers;
    int number = 0;
    for (const auto& [place, ids] : arrivals) {
        ++number;
        for (const int id : ids)
            numbers[id] = number;
    }
    return numbers;
}

/// A relay team is classified in the race of its first leg.
std::vector<Rider> dividedByTeams(const RunSettings& settings, std::vector<Rider> riders)
{
    if (settings.races.size() > 1)
        racedata::takeFromFirstLeg(riders, settings.entries);
    return riders;
}

}

RunSettings RunSettings::of(const common::Race& race)
{
    RunSettings settings;
    settings.folder = race.folder();
    settings.seriesFolder = race.folderAround();
    settings.printFolder = race.installation().folders().impresio;
    settings.record = race.record();
    if (settings.isInSeries())
        settings.series = common::readSeriesRecord(settings.seriesFolder);
    settings.titles = printing::carregaIdiomaImpresio(race);
    settings.language = printing::languageOfSheets(race);
    settings.sport = race.installation().sport();
    settings.races = racesOfTheDay(race);
    settings.entries = racedata::EntryRules::of(race);
    settings.countedEvents = racedata::countedEvents(race);
    settings.isTimedByLaps = racedata::isTimedByLaps(race);
    settings.isSplitInTwo = racedata::isSplitInTwo(race);
    settings.placesAtLine = racedata::placesAtLine(race.database());
    settings.countsBonuses = racedata::countsBonuses(race);
    takePassTieBreakOfSeries(settings);
    settings.timeLimits = setup::TimeLimits::of(race);
    settings.prizeMoney = setup::calculaTotalPremis(race.folder());
    settings.categoriesProva = racedata::categoriesProva(race);
    settings.categories = setup::categorySelection(race);
    settings.remarks = setup::damagedFiles(race);
    if (settings.isInSeries())
        settings.remarks += setup::damagedSelections(settings.seriesFolder);
    if (common::takesGroups(common::TeamRule(settings.record.modeEquips)))
        try {
            settings.teamGroups = setup::TeamGroups::read(setup::teamGroupsFile(race));
        } catch (const platform::Failure& failure) {
            // The riders are classified without the teams.
            settings.remarks.append(failure.message());
        }
    settings.scoring = RaceScoring::of(race);
    settings.sprints = sprintsOfRaces(race, settings.races);
    settings.sprintScale = setup::sprintScale(race.installation());
    return settings;
}

Work::Work(const RunSettings& runSettings, std::vector<Rider> rows, std::vector<Team> teamRows)
    : settings(runSettings)
    , riders(dividedByTeams(runSettings, std::move(rows)))
    , teams(std::move(teamRows))
    , remarks(runSettings.remarks)
{
    for (const RaceOfTheDay& day : settings.races) {
        RaceAtWork race;
        race.day = &day;
        race.rules = rankingOf(day, settings.titles);
        race.result.record = day.record;
        race.result.challenge = settings.series;
        race.result.kind = day.kind;
        race.result.sport = printing::sportOf(day.kind, riders.all(), settings.sport);
        race.result.isTrackMeeting = day.occasion.reunioPista;
        race.result.countedEvents = settings.countedEvents;
        race.result.race = day.number;
        race.result.categories = day.field.categories;
        race.result.arrivals = arrivalsIn(day.field, riders.all());
        race.result.titles = settings.titles;
        race.result.language = settings.language;
        race.result.folder = settings.folder;
        race.result.prizeMoney = settings.prizeMoney;
        race.result.paysTeams = races.empty() || ranksOwnTeams(race.result);
        races.push_back(std::move(race));
    }
    if (races.size() > 1)
        arrivalsOfEvent = numberedTogether(settings, riders.all());
}

RaceAtWork& Work::shownRace()
{
    for (RaceAtWork& race : races)
        if (race.day->number == settings.shownRace)
            return race;
    return races.front();
}

std::optional<setup::Scale> Work::prizeScale(const QString& name)
{
    auto scale = setup::Scale::read(setup::PrizeTable{name, {}}.scaleFile(settings.folder));
    if (!scale) {
        missingPrizes.append(name);
        return {};
    }
    // Where one race became two, each pays half of the single prizes.
    if (settings.record.halvesPrizes() && (name == setup::generalIndividual || name == setup::equips))
        for (double& prize : scale->places)
            prize /= 2;
    return scale;
}

void Work::pay(std::vector<Rider>& ranked, const QString& name, double Rider::*prize)
{
    if (const auto scale = prizeScale(name))
        payPlaces(ranked, *scale, prize);
}

QString Work::pointsPath(const QString& name) const
{
    const bool oneDay = settings.record.isOneDay();
    return platform::joined(oneDay ? settings.folder : settings.seriesFolder, name + ".pts");
}

std::optional<setup::Scale> Work::pointsScale(const QString& name, setup::ScalesOf whom)
{
    const auto scale = setup::Scale::read(pointsPath(name));
    const bool isOfSchools = rules::isSchoolsRace.holdsFor(settings.races.front().kind);
    const QString shown = setup::shownScaleTitle(settings.seriesFolder, whom, name, isOfSchools);
    const QString remark
        = (whom == setup::ScalesOf::riders ? text::noPointsScale : text::noTeamPointsScale).with(shown);
    if (!scale && !remarks.contains(remark))
        remarks.append(remark);
    return scale;
}

}
