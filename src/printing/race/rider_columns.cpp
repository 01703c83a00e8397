#include "printing/race/rider_columns.h"

#include "common/values/names.h"
#include "common/values/times.h"
#include "platform/text/numbers.h"
#include "printing/kind_rules.h"
#include "printing/report_lines.h"
#include "racedata/bibs/shared_bibs.h"
#include "racedata/categories/category_of_rider.h"
#include "racedata/ranking/classification.h"

namespace printing {

using common::RaceTime;

std::vector<RiderRow> rowsOf(const ClassifiedRace& race, const std::vector<racedata::Rider>& riders)
{
    std::map<int, std::vector<racedata::Rider>> teams;
    for (const racedata::Rider& rider : race.sharingBibs)
        teams[rider.dorsal].push_back(rider);

    std::vector<RiderRow> rows;
    rows.reserve(riders.size());
    for (const racedata::Rider& rider : riders) {
        const auto team = teams.find(rider.dorsal);
        rows.push_back({race, rider, riders.front(), int(rows.size()) + 1,
            team == teams.end() ? QString() : racedata::ajuntaNomsDorsal(team->second)});
    }
    return rows;
}

std::vector<racedata::Rider> everyRiderOf(const ClassifiedRace& race, const std::vector<racedata::Rider>& rows)
{
    if (!rules::oneRowForATeam.holdsFor(race.kind))
        return rows;
    std::vector<racedata::Rider> riders;
    std::set<int> bibs; // a selection may hold several of one team
    for (const racedata::Rider& team : rows) {
        if (!bibs.insert(team.dorsal).second)
            continue;
        for (const racedata::Rider& member : race.sharingBibs)
            if (member.dorsal == team.dorsal) {
                racedata::Rider& rider = riders.emplace_back(member);
                rider.retirat = team.retirat;
                rider.clasificacio = team.clasificacio;
                rider.voltes = team.voltes;
                rider.temps = team.temps;
                rider.tempsTotal = team.tempsTotal;
                rider.IRM = team.IRM;
                rider.ClasCat = team.ClasCat;
            }
    }
    return riders;
}

int classifiedIn(const std::vector<racedata::Rider>& riders)
{
    return int(std::ranges::count_if(
        riders, [](const racedata::Rider& rider) { return rider.retirat != racedata::Status::outsideLimit; }));
}

bool isUntimed(const ClassifiedRace& race)
{
    return rules::byPoints.holdsFor(race.kind) && !race.riders.empty()
        && RaceTime::storedOrZero(race.riders.front().tempsTotal).thousandths() == 0;
}

namespace {

constexpr int wholeSeconds = 8;

bool isLapped(const RiderRow& row)
{
    return show::hasGap(row) && show::gapUnit(row).isEmpty();
}

}

Title resultTitle(const ClassifiedRace& race)
{
    return isUntimed(race) ? Title::pointsOfPointsRace : Title::time;
}

QString fractionOf(common::RaceKind kind, int thousandths)
{
    if (!rules::timedInThousandths.holdsFor(kind))
        return {};
    const QString fraction = u'-' + QString::number(thousandths).rightJustified(3, u'0');
    return rules::isDownhill.holdsFor(kind) ? fraction : fraction.chopped(1);
}

int timeWidth(const ClassifiedRace& race)
{
    return wholeSeconds + int(fractionOf(race.kind, 0).size());
}

namespace show {

QString place(const RiderRow& row)
{
    return QString::number(row.rider.clasificacio);
}

QString tie(const RiderRow& row)
{
    return row.rider.exequo == "*" ? "*" : "";
}

QString limitMark(const RiderRow& row)
{
    return row.rider.retirat == racedata::Status::outsideLimit ? row.race.titles[Title::outsideLimitMark] : QString();
}

QString bib(const RiderRow& row)
{
    return QString::number(row.rider.dorsal);
}

QString licence(const RiderRow& row)
{
    return row.rider.llicencia;
}

QString identity(const RiderRow& row)
{
    return row.rider.DNI;
}

QString name(const RiderRow& row)
{
    return common::printedName(row.rider);
}

QString category(const RiderRow& row)
{
    return row.record().printedCategory(row.rider.categoria);
}

QString nation(const RiderRow& row)
{
    return row.rider.nacio;
}

QString sponsor(const RiderRow& row)
{
    return row.rider.publicitat;
}

QString birthYear(const RiderRow& row)
{
    const auto born = racedata::anyNaixement(row.rider.codiUCI);
    const int year = row.record().day().year();
    const bool likely = born && year - *born >= 5 && year - *born <= 99;
    return likely ? QString::number(*born) : "****";
}

QString competition(const RiderRow& row)
{
    return row.rider.competicion;
}

QString names(const RiderRow& row)
{
    return row.names;
}

QString timeOf(const QString& stored)
{
    return stored == common::noTime ? "--:--:--" : stored;
}

QString time(const RiderRow& row)
{
    if (isUntimed(row.race))
        return points(row);
    return timeOf(
        racedata::hasRiddenHeat(row.rider, row.race.kind) ? QString::fromUtf16(common::noTime) : row.rider.tempsTotal);
}

QString fraction(const RiderRow& row)
{
    return time(row) == row.rider.tempsTotal ? fractionOf(row.race.kind, row.rider.centesimesTotals) : QString();
}

QString timeWithFraction(const RiderRow& row)
{
    return time(row) + fraction(row);
}

QString timeOrLaps(const RiderRow& row)
{
    return isLapped(row) && !isUntimed(row.race) ? gap(row) : timeWithFraction(row);
}

QString pointsAndLaps(const RiderRow& row)
{
    return isLapped(row) ? points(row) + " (" + gap(row).trimmed() + u')' : points(row);
}

QString timeWithThousandths(const RiderRow& row)
{
    return time(row) + u'.' + QString::number(row.rider.centesimesTotals).rightJustified(3, u'0');
}

QString legs(const RiderRow& row)
{
    const QString& stored = row.rider.tempsTotals;
    const auto finish = RaceTime::stored(row.rider.temps);
    QStringList legs = stored.split('-', Qt::SkipEmptyParts);
    if (!finish || legs.size() < 2)
        return stored;
    RaceTime lastBegins;
    for (const QString& leg : legs.first(legs.size() - 1)) {
        const auto time = RaceTime::parse(leg);
        if (!time)
            return stored;
        lastBegins += *time;
    }
    if (*finish > lastBegins)
        legs.last() = (*finish - lastBegins).text();
    return legs.join('-') + u'-';
}

QString laps(const RiderRow& row)
{
    return QString::number(row.rider.voltes);
}

QString points(const RiderRow& row)
{
    return figure(row.race.pointsOf(row.rider));
}

QString gap(const RiderRow& row)
{
    return row.rider.diferencia;
}

QString gapUnit(const RiderRow& row)
{
    return row.rider.Unitats;
}

bool hasGap(const RiderRow& row)
{
    return row.number > 1 && !(row.rider.diferencia + row.rider.Unitats).trimmed().isEmpty();
}

bool isInTimeOfFirst(const RiderRow& row)
{
    return hasGap(row) && row.rider.diferencia.trimmed().isEmpty() && !isUntimed(row.race);
}

}

Column<RiderRow> clubColumn(const ClassifiedRace& race, int blanks, Joint joint, bool wide)
{
    const auto clubAndSponsor
        = [](const RiderRow& row) { return row.rider.club.trimmed() + u'/' + row.rider.publicitat.trimmed(); };
    const auto slashed
        = [](const RiderRow& row) { return row.rider.abrClub.trimmed() + u'/' + row.rider.publicitat.trimmed(); };
    const auto dashed
        = [](const RiderRow& row) { return row.rider.abrClub.trimmed() + u'-' + row.rider.publicitat.trimmed(); };
    return race.record.byPrintedTeam<Column<RiderRow>>(
        {blanks, 25, Fit::words, show::sponsor, wide ? Title::wideSponsorColumn : Title::sponsorColumn},
        {blanks, 40, Fit::words, clubAndSponsor, Title::clubAndSponsorColumn},
        {blanks, 29, Fit::words, joint == Joint::dash ? +dashed : +slashed, Title::abbreviationAndSponsorColumn});
}

QString money(double euros)
{
    return oneDecimal(euros) + " €";
}

QString figure(double number)
{
    return platform::decimalText(number, u',');
}

QString signedNumber(double number)
{
    return (number < 0 ? "" : " ") + platform::decimalText(number);
}

bool inBasque(const ClassifiedRace& race)
{
    return race.record.idiomaImpresio == "euskera";
}

QString printed(const ClassifiedRace& race, Title title)
{
    static const std::map<Title, Title> inBothLanguages = {{Title::raceClass, Title::basqueRaceClass},
        {Title::generalClassification, Title::basqueClassification},
        {Title::ridersClassified, Title::basqueRidersClassified}, {Title::date, Title::basqueDate},
        {Title::venue, Title::basqueVenue}, {Title::classificationOfRace, Title::basqueClassification},
        {Title::classification, Title::basqueClassification},
        {Title::teamClassification, Title::basqueTeamClassification},
        {Title::arrivedOutsideLimit, Title::basqueOutsideLimit}, {Title::withdrawnOrNotArrived, Title::basqueWithdrawn},
        {Title::average, Title::basqueAverage}, {Title::distance, Title::basqueDistance}};
    const auto both = inBothLanguages.find(title);
    return race.titles[inBasque(race) && both != inBothLanguages.end() ? both->second : title];
}

}
