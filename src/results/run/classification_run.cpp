#include "results/run/classification_run.h"

#include "common/series_record.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files.h"
#include "platform/paths.h"
#include "printing/print_language.h"
#include "racedata/categories/admitted_categories.h"
#include "results/run/classified_finish.h"
#include "setup/race/damaged_files.h"
#include "setup/race/time_limit.h"
#include "setup/scales/prize_list.h"

namespace results {

using racedata::Rider;
using racedata::Team;

namespace {

/// What teams and riders take to their series is never narrowed to competition or popular riders.
enum class Whom { thoseChosen, everybody };

constexpr struct {
    void (*step)(Work&);
    int percent; ///< when it is done
    Whom whom = Whom::thoseChosen;
} steps[] = {
    {esborraClassificacio, 10},
    {classificacioGeneral, 40},
    {repartirPremis, 43},
    {calculaPassosEspecials, 45},
    {puntsRegularitat, 50, Whom::everybody},
    {calculaClassificacionsEspecials, 55},
    {premisClasMarcats, 60},
    {selPuntsChallenges, 65, Whom::everybody},
    {calculaClasEquips, 70, Whom::everybody},
    {calculaTotalPremis, 72},
    {classificacionsCategories, 80},
    {copatarvenca, 85},
    {mireDades, 90},
    {remarkOnRidersLeftOut, 91, Whom::everybody},
};

RunSettings forEverybody(RunSettings settings)
{
    settings.record.competicio.clear();
    for (RaceOfTheDay& race : settings.races) {
        race.record.competicio.clear();
        race.field.competicio.clear();
    }
    return settings;
}

/// Ranks and pays the competition or the popular riders alone, after everybody has been.
Work narrowed(const Work& whole, const RunSettings& settings)
{
    Work work(settings, whole.riders.all(), whole.teams);
    for (size_t race = 0; race < work.races.size(); ++race) {
        const printing::ClassifiedRace& all = whole.races[race].result;
        printing::ClassifiedRace& some = work.races[race].result;
        some.teams = all.teams;
        some.secondTeams = all.secondTeams;
        some.texts = all.texts;
    }
    for (const auto& each : steps)
        if (each.whom == Whom::thoseChosen)
            each.step(work);
    work.remarks = whole.remarks;
    return work;
}

/// Teams that no club stands behind any more are gone, new ones get their row.
void storeTeams(platform::Transaction& transaction, const std::vector<Team>& before, std::vector<Team>& after)
{
    std::map<int, const Team*> known;
    for (const Team& team : before)
        known.emplace(team.id, &team);
    for (Team& team : after) {
        if (const auto old = known.find(team.id); old != known.end()) {
            racedata::changeRow(transaction, tables::teams, *old->second, team);
            known.erase(old);
        } else {
            racedata::addRow(transaction, tables::teams, team);
        }
    }
    for (const auto& [id, team] : known)
        transaction.run("DELETE FROM equips WHERE id=?", {id});
}

}

RunSettings RunSettings::of(const common::Race& race)
{
    RunSettings settings;
    settings.folder = race.folder();
    settings.seriesFolder = platform::folderOf(race.folder());
    settings.printFolder = race.installation().folders().impresio;
    settings.record = race.record();
    if (settings.isInSeries())
        settings.series = common::readSeriesRecord(settings.seriesFolder);
    settings.titles = printing::carregaIdiomaImpresio(race);
    settings.sport = race.installation().sport();
    settings.races = racesOfTheDay(race);
    settings.timeLimit = setup::llegeixForaControl(race);
    settings.prizeMoney = setup::calculaTotalPremis(race.folder());
    settings.categoriesProva = racedata::categoriesProva(race);
    settings.categories = setup::categorySelection(race);
    settings.remarks = setup::damagedFiles(race);
    if (ranksTeamsByGroups(settings.record))
        try {
            settings.teamGroups = setup::TeamGroups::read(setup::teamGroupsFile(race));
        } catch (const platform::Failure& failure) {
            // The riders are classified without the teams.
            settings.remarks.append(failure.message());
        }
    settings.scoring = RaceScoring::of(race);
    return settings;
}

Work::Work(const RunSettings& runSettings, std::vector<Rider> rows, std::vector<Team> teamRows)
    : settings(runSettings)
    , riders(std::move(rows))
    , teams(std::move(teamRows))
    , remarks(runSettings.remarks)
{
    for (const RaceOfTheDay& day : settings.races) {
        RaceAtWork race;
        race.day = &day;
        race.rules = racedata::RankingRules::of(day.record, day.kind, settings.titles);
        race.rules.order = day.order;
        race.result.record = day.record;
        race.result.challenge = settings.series;
        race.result.kind = day.kind;
        race.result.sport = settings.sport;
        race.result.race = day.number;
        race.result.categories = day.field.categories;
        race.result.titles = settings.titles;
        race.result.folder = settings.folder;
        race.result.prizeMoney = settings.prizeMoney;
        races.push_back(std::move(race));
    }
}

RaceAtWork& Work::shownRace()
{
    for (RaceAtWork& race : races)
        if (race.day->number == settings.shownRace)
            return race;
    return races.front();
}

ClassificationRun::ClassificationRun(const common::Race& race, RunOptions options)
    : settings_(RunSettings::of(race))
    , progress_(std::move(options.progress))
{
    settings_.shownRace = options.race;
}

std::vector<printing::ClassifiedRace> ClassificationRun::classify(platform::Transaction& transaction)
{
    const std::vector<Rider> riders = racedata::readRows<Rider>(transaction, tables::riders);
    const std::vector<Team> teams = racedata::readRows<Team>(transaction, tables::teams);
    const RunSettings unfiltered = forEverybody(settings_);
    Work whole(unfiltered, riders, teams);
    for (const auto& each : steps) {
        each.step(whole);
        if (progress_)
            progress_(each.percent);
    }
    Work work = settings_.record.competicio.isEmpty() ? std::move(whole) : narrowed(whole, settings_);
    racedata::changeRows(transaction, tables::riders, riders, work.riders.all());
    storeTeams(transaction, teams, work.teams);
    if (progress_)
        progress_(100);

    remarks_ = work.remarks;
    std::stable_partition(work.races.begin(), work.races.end(),
        [&](const RaceAtWork& race) { return race.day->number != settings_.shownRace; });
    results_.clear();
    std::vector<printing::ClassifiedRace> races;
    for (RaceAtWork& race : work.races) {
        results_.push_back({race.day->number, race.result.record});
        races.push_back(std::move(race.result));
    }
    return races;
}

void ClassificationRun::enterResults(common::RegistreCursa& record) const
{
    for (const auto& [number, result] : results_) {
        common::Grup& group = record.grup(std::max(number, 1));
        group.tempsGuanyador = result.grup(std::max(number, 1)).tempsGuanyador;
        group.mitjana = result.grup(std::max(number, 1)).mitjana;
        record.inscrits = result.inscrits;
        record.classificats = result.classificats;
        record.retirats = result.retirats;
        record.foraControl = result.foraControl;
        record.tempsPrimer = result.tempsPrimer;
        record.tempsUltim = result.tempsUltim;
    }
}

void ClassificationRun::finish(common::Race& race) const
{
    race.changeRecord([this](common::RegistreCursa& record) { enterResults(record); });
    noteClassifiedFinish(race);
}

std::vector<printing::ClassifiedRace> ferClassificacioCursa(common::Race& race, RunOptions options)
{
    ClassificationRun run(race, std::move(options));
    std::vector<printing::ClassifiedRace> races;
    race.store(common::Change::places, [&](platform::Transaction& transaction) { races = run.classify(transaction); });
    run.finish(race);
    return races;
}

}
