#include "riders/entry/club_search.h"

#include "common/race/race_database.h"
#include "common/stored_names.h"
#include "common/values/names.h"
#include "platform/files/paths.h"
#include "racedata/clubs/clubs.h"
#include "racedata/clubs/same_club.h"
#include "racedata/clubs/team_table.h"
#include "racedata/conditions.h"
#include "riders/other_stages.h"
#include "riders/texts.h"

#include <QSet>

#include <algorithm>

namespace riders {

std::vector<FoundClub> cercaClubs(const RiderTable& table, const ClubSearch& search)
{
    const bool onlyClub = search.by == ClubSearch::By::onlyClub;
    const auto riders = racedata::Condition::categories(search.categories);
    const QString groups = onlyClub ? "club" : "publicitat,club";
    const auto all = table.database().read(
        QString("SELECT club,%1,count(*) FROM %2%3 GROUP BY %4")
            .arg(onlyClub ? "''" : "publicitat", platform::quotedName(table.name()), riders.where(), groups),
        riders.values, [](const platform::Row& row) {
            return FoundClub{row.text(0), row.text(1), row.number(2)};
        });

    // Blanks count, unlike in `clubKey`, and so do dots that are typed: all clubs found may be merged into one.
    const auto keyOf = [hasDots = search.text.contains(u'.')](const QString& name) {
        const QString key = common::nameKey(name.trimmed());
        return hasDots ? key : QString(key).remove(u'.');
    };
    const QString typed = keyOf(search.text), sought = common::searchKey(typed);
    const auto nameOf
        = [&](const FoundClub& club) { return search.by == ClubSearch::By::publicitat ? club.publicitat : club.club; };
    const auto isFound = [&](const FoundClub& club) {
        return !nameOf(club).isEmpty() && common::searchKey(keyOf(nameOf(club))).contains(sought);
    };
    QSet<QString> same;
    for (const FoundClub& club : all)
        if (search.inAnySpelling && isFound(club))
            same.insert(racedata::clubKey(nameOf(club)));
    std::vector<std::pair<QString, const FoundClub*>> found;
    for (const FoundClub& club : all)
        if (isFound(club) || same.contains(racedata::clubKey(nameOf(club))))
            found.emplace_back(keyOf(nameOf(club)), &club);
    std::stable_sort(found.begin(), found.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    // Whoever types "peña" means "PEÑA" sooner than "PENA".
    std::ranges::stable_partition(found, [&](const auto& club) { return club.first.contains(typed); });
    std::vector<FoundClub> clubs;
    for (const auto& entry : found)
        clubs.push_back(*entry.second);
    return clubs;
}

int canviaClub(platform::Transaction& transaction, const RiderTable& table, const QString& from, const QString& to)
{
    const int riders = racedata::canviaClub(transaction, table.name(), from, to);
    if (!table.isRace())
        return riders;
    racedata::canviaNomEquip(transaction, from, to);
    // Its riders too: the first stage takes no list from the others, and would find no team for them.
    for (const QString& path : databasesOfTheTour(*table.race())) {
        platform::Database other(path);
        platform::Transaction there(other);
        if (common::isRaceDatabase(path)) { // the standings name the teams anew
            racedata::canviaClub(there, tables::riders, from, to);
            racedata::canviaNomEquip(there, from, to);
        } else {
            racedata::canviaNomEquip(platform::folderOf(path), from, to);
        }
        there.commit();
    }
    return riders;
}

QString whoseSponsorStays(const RiderTable& table, const QString& from, const QString& to)
{
    if (racedata::sameClub(from, to))
        return {};
    const int riders = racedata::countRows(
        table.database(), table.name(), racedata::Condition::club(to) && racedata::Condition::sponsor(from));
    return riders > 0 ? text::sponsorStays.with(from, riders, text::canviarLaPublicitatUnClub.trimmed()) : QString();
}

int fusionaClubs(platform::Transaction& transaction, const RiderTable& table, const std::vector<FoundClub>& clubs,
    const QString& into)
{
    int riders = 0;
    for (const FoundClub& club : clubs)
        if (club.club != into)
            riders += canviaClub(transaction, table, club.club, into);
    return riders;
}

}
