#include "platform/files/paths.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "support/drives.h"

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

}
