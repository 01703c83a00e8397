#include "printing/columns.h"

#include <gtest/gtest.h>

namespace printing {

TEST(ReportLine, FiguresAreNeverCut)
{
    const struct {
        const char* name;
        const char* euros;
        const char* line;
    } cases[] = {
        {"VIDAL", "50,0", "VIDAL       50,0 |"},
        {"VIDAL", "1500,0", "VIDAL     1500,0 |"},
        {"VIDAL I ROCA", "150,0", "VIDAL I    150,0 |"},
        {"VIDAL I ROCA", "123456,0", "VIDAL I 123456,0 |"},
        {"VIDAL I ROCA", "12345678,0", "VIDAL I 12345678,0 |"},
    };
    for (const auto& c : cases) {
        ReportLine line;
        line.addWords(0, 8, c.name);
        line.addFigures(2, 6, c.euros);
        line.addWords(1, 0, "|");
        EXPECT_EQ(line.text(), c.line);
    }
}

TEST(ReportLine, ColumnsBehindALongFigureAreInTheirPlaceAgain)
{
    ReportLine line;
    line.addFigures(0, 3, "12345");
    line.addWords(2, 4, "ab");
    line.addFigures(1, 4, "7");
    EXPECT_EQ(line.text(), "12345 ab     7");
}

TEST(Columns, TitlesStandOverThem)
{
    const Columns<int> columns
        = {{0, 4, Fit::figures, [](const int& n) { return QString::number(n); }, Title::bibColumn, 1},
            {2, 5, Fit::words, [](const int&) { return QString("llarga"); }, Title::nameColumn}};
    EXPECT_EQ(
        titlesOf(columns, [](Title title) { return title == Title::bibColumn ? QString("Dorsal") : QString("Nom"); }),
        " Dors Nom");
    EXPECT_EQ(rowOf(columns, 12), "  12  llarg");
}

}
