#include "platform/ui/windows/call_to_front.h"

#include <QApplication>
#include <QCryptographicHash>
#include <QLocalServer>
#include <QLocalSocket>
#include <QWidget>

namespace platform {

namespace {

/// A path is too long for the system.
QString addressOf(const QString& name)
{
    return QCryptographicHash::hash(name.toUtf8(), QCryptographicHash::Sha1).toHex();
}

void comeToFront()
{
    for (QWidget* window : QApplication::topLevelWidgets()) {
        if (!window->isVisible())
            continue;
        window->setWindowState(window->windowState() & ~Qt::WindowMinimized);
        window->raise();
        window->activateWindow();
    }
    if (QWidget* dialog = QApplication::activeModalWidget()) {
        dialog->raise();
        dialog->activateWindow();
    }
}

}

void comeToFrontWhenCalled(const QString& name)
{
    auto* server = new QLocalServer(qApp);
    server->setSocketOptions(QLocalServer::UserAccessOption);
    QLocalServer::removeServer(addressOf(name)); // of one that was killed
    server->listen(addressOf(name));
    QObject::connect(server, &QLocalServer::newConnection, server, [server] {
        comeToFront();
        delete server->nextPendingConnection(); // the answer
    });
}

bool callToFront(const QString& name)
{
    constexpr int patienceMs = 2000;
    QLocalSocket call;
    call.connectToServer(addressOf(name));
    return call.waitForConnected(patienceMs)
        && (call.waitForDisconnected(patienceMs) || call.state() == QLocalSocket::UnconnectedState);
}

}
