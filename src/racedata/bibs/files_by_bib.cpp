#include "racedata/bibs/files_by_bib.h"

#include "common/race/race_database.h"
#include "common/race/race_folder.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "platform/text/numbers.h"
#include "racedata/backups.h"
#include "racedata/bibs/awaited_riders.h"
#include "racedata/bibs/captured_bibs.h"
#include "racedata/bibs/kept_places.h"
#include "racedata/bibs/noted_bibs.h"
#include "racedata/clubs/saved_teams.h"
#include "racedata/conditions.h"
#include "racedata/laps/lap_files.h"
#include "racedata/ranking/sprint_file.h"
#include "racedata/texts.h"
#include "racedata/timing/kept_starts.h"
#include "racedata/track/event_entries.h"
#include "racedata/track/registered_bibs.h"
#include "racedata/track/track_events.h"

#include <algorithm>

namespace racedata {

namespace {

QStringList filesOfTeams()
{
    return filesPerDorsal(TeamText::club) + filesPerDorsal(TeamText::publicitat);
}

/// They have a line for each rider, in the order of the table: of those who share a bib, or have none, each keeps his.
void moveTeams(platform::Transaction& riders, const QString& file, const BibMoves& moves)
{
    const QString path = platform::joined(platform::folderOf(riders.database().path()), file);
    const QStringList stored = platform::linesIn(path);
    QHash<int, QList<std::optional<int>>> bibsNow;
    for (const BibMoves::Move& rider : moves.riders())
        bibsNow[rider.before.dorsal].append(rider.bibNow);
    QStringList lines;
    for (const QString& line : stored) {
        const int bib = int(platform::leadingNumber(line));
        auto& ofRiders = bibsNow[bib];
        if (const auto now = ofRiders.isEmpty() ? moves.bibNow(bib) : ofRiders.takeFirst())
            lines.append(now == bib ? line : QString::number(*now) + line.mid(line.indexOf(u',')));
    }
    if (lines == stored)
        return;
    platform::changeTogether(riders, {file});
    platform::writeLines(path, lines);
}

}

FilesByBib::FilesByBib(platform::Transaction& riders, const QString& table)
    : riders_(riders)
    , table_(table)
{
    if (common::isRaceDatabase(riders.database().path()))
        before_ = readStarters(riders, table);
}

QString FilesByBib::follow(BibMoves::Missing missing, NewBibs bibs)
{
    if (before_.empty())
        return {};
    const Starters now = readStarters(riders_, table_);
    const BibMoves moves(before_, now, missing);
    const QString folder = platform::folderOf(riders_.database().path());
    const std::set<int> withLaps = bibsWithLaps(folder);
    MovedPlaces places;
    QStringList remarks;
    if (table_ != tables::riders) {
        moveFilesOfEvent(riders_, table_, moves, places);
    } else {
        const auto event = common::recordIn(folder).value_or(common::RegistreCursa());
        const MovesByRace movesByRace(moves, event);
        movePasses(riders_, movesByRace, places);
        if (withLaps.empty())
            for (int race = 1; race <= int(event.grups.size()); ++race)
                if (const QString file = sprintFileOf(race); platform::exists(platform::joined(folder, file)))
                    moveSprints(riders_, file, movesByRace.of(race), places);
        keepPlaces(riders_, places.ofLeavers, before_); // those of the events have no copy to come back with
        remarks = moveEntrants(riders_, moves, now, places);
        if (TrackEvents::read(folder).proves.empty()) // whose riders have bibs of their own
            moveCapturedTimes(riders_, moves, now, places);
        for (const QString& file : filesOfTeams())
            moveTeams(riders_, file, moves);
        moveAwaited(riders_, movesByRace);
        if (missing != BibMoves::Missing::deleted) // else all keep their bibs
            moveNotedStarts(riders_, movesByRace);
    }
    if (!places.ofRidersWithoutBib.empty())
        throw platform::Failure(text::bibsStandAtPasses.with(listed(places.ofRidersWithoutBib)));
    if (!places.followed.empty() && bibs == NewBibs::given)
        remarks.append(text::enteredFollowedBibs.with(listed(places.followed)));
    if (table_ == tables::riders && bibs == NewBibs::given)
        remarks.append(startsWithNewBibs(folder, moves));
    if (!places.ofNobody.empty())
        remarks.append(text::placesAreNobodys.with(listed(places.ofNobody)));
    if (std::ranges::any_of(
            moves.riders(), [&](const auto& rider) { return !rider.bibNow && withLaps.contains(rider.before.dorsal); }))
        remarks.append(text::lapsStayWithBibs);
    remarks.removeAll({});
    return remarks.join(u'\n');
}

QString esborraInscrits(platform::Transaction& transaction, const QString& table, const Condition& riders)
{
    FilesByBib files(transaction, table);
    if (countRows(transaction, table, riders) == countRows(transaction, table))
        awaitRiders(transaction, table);
    if (table == tables::riders)
        keepStarts(transaction, riders);
    leaveResultToPartner(transaction, table, riders);
    esborra(transaction, table, riders);
    return files.follow(BibMoves::Missing::deleted);
}

void buidaInscrits(platform::Transaction& transaction, const QString& table)
{
    awaitRiders(transaction, table);
    if (isFromBeforeDeletion(transaction, table, automaticBackup)) // the new copy has those, too
        tornaFiles(transaction, table, automaticBackup,
            {"id NOT IN (SELECT id FROM " + platform::quotedName(table) + ")", {}});
    buidarTaula(transaction, table, automaticBackup);
}

}
