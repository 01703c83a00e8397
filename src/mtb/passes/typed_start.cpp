#include "mtb/passes/typed_start.h"

#include "capture/reads/stored_reads.h"
#include "mtb/passes/pass_registration.h"
#include "mtb/texts.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"

namespace mtb {

using capture::CourseLine;
using capture::StoredRead;
using common::RaceTime;

namespace {

/// Takes passes from the times of an earlier start to those of the present one.
class NewTimes {
public:
    /// `reads` have their earlier times. Those without a time of day, and their passes, keep them.
    NewTimes(const std::vector<StoredRead>& reads, const LapRace& race)
        : options_(race.options())
    {
        for (const StoredRead& read : reads) {
            const auto timeOfDay = RaceTime::parse(read.hora);
            if (const auto time = read.time())
                reads_[markOf(*time)] = {*time, timeOfDay ? *race.clock().readingAt(*timeOfDay) - *time : RaceTime()};
        }
    }

    /// False when no read gives any of these passes another time.
    bool begin(const LapPasses& passes)
    {
        for (const DadesPas& pass : passes)
            if (shift_ == RaceTime())
                shift_ = reads_.value(pass.Reserva).shift; // also for those that were typed ahead of it
        return shift_ != RaceTime();
    }

    /// To be called for one pass after the other, in their order.
    void give(DadesPas& pass)
    {
        const auto time = pass.time();
        const auto mark = ownTimeOf(pass);
        if (!time && !mark)
            return;
        const Read read = reads_.value(pass.Reserva, {mark.value_or(time.value_or(RaceTime())), shift_});
        shift_ = read.shift;
        if (mark)
            pass.Reserva = markOf(read.time + shift_);
        if (time) {
            const bool isOfPack = options_.packs && time == packBefore_;
            const RaceTime exact = time->cutTo(1000) == read.time.cutTo(1000) ? read.time : *time;
            packNow_ = isOfPack ? packNow_ : exact + shift_;
            packBefore_ = time;
            pass.Temps = packNow_.text();
            pass.Centesimes = options_.thousandths ? packNow_.fraction() : 0;
        }
    }

private:
    struct Read {
        RaceTime time;
        RaceTime shift;
    };

    const LapOptions& options_;
    QHash<QString, Read> reads_; ///< by the marks of their passes
    RaceTime shift_; ///< of the read ahead: a pass that was typed behind it was timed by the same start
    std::optional<RaceTime> packBefore_;
    RaceTime packNow_; ///< all of a pack have one time
};

bool timePassesAgain(LapRace& race, const std::vector<StoredRead>& reads)
{
    NewTimes times(reads, race);
    const auto file = race.timed().files.corrected();
    LapPasses corrected = file.read();
    std::vector<ChangedLap> laps;
    bool follow = times.begin(corrected);
    for (int lap = 1; lap <= race.voltaActual() + 1; ++lap) { // passes may wait in the next one
        laps.push_back({lap, race.book().lap(lap)});
        follow = follow || times.begin(laps.back().passes);
    }
    if (!follow)
        return false;
    for (ChangedLap& lap : laps)
        for (DadesPas& pass : lap.passes) {
            times.give(pass);
            if (const auto time = seenAt(pass); time && *time < longestOnMat)
                throw platform::Failure(
                    text::passesBeforeStart.with(race.clock().started()->hour, text::borraLaVoltaActual));
        }
    race.changePasses([&](LapBook& book) { book.rewrite(std::move(laps)); });
    for (DadesPas& pass : corrected)
        times.give(pass);
    if (!corrected.empty())
        file.rewrite(corrected);
    return true;
}

QStringList filesOf(const LapRace& race)
{
    const racedata::LapFiles& files = race.timed().files;
    QStringList names;
    for (const QString& path : files.whole() + QStringList(files.changeUnderWay()))
        names.append(platform::nameOf(path));
    return names;
}

}

bool startAt(LapRace& race, RaceTime hour)
{
    const int number = race.timed().number();
    try {
        platform::Transaction transaction(race.race().database());
        platform::changeTogether(transaction, filesOf(race));
        race.readPassesAgain();
        const auto earlier = capture::readsIn(transaction, capture::tableOfReads(CourseLine::finish, number));
        race.startClock(hour);
        for (const CourseLine line : {CourseLine::finish, CourseLine::start})
            capture::timeReadsAgain(transaction, capture::tableOfReads(line, number),
                [&](RaceTime timeOfDay) { return *race.clock().readingAt(timeOfDay); });
        const bool passesFollow = timePassesAgain(race, earlier);
        transaction.commit();
        return passesFollow;
    } catch (...) {
        race.desactivarRavod();
        race.readPassesAgain();
        throw;
    }
}

}
