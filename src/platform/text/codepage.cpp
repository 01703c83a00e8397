#include "platform/text/codepage.h"

#include <QStringDecoder>

#include <algorithm>
#include <array>

namespace platform {

namespace {

// Codes 0x80 to 0x9F; the rest is Latin-1. The five codes without a letter stand for themselves.
constexpr std::array<char16_t, 32> upperControls = {0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021,
    0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0x008D, 0x017D, 0x008F, 0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
    0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178};

int codeOf(char16_t letter)
{
    if (letter < 0x80 || (letter >= 0xA0 && letter <= 0xFF))
        return letter;
    for (size_t i = 0; i < upperControls.size(); ++i)
        if (upperControls[i] == letter)
            return int(0x80 + i);
    return -1;
}

/// In UTF-16 nearly every second byte of our languages is 0.
std::optional<QStringConverter::Encoding> unmarkedUtf16(const QByteArray& bytes)
{
    constexpr qsizetype sample = 400;
    const qsizetype size = std::min(bytes.size(), sample);
    std::array<qsizetype, 2> zeros = {};
    for (qsizetype i = 0; i < size; ++i)
        zeros[size_t(i % 2)] += bytes[i] == '\0';
    if (std::max(zeros[0], zeros[1]) <= size / 4)
        return {};
    return zeros[0] > zeros[1] ? QStringConverter::Utf16BE : QStringConverter::Utf16LE;
}

/// A few damaged letters do not make a file one of another code. In UTF-8 a letter beyond ASCII is a
/// byte from 0xC2 on with followers from 0x80 to 0xBF; in Windows-1252 that hardly ever happens.
bool isMostlyUtf8(QByteArrayView bytes)
{
    const auto follows = [&](qsizetype at) { return at < bytes.size() && (uchar(bytes[at]) & 0xC0) == 0x80; };
    qsizetype sound = 0, damaged = 0;
    for (qsizetype at = 0; at < bytes.size(); ++at) {
        if (uchar(bytes[at]) < 0x80)
            continue;
        if (uchar(bytes[at]) < 0xC2 || !follows(at + 1)) {
            ++damaged;
            continue;
        }
        ++sound;
        while (follows(at + 1))
            ++at;
    }
    return sound > damaged;
}

}

QByteArray toWindows1252(QStringView text)
{
    // Letters typed as two characters (a and its accent) are one code here.
    const QString whole = text.toString().normalized(QString::NormalizationForm_C);
    QByteArray bytes(whole.size(), Qt::Uninitialized);
    qsizetype size = 0;
    for (const QChar letter : whole) {
        const int code = codeOf(letter.unicode());
        if (!letter.isLowSurrogate())
            bytes[size++] = code < 0 ? '?' : char(code);
    }
    bytes.truncate(size);
    return bytes;
}

QString fromWindows1252(QByteArrayView bytes)
{
    QString text = QString::fromLatin1(bytes);
    for (QChar& letter : text)
        if (letter.unicode() >= 0x80 && letter.unicode() < 0xA0)
            letter = upperControls[letter.unicode() - 0x80];
    return text;
}

bool fitsWindows1252(QStringView text)
{
    for (const QChar letter : text.toString().normalized(QString::NormalizationForm_C))
        if (codeOf(letter.unicode()) < 0)
            return false;
    return true;
}

ForeignText fromForeignCode(const QByteArray& bytes)
{
    auto known = QStringConverter::encodingForData(bytes);
    if (!known)
        known = unmarkedUtf16(bytes);
    if (!known && !isMostlyUtf8(bytes))
        return {fromWindows1252(bytes), false};
    QStringDecoder decoder(known.value_or(QStringConverter::Utf8));
    return {decoder.decode(bytes), true};
}

QString untrimmedMsDos(QString text)
{
    return text.replace(QChar::Nbsp, u'á');
}

QString fromMsDos(QString text)
{
    static const QHash<int, char16_t> letters = {{133, u'à'}, {138, u'è'}, {141, u'ì'}, {149, u'ò'}, {151, u'ù'},
        {160, u'á'}, {130, u'é'}, {161, u'í'}, {162, u'ó'}, {163, u'ú'}, {164, u'ñ'}, {165, u'Ñ'}, {129, u'ü'},
        {154, u'Ü'}, {135, u'ç'}, {128, u'Ç'}, {167, u'º'}, {166, u'ª'}};
    for (QChar& letter : text) {
        if (letter.unicode() < 0x80)
            letter = letter == u'\'' ? QChar(u'´') : letter == u',' ? QChar(u'.') : letter;
        else if (const auto found = letters.find(codeOf(letter.unicode())); found != letters.end())
            letter = *found;
    }
    return text;
}

QString withoutApostrophes(QString text)
{
    return text.replace(u'\'', u'´');
}

}
