#include "racedata/bibs/pass_bibs.h"

#include "common/race/race_folder.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "platform/text/listed.h"
#include "platform/text/numbers.h"
#include "racedata/ranking/passes.h"
#include "racedata/ranking/sprint_file.h"
#include "racedata/texts.h"
#include "racedata/timing/arrival_file.h"

namespace racedata {

namespace {

/// Other passes were entered there too, and wait until the race has them again.
QStringList passFiles(const common::RegistreCursa& record)
{
    QStringList files;
    for (const PassColumns& columns : passColumns)
        if (isHeld(record, columns.kind))
            for (const RacePass& pass : passesOf(record, columns.kind))
                files.append(pass.fileName());
    return files;
}

/// 0 for a place that is empty from now on.
int moved(int bib, const BibMoves& moves, const QString& pass, MovedPlaces& places)
{
    const auto now = moves.bibNow(bib);
    if (bib > 0 && now.value_or(0) == 0)
        (now ? places.ofRidersWithoutBib : places.ofNobody)[pass].append(QString::number(bib));
    else if (now != bib)
        places.addFollowed(pass, bib, *now);
    return now.value_or(0);
}

void keep(KeptPlace place, int bib, const BibMoves& moves, MovedPlaces& places)
{
    if (const auto rider = moves.leaver(bib)) {
        place.rider = *rider;
        places.ofLeavers.push_back(place);
    }
}

}

std::set<int> enteredBibs(const QString& folder)
{
    std::set<int> bibs;
    for (const QString& file : platform::fileNames(folder, "*.pas"))
        if (const auto order = PassOrder::read(platform::joined(folder, file)))
            for (const PassOrder::Place& place : order->places)
                bibs.insert(int(platform::leadingNumber(place.dorsal)));
    for (const QString& file : platform::fileNames(folder, "Sprints*.txt"))
        for (const auto& sprint : llegeixEsprints(platform::joined(folder, file)).esprints)
            if (sprint)
                bibs.insert(sprint->begin(), sprint->end());
    for (const TimingPoint at : pointsWithArrivals())
        for (const RegistreArribada& arrival : arrivalFile(folder, at).read())
            bibs.insert(arrival.dorsalEntrada);
    return bibs;
}

void MovedPlaces::addFollowed(const QString& pass, int former, int now)
{
    const QString bibs = text::bibAndFormerOne.with(now, former);
    if (!followed[pass].contains(bibs))
        followed[pass].append(bibs);
}

QString listed(const MovedPlaces::ByPass& passes)
{
    QStringList words;
    for (const auto& [pass, bibs] : passes)
        words.append(pass + ": " + platform::listed(bibs));
    return words.join("; ");
}

QString emptyPasses(platform::Transaction& riders)
{
    const QString folder = platform::folderOf(riders.database().path());
    MovedPlaces::ByPass emptied;
    for (const QString& file : platform::fileNames(folder, "*.pas")) {
        const QString path = platform::joined(folder, file);
        auto order = PassOrder::read(path);
        if (!order)
            continue;
        for (PassOrder::Place& place : order->places)
            if (const QString bib = std::exchange(place.dorsal, {}); !bib.isEmpty())
                emptied[order->title.simplified()].append(bib);
        platform::changeTogether(riders, {file});
        order->write(path);
    }
    return emptied.empty() ? QString() : text::placesAreNobodys.with(listed(emptied));
}

void movePasses(platform::Transaction& riders, const MovesByRace& movesByRace, MovedPlaces& places)
{
    const QString folder = platform::folderOf(riders.database().path());
    const QStringList ofTheRace = passFiles(common::recordIn(folder).value_or(common::RegistreCursa()));
    for (const QString& file : platform::fileNames(folder, "*.pas")) {
        const QString path = platform::joined(folder, file);
        const auto entered = PassOrder::read(path);
        if (!entered)
            continue;
        MovedPlaces ofFormerPass;
        MovedPlaces& told = ofTheRace.contains(file, Qt::CaseInsensitive) ? places : ofFormerPass;
        const BibMoves moves = movesByRace.of(entered->race);
        PassOrder order = *entered;
        for (int number = 0; PassOrder::Place & place : order.places) {
            if (const int bib = int(platform::leadingNumber(place.dorsal)); moves.bibNow(bib) != bib) {
                place.dorsal = platform::numberOrNothing(moved(bib, moves, order.title.simplified(), told));
                keep({file, 0, number}, bib, moves, places);
            }
            ++number;
        }
        if (order == *entered)
            continue;
        platform::changeTogether(riders, {file});
        order.write(path);
    }
}

void moveSprints(platform::Transaction& riders, const QString& file, const BibMoves& moves, MovedPlaces& places)
{
    const QString path = platform::joined(platform::folderOf(riders.database().path()), file);
    Sprints sprints = llegeixEsprints(path);
    const auto entered = sprints.esprints;
    for (int number = 0; auto& sprint : sprints.esprints) {
        const QString title = text::sprintTitle.with(number + 1);
        for (int place = 0; sprint && place < int(scoringPlaces); ++place) {
            int& dorsal = (*sprint)[size_t(place)];
            keep({file, number, place}, dorsal, moves, places);
            dorsal = moved(dorsal, moves, title, places);
        }
        ++number;
    }
    if (sprints.esprints == entered)
        return;
    platform::changeTogether(riders, {file});
    gravaEsprints(path, sprints);
}

}
