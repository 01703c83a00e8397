#include "printing/classification_blocks.h"

#include "common/scales.h"
#include "printing/sections.h"

namespace printing {

namespace {

using racedata::Rider;

constexpr auto words = Fit::words;
constexpr auto figures = Fit::figures;

template <auto Member>
QString numberOf(const RiderRow& row)
{
    return figure(row.rider.*Member);
}

template <auto Member>
double valueOf(const Rider& rider)
{
    return rider.*Member;
}

template <auto Member>
QString textOf(const RiderRow& row)
{
    return row.rider.*Member;
}

template <auto Member>
QString prizeOf(const RiderRow& row)
{
    return money(row.rider.*Member);
}

/// The columns of the registration list that belong to each classification. The regularity has
/// no places to show and no prizes.
const struct {
    PointsKind kind;
    QString (*points)(const RiderRow&);
    double (*value)(const Rider&);
    QString (*places)(const RiderRow&) = nullptr;
    QString (*prize)(const RiderRow&) = nullptr;
    double (*euros)(const Rider&) = nullptr;
} kinds[] = {
    {PointsKind::regularity, numberOf<&Rider::puntsRegularitat>, valueOf<&Rider::puntsRegularitat>},
    {PointsKind::mountain, numberOf<&Rider::puntsMunt>, valueOf<&Rider::puntsMunt>, textOf<&Rider::llocsCatPort>,
        prizeOf<&Rider::premiMuntaya>, valueOf<&Rider::premiMuntaya>},
    {PointsKind::intermediateSprints, numberOf<&Rider::puntsMV>, valueOf<&Rider::puntsMV>, textOf<&Rider::llocsMV>,
        prizeOf<&Rider::premiMetesVolants>, valueOf<&Rider::premiMetesVolants>},
    {PointsKind::specialSprints, numberOf<&Rider::puntsES>, valueOf<&Rider::puntsES>, textOf<&Rider::llocsES>,
        prizeOf<&Rider::premiEsprintEspecial>, valueOf<&Rider::premiEsprintEspecial>},
    {PointsKind::interLap, numberOf<&Rider::puntsIV>, valueOf<&Rider::puntsIV>, textOf<&Rider::llocsIV>,
        prizeOf<&Rider::premiInterVolta>, valueOf<&Rider::premiInterVolta>},
    {PointsKind::special, numberOf<&Rider::puntsCS>, valueOf<&Rider::puntsCS>, textOf<&Rider::llocsCS>,
        prizeOf<&Rider::premiClasEspecial>, valueOf<&Rider::premiClasEspecial>},
};

/// What each language has always printed; in Basque the printed titles from 307 on.
const std::map<QString, std::array<const char16_t*, 5>> names = {
    {"castella", {u"Regularidad", u"Montaña", u"Metas Volantes", u"Esprints Especiales", u"Inter Vuelta"}},
    {"catala", {u"Regularitat", u"Muntanya", u"Metes Volants", u"Esprints Especials", u"Inter Volta"}},
    {"ingles", {u"Regularity", u"Mountain", u"I put steering wheels", u"Esprints Special", u"Returned Inter"}},
    {"frances", {u"Régularité", u"Montagne", u"Objectifs volants", u"Esprints Spéciaux", u"Inter Retournée"}},
    {"euskera", {u"Erregulartasun"}},
    {"galego", {u"Regularidad", u"Montaña", u"Metas Volantes", u"Esprints Especiales", u"Inter Vuelta"}},
};

QString nameOf(const ClassifiedRace& race, PointsKind kind)
{
    if (kind == PointsKind::special)
        return race.record.nomClasEspecial;
    if (inBasque(race) && kind != PointsKind::regularity)
        return race.titles[306 + int(kind)];
    const auto found = names.find(race.record.idiomaImpresio);
    return found == names.end() ? QString() : QString::fromUtf16(found->second[size_t(kind)]);
}

QString pointsWord(const RiderRow& row)
{
    return row.race.titles[113];
}

QString arrival(const RiderRow& row)
{
    return QString::number(row.rider.arribada);
}

/// Behind the club's abbreviation stands its whole name, not the sponsor.
QString podiumClub(const RiderRow& row)
{
    const Rider& rider = row.rider;
    return byClubColumn<QString>(row.race, rider.publicitat, rider.club.trimmed() + u'/' + rider.publicitat.trimmed(),
        rider.abrClub.trimmed() + u'/' + rider.club.trimmed());
}

const RiderColumns placeAndBib = {{1, 3, figures, show::place}, {1, 1, words, show::tie}, {1, 4, figures, show::bib}};
const Column<RiderRow> name = {2, 25, words, show::name};

}

void escriureClassificacioPunts(LotInformes& lot, const ClassifiedRace& race, const PointsClassification& group)
{
    const auto& kind = kinds[size_t(group.kind)];
    const QString title = nameOf(race, group.kind);
    const bool regularity = group.kind == PointsKind::regularity;
    const int most = regularity ? 10 : 3;
    // The mountain has a digit for each climb category, the others one for each place that scores.
    const int placesWidth = group.kind == PointsKind::mountain
        ? 5
        : int(common::PointsScale::parse(race.record.puntsMetesVolants).points.size());

    const Column<RiderRow> points = {3, 3, figures, kind.points};
    const Column<RiderRow> unit = {1, 0, words, pointsWord};
    const RiderColumns club = {{1, 5, words, show::category}, clubColumn(race, 2, Joint::slash), points};
    const RiderColumns sponsor = {name, {1, 25, words, show::sponsor}};
    const RiderColumns shortName = {{2, 20, words, show::name}};

    RiderColumns complete = placeAndBib + sponsor + RiderColumns{{1, 3, figures, kind.points}};
    RiderColumns withPrizes = placeAndBib + shortName + club;
    RiderColumns official = placeAndBib + sponsor + RiderColumns{{1, 3, figures, kind.points}};
    if (kind.places)
        complete.push_back({1, placesWidth, words, kind.places});
    complete.push_back({kind.places ? 2 : 3, 3, figures, arrival});
    if (kind.prize) {
        withPrizes.push_back({4, 6, figures, kind.prize});
        official.push_back({10, 6, figures, kind.prize});
    }
    const RiderText row = inColumns(placeAndBib + shortName + club + RiderColumns{unit});
    const RiderText licenceRow = inColumns(placeAndBib
        + RiderColumns{{2, 11, words, [](const RiderRow& rider) { return rider.rider.codiUCI; }}} + shortName + club
        + RiderColumns{unit});
    const RiderText summaryRow = inColumns(RiderColumns{{0, 3, figures, show::place}, {1, 1, words, show::tie},
        {1, 4, figures, show::bib}, name, {1, 17, words, show::sponsor}, {2, 3, figures, kind.points}, unit});
    const auto winner = [&](const RiderRow& rider) {
        return winnerLabel(race, rider.number, title) + show::bib(rider).rightJustified(4) + u' '
            + show::name(rider).left(20);
    };

    const QString line = titled(race, 137, title);
    const auto ruled = [&](int length) { return QStringList{line, posaGuions(1, length)}; };
    const QStringList heading = {inBasque(race) ? title : line, posaGuions(1, byClubColumn(race, 89, 100, 93))};
    QStringList podium;
    if (!group.riders.empty())
        podium = {inBasque(race) ? race.titles[173] + u' ' + title : u' ' + race.titles[136] + " - " + title,
            posaGuions(1, 68)};

    const auto rows = rowsOf(race, group.riders);
    write(lot, rows,
        {
            {{Report::especials}, ruled(77), inColumns(complete), everybody, {""}},
            {{Report::general}, heading, row, everybody, {""}},
            {{Report::generalReduida}, heading, row, most, {""}},
            {{Report::uci, Report::uciReduida}, heading, licenceRow, everybody, {""}},
            {{Report::premis}, heading, inColumns(withPrizes), everybody, {""}},
            {{Report::acta}, ruled(76), inColumns(official), everybody, {""}},
            {{Report::dosColumnes}, ruled(83), inColumns(placeAndBib + sponsor + RiderColumns{points, unit}), most,
                {""}},
            {{Report::resum}, {boxed(line), boxed(posaGuions(1, 64))},
                [&](const RiderRow& rider) { return boxed(summaryRow(rider)); }, 3, {boxed("")}},
            {{Report::podiums}, podium, inColumns(placeAndBib + RiderColumns{name, {1, 0, words, podiumClub}}), 3,
                {""}},
            {{Report::dadesCursa}, {}, winner, 3, {""}},
        });
    writeTable(lot, race, rows, title, kind.value);
    if (kind.euros)
        for (const Rider& rider : group.riders)
            lot.totalPremis += kind.euros(rider);
}

QStringList informeEspecials(const ClassifiedRace& race)
{
    LotInformes lot;
    for (const PointsClassification& group : race.byPoints)
        escriureClassificacioPunts(lot, race, group);
    return lot.lines(Report::especials);
}

}
