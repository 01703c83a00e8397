#include "shell/club_list.h"

#include "platform/files/files.h"
#include "platform/tables/csv.h"
#include "racedata/entries/same_club.h"

namespace shell {

std::vector<ListedClub> readClubList(const QString& path)
{
    std::vector<ListedClub> clubs;
    for (const QString& line : platform::linesIn(path)) {
        const QStringList fields = platform::csvFields(line);
        clubs.push_back({fields.value(0), fields.value(1), line});
    }
    return clubs;
}

void writeClubList(const QString& path, const std::vector<ListedClub>& clubs)
{
    QStringList lines;
    for (const ListedClub& each : clubs)
        lines.append(each.line);
    platform::writeLines(path, lines);
}

ListedClub changed(const ListedClub& listed, const QString& club, const QString& publicitat)
{
    const auto stored = [](const QString& typed, const QString& before) {
        return typed == before ? before : racedata::clubName(typed);
    };
    const QStringList now = {stored(club, listed.club), stored(publicitat, listed.publicitat)};
    return {now[0], now[1], platform::csvLine(now + platform::csvFields(listed.line).mid(2))};
}

}
