#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/ui/windows/window.h"
#include "support/desk/clerk.h"
#include "support/desk/desktop.h"
#include "support/desk/hands.h"

#include <QFile>

#include <gtest/gtest.h>

namespace platform {

class Documents : public testing::Test {
protected:
    void SetUp() override
    {
        makeFolder("C:\\informes");
        writeBytes(report_, "x");
    }

    const QString report_ = "C:\\informes\\Acta de la cursa.Txt";
    test::Desktop desktop_;
};

TEST_F(Documents, OpenInTheNamedProgramOrElseInTheComputersOwn)
{
    desktop_.programs = {"/usr/bin/reader"};
    openDocument(report_, "/usr/bin/reader");
    openDocument(report_, "/usr/bin/gone");
    const QString real = realPath(report_);
    EXPECT_EQ(desktop_.opened, QStringList({"/usr/bin/reader " + real, real}));
    EXPECT_THROW(openDocument("C:\\informes\\Podiums.txt"), Failure);
}

TEST_F(Documents, ThatNothingOpensStopNoWindowWhichHasOpenedSince)
{
    const QString programs = realPath("C:\\programes");
    makeFolder("C:\\programes");
    writeBytes("C:\\programes\\xdg-open", "#!/bin/sh\nexit 3\n");
    QFile::setPermissions(programs + "/xdg-open", QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    const QByteArray path = qgetenv("PATH");
    qputenv("PATH", programs.toLocal8Bit());

    struct : test::Clerk {
        void read(QWidget*, const QString& message) override { shown = message; }
        QString shown;
    } clerk;
    auto results = std::make_unique<Window>("FormClassificacions");
    Window clock("FormRavod");
    test::show(*results);
    EXPECT_TRUE(Desktop().open(QUrl::fromLocalFile(realPath(report_))));
    results.reset();
    test::show(clock);
    test::waitUntil([&] { return clock.said().contains("Acta de la cursa"); });

    clock.close();
    EXPECT_TRUE(Desktop().open(QUrl::fromLocalFile(realPath(report_))));
    test::waitUntil([&] { return clerk.shown.contains("Acta de la cursa"); });
    qputenv("PATH", path);
}

TEST_F(Documents, AMailCarriesOnlyAddresses)
{
    writeMail({.recipients = {"a@b.cat", " ", "--attach=x@y"}, .subject = "Clàssica", .attachment = report_});
    ASSERT_EQ(desktop_.mails.size(), 1);
    EXPECT_EQ(desktop_.mails[0].recipients, QStringList("a@b.cat"));
    EXPECT_EQ(desktop_.mails[0].attachment, realPath(report_));
}

TEST_F(Documents, AnAttachmentThatTheMailProgramLeavesOutIsTold)
{
    desktop_.hasMailProgram = false;
    const Mail mail{.recipients = {"a@b.cat"}, .subject = "1 & 2", .text = "Hola,\nadéu"};
    EXPECT_NO_THROW(writeMail(mail));
    EXPECT_EQ(
        QUrl(desktop_.opened.value(0)).toEncoded(), "mailto:a@b.cat?subject=1%20%26%202&body=Hola%2C%0D%0Aad%C3%A9u");
    Mail withFile = mail;
    withFile.attachment = report_;
    EXPECT_THROW(writeMail(withFile), Failure);
}

}
