#include "mtb/ui/panels/standings_columns.h"

#include "capture/texts.h"
#include "common/values/names.h"
#include "mtb/kind_rules.h"
#include "mtb/race/rider_cells.h"
#include "mtb/texts.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "setup/texts.h"

namespace mtb {

using namespace cells;
using platform::Emphasis;

std::vector<StandingsColumn> columnes(const TimedRace& timed, bool thousandths)
{
    const auto left = Qt::AlignLeft;
    const auto right = Qt::AlignRight;
    const bool relay = timed.isRelay();
    const bool points = rules::withSprintsEntry.holdsFor(timed.kind);
    const std::pair<bool, StandingsColumn> all[] = {
        {true, {{"E", 1, left, words<&Rider::exequo>, Emphasis::small}}},
        {true, {{text::cls, 3, right, figure<&Rider::clasificacio>, Emphasis::bold}}},
        {true, {{text::dorsal, 4, right, figure<&Rider::dorsal>}, "dorsal"}},
        {!relay, {{text::cognomsNom, 0, left, common::shownName<Rider>}, "cognom1,nom,dorsal"}},
        {!relay,
            {platform::explained<Rider>(
                text::placeAmongCategories, {text::cat, 2, right, figure<&Rider::ClasCat>, Emphasis::small})}},
        {!relay, {{text::categ, 5, left, words<&Rider::categoria>, Emphasis::small}, "categoria,voltes,dorsal"}},
        {true,
            {{text::publicitat,
                 relay                       ? 0
                     : thousandths || points ? 7
                                             : 12,
                 left, words<&Rider::publicitat>, Emphasis::small},
                "publicitat,voltes,dorsal"}},
        {true, {{text::vts, 2, right, figure<&Rider::voltesG>, Emphasis::small}}},
        {true, {{"−" + QString(text::vts), 2, right, figure<&Rider::voltes>, Emphasis::small}, "voltes,dorsal"}},
        {!points, {{text::temps, 7, right, screens::shownTotal, Emphasis::bold}}},
        {!points && thousandths, {{"Cent", 3, right, cells::thousandths, Emphasis::small}}},
        {points, {{text::punts, 4, right, figure<&Rider::puntos>, Emphasis::bold}}},
        {points, {{text::lloc1, 3, right, figure<&Rider::Pllocs>, Emphasis::small}}},
        {points, {{text::lloc2, 3, right, figure<&Rider::Sllocs>, Emphasis::small}}},
    };
    std::vector<StandingsColumn> shown;
    for (const auto& [isShown, column] : all)
        if (isShown)
            shown.push_back(column);
    return shown;
}

}
