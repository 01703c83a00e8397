#include "setup/race/track_meeting.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "setup/scales/scale_task.h"

namespace setup {

using common::RegistreCursa;

namespace {

const QString templateTable = "Pista";
const QString all = "todos";
const QString onlyMarked = "sacar";

/// A table like the one that every race database has for it, rows included.
void makeTable(platform::Transaction& transaction, const QString& name)
{
    const platform::Database& database = transaction;
    if (database.hasTable(name))
        return;
    const auto statement = database.readOne("SELECT sql FROM sqlite_master WHERE type='table' AND name=?",
        {templateTable}, [](const platform::Row& row) { return row.text(0); });
    const QString definition = statement.value().mid(statement->indexOf(u'('));
    transaction.run("CREATE TABLE " + platform::quotedName(name) + u' ' + definition);
    transaction.run(
        "INSERT INTO " + platform::quotedName(name) + " SELECT * FROM " + platform::quotedName(templateTable));
}

void provideScale(const common::Race& race, const QString& event)
{
    const QString path = race.file(event + ".pts");
    if (!platform::exists(path))
        meetingScale(race).write(path, Scale::Layout::plain);
}

}

TrackMeeting TrackMeeting::read(const common::Race& race)
{
    const racedata::TrackEventCounts counts = racedata::trackEventCounts(race.record());
    return {
        racedata::TrackEvents::read(race.folder()).with(counts), counts, race.record().repartimentPunts == onlyMarked};
}

void gravaProvesPista(common::Race& race, const TrackMeeting& meeting)
{
    race.store(common::Change::settings, [&](platform::Transaction& transaction) {
        for (const racedata::TrackEvent& event : meeting.events.proves) {
            makeTable(transaction, event.clau);
            provideScale(race, event.clau);
        }
        platform::changeTogether(transaction, {files::trackEvents, files::raceRecord});
        meeting.events.write(race.folder());
        race.changeRecord([&](RegistreCursa& record) {
            for (size_t kind = 0; kind < meeting.counts.size(); ++kind)
                record.*racedata::trackEventKinds()[kind].nombre = meeting.counts[kind];
            record.repartimentPunts = meeting.onlyMarkedScore ? onlyMarked : all;
        });
    });
}

}
