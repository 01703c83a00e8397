#include "mtb/chips/chip_passes.h"

#include "capture/reads/timing_systems.h"
#include "mtb/chips/exchanged_chips.h"
#include "mtb/chips/reads_on_mat.h"
#include "mtb/chips/start_reads.h"
#include "mtb/passes/corrections.h"
#include "mtb/passes/lap_lists.h"
#include "mtb/passes/naming.h"
#include "mtb/passes/typed_bibs.h"
#include "platform/failure.h"

#include <QScopeGuard>

#include <algorithm>
#include <map>
#include <set>

namespace mtb {

using capture::ChipRead;
using capture::CourseLine;
using capture::StoredRead;
using common::RaceTime;

namespace {

RaceTime timeOf(const Sighting& sighting)
{
    return sighting.given.value_or(sighting.read.value_or(RaceTime()));
}

/// 0 for a new one.
int ownerOf(const ChipRead& read, std::optional<RaceTime> time, const ReadOwners& owners)
{
    const auto owner = owners.find({read.xip.trimmed(), time.value_or(RaceTime())});
    return time && owner != owners.end() ? owner->second : 0;
}

ReadOwners ownersIn(const std::vector<StoredRead>& rows)
{
    ReadOwners owners;
    for (const StoredRead& row : rows)
        if (const auto time = row.time(); time && row.dorsal > 0 && !row.xip.trimmed().isEmpty())
            owners[{row.xip.trimmed(), *time}] = row.dorsal;
    return owners;
}

/// Its row of the reads table, as long as it is of no lap.
StoredRead rowOf(const ChipRead& read, const Sighting& sighting)
{
    const auto shown = sighting.read ? sighting.read : read.time;
    StoredRead row{read.xip, shown ? shown->textWithThousandths() : QString(), sighting.dorsal};
    if (read.time && read.isTimeOfDay)
        row.hora = read.time->textWithThousandths();
    return row;
}

}

Sighting storedSighting(const StoredRead& read, const Field& field)
{
    const int dorsal = read.dorsal > 0 ? read.dorsal : field.bibOfChip(capture::chipIn(read.xip));
    return {dorsal, {}, read.time(), dorsal > 0 ? QString() : read.xip, true};
}

/// A chip without a rider may get one later, and each of its passes would be a lap: the first read on the mat is
/// enough.
bool isPassOf(const Sighting& sighting, const DadesPas& pass)
{
    const RaceTime time = timeOf(sighting);
    return pass.Dorsal == sighting.dorsal && (pass.Dorsal > 0 || sighting.chip.contains(pass.Nom))
        && (pass.Reserva == markOf(time) || (pass.kind() == DadesPas::Kind::unknownChip && isOnMatSince(time, pass)));
}

ChipPasses::ChipPasses(LapRace& race, PassRegistration& registration)
    : race_(race)
    , registration_(registration)
{
}

std::vector<StoredRead> ChipPasses::storedAround(std::span<const ChipRead> reads, const QString& table) const
{
    std::vector<RaceTime> times;
    for (const ChipRead& read : reads)
        if (const auto time = raceTimeOf(read))
            times.push_back(*time);
    if (times.empty())
        return {};
    const auto [first, last] = std::ranges::minmax(times);
    const RaceTime from = std::min(first, std::max(first - longestOnMat, RaceTime()));
    return capture::readsBetween(race_.race().database(), table, from, last + RaceTime(1));
}

std::vector<ChipRead> ChipPasses::readsOfOthers(std::span<const ChipRead> reads, const ReadOwners& owners) const
{
    std::vector<ChipRead> ofOthers;
    std::ranges::copy_if(reads, std::back_inserter(ofOthers), [&](const ChipRead& read) {
        const int before = ownerOf(read, raceTimeOf(read), owners);
        return before > 0 && before != sightingOf(read, owners).dorsal;
    });
    return ofOthers;
}

std::set<int> ChipPasses::giveExchanged(std::span<const ChipRead> reads, ReadOwners owners, const QString& table)
{
    std::vector<ChipRead> ofOthers = readsOfOthers(reads, owners);
    // The other reads of these chips may have come from a file that is not offered now.
    if (std::ranges::any_of(ofOthers, [](const ChipRead& read) { return !read.transponder.isEmpty(); })) {
        const std::vector<StoredRead> rows = capture::readsIn(race_.race().database(), table);
        std::vector<ChipRead> stored;
        for (const StoredRead& row : rows)
            stored.push_back({row.xip, capture::chipIn(row.xip), 0, row.time(), false});
        owners = ownersIn(rows);
        ofOthers = readsOfOthers(stored, owners);
    }
    if (ofOthers.empty())
        return {};
    std::vector<ReadOfAnother> exchanged;
    std::set<int> dorsals;
    for (const ChipRead& read : ofOthers) {
        const Sighting now = sightingOf(read, owners);
        exchanged.push_back({ownerOf(read, now.read, owners), now});
        dorsals.insert({exchanged.back().before, now.dorsal});
    }
    giveToOthers(race_, exchanged);
    platform::Transaction transaction(race_.race().database());
    for (const ChipRead& read : ofOthers)
        capture::giveRead(transaction, table, rowOf(read, sightingOf(read, owners)));
    transaction.commit();
    dorsals.erase(0);
    return dorsals;
}

std::optional<RaceTime> ChipPasses::raceTimeOf(const ChipRead& read) const
{
    return read.time && read.isTimeOfDay ? race_.clock().readingAt(*read.time) : read.time;
}

/// A bib that no race has says as much as a chip that no rider has.
Sighting ChipPasses::sightingOf(const ChipRead& read, const ReadOwners& owners) const
{
    const auto time = raceTimeOf(read);
    const int owner = ownerOf(read, time, owners);
    if (owner > 0 && read.dorsal == 0 && !race_.field().isOfAnother(read.transponder, owner, *time))
        return {owner, time, {}, {}, true};
    const int ofChip = race_.field().bibOfChip(read.transponder);
    const int dorsal = ofChip > 0 ? ofChip : read.dorsal <= racedata::highestBib ? read.dorsal : 0;
    const QString chip = dorsal > 0 ? QString() : read.dorsal > 0 ? QString::number(read.dorsal) : read.transponder;
    return {dorsal, time, {}, chip, true};
}

ChipPasses::Taken ChipPasses::take(
    std::span<const ChipRead> reads, CourseLine line, const PassRegistration::NewLapQuestion& ask, const Made& made)
{
    race_.beginBurst();
    const auto show = qScopeGuard([this] { race_.endBurst(); });
    race_.meetNewRiders();
    const QString table = capture::tableOfReads(line, race_.timed().number());
    Taken taken;
    const auto stored = line == CourseLine::finish ? storedAround(reads, table) : std::vector<StoredRead>();
    const ReadOwners owners = ownersIn(stored);
    ReadsOnMat onMat(race_, stored);
    taken.exchanged = giveExchanged(reads, owners, table);
    Known known{table, latestPass(), race_.timed().files.corrected().read()};
    StartReads atStart(race_);
    std::vector<StoredRead> rows;
    beginTogether();
    auto failed = qScopeGuard([this] { // all of them are offered again
        try {
            storeTogether(); // what came ahead of the failure
        } catch (const platform::Failure&) {
            // The first one is told.
        }
    });
    for (const ChipRead& read : reads) {
        taken.waitsForClock = line == CourseLine::finish && read.isTimeOfDay && !race_.clock().isRunning();
        if (taken.waitsForClock)
            break;
        const Sighting sighting = sightingOf(read, owners);
        const int dorsal = sighting.dorsal;
        const auto time = sighting.read;
        const QString who = dorsal > 0 ? QString::number(dorsal) : read.xip + sighting.chip;
        StoredRead row = rowOf(read, sighting);
        const bool isBeforeFirstLap = !time || atStart.take(dorsal, read.xip, *time);
        if (line == CourseLine::finish && !isBeforeFirstLap && !onMat.isStillThere(row, sighting)
            && !isKnown(sighting)) {
            const Outcome outcome = makePass(sighting, row, known, ask, made);
            if (outcome == Outcome::waiting)
                break;
            taken.corrected += outcome == Outcome::corrected;
        }
        if (!isBeforeFirstLap)
            known.lastPass = std::max(known.lastPass, *time);
        ++taken.count;
        if (!read.time && who.isEmpty()) // the heading of an export, or an empty line
            continue;
        onMat.add(row);
        if (const auto now = race_.clock().reading(); now && time && read.isTimeOfDay)
            taken.ahead = std::max(taken.ahead, *time - *now);
        if (!read.time)
            taken.unreadable.append(read.xip.isEmpty() ? who : read.xip);
        else if (isBeforeFirstLap)
            ++taken.beforeStart;
        row.volta = race_.voltaActual(); // its pass may have begun one
        rows.push_back(row);
    }
    storeTogether();
    failed.dismiss();
    // Nobody shows these rows while they come in, so no window is told.
    platform::Transaction transaction(race_.race().database());
    capture::storeReads(transaction, table, rows);
    transaction.commit();
    return taken;
}

void ChipPasses::beginTogether()
{
    auto turn = race_.race().turn(); // over again if the laps can't be read
    race_.changePasses([](LapBook& book) { book.gather(); });
    turn_ = std::move(turn);
}

void ChipPasses::storeTogether()
{
    if (!turn_) // a question has interrupted them
        return;
    const auto turn = std::exchange(turn_, {});
    race_.changePasses([](LapBook& book) { book.storeGathered(); });
}

ChipPasses::Outcome ChipPasses::makePass(const Sighting& sighting, const StoredRead& row, const Known& known,
    const PassRegistration::NewLapQuestion& ask, const Made& made)
{
    if (std::ranges::any_of(known.corrected, [&](const DadesPas& pass) { return isPassOf(sighting, pass); }))
        return Outcome::corrected;
    const bool isOfEarlier = isToldLate(sighting, known.lastPass)
        || (*sighting.read < known.lastPass && capture::isStored(race_.race().database(), known.table, row));
    const bool isMade = enterBesideKnown(sighting, made)
        || (isOfEarlier ? enterByTime(sighting, ask, made) : enter(sighting, ask, made));
    return isMade ? Outcome::made : Outcome::waiting;
}

ChipPasses::Transferred ChipPasses::transfer(
    const std::vector<StoredRead>& reads, const PassRegistration::NewLapQuestion& ask, const Made& made)
{
    return transfer(reads,
        [&](const Sighting& sighting) { return enterBesideKnown(sighting, made) || enterByTime(sighting, ask, made); });
}

ChipPasses::Transferred ChipPasses::transfer(const std::vector<StoredRead>& reads, const Enter& enters)
{
    race_.beginBurst();
    const auto show = qScopeGuard([this] { race_.endBurst(); });
    Transferred transferred;
    StartReads atStart(race_);
    ReadsOnMat onMat(race_,
        capture::readsIn(race_.race().database(), capture::tableOfReads(CourseLine::finish, race_.timed().number())));
    for (const StoredRead& read : reads) {
        const Sighting sighting = storedSighting(read, race_.field());
        const auto time = sighting.given;
        if (!time || onMat.isStillThere(read, sighting) || isKnown(sighting))
            continue;
        if (atStart.take(sighting.dorsal, read.xip, *time))
            ++transferred.beforeStart;
        else
            transferred.count += enters(sighting);
    }
    return transferred;
}

int ChipPasses::followStart()
{
    std::set<QString> corrected;
    for (const DadesPas& pass : race_.timed().files.corrected().read())
        corrected.insert(pass.Reserva);
    std::vector<StoredRead> reads
        = capture::readsIn(race_.race().database(), capture::tableOfReads(CourseLine::finish, race_.timed().number()));
    std::erase_if(reads, [&](const StoredRead& read) {
        const auto time = read.time();
        return read.hora.isEmpty() || !time || corrected.contains(markOf(*time));
    });
    std::map<int, Place> first; // of the new ones in each lap
    const int count = transfer(reads, [&](const Sighting& sighting) {
        const int lap = lapAt(race_.book(), timeOf(sighting));
        first.emplace(lap, registration_.enterInto(lap, sighting));
        return true;
    }).count;
    for (const auto& [lap, place] : first)
        moveNewByTime(race_, place);
    if (count > 0)
        openListsAnew(race_);
    return count;
}

RaceTime ChipPasses::latestPass() const
{
    RaceTime latest;
    for (int lap = 1; lap <= race_.voltaActual(); ++lap)
        for (const DadesPas& pass : race_.book().lap(lap))
            latest = std::max({latest, seenAt(pass).value_or(latest), ownTimeOf(pass).value_or(latest)});
    return latest;
}

/// The race has gone on since. Passes that lie ahead of the clock do not tell: their times were typed wrong. Marks
/// nobody types, but the decoder's clock may be ahead.
bool ChipPasses::isToldLate(const Sighting& sighting, RaceTime lastPass) const
{
    const RaceTime time = timeOf(sighting);
    if (lastPass <= time)
        return false;
    const auto now = race_.clock().reading();
    const auto isSince = [&](std::optional<RaceTime> seen, RaceTime ahead = {}) {
        return seen > time && (!now || *seen <= *now + ahead);
    };
    const auto isLater = [&](const DadesPas& pass) {
        return !isOfFormerStart(pass) && (isSince(seenAt(pass)) || isSince(ownTimeOf(pass), RaceTime::ofSeconds(60)));
    };
    for (int lap = 1; lap <= race_.voltaActual(); ++lap)
        if (std::ranges::any_of(race_.book().lap(lap), isLater))
            return true;
    return false;
}

/// The lap that was in work then. None for a read since which neither the race nor its rider has gone on.
std::optional<int> ChipPasses::lapLeftSince(const Sighting& sighting) const
{
    const int lapInWork = race_.voltaActual();
    const RaceTime time = timeOf(sighting);
    const int lap = lapAt(race_.book(), time);
    const auto isLater = [&](const DadesPas& pass) {
        return seenAt(pass) > time && (lap < lapInWork || pass.Dorsal == sighting.dorsal);
    };
    for (int since = lap; since <= lapInWork; ++since)
        if (std::ranges::any_of(race_.book().lap(since), isLater))
            return lap;
    return {};
}

bool ChipPasses::enter(const Sighting& sighting, const PassRegistration::NewLapQuestion& ask, const Made& made)
{
    const auto asks = [&](int earlier) {
        storeTogether();
        race_.endBurst(); // whoever answers looks at the list
        return ask(earlier);
    };
    const auto place = registration_.enter(sighting, asks);
    if (place)
        made(sighting.dorsal, *place);
    return place.has_value();
}

bool ChipPasses::enterBesideKnown(const Sighting& sighting, const Made& made)
{
    const auto isSameCrossing = [&](const DadesPas& pass) {
        return sighting.dorsal > 0 && pass.Dorsal == sighting.dorsal && !isOfFormerStart(pass)
            && isOnMatSince(timeOf(sighting), pass);
    };
    for (int lap = 1; lap <= race_.voltaActual(); ++lap)
        if (std::ranges::any_of(race_.book().lap(lap), isSameCrossing)) {
            made(sighting.dorsal, moveByTime(race_, registration_.enterInto(lap, sighting)));
            return true;
        }
    return false;
}

bool ChipPasses::enterByTime(const Sighting& sighting, const PassRegistration::NewLapQuestion& ask, const Made& made)
{
    const auto putByTime = [&](Place place, bool beginsLap) {
        place = moveByTime(race_, place);
        if (beginsLap)
            takeLaterAlong(race_, place);
        made(sighting.dorsal, place);
    };
    const auto lap = lapLeftSince(sighting);
    if (!lap)
        return enter(sighting, ask,
            [&, lapInWork = race_.voltaActual()](int, Place place) { putByTime(place, place.lap > lapInWork); });
    const bool beginsNext = hasBegunNextLap(*lap, sighting);
    putByTime(registration_.enterInto(beginsNext ? *lap + 1 : *lap, sighting), beginsNext);
    return true;
}

/// Ahead of whoever has opened it. Not if he has passed there since, as his laps would stand in one list then.
bool ChipPasses::hasBegunNextLap(int lap, const Sighting& sighting) const
{
    const LapPasses& passes = race_.book().lap(lap);
    const int place = placeOfBib(passes, sighting.dorsal);
    if (place == 0 || lap == race_.voltaActual() || placeOfBib(race_.book().lap(lap + 1), sighting.dorsal) > 0)
        return false;
    const DadesPas& earlier = passes[size_t(place - 1)];
    return !isTooSoon(race_.shortestLap(), timeOf(sighting), earlier);
}

bool ChipPasses::isKnown(const Sighting& sighting) const
{
    const auto isOfPass = [&](const DadesPas& pass) { return isPassOf(sighting, pass); };
    for (int lap = race_.voltaActual() + 1; lap >= 1; --lap) // passes may wait in the next one
        if (std::ranges::any_of(race_.book().lap(lap), isOfPass))
            return true;
    return false;
}

}
