#include "timetrial/start/new_order.h"

#include "challenge/start_orders/start_orders.h"
#include "common/race/race_folder.h"
#include "common/stored_names.h"
#include "common/values/names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/in_lines.h"
#include "platform/text/listed.h"
#include "platform/text/numbers.h"
#include "racedata/categories/admitted_categories.h"
#include "racedata/clubs/same_club.h"
#include "racedata/entries/identities.h"
#include "racedata/ranking/resets.h"
#include "racedata/result_columns.h"
#include "racedata/texts.h"
#include "racedata/timing/arrival_file.h"
#include "racedata/track/round_files.h"
#include "timetrial/start/given_starts.h"
#include "timetrial/texts.h"
#include "timetrial/timing/chip_times.h"
#include "timetrial/under_way.h"

#include <QMultiHash>

#include <algorithm>

namespace timetrial {

using racedata::StartList;

namespace {

/// A team that only loses its time leaves their own to those who were dropped. Nothing of a rehearsal may stay, nor
/// what was typed in the finish entry before there was an order.
void clearTeamRiders(platform::Transaction& transaction)
{
    racedata::esborraTemps(transaction, tables::riders);
    racedata::reinicia(transaction, tables::riders, {"tempsArribada"});
}

void clearResults(const Trial& trial, platform::Transaction& transaction)
{
    if (trial.entersTeamRiders())
        clearTeamRiders(transaction);
    racedata::ResetRules rules = racedata::ResetRules::of(trial.race());
    rules.isTrackMeeting = trial.track().has_value();
    racedata::esborraTemps(transaction, trial.table());
    racedata::esborraClassificacio(transaction, trial.table(), rules);
    racedata::esborraResultats(transaction, trial.table(), rules);
    racedata::reinicia(
        transaction, trial.table(), racedata::resultColumns(racedata::ResultOf::splits) + QStringList{"sortit1"});
    // Only whoever has arrived gets them. They would count for his next time.
    if (!trial.track() && (!trial.isOfTeams() || trial.entersTeamRiders()))
        racedata::reinicia(transaction, tables::riders, racedata::resultColumns(racedata::ResultOf::bonuses));
    if (trial.track()) // its rounds were drawn up by what goes
        racedata::removeTournament(transaction, trial.table());
    if (trial.isDownhill())
        racedata::esborraSegonaManga(transaction, trial.table());
}

/// `order` finds everybody without an order.
void makeOrder(Trial& trial, const std::function<void(Starters&)>& order)
{
    const auto clear = [&](platform::Transaction& transaction) {
        clearResults(trial, transaction);
        std::vector<racedata::TimingPoint> points = {{2}};
        for (int point = 0; point <= racedata::intermediatePoints; ++point)
            points.push_back({trial.serieActual(), point});
        racedata::removeArrivals(transaction, trial.race(), points);
    };
    trial.change(
        [&](Starters& starters, platform::Transaction&) {
            order(starters);
            posaTempsSortida(trial, starters);
        },
        clear);
    forgetStopped(trial); // by the new order nobody has left
}

/// `fromTheLast` begins with whoever is to start last, but for keirin and pursuit, where he starts first.
void ferOrdreSortida(Trial& trial, const std::function<StartList(StartList)>& fromTheLast)
{
    makeOrder(trial, [&](Starters& starters) {
        StartList list = fromTheLast(entrantsOf(trial, starters));
        if (!trial.track() || !trial.track()->hasOnlyStartOrder())
            std::reverse(list.begin(), list.end());
        racedata::numera(list, 1);
    });
    platform::removeFile(trial.race().file(listedReadsFile));
}

/// The standings may not know yet who goes on.
QString remarkOn(const Trial& trial, const QString& path, racedata::OrderFile kind)
{
    try {
        const QString race = challenge::missingInOrder(trial.race(), path, kind);
        return race.isEmpty() ? QString() : text::orderIsOutdated.with(race, text::addToStandings);
    } catch (const platform::Failure& failure) {
        return failure.message(); // they cannot be computed now, and the order has been taken
    }
}

/// Of teams without a time: they were typed in the finish entry.
Starters teamRidersWithTime(const Trial& trial)
{
    if (!trial.entersTeamRiders())
        return {};
    Starters riders = racedata::readStarters(trial.race().database(), tables::riders);
    std::erase_if(riders, [&](const Starter& rider) {
        const auto isOfTimedTeam
            = [&](const Starter& team) { return team.hasResult() && racedata::sameClub(team.club, rider.club); };
        return !rider.hasResult() || std::ranges::any_of(trial.starters(), isOfTimedTeam);
    });
    return riders;
}

/// He was timed without having a start: that stands in the list alone.
bool awaitsOrder(const Trial& trial, const Starter& starter, const std::vector<racedata::RegistreArribada>& captured)
{
    return starter.dorsal > 0 && starter.order(trial.serieActual()) == 0
        && std::ranges::find(captured, starter.dorsal, &racedata::RegistreArribada::dorsalEntrada) != captured.end();
}

/// Such as newcomers, whom the race of the file did not have.
QString missingIn(const Trial& trial)
{
    const QStringList missing = trial.named([isAdmitted = admittedTo(trial)](const Starter& starter) {
        return starter.orden == 0 && starter.retirat != racedata::Status::withdrawn && isAdmitted(starter);
    });
    return missing.isEmpty() ? QString() : text::missingInStartOrder.with(platform::listed(missing));
}

QString predeterminedFile(const Trial& trial)
{
    return trial.track() ? trial.race().file("Salida " + trial.table() + ".dat") : trial.fileOfSerie("listado Salida");
}

}

StartList entrantsOf(const Trial& trial, Starters& starters, int serie)
{
    const bool withdrawnStayOut = trial.race().record().isStageRace() && !trial.isOfTeams();
    const auto staysOut = [&](const Starter& starter) {
        return starter.retirat == racedata::Status::withdrawn
            && (withdrawnStayOut || (serie == 2 && starter.order(serie) == 0));
    };
    StartList entrants;
    for (Starter& starter : starters)
        if (!staysOut(starter))
            entrants.push_back(&starter);
    return entrants;
}

bool replacesAnything(const Trial& trial)
{
    Starters starters = trial.starters();
    const auto isTouched = [&](const Starter* starter) {
        return starter->order(trial.serieActual()) > 0 || starter->hasResult()
            || starter->retirat == racedata::Status::withdrawn;
    };
    const auto hasArrivals
        = [&](racedata::TimingPoint at) { return !racedata::arrivalFile(trial.race(), at).read().empty(); };
    return endsTournament(trial) || std::ranges::any_of(entrantsOf(trial, starters), isTouched)
        || std::ranges::any_of(racedata::pointsWithArrivals(), hasArrivals) || !teamRidersWithTime(trial).empty();
}

bool endsTournament(const Trial& trial)
{
    return trial.track() && !racedata::bibsInRiddenRounds(trial.race().folder(), trial.table()).empty();
}

QStringList resultsToLose(const Trial& trial)
{
    // All events of the track share their list.
    const auto captured = trial.track() ? std::vector<racedata::RegistreArribada>()
                                        : racedata::arrivalFile(trial.race(), {trial.serieActual()}).read();
    // Where only the order is made here, it stands as their arrival.
    const bool isOrderTheirArrival = trial.track() && trial.track()->hasOnlyStartOrder();
    QStringList names = trial.named([&](const Starter& starter) {
        return isOrderTheirArrival ? starter.retirat == racedata::Status::arrived
                                   : starter.hasResult() || awaitsOrder(trial, starter, captured);
    });
    for (const racedata::RegistreArribada& time : captured)
        if (time.dorsalEntrada == 0) // somebody has come in, whoever it was
            names.append(time.tempsEntrada);
    for (const Starter& rider : teamRidersWithTime(trial))
        names.append(namedWithBib(rider));
    return names;
}

std::function<bool(const Starter&)> admittedTo(const Trial& trial)
{
    if (trial.isOfTeams() || trial.track())
        return [](const Starter&) { return true; };
    return [categories = racedata::categoriesProva(trial.race())](
               const Starter& starter) { return categories.isEmpty() || categories.contains(starter.categoria); };
}

void ferSorteig(Trial& trial, const std::vector<int>& predetermined, std::mt19937& lot)
{
    ferOrdreSortida(trial, [&](StartList entrants) {
        std::erase_if(
            entrants, [isAdmitted = admittedTo(trial)](const Starter* starter) { return !isAdmitted(*starter); });
        return racedata::sorteig(std::move(entrants), predetermined, lot);
    });
}

void ordreInversDelDorsal(Trial& trial)
{
    ferOrdreSortida(trial, [](StartList entrants) {
        std::stable_sort(
            entrants.begin(), entrants.end(), [](const Starter* a, const Starter* b) { return a->dorsal < b->dorsal; });
        return entrants;
    });
}

QString folderOfOrders(const common::Race& race)
{
    for (const QString& folder : common::earlierRaces(race.folder()))
        if (!platform::fileNames(folder, "*.cri").isEmpty())
            return folder;
    return race.folder();
}

racedata::OrderImport importaOrdreSortida(Trial& trial, const QString& path, OrderSource source)
{
    using racedata::OrderFile;
    const OrderFile ofRiders = source == OrderSource::race ? OrderFile::riders : OrderFile::classification;
    const OrderFile kind = trial.isOfTeams() ? OrderFile::teams : ofRiders;
    const auto file = racedata::OrderLines::read(path, kind);

    racedata::OrderImport import{0, file.leftOut};
    makeOrder(trial, [&](Starters& starters) {
        const StartList entrants = entrantsOf(trial, starters);
        const auto entrantsWith = [&](const QList<int>& ids) {
            QList<Starter*> found;
            std::ranges::copy_if(
                entrants, std::back_inserter(found), [&](const Starter* starter) { return ids.contains(starter->id); });
            return found;
        };
        QMultiHash<QString, Starter*> byKey;
        for (Starter* starter : entrants)
            byKey.insert((trial.isOfTeams() ? starter->club : starter->DNI).toUpper(), starter);
        for (const racedata::OrderLine& line : file.lines) {
            auto named = byKey.values(platform::withoutApostrophes(line.key).toUpper());
            if (named.isEmpty() && !trial.isOfTeams()) // the letter of his number may be missing here or there
                named = entrantsWith(racedata::ridersNamedBy(trial.race().database(), trial.table(), line.key));
            // In the other race a makeshift number may have been somebody else's.
            if (!line.surname.isEmpty() && racedata::isMakeshift(line.key))
                named.removeIf([&](const Starter* starter) {
                    return common::nameKey(starter->cognom1) != common::nameKey(line.surname);
                });
            for (Starter* starter : named)
                starter->orden = line.order;
            if (named.isEmpty())
                import.leftOut.push_back(line.line);
            else
                ++import.taken;
        }
        racedata::demandRiders(import);
        if (source == OrderSource::race)
            racedata::numera(racedata::startListOf(starters, 1), 1);
    });
    QStringList remarks = {missingIn(trial)};
    if (source == OrderSource::race)
        remarks.append(remarkOn(trial, path, kind));
    import.remark = platform::inLines(remarks);
    return import;
}

void esborraOrdre(Trial& trial)
{
    trial.reset([&](platform::Transaction& transaction) { clearResults(trial, transaction); });
}

std::vector<int> predeterminedBibs(const Trial& trial)
{
    const platform::Items items(platform::readItems(predeterminedFile(trial)).value_or(QStringList()));
    std::vector<int> bibs;
    for (int place = 1; place <= items.number(0) && place < items.count(); ++place)
        bibs.push_back(items.number(place));
    return bibs;
}

void keepPredeterminedBibs(const Trial& trial, const std::vector<int>& bibs)
{
    if (bibs.empty())
        return;
    QStringList lines = {platform::numberLine(double(bibs.size()))};
    for (const int dorsal : bibs)
        lines.append(QString::number(dorsal).rightJustified(4));
    platform::writeLines(predeterminedFile(trial), lines);
}

}
