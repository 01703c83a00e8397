#include "printing/classification/classification_blocks.h"

#include "common/values/times.h"
#include "printing/classification/general_headings.h"
#include "printing/kind_rules.h"
#include "printing/podium.h"
#include "printing/race/exchange_rows.h"
#include "printing/race/listing_columns.h"
#include "printing/race/sections.h"
#include "racedata/ranking/marked_classification.h"

#include <cmath>

namespace printing {

namespace {

template <int Marks>
QString prize(const RiderRow& row)
{
    return money(row.rider.*racedata::markedClassifications[Marks - 1].premi);
}
constexpr std::array prizeOfMarks = {prize<1>, prize<2>, prize<3>, prize<4>};

/// Lengths of the rules, by what the club column holds.
int rule(const ClassifiedRace& race, int sponsor, int clubAndSponsor, int abbreviation)
{
    return race.record.byPrintedTeam(sponsor, clubAndSponsor, abbreviation);
}

int generalRule(const ClassifiedRace& race)
{
    if (rules::isMountainRun.holdsFor(race.kind))
        return 93;
    if (race.sport == common::Sport::triathlon)
        return rule(race, 116, 131, 121);
    if (race.sport == common::Sport::duathlon)
        return rule(race, 108, 122, 112);
    return rule(race, 89, 100, 94);
}

/// The title of a group is a heading of its own when it begins so: no riders belong to it.
bool isPrinted(const ClassifiedRace& race, const Classification& group)
{
    const bool sharedBibsOfADay = race.record.isOneDay() && race.record.dorsalsRepetits;
    return !sharedBibsOfADay && !group.title.startsWith("--E") && !group.riders.empty();
}

std::vector<Section> sectionsOf(const ClassifiedRace& race, const Classification& group)
{
    const auto heading = [&](int length) {
        return QStringList{titled(race, Title::classification, group.title), posaGuions(1, length)};
    };
    const RiderText shortRow = inColumns(riderColumns(race) + timeOrLapsColumns(race));
    const RiderText row = inColumns(riderColumns(race) + timeColumns(race) + gapColumns(race));
    const RiderText licenceRow = inColumns(licenceColumns(race) + licenceTimeColumns(race));
    const RiderText summaryRow = inColumns(summaryColumns(race, show::timeOrLaps));
    const QString podiumTitle = u' ' + race.titles[Title::classificationOfRace] + " - " + group.title;
    const auto winner = [title = group.title](const RiderRow& rider) {
        return winnerLabel(rider.race, rider.number, title) + show::bib(rider).rightJustified(4) + " - "
            + show::name(rider);
    };

    std::vector<Section> sections = {
        {{Report::categories}, QStringList{""} + heading(88), row, everybody, {""}},
        {{Report::generalReduida}, heading(rule(race, 89, 100, 94)), shortRow, 3, {""}},
        {{Report::general}, heading(generalRule(race)), row, everybody, {""}},
        {{Report::uci}, heading(rule(race, 104, 100, 94)), licenceRow, everybody, {""}},
        {{Report::uciReduida}, heading(rule(race, 89, 100, 94)), licenceRow, 3, {""}},
        {{Report::dadesCursa}, {}, winner, 3, {""}},
        {{Report::podiums}, {titled(race, Title::classificationOfRace, group.title), posaGuions(1, 68)},
            inColumns(riderColumns(race)), onPodium(group.riders, &racedata::Rider::clasificacio), {""}},
        {{Report::resum}, {boxed(podiumTitle), boxed(posaGuions(1, 64))},
            [summaryRow](const RiderRow& rider) { return boxed(summaryRow(rider)); }, 3, {boxed("")}},
    };
    if (rules::withCup.holdsFor(race.kind))
        sections.insert(
            sections.begin(), {{Report::general, Report::generalReduida, Report::uci, Report::uciReduida}, {""}});
    if (rules::isDownhill.holdsFor(race.kind))
        sections.push_back({{Report::descensos}, QStringList{""} + heading(rule(race, 110, 125, 114)),
            inColumns(riderColumns(race) + runColumns())});
    if (group.marks == 0) {
        sections.push_back(
            {{Report::federacioCategories}, {}, federationCategoryRow(), everybody, {}, isRankedByFederation});
    } else {
        const RiderColumns prizeColumn = {{8, 6, Fit::figures, prizeOfMarks.at(size_t(group.marks - 1))}};
        sections.push_back(
            {{Report::premis}, heading(rule(race, 80, 91, 84)), inColumns(riderColumns(race) + prizeColumn), 10, {""}});
        sections.push_back({{Report::dosColumnes}, QStringList{""} + heading(80), shortRow, everybody, {""}});
    }
    return sections;
}

}

void escriureClassificacioCategoria(LotInformes& lot, const ClassifiedRace& race, const Classification& group)
{
    if (!isPrinted(race, group))
        return;
    const auto rows = rowsOf(race, group.riders);
    write(lot, rows, sectionsOf(race, group));
    writeTable(lot, race, rows, group.title);
}

QStringList informeCategoria(const ClassifiedRace& race, const Classification& shown, const ScreenReport& wanted)
{
    if (!isPrinted(race, shown))
        return {};
    RiderColumns columns = wanted.withLicences ? licenceColumns(race, 1) : riderColumns(race);
    if (wanted.withGeneralTimes)
        columns.push_back({1, 8, Fit::words, [](const RiderRow& row) { return row.rider.tempsGen; }, Title::time});
    else
        columns = columns + timeColumns(race);
    columns = columns + gapColumns(race);

    const QString& title = shown.title.isEmpty() ? race.record.titolCursa : shown.title;
    QStringList heading = {titled(race, Title::classificationOfRace, title), ""};
    if (!inBasque(race))
        heading << titled(race, Title::date, race.record.dataCursa);
    heading << countedEventLines(race);
    const double speed = common::RaceTime::storedOrZero(shown.riders.front().temps).speedOver(wanted.km);
    if (speed > 0)
        heading << distanceAndSpeed(race, wanted.km, speed);
    heading << "";
    if (inBasque(race))
        heading << spanishTitles(race, columns);
    heading << liniaTitolsColumnes(race, columns)
            << posaGuions(1,
                   riderRule(race) + (wanted.withLicences ? 15 : 0) + (rules::byPoints.holdsFor(race.kind) ? 17 : 22));

    LotInformes lot;
    write(lot, rowsOf(race, shown.riders), {{{Report::categories}, heading, inColumns(columns), everybody, {""}}});
    if (wanted.withLicences) {
        std::vector<racedata::Rider> others = race.notClassified;
        if (!shown.categories.isEmpty())
            std::erase_if(others, [&](const auto& rider) { return !shown.categories.contains(rider.categoria); });
        escriureNoClassificats(lot, race, others, Report::categories);
    }
    return lot.lines(Report::categories);
}

}
