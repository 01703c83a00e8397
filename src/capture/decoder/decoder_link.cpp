#include "capture/decoder/decoder_link.h"

#include "capture/texts.h"
#include "platform/failure.h"
#include "platform/machine/serial_line.h"

#include <QNetworkProxy>
#include <QTcpSocket>

#ifdef Q_OS_LINUX
#include <netinet/in.h>
#include <netinet/tcp.h>
#endif

namespace capture {

namespace {

constexpr int baud = 9600;
constexpr std::chrono::seconds patienceToConnect(4);

/// A pulled cable or a decoder without power closes nothing: only asking shows that it is gone.
void keepAsking(QTcpSocket& socket)
{
    socket.setSocketOption(QAbstractSocket::KeepAliveOption, 1);
#ifdef Q_OS_LINUX
    for (const auto& [option, value] : {std::pair{TCP_KEEPIDLE, 3}, {TCP_KEEPINTVL, 2}, {TCP_KEEPCNT, 3}})
        setsockopt(int(socket.socketDescriptor()), IPPROTO_TCP, option, &value, sizeof value);
#endif
}

}

DecoderLink::DecoderLink(DecoderAddress address, std::chrono::milliseconds pause)
    : address_(std::move(address))
{
    again_.setSingleShot(true);
    again_.setInterval(pause);
    connect(&again_, &QTimer::timeout, this, &DecoderLink::attempt);
    QTimer::singleShot(0, this, &DecoderLink::attempt);
}

DecoderLink::~DecoderLink()
{
    if (line_)
        line_->disconnect(this);
}

void DecoderLink::attempt()
{
    records_ = {};
    if (address_.serialPort.isEmpty())
        conecta();
    else
        capturaSerie();
}

void DecoderLink::conecta()
{
    auto* socket = new QTcpSocket(this);
    line_ = socket;
    socket->setProxy(QNetworkProxy::NoProxy);
    connect(socket, &QTcpSocket::connected, this, [this, socket] {
        keepAsking(*socket);
        Q_EMIT connected();
    });
    connect(
        socket, &QTcpSocket::readyRead, this, [this, socket] { Q_EMIT received(records_.take(socket->readAll())); });
    connect(socket, &QTcpSocket::errorOccurred, this, [this, socket] { loseLine(socket->errorString()); });
    QTimer::singleShot(patienceToConnect, socket, [this, socket] {
        if (line_ == socket && socket->state() != QAbstractSocket::ConnectedState)
            loseLine(text::decoderSilent);
    });
    socket->connectToHost(address_.host, quint16(address_.port));
}

void DecoderLink::capturaSerie()
{
    try {
        auto* serial = new platform::SerialLine(address_.serialPort, baud, this);
        line_ = serial;
        connect(serial, &platform::SerialLine::received, this,
            [this](const QByteArray& bytes) { Q_EMIT received(records_.take(bytes)); });
        connect(serial, &platform::SerialLine::lost, this, &DecoderLink::loseLine);
    } catch (const platform::Failure& failure) {
        return loseLine(failure.message());
    }
    Q_EMIT connected();
}

void DecoderLink::loseLine(const QString& reason)
{
    if (QObject* const line = std::exchange(line_, nullptr)) {
        line->disconnect(this);
        line->deleteLater();
    }
    again_.start();
    Q_EMIT lost(reason);
}

}
