#include "platform/net/ftp.h"

#include "platform/files/files.h"
#include "platform/net/secret.h"
#include "platform/texts.h"
#include "support/devices/ftp_server.h"
#include "support/printed.h"

#include <gtest/gtest.h>

namespace platform {

using Kind = test::FtpServer::Kind;

namespace {

QString described(const RemoteFile& file)
{
    return file.isFolder ? file.name + '/' : QString("%1 %2").arg(file.name).arg(file.size);
}

}

TEST(Ftp, ListsAndUploadsPlainAndEncrypted)
{
    for (const Kind kind : {Kind::plain, Kind::encrypted, Kind::withoutMlsd}) {
        SCOPED_TRACE(int(kind));
        const test::FtpServer server(kind);
        FtpSession session(server.account());
        const QByteArray content = QByteArray("\r\n\0\xFF", 4).repeated(100'000);

        EXPECT_EQ(session.logIn(), "/");
        session.upload(content, "/web", "Clàssica #1; 50%.pdf");

        EXPECT_EQ(readBytes(server.file("web/Clàssica #1; 50%.pdf")), content);
        EXPECT_EQ(described(session.list("/web").at(0)), "Clàssica #1; 50%.pdf 400000");
        EXPECT_EQ(described(session.list("/").at(0)), "web/");
        try {
            session.upload(content, "/nowhere", "a.pdf");
            ADD_FAILURE();
        } catch (const Failure& failure) {
            EXPECT_FALSE(dynamic_cast<const FtpLinkFailure*>(&failure));
        }
    }
}

TEST(Ftp, NeitherAWrongPasswordNorAnUnknownCertificateGetsIn)
{
    const test::FtpServer server(Kind::encrypted);
    FtpAccount wrong = server.account(), untrusting = server.account();
    wrong.password = "other";
    untrusting.trustedCertificates.clear();
    for (const auto& [account, reason] :
        {std::pair{wrong, text::serverRefusesAccount}, {untrusting, text::serverNotTrusted}}) {
        try {
            FtpSession{account}.logIn();
            ADD_FAILURE() << QString(reason).toStdString();
        } catch (const FtpLinkFailure& failure) {
            EXPECT_EQ(failure.message(), reason);
        }
    }
}

TEST(Ftp, AnAddressThatAsksForEncryptionNeverConnectsInTheClear)
{
    const test::FtpServer server(Kind::plain);
    FtpAccount account = server.account();
    account.server.prepend("ftps://");
    EXPECT_THROW(FtpSession{account}.logIn(), FtpLinkFailure);
}

TEST(Ftp, AServerThatDiesOrFallsSilentInAnUploadIsAFailure)
{
    for (const Kind kind : {Kind::diesInUpload, Kind::stallsInUpload}) {
        const test::FtpServer server(kind);
        FtpAccount account = server.account();
        account.patience = std::chrono::seconds(2);
        FtpSession session(account);
        EXPECT_THROW(session.upload(QByteArray(1000, 'x'), "/web", "a.pdf"), FtpLinkFailure);
    }
}

TEST(Ftp, ReadsTheListingsOfAllServers)
{
    const std::pair<const char*, const char*> cases[] = {
        {"Size=1536;Type=file;modify=20240501100000.5; a b.pdf", "a b.pdf 1536 2024-05-01 10:00"},
        {"-rw-r--r--   1 12   34   1536 Dec 31 23:59 7 Jan 12 2020 x", "7 Jan 12 2020 x 1536 2025-12-31 23:59"},
        {"drwxr-xr-x 2 club club 4096 May  1  2019 old races", "old races/ 2019-05-01 00:00"},
        {"lrwxrwxrwx 1 club club 11 Jan  2 08:00 www -> public_html", "www/ 2026-01-02 08:00"},
        {"05-01-24  01:05PM       <DIR>          web site", "web site/ 2024-05-01 13:05"},
        {"total 8\r\ntype=cdir; /web\r\ndrwxr-xr-x 2 a b 4096 May  1  2019 ..", ""},
    };
    for (const auto& [line, expected] : cases) {
        QString found;
        for (const RemoteFile& file : filesOfListing(line + QByteArray("\r\n"), QDate(2026, 1, 5)))
            found += described(file) + file.changed.toString(" yyyy-MM-dd HH:mm");
        EXPECT_EQ(found, expected);
    }
}

TEST(Secret, OpensOnlyWithTheUsersOwnKey)
{
    const QTemporaryDir mine, somebodyElses;
    qputenv("XDG_CONFIG_HOME", mine.path().toUtf8());
    const QString stored = protectedSecret("contraseña,1");
    EXPECT_FALSE(
        stored.contains("contra") || QByteArray::fromBase64(stored.section(u'}', 1).toUtf8()).contains("contra"));
    EXPECT_EQ(revealedSecret(stored), "contraseña,1");
    EXPECT_EQ(revealedSecret("plain as ever"), "plain as ever");
    EXPECT_FALSE(QFile::permissions(mine.filePath("tascor/secret.key")) & (QFile::ReadGroup | QFile::ReadOther));

    qputenv("XDG_CONFIG_HOME", somebodyElses.path().toUtf8());
    EXPECT_EQ(revealedSecret(stored), "");
    protectedSecret("his");
    EXPECT_EQ(revealedSecret(stored), "");
    qunsetenv("XDG_CONFIG_HOME");
}

}
