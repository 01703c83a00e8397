#include "platform/tables/workbook.h"

#include "platform/files/disk.h"
#include "platform/files/files.h"
#include "platform/text/numbers.h"

#include <QFile>
#include <QStringEncoder>
#include <QTemporaryDir>
#include <xlsxwriter.h>

namespace platform {

namespace {

/// Only what a spreadsheet would show again as it was written, with the decimal mark of its own country.
std::optional<double> numberOf(QString cell)
{
    constexpr qsizetype exactDigits = 15;
    cell.replace(u',', u'.');
    const QStringView digits = QStringView(cell).mid(cell.startsWith(u'-') ? 1 : 0);
    const auto isFigure = [](QChar each) { return (each >= u'0' && each <= u'9') || each == u'.'; };
    if (digits.isEmpty() || digits.size() > exactDigits || !std::all_of(digits.begin(), digits.end(), isFigure))
        return {};
    if (digits.front() == u'.' || digits.back() == u'.'
        || (digits.size() > 1 && digits[0] == u'0' && digits[1] != u'.'))
        return {};
    bool isNumber = false;
    const double number = cell.toDouble(&isNumber);
    return isNumber ? std::optional(number) : std::nullopt;
}

class SheetWriter {
public:
    SheetWriter(lxw_workbook* book, const FormattedSheet& sheet)
        : book_(book)
        , sheet_(sheet)
        , columns_(sheet.columns)
    {
        columns_.resize(std::max(columns_.size(), size_t(sheet.heading.filledColumns)));
        for (const QStringList& row : sheet.rows)
            columns_.resize(std::max(columns_.size(), size_t(row.size())));
    }

    lxw_error write()
    {
        const QByteArray name = sheet_.name.toUtf8();
        if (const lxw_error fault = workbook_validate_sheet_name(book_, name.constData()))
            return fault;
        page_ = workbook_add_worksheet(book_, name.constData());
        if (!page_)
            return LXW_ERROR_MEMORY_MALLOC_FAILED;
        layOutColumns();
        for (size_t row = 0; !fault_ && row < sheet_.rows.size(); ++row) {
            if (row < sheet_.titleRows)
                writeTitle(row);
            else if (std::ranges::binary_search(sheet_.headingRows, row))
                writeHeadings(row);
            else
                writeValues(row);
        }
        return fault_;
    }

private:
    lxw_format* formatOf(const SheetColumn& column) const
    {
        lxw_format* format = workbook_add_format(book_);
        if (!format)
            throw std::bad_alloc();
        if (column.side != SheetColumn::Side::usual)
            format_set_align(format, column.side == SheetColumn::Side::left ? LXW_ALIGN_LEFT : LXW_ALIGN_CENTER);
        if (column.prominent) {
            format_set_bold(format);
            format_set_font_size(format, 12);
        }
        if (column.kind == SheetColumn::Kind::duration)
            format_set_num_format(format, "[h]:mm:ss;@");
        else if (column.kind == SheetColumn::Kind::text)
            format_set_num_format(format, "@");
        return format;
    }

    /// The library looks up a format that equals another, or changes nothing, anew for every cell. That doubles the
    /// time.
    lxw_format* sharedFormatOf(size_t column) const
    {
        if (columns_[column] == SheetColumn{.kind = SheetColumn::Kind::general})
            return nullptr;
        const auto first = size_t(std::ranges::find(columns_, columns_[column]) - columns_.begin());
        return first < column ? formats_[first] : formatOf(columns_[column]);
    }

    /// The library cannot fit them, and a time that has no room shows as "###".
    void layOutColumns()
    {
        constexpr double margin = 2, widthOfCapitals = 1.15;
        std::vector<qsizetype> longest(columns_.size(), 1);
        for (size_t row = sheet_.titleRows; row < sheet_.rows.size(); ++row)
            for (qsizetype column = 0; column < sheet_.rows[row].size(); ++column)
                longest[size_t(column)] = std::max(longest[size_t(column)], sheet_.rows[row][column].size());
        for (size_t column = 0; column < columns_.size(); ++column) {
            formats_.push_back(sharedFormatOf(column));
            const double width = std::min(double(longest[column]) * widthOfCapitals + margin, 255.0);
            note(worksheet_set_column(page_, lxw_col_t(column), lxw_col_t(column), width, formats_.back()));
        }
    }

    void writeText(size_t row, size_t column, const QString& cell, lxw_format* format)
    {
        // One buffer for all cells: a large list has some hundred thousand of them.
        utf8_.resize(size_t(encoder_.requiredSpace(cell.size())) + 1);
        *encoder_.appendToBuffer(utf8_.data(), cell) = '\0';
        note(worksheet_write_string(page_, lxw_row_t(row), lxw_col_t(column), utf8_.data(), format));
    }

