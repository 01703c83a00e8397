#include "shell/club_list.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/csv.h"
#include "racedata/clubs/clubs.h"
#include "racedata/clubs/same_club.h"
#include "riders/exchange/keyed_files.h"

namespace shell {

namespace {

bool isExported(const QString& path)
{
    return path.endsWith(".pbl", Qt::CaseInsensitive);
}

}

QStringList clubListsIn(const QString& folder)
{
    return platform::fileNames(folder, "*.pbl") + platform::fileNames(folder, "*.csv");
}

std::vector<ListedClub> readClubList(const QString& path)
{
    std::vector<ListedClub> clubs;
    if (isExported(path)) {
        for (const riders::ImportLine& line : riders::imports::sponsorsOfClubs.read(path))
            clubs.push_back({line.field(1), line.field(2)});
        return clubs;
    }
    for (const QString& line : platform::linesIn(path)) {
        const QStringList fields = platform::csvFields(line);
        clubs.push_back({fields.value(0), fields.value(1), line});
    }
    return clubs;
}

void writeClubList(const QString& path, const std::vector<ListedClub>& clubs)
{
    QStringList lines, clubsAndSponsors;
    for (const ListedClub& each : clubs) {
        lines << each.line;
        clubsAndSponsors << each.club << each.publicitat;
    }
    isExported(path) ? racedata::writeSponsors(path, clubsAndSponsors) : platform::writeLines(path, lines);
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
