#include "printing/pages.h"

#include "printing/report_lines.h"
#include "printing/typed_lines.h"

#include <algorithm>
#include <span>

namespace printing {

using common::Title;
using Style = PrintedLine::Style;

namespace {

// Millimetres
constexpr double usualMargin = 12;
constexpr double bannerTop = 9;
constexpr double bannerHeight = 15.5;
constexpr double pageLineHeight = 8;
constexpr double belowPageLine = 2.5;
constexpr double footerFromBelow = 17;
constexpr double footerHeight = 11;
constexpr double bottomEdge = 8;
constexpr double usualPitch = 4.1;

// Points
constexpr double firstHeadingSize = 18;
constexpr double headingSize = 13;

/// The margin and the type that the rows of a report leave.
struct Measure {
    double margin;
    double width; ///< between the margins
    double size;
    int hanging; ///< 1 where every row begins with a blank, which stands outside the margin

    double character() const { return size * characterWidth * millimetresInPoint; }
    double left() const { return margin - hanging * character(); }
    qsizetype charactersInLine() const { return qsizetype(width / character() + 0.01) + hanging; }
};

Measure measureOf(const std::vector<TypedLine>& lines, const PrintSettings& settings, double presetMargin)
{
    qsizetype longest = 2;
    int hanging = 1;
    for (const TypedLine& line : lines)
        if (isFixedPitch(line) && !line.text.isEmpty()) {
            longest = std::max(longest, line.text.size());
            hanging = hanging && line.text.startsWith(u' ');
        }
    const double sheet = sheetSize(settings.landscape).width();
    const double widthInSize = double(longest - hanging) * characterWidth * millimetresInPoint;
    const double size
        = std::clamp((sheet - 2 * usualMargin) / widthInSize, settings.fontSize * leastOfSize, settings.fontSize);
    const double besideRows = (sheet - widthInSize * size) / 2;
    // Across the sheet all is as wide as the rows, but never less than upright.
    const double margin = std::max(usualMargin,
        settings.landscape ? std::min(besideRows, (sheet - sheetSize(false).width()) / 2 + usualMargin)
                           : std::min(printersEdge + presetMargin, besideRows));
    return {margin, sheet - 2 * margin, size, hanging};
}

/// A line too wide for the sheet becomes several.
std::vector<TypedLine> foldedLines(const std::vector<TypedLine>& lines, qsizetype most)
{
    std::vector<TypedLine> pieces;
    for (const TypedLine& line : lines)
        for (const QString& piece : isFixedPitch(line) ? folded(line.text, most) : QStringList(line.text))
            pieces.push_back({line.style, piece, line.breaksPage, line.isEvent});
    return pieces;
}

/// No page ends before these have followed.
constexpr size_t rowsBelowTitles = 2;

/// A line is as high as it would like while the page has room, and never lower than its type.
struct Height {
    double least;
    double liked;
};

Height heightOf(Style style, double size)
{
    const double type = size * millimetresInPoint;
    if (style == Style::heading)
        return {type * 1.1, type * 1.5};
    const Height row = {type * 1.05, std::max(usualPitch, type * 1.15)};
    return style == Style::rule ? Height{row.least / 2, row.liked / 2} : row;
}

/// Across the sheet it grows with its width, to reach from margin to margin.
double heightOfBanner(bool landscape, double margin)
{
    const double upright = sheetSize(false).width() - 2 * usualMargin;
    const double width = sheetSize(landscape).width() - 2 * margin;
    return landscape ? bannerHeight * std::max(width / upright, 1.) : bannerHeight;
}

QRectF headArea(const PrintSettings& settings, double margin)
{
    return {margin, bannerTop + (settings.header < noPicture ? heightOfBanner(settings.landscape, margin) : 0),
        sheetSize(settings.landscape).width() - 2 * margin, pageLineHeight};
}

/// Fills page after page.
class Pages {
public:
    Pages(const Listing& listing, const PrintSettings& settings, const Measure& measure)
        : listing_(listing)
        , measure_(measure)
        , settings_(settings)
        , room_(roomForLines(settings, measure.margin))
        // Callers count on this one line more or less than the settings say.
        , linesOfPage_(std::max((settings.linesPerPage > 0 ? settings.linesPerPage : 65)
                  + (listing.look.print.form == PrintForm::plain ? -1 : 1),
              1))
    {
        breakPage();
    }

