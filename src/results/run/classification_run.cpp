#include "results/run/classification_run.h"

#include "common/stored_names.h"
#include "platform/files/paths.h"
#include "platform/text/listed.h"
#include "racedata/laps/finish_and_laps.h"
#include "racedata/ranking/bonuses.h"
#include "results/kind_rules.h"
#include "results/run/classified_finish.h"
#include "results/texts.h"
#include "riders/texts.h"

#include <map>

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
    {countOwnSprints, 5, Whom::everybody},
    {forgetFormerRun, 10},
    {classificacioGeneral, 40},
    {repartirPremis, 43},
    {calculaPassosEspecials, 45},
    {puntsRegularitat, 50, Whom::everybody},
    {calculaClassificacionsEspecials, 55},
    {premisClasMarcats, 60},
    {selPuntsChallenges, 65, Whom::everybody},
    {calculaClasEquips, 70, Whom::everybody},
    {llistaInscritsEquips, 71, Whom::everybody},
    {enterTotalsWon, 72},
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

std::vector<printing::ClassifiedRace> resultsOf(Work work)
{
    std::vector<printing::ClassifiedRace> results;
    for (RaceAtWork& race : work.races)
        results.push_back(std::move(race.result));
    return results;
}

/// Ranked anew for the lists, by the riders as they are classified; of a choice of riders by those alone. The table of
/// the teams stays: it has what counts in a series.
std::vector<printing::ClassifiedRace> withOwnTeams(const Work& classified, std::vector<Rider> riders)
{
    const RunSettings& settings = classified.settings;
    const racedata::Entrants chosen = {{}, 0, settings.record.competicio};
    std::erase_if(riders, [&](const Rider& rider) { return !chosen.has(rider); });
    Work work(settings, std::move(riders), classified.teams);
    if (settings.record.competicio == "P") // beside competition they may have no points
        selPuntsChallenges(work);
    calculaClasEquips(work);
    return resultsOf(std::move(work));
}

/// The breakdown of the teams goes with their list; the files for a series have everybody.
std::vector<printing::ReportText> textsOf(
    const printing::ClassifiedRace& everybody, const printing::ClassifiedRace& some, const QString& printFolder)
{
    const auto isPrinted
        = [&](const printing::ReportText& text) { return platform::folderOf(text.path) == printFolder; };
    std::vector<printing::ReportText> texts;
    std::ranges::remove_copy_if(everybody.texts, std::back_inserter(texts), isPrinted);
    std::ranges::copy_if(some.texts, std::back_inserter(texts), isPrinted);
    return texts;
}

/// Ranks and pays the competition or the popular riders alone, after everybody has been.
Work narrowed(const Work& whole, const RunSettings& settings)
{
    Work work(settings, whole.riders.all(), whole.teams);
    for (const auto& each : steps)
        if (each.whom == Whom::thoseChosen)
            each.step(work);
    auto withTeams = withOwnTeams(work, work.riders.all());
    for (size_t race = 0; race < work.races.size(); ++race) {
        const printing::ClassifiedRace& all = whole.races[race].result;
        printing::ClassifiedRace& some = work.races[race].result;
        some.teams = std::move(withTeams[race].teams);
        some.secondTeams = std::move(withTeams[race].secondTeams);
        some.teamsOfEvent = all.teamsOfEvent.empty() ? all.teams : all.teamsOfEvent;
        some.texts = textsOf(all, withTeams[race], settings.printFolder);
    }
    work.remarks = whole.remarks;
    work.missingPrizes = whole.missingPrizes;
    return work;
}

