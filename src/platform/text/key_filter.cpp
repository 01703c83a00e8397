#include "platform/text/key_filter.h"

#include "platform/text/codepage.h"
#include "platform/text/numbers.h"
#include "platform/texts.h"

#include <algorithm>
#include <array>

namespace platform {

namespace {

bool isDigitOrColon(QChar character)
{
    return (character >= u'0' && character <= u'9') || character == u':' || character == u';';
}

bool isDecimalMark(QChar character)
{
    return character == u'.' || character == u',';
}

bool holdsDecimalMark(const QString& text)
{
    return text.contains(u'.') || text.contains(u',');
}

/// Files keep the letter or the nearest one that they know.
bool isStorable(QChar character)
{
    return character == u'?'
        || (character >= u' ' && !character.isSurrogate() && toWindows1252(QStringView(&character, 1)) != "?");
}

/// A single blank gives the next letter its capital, and behind an apostrophe it has the one that it was typed with:
/// "Coll d'Àger", "Vall d'en Bas". All name boxes share the count.
QChar inNameCase(QChar typed, const QString& text)
{
    static int blanks = 0;
    if (blanks == 1) {
        blanks = 0;
        return typed.toUpper();
    }
    if (typed == u' ')
        ++blanks;
    if (text.endsWith(u'\'') || text.endsWith(u'’'))
        return typed;
    return text.isEmpty() ? typed.toUpper() : typed.toLower();
}

}

std::optional<QChar> comprovaTecla(QChar typed, EntryKind kind, const QString& text)
{
    const auto when = [&](bool taken) { return taken ? std::optional(typed) : std::nullopt; };
    switch (kind) {
    case EntryKind::any:
    case EntryKind::minutes:
        return typed;
    case EntryKind::letters:
        return when((typed.unicode() < 0x80 && typed.isLetter()) || QStringView(u"çÇñÑ").contains(typed));
    case EntryKind::text:
        return when(isStorable(typed));
    case EntryKind::capitals:
        return isStorable(typed) ? std::optional(typed.toUpper()) : std::nullopt;
    case EntryKind::name:
        return isStorable(typed) ? std::optional(inNameCase(typed, text)) : std::nullopt;
    case EntryKind::decimal:
    case EntryKind::signedDecimal:
        if (isDecimalMark(typed))
            return when(!holdsDecimalMark(text));
        if (typed == u'-' && kind == EntryKind::signedDecimal)
            return when(text.size() <= 1 && !text.startsWith(u'-'));
        return when(isDigitOrColon(typed));
    case EntryKind::signedDigits:
        return when(isDigitOrColon(typed) || (typed == u'-' && text.isEmpty()));
    case EntryKind::whole:
    case EntryKind::digits:
        return when(isDigitOrColon(typed));
    }
    return typed;
}

QString faultOfEntry(const QString& text, EntryKind kind, double minimum, double maximum)
{
    constexpr std::array numbers = {EntryKind::whole, EntryKind::decimal, EntryKind::signedDecimal, EntryKind::minutes};
    if (std::ranges::find(numbers, kind) == numbers.end())
        return {};
    const double number = leadingNumber(QString(text).replace(u',', u'.'));
    if (number > maximum)
        return text::valorNoPotSerSuperior + u' ' + decimalText(maximum, u',');
    if (number < minimum && kind != EntryKind::signedDecimal)
        return text::valorNoPotSerInferior + u' ' + decimalText(minimum, u',');
    return {};
}

}
