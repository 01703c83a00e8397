#include "timetrial/board.h"

#include "capture/texts.h"
#include "common/series/series_record.h"
#include "common/values/names.h"
#include "platform/text/numbers.h"
#include "racedata/ranking/ranking.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "screens/hand_off.h"
#include "timetrial/kind_rules.h"
#include "timetrial/texts.h"

namespace timetrial {

using screens::Part;
using screens::ScreenRow;
using screens::ScreenTable;

namespace {

constexpr size_t mostFirsts = 11;

struct Ranked {
    const Trial& trial;
    bool isDownhill; ///< the total of two runs counts

    racedata::TimingPoint finish() const { return {trial.serieActual(), 0}; }

    std::vector<Place> places(const std::optional<common::CategorySet>& categories = {}) const
    {
        return trial.ranking({.at = finish(), .total = isDownhill, .categories = categories});
    }

    /// The wide one is that of everybody.
    ScreenTable table(const std::vector<Place>& places, bool isWide) const
    {
        const bool hasRaces = isWide && trial.racesToRank().size() > 1;
        ScreenTable table{{{text::cls, Part::place}, {text::dorsal, Part::bib}, {text::cognomsNom, Part::name}}, {}};
        if (hasRaces)
            table.columns.push_back({text::cursa, Part::figure});
        if (isWide)
            table.columns.push_back({text::clascat1411, Part::figure});
        table.columns.push_back({text::categoria, Part::detail});
        if (isWide)
            table.columns.push_back({text::publicitat, Part::detail});
        if (isDownhill)
            table.columns.insert(table.columns.end(), {{text::manega1, Part::gap}, {text::manega2, Part::gap}});
        table.columns.push_back({isDownhill ? text::tempsTotal : text::temps, Part::time});
        table.columns.push_back({{}, Part::fraction});
        if (!isDownhill)
            table.columns.push_back({text::diferencia, Part::gap});
        for (const Place& place : places)
            table.rows.push_back(row(place, isWide, hasRaces));
        return table;
    }

private:
    ScreenRow row(const Place& place, bool isWide, bool hasRaces) const
    {
        const Starter& rider = trial.starters()[place.row];
        ScreenRow row{{QString::number(place.place) + (place.tied ? "*" : ""), QString::number(rider.dorsal),
                          common::shownName(rider)},
            place.place == 1 ? ScreenRow::Mark::leader : ScreenRow::Mark::none};
        if (hasRaces)
            row.cells << QString::number(place.race);
        if (isWide)
            row.cells << platform::numberOrNothing(place.inCategory);
        row.cells << rider.categoria;
        if (isWide)
            row.cells << rider.publicitat;
        if (isDownhill)
            row.cells << trial.shownRun(rider, 1) << trial.shownRun(rider, 2);
        row.cells << place.time.text() << trial.shown(place.time).mid(9);
        if (!isDownhill) {
            const auto gap = racedata::Gap::between(place.first.text(), place.time.text());
            row.cells << (gap.text.isEmpty() ? QString() : u'+' + gap.text);
        }
        return row;
    }
};

ScreenTable firstOfEach(const Ranked& ranked)
{
    const Trial& trial = ranked.trial;
    ScreenTable firsts{
        {{text::categoria, Part::detail}, {text::dorsal, Part::bib}, {text::cognomsNom, Part::name}}, {}};
    for (const setup::CategoryEntry& set : trial.categorySets()) {
        if (firsts.rows.size() == mostFirsts)
            break;
        const std::vector<Place> places = ranked.places(set.categories);
        const Starter* first = places.empty() ? nullptr : &trial.starters()[places.front().row];
        firsts.rows.push_back({{set.title.trimmed(), first ? QString::number(first->dorsal) : "----",
            first ? common::shownName(*first) : "----"}});
    }
    return firsts;
}

/// One-day races on mountain bikes and in cyclo-cross are followed category by category.
bool showsFirsts(const Trial& trial)
{
    return !trial.race().record().isInSeries() && rules::boardShowsFirsts.holdsFor(trial.race().kind());
}

QString titleOf(const Trial& trial)
{
    const QString title = text::classificacioGeneral.trimmed() + " : " + trial.race().record().titolCursa;
    if (!trial.isDownhill())
        return title;
    return title + "  " + (trial.serieActual() == 2 ? text::titleOfSecondRun : text::serie1);
}

}

bool hasBoard(const Trial& trial)
{
    const common::Race& race = trial.race();
    const bool isLaterStage = common::isOfSeriesByTime(race) && race.record().numEtapa > 1;
    const bool hasDisplayScreen = rules::screensFollowRiders.holdsFor(race.kind()) && !trial.isDownhill();
    return !trial.track() && !trial.isOfTeams() && !isLaterStage && !hasDisplayScreen;
}

Board Board::of(const Trial& trial, const Timekeeper& timekeeper)
{
    const Ranked ranked{trial, trial.isDownhill()};
    const std::vector<Place> places = ranked.places();
    Board board{.title = titleOf(trial),
        .hasTwoRuns = trial.isDownhill(),
        .keepsThousandths = trial.keepsThousandths(),
        .general = ranked.table(places, true),
        .classified = int(places.size()),
        .missing = int(trial.starters().size() - places.size()),
        .clock = timekeeper.clock().started()};
    for (const setup::CategoryEntry& set : trial.categorySets())
        if (const auto ofSet = ranked.places(set.categories); !ofSet.empty())
            board.categories.push_back({set.title.trimmed(), ranked.table(ofSet, false)});
    if (showsFirsts(trial))
        board.firsts = firstOfEach(ranked);

    const LastArrivals last = timekeeper.lastArrivals();
    const std::array bibs = {last.penultimArribat, last.ultimArribat};
    for (size_t i = 0; i < bibs.size(); ++i)
        if (const Row starter = trial.starting(bibs[i]); starter && starter->time(ranked.finish())) {
            const auto place = std::find_if(places.begin(), places.end(),
                [&](const Place& each) { return trial.starters()[each.row].id == starter->id; });
            board.arrived[i] = {starter, starter->time(ranked.finish()), place == places.end() ? 0 : place->place, {}};
        }
    const std::array next = buscaPropersArribar(trial);
    for (size_t i = 0; i < next.size(); ++i)
        if (const Row starter = trial.starting(next[i]))
            board.expected[i] = {starter, {}, 0, starter->start(trial.serieActual())};
    return board;
}

}
