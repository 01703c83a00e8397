#include "platform/files/paths.h"
#include "printing/report_set.h"
#include "support/office.h"

namespace printing {

using ReportSets = test::Office;

TEST_F(ReportSets, EachWriterClearsAwayItsOwnFilesAndOwnsWhatItWroteLast)
{
    const common::Folders& folders = installation().folders();
    const auto write = [&](const char* writer, const char* owner, const QStringList& names) {
        ReportSet set(folders, writer, owner);
        for (const QString& name : names)
            set.add(name, {owner});
        set.putInPlace();
    };
    write("laps", "race", {"Voltes.txt", "Podiums.txt"});
    write("standings", "series", {"General.txt", "Equips.txt", "Podiums.txt"});
    write("standings", "series", {"General.txt", "Podiums.txt"});

    const auto written = WrittenReports::read(folders);
    const auto path = [&](const char* name) { return platform::joined(folders.impresio, name); };
    EXPECT_EQ(written.lines("race", 0, path("Voltes.txt")), QStringList("race"));
    EXPECT_EQ(written.lines("race", 0, path("Podiums.txt")), QStringList());
    EXPECT_EQ(written.lines("series", 0, path("Podiums.txt")), QStringList("series"));
    EXPECT_FALSE(platform::exists(path("Equips.txt")));
}

}
