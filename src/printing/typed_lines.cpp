#include "printing/typed_lines.h"

#include <algorithm>

namespace printing {

using Style = PrintedLine::Style;

bool isFixedPitch(const TypedLine& line)
{
    return line.style == Style::row || line.style == Style::columnTitles;
}

bool namesATable(const TypedLine& line)
{
    return line.style == Style::heading || line.isEvent;
}

qsizetype indentOf(const QString& text)
{
    return std::find_if_not(text.begin(), text.end(), [](QChar c) { return c.isSpace(); }) - text.begin();
}

bool spansThePage(const QString& rule)
{
    constexpr int mostIndent = 12;
    return indentOf(rule) <= mostIndent;
}

namespace {

QString withoutEnd(const QString& text)
{
    qsizetype length = text.size();
    while (length > 0 && text[length - 1].isSpace())
        --length;
    return text.left(length);
}

/// "Classificació per equips  Dorsals grocs" has its jersey there: a name and no columns. Else -1.
qsizetype startOfJersey(const QString& line)
{
    const qsizetype gap = line.indexOf("  ", indentOf(line));
    return gap >= 0 && gap == line.lastIndexOf("  ") ? gap : -1;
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

    /// "Categoria : Elite" and "Categoria - Elite" are told by "Categoria"; the first title that begins so decides.
    /// None stands over two columns.
    bool has(const QString& line) const
    {
        if (line.contains(u'¦'))
            return false;
        const qsizetype colon = line.indexOf(u':');
        const qsizetype dash = line.indexOf(" - ");
        const qsizetype jersey = colon < 0 && dash < 0 ? startOfJersey(line) : -1;
        const qsizetype end = colon >= 0 ? colon : dash >= 0 ? dash + 1 : jersey >= 0 ? jersey + 1 : line.size();
        const QString key = line.left(std::max<qsizetype>(end - 1, 0)).trimmed();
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

/// Hyphens alone, also over both halves of a list in two columns.
bool isRule(const QString& line)
{
    return line.contains("---")
        && std::ranges::all_of(line, [](QChar c) { return c == u'-' || c == u' ' || c == u'¦'; });
}

/// As the press gets them: where a rule of the one stands beside words of the other, none of their lines is for both.
bool areTwoReports(const QStringList& lines)
{
    return std::ranges::any_of(lines, [](const QString& line) {
        const qsizetype border = line.indexOf(u'¦');
        const QString left = line.left(border).trimmed(), right = line.mid(border + 1).trimmed();
        return border >= 0 && !left.isEmpty() && !right.isEmpty() && isRule(left) != isRule(right);
    });
}

/// Also in both of two columns.
bool isBlank(const TypedLine& line)
{
    return std::ranges::all_of(line.text, [](QChar c) { return c == u' ' || c == u'¦'; });
}

/// Column titles stand close to what is above them; behind so many rows under another rule, a rule ends their table.
bool endsATable(const std::vector<TypedLine>& lines)
{
    constexpr int mostTitleLines = 2;
    const auto above = std::find_if(
        lines.rbegin(), lines.rend(), [](const TypedLine& line) { return line.style != Style::row || isBlank(line); });
    return above - lines.rbegin() > mostTitleLines && above != lines.rend() && above->style == Style::rule;
}

/// As the rows of riders do, and no titles.
bool beginsWithANumber(const QString& line)
{
    const auto first = std::ranges::find_if(line, [](QChar sign) { return !sign.isSpace() && sign != u'|'; });
    return first != line.end() && first->isDigit();
}

/// Blank lines at the end need no paper, nor do tables that list nobody, or a heading on a page of its own.
void dropEmptyEnd(std::vector<TypedLine>& lines, const Headings& headings)
{
    // Column titles may stand behind it.
    const auto isHeading = [&](const TypedLine& line) { return headings.has(line.text.trimmed().section("  ", 0, 0)); };
    const auto emptyLinesBefore = [&](size_t end) -> size_t {
        if (end == 0)
            return 0;
        if (isBlank(lines[end - 1]) || (end > 1 && isHeading(lines[end - 1]) && lines[end - 2].breaksPage))
            return 1;
        const bool isTable
            = end > 2 && lines[end - 1].style == Style::rule && isHeading(lines[end - 2]) && isBlank(lines[end - 3]);
        return isTable ? 2 : 0;
    };
    size_t end = lines.size();
    while (const size_t empty = emptyLinesBefore(end))
        end -= empty;
    lines.resize(end);
}

/// "Distància : 20 Kms", which names nothing.
bool isLabelled(const TypedLine& line)
{
    return line.text.contains(" : ");
}

/// A heading or event close above the titles, or else a line that stands alone there; without one the titles
/// themselves. `free` is the first line that belongs to no table before them.
size_t headingAbove(const std::vector<TypedLine>& lines, size_t titles, size_t free)
{
    constexpr size_t mostLines = 8;
    for (size_t line = titles; line > free && titles - line < mostLines && !lines[line - 1].breaksPage; --line)
        if (namesATable(lines[line - 1]))
            return line - 1;
    size_t line = titles;
    while (line > free && !lines[line - 1].breaksPage && isBlank(lines[line - 1]))
        --line;
    const bool standsAlone = line > free && isFixedPitch(lines[line - 1]) && !isBlank(lines[line - 1])
        && (line - 1 == free || isBlank(lines[line - 2]));
    return standsAlone ? line - 1 : titles;
}

/// Behind the last rule before the first row; some rules are of "=".
size_t endOfTitles(const std::vector<TypedLine>& lines, size_t first, size_t end)
{
    constexpr size_t mostLines = 5;
    size_t rows = first;
    for (size_t line = first; line < std::min(end, first + mostLines) && !beginsWithANumber(lines[line].text); ++line)
        if (lines[line].style == Style::rule || lines[line].text.trimmed().startsWith("====="))
            rows = line + 1;
    return rows;
}

/// "Corredors classificats : 43" stands alone below its table.
size_t behindCount(const std::vector<TypedLine>& lines, size_t endOfTable)
{
    size_t count = endOfTable;
    while (count < lines.size() && !lines[count].breaksPage && isBlank(lines[count]))
        ++count;
    const bool follows = count > endOfTable && count < lines.size() && lines[count].style == Style::row
        && isLabelled(lines[count]) && (count + 1 == lines.size() || isBlank(lines[count + 1]));
    return follows ? count + 1 : endOfTable;
}

}

std::vector<TypedLine> typedLines(const Listing& listing)
{
    const Headings headings(listing.subject.titles);
    const QString event = listing.subject.titles[common::Title::trackEvent] + u' ';
    const bool hasRules = !areTwoReports(listing.lines);
    std::vector<TypedLine> lines;
    for (const QString& whole : listing.lines) {
        const QString line = withoutEnd(whole);
        if (line == u"/") {
            lines.push_back({Style::row, {}, true});
        } else if (hasRules && isRule(line)) {
            if (spansThePage(line) && !lines.empty() && lines.back().style == Style::row && !endsATable(lines)
                && !beginsWithANumber(lines.back().text))
                lines.back().style = Style::columnTitles;
            lines.push_back({Style::rule, line});
        } else if (line.startsWith(u'.') || headings.has(line)) {
            lines.push_back({Style::heading, line.mid(line.startsWith(u'.')).simplified()});
        } else {
            lines.push_back({Style::row, line, false, event.size() > 1 && line.trimmed().startsWith(event)});
        }
    }
    dropEmptyEnd(lines, headings);
    return lines;
}

std::vector<Table> tablesOf(const std::vector<TypedLine>& lines)
{
    std::vector<Table> tables;
    for (size_t first = 0, end = 0; first < lines.size(); first = std::max(end, first + 1)) {
        for (end = first; end < lines.size() && !isBlank(lines[end]);)
            ++end;
        const size_t rows = endOfTitles(lines, first, end);
        // The next one may follow without a blank line.
        for (size_t line = rows; rows > first && line < end; ++line)
            if (lines[line].style == Style::heading)
                end = line;
        if (rows == end || isLabelled(lines[rows]))
            continue;
        const bool isNamed = lines[first].style == Style::heading;
        const size_t heading = isNamed ? first : headingAbove(lines, first, tables.empty() ? 0 : tables.back().closed);
        if (rows > first || (heading < first && lines[heading].isEvent)) // its entries have no titles
            tables.push_back({heading, first, rows, end, behindCount(lines, end)});
    }
    return tables;
}

}
