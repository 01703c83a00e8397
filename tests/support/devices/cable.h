#pragma once
#include <QByteArray>
#include <QString>

namespace test {

/// A device on a serial port of the test's computer: a pseudo-terminal that is linked as "COMn".
class Cable {
public:
    explicit Cable(int port = 3);
    ~Cable() { pull(); }
    Cable(const Cable&) = delete;
    Cable& operator=(const Cable&) = delete;

    /// From the device to the program, which must have opened the port before.
    void send(const QByteArray& bytes) const;

    /// The device is gone; a new Cable on the same port plugs it in again.
    void pull();

private:
    QString link_;
    int device_;
};

}