    void breakPage() { begin(linesOfPage_); }

    /// The next lines are these, and no page ends among them, if one can hold them all.
    void keepTogether(std::span<const TypedLine> lines)
    {
        const bool fitOnAPage = int(lines.size()) <= linesOfPage_ && heightOfAll(lines) <= room_.height();
        if (fitOnAPage && !hasRoomFor(lines) && !pages_.back().lines.empty())
            begin(linesOfPage_ + 1);
    }

    /// The first of these lines; the others will follow on its page, unless they would leave much of another one empty.
    /// A new page begins with name and titles of the table that goes on there.
    void add(std::span<const TypedLine> lines, std::span<const TypedLine> titles)
    {
        const bool areFew = 3 * int(lines.size()) <= linesOfPage_;
        if (!hasRoomFor(areFew ? lines : lines.first(1))) {
            begin(linesOfPage_ + 1);
            for (const TypedLine& title : titles)
                put(title);
        }
        put(lines.front());
    }

    std::vector<Page> take()
    {
        addPageLines(pages_, listing_, settings_);
        for (Page& page : pages_)
            space(page);
        return std::move(pages_);
    }

private:
    double sizeOf(Style style) const { return style == Style::heading ? nextHeadingSize_ : measure_.size; }

    double heightOfAll(std::span<const TypedLine> lines) const
    {
        double height = 0;
        for (const TypedLine& line : lines)
            height += heightOf(line.style, sizeOf(line.style)).least;
        return height;
    }

    bool hasRoomFor(std::span<const TypedLine> lines) const
    {
        return int(lines.size()) <= linesLeft_ && taken_ + heightOfAll(lines) <= room_.height();
    }

    void put(const TypedLine& line)
    {
        PrintedLine printed{line.style, line.text, {measure_.margin, 0, measure_.width, 0}, sizeOf(line.style)};
        if (line.style == Style::heading) {
            nextHeadingSize_ = headingSize;
        } else if (line.style != Style::rule) {
            printed.area.setLeft(measure_.left());
        } else if (!spansThePage(line.text)) {
            printed.area.setLeft(measure_.left() + double(indentOf(line.text)) * measure_.character());
            printed.area.setRight(
                std::min(printed.area.right(), measure_.left() + double(line.text.size()) * measure_.character()));
        }
        --linesLeft_;
        taken_ += heightOf(printed.style, printed.size).least;
        pages_.back().lines.push_back(std::move(printed));
    }

    void begin(int lines)
    {
        pages_.emplace_back().margin = measure_.margin;
        linesLeft_ = lines;
        taken_ = 0;
    }

    void space(Page& page) const
    {
        Height all = {0, 0};
        for (const PrintedLine& line : page.lines) {
            all.least += heightOf(line.style, line.size).least;
            all.liked += heightOf(line.style, line.size).liked;
        }
        const double room = room_.height();
        const double granted = all.liked <= room ? 1 : (room - all.least) / (all.liked - all.least);
        double y = room_.top();
        for (PrintedLine& line : page.lines) {
            const Height height = heightOf(line.style, line.size);
            line.area.moveTop(y);
            line.area.setHeight(height.least + granted * (height.liked - height.least));
            y = line.area.bottom();
        }
    }

