#include "mtb/link/point_transfer.h"

#include "mtb/link/exchange.h"
#include "mtb/passes/corrections.h"

#include <set>

namespace mtb {

using common::RaceTime;

namespace {

using Compared = std::vector<PassInThree>;

/// Whoever is seen again minutes later is not being put right.
constexpr RaceTime soonestReturn = RaceTime::ofSeconds(120);

bool isShared(const PassInThree& pass)
{
    return pass.seen && pass.there;
}

/// How well the passes there agree with what was seen; a few seconds may lie between the keys of two officials.
qint64 likeness(const Compared& passes)
{
    qint64 sum = 0;
    for (const PassInThree& pass : passes)
        if (isShared(pass) && (pass.seen->Dorsal == 0 || pass.seen->Dorsal == pass.there->Dorsal))
            sum += std::max<qint64>(secondsBetweenKeys + 1 - std::abs(pass.later), 0);
    return sum;
}

/// By how much the times there may have grown since the clock there counted from one of the `starts`: an hour that is
/// typed moves the passes a moment later, a start by key does not move them.
std::vector<RaceTime> possibleMoves(const std::vector<RaceTime>& starts, const std::optional<common::ClockStart>& clock)
{
    std::vector<RaceTime> moves = {RaceTime()};
    for (const RaceTime start : starts)
        if (clock && start != clock->zeroHour())
            moves.push_back(common::shortestWay(clock->zeroHour(), start));
    return moves;
}

/// Nobody knows what was seen there: what stands ahead of the last pass that both lists have does not come.
void beginBehindLastShared(Compared& passes)
{
    const auto isInBoth = [](const PassInThree& pass) { return pass.here && pass.there; };
    const auto last = std::find_if(passes.rbegin(), passes.rend(), isInBoth).base();
    for (auto pass = passes.begin(); pass != last; ++pass)
        if (!pass->here)
            pass->seen = pass->there;
}

/// When the keys were pressed, as the marks tell.
std::vector<RaceTime> keysOf(const LapPasses& passes)
{
    std::vector<RaceTime> keys;
    for (const DadesPas& pass : passes) {
        const auto mark = ownTimeOf(pass);
        if (const auto key = mark ? mark : pass.time())
            keys.push_back(*key);
    }
    return keys;
}

/// Its official has pressed his own keys then: most of those that were seen are not there. He may have missed somebody,
/// and not have typed all bibs yet.
bool isOfAnotherComputer(const LapPasses& seen, const LapPasses& there, const std::vector<RaceTime>& moves)
{
    const std::vector<RaceTime> before = keysOf(seen), now = keysOf(there);
    const auto isThere = [&](RaceTime key) {
        return std::ranges::any_of(moves, [&](RaceTime move) {
            return std::ranges::any_of(now, [&](RaceTime other) { return isSameKey(key + move, other); });
        });
    };
    return 2 * size_t(std::ranges::count_if(before, isThere)) < std::min(before.size(), now.size());
}

/// The clock of another computer may be ahead of the one before, though both were given the same start. Half of the
/// riders have a greater difference then, and half a smaller one.
void addDifferenceOfClocks(std::vector<RaceTime>& moves, const LapPasses& seen, const LapPasses& there)
{
    std::vector<RaceTime> differences;
    for (const DadesPas& pass : there) {
        const auto before = std::ranges::find(seen, pass.Dorsal, &DadesPas::Dorsal);
        if (pass.Dorsal > 0 && before != seen.end() && before->time() && pass.time())
            differences.push_back(*pass.time() - *before->time());
    }
    if (differences.empty())
        return;
    const auto middle = differences.begin() + std::ssize(differences) / 2;
    std::ranges::nth_element(differences, middle);
    const auto mayBeOfKeys
        = [&](RaceTime move) { return (*middle - move).magnitude() <= RaceTime::ofSeconds(secondsBetweenKeys); };
    if (middle->magnitude() <= soonestReturn && std::ranges::none_of(moves, mayBeOfKeys))
        moves.push_back(*middle);
}

/// What an official has deleted here or given to another bib, as it was.
LapPasses correctedIn(const LapRace& race, int lap)
{
    LapPasses corrected = race.timed().files.corrected().read();
    std::erase_if(corrected, [lap](const DadesPas& pass) { return pass.Voltes != lap; });
    return corrected;
}

/// Does here what has changed at the point since its list was seen.
class Changes {
public:
    Changes(
        LapRace& race, int lap, const LapPasses& here, Compared passes, bool isOfAnotherComputer, RaceTime clockMoved)
        : race_(race)
        , lap_(lap)
        , here_(here)
        , passes_(std::move(passes))
        , isOfAnotherComputer_(isOfAnotherComputer)
        , clockMoved_(clockMoved)
    {
        if (isOfAnotherComputer_) {
            corrected_ = correctedIn(race, lap);
            recognise();
        }
        partReturned();
    }

