#include "support/devices/cable.h"

#include "platform/files/drives.h"
#include "platform/machine/serial_line.h"

#include <QCoreApplication>
#include <QFile>

#include <fcntl.h>
#include <stdexcept>
#include <unistd.h>

namespace test {

Cable::Cable(int port)
    : link_(platform::folderOfDrives() + u'/' + platform::comPort(port))
    , device_(posix_openpt(O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC))
{
    if (device_ < 0 || grantpt(device_) != 0 || unlockpt(device_) != 0 || !QFile::link(ptsname(device_), link_))
        throw std::runtime_error("no pseudo-terminal at " + link_.toStdString());
}

void Cable::send(const QByteArray& bytes) const
{
    for (qsizetype sent = 0; sent < bytes.size();) {
        const ssize_t written = ::write(device_, bytes.constData() + sent, size_t(bytes.size() - sent));
        if (written > 0)
            sent += written;
        else if (errno == EAGAIN) // the terminal is full until the program reads
            QCoreApplication::processEvents();
        else
            throw std::runtime_error("the cable is pulled");
    }
}

void Cable::pull()
{
    if (device_ < 0)
        return;
    ::close(std::exchange(device_, -1));
    QFile::remove(link_);
}

}
