#pragma once
#include <QObject>
#include <QStringList>

class QSerialPort;

/// Serial ports go by the names "COM1", "COM2" and so on, because settings hold their numbers.
namespace platform {

/// The numbers up to this one mean the same socket at every start.
inline constexpr int lastComPort = 25;

QString comPort(int number);

/// What a port's name stands for. On Windows that is the name itself. Elsewhere it is a link `COMn`
/// in the folder of the drives if there is one, else ttyS0..3 for 1 to 4, ttyUSB0..9 for 5 to 14
/// and ttyACM0..10 for 15 to 25. Any other name is a device's own.
QString deviceOfPort(const QString& port);
/// For lists: "COM5 (ttyUSB0)".
QString describedPort(const QString& port);

/// The ports that this computer has now: "COMn" where the device has a number, else its own name.
QStringList serialPorts();

/// An open port: 8 data bits, no parity, one stop bit, no flow control.
class SerialLine : public QObject {
    Q_OBJECT

public:
    /// A Failure when the port is missing or in use. What came before is thrown away.
    SerialLine(const QString& port, int baud, QObject* parent = nullptr);

    bool isOpen() const;

Q_SIGNALS:
    /// As they come: a record may be cut anywhere.
    void received(const QByteArray& bytes);
    /// Once, when the cable is pulled. The line is closed then, and may be deleted by the handler.
    void lost(const QString& reason);

private:
    void giveUp();

    QString name_;
    QSerialPort* port_;
};

}
