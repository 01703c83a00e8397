#include "support/reading/readers.h"

#include "platform/files/paths.h"

#include <QProcess>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace test {

namespace {

constexpr auto describeCells = R"(
import datetime, sys, openpyxl
sheet = openpyxl.load_workbook(open(sys.argv[1], "rb")).active
print("sheet", sheet.title)
for letter, column in sheet.column_dimensions.items():
    print(letter, int(column.width))
for cell in (cell for row in sheet.iter_rows() for cell in row):
    value = "" if cell.value is None else f"'{cell.value}'" if cell.data_type == "s" else str(cell.value)
    words = [value, cell.data_type == "f" and "formula", cell.font.b and "bold", cell.font.sz != 11 and f"{cell.font.sz:g}",
             cell.alignment.horizontal, cell.fill.fill_type and cell.fill.fgColor.rgb[2:],
             ":" in cell.number_format and cell.number_format]
    print(cell.coordinate, *filter(None, words))
)";

}

QString outputOf(const QString& program, const QStringList& arguments)
{
    QProcess process;
    process.start(program, arguments);
    EXPECT_TRUE(process.waitForFinished() && process.exitCode() == 0)
        << program.toStdString() << ": " << process.readAllStandardError().toStdString();
    return QString::fromUtf8(process.readAllStandardOutput());
}

QString scanned(const QImage& picture)
{
    const QTemporaryDir folder;
    picture.save(folder.filePath("code.png"));
    QString content = outputOf("zbarimg", {"-q", "--raw", "--nodbus", folder.filePath("code.png")});
    content.chop(1);
    return content;
}

QMap<QString, QString> cellsOfWorkbook(const QString& path)
{
    QMap<QString, QString> cells;
    const QString lines = outputOf(debianPython, {"-X", "utf8", "-c", describeCells, platform::realPath(path)});
    for (const QString& line : lines.split(u'\n', Qt::SkipEmptyParts))
        cells[line.section(u' ', 0, 0)] = line.section(u' ', 1);
    return cells;
}

}
