#include "riders/track_events.h"

#include "common/stored_names.h"
#include "platform/files.h"

namespace riders {

QStringList eventTables(const common::Race& race)
{
    constexpr qsizetype linesOfEvent = 7;
    QStringList tables;
    if (!race.isTrackMeeting())
        return tables;
    const QStringList lines = platform::readLines(race.file(files::trackEvents)).value_or(QStringList());
    for (qsizetype first = 0; first < lines.size(); first += linesOfEvent)
        if (const QString table = lines[first].trimmed(); !table.isEmpty() && race.database().hasTable(table))
            tables.append(table);
    return tables;
}

}
