#include "riders/exchange/sex_column.h"

#include <QRegularExpression>

#include <algorithm>

namespace riders::imports {

namespace {

/// "M." as "M".
QString wordOf(const QString& written)
{
    return written.toUpper().remove(u'.');
}

/// An "M" alone is a man's, as in our own lists.
QString usualLetterOf(const QString& written)
{
    static const QRegularExpression woman("^(D$|DON|F|HEM|MU|W|NOI[AE]|CHICA|NENA|NENES|NIÑA)"),
        man("^(H|M|V|NOI|CHICO|NEN|NIÑO)");
    const QString word = wordOf(written);
    return woman.match(word).hasMatch() ? "F" : man.match(word).hasMatch() ? "M" : written;
}

/// That of "Mujer" beside "Hombre" or "Varón", or of "Hembra" beside "Varón"; empty where it can't be a man's.
QString womensLetterIn(const ImportLines& lines, const Form& form, bool onlyWomenRide)
{
    QStringList words;
    for (const ImportLine& line : lines)
        words.append(wordOf(line.field(placeOf("sexe", form))));
    if (std::ranges::any_of(words, [](const QString& word) { return usualLetterOf(word) == u'F'; }))
        return {};
    if (words.contains("M"))
        return onlyWomenRide || words.contains("H") || words.contains("V") ? "M" : "";
    return words.contains("V") ? "H" : "";
}

}

SexColumn::SexColumn(const ImportLines& lines, const Form& form, bool onlyWomenRide)
    : womensLetter_(womensLetterIn(lines, form, onlyWomenRide))
{
}

QString SexColumn::letterOf(const QString& written) const
{
    return !womensLetter_.isEmpty() && wordOf(written) == womensLetter_ ? "F" : usualLetterOf(written);
}

}
