#include "track/ui/results/result_columns.h"

#include "capture/texts.h"
#include "common/values/names.h"
#include "platform/text/numbers.h"
#include "results/texts.h"
#include "road/texts.h"
#include "setup/texts.h"
#include "track/entrants.h"
#include "track/texts.h"
#include "track/ui/rider_columns.h"

namespace track {

using platform::Column;
using platform::Emphasis;
using racedata::Discipline;
using racedata::Entrant;
using racedata::ResultPart;

namespace {

using Columns = std::vector<Column<Entrant>>;

template <class Rider>
Column<Rider> tie(QString Rider::*mark)
{
    return explained(text::exaequo, columns::side("Ex", 1, mark));
}

template <class Rider>
Column<Rider> place()
{
    return columns::number(text::clas, 3, &Rider::clasificacio, Emphasis::bold);
}

template <class Rider>
Column<Rider> meetingPoints(const Tally& tally, double Rider::*points)
{
    return explained<Rider>(text::pointsTowardsMeeting,
        {tally.column, 4, Qt::AlignRight, [points](const Rider& r) { return platform::decimalText(r.*points, u','); },
            Emphasis::bold});
}

Columns columnsOf(ResultPart part, const Discipline& discipline)
{
    using columns::number;
    switch (part) {
    case ResultPart::time:
        return {{text::temps, 11, Qt::AlignRight, [](const Entrant& r) { return r.temps; }, Emphasis::bold}};
    case ResultPart::laps:
        return {explained(text::lapsBehindLeader, number("Vts", 2, &Entrant::voltes))};
    case ResultPart::points:
        return {explained(text::punts, number("Pts", 4, &Entrant::puntos, Emphasis::bold))};
    case ResultPart::sprintsWon:
        return {explained(text::byFirstPlaces, number("1ºL", 4, &Entrant::Pllocs)),
            explained(text::byFirstAndSecondPlaces, number("2ºL", 4, &Entrant::Sllocs))};
    case ResultPart::marks:
        return {columns::side(text::roundsWon, 14, &Entrant::VictoriesVelo)};
    case ResultPart::arrival:
        return {discipline.isRiddenForPoints() ? explained(text::arribada, number("Arri", 4, &Entrant::arribada))
                                               : number(text::arribada, 4, &Entrant::arribada)};
    case ResultPart::bib:
        break;
    }
    return {};
}

Columns eventColumns(Columns all, const Discipline& discipline, const Group& group, bool classified)
{
    Column<Entrant> name = columns::name<Entrant>();
    name.text = [](const Entrant& r) { return nameOf(r); };
    all.insert(all.end(), {columns::bib<Entrant>(), name, columns::category<Entrant>(), columns::sponsor<Entrant>()});
    for (const ResultPart part : discipline.shown) {
        // The rounds of a sprint have placed its riders, not the order in which they were entered.
        if (part == ResultPart::arrival && classified && discipline == Discipline::Name::sprint)
            continue;
        for (Column<Entrant>& column : columnsOf(part, discipline))
            all.push_back(std::move(column));
    }
    if (classified || discipline.isRiddenForPoints())
        all.push_back(meetingPoints(group, group.won));
    if (!discipline.isRiddenForPoints())
        all.push_back(columns::cup<Entrant>());
    return all;
}

}

Columns arrivalColumns(const Discipline& discipline, const Group& group)
{
    return eventColumns({tie(&Entrant::exequoArr)}, discipline, group, false);
}

Columns classificationColumns(const Discipline& discipline, const Group& group)
{
    return eventColumns({tie(&Entrant::exequo), place<Entrant>()}, discipline, group, true);
}

std::vector<Column<Standing>> generalColumns(const Tally& tally)
{
    return {tie(&Standing::exequo), place<Standing>(), columns::bib<Standing>(), columns::name<Standing>(),
        columns::category<Standing>(), columns::sponsor<Standing>(), meetingPoints(tally, tally.points),
        columns::cup<Standing>()};
}

}
