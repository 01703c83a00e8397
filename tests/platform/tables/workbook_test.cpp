#include "platform/tables/workbook.h"

#include "platform/failure.h"
#include "platform/files/paths.h"
#include "support/printed.h"
#include "support/reading/sheets.h"

#include <gtest/gtest.h>

namespace platform {

TEST(Workbook, TextsStayTextsAndAFailureKeepsTheOldFile)
{
    makeFolder("C:\\Llibres");
    const QString path = "C:\\Llibres\\Inscripció.xlsx";
    const QStringList headings = {"club", "dos  blancs", "llicència"};
    const QStringList odd = {"=1+1", "", "007", "Güell & <Mañà>", " @A1"};
    writeWorkbook(path, {"Equips", headings, {{"first"}}});
    writeWorkbook(path, {"Equips", headings, {odd}});
    EXPECT_EQ(test::rowsOfWorkbook(path), std::vector({headings, odd}));

    EXPECT_THROW(writeWorkbook(path, {"Equips", headings, {{QString(40000, u'x')}}}), Failure);
    EXPECT_THROW(writeWorkbook("C:\\Enlloc\\Inscripció.xlsx", {"Equips", headings, {}}), Failure);
    EXPECT_EQ(test::rowsOfWorkbook(path), std::vector({headings, odd}));
    EXPECT_EQ(fileNames("C:\\Llibres"), QStringList("Inscripció.xlsx"));
}

}