/// All but the categories and races in which riders were entered: they are classified with their relay teams.
racedata::Columns<Rider> resultColumns()
{
    auto columns = racedata::allColumns<Rider>();
    for (const auto* entered : racedata::columnsNamed<Rider>({"categoria", "numCursa"}))
        std::erase(columns, entered);
    return columns;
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

/// Those without a place come last.
template <class Entry>
void sortByPlace(std::vector<Entry>& entries, int Entry::*place)
{
    std::stable_sort(entries.begin(), entries.end(), [place](const Entry& a, const Entry& b) {
        return std::pair(a.*place == 0, a.*place) < std::pair(b.*place == 0, b.*place);
    });
}

std::vector<Team> placed(std::vector<Team> teams, int Team::*place)
{
    std::erase_if(teams, [place](const Team& team) { return team.*place == 0; });
    sortByPlace(teams, place);
    return teams;
}

/// Their table has what counts in a series: everybody's results, and of several races not those that each has of its
/// own.
void fillTeams(Work& stored)
{
    for (RaceAtWork& race : stored.races) {
        race.result.teams = placed(stored.teams, &Team::clasificacio);
        race.result.secondTeams = placed(stored.teams, &Team::clasificacio2);
    }
    if (stored.settings.record.competicio.isEmpty()
        && (stored.races.size() == 1 || !ranksOwnTeams(stored.races.front().result)))
        return;
    std::vector<Rider> riders = stored.riders.all();
    for (Rider& rider : riders)
        if (rider.retirat == racedata::Status::arrived && rider.clasificacio == 0 && ridesInSomeRace(stored, rider))
            rider.retirat = racedata::Status::notArrived;
    auto withTeams = withOwnTeams(stored, std::move(riders));
    for (size_t race = 0; race < stored.races.size(); ++race) {
        stored.races[race].result.teams = std::move(withTeams[race].teams);
        stored.races[race].result.secondTeams = std::move(withTeams[race].secondTeams);
    }
}

void takeWinner(common::Grup& race, const common::Grup& result)
{
    race.tempsGuanyador = result.tempsGuanyador;
    race.mitjana = result.mitjana;
}

void takeFigures(common::RegistreCursa& record, const common::RegistreCursa& result)
{
    record.inscrits = result.inscrits;
    record.classificats = result.classificats;
    record.retirats = result.retirats;
    record.foraControl = result.foraControl;
    record.tempsPrimer = result.tempsPrimer;
    record.tempsUltim = result.tempsUltim;
}

/// Ranked anew by the stored points; all else stays as it is in the rows.
void fillSpecials(Work& stored)
{
    Work work(stored.settings, stored.riders.all(), {});
    calculaClassificacionsEspecials(work);
    for (size_t race = 0; race < work.races.size(); ++race) {
        auto& lists = stored.races[race].result.byPoints = std::move(work.races[race].result.byPoints);
        for (printing::PointsClassification& list : lists)
            for (Rider& ranked : list.riders) {
                Rider rider = stored.riders.now(ranked);
                rider.clasificacio = ranked.clasificacio;
                rider.exequo = ranked.exequo;
                ranked = std::move(rider);
            }
    }
}

/// The laps of a race by time are known at its end. As long as more are set, its riders are still on their way.
QStringList remarksOnLapsToRide(const std::vector<Rider>& riders)
{
    struct Field {
        int mostLaps = 0;
        bool hasFinisher = false;
    };
    std::map<int, Field> fields; // by the laps that are set
    for (const Rider& rider : riders) {
        Field& field = fields[rider.nVoltes];
        field.mostLaps = std::max(field.mostLaps, rider.voltesG);
        field.hasFinisher = field.hasFinisher || (racedata::isRanked(rider) && rider.voltes <= 0);
    }
    QStringList remarks;
    for (const auto& [laps, field] : fields)
        if (field.mostLaps > 0 && field.mostLaps < laps && !field.hasFinisher)
            remarks.append(text::nobodyHasAllLaps.with(laps, field.mostLaps, text::lapTiming, text::canviVoltesIKms));
    return remarks;
}

}

