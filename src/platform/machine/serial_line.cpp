#include "platform/machine/serial_line.h"

#include "platform/failure.h"
#include "platform/files/drives.h"
#include "platform/texts.h"

#include <QFileInfo>
#include <QSerialPort>
#include <QSerialPortInfo>

#ifndef Q_OS_WIN
#include <poll.h>
#endif

namespace platform {

namespace {

[[maybe_unused]] constexpr struct {
    int first;
    int last;
    const char* device;
} families[] = {{1, 4, "/dev/ttyS"}, {5, 14, "/dev/ttyUSB"}, {15, lastComPort, "/dev/ttyACM"}};

/// The other end. Reads fail, too, when what had come was taken already, as under a dialog.
bool isConnected(const QSerialPort& port)
{
#ifdef Q_OS_WIN
    return false;
#else
    pollfd device{port.handle(), POLLIN, 0};
    return poll(&device, 1, 0) >= 0 && !(device.revents & (POLLHUP | POLLERR | POLLNVAL));
#endif
}

}

QString comPort(int number)
{
    return "COM" + QString::number(number);
}

QString deviceOfPort(const QString& port)
{
#ifndef Q_OS_WIN
    const int number = port.startsWith("COM") ? port.mid(3).toInt() : 0;
    const QString link = folderOfDrives() + u'/' + comPort(number);
    if (number > 0 && QFileInfo(link).isSymLink())
        return link;
    for (const auto& [first, last, device] : families)
        if (number >= first && number <= last)
            return device + QString::number(number - first);
#endif
    return port;
}

QString describedPort(const QString& port)
{
    const QFileInfo device(deviceOfPort(port));
    const QString shown = (device.isSymLink() ? device.symLinkTarget() : device.filePath()).remove("/dev/");
    return shown == port ? port : QString("%1 (%2)").arg(port, shown);
}

QStringList serialPorts()
{
    QList<QSerialPortInfo> present = QSerialPortInfo::availablePorts();
    QStringList ports;
    for (int number = 1; number <= lastComPort; ++number) {
        const QString device = deviceOfPort(comPort(number));
        const auto isIt
            = [&](const QSerialPortInfo& each) { return each.systemLocation() == device || each.portName() == device; };
        if (present.removeIf(isIt) > 0 || QFileInfo(device).isSymLink())
            ports.append(comPort(number));
    }
    for (const QSerialPortInfo& other : present)
        ports.append(other.portName());
    return ports;
}

SerialLine::SerialLine(const QString& port, int baud, QObject* parent)
    : QObject(parent)
    , name_(describedPort(port))
    , port_(new QSerialPort(deviceOfPort(port), this))
{
    port_->setBaudRate(baud);
    if (!port_->open(QIODevice::ReadWrite))
        throw Failure(text::portNotOpened.with(name_, port_->errorString()));
    port_->clear();
    connect(port_, &QSerialPort::readyRead, this, [this] { Q_EMIT received(port_->readAll()); });
    connect(port_, &QSerialPort::errorOccurred, this, [this](QSerialPort::SerialPortError error) {
        if (error != QSerialPort::ReadError && error != QSerialPort::WriteError && error != QSerialPort::ResourceError)
            return;
        if (!isConnected(*port_))
            giveUp();
        else if (const QByteArray bytes = port_->readAll(); !bytes.isEmpty()) // without a read it would listen no more
            Q_EMIT received(bytes);
    });
}

bool SerialLine::isOpen() const
{
    return port_->isOpen();
}

/// A port whose other end is gone stays open and reports errors without end.
void SerialLine::giveUp()
{
    if (!isOpen())
        return;
    port_->close();
    // Not from inside the port's own signal, where it must not be deleted.
    QMetaObject::invokeMethod(
        this, [this] { Q_EMIT lost(text::portLost.with(name_)); }, Qt::QueuedConnection);
}

}
