#include "timetrial/trial.h"

#include "common/race/race_folder.h"
#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/text/numbers.h"
#include "racedata/clubs/timed_clubs.h"
#include "racedata/ranking/bonuses.h"
#include "racedata/timing/chip_reads.h"
#include "racedata/timing/returned_starters.h"
#include "racedata/timing/start_order.h"
#include "racedata/timing/start_times.h"
#include "screens/display/shown_race.h"
#include "timetrial/kind_rules.h"
#include "timetrial/teams/team_rows.h"
#include "timetrial/texts.h"

#include <QScopedValueRollback>

#include <algorithm>

namespace timetrial {

using common::Change;

namespace {

QString serieFile(const common::Race& race)
{
    return race.file("serie.dat");
}

int storedSerie(const common::Race& race)
{
    return platform::Items(platform::readItems(serieFile(race)).value_or(QStringList())).number(0) == 2 ? 2 : 1;
}

}

Trial::Trial(std::shared_ptr<common::Race> race, std::optional<TimedEvent> track, const platform::Clock& clock)
    : race_(std::move(race))
    , track_(std::move(track))
    , computerClock_(clock)
{
    if (isDownhill())
        at_.serie = storedSerie(*race_);
    if (hasTwoRaces())
        cursaCRI_ = screens::chosenRace(race_->installation().folders());
    if (isOfTeams())
        preparaTaulaEquips(*race_);
    read();
}

bool Trial::isOfTeams() const
{
    return !track_ && rules::isTeamTimeTrial.holdsFor(race_->kind());
}

bool Trial::entersTeamRiders() const
{
    return isOfTeams() && !(race_->record().isOneDay() && race_->record().dorsalsRepetits);
}

bool Trial::isDownhill() const
{
    return !track_ && !isOfTeams() && rules::isDownhill.holdsFor(race_->kind());
}

bool Trial::hasTwoRaces() const
{
    return !track_ && !isOfTeams() && race_->record().repeatsCategories();
}

int Trial::groupSize() const
{
    return !track_ && rules::startsInGroups.holdsFor(race_->kind()) ? race_->record().ridersPerStart() : 0;
}

double Trial::km() const
{
    return race_->record().grupOfRace(cursaCRI_).km;
}

QString Trial::table() const
{
    return track_ ? track_->table : isOfTeams() ? tables::teams : tables::riders;
}

QString Trial::shown(std::optional<RaceTime> time) const
{
    return time ? time->textWithThousandths().chopped(keepsThousandths() ? 0 : 1) : QString();
}

QString Trial::shownRun(const Starter& rider, int run) const
{
    const QString time = shown(rider.time({run}));
    return time.startsWith("00:") ? time.mid(3) : time;
}

void Trial::chooseSerie(int serie)
{
    platform::writeLines(serieFile(*race_), {platform::numberLine(serie)});
    at_.serie = serie;
    read();
}

std::vector<std::optional<int>> Trial::races() const
{
    return hasTwoRaces() ? std::vector<std::optional<int>>{1, 2} : std::vector<std::optional<int>>(1);
}

void Trial::chooseRace(int number)
{
    screens::chooseRace(race_->installation().folders(), number);
    cursaCRI_ = number;
}

QString Trial::fileOfSerie(const QString& stem) const
{
    return race_->file(stem + (at_.serie == 2 ? "2.dat" : ".dat"));
}

QString Trial::clockFile() const
{
    return racedata::clockFile(race_->folder(), at_.serie);
}

std::vector<Row> Trial::startList() const
{
    std::vector<Row> list;
    for (const Starter* starter : racedata::startListOf(starters(), at_.serie))
        list.emplace_back(starters_, starter);
    return list;
}

std::vector<Row> Trial::startsInTurn() const
{
    return racedata::inTurn(startList(), at_.serie);
}

template <class Carrier>
void Trial::addCarrier(std::vector<Carrier*>& carriers, Carrier& starter, int cursaCRI)
{
    if (!carriers.empty() && rides(starter, cursaCRI) != rides(*carriers.front(), cursaCRI)) {
        if (!rides(starter, cursaCRI))
            return;
        carriers.clear();
    }
    carriers.push_back(&starter);
}

Row Trial::starting(int dorsal) const
{
    std::vector<const Starter*> carriers;
    for (const Starter& starter : starters())
        if (dorsal > 0 && starter.dorsal == dorsal && starter.order(at_.serie) > 0)
            addCarrier(carriers, starter, cursaCRI_);
    return carriers.empty() ? nullptr : Row(starters_, carriers.front());
}

std::vector<Starter*> Trial::carrying(Starters& starters, int dorsal) const
{
    return byDorsal(starters)[dorsal];
}

std::vector<Starter*> Trial::ridingWith(Starters& starters, const Starter& picked) const
{
    std::vector<Starter*> riders = racedata::startListOf(starters, at_.serie);
    std::erase_if(riders, [&](const Starter* rider) {
        const bool sharesBib = picked.dorsal > 0 && rider->dorsal == picked.dorsal;
        return rider->id != picked.id && !(sharesBib && (!hasTwoRaces() || rider->numCursa == picked.numCursa));
    });
    return riders;
}

std::unordered_map<int, std::vector<Starter*>> Trial::byDorsal(Starters& starters, int cursaCRI) const
{
    std::unordered_map<int, std::vector<Starter*>> carriers;
    for (Starter& starter : starters)
        if (starter.dorsal > 0 && starter.order(at_.serie) > 0)
            addCarrier(carriers[starter.dorsal], starter, cursaCRI);
    return carriers;
}

QString oneRemark(QStringList remarks)
{
    remarks.removeAll({});
    return remarks.join(u' ');
}

QString namedWithBib(const Starter& starter)
{
    return QString("%1 - %2").arg(starter.dorsal).arg(starter.name());
}

QStringList Trial::named(const std::function<bool(const Starter&)>& isMeant) const
{
    QStringList names;
    for (const Starter& starter : starters())
        if (isMeant(starter))
            names.append(namedWithBib(starter));
    return names;
}

std::vector<racedata::EventRace> Trial::racesToRank(std::optional<int> numCursa) const
{
    if (hasTwoRaces()) {
        const int number = numCursa.value_or(cursaCRI_);
        return {{.number = number, .categories = {}, .numCursa = number}};
    }
    const auto races = track_ || isOfTeams() ? std::vector<racedata::EventRace>() : racedata::racesToClassify(*race_);
    return races.size() > 1 ? races : std::vector<racedata::EventRace>(1);
}

std::vector<Place> Trial::ranking(RankedBy by, std::optional<int> numCursa) const
{
    // Whoever has withdrawn has no result, but did pass the points and end the runs before.
    by.withoutWithdrawn = track_ || by.total || by.at == racedata::TimingPoint();
    by.withBonuses = addsBonuses() && by.at.point == 0;
    std::vector<Place> places;
    for (const racedata::EventRace& race : racesToRank(numCursa)) {
        by.race = race;
        std::ranges::move(
            rank(starters(), by, sets_, racedata::tiedPoints(race_->record())), std::back_inserter(places));
    }
    return places;
}

racedata::TotalRule Trial::totalRule(const Starters& starters) const
{
    return {isDownhill() ? secondSeries_.countedIn(starters) : racedata::TotalRule::betterRun, countsBonuses_};
}

bool Trial::addsBonuses() const
{
    return countsBonuses_ && !isDownhill();
}

void Trial::place(Starters& starters) const
{
    // Keirin and pursuit get their places from their heats.
    if (track_ && track_->hasOnlyStartOrder())
        return;
    RankedBy result{.total = isDownhill(), .withBonuses = addsBonuses(), .withoutWithdrawn = true};
    std::vector<Place> places;
    for (const auto race : races()) {
        result.race.numCursa = race;
        const auto ofRace = rank(starters, result, sets_, racedata::tiedPoints(race_->record()));
        places.insert(places.end(), ofRace.begin(), ofRace.end());
    }
    posaLlocs(starters, places);
}

QString Trial::change(const Work& work, const std::function<void(platform::Transaction&)>& reset)
{
    platform::Transaction transaction(race_->database());
    const int version = race_->database().foreignVersion();
    const auto former = version == foreignVersion_ ? starters_ : readStarters(transaction);
    if (reset)
        reset(transaction);
    const auto before = reset ? readStarters(transaction) : former;

    auto after = std::make_shared<Starters>(*before);
    work(*after, transaction);
    // The first time of the second run may end what the first run counts for, for everybody.
    if (const auto rule = totalRule(*after); rule != totalRule(*before))
        for (Starter& starter : *after)
            racedata::posaTempsTotal(starter, at_.serie, rule);
    place(*after);
    racedata::storeStarters(transaction, table(), *before, *after);
    if (!track_)
        racedata::storeChipReads(transaction, *race_, *before, *after);
    QStringList changed, latecomers;
    if (isDownhill())
        latecomers = racedata::startLatecomers(transaction, *race_);
    if (isOfTeams()) {
        marcaEquipsClassificats(transaction);
        changed = passaTempsAlsCorredors(transaction, race_->record(), *former, *after);
        // Their table is made anew from this file at every opening, so it must never be the older of the two.
        racedata::desaEquipsRavod(race_->folder(), *after);
    }
    const std::shared_ptr<const Starters> stored = latecomers.isEmpty() ? after : readStarters(transaction);
    transaction.commit();

    starters_ = stored;
    wasChanged_ = true;
    foreignVersion_ = version;
    const QScopedValueRollback telling(isTelling_, true);
    race_->notify(Change::finishes | Change::places);
    if (!latecomers.isEmpty())
        return text::startsInSecondRunToo.with(latecomers.join(", "));
    return changed.isEmpty() ? QString() : text::ownTimesHaveChanged.with(changed.join(", "));
}

QString Trial::change(const std::function<QString(Starters&)>& work)
{
    QString told;
    const QString remark = change([&](Starters& starters, platform::Transaction&) { told = work(starters); });
    return oneRemark({told, remark});
}

void Trial::reset(const std::function<void(platform::Transaction&)>& statements)
{
    change([](Starters&, platform::Transaction&) {}, statements);
}

void Trial::refresh()
{
    if (!isTelling_)
        read();
}

std::shared_ptr<const Starters> Trial::readStarters(const platform::Database& database) const
{
    auto starters = std::make_shared<Starters>(racedata::readStarters(database, table()));
    if (!track_)
        racedata::readChipReads(*race_, *starters);
    else if (starters_) // no file has their former arrivals
        for (Starter& starter : *starters)
            if (const auto known = std::ranges::find(*starters_, starter.id, &Starter::id); known != starters_->end())
                starter.formerArrivals = known->formerArrivals;
    return starters;
}

void Trial::read()
{
    foreignVersion_ = race_->database().foreignVersion();
    starters_ = readStarters(race_->database());
    sets_ = isOfTeams() ? setup::CategorySelection() : setup::categorySelection(*race_);
    if (const auto races = racesToRank(); races.size() > 1) {
        setup::CategorySelection named;
        for (const racedata::EventRace& race : races)
            named.push_back({racedata::nameOfRace(race_->record(), race_->kind(), race.number), race.categories});
        sets_ = setup::dividedByRaces(sets_, named);
    }
    secondSeries_ = racedata::SecondSeries::read(*race_);
    // As in the classification of the race.
    countsBonuses_ = !track_ && racedata::countsBonuses(*race_);
}

}
