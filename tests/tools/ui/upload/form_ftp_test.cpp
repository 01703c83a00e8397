#include "tools/ui/upload/form_ftp.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/texts.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "support/devices/ftp_server.h"
#include "support/office.h"
#include "tools/texts.h"
#include "tools/upload/upload_settings.h"

#include <QTimer>

namespace tools {

using namespace test;
using Kind = FtpServer::Kind;

class Upload : public Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        qputenv("XDG_CONFIG_HOME", platform::realPath("H:\\config").toUtf8());
        const platform::FtpAccount account = server_.account();
        platform::writeLines(settings_, {account.server, account.user, account.password, "GEN"});
        platform::writeBytes("C:\\Brunvel\\impresion\\GeneralWEB.htm", "general");
        window_.emplace(installation().folders());
        show(*window_);
    }
    void TearDown() override { qunsetenv("XDG_CONFIG_HOME"); }

    QString shown(const QString& label) { return control<QLabel>(*window_, label).text(); }
    QStringList listed()
    {
        QStringList lines;
        const QAbstractItemModel* rows = control<QTableView>(*window_, "ListView1").model();
        for (int row = 0; row < rows->rowCount(); ++row)
            lines.append(
                (rows->index(row, 0).data().toString() + ' ' + rows->index(row, 1).data().toString()).trimmed());
        return lines;
    }
    void connectTo(const QString& folder)
    {
        click(*window_, "cmdConectar");
        waitUntil([&] { return shown("folder") == folder; });
    }
    void enter(int row, const QString& folder)
    {
        control<platform::Grid>(*window_, "ListView1").goTo(row);
        type(*window_, "ListView1", "\n");
        waitUntil([&] { return shown("folder") == folder; });
    }
    void waitForUploads()
    {
        waitUntil([this] { return !find(*window_, "uploadLamp")->property("on").toBool(); });
    }
    /// The interval has gone by, and the live page reads so.
    void tick(const QByteArray& page)
    {
        if (!page.isEmpty())
            platform::writeBytes("C:\\Brunvel\\impresion\\ClasificacioWEB.htm", page);
        QTimer* timer = window_->findChild<QTimer*>("Timer1");
        ASSERT_TRUE(timer->isActive());
        QTimerEvent due(timer->timerId());
        QCoreApplication::sendEvent(timer, &due);
        waitForUploads();
    }
    std::optional<QByteArray> livePage() const { return platform::readBytes(server_.file("web/ClasificacioWEB.htm")); }

    const QString settings_ = "C:\\Brunvel\\nomFTP.txt";
    Clerk clerk_;
    FtpServer server_;
    std::optional<FormFTP> window_;
};

TEST_F(Upload, ADocumentGoesIntoTheChosenFolderWithTheGeneralPage)
{
    const QString document = "C:\\Brunvel\\copias\\acta.pdf";
    platform::writeBytes(document, QByteArray(1536, 'x'));
    connectTo("/");
    enter(1, "/web");
    for (int times = 0; times < 2; ++times) {
        clerk_.chooses(text::ftpUploadFile, platform::realPath(document));
        click(*window_, "Command3");
        waitForUploads();
    }
    EXPECT_EQ(listed(), (QStringList{text::ftpLevelUp, "acta.pdf 1,5 Kb", "GeneralWEB.htm 0,01 Kb"}));
    EXPECT_EQ(platform::readBytes(server_.file("web/GeneralWEB.htm")), "general");

    click(*window_, "CmdDesconectar");
    EXPECT_FALSE(find(*window_, "Command3")->isEnabled());
    connectTo("/web");
    click(*window_, "Command2");

    show(window_.emplace(installation().folders()));
    connectTo("/web");
    enter(0, "/");
}

