#pragma once
#include "challenge/paper/standings_paper.h"
#include "printing/columns.h"

/// A rider's row in a printed list, and what its columns can show of him.
namespace challenge {

struct ListRow {
    const StandingsPaper& paper;
    const RiderStanding& rider;
    int place;
    bool tied;
    const RiderStanding& leader; ///< in the list's first row
    Strand strand;
    // Several reports print these, and they are costly to make.
    QString name;
    QString team;
    QString gap; ///< to the leader, in a series by time
    QString racePoints; ///< "012 005 000", in a series by points

    bool isFirst() const { return &rider == &leader; }
};

/// The general prize, that of his categories, and allowances: all but the prizes of the special classifications.
double prizeSum(const RiderStanding& rider);

std::vector<ListRow> rowsOf(const StandingsPaper& paper, const RiderList& list, Strand strand = Strand::general);

using ListColumns = printing::Columns<ListRow>;

/// For `linesOf`.
inline constexpr size_t allRows = SIZE_MAX;

/// Of the first rows: with a tie at their end the others who share that place are left out.
template <class Row>
QStringList linesOf(const printing::Columns<Row>& columns, const std::vector<Row>& rows, size_t most = allRows)
{
    QStringList lines;
    lines.reserve(qsizetype(std::min(most, rows.size())));
    for (size_t row = 0; row < rows.size() && row < most; ++row)
        lines.append(printing::rowOf(columns, rows[row]));
    return lines;
}

namespace show {

template <auto Member>
QString stored(const ListRow& row)
{
    return row.rider.*Member;
}

QString place(const ListRow& row);
/// ".-", and "*" behind it for a shared place.
QString placeMark(const ListRow& row);
QString bib(const ListRow& row);
QString name(const ListRow& row);
QString category(const ListRow& row);
/// Sponsor, or club and sponsor, as the race prints teams.
QString team(const ListRow& row);
QString dash(const ListRow& row);
QString prize(const ListRow& row);

QString points(const ListRow& row);
QString racePoints(const ListRow& row);
/// "02 01 00": how often he came first, second, third.
QString countback(const ListRow& row);
QString lastPlace(const ListRow& row);
/// Those he was entered for and neither left nor finished too late.
QString racesTakenPart(const ListRow& row);
/// A digit for each race: the course that he rode.
QString courses(const ListRow& row);

/// "-045"
QString fraction(const ListRow& row);
/// "a    1:15"; nothing for the first.
QString gap(const ListRow& row);
QString sumOfPlaces(const ListRow& row);
/// "-076"
QString bonusSeconds(const ListRow& row);

}

}