Outcome Outcome::of(std::vector<Rider> riders, const std::vector<Team>& teams)
{
    for (Rider& rider : riders) {
        for (const auto ofTheDesk : {&Rider::eMail, &Rider::mobil, &Rider::talla, &Rider::preinscrito, &Rider::pagat,
                 &Rider::codiPagament, &Rider::nTransponder, &Rider::caducitat, &Rider::pasat})
            (rider.*ofTheDesk).clear();
        rider.nCurtTransponder = rider.idOCI = rider.orden2 = 0;
        // The groups of a track meeting have general classifications of their own, elsewhere.
        for (const auto ofGroup :
            {&Rider::llocsTotals, &Rider::llocsFondo, &Rider::llocsVelocidad, &Rider::llocsCategoria})
            (rider.*ofGroup).clear();
        rider.puntsTotals = rider.puntsFondo = rider.puntsVelocidad = rider.puntsCategoria = 0;
    }
    Outcome outcome{std::move(riders), {}};
    for (const Team& team : teams)
        if (team.clasificacio > 0 || team.clasificacio2 > 0)
            outcome.teams.push_back({team.club, team.clasificacio, team.temps, team.centesimes, team.clasificacio2,
                team.temps2, team.centesimes2, team.puntsChallenge, team.puntsChallenge2, team.premiClub});
    std::sort(outcome.teams.begin(), outcome.teams.end());
    return outcome;
}

ClassificationRun::ClassificationRun(const common::Race& race, RunOptions options)
    : settings_(options.everybody ? forEverybody(RunSettings::of(race)) : RunSettings::of(race))
    , endsChoice_(options.everybody)
    , races_(racedata::racesToClassify(race))
    , passedInLaps_(settings_.isTimedByLaps ? racedata::PassedInLaps::of(race.folder()) : racedata::PassedInLaps())
    , lapsCountOtherwise_(racedata::hasFieldOfLapsChanged(race, passedInLaps_))
    , lapsRiddenOn_(racedata::lapsRiddenOn(race))
    , isLapConsoleOpen_(racedata::areResultsOfOpenConsole(race.database()))
    , progress_(std::move(options.progress))
{
    settings_.shownRace = options.race;
}

Work ClassificationRun::ranked(
    const RunSettings& everybody, const std::vector<Rider>& riders, const std::vector<Team>& teams) const
{
    Work whole(everybody, withBonuses(riders), teams);
    for (const auto& each : steps) {
        each.step(whole);
        if (progress_)
            progress_(each.percent);
    }
    return settings_.record.competicio.isEmpty() ? std::move(whole) : narrowed(whole, settings_);
}

QStringList ClassificationRun::remarksOnLaps(const std::vector<Rider>& riders) const
{
    QStringList remarks;
    if (isLapConsoleOpen_)
        remarks.append(text::lapConsoleIsOpen.with(text::lapTiming));
    else if (settings_.isTimedByLaps)
        remarks = remarksOnLapsToRide(riders);
    if (lapsCountOtherwise_)
        remarks.append(text::lapsCountOtherwise.with(text::lapTiming));
    else if (!isLapConsoleOpen_)
        for (const auto& [set, ridden] : lapsRiddenOn_)
            remarks.prepend(text::lapsRiddenDontCount.with(set, ridden, text::lapTiming, text::canviVoltesIKms));
    std::set<int> unknown = passedInLaps_.bibs;
    for (const Rider& rider : riders)
        unknown.erase(rider.dorsal);
    if (!unknown.empty())
        remarks.append(text::unknownBibsWithLaps.with(platform::listed(unknown), text::lapTiming));
    return remarks;
}

std::vector<printing::ClassifiedRace> ClassificationRun::classify(platform::Transaction& transaction)
{
    const std::vector<Rider> riders = racedata::readRows<Rider>(transaction, tables::riders);
    const std::vector<Team> teams = racedata::readRows<Team>(transaction, tables::teams);
    const RunSettings everybody = forEverybody(settings_);
    Work work = ranked(everybody, riders, teams);
    outcome_ = Outcome::of(work.riders.all(), work.teams);
    racedata::changeRows(transaction, tables::riders, riders, work.riders.all(), resultColumns());
    storeTeams(transaction, teams, work.teams);
    if (progress_)
        progress_(100);

    missingPrizes_ = work.missingPrizes;
    remarks_ = remarksOnLaps(work.riders.all()) + work.remarks;
    std::stable_partition(work.races.begin(), work.races.end(),
        [&](const RaceAtWork& race) { return race.day->number != settings_.shownRace; });
    results_.clear();
    for (const RaceAtWork& race : work.races)
        results_.push_back({race.day->number, race.result.record});
    return resultsOf(std::move(work));
}

