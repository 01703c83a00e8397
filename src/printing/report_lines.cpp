#include "printing/report_lines.h"

#include <algorithm>

namespace printing {

QString posaColumnes(int margin, const std::vector<ReportColumn>& columns)
{
    QString line(margin, u' ');
    int stop = 0;
    for (const ReportColumn& column : columns) {
        if (line.size() > stop && stop > 0)
            line.truncate(stop - 1);
        line = line.leftJustified(stop) + column.text;
        stop = column.stop;
    }
    return line;
}

QString posaGuions(int margin, int dashes)
{
    return QString(margin, u' ') + QString(qMax(dashes, 0), u'-');
}

QString posaNumerosColumnes(int margin, int count, int width)
{
    QString line(margin + 1, u' ');
    for (int number = 1; number <= count; ++number)
        line += u' ' + ("0000" + QString::number(number)).right(width);
    return line;
}

QString fittedLeft(const QString& text, int width)
{
    return text.leftJustified(width, u' ', true);
}

QString fittedRight(const QString& text, int width)
{
    return text.right(width).rightJustified(width);
}

QString blanks(int count)
{
    return QString(count, u' ');
}

QString oneDecimal(double number)
{
    return QString::number(number, 'f', 1).replace(u'.', u',');
}

QString twoDecimals(double number)
{
    return QString::number(number, 'f', 2).replace(u'.', u',');
}

QStringList folded(QString line, qsizetype most)
{
    const auto isBlank = [](QChar character) { return character.isSpace(); };
    QStringList pieces;
    while (line.size() > most) {
        const qsizetype indent = std::ranges::find_if_not(line, isBlank) - line.begin();
        const qsizetype blank = line.lastIndexOf(u' ', most);
        const qsizetype length = blank > indent ? blank : most;
        pieces.append(line.left(length));
        line = u' ' + line.mid(length).trimmed();
    }
    return pieces << line;
}

}
