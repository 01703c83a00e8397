#include "printing/pages.h"

#include <algorithm>

namespace printing {

namespace {

// Millimetres from the edges of the sheet. No printer reaches its edge.
constexpr double edge = 5;
constexpr double leftEdge = 6;
constexpr double top = 6;
constexpr double headerTop = 11;
constexpr double headerLeft = 26;
constexpr double footerFromBelow = 16;

constexpr double pointsInMillimetre = 72 / 25.4;
constexpr double leastOfSize = 0.6; ///< to which wide reports shrink; lines wider still are folded
constexpr double pageNumberSize = 7;

// Of the type size, in the fonts that the pages are painted with.
constexpr double signWidth = 0.6001;
constexpr double lineHeight = 1.133;
constexpr double headingHeight = 1.15;

double heightOf(double size, bool heading)
{
    return size * (heading ? headingHeight : lineHeight) / pointsInMillimetre;
}

/// What tells the two forms apart.
struct FormRules {
    double textBelowHeader;
    int linesMore; ///< on a page, beside the lines a page of the settings; callers count on it
    bool withPageNumbers;
};

FormRules rulesOf(PrintForm form)
{
    return form == PrintForm::plain ? FormRules{31, -1, false} : FormRules{26, 1, true};
}

bool isBlank(QChar sign)
{
    return sign.isSpace();
}

QString withoutEnd(const QString& text)
{
    qsizetype length = text.size();
    while (length > 0 && text[length - 1].isSpace())
        --length;
    return text.left(length);
}

/// Tells headings by the printed titles.
class Headings {
public:
    Headings(const common::PrintTitles& titles, PrintForm form)
        : form_(form)
    {
        for (int number = 1; number <= common::PrintTitles::most; ++number)
            titles_.push_back({withoutEnd(titles[common::Title(number)]), titles.headingSize(common::Title(number))});
    }

    /// How many points larger than the body the line is. The first title that fits decides.
    int sizeOf(const QString& line) const
    {
        if (form_ == PrintForm::numbered && line.startsWith(u'.'))
            return 1;
        const QString key = keyOf(line);
        for (const auto& [title, size] : titles_)
            if (form_ == PrintForm::numbered ? title.startsWith(key) : isTitle(line, key, title))
                return size;
        return 0;
    }

private:
    static constexpr qsizetype compared = 7; ///< signs, in the plain form

    /// "Categoria : Elite" is told by "Categoria": what stands before the colon and its blank.
    QString keyOf(const QString& line) const
    {
        if (form_ == PrintForm::plain)
            return line.left(compared);
        const qsizetype colon = line.indexOf(u':');
        return line.left(std::max<qsizetype>((colon < 0 ? line.size() : colon) - 1, 0)).trimmed();
    }

    static bool isTitle(const QString& line, const QString& key, const QString& title)
    {
        return line == title || (!key.trimmed().isEmpty() && title.left(compared) == key);
    }

    const PrintForm form_;
    std::vector<std::pair<QString, int>> titles_;
};

class Pages {
public:
    Pages(const PrintSettings& settings, double left, double size, const FormRules& rules)
        : rules_(rules)
        , left_(left)
        , size_(size)
        , top_(settings.header < noPicture ? rules.textBelowHeader : top)
        , bottom_(sheetSize(settings.landscape).height() - (settings.footer < noPicture ? footerFromBelow : edge))
        , linesOfPage_(std::max((settings.linesPerPage > 0 ? settings.linesPerPage : 65) + rules.linesMore, 1))
    {
        begin(linesOfPage_);
    }

    void breakPage() { begin(linesOfPage_); }

    void add(const QString& text, int larger)
    {
        PrintedLine line{text, {left_, 0}, size_ + larger, larger > 0};
        if (line.heading) {
            // Its blanks are narrower than those of the body; it begins in the same column all the same.
            const qsizetype blanks = std::find_if_not(text.begin(), text.end(), &isBlank) - text.begin();
            line.text.remove(0, blanks);
            line.corner.rx() += double(blanks) * size_ * signWidth / pointsInMillimetre;
        }
        const double height = heightOf(line.size, line.heading);
        if (room_ == 0 || y_ + height > bottom_)
            begin(linesOfPage_ + 1);
        line.corner.setY(y_);
        pages_.back().push_back(line);
        y_ += height;
        --room_;
    }

