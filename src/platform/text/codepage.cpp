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

/// A letter that the code lacks gives way to the one that it is made from: "Łódź" becomes "Lódz".
int nearestCodeOf(QChar letter)
{
    static constexpr QStringView unlike = u"ŁłĐđĦħŦŧıẞ\u2010\u2212", nearest = u"LlDdHhTtiß--";
    if (const int code = codeOf(letter.unicode()); code >= 0)
        return code;
    if (const qsizetype place = unlike.indexOf(letter); place >= 0)
        return codeOf(nearest[place].unicode());
    const QString apart = letter.decomposition();
    return apart.isEmpty() ? -1 : nearestCodeOf(apart.front());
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

std::optional<QStringConverter::Encoding> unicodeOf(const QByteArray& bytes)
{
    if (const auto marked = QStringConverter::encodingForData(bytes))
        return marked;
    if (const auto utf16 = unmarkedUtf16(bytes))
        return utf16;
    return isMostlyUtf8(bytes) ? std::optional(QStringConverter::Utf8) : std::nullopt;
}

/// How likely a letter stands between these two: 0 when our languages lack it, 2 unless it is a small one among
/// capitals or the other way round. Many MS-DOS computers had no capitals with accents.
int likelihood(QChar letter, char before, char after)
{
    static const QString ours = QStringLiteral("àáèéíïòóúüñçÀÁÈÉÍÏÒÓÚÜÑÇªº´·");
    const auto isSmall = [](char sign) { return sign >= 'a' && sign <= 'z'; };
    const auto isCapital = [](char sign) { return sign >= 'A' && sign <= 'Z'; };
    const auto standsWell = [&] {
        if (letter == u'·')
            return (before | 0x20) == 'l' && (after | 0x20) == 'l';
        if (letter.isLower())
            return !isCapital(after) && (isSmall(after) || !isCapital(before));
        return !letter.isUpper() || !isSmall(before);
    };
    return ours.contains(letter) ? 1 + standsWell() : 0;
}

/// "GARCÍA" of MS-DOS is "GARCÖA" in Windows, and "Solé" of Windows "SolÚ" in MS-DOS: the code in which the letters
/// are likelier is that of the whole file.
bool isMsDos(QByteArrayView bytes)
{
    qsizetype msDos = 0, windows = 0;
    for (qsizetype at = 0; at < bytes.size(); ++at) {
        if (uchar(bytes[at]) < 0x80)
            continue;
        const char before = at > 0 ? bytes[at - 1] : ' ', after = at + 1 < bytes.size() ? bytes[at + 1] : ' ';
        msDos += likelihood(fromMsDos(bytes.sliced(at, 1)).front(), before, after);
        windows += likelihood(fromWindows1252(bytes.sliced(at, 1)).front(), before, after);
    }
    return msDos > windows;
}

/// Lists are joined into one file as they come: a line that is sound UTF-8 is that beside lines of another code, too.
QString fromJoinedFiles(const QByteArray& bytes, bool (*areMsDos)(QByteArrayView))
{
    const QList<QByteArray> lines = bytes.split('\n');
    QByteArray others;
    for (const QByteArray& line : lines)
        if (!line.isValidUtf8())
            others += line + '\n';
    const auto decoded = areMsDos(others) ? fromMsDos : fromWindows1252;
    QStringList texts;
    for (const QByteArray& line : lines)
        texts.append(line.isValidUtf8() ? QString::fromUtf8(line) : decoded(line));
    return texts.join(u'\n');
}

}

QByteArray toWindows1252(QStringView text)
{
    // Letters typed as two characters (a and its accent) are one code here.
    const QString whole = text.toString().normalized(QString::NormalizationForm_C);
    QByteArray bytes(whole.size(), Qt::Uninitialized);
    qsizetype size = 0;
    for (const QChar letter : whole) {
        const int code = nearestCodeOf(letter);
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

QString fromMsDos(QByteArrayView bytes)
{
    static constexpr char16_t upperHalf[]
        = u"ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜø£Ø×ƒáíóúñÑªº¿®¬½¼¡«»░▒▓│┤ÁÂÀ©╣║╗╝¢¥┐└┴┬├─┼ãÃ╚╔╩╦╠═╬¤"
          u"ðÐÊËÈıÍÎÏ┘┌█▄¦Ì▀ÓßÔÒõÕµþÞÚÛÙýÝ¯´\u00AD±‗¾¶§÷¸°¨·¹³²■\u00A0";
    static_assert(std::size(upperHalf) == 129);
    QString text = QString::fromLatin1(bytes);
    for (QChar& letter : text)
        if (letter.unicode() >= 0x80)
            letter = upperHalf[letter.unicode() - 0x80];
    return text;
}

QString fromForeignCode(const QByteArray& bytes)
{
    if (const auto unicode = unicodeOf(bytes))
        return QStringDecoder(*unicode).decode(bytes);
    return fromJoinedFiles(bytes, [](QByteArrayView) { return false; });
}

QString fromForeignOrMsDos(const QByteArray& bytes)
{
    return unicodeOf(bytes) ? fromForeignCode(bytes) : fromJoinedFiles(bytes, isMsDos);
}

QString withoutApostrophes(QString text)
{
    for (const QChar apostrophe : QStringView(u"'’‘")) // word processors put the curved ones
        text.replace(apostrophe, u'´');
    return text;
}

}
