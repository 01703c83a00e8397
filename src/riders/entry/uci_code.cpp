#include "riders/entry/uci_code.h"

#include <QRegularExpression>

namespace riders {

std::optional<QString> nationIn(const QString& codiUCI)
{
    // A dot tells apart two riders who were born the same day.
    static const QRegularExpression code("^([A-Z]{3})((19|20)[0-9]{2}([0-9]{4}\\.?)?)?$");
    const auto match = code.match(codiUCI.trimmed());
    return match.hasMatch() ? std::optional(match.captured(1)) : std::nullopt;
}

std::optional<QString> birthIn(const QString& codiUCI)
{
    static const QRegularExpression nationAndBirth("^[A-Z]{3}([0-9]{8})$");
    const auto match = nationAndBirth.match(codiUCI.trimmed());
    return match.hasMatch() ? std::optional(match.captured(1)) : std::nullopt;
}

QString withNation(const QString& codiUCI, const QString& nation)
{
    const QString separated = "[0-9]{1,2}[-/. ][0-9]{1,2}[-/. ][0-9]{2,4}";
    const QString day = "(0[1-9]|[12][0-9]|3[01])", month = "(0[1-9]|1[0-2])", year = "(19|20)[0-9]{2}";
    static const QRegularExpression birth(QRegularExpression::anchoredPattern(
        QStringList{separated, year, year + month + day, day + month + year, day + month + "[0-9]{2}"}.join(u'|')));
    const QString text = codiUCI.trimmed();
    return birth.match(text).hasMatch() ? nation + text : codiUCI;
}

QString withBirthInOrder(const QString& codiUCI)
{
    static const QRegularExpression asOnTheCard("^([A-Z]{3}) ?([0-9]{1,2})[-/. ]([0-9]{1,2})[-/. ]([0-9]{4})$");
    const auto match = asOnTheCard.match(codiUCI);
    return match.hasMatch() ? match.captured(1) + match.captured(4) + match.captured(3).rightJustified(2, u'0')
            + match.captured(2).rightJustified(2, u'0')
                            : codiUCI;
}

std::optional<QString> unreadableBirthIn(const QString& codiUCI)
{
    static const QRegularExpression parts("^[A-Z]{3} ?([0-9]{1,2}[-/. ][0-9].*|(?!(19|20)[0-9]{2}$)[0-9]{1,7})$");
    const auto match = parts.match(codiUCI);
    return match.hasMatch() ? std::optional(match.captured(1)) : std::nullopt;
}

}
