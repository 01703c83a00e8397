#include "printing/official/acta.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "printing/report_lines.h"

#include <algorithm>
#include <span>

namespace printing {

using common::Title;

namespace {

constexpr int lineLength = 102;

/// As they are printed, or three dotted lines to write on.
QStringList linesOf(const QString& incidents)
{
    if (incidents.trimmed().isEmpty())
        return QStringList(3, u' ' + QString(lineLength, u'.'));
    QStringList lines;
    for (const QString& line : incidents.trimmed().split(u'\n'))
        lines += folded(u' ' + line, lineLength + 1);
    return lines;
}

/// Up to the last one named. Where nobody is, there is a row to write on.
std::span<const Official> rowsOf(std::span<const Official> officials)
{
    const auto isNamed = [](const Official& official) { return !official.name.trimmed().isEmpty(); };
    const auto lastNamed = std::ranges::find_if(officials.rbegin(), officials.rend(), isNamed);
    return officials.first(std::max(size_t(officials.rend() - lastNamed), size_t(1)));
}

/// Two empty lines part it from the report.
QStringList appended(const QStringList& block)
{
    return block.isEmpty() ? block : QStringList{"", ""} + block;
}

}

QString Acta::pathIn(const QString& folder)
{
    return platform::joined(folder, "acta.txt");
}

Acta Acta::read(const QString& folder)
{
    return of(platform::readBytes(pathIn(folder)).value_or(QByteArray()));
}

Acta Acta::of(const QByteArray& bytes)
{
    Acta acta;
    const QStringList lines = platform::linesOf(bytes);
    if (lines.isEmpty())
        return acta;
    // The incidents come first, in quotes. Quotes within them may stand single, so only the lines of the officials,
    // counted from the end, tell where they stop.
    const qsizetype first = std::max<qsizetype>(lines.size() - 2 * qsizetype(acta.officials.size()), 1);
    QString incidents = lines.first(first).join(u'\n').trimmed();
    if (incidents.size() >= 2 && incidents.startsWith(u'"') && incidents.endsWith(u'"'))
        incidents = incidents.sliced(1).chopped(1);
    acta.incidents = incidents.replace("\"\"", "\"");
    for (size_t official = 0; official < acta.officials.size(); ++official)
        acta.officials[official]
            = {lines.value(first + 2 * qsizetype(official)), lines.value(first + 2 * qsizetype(official) + 1)};
    return acta;
}

void Acta::write(const QString& folder) const
{
    platform::writeBytes(pathIn(folder), bytes());
}

QByteArray Acta::bytes() const
{
    QStringList lines = QString(u'"' + QString(incidents).replace("\"", "\"\"") + u'"').split(u'\n');
    for (const Official& official : officials)
        lines << official.name << official.identityNumber;
    return platform::bytesOf(lines);
}

QStringList closingBlock(const Acta& acta, const common::PrintTitles& titles)
{
    QStringList lines = {u' ' + titles[Title::incidents], ""};
    lines += linesOf(acta.incidents);
    lines << "" << u' ' + titles[Title::commissaires] << "";
    for (const Official& official : rowsOf(acta.officials))
        lines << posaColumnes(1,
            {{titles[Title::mrOrMrs], 6}, {official.name.trimmed(), 59}, {titles[Title::identityNumber], 73}, {":", 75},
                {official.identityNumber.trimmed()}});
    return lines << "" << u' ' + titles[Title::inWitness] << ""
                 << ""
                 << ""
                 << "" << QString(9, u' ') + titles[Title::president];
}

QStringList withoutEmptyPage(QStringList report)
{
    const qsizetype page = report.indexOf("/");
    const auto isPlaced = [](const QString& line) { return !line.trimmed().isEmpty() && line.trimmed()[0].isDigit(); };
    if (page >= 0 && std::ranges::none_of(report.mid(page + 2), isPlaced)) {
        report.resize(page);
        if (!report.isEmpty() && !report.last().isEmpty())
            report.append("");
    }
    return report;
}

QStringList withClosingBlock(QStringList report, const QStringList& before, const QStringList& now)
{
    const QStringList former = appended(before);
    if (!former.isEmpty() && report.size() >= former.size() && report.last(former.size()) == former)
        report.resize(report.size() - former.size());
    return report + appended(now);
}

}