    void writeTitle(size_t row)
    {
        lxw_format* format = formatOf({.side = SheetColumn::Side::left, .prominent = true});
        for (qsizetype column = 0; column < sheet_.rows[row].size(); ++column)
            if (!sheet_.rows[row][column].isEmpty())
                writeText(row, size_t(column), sheet_.rows[row][column], format);
    }

    void writeHeadings(size_t row)
    {
        const QStringList& cells = sheet_.rows[row];
        const HeadingLook& look = sheet_.heading;
        const qsizetype filled = look.filledColumns > 0 ? look.filledColumns : cells.size();
        for (qsizetype column = 0; column < std::max(cells.size(), filled); ++column) {
            lxw_format* format = formatOf(columns_[size_t(column)]);
            if (look.bold)
                format_set_bold(format);
            if (look.centred)
                format_set_align(format, LXW_ALIGN_CENTER);
            if (look.fill != 0 && column < filled)
                format_set_bg_color(format, look.fill);
            writeText(row, size_t(column), cells.value(column), format);
        }
    }

    void writeValues(size_t row)
    {
        const QStringList& cells = sheet_.rows[row];
        for (size_t column = 0; column < size_t(cells.size()); ++column) {
            const QString& cell = cells[qsizetype(column)];
            if (const auto value = valueOf(cell, columns_[column].kind))
                note(worksheet_write_number(page_, lxw_row_t(row), lxw_col_t(column), *value, formats_[column]));
            else if (!cell.isEmpty())
                writeText(row, column, cell, formats_[column]);
        }
    }

    static std::optional<double> valueOf(const QString& cell, SheetColumn::Kind kind)
    {
        constexpr double secondsOfDay = 24 * 3600;
        if (kind == SheetColumn::Kind::general)
            return numberOf(cell);
        if (kind == SheetColumn::Kind::duration)
            if (const auto seconds = secondsOfDuration(cell))
                return *seconds / secondsOfDay;
        return {};
    }

    void note(lxw_error fault) { fault_ = fault_ ? fault_ : fault; }

    lxw_workbook* book_;
    const FormattedSheet& sheet_;
    std::vector<SheetColumn> columns_;
    std::vector<lxw_format*> formats_;
    QStringEncoder encoder_{QStringEncoder::Utf8, QStringEncoder::Flag::Stateless};
    std::vector<char> utf8_;
    lxw_worksheet* page_ = nullptr;
    lxw_error fault_ = LXW_NO_ERROR;
};

}

std::optional<int> secondsOfDuration(QStringView cell)
{
    const auto parts = cell.split(u':');
    if (parts.size() != 3 || parts[0].size() > 4)
        return {};
    const auto hours = parseWhole(parts[0]), minutes = parseWhole(parts[1]), seconds = parseWhole(parts[2]);
    if (!hours || !minutes || !seconds || *minutes > 59 || *seconds > 59)
        return {};
    return (*hours * 60 + *minutes) * 60 + *seconds;
}

void writeWorkbook(const QString& path, const Sheet& sheet)
{
    FormattedSheet whole{.name = sheet.name, .rows = {sheet.headings}, .headingRows = {0}, .heading = {.bold = true}};
    whole.rows.insert(whole.rows.end(), sheet.rows.begin(), sheet.rows.end());
    writeFormattedWorkbook(path, whole);
}

void writeFormattedWorkbook(const QString& path, const FormattedSheet& sheet)
{
    const auto check = [&](lxw_error fault) {
        if (fault)
            throw notWritten(path, QString::fromUtf8(lxw_strerror(fault)));
    };
    // The library writes only to a file of its own, and not in one step.
    const QTemporaryDir aside;
    check(aside.isValid() ? LXW_NO_ERROR : LXW_ERROR_CREATING_TMPFILE);
    QFile made(aside.filePath("book.xlsx"));
    lxw_workbook* book = workbook_new(made.fileName().toUtf8().constData());
    check(book ? LXW_NO_ERROR : LXW_ERROR_MEMORY_MALLOC_FAILED);
    const lxw_error filled = SheetWriter(book, sheet).write();
    const lxw_error closed = workbook_close(book);
    check(filled);
    check(closed);
    check(made.open(QIODevice::ReadOnly) ? LXW_NO_ERROR : LXW_ERROR_READING_TMPFILE);
    writeBytes(path, made.readAll());
}

}
