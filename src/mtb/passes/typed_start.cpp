#include "mtb/passes/typed_start.h"

#include "mtb/chips/chip_passes.h"
#include "mtb/chips/start_reads.h"
#include "mtb/passes/lap_lists.h"
#include "mtb/passes/marks.h"
#include "mtb/passes/new_times.h"
#include "mtb/passes/pass_list.h"
#include "mtb/texts.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "platform/text/listed.h"

#include <set>

namespace mtb {

using capture::CourseLine;
using capture::StoredRead;
using common::RaceTime;

namespace {

bool isBeforeStart(const DadesPas& pass)
{
    const auto time = seenAt(pass);
    return time && time->isNegative();
}

/// The reads from before the first lap. By an earlier start some of them may have become passes.
class ReadsAhead {
public:
    explicit ReadsAhead(const LapRace& race)
    {
        StartReads atStart(race);
        const QString table = capture::tableOfReads(CourseLine::finish, race.timed().number());
        for (const StoredRead& read : capture::readsIn(race.race().database(), table)) {
            const auto time = read.time();
            const Sighting sighting = storedSighting(read, race.field());
            if (read.hora.isEmpty() || !time || !atStart.take(sighting.dorsal, read.xip, *time))
                continue;
            byMark_.insert(markOf(*time), sighting);
            if (!time->isNegative())
                starting_.insert(sighting.dorsal);
        }
    }

    bool has(const DadesPas& pass) const
    {
        return std::ranges::any_of(
            byMark_.values(pass.Reserva), [&](const Sighting& sighting) { return isPassOf(sighting, pass); });
    }

    /// Who was read again as he started has only come to the start.
    bool mayBeLap(const DadesPas& pass) const
    {
        return pass.counts() && pass.kind() == DadesPas::Kind::rider && isBeforeStart(pass)
            && !starting_.contains(pass.Dorsal);
    }

private:
    QMultiHash<QString, Sighting> byMark_;
    QSet<int> starting_;
};

std::vector<int> listOf(const std::set<int>& dorsals)
{
    return {dorsals.begin(), dorsals.end()};
}

/// The laps of a race as they are by its new start.
class NewLaps {
public:
    NewLaps(const LapRace& race, NewTimes& times)
        : race_(race)
        , ahead_(race)
    {
        for (int lap = 1; lap <= race.voltaActual() + 1; ++lap) { // passes may wait in the next one
            laps_.push_back({lap, {}});
            for (DadesPas pass : race.book().lap(lap))
                if (!goes(pass, times.give(pass)))
                    laps_.back().passes.push_back(pass);
        }
        nameAgainWherePassesWent();
        if (lapsAhead_.empty()) // else they come back into their lists when the hour was wrong after all
            closeEmptied();
    }

    /// A Failure when the hour cannot be, or hardly.
    void check(RaceTime hour, LapsAhead lapsAhead) const
    {
        if (!early_.empty())
            throw platform::Failure(text::passesBeforeStart.with(hour.text(), platform::listed(listOf(early_))));
        if (!lapsAhead_.empty() && lapsAhead == LapsAhead::refuse)
            throw LapsBeforeStart(hour, listOf(lapsAhead_));
    }

    void store(LapRace& race) const
    {
        race.changePasses([&](LapBook& book) { book.rewrite(laps_, book.voltaActual() - closed_); });
    }

    std::vector<int> keeping() const { return listOf(keeping_); }

private:
    bool goes(const DadesPas& pass, bool follows)
    {
        if (!follows)
            keeping_.insert(pass.Dorsal);
        else if (ahead_.has(pass)) {
            if (ahead_.mayBeLap(pass))
                lapsAhead_.insert(pass.Dorsal);
            return true;
        }
        if (isBeforeStart(pass))
            early_.insert(pass.Dorsal);
        return false;
    }

    bool hasLost(const ChangedLap& lap) const { return lap.passes.size() < race_.book().lap(lap.lap).size(); }

    /// Behind a pass that has gone the rider's next one is no repeated read.
    void nameAgainWherePassesWent()
    {
        std::vector<ChangedLap> named = laps_;
        markAgain(race_, named);
        for (size_t lap = 0; lap < laps_.size(); ++lap)
            if (hasLost(laps_[lap]) || (lap > 0 && hasLost(laps_[lap - 1])))
                laps_[lap].passes = named[lap].passes;
    }

