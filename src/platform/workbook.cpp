#include "platform/workbook.h"

#include "platform/failure.h"
#include "platform/files.h"
#include "platform/texts.h"

#include <QFile>
#include <QTemporaryDir>
#include <xlsxwriter.h>

namespace platform {

namespace {

lxw_error writeRow(lxw_worksheet* page, size_t row, const QStringList& cells, lxw_format* format)
{
    for (qsizetype column = 0; column < cells.size(); ++column)
        if (const lxw_error fault = worksheet_write_string(
                page, lxw_row_t(row), lxw_col_t(column), cells[column].toUtf8().constData(), format))
            return fault;
    return LXW_NO_ERROR;
}

void fitColumns(lxw_worksheet* page, const Sheet& sheet)
{
    constexpr int margin = 2;
    for (qsizetype column = 0; column < sheet.headings.size(); ++column) {
        qsizetype width = sheet.headings[column].size();
        for (const QStringList& row : sheet.rows)
            width = std::max(width, row.value(column).size());
        worksheet_set_column(page, lxw_col_t(column), lxw_col_t(column), double(width + margin), nullptr);
    }
}

lxw_error fill(lxw_workbook* book, const Sheet& sheet)
{
    const QByteArray name = sheet.name.toUtf8();
    if (const lxw_error fault = workbook_validate_sheet_name(book, name.constData()))
        return fault;
    lxw_worksheet* page = workbook_add_worksheet(book, name.constData());
    lxw_format* bold = workbook_add_format(book);
    if (!page || !bold)
        return LXW_ERROR_MEMORY_MALLOC_FAILED;
    format_set_bold(bold);
    fitColumns(page, sheet);
    lxw_error fault = writeRow(page, 0, sheet.headings, bold);
    for (size_t row = 0; !fault && row < sheet.rows.size(); ++row)
        fault = writeRow(page, row + 1, sheet.rows[row], nullptr);
    return fault;
}

}

void writeWorkbook(const QString& path, const Sheet& sheet)
{
    const auto check = [&](lxw_error fault) {
        if (fault)
            throw Failure(text::fileNotWritable.with(path, QString::fromUtf8(lxw_strerror(fault))));
    };
    // The library writes only to a file of its own, and not in one step.
    const QTemporaryDir aside;
    check(aside.isValid() ? LXW_NO_ERROR : LXW_ERROR_CREATING_TMPFILE);
    QFile made(aside.filePath("book.xlsx"));
    lxw_workbook* book = workbook_new(made.fileName().toUtf8().constData());
    check(book ? LXW_NO_ERROR : LXW_ERROR_MEMORY_MALLOC_FAILED);
    const lxw_error filled = fill(book, sheet);
    const lxw_error closed = workbook_close(book);
    check(filled);
    check(closed);
    check(made.open(QIODevice::ReadOnly) ? LXW_NO_ERROR : LXW_ERROR_READING_TMPFILE);
    writeBytes(path, made.readAll());
}

}