Outcome ClassificationRun::outcomeOf(const std::vector<Rider>& riders, const std::vector<Team>& teams) const
{
    const RunSettings everybody = forEverybody(settings_);
    Work work = ranked(everybody, riders, teams);
    return Outcome::of(std::move(work.riders.all()), work.teams);
}

QStringList ClassificationRun::missingPrizes(const platform::Database& database) const
{
    return ranked(forEverybody(settings_), racedata::readRows<Rider>(database, tables::riders),
        racedata::readRows<Team>(database, tables::teams))
        .missingPrizes;
}

/// The finish or the bonuses of the stage race may have changed since they were stored.
std::vector<Rider> ClassificationRun::withBonuses(std::vector<Rider> riders) const
{
    racedata::posaBonificacions(
        riders, races_, settings_.record, settings_.races.front().kind, settings_.series, settings_.folder);
    return riders;
}

std::vector<Rider> ClassificationRun::asItStands(const platform::Database& database) const
{
    const auto ranked = [](const RunSettings& settings, std::vector<Rider> riders) {
        Work work(settings, std::move(riders), {});
        for (const auto step :
            {countOwnSprints, forgetFormerRun, classificacioGeneral, classificacionsCategories, copatarvenca})
            step(work);
        return std::move(work.riders.all());
    };
    auto riders = ranked(forEverybody(settings_), withBonuses(racedata::readRows<Rider>(database, tables::riders)));
    return settings_.record.competicio.isEmpty() ? riders : ranked(settings_, std::move(riders));
}

std::vector<printing::ClassifiedRace> ClassificationRun::racesNow(const platform::Database& database) const
{
    return resultsOf(ranked(forEverybody(settings_), racedata::readRows<Rider>(database, tables::riders),
        racedata::readRows<Team>(database, tables::teams)));
}

SeriesShare ClassificationRun::forSeries(std::vector<Rider> riders, std::vector<Team> teams) const
{
    const RunSettings settings = forEverybody(settings_);
    Work work(settings, withBonuses(std::move(riders)), std::move(teams));
    for (const auto step : {countOwnSprints, forgetFormerRun, classificacioGeneral, calculaPassosEspecials,
             puntsRegularitat, selPuntsChallenges, calculaClasEquips})
        step(work);
    return {std::move(work.riders.all()), std::move(work.teams)};
}

std::map<int, std::vector<printing::PointsClassification>> ClassificationRun::provisionalSpecials(
    const platform::Database& database) const
{
    Work work(settings_, racedata::readRows<Rider>(database, tables::riders), {});
    work.provisional = true;
    calculaPassosEspecials(work);
    calculaClassificacionsEspecials(work);
    std::map<int, std::vector<printing::PointsClassification>> specials;
    for (RaceAtWork& race : work.races)
        specials[race.day->number] = std::move(race.result.byPoints);
    return specials;
}

std::vector<printing::ClassifiedRace> ClassificationRun::stored(const platform::Database& database) const
{
    Work work(settings_, racedata::readRows<Rider>(database, tables::riders),
        racedata::readRows<Team>(database, tables::teams));
    for (RaceAtWork& race : work.races) {
        auto riders = rankedRiders(work, *race.day);
        racedata::sortBy(riders, race.rules.order);
        sortByPlace(riders, &Rider::clasificacio);
        race.result.riders = std::move(riders);
    }
    fillSpecials(work);
    fillTeams(work);
    mireDades(work);
    return resultsOf(std::move(work));
}

void ClassificationRun::enterResults(common::RegistreCursa& record) const
{
    for (const auto& [number, result] : results_)
        takeWinner(record.grupOfRace(number), result.grupOfRace(number));
    takeFigures(record, results_.back().second); // the race that is looked at comes last
}

void ClassificationRun::finish(common::Race& race) const
{
    race.changeRecord([this](common::RegistreCursa& record) {
        enterResults(record);
        if (endsChoice_)
            record.competicio.clear();
    });
    noteClassifiedFinish(race);
}

bool haveSettingsChanged(const common::RegistreCursa& before, common::RegistreCursa now)
{
    takeFigures(now, before);
    for (size_t group = 0; group < now.grups.size(); ++group)
        takeWinner(now.grups[group], before.grups[group]);
    return now != before;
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
