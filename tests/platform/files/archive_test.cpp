#include "platform/files/archive.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "support/drives.h"

#include <QFile>

#include <gtest/gtest.h>
#include <zip.h>

namespace platform {

class ArchiveTest : public testing::Test {
protected:
    void SetUp() override
    {
        test::Drives::clear();
        makeFolder("C:\\cursa\\fotos");
        makeFolder("C:\\cursa\\buida");
        makeFolder("C:\\copies");
        writeBytes("C:\\cursa\\Arribades d´À.txt", "u\r\n");
        writeBytes("C:\\cursa\\fotos\\meta.jpg", QByteArray(700000, 'x') + "fi");
    }

    /// As any program may make it: names are taken as they are.
    static QString foreign(const std::vector<QByteArray>& names, bool withLink = false)
    {
        const QString path = "C:\\copies\\aliena.zip";
        removeFile(path);
        zip_t* zip = zip_open(QFile::encodeName(realPath(path)).constData(), ZIP_CREATE, nullptr);
        for (const QByteArray& name : names) {
            const auto index = zip_file_add(
                zip, name.constData(), zip_source_buffer(zip, "dades", 5, 0), name.size() > 1 ? 0 : ZIP_FL_ENC_CP437);
            if (withLink)
                zip_file_set_external_attributes(zip, zip_uint64_t(index), 0, ZIP_OPSYS_UNIX, 0120777U << 16);
        }
        EXPECT_EQ(zip_close(zip), 0);
        return path;
    }

    const QString archive_ = "C:\\copies\\cursa.zip";
};

TEST_F(ArchiveTest, BringsBackTheFolderAsItWas)
{
    const QDateTime changed({2026, 5, 1}, {11, 30});
    QFile picture(realPath("C:\\cursa\\fotos\\meta.jpg"));
    ASSERT_TRUE(picture.open(QIODevice::ReadWrite) && picture.setFileTime(changed, QFile::FileModificationTime));
    picture.close();
    ASSERT_TRUE(pack("C:\\cursa", archive_));
    EXPECT_EQ(fileNames("C:\\copies"), QStringList("cursa.zip"));
    makeFolder("C:\\nova");
    ASSERT_TRUE(Archive(archive_).unpack("cursa", "C:\\nova"));
    EXPECT_EQ(folderNames("C:\\nova"), QStringList({"buida", "fotos"}));
    EXPECT_EQ(readBytes("C:\\nova\\Arribades d´À.txt"), "u\r\n");
    EXPECT_EQ(readBytes("C:\\nova\\fotos\\meta.jpg"), readBytes("C:\\cursa\\fotos\\meta.jpg"));
    EXPECT_EQ(QFileInfo(realPath("C:\\nova\\fotos\\meta.jpg")).lastModified(), changed);
}

TEST_F(ArchiveTest, AnOlderOneStaysWhenPackingIsGivenUpOrFails)
{
    writeBytes(archive_, "anterior");
    EXPECT_FALSE(pack("C:\\cursa", archive_, [](qint64, qint64) { return false; }));
    EXPECT_THROW(pack("C:\\no hi és", archive_), Failure);
    EXPECT_THROW(pack("C:\\cursa", "E:\\cursa.zip"), Failure);
    EXPECT_EQ(readBytes(archive_), "anterior");
    EXPECT_EQ(fileNames("C:\\copies"), QStringList("cursa.zip"));
}

TEST_F(ArchiveTest, DamageIsFoundBeforeAnythingIsTakenForWhole)
{
    pack("C:\\cursa", archive_);
    const QByteArray sound = *readBytes(archive_);
    makeFolder("C:\\nova");
    const auto unpacks = [&](const QByteArray& bytes) {
        writeBytes(archive_, bytes);
        Archive(archive_).unpack("cursa", "C:\\nova");
    };
    EXPECT_THROW(unpacks(sound.left(sound.size() / 2)), Failure);
    EXPECT_THROW(unpacks("cap arxiu"), Failure);

    QByteArray flipped = sound;
    flipped[sound.indexOf("meta.jpg") + 20] = char(flipped[sound.indexOf("meta.jpg") + 20] ^ 0x10);
    EXPECT_THROW(unpacks(flipped), Failure);

    // The list of contents says that the picture has ten bytes.
    QByteArray lying = sound;
    const qsizetype size = sound.lastIndexOf("meta.jpg") - QByteArray("cursa/fotos/").size() - 46 + 24;
    lying.replace(size, 4, QByteArray("\x0A\0\0\0", 4));
    EXPECT_THROW(unpacks(lying), Failure);
}

TEST_F(ArchiveTest, NoNameLeadsOutsideItsTarget)
{
    const std::vector<QByteArray> cases[] = {
        {"../x"},
        {"a/../../x"},
        {"a\\..\\..\\x"},
        {"/x"},
        {"C:\\x"},
        {"bona.txt", "a:b"},
        {"CURSA.MDB", "cursa.mdb"},
    };
    for (const auto& names : cases) {
        SCOPED_TRACE(names.back().constData());
        makeFolder("C:\\dins\\nova");
        EXPECT_THROW(Archive(foreign(names)).unpack({}, "C:\\dins\\nova"), Failure);
        EXPECT_EQ(folderNames("C:\\dins") + fileNames("C:\\dins") + fileNames("C:\\dins\\nova"), QStringList("nova"));
    }
    EXPECT_THROW(Archive(foreign({"enllaç"}, true)), Failure);
}

TEST_F(ArchiveTest, OpensWithItsPassword)
{
    const QString path = foreign({"secret.txt"});
    zip_t* zip = zip_open(QFile::encodeName(realPath(path)).constData(), 0, nullptr);
    zip_file_set_encryption(zip, 0, ZIP_EM_AES_256, "clau");
    ASSERT_EQ(zip_close(zip), 0);
    Archive archive(path);
    EXPECT_TRUE(archive.isEncrypted());
    EXPECT_THROW(archive.read("secret.txt"), Failure);
    archive.setPassword("clau");
    EXPECT_EQ(archive.read("secret.txt"), "dades");
}

TEST_F(ArchiveTest, ReadsTheNamesOfOldPrograms)
{
    // "À Í ñ" in the code of MS-DOS, with the whole path of the folder.
    const Archive old(foreign({"Brunvel\\Pruebas\\24-05-12 X\\\xB7 \xD6 \xA4.txt", "altres/a.txt"}));
    makeFolder("C:\\nova");
    old.unpack("Brunvel/Pruebas/24-05-12 X", "C:\\nova");
    EXPECT_EQ(fileNames("C:\\nova"), QStringList("À Í ñ.txt"));
}

}
