#include "challenge/reports/list_columns.h"

#include "challenge/kind_rules.h"

namespace challenge {

using common::Title;
using platform::operator+;
using printing::posaGuions;
using enum printing::Fit;
using R = RiderStanding;

namespace {

bool hasLicences(Report report)
{
    return report == Report::generalUci || report == Report::reducedUci || report == Report::tiesUci;
}

// ---- Columns

// clang-format off
/// Who he is.
ListColumns riderColumns(Report report)
{
    if (report == Report::summary)
        return {{1, 3, figures, show::place}, {0, 3, words, show::placeMark}, {0, 4, figures, show::bib},
            {1, 20, words, show::name}, {1, 5, words, show::category}};
    if (report == Report::official)
        return {{0, 4, figures, show::place}, {0, 3, words, show::placeMark}, {1, 4, figures, show::bib},
            {2, 21, words, show::name}, {1, 12, words, show::stored<&R::llicencia>},
            {1, 12, words, show::stored<&R::DNI>}, {1, 5, figures, show::category}};
    if (report == Report::prizes)
        return {{0, 4, figures, show::place}, {0, 3, words, show::placeMark}, {1, 4, figures, show::bib},
            {2, 21, words, show::name}, {2, 5, figures, show::category}};
    if (hasLicences(report))
        return {{1, 4, figures, show::place}, {0, 3, words, show::placeMark}, {0, 4, figures, show::bib},
            {1, 12, figures, show::stored<&R::llicencia>}, {2, 23, words, show::name}, {1, 5, words, show::category}};
    return {{1, 4, figures, show::place}, {0, 3, words, show::placeMark}, {0, 4, figures, show::bib},
        {2, 22, words, show::name}, {1, 5, words, show::category}};
}
// clang-format on

ListColumns sponsorColumn(int blanks, int width)
{
    return {{blanks, width, words, show::stored<&R::publicitat>}};
}

ListColumns teamColumn(const StandingsPaper& paper)
{
    return {{2, paper.record.byPrintedTeam(25, 40, 29), words, show::team}};
}

ListColumns timeColumns(Report report, const StandingsPaper& paper, bool isGeneral)
{
    const auto time = show::stored<&R::tempsTotal>;
    const auto timeOrGap = [](const ListRow& row) { return row.isFirst() ? row.rider.tempsTotal : show::gap(row); };
    const auto timeOrBareGap = [](const ListRow& row) { return row.isFirst() ? row.rider.tempsTotal : row.gap; };
    const auto timeAfter = [&](int blanks) {
        return ListColumns{{blanks, 8, figures, time}, {0, 4, figures, show::fraction}};
    };
    const auto tieBreaks = [](int blanks) {
        return ListColumns{{blanks, 5, figures, show::sumOfPlaces}, {2, 4, figures, show::lastPlace},
            {0, 0, words, show::bonusSeconds}};
    };
    const ListColumns team = teamColumn(paper);
    const ListColumns nation = {{2, 3, words, show::stored<&R::nacio>}};
    switch (report) {
    case Report::ties:
        return team + timeAfter(2) + tieBreaks(3);
    case Report::generalUci:
        return nation + team + ListColumns{{3, 8, figures, time}, {2, 0, words, show::gap}};
    case Report::reducedUci:
        return team + ListColumns{{4, 9, figures, timeOrGap}};
    case Report::tiesUci:
        return nation + team + ListColumns{{1, 9, figures, timeOrGap}, {0, 4, figures, show::fraction}} + tieBreaks(2);
    case Report::summary:
        return sponsorColumn(2, 17) + ListColumns{{2, 8, figures, isGeneral ? +timeOrBareGap : time}};
    case Report::official:
        return sponsorColumn(1, 25) + timeAfter(2) + ListColumns{{1, 7, figures, show::prize}};
    case Report::prizes:
        return sponsorColumn(2, 25) + timeAfter(3) + ListColumns{{4, 7, figures, show::prize}};
    default:
        return team + timeAfter(2) + ListColumns{{1, 0, words, show::gap}};
    }
}

/// Behind the counters of places.
ListColumns tieBreakColumns(Report report, const StandingsPaper& paper)
{
    if (report == Report::tiesUci)
        return {{0, 1, words, show::dash}, {0, 4, figures, show::lastPlace}};
    const ListColumns columns = {{1, 1, words, show::dash}, {0, 4, figures, show::lastPlace}, {1, 1, words, show::dash},
        {1, 2, figures, show::racesTakenPart}};
    return mainCourse(paper.divided.record) == Course::any ? columns
                                                           : columns + ListColumns{{2, 0, words, show::courses}};
}

ListColumns pointsColumns(Report report, const StandingsPaper& paper, Strand strand)
{
    const bool ofCategory = strand == Strand::category;
    const auto pointsAfter = [](int blanks, int width = 4) {
        return ListColumns{{blanks, width, figures, show::points}};
    };
    const ListColumns team = (ofCategory ? sponsorColumn(2, 25) : teamColumn(paper)) + pointsAfter(1);
    const ListColumns races = {{1, 1, words, show::dash}, {1, 0, words, show::racePoints}};
    const int places = paper.settings().bestPlaces();
    const ListColumns countback = {{1, 1, words, show::dash}, {1, std::max(3 * places, 2), words, show::countback}};
    const auto uciPoints = [](const ListRow& row) { return "- " + QString::number(row.rider.puntsUCI); };
    switch (report) {
    case Report::general:
        if (ofCategory && rules::withUciPointsInStandings.holdsFor(paper.kind))
            return team + ListColumns{{1, 0, words, uciPoints}} + races;
        return team + races;
    case Report::ties:
    case Report::tiesUci:
        return team + countback + tieBreakColumns(report, paper);
    case Report::summary:
        return sponsorColumn(2, 17) + pointsAfter(ofCategory ? 5 : 6);
    case Report::official:
        return sponsorColumn(1, 25) + pointsAfter(2, 3) + ListColumns{{1, 7, figures, show::prize}};
    case Report::prizes:
        return sponsorColumn(2, 25) + pointsAfter(3, 3) + ListColumns{{4, 7, figures, show::prize}};
    default:
        return team + races;
    }
}

// ---- Titles

/// A title, and the position behind which the next one begins.
struct Stop {
    Title title;
    int stop = 0;
};
using Stops = std::vector<Stop>;

struct Heading {
    int dashes;
    Stops stops;
    QString behind = {}; ///< the last title
};

// clang-format off
constexpr Title sponsor = Title::sponsorColumn, club = Title::clubAndSponsorColumn,
    abbreviation = Title::abbreviationAndSponsorColumn, category = Title::categoryColumn, nation = Title::nationColumn,
    time = Title::time, pts = Title::pts, gap = Title::gapColumn, last = Title::lastPlaceColumn;

const Stops plain = {{Title::placeColumn, 9}, {Title::bibColumn, 14}, {Title::nameColumn, 37}, {category, 44}};
const Stops licensed = {{Title::placeColumn, 9}, {Title::bibColumn, 14}, {Title::licenceColumn, 27}, {Title::nameColumn, 51}};
const Stops official = {{Title::placeColumn, 9}, {Title::bibColumn, 14}, {Title::nameColumn, 36}, {Title::licenceColumn, 49},
    {Title::number, 62}, {category, 68}};

Heading timeHeading(Report report, const StandingsPaper& paper)
{
    switch (report) {
    case Report::ties:
        return paper.record.byPrintedTeam<Heading>(
            {100, plain + Stops{{sponsor, 71}, {time, 86}, {pts, 91}, {last}}},
            {127, plain + Stops{{club, 71}, {time, 101}, {pts, 106}, {last}}},
            {112, plain + Stops{{abbreviation, 75}, {time, 90}, {pts, 105}, {last}}});
    case Report::tiesUci:
        return paper.record.byPrintedTeam<Heading>(
            {118, licensed + Stops{{category, 57}, {nation, 63}, {sponsor, 90}, {time, 105}, {pts, 109}, {last}}},
            {127, licensed + Stops{{category, 58}, {club, 100}, {time, 114}, {pts, 119}, {last}}},
            {116, licensed + Stops{{category, 58}, {abbreviation, 89}, {time, 103}, {pts, 108}, {last}}});
    case Report::generalUci:
    case Report::reducedUci:
        return paper.record.byPrintedTeam<Heading>(
            {109, licensed + Stops{{category, 57}, {nation, 63}, {sponsor, 93}, {time}}},
            {111, licensed + Stops{{category, 58}, {club, 103}, {time}}},
            {104, licensed + Stops{{category, 57}, {nation, 63}, {abbreviation, 97}, {time}}});
    case Report::official:
        return {114, official + Stops{{sponsor, 95}, {time, 109}, {Title::prizesColumn}}};
    case Report::prizes:
        return {95, plain + Stops{{sponsor, 72}, {time, 88}, {Title::prizeColumn}}};
    default:
        return paper.record.byPrintedTeam<Heading>(
            {92, plain + Stops{{sponsor, 71}, {time, 89}, {gap}}},
            {107, plain + Stops{{club, 86}, {time, 104}, {gap}}},
            {98, plain + Stops{{abbreviation, 75}, {time, 93}, {gap}}});
    }
}

Heading pointsHeading(Report report, const StandingsPaper& paper)
{
    const int races = paper.races();
    const int places = paper.settings().bestPlaces();
    const QString raceNumbers = printing::posaNumerosColumnes(1, races, 3);
    const QString placeNumbers = printing::posaNumerosColumnes(1, places, 2);
    const Title team = paper.record.byPrintedTeam(sponsor, club, abbreviation);
    const Stops ordinary = plain + Stops{{team, paper.record.byPrintedTeam(71, 86, 75)}, {pts}};
    const auto withLicence = [&](Title teamTitle) {
        return licensed + Stops{{category, 58}, {teamTitle, paper.record.byPrintedTeam(85, 100, 89)}, {pts}};
    };
    const bool withUciPoints = report == Report::general && rules::withUciPointsInStandings.holdsFor(paper.kind);
    switch (report) {
    case Report::ties:
        return {paper.record.byPrintedTeam(87, 102, 91) + 3 * places, ordinary, placeNumbers + "  UlCls Part"};
    case Report::tiesUci:
        return {paper.record.byPrintedTeam(95, 110, 99) + 3 * places, withLicence(sponsor),
            placeNumbers + "   " + paper.titles[Title::placeColumn]};
    case Report::generalUci:
    case Report::reducedUci:
        return {paper.record.byPrintedTeam(89, 104, 93) + 4 * races, withLicence(team), u' ' + raceNumbers};
    case Report::official:
        return {98, official + Stops{{sponsor, 94}, {Title::points, 101}, {Title::prizeColumn}}};
    case Report::prizes:
        return {77, plain + Stops{{sponsor, 72}, {pts, 81}, {Title::prizesColumn}}};
    default:
        return {paper.record.byPrintedTeam(75, 90, 80) + 4 * (races + withUciPoints), ordinary,
            withUciPoints ? " Bon" + raceNumbers : raceNumbers};
    }
}
// clang-format on

}

ListColumns listColumns(Report report, const StandingsPaper& paper, Strand strand, bool isGeneral)
{
    return riderColumns(report)
        + (paper.isByTime() ? timeColumns(report, paper, isGeneral) : pointsColumns(report, paper, strand));
}

ListColumns columnsWithoutPlace(const StandingsPaper& paper)
{
    const int result = paper.isByTime() ? 15 : 6; // the time or the points that the others have here
    return ListColumns{{3, 4, words, show::dash}, {1, 4, figures, show::bib}, {2, 21, words, show::name},
               {2, 5, figures, show::category}}
    + sponsorColumn(2, 25) + ListColumns{{result + 4, 7, figures, show::prize}};
}

QString titleLine(const StandingsPaper& paper, Title label, const QString& title)
{
    return u' ' + paper.titles[label] + " : " + title.trimmed();
}

QStringList listHeading(Report report, const StandingsPaper& paper, const QString& title)
{
    const QString named = titleLine(paper, Title::classification, title);
    if (report == Report::summary)
        return {named, posaGuions(1, 65)};

    const Heading heading = paper.isByTime() ? timeHeading(report, paper) : pointsHeading(report, paper);
    std::vector<printing::ReportColumn> texts;
    for (const Stop& stop : heading.stops)
        texts.push_back({paper.titles[stop.title], stop.stop});
    const QString titles = printing::posaColumnes(1, texts) + heading.behind;
    const QString rule = posaGuions(1, heading.dashes);
    if (report == Report::official)
        return {"", titles, rule};
    if (report == Report::prizes && !paper.isByTime())
        return {titles, rule};
    return {named, rule, titles, rule};
}

}
