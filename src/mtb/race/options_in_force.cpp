#include "mtb/race/options_in_force.h"

namespace mtb {

void OptionsInForce::choose(const LapOptions& options, const TimedRace& timed)
{
    now_ = replacing(now_, options, timed);
}

void OptionsInForce::store(const common::Race& race, const TimedRace& timed)
{
    if (now_ == stored_)
        return;
    now_.storeChanges(race, timed, stored_);
    stored_ = now_;
}

bool OptionsInForce::catchUp(const common::Race& race, const TimedRace& timed)
{
    const auto there = LapOptions::readStored(race, timed, stored_);
    if (!there)
        return false;
    // What a single list switches off the other console has stored so. It is kept here too, until the laps are back.
    LapOptions own = stored_;
    own.singleEntry = there->singleEntry;
    const LapOptions fresh = replacing(stored_, own, timed).rankingLike(*there);
    if (fresh == stored_)
        return false;
    now_ = fresh.withChanges(stored_, now_);
    stored_ = fresh;
    return true;
}

void OptionsInForce::followLaps(const TimedRace& former, const TimedRace& timed)
{
    if (now_.hasOneList(timed) == now_.hasOneList(former))
        return;
    const LapOptions before = std::exchange(now_, fittedToLists(now_, timed));
    stored_ = now_.withChanges(before, stored_);
}

LapOptions OptionsInForce::replacing(const LapOptions& before, const LapOptions& options, const TimedRace& timed)
{
    return options.hasOneList(timed) != before.hasOneList(timed) ? fittedToLists(options, timed) : options;
}

LapOptions OptionsInForce::fittedToLists(const LapOptions& options, const TimedRace& timed)
{
    if (options.hasOneList(timed)) {
        fittedToOneList_ = {options, options.fittedTo(timed)};
        return fittedToOneList_->after;
    }
    const auto fitted = std::exchange(fittedToOneList_, {});
    return fitted ? options.withChanges(fitted->after, fitted->before) : options.fittedTo(timed);
}

}
