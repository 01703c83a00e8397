#include "printing/pages.h"

#include "printing/report_lines.h"

#include <algorithm>

namespace printing {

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

QString withoutEnd(const QString& text)
{
    qsizetype length = text.size();
    while (length > 0 && text[length - 1].isSpace())
        --length;
    return text.left(length);
}

qsizetype indentOf(const QString& text)
{
    return std::find_if_not(text.begin(), text.end(), [](QChar c) { return c.isSpace(); }) - text.begin();
}

/// Tells headings by the printed titles.
class Headings {
public:
    explicit Headings(const common::PrintTitles& titles)
    {
        for (int number = 1; number <= common::PrintTitles::most; ++number)
            titles_.push_back({titles[common::Title(number)], titles.headingSize(common::Title(number)) > 0});
        for (const auto& [title, isHeading] : titles_)
            if (isHeading && !title.isEmpty())
                initials_ += title.front();
    }

    /// "Categoria : Elite" is told by "Categoria"; the first title that begins so decides.
    bool has(const QString& line) const
    {
        const qsizetype colon = line.indexOf(u':');
        const QString key = line.left(std::max<qsizetype>((colon < 0 ? line.size() : colon) - 1, 0)).trimmed();
        if (key.isEmpty() || !initials_.contains(key.front()))
            return false;
        const auto found
            = std::ranges::find_if(titles_, [&](const auto& title) { return title.first.startsWith(key); });
        return found != titles_.end() && found->second;
    }

private:
    std::vector<std::pair<QString, bool>> titles_;
    QString initials_; ///< of the headings: the rows of a long list need no search
};

/// A line of the report, told for what it is.
struct TypedLine {
    Style style;
    QString text;
    bool breaksPage = false;
};

/// Hyphens alone, also over both halves of a list in two columns.
bool isRule(const QString& line)
{
    return line.contains("---")
        && std::ranges::all_of(line, [](QChar c) { return c == u'-' || c == u' ' || c == u'¦'; });
}

/// Others underline a sum or wait for a signature, and stay where they are.
bool spansThePage(const QString& rule)
{
    constexpr int mostIndent = 12;
    return indentOf(rule) <= mostIndent;
}

/// Column titles stand close to what is above them; behind so many rows under another rule, a rule ends their table.
bool endsATable(const std::vector<TypedLine>& lines)
{
    constexpr int mostTitleLines = 2;
    const auto above = std::find_if(lines.rbegin(), lines.rend(),
        [](const TypedLine& line) { return line.style != Style::row || line.text.isEmpty(); });
    return above - lines.rbegin() > mostTitleLines && above != lines.rend() && above->style == Style::rule;
}

std::vector<TypedLine> linesOf(const Listing& listing)
{
    const Headings headings(listing.subject.titles);
    std::vector<TypedLine> lines;
    for (const QString& whole : listing.lines) {
        const QString line = withoutEnd(whole);
        if (line == u"/") {
            lines.push_back({Style::row, {}, true});
        } else if (isRule(line)) {
            if (spansThePage(line) && !lines.empty() && lines.back().style == Style::row && !endsATable(lines))
                lines.back().style = Style::columnTitles;
            lines.push_back({Style::rule, line});
        } else if (line.startsWith(u'.') || headings.has(line)) {
            lines.push_back({Style::heading, line.mid(line.startsWith(u'.')).simplified()});
        } else {
            lines.push_back({Style::row, line});
        }
    }
    return lines;
}

bool isFixedPitch(const TypedLine& line)
{
    return line.style == Style::row || line.style == Style::columnTitles;
}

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
    const double margin
        = std::max(usualMargin, std::min(printersEdge + presetMargin, (sheet - widthInSize * size) / 2));
    return {margin, sheet - 2 * margin, size, hanging};
}

/// A line is as high as it would like while the page has room, and never lower than its type.
struct Height {
    double least;
    double liked;
};

Height heightOf(const PrintedLine& line)
{
    const double type = line.size * millimetresInPoint;
    if (line.style == Style::heading)
        return {type * 1.1, type * 1.5};
    const Height row = {type * 1.05, std::max(usualPitch, type * 1.15)};
    return line.style == Style::rule ? Height{row.least / 2, row.liked / 2} : row;
}

QRectF headArea(const PrintSettings& settings, double margin)
{
    return {margin, settings.header < noPicture ? bannerTop + bannerHeight : bannerTop,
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

    void add(Style style, const QString& text)
    {
        PrintedLine line{style, text, {measure_.margin, 0, measure_.width, 0}, measure_.size};
        if (style == Style::heading) {
            line.size = std::exchange(nextHeadingSize_, headingSize);
        } else if (style != Style::rule) {
            line.area.setLeft(measure_.left());
        } else if (!spansThePage(text)) {
            line.area.setLeft(measure_.left() + double(indentOf(text)) * measure_.character());
            line.area.setRight(
                std::min(line.area.right(), measure_.left() + double(text.size()) * measure_.character()));
        }
        if (linesLeft_ == 0 || taken_ + heightOf(line).least > room_.height())
            begin(linesOfPage_ + 1);
        --linesLeft_;
        taken_ += heightOf(line).least;
        pages_.back().lines.push_back(line);
    }

    std::vector<Page> take()
    {
        // A break behind the last line asks for no sheet more.
        while (pages_.size() > 1 && pages_.back().lines.empty())
            pages_.pop_back();
        addPageLines(pages_, listing_, settings_);
        for (Page& page : pages_)
            space(page);
        return std::move(pages_);
    }

private:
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
            all.least += heightOf(line).least;
            all.liked += heightOf(line).liked;
        }
        const double room = room_.height();
        const double granted = all.liked <= room ? 1 : (room - all.least) / (all.liked - all.least);
        double y = room_.top();
        for (PrintedLine& line : page.lines) {
            const Height height = heightOf(line);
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

}

std::vector<Page> pagesOf(const Listing& listing, const PrintSettings& settings)
{
    const std::vector<TypedLine> lines = linesOf(listing);
    const Measure measure = measureOf(lines, settings, listing.look.print.leftMargin);
    Pages pages(listing, settings, measure);
    for (const TypedLine& line : lines) {
        if (line.breaksPage)
            pages.breakPage();
        else
            for (const QString& piece :
                isFixedPitch(line) ? folded(line.text, measure.charactersInLine()) : QStringList(line.text))
                pages.add(line.style, piece);
    }
    return pages.take();
}

bool belongsAcross(const Listing& listing, PrintSettings settings)
{
    constexpr double readable = 7;
    settings.landscape = false;
    return measureOf(linesOf(listing), settings, 0).size < std::min(readable, settings.fontSize);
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
    const QSizeF size
        = proportions.scaled(sheet.width() - 2 * margin, header ? bannerHeight : footerHeight, Qt::KeepAspectRatio);
    return {
        QPointF(margin, header ? bannerTop + bannerHeight - size.height() : sheet.height() - footerFromBelow), size};
}

}
