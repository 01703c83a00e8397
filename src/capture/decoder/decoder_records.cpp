#include "capture/decoder/decoder_records.h"

#include <cmath>

namespace capture {

namespace {

constexpr char startMarker = '\x8E', endMarker = '\x8F';
constexpr char passingType = 0x01, codeField = 0x0A, clockField = 0x04;
constexpr qsizetype placeOfType = 8, firstField = 10, longestRecord = 512;

quint64 littleEndian(const QByteArray& bytes)
{
    quint64 value = 0;
    for (qsizetype i = std::min<qsizetype>(bytes.size(), sizeof value) - 1; i >= 0; --i)
        value = value << 8 | quint8(bytes[i]);
    return value;
}

int fieldsFound(const DecodedPassing& passing)
{
    return !passing.code.isEmpty() + passing.clock.has_value();
}
constexpr int bothFields = 2;

DecodedPassing decoded(const QByteArray& record)
{
    DecodedPassing passing;
    for (qsizetype at = firstField; record[at] != endMarker && fieldsFound(passing) < bothFields;) {
        const QByteArray data = record.mid(at + 2, quint8(record[at + 1]));
        if (record[at] == codeField)
            passing.code = QString::fromLatin1(data.constData(), data.size());
        else if (record[at] == clockField && !data.isEmpty())
            passing.clock = littleEndian(data);
        at += 2 + data.size();
    }
    return passing;
}

}

DecoderRecords::Candidate::Step DecoderRecords::Candidate::take(char byte)
{
    const qsizetype place = bytes.size();
    bytes += byte;
    if ((place == placeOfType && byte != passingType) || place >= longestRecord)
        return Step::isNoPassing;
    if (place == nextField && byte == endMarker)
        return Step::ends;
    if (place == nextField + 1)
        nextField = place + 1 + quint8(byte);
    return Step::goesOn;
}

std::optional<DecodedPassing> DecoderRecords::take(char byte)
{
    if (byte == startMarker)
        candidates_.push_back({{}, firstField});
    // Of those that end together the fullest is the record. Of equals it is the later one: the
    // earlier is a torn record that has run into it.
    std::optional<DecodedPassing> best;
    for (auto candidate = candidates_.begin(); candidate != candidates_.end();) {
        const Candidate::Step step = candidate->take(byte);
        if (step == Candidate::Step::ends)
            if (const auto passing = decoded(candidate->bytes); !best || fieldsFound(passing) >= fieldsFound(*best))
                best = passing;
        candidate = step == Candidate::Step::goesOn ? candidate + 1 : candidates_.erase(candidate);
    }
    if (best && fieldsFound(*best) == bothFields)
        candidates_.clear();
    return best;
}

std::vector<DecodedPassing> DecoderRecords::take(QByteArrayView bytes)
{
    std::vector<DecodedPassing> passings;
    for (const char byte : bytes)
        if (auto passing = take(byte))
            passings.push_back(std::move(*passing));
    return passings;
}

common::RaceTime timeOfDay(quint64 clock, double correction)
{
    constexpr qint64 day = common::wholeDay.thousandths();
    const double microseconds = double(clock % (day * 1000)) - std::fmod(correction, day * 1000.0);
    return common::RaceTime((qint64(std::nearbyint(microseconds / 1000)) + day) % day);
}

}