    /// Only such passes had opened these lists, and what has come since stands a list too far. What is of no rider of
    /// the race goes to the next one.
    void closeEmptied()
    {
        const size_t files = laps_.size();
        const auto isOfRider
            = [](const DadesPas& pass) { return pass.counts() && pass.kind() == DadesPas::Kind::rider; };
        for (size_t lap = 0; lap + 2 < files; ++lap) // the last one waits for a change of lap
            if (LapPasses& left = laps_[lap].passes; hasLost(laps_[lap]) && std::ranges::none_of(left, isOfRider)) {
                LapPasses& next = laps_[lap + 1].passes;
                next.insert(next.begin(), left.begin(), left.end());
                left.clear();
            }
        std::erase_if(laps_, [&](const ChangedLap& each) {
            const bool isEmptied = each.passes.empty() && hasLost(each);
            const bool closes = isEmptied && each.lap <= race_.voltaActual() && closed_ + 1 < race_.voltaActual();
            closed_ += closes;
            return closes;
        });
        laps_.resize(files);
        for (size_t lap = 0; lap < files; ++lap)
            laps_[lap].lap = int(lap) + 1;
    }

    const LapRace& race_;
    const ReadsAhead ahead_;
    std::vector<ChangedLap> laps_;
    int closed_ = 0;
    std::set<int> keeping_;
    std::set<int> early_;
    std::set<int> lapsAhead_;
};

/// Whoever types the second in which the clock was started before means that very start, and all times stay.
RaceTime exactly(RaceTime hour, const LapRace& race)
{
    const std::vector<RaceTime> starts = race.formerStarts();
    const auto same = std::ranges::find(starts, hour, [](RaceTime start) { return start.cutTo(1000); });
    return same == starts.end() ? hour : *same;
}

QStringList filesOf(const LapRace& race)
{
    const racedata::LapFiles& files = race.timed().files;
    QStringList names;
    for (const QString& path : files.whole() + QStringList(files.changeUnderWay()))
        names.append(platform::nameOf(path));
    return names;
}

/// What was read gets the times of the new start. Returns the reads as they were.
std::vector<StoredRead> timeReadsAgain(platform::Transaction& transaction, const LapRace& race)
{
    const int number = race.timed().number();
    const auto earlier = capture::readsIn(transaction, capture::tableOfReads(CourseLine::finish, number));
    for (const CourseLine line : {CourseLine::finish, CourseLine::start})
        capture::timeReadsAgain(transaction, capture::tableOfReads(line, number),
            [&](RaceTime timeOfDay) { return *race.clock().readingAt(timeOfDay); });
    return earlier;
}

std::vector<int> timePassesAgain(LapRace& race, NewTimes& times, RaceTime hour, LapsAhead lapsAhead)
{
    const NewLaps laps(race, times);
    laps.check(hour, lapsAhead);
    laps.store(race);
    changeCorrected(race, [&](DadesPas& pass) { times.give(pass); });
    return laps.keeping();
}

}

LapsBeforeStart::LapsBeforeStart(RaceTime hour, const std::vector<int>& dorsals)
    : Failure(text::readBeforeStart.with(hour.text(), platform::listed(dorsals)))
{
}

std::vector<int> startAt(LapRace& race, RaceTime hour, LapsAhead lapsAhead)
{
    try {
        platform::Transaction transaction(race.race().database());
        platform::changeTogether(transaction, filesOf(race));
        race.readPassesAgain();
        race.startClock(exactly(hour, race));
        NewTimes times(race, timeReadsAgain(transaction, race));
        std::vector<int> keeping;
        if (times.areOthers())
            keeping = timePassesAgain(race, times, hour, lapsAhead);
        platform::removeFile(race.timed().files.formerStarts());
        transaction.commit();
        if (times.areOthers())
            openListsAnew(race);
        return keeping;
    } catch (...) {
        race.readPassesAgain();
        if (race.clock().isRunning()) // it has had no file until now
            race.desactivarRavod();
        throw;
    }
}

void startAnew(LapRace& race, std::optional<RaceTime> hour, RaceTime added)
{
    race.startClock(hour, added);
    if (race.book().isEmpty())
        return;
    platform::Transaction transaction(race.race().database());
    platform::changeTogether(transaction, filesOf(race));
    const NewTimes times(race, timeReadsAgain(transaction, race));
    const auto mark = [&](DadesPas& pass) { times.giveMark(pass); };
    race.changePasses([&](LapBook& book) {
        std::vector<ChangedLap> laps;
        for (int lap = 1; lap <= book.voltaActual() + 1; ++lap) {
            laps.push_back({lap, book.lap(lap)});
            std::ranges::for_each(laps.back().passes, mark);
        }
        book.rewrite(std::move(laps));
    });
    changeCorrected(race, mark);
    transaction.commit();
}

}
