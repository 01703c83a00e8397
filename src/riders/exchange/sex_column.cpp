#include "riders/exchange/sex_column.h"

#include <QRegularExpression>

#include <algorithm>

namespace riders::imports {

namespace {

/// An "M" alone is a man's, as in our own lists.
QString usualLetterOf(const QString& written)
{
    static const QRegularExpression woman("^(D$|DON|F|HEM|MU|W|NOI[AE]|CHICA|NENA|NENES|NIÑA)"),
        man("^(H|M|V|NOI|CHICO|NEN|NIÑO)");
    const QString word = written.toUpper();
    return woman.match(word).hasMatch() ? "F" : man.match(word).hasMatch() ? "M" : written;
}

/// By the first letters of "Hombre" or "Varón" and "Mujer".
bool tellsWomenByM(const ImportLines& lines, const Form& form)
{
    const int place = placeOf("sexe", form);
    const auto isMan = [place](const ImportLine& line) {
        return line.field(place).toUpper() == u'H' || line.field(place).toUpper() == u'V';
    };
    const auto isWoman = [place](const ImportLine& line) { return usualLetterOf(line.field(place)) == u'F'; };
    return std::ranges::any_of(lines, isMan) && std::ranges::none_of(lines, isWoman);
}

}

SexColumn::SexColumn(const ImportLines& lines, const Form& form)
    : womenAreM_(tellsWomenByM(lines, form))
{
}

QString SexColumn::letterOf(const QString& written) const
{
    return womenAreM_ && written.toUpper() == u'M' ? "F" : usualLetterOf(written);
}

}
