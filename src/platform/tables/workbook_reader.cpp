#include "platform/tables/workbook_reader.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/texts.h"

#include <QXmlStreamReader>
#include <memory>
#include <zip.h>

namespace platform {

namespace {

constexpr int mostColumns = 16384;

/// Empty when the archive lacks it.
QByteArray partOf(const QByteArray& archive, const char* name)
{
    constexpr zip_uint64_t largest = 1 << 30;
    zip_source_t* source = zip_source_buffer_create(archive.constData(), zip_uint64_t(archive.size()), 0, nullptr);
    const std::unique_ptr<zip_t, decltype(&zip_discard)> zip(
        source ? zip_open_from_source(source, ZIP_RDONLY, nullptr) : nullptr, zip_discard);
    if (!zip) {
        zip_source_free(source);
        return {};
    }
    zip_stat_t about;
    if (zip_stat(zip.get(), name, 0, &about) != 0 || about.size > largest)
        return {};
    const std::unique_ptr<zip_file_t, decltype(&zip_fclose)> file(zip_fopen(zip.get(), name, 0), zip_fclose);
    QByteArray bytes(qsizetype(about.size), '\0');
    return file && zip_fread(file.get(), bytes.data(), about.size) == bytes.size() ? bytes : QByteArray();
}

/// The value or text within the element at hand, which may be parted into runs of different looks.
QString contentOf(QXmlStreamReader& xml)
{
    QString content;
    while (xml.readNextStartElement()) {
        if (xml.name() == u"t" || xml.name() == u"v")
            content += xml.readElementText();
        else if (xml.name() == u"r" || xml.name() == u"is")
            content += contentOf(xml);
        else
            xml.skipCurrentElement();
    }
    return content;
}

/// "AB12" is in column 28.
int columnOf(QStringView reference)
{
    int column = 0;
    for (const QChar letter : reference.left(3))
        if (letter >= u'A' && letter <= u'Z')
            column = column * 26 + letter.unicode() - u'A' + 1;
    return std::min(column, mostColumns);
}

void takeCell(QXmlStreamReader& xml, const QStringList& shared, QStringList& cells)
{
    const QString kind = xml.attributes().value("t").toString();
    const int column = columnOf(xml.attributes().value("r").toString());
    QString content = contentOf(xml);
    if (kind == "s")
        content = shared.value(content.toInt());
    else if ((kind.isEmpty() || kind == "n") && content.contains(u'E')) // a long licence typed as a number
        content = QString::number(content.toDouble(), 'f', 0);
    if (cells.size() < column - 1)
        cells.resize(column - 1);
    cells.append(content);
}

}

std::vector<WorkbookRow> readWorkbook(const QString& path)
{
    const QByteArray archive = readBytes(path).value_or(QByteArray());
    QStringList shared;
    for (QXmlStreamReader xml(partOf(archive, "xl/sharedStrings.xml")); !xml.atEnd();)
        if (xml.readNext() == QXmlStreamReader::StartElement && xml.name() == u"si")
            shared.append(contentOf(xml));

    std::vector<WorkbookRow> rows;
    QXmlStreamReader xml(partOf(archive, "xl/worksheets/sheet1.xml"));
    while (!xml.atEnd()) {
        if (xml.readNext() != QXmlStreamReader::StartElement)
            continue;
        if (xml.name() == u"row")
            rows.push_back({std::max(xml.attributes().value("r").toInt(), int(rows.size()) + 1), {}});
        else if (xml.name() == u"c" && !rows.empty())
            takeCell(xml, shared, rows.back().cells);
    }
    if (xml.hasError())
        throw Failure(text::notAWorkbook.with(path));
    std::erase_if(rows, [](const WorkbookRow& row) { return row.cells.join(QString()).trimmed().isEmpty(); });
    return rows;
}

}
