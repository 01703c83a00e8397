#include "mtb/race/lap_race.h"

#include "common/texts.h"
#include "common/values/typed_over.h"
#include "mtb/kind_rules.h"
#include "mtb/passes/naming.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "racedata/event_race.h"
#include "racedata/laps/finish_and_laps.h"
#include "riders/stage_entries.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

namespace mtb {

using common::Change;
using common::RaceTime;
using racedata::LapSetup;

namespace {

racedata::LapSetupRead setupOf(common::Race& race)
{
    const QString own = racedata::ownLapSetup(race);
    if (platform::exists(own))
        return racedata::lleguirFitxer(race, own);
    if (race.record().grup(1).voltes == 0)
        race.changeRecord([](common::RegistreCursa& record) { record.grup(1).voltes = 1; });
    const LapSetup ofKids = LapSetup::ofKidsEvent(race.record(), race.kind());
    return {ofKids.groups.empty() ? LapSetup::ofWholeRace(race) : ofKids};
}

LapSetup withTypedLaps(LapSetup stored, const LapSetup& typed, const LapSetup& shown)
{
    const auto categories = [](const LapSetup& setup) {
        std::vector<common::CategorySet> all;
        std::ranges::transform(setup.groups, std::back_inserter(all), &racedata::LapGroup::categorySet);
        return all;
    };
    if (categories(stored) != categories(shown))
        throw platform::Failure(text::settingsChangedElsewhere);
    common::TypedOver refused;
    for (size_t group = 0; group < stored.groups.size(); ++group)
        for (const auto value : {&racedata::LapGroup::voltes, &racedata::LapGroup::km}) {
            const double now = typed.groups[group].*value;
            double& there = stored.groups[group].*value;
            if (now == shown.groups[group].*value || now == there)
                continue;
            if (there != shown.groups[group].*value)
                refused.add(QString::number(now), QString::number(there));
            there = now;
        }
    if (!refused.isEmpty())
        throw platform::Failure(refused.words());
    return stored;
}

/// Other kinds of race number their two starts 2 and 3.
int numberOfFirstGroup(const common::Race& race)
{
    return !rules::withLapGroups.holdsFor(race.kind()) && race.record().numGrups == 2 ? 2 : 1;
}

/// The one whose clock was started last and still runs; 0 when none does.
int raceUnderWay(common::Race& event, const platform::Clock& clock)
{
    const int races = setupOf(event).setup.races;
    int underWay = 0;
    RaceTime shortest = common::wholeDay;
    for (int number = 1; number <= races; ++number) {
        const auto start = common::ClockStart::read(racedata::LapFiles(event.folder(), races, number).clock());
        const RaceTime since = start ? start->readingAt(RaceTime(clock.now().time())) - start->reading : shortest;
        if (since < shortest) {
            shortest = since;
            underWay = number;
        }
    }
    return underWay;
}

/// The clock's file has no date, so a start that still lies ahead reads as nearly a day ago. Without a pass it is not.
void awaitStart(common::RaceClock& clock, const LapBook& book)
{
    if (clock.isRunning() && book.voltaActual() == 1 && book.lap(1).empty()
        && *clock.reading() > common::wholeDay - common::RaceClock::longestCountdown)
        clock.start(common::ClockStart(*clock.started()));
}

}

LapRace::LapRace(common::Race& race, int number, const platform::Clock& clock)
    : race_(race)
    , computerClock_(clock)
{
    connect(&race, &common::Race::changed, this, [this] { ridersOutdated_ = ridersOutdated_ || !storing_; });
    carregaCursa(number > 0 ? number : raceUnderWay(race, clock));
}

void LapRace::store(common::Changes what, const std::function<void(platform::Transaction&)>& work)
{
    const QScopedValueRollback ours(storing_, true);
    race_.store(what, work);
}

TimedRace LapRace::prepare(int number)
{
    const racedata::LapSetupRead read = setupOf(race_);
    const TimedRace prepared = TimedRace::of(race_, read.setup, number);
    LapSetup given = read.setup;
    if (!racedata::usesLapSetup(race_))
        given.start = racedata::StartType::individual; // riders keep the starts that the list has given them
    store(Change::riders, [&](platform::Transaction& transaction) {
        racedata::applyLapSetup(transaction, race_, given, numberOfFirstGroup(race_));
    });
    complaint_ = read.complaint;
    foreignVersion_ = race_.database().foreignVersion();
    ridersOutdated_ = true; // until they have been read
    return prepared;
}

void LapRace::lendType(const TimedRace& chosen)
{
    if (!chosen.hasOwnType() || race_.record().modalitat == race_.record().grup(chosen.number()).titol)
        return;
    const QScopedValueRollback ours(storing_, true);
    race_.changeRecord([&](common::RegistreCursa& record) {
        racedata::posaTipusCursa(record, race_.installation(), chosen.number());
    });
}

void LapRace::carregaCursa(int number)
{
    const TimedRace chosen = prepare(number);
    lendType(chosen);
    loaded_ = Loaded{chosen, Field(race_.database(), chosen), LapBook(chosen.files),
        common::RaceClock(chosen.files.clock(), computerClock_)};
    awaitStart(loaded_->clock, book());
    ridersOutdated_ = false;
    // Afresh, as a race of one lap has set aside what the others need.
    options_ = OptionsInForce(LapOptions::of(race_, chosen, book()));
    earlierLap_.reset();
    Q_EMIT raceChosen();
    Q_EMIT settingsChanged();
    Q_EMIT ridersChanged();
    namePassesAgain();
}

void LapRace::reopen()
{
    carregaCursa(timed().number());
}

void LapRace::gravasortida(const LapSetup& typed, const LapSetup& shown)
{
    race_.lookForForeignChanges();
    const LapSetup setup = withTypedLaps(setupOf(race_).setup, typed, shown);
    if (racedata::usesLapSetup(race_))
        race_.store(Change::finishes, [&](platform::Transaction& transaction) {
            racedata::gravasortida(transaction, race_, setup, timed().repeatedCategories);
        });
    else // what else the record holds of them stays: the groups can be legs, or races of a kids' event
        race_.changeRecord([&](common::RegistreCursa& record) {
            for (int number = 1; number <= int(setup.groups.size()); ++number) {
                record.grup(number).voltes = setup.group(number).voltes;
                record.grup(number).km = setup.group(number).km;
            }
        });
    readRidersAgain();
}

void LapRace::readRidersAgain()
{
    const TimedRace fresh = prepare(timed().number());
    if (fresh.number() != timed().number())
        return carregaCursa(fresh.number());
    loaded_->field = Field(race_.database(), fresh);
    options_.followLaps(std::exchange(loaded_->timed, fresh), fresh);
    ridersOutdated_ = false;
    Q_EMIT settingsChanged();
    Q_EMIT ridersChanged();
    namePassesAgain();
}

void LapRace::namePassesAgain()
{
    auto failed = qScopeGuard([this] { ridersOutdated_ = true; }); // the next look tries again
    changePasses([this](LapBook& passes) {
        passes.readAgain();
        actualitzaVoltesInscrits(passes, field());
    });
    platform::Transaction reads(race_.database());
    giveReadsOfNobody(reads, timed(), field());
    reads.commit();
    failed.dismiss();
}

bool LapRace::hasNewRiders() const
{
    return ridersOutdated_ || race_.database().foreignVersion() != foreignVersion_;
}

void LapRace::catchUp()
{
    if (hasNewRiders())
        readRidersAgain();
    else
        readPassesAgain();
    const bool hadSingleEntry = options().singleEntry;
    if (!options_.catchUp(race_, timed()))
        return;
    if (options().singleEntry != hadSingleEntry)
        earlierLap_.reset();
    Q_EMIT settingsChanged();
    tellPasses();
}

void LapRace::meetNewRiders()
{
    try {
        if (hasNewRiders())
            loaded_->field = Field(race_.database(), timed());
    } catch (const platform::Failure&) {
        // The pass is kept all the same, and has its name as soon as `catchUp` can read the riders.
    }
}

bool LapRace::readPassesAgain()
{
    // Another program may have started the clock, or stopped it. Without its file the drive is out of reach.
    const QString clockFile = timed().files.clock();
    if (common::ClockStart::read(clockFile) != clock().started() && platform::exists(clockFile)) {
        loaded_->clock = common::RaceClock(clockFile, computerClock_);
        awaitStart(loaded_->clock, book());
        Q_EMIT settingsChanged();
    }
    const bool changed = loaded_->book.readAgain();
    if (changed)
        tellPasses();
    return changed;
}

void LapRace::setOptions(const LapOptions& chosen)
{
    if (chosen.singleEntry != options().singleEntry)
        earlierLap_.reset();
    options_.choose(chosen, timed());
    Q_EMIT settingsChanged();
    tellPasses();
    storeOptions();
}

void LapRace::storeOptions()
{
    options_.store(race_, timed());
}

void LapRace::startClock(std::optional<RaceTime> hour, RaceTime added)
{
    const RaceTime now = clock().timeOfDay();
    const RaceTime shown = hour.value_or(now < added ? now + common::wholeDay - added : now - added);
    loaded_->clock.start({hour.value_or(now), added, shown.text()});
    Q_EMIT settingsChanged();
    clock().started()->write(race_.file("RAVODPantalla.dat"));
}

void LapRace::desactivarRavod()
{
    if (clock().isRunning()) {
        QStringList starts(clock().started()->zeroHour().textWithThousandths());
        if (!book().isEmpty())
            starts += platform::linesIn(timed().files.formerStarts());
        platform::writeLines(timed().files.formerStarts(), starts);
    }
    loaded_->clock.stop();
    Q_EMIT settingsChanged();
}

std::vector<RaceTime> LapRace::formerStarts() const
{
    std::vector<RaceTime> starts;
    for (const QString& line : platform::linesIn(timed().files.formerStarts()))
        if (const auto hour = RaceTime::parse(line))
            starts.push_back(*hour);
    return starts;
}

RaceTime LapRace::lapTimeAt(RaceTime raceTime) const
{
    const bool firstOfSeveralLaps = voltaActual() == 1 && !options().hasOneList(timed());
    return raceTime.cutTo(1000) - (firstOfSeveralLaps ? RaceTime() : leader_.lastPass);
}

void LapRace::viewLap(int lap)
{
    earlierLap_ = lap >= 1 && lap < voltaActual() ? std::optional(lap) : std::nullopt;
    Q_EMIT passesChanged();
}

void LapRace::openNextLap()
{
    changePasses([this](LapBook& passes) { passes.setLapInWork(voltaActual() + 1); });
}

void LapRace::deleteLapInWork()
{
    earlierLap_.reset();
    changePasses([](LapBook& passes) { passes.deleteLapInWork(); });
}

void LapRace::changePasses(const std::function<void(LapBook&)>& change)
{
    try {
        const auto turn = race_.turn();
        change(loaded_->book);
    } catch (...) {
        tellPasses(); // the book may have been read again on the way
        throw;
    }
    tellPasses();
}

void LapRace::tellPasses()
{
    leader_ = options().singleEntry ? Leader::llegeixLider(book(), field()) : Leader::ofLaps(book());
    if (!isBurst_)
        Q_EMIT passesChanged();
}

void LapRace::endBurst()
{
    if (std::exchange(isBurst_, false))
        Q_EMIT passesChanged();
}

QStringList LapRace::changeRiders(const std::function<void(platform::Transaction&)>& change)
{
    const riders::StageEntries entries(race_);
    store(Change::riders | Change::finishes, change);
    ridersOutdated_ = true;
    readRidersAgain();
    return entries.handOn();
}

void LapRace::storeResults(std::vector<Rider> riders)
{
    if (field().hasResultsOf(riders) && racedata::areResultsOfOpenConsole(race_.database()))
        return;
    store(Change::finishes | Change::places, [&](platform::Transaction& transaction) {
        racedata::keepResultsOfFinish(transaction);
        field().storeResults(transaction, riders);
    });
    loaded_->field.take(std::move(riders));
}

}
