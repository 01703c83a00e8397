#include "mtb/screens/shown_columns.h"

#include "capture/texts.h"
#include "common/values/names.h"
#include "mtb/kind_rules.h"
#include "mtb/race/rider_cells.h"
#include "mtb/texts.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "road/texts.h"
#include "screens/display/looks.h"
#include "screens/texts.h"
#include "setup/texts.h"

namespace mtb {

using namespace cells;
using screens::Part;

namespace {

/// What decides the race, and so which columns it has.
enum Scoring { byTime = 1, byThousandths = 2, byPoints = 4, byTeams = 8 };

Scoring scoringOf(const ShownLapRace& race, Layout layout)
{
    if (layout == Layout::cursaSola && rules::isRelay.holdsFor(race.kind))
        return byTeams;
    if (layout != Layout::categoriaGran && rules::withSprintsEntry.holdsFor(race.kind))
        return byPoints;
    return rules::alwaysWithThousandths.holdsFor(race.kind) ? byThousandths : byTime;
}

constexpr int layoutsWith(std::initializer_list<Layout> layouts)
{
    int bits = 0;
    for (const Layout layout : layouts)
        bits |= int(layout);
    return bits;
}
constexpr int anyLayout = ~0;
constexpr int ofRace = layoutsWith({Layout::cursa, Layout::cursaSola});
constexpr int ofCategory = layoutsWith({Layout::categoria, Layout::categoriaGran});
constexpr int timed = byTime | byThousandths;
constexpr int ofRiders = timed | byPoints;

struct Column {
    const platform::Text& title;
    Part part;
    QString (*cell)(const Rider&);
    int layouts;
    int scorings;
};

// clang-format off
const Column table[] = {
    {text::cls,          Part::place,    screens::shownPlace,        anyLayout,           ofRiders | byTeams},
    {text::dorsal,       Part::bib,      figure<&Rider::dorsal>,     anyLayout,           ofRiders | byTeams},
    {text::cognomsNom,   Part::name,     common::shownName<Rider>,   anyLayout,           ofRiders},
    {text::cognomsNom,   Part::name,     words<&Rider::publicitat>,  anyLayout,           byTeams},
    {text::categoria,    Part::detail,   words<&Rider::categoria>,   ofRace | ofCategory, ofRiders},
    {text::clascat,      Part::detail,   figure<&Rider::ClasCat>,    ofRace,              ofRiders},
    {text::vts,          Part::figure,   figure<&Rider::voltes>,     ofRace,              ofRiders},
    {text::vts,          Part::figure,   figure<&Rider::voltes>,     ofCategory,          timed},
    {text::temps,        Part::time,     screens::shownTotal,        anyLayout,           timed},
    {text::cent,         Part::fraction, thousandths,                anyLayout,           byThousandths},
    {text::dif,          Part::gap,      screens::shownGap,          ofRace,              timed},
    {text::punts,        Part::figure,   figure<&Rider::puntos>,     anyLayout,           byPoints},
    {text::lloc1,        Part::figure,   figure<&Rider::Pllocs>,     ofRace,              byPoints},
    {text::lloc2,        Part::figure,   figure<&Rider::Sllocs>,     ofRace,              byPoints},
    {text::arrib,        Part::figure,   figure<&Rider::arribada>,   ofRace,              byPoints},
    {text::timesOfTeam,  Part::gap,      words<&Rider::noms>,        anyLayout,           byTeams},
};
// clang-format on

/// Side columns in which nobody has anything only take the names their room.
bool isWorthItsRoom(const Column& column, const std::vector<Rider>& riders)
{
    const bool isSide = column.part == Part::figure || column.part == Part::detail || column.part == Part::gap;
    return !isSide || std::ranges::any_of(riders, [&](const Rider& rider) { return !column.cell(rider).isEmpty(); });
}

}

screens::ScreenTable columnes(const ShownLapRace& race, Layout layout, const std::vector<Rider>& riders)
{
    const Scoring scoring = scoringOf(race, layout);
    std::vector<const Column*> shown;
    for (const Column& column : table)
        if ((column.layouts & int(layout)) && (column.scorings & scoring) && isWorthItsRoom(column, riders))
            shown.push_back(&column);

    screens::ScreenTable list;
    for (const Column* column : shown)
        list.columns.push_back({column->title.trimmed(), column->part});
    for (const Rider& rider : riders) {
        screens::ScreenRow row;
        for (const Column* column : shown)
            row.cells.append(column->cell(rider).trimmed());
        if (rider.clasificacio == 1)
            row.mark = screens::ScreenRow::Mark::leader;
        list.rows.push_back(std::move(row));
    }
    return list;
}

screens::ScreenTable columnesLiders(const std::vector<Lider>& leaders)
{
    screens::ScreenTable list{{{text::categoria, Part::detail}, {text::dorsal, Part::bib},
                                  {text::cognomsNom, Part::name}, {text::temps, Part::time}},
        {}};
    for (const auto& [entry, rider] : leaders)
        list.rows.push_back(
            {{entry, QString::number(rider.dorsal), common::shownName(rider), screens::shownTotal(rider)}});
    return list;
}

}