    void takeCorrections()
    {
        std::vector<PlacedBib> bibs;
        std::vector<PlacedTime> times;
        Compared compared;
        for (PassInThree pass : passes_) {
            const bool isOther = hasOtherBib(pass);
            if (isShared(pass) && !pass.here && isOther)
                pass.seen = nullptr; // it was deleted here as another one
            if (isLeftOver(pass))
                taken.onlyHere.push_back(*pass.here);
            if (isAsSeen(pass) && pass.here->time() != timeHere(pass))
                times.push_back({placeOf(pass), pass.time});
            if (!pass.here || !isOther || pass.here->Dorsal == pass.there->Dorsal) {
                compared.push_back(pass);
                continue;
            }
            const bool hasSeenBib = pass.here->Dorsal == seenBib(pass);
            if (pass.here->Dorsal == 0 || (hasSeenBib && !isOfAnotherComputer_)) {
                bibs.push_back({placeOf(pass), pass.there->Dorsal});
                compared.push_back(pass);
                continue;
            }
            if (hasSeenBib) // two officials may have seen two riders in one second, and each have missed the other's
                taken.onlyHere.push_back(*pass.here);
            else
                taken.disputed.insert(taken.disputed.end(), {pass.here->Dorsal, pass.there->Dorsal});
            compared.insert(compared.end(), {{.here = pass.here}, {.seen = formerlyHere(pass), .there = pass.there}});
        }
        passes_ = compared;
        if (!bibs.empty())
            setBibs(race_, lap_, bibs);
        if (!times.empty())
            setTimes(race_, lap_, times);
        taken.passes += int(bibs.size() + times.size());
    }

    void takeDeletions()
    {
        const auto isGone = [](const PassInThree& pass) { return pass.seen && !pass.there; };
        const bool isSingle = std::ranges::count_if(passes_, isGone) == 1;
        const auto behindLastThere = std::find_if(passes_.rbegin(), passes_.rend(), isShared).base();
        std::set<int, std::greater<>> places; // from the end, as those behind a deleted one move up
        for (auto pass = passes_.begin(); pass != passes_.end(); ++pass) {
            if (!isGone(*pass) || !pass->here)
                continue;
            const bool isDeleted = !isOfAnotherComputer_ && isAsSeen(*pass) && pass->here->Dorsal == pass->seen->Dorsal
                && (isSingle ? behindLastThere != passes_.begin() : pass->here->Dorsal == 0 && pass < behindLastThere);
            if (!isDeleted) {
                taken.onlyHere.push_back(*pass->here);
                continue;
            }
            places.insert(placeOf(*pass));
            pass->here = nullptr;
        }
        for (const int place : places)
            esborraEntrada(race_, {lap_, place});
        taken.passes += int(places.size());
    }

    /// All get the order that they have there. Returns those that wait for their turn.
    std::set<const DadesPas*> takeNew(PassRegistration& registration)
    {
        const bool comeOneByOne = lap_ == race_.voltaActual() && !here_.empty();
        LapPasses fresh;
        std::set<const DadesPas*> waiting;
        std::vector<size_t> order(here_.size(), passes_.size()); // where the pass of each place stands in `passes_`
        std::vector<size_t> orderOfFresh;
        for (size_t at = 0; at < passes_.size(); ++at) {
            const PassInThree& pass = passes_[at];
            if (pass.here) {
                order[size_t(placeOf(pass) - 1)] = at;
            } else if (!pass.seen && comeOneByOne && fresh.size() == PointTransfer::mostAtOnce) {
                waiting.insert(pass.there);
            } else if (!pass.seen) {
                fresh.push_back(*pass.there);
                fresh.back().setTime(pass.there->time(), race_.options().thousandths);
                fresh.back().Reserva.clear(); // its time does not follow the start of the clock here
                orderOfFresh.push_back(at);
            }
        }
        std::erase(order, passes_.size()); // deleted
        order.insert(order.end(), orderOfFresh.begin(), orderOfFresh.end());
        if (comeOneByOne)
            for (const DadesPas& pass : fresh) {
                const Place place = registration.enterInto(lap_,
                    {.dorsal = pass.Dorsal, .given = pass.time(), .chip = pass.Dorsal == 0 ? pass.Nom : QString()});
                if (!pass.time()) // it has got that of the clock here
                    setTimes(race_, lap_, {{place.number, std::nullopt}});
            }
        else
            addPasses(race_, lap_, fresh);
        const auto orderOf = [&](const DadesPas& pass) {
            const auto place = size_t(pass.Posicio);
            return place > 0 && place <= order.size() ? order[place - 1] : passes_.size();
        };
        if (!std::ranges::is_sorted(order))
            moveNew(race_, {lap_, 1},
                [&](const DadesPas& pass, const DadesPas& other) { return orderOf(pass) > orderOf(other); });
        taken.passes += int(fresh.size());
        return waiting;
    }