    std::vector<Page> take()
    {
        // A break behind the last line asks for no sheet more.
        while (pages_.size() > 1 && pages_.back().empty())
            pages_.pop_back();
        if (rules_.withPageNumbers)
            numberPages();
        return std::move(pages_);
    }

private:
    void begin(int lines)
    {
        pages_.emplace_back();
        room_ = lines;
        y_ = top_;
        if (rules_.withPageNumbers)
            y_ = numberCorner(pages_.size()).y() + heightOf(pageNumberSize, true) + heightOf(size_, false);
    }

    /// The first page begins with an empty line.
    QPointF numberCorner(size_t page) const
    {
        return page == 1 ? QPointF(166, top_ + heightOf(size_, false)) : QPointF(171, top_);
    }

    void numberPages()
    {
        for (size_t page = 1; page <= pages_.size(); ++page) {
            const QString number = QString("Pagina %1 de %2").arg(page).arg(pages_.size());
            pages_[page - 1].push_back({number, numberCorner(page), pageNumberSize, true});
        }
    }

    const FormRules rules_;
    const double left_;
    const double size_;
    const double top_;
    const double bottom_;
    const int linesOfPage_;
    std::vector<Page> pages_;
    int room_ = 0;
    double y_ = 0;
};

/// The line in pieces of so many signs at most, broken at blanks.
QStringList folded(QString line, qsizetype most)
{
    QStringList pieces;
    while (withoutEnd(line).size() > most) {
        const qsizetype blank = line.lastIndexOf(u' ', most);
        const qsizetype length = blank > 0 ? blank : most;
        pieces.append(line.left(length));
        line = line.mid(length).trimmed();
    }
    return pieces << line;
}

}

std::vector<Page> pagesOf(const QStringList& lines, const common::PrintTitles& titles, const PrintSettings& settings,
    double leftMargin, PrintForm form)
{
    qsizetype longest = 1;
    for (const QString& line : lines)
        longest = std::max(longest, withoutEnd(line).size());
    const double width = sheetSize(settings.landscape).width() - leftEdge - edge;
    const double sign = signWidth / pointsInMillimetre;
    const double size
        = std::clamp(width / (double(longest) * sign), settings.fontSize * leastOfSize, settings.fontSize);
    const double spare = std::max(width - double(longest) * sign * size, 0.0);
    const double margin = form == PrintForm::plain ? 0 : std::min(leftMargin, spare);

    const Headings headings(titles, form);
    Pages pages(settings, leftEdge + margin, size, rulesOf(form));
    for (const QString& line : lines) {
        if (withoutEnd(line) == u"/") {
            pages.breakPage();
            continue;
        }
        const int larger = headings.sizeOf(line);
        const bool dotted = form == PrintForm::numbered && line.startsWith(u'.');
        for (const QString& piece : folded(dotted ? u' ' + line.mid(1) : line, qsizetype(width / (sign * size) + 0.01)))
            pages.add(piece, larger);
    }
    return pages.take();
}

QSizeF sheetSize(bool landscape)
{
    return landscape ? QSizeF(297, 210) : QSizeF(210, 297);
}

QSizeF ownSizeOf(const QImage& picture)
{
    constexpr double millimetres = 1000;
    return {millimetres * picture.width() / picture.dotsPerMeterX(),
        millimetres * picture.height() / picture.dotsPerMeterY()};
}

QRectF pictureArea(PagePlace place, QSizeF ownSize, bool landscape)
{
    const QSizeF sheet = sheetSize(landscape);
    const double y = place == PagePlace::header ? headerTop : sheet.height() - footerFromBelow;
    const double height = place == PagePlace::header ? rulesOf(PrintForm::numbered).textBelowHeader - headerTop
                                                     : footerFromBelow - edge;
    const QSizeF room(sheet.width() - headerLeft - edge, height);
    if (ownSize.width() > room.width() || ownSize.height() > room.height())
        ownSize.scale(room, Qt::KeepAspectRatio);
    return {QPointF(headerLeft, y), ownSize};
}

}
