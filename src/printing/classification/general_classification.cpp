#include "printing/classification/classification_blocks.h"

#include "printing/classification/general_headings.h"
#include "printing/kind_rules.h"
#include "printing/podium.h"
#include "printing/race/exchange_rows.h"
#include "printing/race/listing_columns.h"
#include "printing/race/race_header.h"
#include "printing/race/sections.h"
#include "printing/race/web_page.h"

namespace printing {

namespace {

constexpr auto words = Fit::words;
constexpr auto figures = Fit::figures;

double prizeSum(const racedata::Rider& rider)
{
    return rider.premiGeneral + rider.premiCategoria + rider.premiClas1 + rider.premiClas2 + rider.premiClas3
        + rider.premiClas4 + rider.premiDieta + rider.premiDieta2;
}

QString prize(const RiderRow& row)
{
    return money(prizeSum(row.rider));
}

QString behind(const RiderRow& row)
{
    return show::hasGap(row) ? " a" : "";
}

QString timeOrGap(const RiderRow& row)
{
    return show::hasGap(row) && !isUntimed(row.race) ? show::gap(row) : show::timeWithFraction(row);
}

QString timeGapOrWord(const RiderRow& row)
{
    return show::isInTimeOfFirst(row) ? row.race.titles[Title::sameTime] : timeOrGap(row);
}

bool isRankedCompetitor(const RiderRow& row)
{
    return isRankedByFederation(row) && row.rider.competicion != "P";
}

RiderColumns prizeColumns(const ClassifiedRace& race)
{
    if (rules::byPoints.holdsFor(race.kind))
        return {{3, 2, figures, show::laps, Title::lapsColumn},
            {3, 3, figures, show::points, Title::pointsOfPointsRace, 1}, {4, 7, figures, prize, Title::prizeColumn}};
    if (rules::sprintsTakeSecondsOff.holdsFor(race.kind))
        return {{2, 2, figures, show::laps, Title::lapsColumn}, {3, 8, words, show::time, Title::time},
            {2, 7, figures, prize, Title::prizeColumn}};
    if (rules::withoutResultColumns.holdsFor(race.kind))
        return {{4, 7, figures, prize, Title::prizeColumn}};
    return {{0, 3, words, behind, Title::time, 1}, {0, timeWidth(race), figures, timeOrGap},
        {4, 7, figures, prize, Title::prizeColumn}};
}

QStringList titlesAndRule(const ClassifiedRace& race, const RiderColumns& columns, int rule)
{
    return {liniaTitolsColumnes(race, columns), posaGuions(1, rule)};
}

/// The official report, and the one of each race of an event. The first three are their headings.
std::vector<Section> officialSections(const ClassifiedRace& race)
{
    RiderColumns columns = officialColumns(race);
    int rule = race.record.byPrintedTeam(93, 108, 97);
    if (rules::byPoints.holdsFor(race.kind)) {
        columns = columns
            + RiderColumns{{3, 2, figures, show::laps, Title::lapsColumn, -2},
                {3, 3, figures, show::points, Title::pointsOfPointsRace}, {4, 7, figures, prize, Title::prizeColumn}};
        rule += 21;
    } else if (rules::sprintsTakeSecondsOff.holdsFor(race.kind)) {
        columns = columns
            + RiderColumns{{2, 2, figures, show::laps, Title::lapsColumn, -1}, {3, 8, words, show::time, Title::time},
                {2, 7, figures, prize, Title::prizeColumn}};
        rule += 23;
    } else {
        const auto time = rules::withoutResultColumns.holdsFor(race.kind) ? [](const RiderRow&) { return QString(); }
                                                                          : show::timeOrLaps;
        columns = columns
            + RiderColumns{
                {1, timeWidth(race), figures, time, Title::time}, {1, 7, figures, prize, Title::prizeColumn}};
        rule += 8 + timeWidth(race);
    }
    const RiderText row = inColumns(columns);
    return {
        {{Report::acta}, officialHeading(race)},
        {{Report::actaCursa}, officialCounts(race, Counted::all) << ""},
        {{Report::acta, Report::actaCursa}, titlesAndRule(race, columns, rule)},
        {{Report::actaCursa}, {}, row},
        // The line with "/" alone begins a page.
        {{Report::acta}, {}, row, everybody,
            {"", u' ' + race.titles[Title::ridersClassified] + " : " + QString::number(classifiedWithLicence(race)),
                "/", QString(30, u' ') + race.titles[Title::otherClassifications], ""},
            [](const RiderRow& rider) { return hasLicence(rider.rider); }},
    };
}

/// The general classification in its forms, with prizes and for spreadsheets.
std::vector<Section> listSections(const ClassifiedRace& race)
{
    const QStringList distance = distanceLine(race);
    const bool placesOnly = rules::withoutResultColumns.holdsFor(race.kind);
    QStringList count;
    if (!rules::withoutRiderCount.holdsFor(race.kind))
        count = {"", titled(race, Title::ridersClassified, QString::number(classifiedIn(race.riders))), ""};

    const RiderColumns columns = riderColumns(race) + timeColumns(race) + gapColumns(race);
    QStringList aboveTitles;
    if (inBasque(race) && !rules::oneRowForATeam.holdsFor(race.kind))
        aboveTitles = {spanishTitles(race, columns)};
    else if (placesOnly)
        aboveTitles = {""};

    const RiderColumns withLicence = licenceColumns(race) + licenceTimeColumns(race);
    QStringList licenceTitles;
    if (!rules::withoutUciTitles.holdsFor(race.kind))
        licenceTitles = titlesAndRule(race, withLicence, riderRule(race) + licenceTimeRule(race));

    const RiderColumns withPrizes = riderColumns(race) + prizeColumns(race);
    QStringList prizeTitles;
    if (!placesOnly)
        prizeTitles = titlesAndRule(race, withPrizes,
            riderRule(race) + (rules::sprintsTakeSecondsOff.holdsFor(race.kind) ? 23 : 13 + timeWidth(race)));

    return {
        {{Report::general, Report::generalReduida}, distance + QStringList{""}},
        {{Report::general}, aboveTitles},
        {{Report::generalReduida}, placesOnly ? aboveTitles : QStringList()},
        {{Report::general, Report::generalReduida}, titlesAndRule(race, columns, riderRule(race) + timeRule(race)),
            inColumns(columns + bonusColumn()), everybody, count},
        {{Report::uci, Report::uciReduida}, QStringList{""} + distance + QStringList{""} + licenceTitles,
            inColumns(withLicence + bonusColumn()), everybody, count},
        {{Report::premis, Report::llistatPremis},
            QStringList{"", u' ' + race.titles[Title::prizesOfClassification], ""} + prizeTitles,
            inColumns(withPrizes)},
        {{Report::excel}, (inBasque(race) ? QStringList() : distance) + QStringList{""} + spreadsheetTitles(),
            spreadsheetRow()},
    };
}

/// Riders from the top, for the press.
Section summarySection(const ClassifiedRace& race)
{
    const bool eachRace = rules::summaryOfEachRace.holdsFor(race.kind);
    const bool hasCategories = !rules::onlyGeneralClassification.holdsFor(race.kind);
    const bool joined = eachRace && race.race > 1 && hasCategories; // they follow
    const RiderColumns columns = summaryColumns(race, timeGapOrWord);
    QStringList heading;
    if (!rules::withoutResultColumns.holdsFor(race.kind)) {
        heading = summaryHeading(race);
        if (inBasque(race))
            heading << spanishTitles(race, columns);
        heading << liniaTitolsColumnes(race, columns) << posaGuions(1, 64);
    } else if (!joined) {
        heading = {""};
    }
    for (QString& line : heading)
        line = boxed(line);
    const int most = joined ? 0 : eachRace ? 10 : 40;
    return {{Report::resum}, heading, [row = inColumns(columns)](const RiderRow& rider) { return boxed(row(rider)); },
        most, joined ? QStringList() : QStringList{boxed("")}};
}

std::vector<Section> otherSections(const ClassifiedRace& race)
{
    const auto winner = [](const RiderRow& row) {
        return winnerLabel(row.race, row.number, row.race.titles[Title::classified]) + show::bib(row).rightJustified(4)
            + " - " + show::name(row) + " / " + row.rider.publicitat;
    };
    const auto indented
        = [row = inColumns(licenceColumns(race))](const RiderRow& rider) { return QString(4, u' ') + row(rider); };
    std::vector<Section> sections = {
        summarySection(race),
        {{Report::podiums},
            podiumHeading(race) << u' ' + printed(race, Title::generalClassification) << posaGuions(1, 68),
            inColumns(riderColumns(race)), onPodium(race.riders, &racedata::Rider::clasificacio), {""}},
        {{Report::fax}, rules::withoutFederationSheet.holdsFor(race.kind) ? QStringList() : federationHeading(race),
            indented, 25},
        {{Report::primers}, {}, seriesRow()},
        {{Report::dadesCursa}, escriureDadesCursa(race.record, race.race, race.prizeMoney, race.titles), winner, 3,
            {""}},
    };
    if (rules::isDownhill.holdsFor(race.kind)) {
        const RiderColumns columns = riderColumns(race) + runColumns();
        sections.push_back({{Report::descensos},
            descentHeading(race) + titlesAndRule(race, columns, race.record.byPrintedTeam(112, 127, 116)),
            inColumns(columns), everybody,
            {"",
                u' ' + race.titles[Title::ridersClassified]
                    + QString::number(classifiedIn(race.riders)).rightJustified(4),
                ""}});
    }
    // Where categories are repeated, the riders of the first race alone go to the federation.
    if (!race.record.repeatsCategories() || race.race <= 1)
        sections.push_back({{Report::federacioGeneral}, {}, federationRow(), everybody, {}, isRankedCompetitor});
    return sections;
}

}

void escriureClassificacioGeneral(LotInformes& lot, const ClassifiedRace& race)
{
    if (race.riders.empty())
        return;
    const QStringList heading = raceHeading(race);
    const QStringList events = countedEventLines(race);
    QStringList dense = heading;
    dense.removeAll("");
    lot.add({Report::general, Report::generalReduida, Report::uci, Report::uciReduida}, heading + events);
    lot.add({Report::premis, Report::llistatPremis}, dense + events);
    if (!inBasque(race))
        lot.add(Report::excel, dense);

    auto official = officialSections(race);
    if (race.record.isOneDay() && race.record.dorsalsRepetits) {
        official.resize(3);
        write(lot, {}, official);
        lot.add({Report::general, Report::generalReduida, Report::uci, Report::uciReduida}, {""});
        return;
    }

    const auto rows = rowsOf(race, race.riders);
    write(lot, rows, official);
    write(lot, rows, listSections(race));
    write(lot, rows, otherSections(race));
    const std::vector<racedata::Rider> everyRider = everyRiderOf(race, race.riders);
    write(lot, rowsOf(race, everyRider), {{{Report::formatUci}, {}, resultsRow()}});
    writeTable(lot, race, rows, (QStringList{pageTitle(race)} + race.countedEvents).join(" - "));

    for (const racedata::Rider& rider : race.riders)
        lot.totalPremis += prizeSum(rider);
    if (rules::withoutResultColumns.holdsFor(race.kind))
        lot.add({Report::premis, Report::llistatPremis},
            {u' ' + printed(race, Title::ridersClassified)
                + QString::number(classifiedIn(race.riders)).rightJustified(4) + "   "
                + race.titles[Title::eliminationPrizes] + money(lot.totalPremis).rightJustified(10)});
}

}