    /// What is dealt with by now.
    LapPasses seen(const std::set<const DadesPas*>& waiting) const
    {
        LapPasses seen;
        for (const PassInThree& pass : passes_)
            if (pass.there && !waiting.contains(pass.there)) {
                const bool isDeletedHere = pass.seen && !pass.here;
                seen.push_back(*pass.there);
                if (isDeletedHere && pass.there->Dorsal == 0)
                    seen.back().Dorsal = pass.seen->Dorsal; // else he would come when his bib is typed there
            }
        return seen;
    }

    PointTransfer::Taken taken;

private:
    /// The first computer may have come back after its reserve. What had come from there is by its clock again, and
    /// what was put right here since stays so.
    void recognise()
    {
        for (PassInThree& pass : passes_)
            if (!pass.seen && pass.there) {
                if (!pass.here)
                    pass.seen = formerlyHere(pass);
                else if (!ownTimeOf(*pass.here)) // not typed here
                    pass.seen = pass.here;
            }
    }

    /// Whose bib was wrong, and was deleted or put right here, may come only now.
    void partReturned()
    {
        Compared parted;
        for (PassInThree pass : passes_) {
            if (isShared(pass) && (!pass.here || pass.here->Dorsal != seenBib(pass)) && hasPassedAgain(pass)) {
                const auto time = pass.seen->time();
                if (pass.here)
                    parted.push_back({.seen = pass.seen,
                        .here = pass.here,
                        .time = time ? std::optional(*time + clockMoved_) : std::nullopt});
                pass = {.there = pass.there, .time = pass.time};
            }
            parted.push_back(pass);
        }
        passes_ = parted;
    }

    /// The pass there, if an official has deleted it here or given it to another bib.
    const DadesPas* formerlyHere(const PassInThree& pass) const
    {
        const DadesPas& there = *pass.there;
        const auto time = there.time();
        const bool isFormer = std::ranges::any_of(corrected_, [&](const DadesPas& former) {
            return former.Dorsal == there.Dorsal
                && (former.Temps == there.Temps || (time && isSameCrossing(*time - clockMoved_, former)));
        });
        return isFormer ? &there : nullptr;
    }

    int placeOf(const PassInThree& pass) const { return int(pass.here - here_.data()) + 1; }

    /// As exact as this race has its times.
    std::optional<RaceTime> timeHere(const PassInThree& pass) const
    {
        return pass.time && !race_.options().thousandths ? pass.time->cutTo(1000) : pass.time;
    }

    /// Nobody has put its time right here.
    static bool isAsSeen(const PassInThree& pass)
    {
        return pass.here && pass.seen && pass.here->Temps == pass.seen->Temps;
    }

    static int seenBib(const PassInThree& pass) { return pass.seen ? pass.seen->Dorsal : 0; }

    /// Since the list was seen.
    bool hasOtherBib(const PassInThree& pass) const
    {
        if (!pass.there || pass.there->Dorsal == seenBib(pass))
            return false;
        return pass.there->Dorsal > 0 ? !isTypedElsewhere(*pass.there) : pass.here && !isOfAnotherComputer_;
    }

    /// A time that is put right leaves the key as it was.
    bool hasPassedAgain(const PassInThree& pass) const
    {
        const auto before = ownTimeOf(*pass.seen), now = ownTimeOf(*pass.there);
        if (!before || !now)
            return pass.later > soonestReturn.seconds();
        return pass.later > secondsBetweenKeys
            && *now - clockMoved_ - *before > RaceTime::ofSeconds(secondsBetweenKeys);
    }

    /// Of passes that are alike the officials may have taken another one for his.
    bool isTypedElsewhere(const DadesPas& there) const
    {
        return std::ranges::any_of(passes_, [&](const PassInThree& pass) {
            return pass.there != &there && !(pass.seen && pass.seen->Dorsal == there.Dorsal) && isHere(there, pass);
        });
    }

