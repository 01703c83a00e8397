#include "screens/display/looks.h"

#include "capture/texts.h"
#include "platform/text/numbers.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "screens/kind_rules.h"
#include "screens/texts.h"
#include "setup/texts.h"

namespace screens {

using common::RaceCategory;
using platform::numberOrNothing;
using platform::Text;
using racedata::Rider;

namespace {

// ---- Which lists

enum class ScreenKind { raceAlone, raceByGroups, withGeneral, withGeneralByGroups };

ScreenKind kindOf(const ShownRace& race, const RankedLists& lists)
{
    if (!lists.hasGeneral)
        return rules::isShownByGroups.holdsFor(race.kind) ? ScreenKind::raceByGroups : ScreenKind::raceAlone;
    const bool byGroups = race.record.isChallenge() && rules::hasGeneralByGroups.holdsFor(race.kind);
    return byGroups ? ScreenKind::withGeneralByGroups : ScreenKind::withGeneral;
}

struct LookOfKind {
    ScreenKind kind;
    int layout;
    Look look;
};

const std::vector<LookOfKind>& looks()
{
    using enum ListId;
    using enum ScreenKind;
    using enum ColumnSet;
    static const std::vector<LookOfKind> all = {
        {raceAlone, 0, {{{race, groupRace}}, standard, 1, true}},
        {raceAlone, 1, {{{race}}, wide, 1.25, false, 1}},
        {raceByGroups, 0, {{{race, groupRace}}, standard, 1, true}},
        {raceByGroups, 1, {{{race}, {groupRace}}, wide, 1.1, false, 1}},
        {withGeneral, 0, {{{race, general}}, standard}},
        {withGeneral, 1, {{{race, general}}, half, 1.2, false, 1}},
        {withGeneral, 2, {{{race}, {general}}, wide, 1.1, false, 1}},
        {withGeneralByGroups, 0, {{{race, general}, {groupRace, groupGeneral}}, standard}},
        {withGeneralByGroups, 1, {{{race, general}}, half, 1.2, false, 1}},
        {withGeneralByGroups, 2, {{{race}, {general}}, wide, 1.1, false, 1}},
    };
    return all;
}

const Look* findLook(ScreenKind kind, int layout)
{
    for (const LookOfKind& one : looks())
        if (one.kind == kind && one.layout == layout)
            return &one.look;
    return nullptr;
}

// ---- Which columns

/// What a column depends on.
struct Case {
    bool isElite; ///< one category: its riders are told apart by their clubs
    bool isSecondRun;
    bool isTrack;
    bool isByPoints;
    bool withFractions; ///< at the finish of riders who start one by one
};

using Condition = bool (*)(const Case&);
bool always(const Case&)
{
    return true;
}
bool inSecondRun(const Case& one)
{
    return one.isSecondRun;
}
bool onTrack(const Case& one)
{
    return one.isTrack;
}
bool onTrackOrByPoints(const Case& one)
{
    return one.isTrack || one.isByPoints;
}
bool onRoad(const Case& one)
{
    return !onTrackOrByPoints(one) && !one.isSecondRun;
}
bool onRoadWithFractions(const Case& one)
{
    return onRoad(one) && one.withFractions;
}
bool withFractions(const Case& one)
{
    return one.withFractions;
}
bool ofOneCategory(const Case& one)
{
    return one.isElite;
}
bool ofCategories(const Case& one)
{
    return !one.isElite;
}

struct ListColumn {
    const Text& title;
    Part part;
    QString (*cell)(const Rider&);
    Condition isShown = always;
};

QString hundredths(int thousandths)
{
    return QString::number(thousandths / 10).rightJustified(2, u'0');
}
QString run(const QString& stored)
{
    return stored == u",000" ? QString() : QString(stored).replace(u',', u'.');
}

QString bib(const Rider& rider)
{
    return numberOrNothing(rider.dorsal);
}
QString category(const Rider& rider)
{
    return rider.categoria;
}
QString club(const Rider& rider)
{
    return rider.abrClub;
}
QString totalFraction(const Rider& rider)
{
    return shownTotal(rider).isEmpty() ? "" : hundredths(rider.centesimesTotals);
}
QString general(const Rider& rider)
{
    return rider.tempsGen;
}
QString generalFraction(const Rider& rider)
{
    return hundredths(rider.centesimesGen);
}
QString eventTime(const Rider& rider)
{
    return rider.temps;
}
QString eventFraction(const Rider& rider)
{
    return common::RaceTime::parse(rider.temps) ? QString::number(rider.centesimes).rightJustified(3, u'0') : QString();
}
QString laps(const Rider& rider)
{
    return numberOrNothing(rider.voltes);
}
QString points(const Rider& rider)
{
    return QString::number(rider.puntos);
}
QString firstRun(const Rider& rider)
{
    return run(rider.serie1);
}
QString secondRun(const Rider& rider)
{
    return run(rider.serie2);
}
QString bestRun(const Rider& rider)
{
    return run(rider.millorserie);
}

const ListColumn titleColumns[] = {
    {text::cls, Part::place, shownPlace},
    {text::dorsal, Part::bib, bib},
    {text::cognomsNom, Part::name, shownName},
};

/// What else may decide a race, behind the columns of every look.
const ListColumn eventColumns[] = {
    {text::vts, Part::figure, laps, onTrackOrByPoints},
    {text::temps, Part::time, eventTime, onTrack},
    {text::milesimes, Part::fraction, eventFraction, onTrack},
    {text::punts, Part::figure, points, onTrackOrByPoints},
};

bool isGeneral(ListId list)
{
    return list == ListId::general || list == ListId::groupGeneral;
}

const std::vector<ListColumn>& resultColumns(ListId list, ColumnSet set)
{
    static const std::vector<ListColumn> raceColumns = {
        {text::categoria, Part::detail, category},
        {text::temps, Part::time, shownTotal, onRoad},
        {text::cent, Part::fraction, totalFraction, onRoadWithFractions},
        {text::dif, Part::gap, shownGap, onRoad},
        {text::serie2, Part::figure, secondRun, inSecondRun},
    };
    static const std::vector<ListColumn> wideRaceColumns = {
        {text::categoria, Part::detail, category, ofCategories},
        {text::club, Part::detail, club, ofOneCategory},
        {text::temps, Part::time, shownTotal, onRoad},
        {text::cent, Part::fraction, totalFraction, onRoadWithFractions},
        {text::dif, Part::gap, shownGap, onRoad},
        {text::serie1Text2286, Part::figure, firstRun, inSecondRun},
        {text::serie2, Part::figure, secondRun, inSecondRun},
    };
    static const std::vector<ListColumn> halfRaceColumns = {
        {text::temps, Part::time, shownTotal},
        {text::cent, Part::fraction, totalFraction, withFractions},
    };
    static const std::vector<ListColumn> groupRunColumns = {
        {text::categoria, Part::detail, category},
        {text::temps, Part::time, shownTotal, onRoad},
        {text::cent, Part::fraction, totalFraction, onRoadWithFractions},
        {text::dif, Part::gap, shownGap, onRoad},
        {text::serie1Text2286, Part::figure, firstRun, inSecondRun},
        {text::serie2, Part::figure, secondRun, inSecondRun},
        {text::millorSerie, Part::figure, bestRun, inSecondRun},
    };
    static const std::vector<ListColumn> generalColumns = {
        {text::categoria, Part::detail, category},
        {text::temps, Part::time, general},
        {text::cent, Part::fraction, generalFraction, withFractions},
        {text::dif, Part::gap, shownGap},
    };
    static const std::vector<ListColumn> wideGeneralColumns = {
        {text::categoria, Part::detail, category, ofCategories},
        {text::club, Part::detail, club, ofOneCategory},
        {text::temps, Part::time, general},
        {text::cent, Part::fraction, generalFraction, withFractions},
        {text::dif, Part::gap, shownGap},
    };
    static const std::vector<ListColumn> halfGeneralColumns = {
        {text::temps, Part::time, general},
        {text::cent, Part::fraction, generalFraction, withFractions},
    };
    switch (set) {
    case ColumnSet::standard:
        return isGeneral(list) ? generalColumns : list == ListId::groupRace ? groupRunColumns : raceColumns;
    case ColumnSet::wide:
        return isGeneral(list) ? wideGeneralColumns : wideRaceColumns;
    case ColumnSet::half:
        return isGeneral(list) ? halfGeneralColumns : halfRaceColumns;
    }
    return raceColumns;
}

template <class Columns>
void addColumns(ScreenTable& table, const Columns& columns, const Riders& riders, const Case& shown)
{
    for (const ListColumn& column : columns) {
        if (!column.isShown(shown))
            continue;
        QStringList cells;
        for (const Rider& rider : riders)
            cells.append(column.cell(rider));
        // Thousandths that are 0 for everybody were not taken.
        const auto saysNothing = [](const QString& cell) { return cell.isEmpty() || cell == u"0" || cell == u"000"; };
        if (!riders.empty() && std::ranges::all_of(cells, saysNothing))
            continue;
        // The hundredths of a general are summed without a carry. Past 99 they are no fraction of a second.
        const bool isSum = column.cell == generalFraction
            && std::any_of(cells.begin(), cells.end(), [](const QString& cell) { return cell.size() > 2; });
        table.columns.push_back({column.title.trimmed(), isSum ? Part::detail : column.part});
        for (qsizetype row = 0; row < cells.size(); ++row)
            table.rows[size_t(row)].cells.append(cells[row]);
    }
}

}

Look lookOf(const ShownRace& race, const RankedLists& lists, int layout)
{
    const ScreenKind kind = kindOf(race, lists);
    const Look* found = findLook(kind, layout);
    Look look = found ? *found : *findLook(kind, 0);
    // On the way there is no general yet, and without groups the race has the screen to itself.
    const auto isMissing = [&](ListId list) {
        const bool isOfGroup = list == ListId::groupRace || list == ListId::groupGeneral;
        return (isOfGroup && lists.groups.empty())
            || (list == ListId::general && race.at.point > 0 && look.columns == ColumnSet::wide);
    };
    for (auto& row : look.rows)
        std::erase_if(row, isMissing);
    std::erase_if(look.rows, [](const auto& row) { return row.empty(); });
    if (look.rows.size() == 1 && look.rows.front().size() == 1) {
        look.columns = ColumnSet::wide;
        look.withLeaders = false;
    }
    return look;
}

bool isOffered(const ShownRace& race, const RankedLists& lists, int layout)
{
    return findLook(kindOf(race, lists), layout) && !(race.at.serie == 2 && layout == 1);
}

ScreenTable tableOf(const Riders& riders, ListId list, const Look& look, const ShownRace& race, bool withArrivals)
{
    const Case shown{race.kind.category == RaceCategory::elitesUci, race.at.serie == 2, race.isTrack(),
        rules::byPoints.holdsFor(race.kind), withArrivals && race.at.point == 0};
    ScreenTable table;
    for (size_t row = 0; row < riders.size(); ++row)
        table.rows.push_back(
            {{}, row == 0 && riders[row].clasificacio == 1 ? ScreenRow::Mark::leader : ScreenRow::Mark::none});
    addColumns(table, titleColumns, riders, shown);
    addColumns(table, resultColumns(list, look.columns), riders, shown);
    if (!isGeneral(list) && !riders.empty())
        addColumns(table, eventColumns, riders, shown);
    return table;
}

ScreenTable tableOfLeaders(const Riders& leaders)
{
    const std::vector<ListColumn> columns = {
        {text::categoria, Part::detail, category},
        {text::dorsal, Part::bib, bib},
        {text::cognomsNom, Part::name, shownName},
        {text::temps, Part::time, eventTime},
    };
    ScreenTable table;
    table.rows.resize(leaders.size());
    addColumns(table, columns, leaders, {});
    return table;
}

QString shownName(const Rider& rider)
{
    return rider.nom.trimmed().isEmpty() ? rider.cognom1.trimmed()
                                         : rider.cognom1.trimmed() + ", " + rider.nom.trimmed();
}

QString shownPlace(const Rider& rider)
{
    const bool isLate = rider.retirat == racedata::Status::outsideLimit;
    return (isLate ? text::outsideLimitMark + ' ' : QString()) + QString::number(rider.clasificacio)
        + (rider.exequo == u"*" ? "*" : "");
}

QString shownTotal(const Rider& rider)
{
    return rider.tempsTotal == common::noTime ? QString() : rider.tempsTotal;
}

QString shownGap(const Rider& rider)
{
    const QString text = rider.diferencia.trimmed();
    return text.isEmpty() ? text : u'+' + text;
}

QString shownCount(const Riders& riders)
{
    const auto late = std::ranges::count(riders, racedata::Status::outsideLimit, &Rider::retirat);
    return text::classificats.trimmed() + ": " + QString::number(qsizetype(riders.size()) - late);
}

}
