#include "printing/classification/classification_blocks.h"

#include "common/values/scales.h"
#include "printing/race/sections.h"

namespace printing {

namespace {

using racedata::Rider;

constexpr auto words = Fit::words;
constexpr auto figures = Fit::figures;

using racedata::PassColumns;
using racedata::Special;

/// What a rider has won on the way, in the columns of each classification.
template <Special Kind>
QString points(const RiderRow& row)
{
    return figure(racedata::pointsOf(row.rider, Kind));
}

template <Special Kind>
QString placesWon(const RiderRow& row)
{
    const PassColumns* columns = racedata::passColumnsOf(Kind);
    return columns ? row.rider.*columns->llocs : QString();
}

template <Special Kind>
QString prize(const RiderRow& row)
{
    const PassColumns* columns = racedata::passColumnsOf(Kind);
    return columns ? money(row.rider.*columns->premi) : QString();
}

struct WonColumns {
    QString (*points)(const RiderRow&);
    QString (*places)(const RiderRow&);
    QString (*prize)(const RiderRow&);
};

template <Special... Kinds>
constexpr std::array<WonColumns, sizeof...(Kinds)> wonColumns()
{
    return {{{points<Kinds>, placesWon<Kinds>, prize<Kinds>}...}};
}
constexpr auto won = wonColumns<Special::regularitat, Special::muntanya, Special::metesVolants,
    Special::esprintsEspecials, Special::interVolta, Special::especial>();

/// What each language has always printed; in Basque all but the first are printed titles.
const std::map<QString, std::array<const char16_t*, 5>> names = {
    {"castella", {u"Regularidad", u"Montaña", u"Metas Volantes", u"Esprints Especiales", u"Inter Vuelta"}},
    {"catala", {u"Regularitat", u"Muntanya", u"Metes Volants", u"Esprints Especials", u"Inter Volta"}},
    {"ingles", {u"Regularity", u"Mountain", u"I put steering wheels", u"Esprints Special", u"Returned Inter"}},
    {"frances", {u"Régularité", u"Montagne", u"Objectifs volants", u"Esprints Spéciaux", u"Inter Retournée"}},
    {"euskera", {u"Erregulartasun"}},
    {"galego", {u"Regularidad", u"Montaña", u"Metas Volantes", u"Esprints Especiales", u"Inter Vuelta"}},
};

const std::map<Special, Title> basqueNames
    = {{Special::muntanya, Title::basqueMountain}, {Special::metesVolants, Title::basqueIntermediateSprints},
        {Special::esprintsEspecials, Title::basqueSpecialSprints}, {Special::interVolta, Title::basqueInterLap}};

QString nameOf(const ClassifiedRace& race, Special kind)
{
    if (kind == Special::especial)
        return race.record.nomClasEspecial;
    if (inBasque(race) && kind != Special::regularitat)
        return race.titles[basqueNames.at(kind)];
    const auto found = names.find(race.record.idiomaImpresio);
    return found == names.end() ? QString() : QString::fromUtf16(found->second[size_t(kind)]);
}

QString pointsWord(const RiderRow& row)
{
    return row.race.titles[Title::pts];
}

QString arrival(const RiderRow& row)
{
    return QString::number(row.race.arrivalOf(row.rider));
}

/// Behind the club's abbreviation stands its whole name, not the sponsor.
QString podiumClub(const RiderRow& row)
{
    const Rider& rider = row.rider;
    return row.race.record.byPrintedTeam<QString>(rider.publicitat,
        rider.club.trimmed() + u'/' + rider.publicitat.trimmed(),
        rider.abrClub.trimmed() + u'/' + rider.club.trimmed());
}

const RiderColumns placeAndBib = {{1, 3, figures, show::place}, {1, 1, words, show::tie}, {1, 4, figures, show::bib}};
const Column<RiderRow> name = {2, 25, words, show::name};

/// What the reports show of a rider.
struct Shown {
    RiderColumns complete;
    RiderColumns usual;
    RiderColumns withLicence;
    RiderColumns withPrize;
    RiderColumns official;
    RiderColumns twoColumns;
    RiderColumns summary;
    RiderColumns podium;
};

Shown columnsOf(const ClassifiedRace& race, Special kind)
{
    const WonColumns& of = won[size_t(kind)];
    const bool hasPasses = racedata::passColumnsOf(kind);
    const auto ofPasses = [&](const RiderColumns& columns) { return hasPasses ? columns : RiderColumns(); };
    // The mountain has a digit for each climb category, the others one for each place that scores.
    const int placesWidth
        = kind == Special::muntanya ? 5 : int(common::PointsScale::parse(race.record.puntsMetesVolants).points.size());

    const Column<RiderRow> points = {3, 3, figures, of.points};
    const Column<RiderRow> unit = {1, 0, words, pointsWord};
    const RiderColumns licence = {{2, 11, words, [](const RiderRow& row) { return row.rider.codiUCI; }}};
    const RiderColumns clubAndPoints
        = {{2, 20, words, show::name}, {1, 5, words, show::category}, clubColumn(race, 2, Joint::slash), points};
    const RiderColumns withSponsor = placeAndBib + RiderColumns{name, {1, 25, words, show::sponsor}};
    const RiderColumns sponsorAndPoints = withSponsor + RiderColumns{{1, 3, figures, of.points}};
    return {
        .complete = sponsorAndPoints + ofPasses({{1, placesWidth, words, of.places}})
            + RiderColumns{{hasPasses ? 2 : 3, 3, figures, arrival}},
        .usual = placeAndBib + clubAndPoints + RiderColumns{unit},
        .withLicence = placeAndBib + licence + clubAndPoints + RiderColumns{unit},
        .withPrize = placeAndBib + clubAndPoints + ofPasses({{4, 6, figures, of.prize}}),
        .official = sponsorAndPoints + ofPasses({{10, 6, figures, of.prize}}),
        .twoColumns = withSponsor + RiderColumns{points, unit},
        .summary = {{0, 3, figures, show::place}, {1, 1, words, show::tie}, {1, 4, figures, show::bib}, name,
            {1, 17, words, show::sponsor}, {2, 3, figures, of.points}, unit},
        .podium = placeAndBib + RiderColumns{name, {1, 0, words, podiumClub}},
    };
}

QStringList podiumHeading(const ClassifiedRace& race, const QString& title)
{
    return {inBasque(race) ? race.titles[Title::basquePodium] + u' ' + title
                           : u' ' + race.titles[Title::classificationOfRace] + " - " + title,
        posaGuions(1, 68)};
}

}

void escriureClassificacioPunts(LotInformes& lot, const ClassifiedRace& race, const PointsClassification& group)
{
    const PassColumns* passes = racedata::passColumnsOf(group.kind);
    const int most = passes ? 3 : 10;
    const QString title = nameOf(race, group.kind);
    const QString line = titled(race, Title::classification, title);
    const auto ruled = [&](int length) { return QStringList{line, posaGuions(1, length)}; };
    const QStringList heading = {inBasque(race) ? title : line, posaGuions(1, race.record.byPrintedTeam(89, 100, 93))};
    const QStringList podium = group.riders.empty() ? QStringList() : podiumHeading(race, title);

    const Shown columns = columnsOf(race, group.kind);
    const RiderText row = inColumns(columns.usual);
    const auto inBox = [summary = inColumns(columns.summary)](const RiderRow& rider) { return boxed(summary(rider)); };
    const auto winner = [&](const RiderRow& rider) {
        return winnerLabel(race, rider.number, title) + show::bib(rider).rightJustified(4) + u' '
            + show::name(rider).left(20);
    };
    const auto rows = rowsOf(race, group.riders);
    if (!rows.empty()) // nothing else stands on that sheet
        write(lot, rows, {{{Report::especials}, ruled(77), inColumns(columns.complete), everybody, {""}}});
    write(lot, rows,
        {
            {{Report::general}, heading, row, everybody, {""}},
            {{Report::generalReduida}, heading, row, most, {""}},
            {{Report::uci, Report::uciReduida}, heading, inColumns(columns.withLicence), everybody, {""}},
            {{Report::premis}, heading, inColumns(columns.withPrize), everybody, {""}},
            {{Report::acta}, ruled(76), inColumns(columns.official), everybody, {""}},
            {{Report::dosColumnes}, ruled(83), inColumns(columns.twoColumns), most, {""}},
            {{Report::resum}, {boxed(line), boxed(posaGuions(1, 64))}, inBox, 3, {boxed("")}},
            {{Report::podiums}, podium, inColumns(columns.podium), 3, {""}},
            {{Report::dadesCursa}, {}, winner, 3, {""}},
        });
    writeTable(lot, race, rows, title, group.kind);
    if (passes)
        for (const Rider& paid : group.riders)
            lot.totalPremis += paid.*passes->premi;
}

QStringList informeEspecials(const ClassifiedRace& race)
{
    LotInformes lot;
    for (const PointsClassification& group : race.byPoints)
        escriureClassificacioPunts(lot, race, group);
    return lot.lines(Report::especials);
}

}
