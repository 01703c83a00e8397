#include "riders/exchange/import_lines.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/tables/csv.h"
#include "racedata/texts.h"
#include "riders/texts.h"

#include <algorithm>
#include <array>

namespace riders {

QString ImportLine::behind(int count) const
{
    qsizetype end = -1;
    for (; count > 0 && end < text.size(); --count)
        end = platform::csvFieldEnd(text, end + 1, separator);
    return text.mid(end + 1).trimmed();
}

QChar separatorOf(const QString& text)
{
    // Where semicolons part the fields, a comma may stand in each time: "235;01:02:03,456".
    constexpr std::array separators = {u'\t', u';', u','};
    return *std::ranges::max_element(separators, {}, [&](QChar each) { return text.count(each); });
}

ImportLines linesOf(const QString& text, QChar separator)
{
    QString plain = text;
    plain.replace("\r\n", "\n").replace(u'\r', u'\n');
    while (plain.endsWith(u'\x1A')) // MS-DOS's last sign
        plain.chop(1);

    ImportLines lines;
    int number = 0;
    for (qsizetype start = 0, end = -1; start <= plain.size(); start = end + 1) {
        do
            end = platform::csvFieldEnd(plain, end + 1, separator);
        while (end < plain.size() && plain[end] == separator);
        ++number;
        const QString line = plain.sliced(start, end - start).replace(u'\n', u' ');
        QStringList fields = platform::csvFields(line, separator);
        if (std::ranges::all_of(fields, &QString::isEmpty))
            continue;
        const bool isCut = end == plain.size() && !lines.empty() && fields.size() < lines.back().fields.size();
        lines.push_back({number, line, std::move(fields), isCut, separator});
    }
    return lines;
}

QString foreignText(const QString& path, QString (*decoded)(const QByteArray&))
{
    const auto bytes = platform::readBytes(path);
    if (!bytes)
        throw platform::Failure(text::fitxerNoTrobat.trimmed() + ": " + path);
    return decoded(*bytes);
}

ImportLines readEitherWay(const QString& path)
{
    const QString content = foreignText(path);
    return linesOf(content, separatorOf(content));
}

QString ImportReport::outcome() const
{
    if (taken == 0)
        return text::importTookNothing;
    return leftOut.empty() ? text::importTook.with(taken) : text::importLeftOut.with(taken, int(leftOut.size()));
}

QStringList ImportReport::details() const
{
    constexpr int shown = 60;
    QStringList lines;
    const auto add = [&](const platform::Text& line, const std::vector<ImportNote>& notes) {
        for (const ImportNote& note : notes)
            lines.append(line.with(note.line, note.why.simplified(), note.text.left(shown).simplified()));
    };
    // Who is entered already can wait; another one may miss the race.
    std::vector<ImportNote> missing, entered;
    for (const ImportNote& note : leftOut)
        (note.why == text::lineIsEntered ? entered : missing).push_back(note);
    add(text::importLineTaken, undone);
    add(text::importLineLeftOut, missing);
    add(text::importLineTaken, remarks);
    add(text::importLineLeftOut, entered);
    return lines;
}

}
