#include "racedata/ranking/sprint_file.h"

#include "platform/files/files.h"
#include "platform/text/numbers.h"

#include <algorithm>

namespace racedata {

namespace {

constexpr int headLines = 3;
constexpr int bibWidth = 4;
constexpr int mostSprints = 9999;

QString textOf(const Sprint& sprint)
{
    QStringList bibs;
    for (const int dorsal : sprint)
        bibs << platform::numberOrNothing(dorsal).rightJustified(bibWidth).right(bibWidth);
    return bibs.join(u'-');
}

std::optional<Sprint> sprintOf(const QString& line)
{
    if (line.trimmed().isEmpty())
        return {};
    Sprint sprint{};
    for (size_t place = 0; place < sprint.size(); ++place)
        sprint[place] = platform::parseWhole(line.mid(qsizetype(place) * (bibWidth + 1), bibWidth)).value_or(0);
    return sprint;
}

}

bool Sprints::haveScorers() const
{
    return std::ranges::any_of(
        esprints, [](const std::optional<Sprint>& sprint) { return sprint && *sprint != Sprint{}; });
}

QStringList Sprints::texts() const
{
    QStringList lines;
    for (const auto& sprint : esprints)
        lines << (sprint ? textOf(*sprint) : QString());
    return lines;
}

Sprints llegeixEsprints(const QString& path)
{
    const QStringList lines = platform::linesIn(path);
    const int count = std::min(platform::parseWhole(lines.value(0)).value_or(0), mostSprints);
    Sprints sprints;
    sprints.esprintsEntrats = std::min(platform::parseWhole(lines.value(1)).value_or(0), count);
    sprints.ultimDoble = lines.value(2).startsWith(u'D');
    for (int i = 0; i < count; ++i)
        sprints.esprints.push_back(sprintOf(lines.value(headLines + i)));
    return sprints;
}

void gravaEsprints(const QString& path, const Sprints& sprints)
{
    const QStringList head = {platform::numberLine(sprints.numEsprints()),
        platform::numberLine(sprints.esprintsEntrats), sprints.ultimDoble ? "D" : "N"};
    platform::writeLines(path, head + sprints.texts());
}

QString sprintFileOf(int race)
{
    return race > 1 ? QString("Sprints%1.txt").arg(race) : QString("Sprints.txt");
}

QString sprintFileOf(const QString& eventTable)
{
    return "Sprints_" + eventTable + ".txt";
}

}
