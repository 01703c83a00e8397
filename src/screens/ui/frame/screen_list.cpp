#include "screens/ui/frame/screen_list.h"

#include <QPainter>
#include <QPainterPath>

#include <algorithm>

namespace screens {

namespace {

// Pixels of the stage.
constexpr double typeSize = 36;
constexpr double rowHeight = 56;
constexpr double headingHeight = 62;
constexpr double titlesHeight = 34;
constexpr double edge = 24;
constexpr double gap = 18;
constexpr double leastName = 250; ///< for which details give way
constexpr double longName = 340; ///< likewise, where somebody's is as long

/// How a column looks: its type, its side and the room before it.
struct Look {
    double size = typeSize;
    Qt::Alignment side = Qt::AlignRight;
    double before = gap;
};
Look lookOf(Part part)
{
    switch (part) {
    case Part::place:
        return {typeSize, Qt::AlignRight, 0};
    case Part::bib:
        return {32, Qt::AlignRight, gap};
    case Part::name:
        return {typeSize, Qt::AlignLeft, gap};
    case Part::detail:
        return {24, Qt::AlignRight, gap};
    case Part::time:
        return {typeSize, Qt::AlignRight, 26};
    case Part::fraction:
        return {24, Qt::AlignLeft, 1};
    case Part::gap:
        return {32, Qt::AlignRight, gap};
    case Part::figure:
        return {typeSize, Qt::AlignRight, 26};
    }
    return {};
}

Line lineOf(Part part, const QString& cell, const Colours& colours)
{
    const double size = lookOf(part).size;
    switch (part) {
    case Part::place: {
        const qsizetype place = cell.lastIndexOf(u' ') + 1; // behind a mark
        return {{cell.left(place), 21, colours.quiet}, {cell.mid(place), size, colours.text, true}};
    }
    case Part::name:
        return nameLine(cell, size, colours);
    case Part::time:
        return timeLine(cell, {}, size, colours);
    case Part::fraction:
        return {{cell.isEmpty() ? cell : u'.' + cell, size, colours.text}};
    case Part::figure:
        return {{cell, size, colours.text, true}};
    case Part::gap:
        return {{cell, size, colours.text}};
    case Part::bib:
    case Part::detail:
        return {{cell, size, colours.quiet}};
    }
    return {};
}

/// How far the title of a detail may reach to the left over the name, which has room.
double overhang(const std::vector<ScreenColumn>& columns, size_t column)
{
    const bool isBehindName = column > 0 && columns[column - 1].part == Part::name;
    return columns[column].part == Part::detail && isBehindName ? 60 : 0;
}

Line titleOf(const ScreenColumn& column, const Colours& colours)
{
    return {{(column.part == Part::fraction ? "  " : "") + column.title, 21, colours.quiet}};
}

}

ScreenList::ScreenList(const QString& name, const Colours& colours)
    : colours_(colours)
{
    setObjectName(name);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

void ScreenList::setColours(const Colours& colours)
{
    colours_ = colours;
    update();
}

void ScreenList::setTypeSize(double size)
{
    typeSize_ = size;
    places_.clear();
    update();
}

void ScreenList::setRows(int rows)
{
    fixedRows_ = rows;
    setSizePolicy(QSizePolicy::Expanding, rows > 0 ? QSizePolicy::Fixed : QSizePolicy::Expanding);
    updateGeometry();
}

void ScreenList::standInLineWith(ScreenList* other)
{
    inLine_ = other;
    places_.clear();
    update();
}

QSize ScreenList::sizeHint() const
{
    return {1, fixedRows_ > 0 ? int((headHeight() + fixedRows_ * rowHeight) * scale() + 1) : 1};
}

double ScreenList::scale() const
{
    return scaleOf(*this) * typeSize_;
}

void ScreenList::setHeading(const QString& heading, const QString& note)
{
    if (heading == heading_ && note == note_)
        return;
    heading_ = heading.trimmed();
    note_ = note;
    update();
}

void ScreenList::setTable(ScreenTable table)
{
    if (table == table_)
        return;
    table_ = std::move(table);
    places_.clear();
    if (inLine_) {
        inLine_->places_.clear();
        inLine_->update();
    }
    showsEnd_ ? showEnd() : showPage(page_);
    update();
}

double ScreenList::headHeight() const
{
    return (heading_.isEmpty() && note_.isEmpty() ? 8 : headingHeight) + titlesHeight;
}

int ScreenList::rowsPerPage() const
{
    return std::max(1, int((height() / scale() - headHeight()) / rowHeight + 0.02));
}

int ScreenList::pages() const
{
    return std::max(1, (int(table_.rows.size()) + rowsPerPage() - 1) / rowsPerPage());
}

void ScreenList::showPage(int page)
{
    showsEnd_ = false;
    const int there = std::clamp(page, 0, pages() - 1);
    if (there != page_)
        update();
    page_ = there;
}

bool ScreenList::turnPage()
{
    const bool goesOn = page_ + 1 < pages();
    showPage(goesOn ? page_ + 1 : 0);
    return goesOn;
}

void ScreenList::showEnd()
{
    page_ = pages() - 1;
    showsEnd_ = true;
    update();
}

int ScreenList::firstRow() const
{
    return showsEnd_ ? std::max(0, int(table_.rows.size()) - rowsPerPage()) : page_ * rowsPerPage();
}

QStringList ScreenList::shown() const
{
    QStringList lines;
    const int end = std::min(int(table_.rows.size()), firstRow() + rowsPerPage());
    for (int row = firstRow(); row < end; ++row)
        lines.append(table_.rows[size_t(row)].cells.join(u' ').simplified());
    return lines;
}

void ScreenList::resizeEvent(QResizeEvent*)
{
    places_.clear();
    showsEnd_ ? showEnd() : showPage(page_);
}

/// Of the widest cell on any page. The title counts too, but for the name's.
std::vector<double> ScreenList::neededWidths(double scale) const
{
    const size_t count = table_.columns.size();
    std::vector<double> widths(count);
    for (size_t column = 0; column < count; ++column) {
        const Part part = table_.columns[column].part;
        double& width = widths[column];
        QString widest; // digits have one width, so the longest of the texts will do among equal kinds
        for (const ScreenRow& row : table_.rows)
            if (const QString& cell = row.cells.value(qsizetype(column));
                cell.size() >= widest.size() && cell != widest) {
                widest = cell;
                width = std::max(width, widthOf(lineOf(part, cell, colours_), scale));
            }
        if (part != Part::name && (overhang(table_.columns, column) == 0 || widest.isEmpty() || column + 1 == count))
            width = std::max(width, widthOf(titleOf(table_.columns[column], colours_), scale));
    }
    return widths;
}

/// The name has the room that is left. Where that is too little, details are left out, the last one first.
void ScreenList::arrange(double scale)
{
    const size_t count = table_.columns.size();
    std::vector<double> widths = neededWidths(scale);
    if (inLine_ && inLine_->table_.columns == table_.columns)
        std::ranges::transform(
            widths, inLine_->neededWidths(scale), widths.begin(), [](double a, double b) { return std::max(a, b); });
    places_.assign(count, {});
    double longestName = 0;
    for (size_t column = 0; column < count; ++column)
        (table_.columns[column].part == Part::name ? longestName : places_[column].width) = widths[column];
    const auto room = [&] {
        double left = width() - 2 * edge * scale;
        for (size_t column = 0; column < count; ++column)
            if (table_.columns[column].part == Part::name || places_[column].width > 0)
                left -= places_[column].width + lookOf(table_.columns[column].part).before * scale;
        return left;
    };
    const double wanted = std::clamp(longestName * narrowest, leastName * scale, longName * scale);
    for (size_t column = count; column-- > 0 && room() < wanted;)
        if (table_.columns[column].part == Part::detail)
            places_[column].width = 0;

    const double forName = std::max(0.0, room());
    double at = edge * scale;
    for (size_t column = 0; column < count; ++column) {
        if (table_.columns[column].part == Part::name)
            places_[column].width = forName;
        if (places_[column].width <= 0)
            continue;
        at += lookOf(table_.columns[column].part).before * scale;
        places_[column].left = at;
        at += places_[column].width;
    }
}

void ScreenList::paintEvent(QPaintEvent*)
{
    const double scale = this->scale();
    if (places_.size() != table_.columns.size())
        arrange(scale);
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    QPainterPath outline;
    outline.addRoundedRect(rect(), 8 * scale, 8 * scale);
    painter.setClipPath(outline);
    painter.fillRect(rect(), colours_.ground);
    paintHead(painter, scale);

    const int end = std::min(int(table_.rows.size()), firstRow() + rowsPerPage());
    double top = headHeight() * scale;
    for (int row = firstRow(); row < end; ++row, top += rowHeight * scale) {
        const ScreenRow& shown = table_.rows[size_t(row)];
        const QRectF place(0, top, width(), rowHeight * scale);
        const Colours& colours = shown.mark == ScreenRow::Mark::leader ? colours::gold
            : shown.mark == ScreenRow::Mark::found                     ? colours::running
                                                                       : colours_;
        if (shown.mark != ScreenRow::Mark::none || row % 2 == 0)
            painter.fillRect(place, shown.mark == ScreenRow::Mark::none ? colours.stripe : colours.ground);
        paintRow(painter, shown, colours, place, scale);
    }
}

void ScreenList::paintHead(QPainter& painter, double scale) const
{
    const QRectF whole(edge * scale, 6 * scale, width() - 2 * edge * scale, headingHeight * scale);
    // The note's last word is what counts.
    const qsizetype end = note_.lastIndexOf(u' ') + 1;
    const Line note = {{note_.left(end), 24, colours_.quiet}, {note_.mid(end), 30, colours_.text, true}};
    const double noteWidth = note_.isEmpty() ? 0 : widthOf(note, scale) + gap * scale;
    draw(painter, whole, Qt::AlignRight, note, scale);
    draw(painter, whole.adjusted(0, 0, -noteWidth, 0), Qt::AlignLeft, {{heading_, 38, colours_.text, true}}, scale);
    for (size_t column = 0; column < places_.size(); ++column) {
        if (places_[column].width <= 0)
            continue;
        const Part part = table_.columns[column].part;
        const double over = overhang(table_.columns, column) * scale;
        draw(painter,
            {places_[column].left - over, (headHeight() - titlesHeight) * scale, places_[column].width + over,
                titlesHeight * scale},
            lookOf(part).side, titleOf(table_.columns[column], colours_), scale);
    }
}

void ScreenList::paintRow(
    QPainter& painter, const ScreenRow& row, const Colours& colours, const QRectF& place, double scale) const
{
    for (size_t column = 0; column < places_.size(); ++column) {
        const Part part = table_.columns[column].part;
        QString cell = row.cells.value(qsizetype(column));
        QRectF field(places_[column].left, place.top(), places_[column].width, place.height());
        if (part == Part::place && cell.endsWith(u'*')) { // hangs out, so that the figures stay in line
            cell.chop(1);
            draw(painter, field.translated(field.width() + 2 * scale, -6 * scale), Qt::AlignLeft,
                {{"*", 28, colours.text, true}}, scale);
        }
        draw(painter, field, lookOf(part).side, lineOf(part, cell, colours), scale, typeSize);
    }
}

}