TEST_F(Upload, AutomaticModeNamesWhatFailsAndGoesOnWhenTheServerIsBack)
{
    connectTo("/");
    enter(1, "/web");
    clerk_.chooses(text::ftpUploadFile, platform::realPath("C:\\Brunvel\\copias\\gone.pdf"));
    click(*window_, "Command3");
    waitForUploads();
    EXPECT_TRUE(shown("status").startsWith(text::ftpNotUploaded.with("gone.pdf") + '\n'))
        << "the general page, which did go up, hides it";

    click(*window_, "Command1(0)");
    for (const char* general : {"ticked", "not ticked"}) {
        tick({});
        EXPECT_TRUE(shown("status").startsWith("GeneralWEB.htm")) << "all that a time trial writes; " << general;
        click(*window_, "withGeneral");
    }
    platform::removeFile("C:\\Brunvel\\impresion\\GeneralWEB.htm");
    const QString failure = text::ftpNotUploaded.with("ClasificacioWEB.htm") + '\n';
    tick({});
    EXPECT_TRUE(shown("status").startsWith(failure)) << "no page is there";

    server_.stop();
    server_.start(Kind::diesInUpload);
    tick("lap 1");
    EXPECT_TRUE(shown("status").startsWith(failure));
    server_.stop();
    server_.start(Kind::plain);
    tick("lap 2");
    EXPECT_EQ(livePage(), "lap 2");

    // Also when the operator has tried in vain meanwhile.
    server_.stop();
    tick("lap 3");
    click(*window_, "cmdConectar");
    waitUntil([this] { return window_->said() == text::ftpNotConnected; });
    server_.start(Kind::plain);
    tick("lap 4");
    EXPECT_EQ(livePage(), "lap 4");
    EXPECT_FALSE(find(*window_, "status")->property("failed").toBool());

    platform::writeBytes("C:\\Brunvel\\impresion\\GeneralWEB.htm", "not wanted");
    click(*window_, "withGeneral");
    tick("lap 5");
    EXPECT_EQ(livePage(), "lap 5");
    EXPECT_EQ(platform::readBytes(server_.file("web/GeneralWEB.htm")), "general");

    click(*window_, "Command1(1)");
    EXPECT_FALSE(window_->findChild<QTimer*>("Timer1")->isActive());
}

TEST_F(Upload, TheWindowLivesOnBesideASilentServer)
{
    server_.stop();
    server_.start(Kind::stallsInUpload);
    connectTo("/");
    clerk_.chooses(text::ftpUploadFile, platform::realPath("C:\\Brunvel\\impresion\\GeneralWEB.htm"));
    click(*window_, "Command3");
    waitUntil([this] { return platform::exists(server_.file("GeneralWEB.htm")); });

    click(*window_, "CmdDesconectar");
    EXPECT_TRUE(shown("status").endsWith(text::ftpUploadBrokenOff));
    EXPECT_FALSE(find(*window_, "uploadLamp")->property("on").toBool());

    const FtpServer other;
    type(*window_, "txtServidor", other.account().server);
    connectTo("/");
}

TEST_F(Upload, OnlyTheExitButtonStoresTheSettingsAndNeverThePlainPassword)
{
    type(*window_, "txtPassword", "wrong one");
    find(*window_, "cmdConectar")->setFocus();
    click(*window_, "cmdConectar");
    waitUntil([this] { return window_->said() == text::ftpNotConnected; });
    EXPECT_TRUE(shown("status").endsWith(text::serverRefusesAccount));
    EXPECT_TRUE(find(*window_, "txtPassword")->hasFocus()) << "it can be typed again at once";
    window_->close();
    EXPECT_EQ(platform::readLines(settings_)->at(2), server_.account().password);

    show(*window_);
    click(*window_, "Command2");
    EXPECT_FALSE(platform::readBytes(settings_)->contains("wrong one"));
    EXPECT_EQ(
        UploadSettings::read("C:\\Brunvel"), (UploadSettings{server_.account().server, "club", "wrong one", true}));

    platform::writeLines(settings_, {"server", "user", "password"});
    EXPECT_EQ(UploadSettings::read("C:\\Brunvel"), UploadSettings());
}

}
