#include "track/results/result_book.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "racedata/conditions.h"
#include "racedata/entries/lost_laps.h"
#include "racedata/track/event_entries.h"
#include "racedata/track/event_ranking.h"
#include "sprints/points_race.h"
#include "track/texts.h"

#include <QScopedValueRollback>

#include <algorithm>
#include <set>

namespace track {

using platform::quotedName;

namespace {

Entrants copiesOf(const std::vector<Entrant*>& entrants)
{
    Entrants copies;
    for (const Entrant* entrant : entrants)
        copies.push_back(*entrant);
    return copies;
}

/// The time-trial window works a time out again from what its clock read. That must not undo a time that was corrected
/// or taken away by hand.
void forgetClockReadings(
    platform::Transaction& transaction, const QString& event, const Entrants& before, const Entrants& after)
{
    for (size_t row = 0; row < after.size(); ++row)
        if (after[row].temps != before[row].temps)
            transaction.run(
                "UPDATE " + quotedName(event) + " SET tempsArribada='',tempsTotal='',centesimesTotals=0 WHERE id=?",
                {after[row].id});
}

/// What the tournament window and the points-race window keep of an event.
void removeRoundsAndSprints(platform::Transaction& transaction, const common::Race& race, const QString& event)
{
    QStringList names;
    for (const QString& pattern :
        QStringList{event + "seri*", event + "cami*", event + "_cami*", racedata::sprintFileOf(event)})
        names += platform::fileNames(race.folder(), pattern);
    platform::removeTogether(transaction, names);
}

}

ResultBook::ResultBook(Meeting& meeting)
    : meeting_(meeting)
{
    scorers_ = Scorers::of(meeting.race());
    const QString chosen = ResultChoices::read(meeting.race()).group;
    for (const Group& each : groups())
        if (each.word() == chosen)
            group_ = &each;
}

void ResultBook::chooseEvent(int index)
{
    meeting_.choose(index);
    // Nothing of the event before stays when this one cannot be read.
    entrants_.clear();
    rules_ = {meeting_.event(), {}, {}};
    const Group* first = firstGroupOf(meeting_.event());
    chooseGroup(first ? *first : *group_);
}

void ResultBook::chooseGroup(const Group& group)
{
    group_ = &group;
    classify();
    ResultChoices{scorers_.byCategory, group_->word()}.store(meeting_.race());
}

void ResultBook::scoreByCategory(bool on)
{
    scorers_.byCategory = on;
    classify();
    ResultChoices{scorers_.byCategory, group_->word()}.store(meeting_.race());
}

void ResultBook::classify()
{
    rules_ = EventRules::of(meeting_.race(), meeting_.event());
    storeAndScore([&](Entrants& all) {
        if (meeting_.discipline() == Discipline::Name::madison)
            racedata::formaParelles(all);
    });
}

QStringList ResultBook::decideBy(const racedata::PointsRules& rules)
{
    common::Race& race = meeting_.race();
    const QString& inWork = meeting_.event().clau;
    QScopedValueRollback chosen(rules_.points, rules); // whoever is told of the change asks for them
    QStringList replaced;
    race.store(common::Change::finishes | common::Change::places, [&](platform::Transaction& transaction) {
        const auto before = racedata::PointsRules::llegirDesempats(race, inWork);
        before.keepIn(race, inWork); // if this fails, the rules for the next meeting may have changed already
        for (const TrackEvent& event : meeting_.events())
            if (rules != before && racedata::disciplineOf(event.clau) == meeting_.discipline().name)
                replaced += scoreBy(transaction, event, before, rules);
        rules.write(transaction, race, inWork);
        racedata::changeEvent(transaction, inWork, [&](Entrants& all) { puntuaProva(all, rules_, *group_, scorers_); });
    });
    chosen.commit();
    read();
    return replaced;
}

QStringList ResultBook::scoreBy(platform::Transaction& transaction, const TrackEvent& event,
    const racedata::PointsRules& before, const racedata::PointsRules& rules) const
{
    const auto scoredBy = [&](const racedata::PointsRules& chosen) {
        return sprints::PointsRace(meeting_.sharedRace(), sprints::TrackRace{event.clau, event.titol, chosen});
    };
    const QStringList outdated = scoredBy(before).outdatedPoints();
    if (before.codiVoltes != rules.codiVoltes && rules.codiVoltes == racedata::PointsRules::Laps::areWorthPoints)
        racedata::countGainedLaps(transaction, event.clau);
    scoredBy(rules).classify(transaction);
    return outdated.isEmpty() ? QStringList() : QStringList(event.titol + " - " + outdated.join("   "));
}

void ResultBook::read()
{
    entrants_ = racedata::readEntrants(meeting_.race().database(), meeting_.event().clau);
}

bool ResultBook::isRegistered(int dorsal) const
{
    return racedata::countRows(meeting_.race().database(), tables::riders, {"dorsal=?", {dorsal}}) > 0;
}

racedata::Sprints ResultBook::sprints() const
{
    return racedata::llegeixEsprints(meeting_.race().file(racedata::sprintFileOf(meeting_.event().clau)));
}

Entrants ResultBook::inOrderOfArrival() const
{
    Entrants all = entrants_;
    return copiesOf(racedata::finishersOf(all));
}

Entrants ResultBook::classified() const
{
    Entrants all = entrants_;
    const std::vector<Entrant*> placed = classificaProva(all, rules_);
    racedata::countFromLeader(placed, rules_.points);
    return copiesOf(placed);
}

void ResultBook::change(int id, const std::function<void(Entrants&, Entrant&)>& work)
{
    storeAndScore([&](Entrants& all) {
        const auto rider = std::ranges::find(all, id, &Entrant::id);
        if (rider == all.end())
            throw platform::Failure(text::riderLeftTheEvent);
        work(all, *rider);
    });
}

void ResultBook::giveAdditionalPoints(int id, double points)
{
    change(id, [&](Entrants& all, Entrant& rider) {
        for (Entrant& each : all)
            if (&each == &rider || (rider.dorsal > 0 && each.dorsal == rider.dorsal))
                each.*group_->additional = points;
    });
}

void ResultBook::clearAdditionalPoints()
{
    storeAndScore([&](Entrants& all) {
        for (Entrant& each : all)
            each.*group_->additional = 0;
    });
}

void ResultBook::clearPoints()
{
    store([&](Entrants& all) {
        for (Entrant& each : all)
            each.*group_->won = 0;
    });
}

void ResultBook::clearEvent()
{
    const QString& event = meeting_.event().clau;
    meeting_.race().store(common::Change::finishes, [&](platform::Transaction& transaction) {
        // Each row as it was when the rider was entered, but for his start and his partner.
        transaction.run(QString("REPLACE INTO %1 (id,DNI,dorsal,orden,tempsSortida,noms,DNIcorredors,retirat) "
                                "SELECT id,DNI,dorsal,orden,tempsSortida,noms,DNIcorredors,? FROM %1")
                            .arg(quotedName(event)),
            {racedata::letterOf(racedata::Status::notArrived)});
        removeRoundsAndSprints(transaction, meeting_.race(), event);
    });
    classify();
}

bool ResultBook::losesField(const QString& flyingEvent) const
{
    const auto ridersOf = [](const Entrants& entrants) {
        std::set<QString> riders;
        for (const Entrant& each : entrants)
            riders.insert(each.DNI);
        return riders;
    };
    return !entrants_.empty()
        && (std::ranges::any_of(entrants_, &Entrant::hasResult)
            || ridersOf(entrants_) != ridersOf(racedata::readEntrants(meeting_.race().database(), flyingEvent)));
}

void ResultBook::copiaResultats(const QString& flyingEvent)
{
    const QString sprint = quotedName(meeting_.event().clau);
    meeting_.race().store(common::Change::finishes, [&](platform::Transaction& transaction) {
        if (transaction.database().isEmpty(flyingEvent))
            throw platform::Failure(text::flyingEventIsEmpty.with(flyingEvent));
        transaction.run("DELETE FROM " + sprint);
        transaction.run(QString("INSERT INTO %1 (%2) SELECT %2 FROM %3 ORDER BY id")
                            .arg(sprint,
                                "orden,exequo,retirat,clasificacio,arribada,dorsal,DNI,temps,centesimes,tempsTotal,"
                                "centesimesTotals,tempsSortida,tempsArribada",
                                quotedName(flyingEvent)));
        // They were ridden by the field that has just been replaced.
        removeRoundsAndSprints(transaction, meeting_.race(), meeting_.event().clau);
    });
    classify();
}

void ResultBook::store(const std::function<void(Entrants&)>& work)
{
    Entrants stored;
    meeting_.race().store(common::Change::finishes, [&](platform::Transaction& transaction) {
        const QString& event = meeting_.event().clau;
        const Entrants before = racedata::readEntrants(transaction, event);
        stored = before;
        work(stored);
        racedata::storeEntrants(transaction, event, before, stored);
        forgetClockReadings(transaction, event, before, stored);
    });
    entrants_ = std::move(stored);
}

void ResultBook::storeAndScore(const std::function<void(Entrants&)>& work)
{
    if (std::ranges::any_of(entrants_, &Entrant::hasResult))
        rules_.points.keepIn(meeting_.race(), meeting_.event().clau);
    store([&](Entrants& all) {
        work(all);
        puntuaProva(all, rules_, *group_, scorers_);
    });
}

}
