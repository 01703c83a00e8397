#include "platform/files/files.h"
#include "platform/tables/csv.h"

#include <gtest/gtest.h>

namespace platform {

TEST(Csv, NoValueSlipsIntoTheNextColumn)
{
    struct Entry {
        int bib;
        QString team;
        double points;
    };
    const CsvColumns<Entry> columns
        = {{"Dorsal", &Entry::bib}, {"Equip", &Entry::team}, {"Punts, total", &Entry::points}, {"Tipus", "I"}};
    const std::vector<Entry> entries = {{1, "Vic, S.A.", 7.5}, {2, "Els \"Llamps\"", 12}, {3, "", 0}};

    const QStringList lines = csvTitles(columns) + csvRows(columns, entries);
    EXPECT_EQ(lines,
        QStringList({"Dorsal,Equip,\"Punts, total\",Tipus", "1,\"Vic, S.A.\",\"7,5\",I",
            "2,\"Els \"\"Llamps\"\"\",12,I", "3,,0,I"}));
    EXPECT_EQ(itemsOf(lines[2]), QStringList({"2", "Els \"Llamps\"", "12", "I"}));
}

TEST(Csv, QuotesCountOnlyAroundAWholeValue)
{
    const struct {
        const char* line;
        QStringList fields;
    } cases[] = {
        {R"(1, "Vic, S.A." ,"Els ""Llamps""",)", {"1", "Vic, S.A.", "Els \"Llamps\"", ""}},
        {R"(1,"La Roda,12345678Z,)", {"1", "\"La Roda", "12345678Z", ""}},
        {R"("Eq,"Equip" C.C.,"","Vic")", {"\"Eq", "\"Equip\" C.C.", "", "Vic"}},
    };
    for (const auto& [line, fields] : cases)
        EXPECT_EQ(csvFields(QString(line)), fields) << line;
}

}
