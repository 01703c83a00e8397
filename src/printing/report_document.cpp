#include "printing/report_document.h"

#include "common/office/print_folder.h"
#include "common/texts.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/text/rich_text.h"
#include "printing/kind_rules.h"
#include "printing/pages.h"

#include <QImage>

namespace printing {

namespace {

QByteArray twips(double points)
{
    return QByteArray::number(qRound(points * 20));
}

QByteArray picture(const common::Folders& folders, PagePlace place, int kind)
{
    const auto bytes = platform::readBytes(pagePicture(folders, place, kind));
    const QImage image = QImage::fromData(bytes.value_or(QByteArray()));
    if (image.isNull())
        return {};
    constexpr double margin = 20; // millimetres: it fits between the margins of every format
    const QSizeF size = pictureArea(place, image.size(), false, margin).size() * (72 / 25.4);
    return QByteArray(place == PagePlace::header ? "{\\header" : "{\\footer") + "\\pard{\\pict\\jpegblip\\picwgoal"
        + twips(size.width()) + "\\pichgoal" + twips(size.height()) + "\\picw" + QByteArray::number(image.width())
        + "\\pich" + QByteArray::number(image.height()) + "\r\n" + bytes->toHex() + "}\\par}\r\n";
}

/// In half points. A row that wrapped would put its gap where the next place is read.
int typeSizeOf(const QStringList& lines, const DocumentFormat& format)
{
    constexpr double sheetWidth = 595; // points
    qsizetype longest = 1;
    for (const QString& line : lines)
        longest = std::max(longest, line.size() - (std::find_if(line.rbegin(), line.rend(), [](QChar c) {
            return c != u' ';
        }) - line.rbegin()));
    const double column = (sheetWidth - format.leftMargin - format.rightMargin) / format.columns - 1;
    return int(2 * std::clamp(column / (double(longest) * characterWidth), format.size * leastOfSize, format.size));
}

QByteArray documentOf(const common::Folders& folders, const QStringList& lines, const DocumentFormat& format)
{
    constexpr double edge = 28;
    const QByteArray header = picture(folders, PagePlace::header, format.pictures);
    const QByteArray footer = picture(folders, PagePlace::footer, format.pictures);
    QByteArray document = QByteArray("{\\rtf1\\ansi\\ansicpg1252\\deff0{\\fonttbl{\\f0\\fmodern Liberation Mono;}}")
        + common::untouchedDocument + "\r\n\\paperw11906\\paperh16838\\margl" + twips(format.leftMargin) + "\\margr"
        + twips(format.rightMargin) + "\\margt" + twips(header.isEmpty() ? edge : 3 * edge) + "\\margb"
        + twips(footer.isEmpty() ? edge : 2 * edge) + "\\headery" + twips(edge) + "\\footery" + twips(edge / 2) + "\r\n"
        + header + footer;
    if (format.columns > 1)
        document += "\\cols" + QByteArray::number(format.columns) + "\\colsx20";
    document += "\\pard\\f0\\fs" + QByteArray::number(typeSizeOf(lines, format)) + (format.bold ? "\\b " : " ");
    for (const QString& line : lines)
        document += line.trimmed() == u"/" ? "\\page\r\n" : platform::richTextLetters(line) + "\\par\r\n";
    return document + "}\r\n";
}

/// The first name that is free, or that of a document which nobody has worked on.
QString pathOf(const QString& report)
{
    const QString name = report.left(report.lastIndexOf(u'.'));
    for (int number = 1;; ++number) {
        const QString path = name + (number > 1 ? QString(" (%1)").arg(number) : QString()) + ".rtf";
        if (platform::readBytes(path).value_or(common::untouchedDocument).contains(common::untouchedDocument))
            return path;
    }
}

}

DocumentFormat formats::ClasComp(common::RaceCategory category)
{
    if (rules::widestTwoColumnReport.holdsFor(category))
        return {.size = 6, .leftMargin = 65};
    return {.size = 7, .leftMargin = 25};
}

QString makeReportDocument(const common::Folders& folders, const QString& report, const DocumentFormat& format)
{
    const auto lines = platform::readLines(report);
    if (!lines)
        throw platform::Failure(text::noEsTrobaElFitxer + u' ' + report);
    const QString path = pathOf(report);
    platform::writeBytes(path, documentOf(folders, *lines, format));
    return path;
}

}
