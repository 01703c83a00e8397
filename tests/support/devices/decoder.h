#pragma once
#include <QDateTime>
#include <QtEndian>

/// The records of a transponder decoder.
namespace test {

inline QByteArray decoderField(char type, const QByteArray& data)
{
    return type + (char(data.size()) + data);
}

inline QByteArray decoderRecord(const QByteArray& fields, char type = 1)
{
    return QByteArray("\x8E\x02\x33\x00\xCF\x02\x00\x00", 8) + type + '\0' + fields + '\x8F';
}

/// On the 1st of May 2024.
inline quint64 decoderClock(QTime hour)
{
    return quint64(QDateTime(QDate(2024, 5, 1), hour, Qt::UTC).toMSecsSinceEpoch()) * 1000;
}

inline QByteArray clockField(quint64 microseconds)
{
    QByteArray data(8, '\0');
    qToLittleEndian(microseconds, data.data());
    return decoderField(4, data);
}

inline QByteArray passingRecord(const QByteArray& code, quint64 microseconds)
{
    return decoderRecord(decoderField(1, "abcd") + clockField(microseconds) + decoderField(5, "\x01\x8F")
        + decoderField(10, code) + decoderField(8, "xy"));
}

}
