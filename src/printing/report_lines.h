#pragma once
#include <QStringList>

#include <vector>

/// Reports are printed in a fixed-pitch font, so every column is a position in the line.
/// Positions are absolute, the margin included.
namespace printing {

/// A text and its stop: the next text begins right behind that many characters of the line.
/// The last text of a line needs none.
struct ReportColumn {
    QString text;
    int stop = 0;
};

/// `posaColumnes(1, {{place, 6}, {name, 40}, {time}})`. A text that runs over its stop is cut so
/// that one blank parts it from the next; one that ends exactly there gets no blank behind it,
/// as stored reports are read back by position. The last text is never cut.
QString posaColumnes(int margin, const std::vector<ReportColumn>& columns);

/// A rule of dashes.
QString posaGuions(int margin, int dashes);

/// Heading of the races of a series: "   01 02 03".
QString posaNumerosColumnes(int margin, int count, int width);

/// Exactly `width` characters: words lose their end, figures stand right and lose their beginning.
QString fittedLeft(const QString& text, int width);
QString fittedRight(const QString& text, int width);

QString blanks(int count);

/// "12,0"
QString oneDecimal(double number);
/// "12,00"
QString twoDecimals(double number);

/// The line in pieces of so many characters at most, broken at blanks. The later ones begin with a blank.
QStringList folded(QString line, qsizetype most);

}
