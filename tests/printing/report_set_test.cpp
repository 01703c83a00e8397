#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "printing/report_set.h"
#include "support/office.h"

#include <future>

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
    EXPECT_TRUE(written.isOthers("race", path("Podiums.txt")));
    EXPECT_FALSE(written.isOthers("series", path("Podiums.txt")));
    EXPECT_FALSE(platform::exists(path("Equips.txt")));
}

TEST_F(ReportSets, TwoComputersThatWriteAtOnceLeaveThoseOfOne)
{
    const common::Folders& folders = installation().folders();
    const QStringList names = {"General.txt", "Equips.txt", "Podiums.txt"};
    const auto writeOften = [&](const QString& owner) {
        return std::async(std::launch::async, [&folders, &names, owner] {
            ReportSet set(folders, "classification", owner);
            for (const QString& name : names)
                set.add(name, {owner});
            for (int time = 0; time < 20; ++time)
                set.putInPlace();
        });
    };
    auto one = writeOften("one"), other = writeOften("other");
    EXPECT_NO_THROW(one.get());
    EXPECT_NO_THROW(other.get());
    const QString last = platform::readLines(platform::joined(folders.impresio, names[0]))->first();
    for (const QString& name : names)
        EXPECT_EQ(
            WrittenReports::read(folders).lines(last, 0, platform::joined(folders.impresio, name)), QStringList(last));
}

}
