#pragma once
#include <QStringList>

#include <vector>

/// A list as a public screen shows it: columns and rows as data, made where no window is.
namespace screens {

/// What stands in a column. It decides type and side, and which column gives way when there is little room.
enum class Part {
    place, ///< "6", "6*" when tied, "FC 56" after the time limit
    bib,
    name, ///< "Basagoitia, Iker"; takes the room that is left, is narrowed and then cut
    detail, ///< category, club; left out where the name would not fit
    time, ///< "00:24:31"
    fraction, ///< "18", small and close to the time before it
    gap, ///< "+1:05"
    figure, ///< laps, points
};

struct ScreenColumn {
    QString title;
    Part part;

    bool operator==(const ScreenColumn&) const = default;
};

struct ScreenRow {
    enum class Mark { none, leader, found };

    QStringList cells; ///< one for each column
    Mark mark = Mark::none;

    bool operator==(const ScreenRow&) const = default;
};

struct ScreenTable {
    std::vector<ScreenColumn> columns;
    std::vector<ScreenRow> rows;

    bool operator==(const ScreenTable&) const = default;
};

}
