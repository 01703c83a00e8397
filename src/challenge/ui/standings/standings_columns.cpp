#include "challenge/ui/standings/standings_columns.h"

#include "capture/texts.h"
#include "challenge/paper/figures.h"
#include "challenge/texts.h"
#include "common/values/names.h"
#include "common/values/times.h"
#include "platform/lists.h"
#include "platform/text/numbers.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "setup/texts.h"

namespace challenge {

using platform::Emphasis;
using R = RiderStanding;
using Row = Placed<R>;
using Column = platform::Column<Row>;

namespace {

QString shown(const QString& text)
{
    return text;
}

QString shown(double number)
{
    return platform::decimalText(number, u',');
}

/// So many counters of places fit their column.
constexpr int shownCounters = 10;

/// `value` is a member of the rider or team, or a function of it.
template <class Entry = R, class Value>
platform::Column<Placed<Entry>> column(
    const platform::Text& title, int width, Qt::Alignment side, Value value, Emphasis emphasis = Emphasis::plain)
{
    return {title.caption(), width, side,
        [value](const Placed<Entry>& row) { return shown(std::invoke(value, *row.entry)); }, emphasis};
}

template <class Entry>
std::vector<platform::Column<Placed<Entry>>> placeColumns()
{
    return {{text::ex.trimmed(), 3, Qt::AlignHCenter, &Placed<Entry>::tieMark},
        {text::cls.caption(), 4, Qt::AlignRight,
            [](const Placed<Entry>& row) { return platform::numberOrNothing(row.place); }, Emphasis::bold}};
}

RiderGridColumns whoHeIs(const StandingsPaper& paper)
{
    RiderGridColumns columns;
    if (std::ranges::any_of(paper.standings.riders, [](const R& rider) { return !rider.copa.isEmpty(); }))
        columns.push_back(column(text::c, 2, Qt::AlignHCenter, &R::copa));
    columns += placeColumns<R>();
    columns += {column(text::dorsal, 6, Qt::AlignRight, &R::dorsal),
        column(text::cognomsNom, -26, Qt::AlignLeft, common::shownName<R>),
        column(text::categoria, 8, Qt::AlignLeft, &R::categoria), column(text::numero, 13, Qt::AlignLeft, &R::DNI),
        column(text::publicitat, -22, Qt::AlignLeft, &R::publicitat)};
    return columns;
}

Column statusColumn()
{
    return column(text::ret, 3, Qt::AlignHCenter, [](const R& rider) { return letterOf(rider.retirat); });
}

Column lastPlaceColumn(int R::*place)
{
    return column(text::ultClas, 7, Qt::AlignRight,
        [place](const R& rider) { return lastPlace(rider.*place) ? shown(rider.*place) : QString(); });
}

template <class Entry>
platform::Column<Placed<Entry>> hundredthsColumn()
{
    return column<Entry>(text::centessimes, 6, Qt::AlignRight,
        [](const Entry& entry) { return common::hundredthsText(entry.centesimesTotals); });
}

template <class Value>
Column prizeColumn(const platform::Text& title, Value prize)
{
    return column(title, 7, Qt::AlignRight, [prize](const R& rider) {
        const double amount = std::invoke(prize, rider);
        return amount == 0 ? QString() : shown(amount);
    });
}

RiderGridColumns timeColumns(const StandingsPaper& paper)
{
    return {column(text::temps, 10, Qt::AlignRight, &R::tempsTotal, Emphasis::bold), hundredthsColumn<R>(),
        column(text::puntometre, 7, Qt::AlignRight, &R::puntometre),
        paper.options.provisional ? statusColumn() : lastPlaceColumn(&R::ultimaClas)};
}

RiderGridColumns pointsColumns(const common::RegistreChallenge& settings, Strand strand)
{
    static constexpr std::array titles = {text::punts, text::puntscat, text::puntsvol};
    const StrandColumns& own = strandColumns[size_t(strand)];
    return {column(titles[size_t(strand)], 7, Qt::AlignRight, own.punts, Emphasis::bold),
        column(text::millorsLl, std::max(3 * settings.bestPlaces(), 8), Qt::AlignRight,
            [places = own.llocs](const R& rider) { return countersText(rider.*places); }),
        lastPlaceColumn(own.ultimaClas)};
}

RiderGridColumns specialColumns(const StandingsPaper& paper, const StandingsView& view)
{
    const Special kind = view.special;
    const bool isRegularity = kind == Special::regularitat;
    const auto score = [kind](const R& rider) { return SpecialScore::of(rider, kind); };
    RiderGridColumns columns
        = {column(
               text::punts, 6, Qt::AlignRight, [score](const R& rider) { return score(rider).points; }, Emphasis::bold),
            column(isRegularity ? text::llocs1 : text::llocs,
                3 * std::clamp(isRegularity ? paper.settings().bestPlaces() : 5, 1, shownCounters), Qt::AlignRight,
                [score](const R& rider) { return countersText(score(rider).places.left(2 * shownCounters)); })};
    if (SpecialTies::of(paper.settings(), kind).byLastPass) {
        columns.push_back(
            column(text::ultpas, 7, Qt::AlignRight, [score](const R& rider) { return score(rider).lastPass; }));
        return columns;
    }
    if (!isRegularity || !paper.options.provisional)
        columns.push_back(column(text::clasGeneral743, 6, Qt::AlignRight,
            [](const R& rider) { return rider.clasChallenge ? shown(rider.clasChallenge) : QString(); }));
    if (paper.options.provisional)
        columns.push_back(statusColumn());
    if (isRegularity && paper.options.provisional) {
        const RegularityOutlook outlook(view.riders, paper.record.puntsRegularitatEtapa);
        columns += {column(text::maxText, 5, Qt::AlignRight,
                        [outlook](const R& rider) {
                            return outlook.maxreg(rider) > 0 ? shown(outlook.maxreg(rider)) : QString();
                        }),
            column(text::pGuanyar, 6, Qt::AlignHCenter,
                [outlook](const R& rider) { return QString(outlook.posibleGuanya(rider) ? "Si" : ""); })};
    }
    columns.push_back(prizeColumn(text::euro, prizeOf(kind)));
    return columns;
}

}

RiderGridColumns columnes(const StandingsPaper& paper, const StandingsView& view)
{
    RiderGridColumns columns = whoHeIs(paper);
    if (view.kind == StandingsView::Kind::special) {
        columns += specialColumns(paper, view);
    } else if (paper.isByTime()) {
        columns += timeColumns(paper);
    } else {
        const Strand strand = view.entry.selection.strand;
        columns += pointsColumns(paper.settings(), strand);
        if (paper.settings().scoresByLaps() && strand != Strand::lapGroup)
            columns += pointsColumns(paper.settings(), Strand::lapGroup);
    }
    return columns;
}

RiderGridColumns columnesPremi(const StandingsPaper& paper)
{
    const common::RegistreChallenge& settings = paper.settings();
    const std::tuple<bool, platform::Text, double R::*> prizes[] = {
        {true, text::generals, &R::premiGeneral},
        {true, text::categ, &R::premiCategoria},
        {isHeld(settings, Special::muntanya), text::munt, &R::premiMuntaya},
        {isHeld(settings, Special::metesVolants), text::metesV, &R::premiMetesVolants},
        {isHeld(settings, Special::interVolta), text::interV, &R::premiInterVolta},
        {isHeld(settings, Special::esprintsEspecials), text::esprEsp, &R::premiEsprintEspecial},
        {isHeld(settings, Special::especial), text::clasEsp, &R::premiClasEspecial},
        {settings.marcaPrimer1 == u"S", text::clas1, &R::premiClas1},
        {settings.marcaPrimer2 == u"S", text::clas2, &R::premiClas2},
        {isHeld(settings, Special::regularitat), text::regular, &R::premiRegularitat},
        {paper.standings.pays(&R::premiDieta), text::prizeAllowance, &R::premiDieta},
        {paper.standings.pays(&R::premiDieta2), text::prizeAllowance2, &R::premiDieta2},
    };
    RiderGridColumns columns = whoHeIs(paper);
    for (const auto& [isPaid, title, prize] : prizes)
        if (isPaid)
            columns.push_back(prizeColumn(title, prize));
    return columns;
}

std::vector<platform::Column<Placed<TeamStanding>>> columnes2(const common::RegistreChallenge& settings)
{
    using T = TeamStanding;
    auto columns = placeColumns<T>();
    columns.push_back(column<T>(text::club, -26, Qt::AlignLeft, &T::club));
    columns.push_back(column<T>(text::publicitat, -26, Qt::AlignLeft, &T::publicitat));
    if (settings.isByTime()) {
        columns.push_back(column<T>(text::temps, 10, Qt::AlignRight, &T::tempsTotal, Emphasis::bold));
        columns.push_back(hundredthsColumn<T>());
    } else {
        columns.push_back(column<T>(text::punts, 8, Qt::AlignRight, &T::punts, Emphasis::bold));
    }
    if (settings.isByTime() && settings.desempatEquips == u"2")
        columns.push_back(column<T>(text::puntometre, 8, Qt::AlignRight, &T::puntometre));
    else
        columns.push_back(column<T>(text::millorsLlocs, 3 * shownCounters, Qt::AlignRight,
            [](const T& team) { return countersText(team.llocs.left(2 * shownCounters)); }));
    columns.push_back(column<T>(text::primerClas, 6, Qt::AlignRight,
        [](const T& team) { return lastPlace(team.primerClas) ? shown(team.primerClas) : QString(); }));
    return columns;
}

}