    /// The pass there has got the bib of a rider who stands elsewhere here. What came for it is one too many, or
    /// somebody whom that computer has missed. One without a bib may only be the other of two that were alike.
    bool isLeftOver(const PassInThree& pass) const
    {
        const auto isOnlyHere
            = [&](const PassInThree& other) { return !other.seen && !other.there && isHere(*pass.there, other); };
        return isShared(pass) && pass.here && pass.there->Dorsal > 0 && pass.there->Dorsal != pass.seen->Dorsal
            && pass.there->Dorsal != pass.here->Dorsal && isTypedElsewhere(*pass.there)
            && (pass.here->Dorsal > 0 || std::ranges::any_of(passes_, isOnlyHere));
    }

    /// The same rider at the same moment. Passes here still have their times by the clock that was seen.
    bool isHere(const DadesPas& there, const PassInThree& pass) const
    {
        const auto time = there.time();
        return pass.here && pass.here->Dorsal == there.Dorsal && time
            && isSameCrossing(*time - clockMoved_, *pass.here);
    }

    LapRace& race_;
    const int lap_;
    const LapPasses& here_;
    Compared passes_;
    const bool isOfAnotherComputer_;
    const RaceTime clockMoved_;
    LapPasses corrected_; ///< here; empty while it is still the same computer
};

}

/// Of the end of the list only as much as has come here: this one may be an older one again. Passes without a bib alone
/// do not tell, as nobody notes when they are deleted.
PointTransfer::Seen PointTransfer::Seen::before(const LapRace& race, int lap)
{
    const LapPasses& here = race.book().lap(lap);
    if (here.empty())
        return {}; // the lap begins anew
    const racedata::LapFiles& files = race.timed().files;
    const LapPasses corrected = correctedIn(race, lap);
    const auto hasCome = [&](const DadesPas& pass) {
        const auto isHis = [&](const DadesPas& each) {
            return pass.Dorsal > 0 ? each.Dorsal == pass.Dorsal : each.Temps == pass.Temps;
        };
        return std::ranges::any_of(here, isHis) || std::ranges::any_of(corrected, isHis);
    };
    Seen seen = {files.seenAtPoint(lap).read(), {}};
    const auto end = std::find_if(seen.passes.rbegin(), seen.passes.rend(), hasCome).base();
    if (std::any_of(end, seen.passes.end(), [](const DadesPas& pass) { return pass.Dorsal > 0; }))
        seen.passes.erase(end, seen.passes.end());
    for (const QString& line : platform::linesIn(files.startsAtPoint(lap)))
        if (const auto hour = RaceTime::parse(line))
            seen.starts.push_back(*hour);
    return seen;
}

void PointTransfer::Seen::store(const LapRace& race, int lap) const
{
    const racedata::LapFiles& files = race.timed().files;
    QStringList hours;
    std::ranges::transform(starts, std::back_inserter(hours), &RaceTime::textWithThousandths);
    platform::writeRenewable(files.startsAtPoint(lap), platform::bytesOf(hours));
    platform::writeRenewable(files.seenAtPoint(lap).path(), files.seenAtPoint(lap).encoded(passes));
}

PointTransfer::Taken PointTransfer::take(LapRace& race, PassRegistration& registration, const LapPasses& there,
    const std::optional<common::ClockStart>& clock)
{
    const bool isFirstLook = !seen_;
    Seen seen = seen_ ? *seen_ : there.empty() ? Seen() : Seen::before(race, lap_);
    if (there.empty() && seen.passes.empty()) {
        seen_ = seen;
        return {}; // it may be another race: what was seen before stays in the files
    }

    const LapPasses here = race.book().lap(lap_);
    std::vector<RaceTime> moves = possibleMoves(seen.starts, clock);
    const bool isOther = isFirstLook && isOfAnotherComputer(seen.passes, there, moves);
    if (isOther)
        addDifferenceOfClocks(moves, seen.passes, there);
    const auto likenessBy = [&](RaceTime move) { return likeness(compareThree(seen.passes, here, there, move)); };
    const RaceTime moved = *std::ranges::max_element(moves, {}, likenessBy); // what leaves most as it was holds
    Compared passes = compareThree(seen.passes, here, there, moved);
    if (isFirstLook && seen.passes.empty())
        beginBehindLastShared(passes);
    Changes changes(race, lap_, here, std::move(passes), isOther, moved);
    changes.takeCorrections();
    changes.takeDeletions();
    const auto waiting = changes.takeNew(registration);
    hasMore_ = !waiting.empty();
    seen.passes = changes.seen(waiting);
    if (moved != RaceTime())
        seen.starts.clear();
    if (clock) {
        std::erase(seen.starts, clock->zeroHour());
        seen.starts.push_back(clock->zeroHour());
    }
    seen_ = seen; // only now: what could not be stored comes again
    seen_->store(race, lap_);
    return changes.taken;
}

}
