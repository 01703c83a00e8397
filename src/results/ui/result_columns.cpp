#include "results/ui/result_columns.h"

#include "capture/texts.h"
#include "common/race/team_rule.h"
#include "common/values/names.h"
#include "common/values/times.h"
#include "platform/lists.h"
#include "platform/text/numbers.h"
#include "racedata/ranking/marked_classification.h"
#include "racedata/ranking/passes.h"
#include "results/kind_rules.h"
#include "results/run/team_scores.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "setup/texts.h"
#include "setup/ties/tie_breaks.h"

namespace results {

using printing::ClassifiedRace;
using racedata::Rider;
using racedata::Team;
using RiderColumn = platform::Column<Rider>;
using TeamColumn = platform::Column<Team>;

namespace {

constexpr Qt::Alignment right = Qt::AlignRight;
constexpr Qt::Alignment left = Qt::AlignLeft;

/// Zero stands for nothing: no place, no prize.
QString figure(double value)
{
    return value == 0 ? QString() : platform::decimalText(value, u',');
}

template <class Entry, class Value>
platform::Column<Entry> column(const QString& title, int width, Value Entry::*member)
{
    if constexpr (std::is_same_v<Value, QString>)
        return {title, width, left, [member](const Entry& entry) { return entry.*member; }};
    else if constexpr (std::is_same_v<Value, racedata::Status>)
        return {title, width, left, [member](const Entry& entry) { return letterOf(entry.*member); }};
    else
        return {title, width, right, [member](const Entry& entry) { return figure(entry.*member); }};
}

template <class Entry>
platform::Column<Entry> atTheRight(platform::Column<Entry> column)
{
    column.side = right;
    return column;
}

template <class Entry>
platform::Column<Entry> hundredths(int Entry::*thousandths)
{
    return {
        text::cent, 4, right, [thousandths](const Entry& entry) { return common::hundredthsText(entry.*thousandths); }};
}

/// Bonus and penalty, in races in which somebody has one.
std::vector<RiderColumn> sanctionColumns(const ClassifiedRace& race)
{
    const std::tuple<platform::Text, QChar, QString Rider::*> kinds[]
        = {{text::bonificacio, u'-', &Rider::bonifTemps}, {text::penalitzacio, u'+', &Rider::penalTemps}};
    std::vector<RiderColumn> columns;
    for (const auto& [title, sign, member] : kinds) {
        const auto shown = [sign = sign, member = member](const Rider& rider) {
            return common::RaceTime::storedOrZero(rider.*member).seconds() > 0 ? sign + rider.*member : QString();
        };
        if (std::any_of(race.riders.begin(), race.riders.end(), [&](const Rider& r) { return !shown(r).isEmpty(); }))
            columns.push_back({title.caption(), 9, right, shown});
    }
    return columns;
}

std::vector<RiderColumn> headColumns(const ClassifiedRace& race, ResultKind kind)
{
    std::vector<RiderColumn> columns = {explained(text::tipTied, column("E", 1, &Rider::exequo)),
        explained(text::tipStatus, column("R", 1, &Rider::retirat))};
    const bool teams = rules::oneRowForATeam.holdsFor(race.kind);
    if (!teams)
        columns.push_back(explained(text::tipCup, column("C", 1, &Rider::copa)));
    if (kind != ResultKind::retired)
        columns.push_back(bold(column(text::cls, 4, &Rider::clasificacio)));
    columns.push_back(column(text::dorsal, 5, &Rider::dorsal));
    if (!teams) {
        columns.push_back({text::cognomsNom, -22, left, common::fullName<Rider>});
        if (kind == ResultKind::general)
            columns.push_back(column(text::cat, 3, &Rider::ClasCat));
        columns.push_back(column(text::categoria, 7, &Rider::categoria));
    }
    columns.push_back(column(text::publicitat, -16, &Rider::publicitat));
    return columns;
}

RiderColumn arrivalColumn(int width, const ClassifiedRace& race)
{
    return {text::arribada, width, right,
        [places = race.arrivals](const Rider& rider) { return figure(places.value(rider.arribada, rider.arribada)); }};
}

std::vector<RiderColumn> timeColumns(const ClassifiedRace& race)
{
    const common::RegistreCursa& record = race.record;
    std::vector<RiderColumn> columns;
    for (const racedata::MarkedClassification& marked : racedata::markedClassifications)
        if (marked.isHeld(record))
            columns.push_back(column(marked.name(record).left(1), 1, marked.mark));
    columns.push_back(column(text::vts, 3, &Rider::voltes));
    for (const RiderColumn& sanction : sanctionColumns(race))
        columns.push_back(sanction);

    const RiderColumn arrival = arrivalColumn(6, race);
    const RiderColumn firsts = column(text::lloc1, 5, &Rider::Pllocs);
    const RiderColumn seconds = column(text::lloc2, 5, &Rider::Sllocs);
    const RiderColumn time = bold(atTheRight(column(text::temps, 9, &Rider::tempsTotal)));
    if (rules::byPoints.holdsFor(race.kind)) {
        const RiderColumn points = race.isTrackMeeting ? column(text::punts, 6, &Rider::puntsChallenge)
                                                       : column(text::punts, 6, &Rider::puntos);
        columns += {points, firsts, seconds, arrival};
    } else if (rules::sprintsTakeSecondsOff.holdsFor(race.kind)) {
        columns += {time, column(text::bonif, 5, &Rider::puntos), firsts, seconds, arrival};
    } else {
        const RiderColumn gap{
            text::diferen, 10, right, [](const Rider& rider) { return rider.diferencia + ' ' + rider.Unitats; }};
        columns += {time, hundredths(&Rider::centesimesTotals), gap, column(text::puntometre, 6, &Rider::puntometro)};
    }
    return columns;
}

std::vector<RiderColumn> prizeColumns(const common::RegistreCursa& record)
{
    std::vector<RiderColumn> columns
        = {column(text::general, 7, &Rider::premiGeneral), column(text::categoria, 7, &Rider::premiCategoria)};
    const std::pair<racedata::Special, platform::Text> specials[] = {{racedata::Special::muntanya, text::munt},
        {racedata::Special::metesVolants, text::mv}, {racedata::Special::esprintsEspecials, text::eEsp},
        {racedata::Special::interVolta, text::iVolta}, {racedata::Special::especial, text::ce}};
    for (const auto& [kind, title] : specials)
        if (isHeld(record, kind))
            columns.push_back(column(title, 6, racedata::passColumnsOf(kind)->premi));
    for (const racedata::MarkedClassification& marked : racedata::markedClassifications)
        if (marked.isHeld(record))
            columns.push_back(column(marked.name(record).left(4), 6, marked.premi));
    return columns;
}

std::vector<RiderColumn> specialColumns(const ClassifiedRace& race, racedata::Special kind)
{
    const auto* columns = racedata::passColumnsOf(kind);
    if (!columns)
        return {column(text::punts, 6, &Rider::puntsRegularitat)};
    const bool lastPassDecides = setup::PassTieBreak::parse(race.record.codiPassos).perUltimPas;
    return {column(text::punts, 6, columns->punts), atTheRight(column(text::llocs, 7, columns->llocs)),
        lastPassDecides ? atTheRight(column(text::ultpas, 7, columns->ultimPas)) : arrivalColumn(7, race)};
}

}

std::vector<RiderColumn> riderColumns(const ClassifiedRace& race, const ResultList& list, ColumnView view)
{
    std::vector<RiderColumn> columns = headColumns(race, list.kind);
    if (view == ColumnView::ofList && list.kind == ResultKind::special)
        columns += specialColumns(race, list.special);
    else if (view == ColumnView::ofList && list.kind == ResultKind::retired)
        return columns;
    else if (view == ColumnView::prizes)
        columns += prizeColumns(race.record);
    else if (view == ColumnView::points)
        columns += {atTheRight(column(text::temps, 9, &Rider::tempsTotal)),
            column(text::puntGrup, 9, &Rider::puntsChallenge), column(text::puntsCateg, 10, &Rider::puntsChallengeCat)};
    else
        columns += timeColumns(race);
    return columns;
}

std::vector<TeamColumn> teamColumns(const ClassifiedRace& race, const ResultList& list)
{
    const bool isSecondRanking = list.kind == ResultKind::secondTeams;
    const TeamColumns& stored = columnsOf(isSecondRanking ? TeamRanking::second : TeamRanking::first);
    const auto rule = common::TeamRule(race.record.modeEquips);
    std::vector<TeamColumn> columns
        = {bold(column(text::clas, 5, stored.clasificacio)), column(text::exe, 3, &Team::exequo),
            column(text::club, 26, &Team::club), column(text::publicitat, 0, &Team::publicitat)};
    if (isSecondRanking ? rule == common::TeamRule::groupsByTime : common::listsTimes(rule, race.kind))
        columns += {bold(atTheRight(column(text::temps, 9, stored.temps))), hundredths(stored.centesimes)};
    columns += {column(text::punt, 7, stored.puntometro), column(text::clas1Text1217, 7, stored.primerClas),
        column(text::ptsCha, 8, stored.puntsChallenge)};
    if (!isSecondRanking)
        columns.push_back(column(text::premi, 8, &Team::premiClub));
    return columns;
}

}
