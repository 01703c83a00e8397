#include "riders/changes/start_control.h"

#include "racedata/laps/lap_files.h"
#include "racedata/track/event_entries.h"
#include "racedata/track/track_events.h"
#include "riders/changes/list_changes.h"
#include "riders/texts.h"

namespace riders {

namespace {

QSet<int> bibsOf(const racedata::NotedBibs& noted)
{
    QSet<int> bibs;
    for (const QString& entry : noted.entries())
        bibs.insert(racedata::notedBib(entry));
    return bibs;
}

racedata::NotedBibs notedFor(const RiderList& list, const NextStart& next, const ListRace& race)
{
    return {next.stage ? *next.stage : *list.table().race(), racedata::startControlFile(QString::number(race.number)),
        racedata::annulledStart};
}

}

StartControl::StartControl(const RiderList& list, QDate today)
    : StartControl(list, NextStart::of(list.table(), list.setting(), NextStart::For::control, today))
{
}

StartControl::StartControl(const RiderList& list, NextStart next)
    : NotedBibs(notedFor(list, next, list.race()))
    , list_(list)
    , next_(std::move(next))
{
    for (const ListRace& race : list.races())
        if (race.number != list.race().number)
            otherParts_.push_back({race, notedFor(list, next_, race)});
}

bool StartControl::refresh()
{
    bool hasChanged = NotedBibs::refresh();
    for (OtherPart& part : otherParts_)
        hasChanged = part.noted.refresh() || hasChanged;
    return hasChanged;
}

QSet<int> StartControl::started() const
{
    QSet<int> bibs = bibsOf(*this);
    const RiderTable& table = list_.table();
    const common::Race& race = next_.stage ? *next_.stage : *table.race();
    for (const int bib : racedata::bibsWithLaps(race.folder()))
        bibs.insert(bib);
    if (next_.stage)
        return bibs;
    QSet<int> riders;
    // Whoever looks at a general classification of a track meeting changes the status of all who are registered.
    if (race.isTrackMeeting()) {
        for (const QString& event : racedata::eventTables(race))
            riders += racedata::ridersWhoStarted(race, event);
    } else {
        const auto started = racedata::Condition{"retirat<>'A'", {}} && !racedata::Condition::didNotStart();
        table.database().each("SELECT id FROM " + platform::quotedName(table.name()) + started.where(), started.values,
            [&](const platform::Row& row) { riders.insert(row.number(0)); });
    }
    for (const ListRow& rider : list_.rows())
        if (riders.contains(rider->id))
            bibs.insert(rider->dorsal);
    return bibs;
}

ListRows StartControl::absent() const
{
    ListRows riders = list_.rows();
    std::erase_if(riders, [&, bibs = started()](const ListRow& rider) {
        return rider->dorsal <= 0 || bibs.contains(rider->dorsal) || next_.left.contains(rider->id);
    });
    for (const OtherPart& part : otherParts_)
        std::erase_if(riders, [&race = part.race, bibs = bibsOf(part.noted)](const ListRow& rider) {
            return bibs.contains(rider->dorsal) && race.lists(*rider);
        });
    return riders;
}

QSet<int> StartControl::idsOfAbsent() const
{
    QSet<int> ids;
    for (const ListRow& rider : absent())
        ids.insert(rider->id);
    return ids;
}

QStringList StartControl::notStarted() const
{
    QStringList bibs;
    for (const ListRow& rider : absent())
        bibs.append(QString::number(rider->dorsal));
    return bibs;
}

QStringList StartControl::notEntered() const
{
    QSet<int> starting = {0}, left;
    for (const ListRow& rider : list_.rows())
        (next_.leftBefore.contains(rider->id) ? left : starting).insert(rider->dorsal);
    QStringList bibs;
    for (const QString& entry : entries())
        if (const int bib = racedata::notedBib(entry); !starting.contains(bib))
            bibs.append(left.contains(bib) ? text::startsThoughWithdrawn.with(entry) : entry);
    return bibs;
}

QString StartControl::deleteNotStarted(const QSet<int>& absent)
{
    const auto whom = [&] {
        // Whoever was noted on another computer meanwhile has started.
        refresh();
        return (absent & idsOfAbsent()).values();
    };
    return deleteMany(list_.table(), whom).join(u'\n');
}

}
