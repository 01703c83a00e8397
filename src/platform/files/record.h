#pragma once
#include "platform/text/codepage.h"

#include <QByteArray>
#include <QString>

#include <concepts>
#include <cstring>
#include <functional>
#include <variant>
#include <vector>

/// Files of one record of fixed length are a struct and one table of its fields.
namespace platform {

/// One field: texts are blank-padded Windows-1252; whole numbers have 2 or 4 bytes, others
/// 4 or 8, all little-endian. A value too long or too large for its field is cut to it.
///
///     {"dorsal", 0, 2, &Starter::dorsal}
template <class Record>
struct Field {
    template <class Value>
    using Access = std::function<Value&(Record&)>;

    const char* name;
    int offset;
    int width;
    std::variant<Access<QString>, Access<int>, Access<double>> member;
};

/// In the place of a member: a text that nobody uses, with blanks in a new record.
template <class Record>
QString& unused(Record&)
{
    static thread_local QString nothing;
    return nothing = QString();
}

namespace record {
QString text(QByteArrayView bytes);
int whole(QByteArrayView bytes);
double decimal(QByteArrayView bytes);
QByteArray bytes(const QString& value, int width);
QByteArray bytes(int value, int width);
QByteArray bytes(double value, int width);
/// Throws a Failure that names the file when it holds fewer bytes than a record.
void demandLength(const QString& path, const QByteArray& bytes, qsizetype length);

inline void take(QByteArrayView from, QString& value)
{
    value = text(from);
}
inline void take(QByteArrayView from, int& value)
{
    value = whole(from);
}
inline void take(QByteArrayView from, double& value)
{
    value = decimal(from);
}
}

template <class Record>
Record readRecord(const QByteArray& bytes, const std::vector<Field<Record>>& fields)
{
    Record result;
    for (const auto& field : fields)
        std::visit(
            [&](const auto& member) {
                record::take(QByteArrayView(bytes).sliced(field.offset, field.width), member(result));
            },
            field.member);
    return result;
}

/// Puts the values into `bytes`. Fields whose value is the one already there keep their
/// bytes, and so does everything that no field names.
template <class Record>
QByteArray writeRecord(Record value, QByteArray bytes, const std::vector<Field<Record>>& fields)
{
    Record before = readRecord(bytes, fields);
    for (const auto& field : fields)
        std::visit(
            [&](const auto& member) {
                if (member(before) != member(value))
                    bytes.replace(field.offset, field.width, record::bytes(member(value), field.width));
            },
            field.member);
    return bytes;
}

/// Blanks in the texts, zeros in the numbers and between the fields.
template <class Record>
QByteArray emptyRecord(int length, const std::vector<Field<Record>>& fields)
{
    QByteArray bytes(length, '\0');
    for (const auto& field : fields)
        if (std::holds_alternative<typename Field<Record>::template Access<QString>>(field.member))
            bytes.replace(field.offset, field.width, QByteArray(field.width, ' '));
    return bytes;
}

}
