#include "printing/report_lines.h"

#include <gtest/gtest.h>

namespace printing {

TEST(ReportLines, TextsStandAtTheirStops)
{
    const struct {
        std::vector<ReportColumn> columns;
        const char* line;
    } cases[] = {
        {{{"ABC", 6}, {"X"}}, " ABC  X"},
        {{{"ABCDEFGH", 6}, {"X"}}, " ABCD X"},
        {{{"ABCDE", 6}, {"X"}}, " ABCDEX"},
        {{{"ABCDEFGH"}}, " ABCDEFGH"},
        {{{"1", 5}, {"", 9}, {"un nom molt llarg", 14}, {"3:27:41"}}, " 1       un n 3:27:41"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(posaColumnes(1, c.columns), c.line);
    EXPECT_EQ(posaColumnes(0, {{"ABC", 1}, {"X"}}), " X");
}

TEST(ReportLines, RaceNumbersAreFilledWithZerosAndCut)
{
    EXPECT_EQ(posaNumerosColumnes(2, 3, 2), "    01 02 03");
    EXPECT_TRUE(posaNumerosColumnes(0, 100, 2).endsWith(" 99 00"));
}

TEST(ReportLines, FittedTextsHaveTheirWidth)
{
    EXPECT_EQ(fittedLeft("Güell", 3) + fittedLeft("Güell", 7), "GüeGüell  ");
    EXPECT_EQ(fittedRight("1234", 3) + fittedRight("12", 4), "234  12");
}

}
