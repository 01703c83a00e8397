#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/locks.h"
#include "platform/files/paths.h"
#include "platform/texts.h"
#include "support/drives.h"
#include "support/killed.h"

#include <QFile>
#include <QLockFile>

#include <gtest/gtest.h>

namespace platform {

class Files : public testing::Test {
protected:
    void SetUp() override
    {
        test::Drives::clear();
        makeFolder("C:\\Brunvel\\datos");
    }
    const QString path_ = "C:\\Brunvel\\datos\\prova.dat";
};

TEST_F(Files, ItemsEndAtCommasAndLinesUnlessQuoted)
{
    const struct {
        const char* content;
        QStringList items;
    } cases[] = {
        {"", {}},
        {" 12 \r\nSUB23\r\n", {"12", "SUB23"}},
        {"a,b\r\n\"c,d\",e", {"a", "b", "c,d", "e"}},
        {"\r\n\r\nx\r\n", {"", "", "x"}},
        {"\"sense tancar", {"sense tancar"}},
        {"\"Bar \"\"El Pi\"\", S.L.\",\"\",\"\"\"\"", {"Bar \"El Pi\", S.L.", "", "\""}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(itemsOf(c.content), c.items) << c.content;
}

TEST_F(Files, TextsComeBackAsTheyWereWritten)
{
    const QStringList items
        = {"Güell i Mañà", "12 € – «prova»", "Vic, Osona", "Bar \"El Pi\"", "", " amb blancs ", "l·l"};
    writeItems(path_, items);
    EXPECT_EQ(readItems(path_), items);
    writeLines(path_, items);
    EXPECT_EQ(readLines(path_), items);
    QFile raw(realPath(path_));
    ASSERT_TRUE(raw.open(QIODevice::ReadOnly));
    EXPECT_TRUE(raw.readAll().startsWith("G\xFC"
                                         "ell i Ma\xF1\xE0\r\n12 \x80 \x96 \xAB"));
}

TEST_F(Files, AFileThatAnEditorHasSavedInUtf8IsReadAsSuch)
{
    writeBytes(path_,
        "\xEF\xBB\xBF"
        "12,Núria\r\n");
    EXPECT_EQ(readLines(path_), QStringList("12,Núria"));
    EXPECT_EQ(readItems(path_), QStringList({"12", "Núria"}));
}

TEST_F(Files, AMissingFileIsNothingAndAFolderInItsPlaceAFailure)
{
    EXPECT_EQ(readBytes(path_), std::nullopt);
    makeFolder(path_);
    EXPECT_THROW(readBytes(path_), Failure);
    EXPECT_THROW(writeBytes(path_, "x"), Failure);
}

TEST_F(Files, WhateverMomentTheProcessIsKilledTheFileIsWhole)
{
    const QByteArray contents[] = {QByteArray(300'000, 'a'), QByteArray(200'000, 'b')};
    writeBytes(path_, contents[0]);
    for (int moment = 1; moment <= 20; ++moment) {
        test::killedDuring(
            [&] {
                writeBytes(path_, contents[1]);
                writeBytes(path_, contents[0]);
            },
            moment);
        const auto found = readBytes(path_);
        ASSERT_TRUE(found == contents[0] || found == contents[1]) << "killed after " << moment << " ms";
    }
}

TEST_F(Files, OnAFullDiskTheOldFileStays)
{
    writeBytes(path_, "abans");
    const QString source = "C:\\Brunvel\\origen.dat";
    // A small file goes through the write buffer, a large one past it.
    for (const int size : {2'000, 100'000}) {
        SCOPED_TRACE(size);
        writeBytes(source, QByteArray(size, 'x'));
        const test::FullDisk full(1000);
        EXPECT_THROW(writeBytes(path_, QByteArray(size, 'x')), Failure);
        EXPECT_THROW(copyFile(source, path_), Failure);
    }
    EXPECT_EQ(readBytes(path_), QByteArray("abans"));
    EXPECT_EQ(fileNames("C:\\Brunvel\\datos"), QStringList("prova.dat"));
}

TEST_F(Files, ADriveThatIsAwayIsNamedWhateverWasToBeWrittenThere)
{
    const struct {
        const char* path;
        bool isAway;
    } cases[] = {{"E:\\Brunvel\\datos\\prova.dat", true}, {"C:\\Brunvel\\altres\\prova.dat", false}};
    for (const auto& [path, isAway] : cases) {
        SCOPED_TRACE(path);
        try {
            writeBytes(path, "x");
            ADD_FAILURE() << "there is no such folder";
        } catch (const Failure& failure) {
            EXPECT_EQ(failure.message() == text::driveSilent.with("E:"), isAway) << failure.message().toStdString();
        }
    }
}

TEST_F(Files, ALockIsFreeAlsoWhenItsOwnerWasKilledBeforeHeHadSignedOrCouldNotRemoveIt)
{
    writeBytes(path_, {});
    QLockFile owner(realPath(path_)), other(realPath(path_));
    EXPECT_TRUE(take(owner));
    EXPECT_FALSE(take(other)) << "while the owner lives";

    // The drive was unplugged when he let go.
    const QByteArray signature = *readBytes(path_);
    owner.unlock();
    writeBytes(path_, signature);
    EXPECT_TRUE(take(other));
    EXPECT_FALSE(take(owner));
}

TEST_F(Files, PathsAreMatchedWithoutRegardToCase)
{
    writeBytes(path_, "x");
    EXPECT_TRUE(exists("c:\\BRUNVEL\\Datos\\PROVA.DAT"));
    writeBytes("C:\\brunvel\\DATOS\\Prova.dat", "y");
    EXPECT_EQ(fileNames("C:\\Brunvel\\datos").size(), 1);
    move(path_, "C:\\Brunvel\\datos\\PROVA.dat");
    EXPECT_EQ(fileNames("C:\\Brunvel\\datos"), QStringList("PROVA.dat"));
}

TEST_F(Files, NothingIsMovedOverSomethingElse)
{
    writeBytes(path_, "x");
    writeBytes("C:\\Brunvel\\datos\\altre.dat", "y");
    EXPECT_THROW(move(path_, "C:\\Brunvel\\datos\\altre.dat"), Failure);
    EXPECT_EQ(readBytes("C:\\Brunvel\\datos\\altre.dat"), QByteArray("y"));
    EXPECT_TRUE(exists(path_));
}

TEST(FileNames, AreRefusedWhenSomeComputerCannotHoldThem)
{
    for (const char* good : {"26-04-19 Clàssica dels Ports", "Güell i Mañà l·l", "O'Brien", "a.b"})
        EXPECT_EQ(faultOfFileName(good), "") << good;
    for (const char* bad :
        {"", "  ", "../x", "a/b", "a\\b", "CON", "con.txt", "LPT1", "x.", ".x", "x ", "què?", "a\tb", "競輪", "C:x"})
        EXPECT_NE(faultOfFileName(bad), "") << bad;
    EXPECT_NE(faultOfFileName(QString(200, u'a')), "");
}

}
