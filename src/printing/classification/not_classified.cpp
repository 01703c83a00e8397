#include "printing/classification/classification_blocks.h"

#include "printing/kind_rules.h"
#include "printing/race/sections.h"

namespace printing {

namespace {

constexpr auto words = Fit::words;
constexpr auto figures = Fit::figures;

QString twoDashes(const RiderRow&)
{
    return "--";
}

/// Why he has no place, as far as it is known.
QString code(const RiderRow& row)
{
    return row.rider.IRM.isEmpty() ? "NDF" : row.rider.IRM;
}

QString storedCode(const RiderRow& row)
{
    return row.rider.IRM;
}

QString allowance(const RiderRow& row)
{
    return money(row.rider.premiDieta2);
}

bool isOutsideTheLimit(const RiderRow& row)
{
    return row.rider.retirat == racedata::Status::outsideLimit;
}

bool hasNotFinished(const RiderRow& row)
{
    return row.rider.retirat == racedata::Status::withdrawn || row.rider.retirat == racedata::Status::notArrived;
}

/// Behind the club's abbreviation stands its whole name, not the sponsor.
Column<RiderRow> club(const ClassifiedRace& race, int blanks, Joint joint)
{
    Column<RiderRow> column = clubColumn(race, blanks, joint);
    if (race.record.printedTeam() == common::PrintedTeam::abbreviationAndSponsor)
        column.shows = joint == Joint::dash
            ? [](const RiderRow& row) { return row.rider.abrClub.trimmed() + u'-' + row.rider.club.trimmed(); }
            : [](const RiderRow& row) { return row.rider.abrClub.trimmed() + u'/' + row.rider.club.trimmed(); };
    return column;
}

const RiderColumns dashesAndBib = {{2, 2, words, twoDashes}, {4, 4, figures, show::bib}};
const Column<RiderRow> name = {1, 20, words, show::name};
const Column<RiderRow> licence = {1, 12, words, show::licence};
const Column<RiderRow> category = {1, 5, figures, show::category};

/// `blanks` part category, nation and club.
RiderColumns licenceColumns(const ClassifiedRace& race, int blanks, Joint joint)
{
    return dashesAndBib
        + RiderColumns{
            licence, name, category, {blanks, 3, words, show::nation}, club(race, blanks, joint), {7, 0, words, code}};
}

const RiderColumns shortColumns
    = dashesAndBib + RiderColumns{name, category, {2, 25, words, show::sponsor}, {7, 0, words, code}};

QString lateRider(const RiderRow& row)
{
    return QString(3, u' ') + show::bib(row).rightJustified(4) + "  " + show::name(row);
}

const RiderColumns allowanceColumns = dashesAndBib
    + RiderColumns{
        name, category, {2, 25, words, show::sponsor}, {7, 3, words, storedCode}, {6, 7, figures, allowance}};

/// Both groups under their headings.
std::vector<Section> roadSections(
    const ClassifiedRace& race, const std::vector<Report>& reports, const RiderColumns& columns, int rule)
{
    const auto heading = [&](Title title) { return QStringList{"", u' ' + printed(race, title), posaGuions(1, rule)}; };
    return {
        {reports, heading(Title::withdrawnOrNotArrived), inColumns(columns), everybody, {}, hasNotFinished},
        {reports, heading(Title::arrivedOutsideLimit), lateRider, everybody, {""}, isOutsideTheLimit},
    };
}

}

void escriureDietes(LotInformes& lot, const ClassifiedRace& race)
{
    std::vector<racedata::Rider> paid;
    // Those outside the limit are paid with the classified ones.
    std::ranges::copy_if(race.notClassified, std::back_inserter(paid), [](const racedata::Rider& rider) {
        return rider.premiDieta2 > 0 && rider.retirat != racedata::Status::outsideLimit;
    });
    for (const racedata::Rider& rider : paid)
        lot.totalPremis += rider.premiDieta2;
    const bool areListed = rules::withCup.holdsFor(race.kind) && race.record.llistarRetirats;
    if (!paid.empty() && !areListed && !rules::oneRowForATeam.holdsFor(race.kind))
        write(lot, rowsOf(race, paid), {{{Report::premis}, {""}, inColumns(allowanceColumns)}});
}

void escriureNoClassificats(LotInformes& lot, const ClassifiedRace& race)
{
    const auto riders = rowsOf(race, race.notClassified);
    if (!rules::withCup.holdsFor(race.kind)) {
        write(lot, riders, roadSections(race, {Report::general, Report::generalReduida}, shortColumns, 83));
        write(lot, riders,
            roadSections(race, {Report::uci, Report::uciReduida}, licenceColumns(race, 2, Joint::slash), 80));
        write(lot, riders, {{{Report::premis}, {""}, lateRider, everybody, {""}, isOutsideTheLimit}});
        return;
    }

    if (rules::oneRowForATeam.holdsFor(race.kind))
        return;
    const RiderText licenceRow = inColumns(licenceColumns(race, 2, Joint::dash));
    write(lot, riders,
        {
            {{Report::general, Report::generalReduida}, {}, inColumns(shortColumns), everybody, {}, hasNotFinished},
            {{Report::uci, Report::uciReduida}, {}, licenceRow, everybody, {}, hasNotFinished},
            {{Report::premis}, {}, inColumns(allowanceColumns), everybody, {}, hasNotFinished},
        });
}

void escriureNoClassificats(
    LotInformes& lot, const ClassifiedRace& race, const std::vector<racedata::Rider>& riders, Report report)
{
    const auto rows = rowsOf(race, riders);
    const RiderColumns columns = licenceColumns(race, 1, Joint::slash);
    if (!rules::withCup.holdsFor(race.kind))
        write(lot, rows, roadSections(race, {report}, columns, 88));
    else if (!rules::oneRowForATeam.holdsFor(race.kind))
        write(lot, rows, {{{report}, {}, inColumns(columns), everybody, {}, hasNotFinished}});
}

}
