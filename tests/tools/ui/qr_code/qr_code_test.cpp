#include "platform/machine/codes.h"
#include "support/desk/hands.h"
#include "support/office.h"
#include "support/reading/readers.h"
#include "tools/qr_code/cls_qr_code.h"
#include "tools/texts.h"
#include "tools/ui/qr_code/form1.h"

#include <QBuffer>
#include <QPlainTextEdit>
#include <QTcpServer>
#include <QTcpSocket>

namespace tools {

using namespace test;

using QrCode = Office;

TEST_F(QrCode, IsMadeHereUntilAServiceIsSetAndAFailureLeavesNoPictureOfAnotherText)
{
    qubrix::Form1 window(installation().folders());
    show(window);
    auto& content = control<QPlainTextEdit>(window, "content");
    const auto waitForPicture = [&] {
        waitUntil([&] { return find(window, "CmdCodificTxt")->isEnabled(); });
        const QImage picture = control<QLabel>(window, "picture").pixmap().toImage();
        return picture.isNull() ? QString() : scanned(picture);
    };
    content.insertPlainText(QString(800, u'x'));
    EXPECT_EQ(content.toPlainText().size(), 700);
    EXPECT_EQ(window.said(), text::qrTextWasCut.with(700));
    content.setPlainText("Año 1.-");
    click(window, "CmdCodificTxt");
    EXPECT_EQ(waitForPicture(), "Año 1.-");

    QTcpServer service;
    ASSERT_TRUE(service.listen(QHostAddress::LocalHost));
    const QString address = "127.0.0.1:" + QString::number(service.serverPort());
    type(window, "service", address);
    QBuffer png;
    platform::qrCode("from the service", 200).save(&png, "PNG");
    const std::tuple<QByteArray, QByteArray, bool> answers[] = {
        {"200 OK", png.data(), false}, {"302 Found\r\nLocation: /other", png.data(), true}, {"200 OK", "<html>", true}};
    for (const auto& [status, body, fails] : answers) {
        click(window, "CmdCodificTxt");
        waitUntil([&] { return service.hasPendingConnections(); });
        QTcpSocket* request = service.nextPendingConnection();
        waitUntil([&] { return request->canReadLine(); });
        EXPECT_EQ(request->readLine(), "GET /v1/create-qr-code/?data=A%C3%B1o%201%2E%2D&size=400x400 HTTP/1.1\r\n");
        request->write("HTTP/1.0 " + status + "\r\n\r\n" + body);
        request->disconnectFromHost();
        EXPECT_EQ(waitForPicture(), fails ? "" : "from the service");
        EXPECT_EQ(window.said().startsWith(text::qrFailed), fails);
    }
    EXPECT_EQ(ClsQrCode::read(installation().folders().programa).service, address);
}

}