    const Listing& listing_;
    const Measure measure_;
    const PrintSettings& settings_;
    const QRectF room_;
    const int linesOfPage_;
    std::vector<Page> pages_;
    int linesLeft_ = 0;
    double taken_ = 0;
    double nextHeadingSize_ = firstHeadingSize;
};

/// With what a table goes on behind the end of a page.
std::vector<TypedLine> nameAndTitles(const std::vector<TypedLine>& lines, const Table& table)
{
    std::vector<TypedLine> repeated(lines.begin() + ptrdiff_t(table.titles), lines.begin() + ptrdiff_t(table.rows));
    if (table.heading < table.titles && namesATable(lines[table.heading]))
        repeated.insert(repeated.begin(), lines[table.heading]);
    return repeated;
}

/// Rules part some tables, as the groups of a start order: behind the next one. The line itself where it begins no
/// part.
size_t endOfPart(const std::vector<TypedLine>& lines, size_t line, const Table& table)
{
    const auto isRule = [](const TypedLine& each) { return each.style == Style::rule && spansThePage(each.text); };
    if (line <= table.rows || !isRule(lines[line - 1]))
        return line;
    const auto end = lines.begin() + ptrdiff_t(table.end);
    const auto rule = std::find_if(lines.begin() + ptrdiff_t(line), end, isRule);
    return size_t(rule - lines.begin()) + (rule == end ? 0 : 1);
}

/// Blank lines that only a new page follows.
bool endsPage(const std::vector<TypedLine>& lines, size_t line)
{
    while (line < lines.size() && !lines[line].breaksPage && lines[line].text.trimmed().isEmpty())
        ++line;
    return line < lines.size() && lines[line].breaksPage;
}

}

std::vector<Page> pagesOf(const Listing& listing, const PrintSettings& settings)
{
    const std::vector<TypedLine> wanted = typedLines(listing);
    const Measure measure = measureOf(wanted, settings, listing.look.print.leftMargin);
    const std::vector<TypedLine> lines = foldedLines(wanted, measure.charactersInLine());
    const auto between = [&](size_t first, size_t end) { return std::span(lines).subspan(first, end - first); };
    const std::vector<Table> tables = tablesOf(lines);
    // Incidents, commissaires and signature end the official report.
    QStringList closing = {listing.subject.titles[Title::incidents], listing.subject.titles[Title::commissaires]};
    closing.removeAll(QString());
    auto table = tables.begin();
    std::vector<TypedLine> repeated;
    Pages pages(listing, settings, measure);
    for (size_t line = 0; line < lines.size(); ++line) {
        while (table != tables.end() && table->end <= line)
            ++table;
        const bool inRows = table != tables.end() && line >= table->rows;
        if (!inRows)
            repeated.clear();
        else if (line == table->rows)
            repeated = nameAndTitles(lines, *table);
        if (table != tables.end() && line == table->heading) {
            const size_t firstRows = table->rows + rowsBelowTitles; // of three, the last would take one of them along
            pages.keepTogether(between(line, firstRows + 1 < table->end ? firstRows : table->closed));
        }
        if (lines[line].style == Style::heading) // of a table that lists nobody, too
            pages.keepTogether(between(line, std::min(line + 2, lines.size())));
        if (closing.contains(lines[line].text.trimmed()))
            pages.keepTogether(between(line, lines.size()));
        // Neither the last row of a table nor the count below it ever stands alone.
        const bool isLastButOne = inRows && line > table->rows && line + 2 == table->end;
        const size_t together
            = std::max(isLastButOne ? table->closed : line + 1, inRows ? endOfPart(lines, line, *table) : 0);
        if (lines[line].breaksPage)
            pages.breakPage();
        else if (!endsPage(lines, line)) // they would begin a page of their own
            pages.add(between(line, together), repeated);
    }
    return pages.take();
}

bool belongsAcross(const Listing& listing, PrintSettings settings)
{
    constexpr double readable = 7;
    settings.landscape = false;
    return measureOf(typedLines(listing), settings, 0).size < std::min(readable, settings.fontSize);
}

void addPageLines(std::vector<Page>& pages, const Listing& listing, const PrintSettings& settings)
{
    QStringList details = {listing.subject.date, listing.name};
    details.removeAll(QString());
    int number = 0;
    for (Page& page : pages)
        page.head = {listing.subject.title, details, QString("Pagina %1 de %2").arg(++number).arg(pages.size()),
            headArea(settings, page.margin)};
}

QRectF roomForLines(const PrintSettings& settings, double margin)
{
    QRectF room = headArea(settings, margin);
    room.setTop(room.bottom() + belowPageLine);
    room.setBottom(
        sheetSize(settings.landscape).height() - (settings.footer < noPicture ? footerFromBelow + 1 : bottomEdge));
    return room;
}

QSizeF sheetSize(bool landscape)
{
    return landscape ? QSizeF(297, 210) : QSizeF(210, 297);
}

QRectF pictureArea(PagePlace place, QSizeF proportions, bool landscape, double margin)
{
    const QSizeF sheet = sheetSize(landscape);
    const bool header = place == PagePlace::header;
    const double banner = heightOfBanner(landscape, margin);
    const QSizeF size
        = proportions.scaled(sheet.width() - 2 * margin, header ? banner : footerHeight, Qt::KeepAspectRatio);
    return {QPointF(margin, header ? bannerTop + banner - size.height() : sheet.height() - footerFromBelow), size};
}

}
