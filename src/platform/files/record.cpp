#include "platform/files/record.h"

#include "platform/failure.h"
#include "platform/texts.h"

#include <QtEndian>

#include <algorithm>
#include <limits>

namespace platform::record {

QString text(QByteArrayView bytes)
{
    // Other programs leave zeros where nothing was ever stored.
    while (bytes.endsWith(' ') || bytes.endsWith('\0'))
        bytes.chop(1);
    return fromWindows1252(bytes).replace(QChar(u'\0'), u' ');
}

int whole(QByteArrayView bytes)
{
    return bytes.size() == 2 ? qFromLittleEndian<qint16>(bytes.data()) : qFromLittleEndian<qint32>(bytes.data());
}

double decimal(QByteArrayView bytes)
{
    return bytes.size() == 4 ? double(qFromLittleEndian<float>(bytes.data())) : qFromLittleEndian<double>(bytes.data());
}

QByteArray bytes(const QString& value, int width)
{
    return toWindows1252(value).leftJustified(width, ' ', true);
}

QByteArray bytes(int value, int width)
{
    QByteArray result(width, '\0');
    if (width == 2)
        qToLittleEndian(
            qint16(std::clamp<int>(value, std::numeric_limits<qint16>::min(), std::numeric_limits<qint16>::max())),
            result.data());
    else
        qToLittleEndian(qint32(value), result.data());
    return result;
}

QByteArray bytes(double value, int width)
{
    QByteArray result(width, '\0');
    if (width == 4)
        qToLittleEndian(float(value), result.data());
    else
        qToLittleEndian(value, result.data());
    return result;
}

void demandLength(const QString& path, const QByteArray& bytes, qsizetype length)
{
    if (bytes.size() < length)
        throw Failure(text::recordTooShort.with(path, qint64(bytes.size()), qint64(length)));
}

}
