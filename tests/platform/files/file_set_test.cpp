#include "platform/files/file_set.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "support/drives.h"

#include <gtest/gtest.h>

#include <thread>

namespace platform {

class FileSetTest : public testing::Test {
protected:
    void SetUp() override
    {
        test::Drives::clear();
        makeFolder("C:\\informes");
        for (const QString name : {"a.txt", "b.txt", "c.txt"})
            writeLines(joined("C:\\informes", name), {"old " + name});
    }

    /// Everything in the folder: "name: first line", hidden traces too.
    QStringList content() const
    {
        QStringList result;
        for (const QString& name : QDir(realPath("C:\\informes")).entryList(QDir::Files | QDir::Hidden, QDir::Name))
            result.append(name + ": " + readLines(joined("C:\\informes", name))->value(0));
        return result;
    }
};

TEST_F(FileSetTest, AllFilesAreReplacedTogether)
{
    FileSet files;
    files.add("C:\\informes\\A.TXT", {"Güell · 12 €", ""});
    files.add("C:\\informes\\new.txt", {});
    files.remove("C:\\informes\\c.txt");
    files.remove("C:\\informes\\never there.txt");
    files.putInPlace();
    EXPECT_EQ(content(), (QStringList{"a.txt: Güell · 12 €", "b.txt: old b.txt", "new.txt: "}));
}

TEST_F(FileSetTest, AFileThatLastsKeepsItsTimeUnlessItChanges)
{
    const QDateTime before = QDateTime::currentDateTime().addDays(-1);
    const auto changedAt
        = [](const char* name) { return QFileInfo(realPath(joined("C:\\informes", name))).lastModified(); };
    for (const char* name : {"a.txt", "b.txt"}) {
        QFile file(realPath(joined("C:\\informes", name)));
        ASSERT_TRUE(file.open(QIODevice::ReadWrite) && file.setFileTime(before, QFile::FileModificationTime));
    }
    FileSet files(FileSet::Kind::lasting);
    files.add("C:\\informes\\a.txt", {"old a.txt"});
    files.add("C:\\informes\\b.txt", {"new"});
    files.remove("C:\\informes\\c.txt");
    files.putInPlace();
    EXPECT_EQ(changedAt("a.txt"), before);
    EXPECT_GT(changedAt("b.txt"), before);
    EXPECT_EQ(content(), (QStringList{"a.txt: old a.txt", "b.txt: new"}));
}

TEST_F(FileSetTest, OneInTheWayLeavesAllAsTheyWere)
{
    const QStringList before = content();

    FileSet withoutFolder;
    withoutFolder.add("C:\\informes\\a.txt", {"new"});
    withoutFolder.add("C:\\nowhere\\b.txt", {"new"});
    EXPECT_THROW(withoutFolder.putInPlace(), Failure);
    EXPECT_EQ(content(), before);

    // The place to which the old file steps aside is taken: the set fails half way.
    makeFolder("C:\\informes\\.c.txt.old\\in use");
    FileSet taken;
    taken.add("C:\\informes\\new.txt", {"new"});
    taken.add("C:\\informes\\a.txt", {"new"});
    taken.remove("C:\\informes\\b.txt");
    taken.add("C:\\informes\\c.txt", {"new"});
    EXPECT_THROW(taken.putInPlace(), Failure);
    EXPECT_EQ(content(), before);
}

/// A power cut at any moment leaves what a reader would see then.
TEST_F(FileSetTest, NoFileIsMissingWhileItIsReplaced)
{
    std::jthread replacing([](const std::stop_token& enough) {
        while (!enough.stop_requested()) {
            FileSet files;
            for (const QString name : {"a.txt", "b.txt"})
                files.add(joined("C:\\informes", name), {"new"});
            files.putInPlace();
        }
    });
    const QString file = realPath("C:\\informes\\b.txt");
    for (int look = 0; look < 20'000; ++look)
        ASSERT_TRUE(QFile::exists(file)) << look;
}

}
