#include "support/reading/sheets.h"

#include "platform/files/paths.h"

#include <QXmlStreamReader>
#include <gtest/gtest.h>
#include <zip.h>

namespace test {

namespace {

QByteArray partOf(const QString& path, const char* name)
{
    QByteArray bytes;
    zip_t* archive = zip_open(platform::realPath(path).toUtf8().constData(), ZIP_RDONLY, nullptr);
    zip_stat_t about;
    if (archive && zip_stat(archive, name, 0, &about) == 0) {
        bytes.resize(qsizetype(about.size));
        zip_file_t* part = zip_fopen(archive, name, 0);
        zip_fread(part, bytes.data(), about.size);
        zip_fclose(part);
    }
    zip_discard(archive);
    return bytes;
}

/// "AB7" is in column 27.
int columnOf(QStringView cell)
{
    int column = 0;
    for (const QChar letter : cell)
        if (letter.isLetter())
            column = column * 26 + letter.unicode() - u'A' + 1;
    return column - 1;
}

}

std::vector<QStringList> rowsOfWorkbook(const QString& path)
{
    QStringList texts;
    for (QXmlStreamReader xml(partOf(path, "xl/sharedStrings.xml")); !xml.atEnd();)
        if (xml.readNext() == QXmlStreamReader::StartElement && xml.name() == u"t")
            texts.append(xml.readElementText());

    std::vector<QStringList> rows;
    for (QXmlStreamReader xml(partOf(path, "xl/worksheets/sheet1.xml")); !xml.atEnd();) {
        if (xml.readNext() != QXmlStreamReader::StartElement)
            continue;
        if (xml.name() == u"row") {
            rows.emplace_back();
        } else if (xml.name() == u"c") {
            EXPECT_TRUE(xml.attributes().value("t") == u"s") << "a cell is no text";
            rows.back().resize(columnOf(xml.attributes().value("r")));
        } else if (xml.name() == u"v") {
            rows.back().append(texts.value(xml.readElementText().toInt()));
        }
    }
    return rows;
}

}
