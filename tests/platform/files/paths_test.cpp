#include "platform/files/paths.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/leftovers.h"
#include "support/drives.h"

#include <QDir>

#include <gtest/gtest.h>

namespace platform {

TEST(BuildFolder, IsThereWithAllItsFilesOrNotAtAll)
{
    test::Drives::clear();
    makeFolder("C:\\llista");
    buildFolder("C:\\llista\\sencera", [](const QString& aside) {
        writeBytes(joined(aside, "a.txt"), "a");
        EXPECT_EQ(folderNames("C:\\llista"), QStringList());
        writeBytes(joined(aside, "b.txt"), "b");
    });
    EXPECT_EQ(fileNames("C:\\llista\\sencera"), QStringList({"a.txt", "b.txt"}));

    const auto breakOff = [](const QString& aside) {
        writeBytes(joined(aside, "a.txt"), "a");
        throw Failure("El disc és ple");
    };
    EXPECT_THROW(buildFolder("C:\\llista\\trencada", breakOff), Failure);
    EXPECT_THROW(buildFolder("C:\\llista\\SENCERA", [](const QString&) { FAIL() << "There is one already"; }), Failure);
    EXPECT_EQ(folderNames("C:\\llista"), QStringList("sencera"));
}

TEST(Leftovers, GoWhenTheyAreNobodysAnyMore)
{
    test::Drives::clear();
    makeFolder("C:\\cursa\\.0123456789abcdef.new");
    makeFolder("C:\\cursa\\.26-04-19 Cursa.removed");
    const QStringList kept = {"1.old", "Llista.new", "notes.txt", "notes.txt.BackUp", "volta.dat"};
    for (const QString& name : kept + QStringList{".volta.dat.new", ".volta.dat.old"})
        writeBytes(joined("C:\\cursa", name), "x");
    const auto left = [] {
        return QDir(realPath("C:\\cursa"))
            .entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot, QDir::Name | QDir::IgnoreCase);
    };
    removeLeftovers("C:\\cursa");
    EXPECT_EQ(left().size(), kept.size() + 4) << "somebody may be at work";
    removeLeftovers("C:\\cursa", QDateTime::currentDateTime().addDays(2));
    EXPECT_EQ(left(), kept);
}

TEST(Leftovers, AFolderWhosePlaceWasNeverTakenComesBack)
{
    test::Drives::clear();
    for (const QString folder : {"C:\\.26-04-19 Cursa.old", "C:\\.26-05-03 Volta.old", "C:\\26-05-03 Volta"}) {
        makeFolder(folder);
        writeBytes(joined(folder, "volta.dat"), folder.toUtf8());
    }
    removeLeftovers("C:", QDateTime::currentDateTime().addDays(2));
    EXPECT_EQ(readBytes("C:\\26-04-19 Cursa\\volta.dat"), "C:\\.26-04-19 Cursa.old");
    EXPECT_EQ(readBytes("C:\\26-05-03 Volta\\volta.dat"), "C:\\26-05-03 Volta");
    EXPECT_FALSE(exists("C:\\.26-05-03 Volta.old"));
}

}
