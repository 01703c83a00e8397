#include "challenge/paper/standings_paper.h"

#include "challenge/standings/classified_races.h"
#include "common/race/race.h"
#include "common/race/race_folder.h"
#include "common/series/races_that_count.h"
#include "common/stored_names.h"
#include "platform/files/files.h"
#include "printing/official/acta.h"
#include "printing/print_language.h"
#include "racedata/categories/admitted_categories.h"

namespace challenge {

namespace {

/// A race whose record is gone is one without groups or points.
RaceOfSeries raceIn(const QString& folder, const common::Installation& installation)
{
    const auto record = common::recordIn(folder);
    return record ? RaceOfSeries{*record, installation.kindOf(*record)} : RaceOfSeries();
}

/// The race's classification leaves its first riders in the series' folder: place, bib, identity number, surname, name.
std::vector<StandingsPaper::Finisher> firstOfRace(const common::Series& series, int number)
{
    constexpr int looked = 15;
    const QString file = series.file(QString::number(number % 100).rightJustified(2, u'0') + "Primers.txt");
    std::vector<StandingsPaper::Finisher> first;
    for (const QString& line : platform::linesIn(file).mid(0, looked))
        if (const platform::Items items(platform::itemsOf(line)); items.number(1) > 0)
            first.push_back({items.number(1), items.text(3) + u',' + items.text(4)});
    return first;
}

/// While the last stage is being ridden everybody looks so.
bool hasLeft(const Standings& standings, int dorsal)
{
    return !standings.lackTheLastFinish() && std::ranges::any_of(standings.riders, [&](const RiderStanding& rider) {
        return rider.dorsal == dorsal && rider.retirat == racedata::Status::withdrawn;
    });
}

}

StandingsPaper StandingsPaper::read(const common::Series& series, const Standings& standings, ReportOptions options)
{
    StandingsPaper paper{standings};
    const common::Race last(series.installation(), series.file(standings.races.back().name));
    paper.record = last.record();
    common::takeRacesThatCount(paper.record, last.folder());
    paper.kind = last.kind();
    paper.categories = racedata::categoriesProva(last);
    paper.titles = printing::carregaIdiomaImpresio(last);
    paper.language = printing::languageOfSheets(last);
    paper.options = options;
    paper.isOnTrack = series.isOnTrack();
    paper.selections = SeriesSelections::read(series.folder());
    std::vector<RaceOfSeries> races;
    for (const CountedRace& race : standings.races)
        races.push_back(raceIn(series.file(race.name), series.installation()));
    paper.divided = dividedRace(races, standings);
    const auto givesPoints = [&](size_t race) { // those of a race that is still being ridden come later
        return options.provisional || std::ranges::any_of(standings.riders, [&](const RiderStanding& rider) {
            return rider.results[race].hasPoints();
        });
    };
    if (!paper.isByTime())
        for (size_t race = 0; race < races.size(); ++race)
            paper.listedRaces.push_back(
                {races[race].record.dataCursa, givesPoints(race) ? races[race].record.puntsRepartits : 0});
    if (!movedSinceClassified(series).contains(standings.races.back().name))
        paper.firstOfLastRace = firstOfRace(series, paper.races());
    if (paper.record.isStageRace())
        std::erase_if(
            paper.firstOfLastRace, [&](const Finisher& finisher) { return hasLeft(standings, finisher.dorsal); });
    paper.officialRemarks = platform::readLines(series.file(files::officialRemarksOfSeries));
    return paper;
}

std::vector<ListEntry> StandingsPaper::listsOf(const ListEntry& entry) const
{
    if (!entry.isGeneral())
        return {entry};
    if (options.race > 0)
        return {general()};
    const std::vector<ListEntry> generals = generalsOf(standings, divided);
    return generals.size() == 1 ? std::vector{entry} : generals;
}

}
