#include "printing/two_halves.h"

namespace printing {

QStringList inTwoHalves(const QStringList& rows, int halfWidth, const common::PrintTitles& titles, int classified)
{
    if (rows.isEmpty())
        return {};
    const qsizetype half = (rows.size() + 1) / 2;
    QStringList lines;
    for (qsizetype left = 0; left < half; ++left)
        lines << (half + left < rows.size() ? rows[left].leftJustified(halfWidth) + " ¦" + rows[half + left]
                                            : rows[left]);
    return lines << "" << u' ' + titles[common::Title::ridersClassified] + " : " + QString::number(classified) << "";
}

QString gapWithLetter(const QString& gap, const QString& unit)
{
    return gap + u' ' + (unit == u" mt." ? QStringLiteral("''") : unit.left(1));
}

}
