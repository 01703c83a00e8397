#include "mtb/timekeepers/loaded_passes.h"

#include "mtb/kind_rules.h"
#include "mtb/passes/corrections.h"
#include "mtb/passes/lap_lists.h"
#include "mtb/passes/pass_times.h"
#include "mtb/timekeepers/missed_laps.h"
#include "mtb/timekeepers/other_clock.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/text/numbers.h"
#include "platform/texts.h"
#include "racedata/timing/time_text.h"

#include <QRegularExpression>

#include <map>

namespace mtb {

namespace {

bool timesCount(const LapRace& race)
{
    return race.clock().isRunning() && !race.options().withoutTimes;
}

/// A bib alone passes now; where times count, a time that is missing behind its comma must not become now.
std::optional<Sighting> sightingOf(const QString& line, bool timesCount)
{
    const QStringList items = platform::itemsOf(line);
    const QString hour = items.value(1);
    const auto dorsal = platform::parseWhole(items.value(0));
    auto time = racedata::timeOfText(hour);
    if (!dorsal || *dorsal > DadesPas::highestBib || (!time && !hour.isEmpty()))
        return {};
    if (time == common::RaceTime())
        time.reset();
    return !time && timesCount && line.contains(u',') ? std::nullopt : std::optional(Sighting{*dorsal, {}, time});
}

/// Those that are no sighting go to `leftOut`.
std::vector<Sighting> sightingsIn(
    const std::optional<QStringList>& lines, const QString& path, const LapRace& race, QStringList& leftOut)
{
    if (!lines)
        throw platform::Failure(text::documentMissing.with(path));
    static const QRegularExpression separators("[,;\\s]+"); // also of spreadsheets, and of "001volta.txt"
    std::vector<Sighting> sightings;
    for (const QString& line : *lines) {
        const QString text = line.trimmed();
        if (text.isEmpty() || text == "0,") // the place of a pass that went to another lap
            continue;
        if (const auto sighting = sightingOf(QString(text).replace(separators, ","), timesCount(race)))
            sightings.push_back(*sighting);
        else
            leftOut.append(text);
    }
    return sightings;
}

/// Else the lists are points on the course or legs, or the race has no times.
bool areLapsToldByTimes(const LapRace& race)
{
    const TimedRace& timed = race.timed();
    return !race.options().withoutTimes && !timed.hasPoints && !rules::lapsAreLegs.holdsFor(timed.kind);
}

/// Tells what a lap has already of a file, its own or that of another timekeeper who saw some of the same riders.
class KnownLines {
public:
    enum class Known { no, yes, otherwise };

    KnownLines(const LapRace& race, int lap)
        : corrected_(race.timed().files.corrected().read())
        , timesTellLaps_(areLapsToldByTimes(race))
    {
        const LapsByBib ridden = riddenLaps(race);
        for (int list = 1; list <= race.voltaActual(); ++list)
            for (const DadesPas& pass : race.book().lap(list))
                (pass.kind() == DadesPas::Kind::repeated && lapEndedWith(pass, ridden) == 0 ? repeated_ : passes_)
                    .push_back(pass);
        for (const DadesPas& pass : race.book().lap(lap))
            ++left_[pass.Dorsal];
    }

    Known take(const Sighting& line)
    {
        const bool isLeft = left_[line.dorsal]-- > 0;
        const auto isAmong = [&](const LapPasses& passes) {
            return std::ranges::any_of(passes, [&](const DadesPas& pass) {
                return line.dorsal == 0 ? isSameCrossing(line.given, pass) // whoever it was
                                        : pass.Dorsal == line.dorsal && isOnMatSince(line.given, pass);
            });
        };
        if (isAmong(passes_)) {
            told_.insert(line.dorsal);
            return Known::yes;
        }
        if (isAmong(repeated_))
            return told_.contains(line.dorsal) ? Known::yes : Known::otherwise;
        if (!line.given)
            return isLeft ? Known::yes : Known::no;
        return isLeft && !timesTellLaps_ ? Known::otherwise : Known::no;
    }

    /// An official has deleted that pass in the lap, or given it to another bib.
    bool isCorrected(const Sighting& line, int lap) const
    {
        return line.given && std::ranges::any_of(corrected_, [&](const DadesPas& pass) {
            const auto time = seenAt(pass);
            return pass.Dorsal == line.dorsal && pass.Voltes == lap && time
                && (*time - *line.given).magnitude()
                <= common::RaceTime::ofSeconds(1); // which the clocks may differ by
        });
    }

private:
    LapPasses passes_; ///< of all laps: the official may have moved some, and the file may hold the whole race
    LapPasses repeated_; ///< those that are no laps: perhaps the one that counts was another rider's
    std::set<int> told_; ///< bibs of which a line has told a pass that counts
    LapPasses corrected_;
    bool timesTellLaps_;
    std::map<int, int> left_; ///< passes of each bib in the lap that no line has told yet
};

/// Later ones are hours of the day, or of another race. Once the clock has been stopped, a ride that is as long as the
/// day was old at the start is one only where others have ridden so long.
std::optional<common::RaceTime> latestTime(const LapRace& race)
{
    if (race.options().withoutTimes)
        return {};
    if (race.clock().isRunning())
        return race.clock().reading();
    const auto starts = race.formerStarts();
    if (starts.empty())
        return {};
    for (int lap = 1; lap <= race.voltaActual(); ++lap)
        if (std::ranges::any_of(race.book().lap(lap), [&](const auto& pass) { return seenAt(pass) > starts.front(); }))
            return {};
    return starts.front();
}

/// Nothing where too few riders tell. At a point on the course, or behind a leg, nobody was seen by both.
std::optional<common::RaceTime> gapTo(const LapRace& race, const MissedLaps& missed, const std::vector<Sighting>& lines,
    std::optional<common::RaceTime> latest, TheirClock clock)
{
    const auto isMissed
        = [&](const Sighting& line) { return line.given && (!latest || line.given <= latest) && missed.has(line); };
    const auto gap = gapBetween(lines, missed.ridden(), isMissed);
    if (!gap)
        return {};
    const auto isDoubtful
        = [&](const Sighting& line) { return line.given && (clock != TheirClock::wasEqual || !isMissed(line)); };
    const bool mustBeConfirmed
        = areLapsToldByTimes(race) && !missed.ridden().empty() && std::ranges::any_of(lines, isDoubtful);
    // Riders who ride together have the same difference to their next lap, too. So one as long as that must be told by
    // more lines than are missed laps as they stand.
    const auto needed
        = missed.mayBeLap(*gap, lines) ? std::ranges::count_if(lines, isMissed) + 1 : int(mustBeConfirmed);
    return countConfirming(*gap, lines, missed.ridden()) >= needed ? gap : std::nullopt;
}

void note(const LapRace& race, const Sighting& line, std::optional<Place> place, PassesTaken& taken)
{
    ++taken.count;
    if (place && race.book().at(*place)->kind() == DadesPas::Kind::unregistered)
        taken.absent.insert(line.dorsal);
}

void enter(LapRace& race, PassRegistration& registration, const std::vector<Sighting>& lines,
    const PassRegistration::NewLapQuestion& ask, MissedLaps& missed, std::optional<common::RaceTime> latest,
    PassesTaken& taken)
{
    using Known = KnownLines::Known;
    const int viewed = race.voltaVista();
    const bool timesTellLaps = areLapsToldByTimes(race);
    KnownLines known(race, viewed);
    for (const Sighting& line : lines) {
        const Known is = known.take(line);
        if (is == Known::yes) {
            ++taken.skipped;
            continue;
        }
        if (latest && line.given > latest) {
            taken.tooLate.append(QString("%1 (%2)").arg(line.dorsal).arg(line.given->text()));
            continue;
        }
        const bool isByTime = line.given && timesTellLaps;
        const int lap = isByTime ? missed.listOf(line) : viewed;
        if (is == Known::otherwise || (isByTime && !missed.has(line)) || known.isCorrected(line, lap)) {
            taken.disputed.append(QString("%1 (%2)").arg(line.dorsal).arg(line.given->text()));
            continue;
        }
        const std::optional<Place> place
            = lap < race.voltaActual() || isByTime ? registration.enterInto(lap, line) : registration.enter(line, ask);
        note(race, line, place, taken);
        if (isByTime && place)
            missed.fill(line, place->lap);
        if (place && place->lap != race.voltaVista())
            taken.ofOtherLaps.insert(line.dorsal);
    }
}

/// By their times; riders of the same second are in the order of the file. So are all where no times are taken, as
/// nobody has compared the clocks; but in a single list only the marks tell whose lap is which.
void moveNewByFile(LapRace& race, Place first, const std::vector<Sighting>& lines)
{
    const bool tellsByClock = !race.options().withoutTimes || race.options().singleEntry;
    const auto lineOf = [&](const DadesPas& pass) {
        return std::ranges::find_if(
            lines, [&](const Sighting& line) { return line.dorsal == pass.Dorsal && isOnMatSince(line.given, pass); });
    };
    moveNew(race, first, [&](const DadesPas& pass, const DadesPas& added) {
        if (tellsByClock && seenAt(pass) != seenAt(added))
            return cameLater(pass, added);
        return lineOf(pass) != lines.end() && lineOf(pass) > lineOf(added);
    });
}

}

PassesTaken loadBibsAndTimes(LapRace& race, PassRegistration& registration, const QString& path,
    const PassRegistration::NewLapQuestion& ask, TheirClock clock)
{
    PassesTaken taken;
    std::vector<Sighting> lines = sightingsIn(platform::readLines(path), path, race, taken.leftOut);
    const auto latest = latestTime(race);
    MissedLaps missed(race);
    if (!race.options().withoutTimes) {
        if (clock != TheirClock::isEqual)
            taken.clockGap = gapTo(race, missed, lines, latest, clock);
        if (!taken.clockGap) {
            taken.unconfirmed = firstUnconfirmed(lines, missed.ridden());
            return taken;
        }
        fitToClock(lines, *taken.clockGap, missed.ridden());
        missed.learnPaceFrom(lines);
    }
    const int lapInWork = race.voltaActual();
    std::map<int, int> former; // passes in each list
    for (int lap = 1; lap <= lapInWork; ++lap)
        former[lap] = int(race.book().lap(lap).size());
    enter(race, registration, lines, ask, missed, latest, taken);
    for (int lap = 1; lap <= race.voltaActual(); ++lap)
        moveNewByFile(race, {lap, former[lap] + 1}, lines);
    if (taken.count > 0 && areLapsToldByTimes(race))
        openListsByTimes(race, [&](const DadesPas& pass) { return missed.knows(pass); });
    if (race.voltaActual() > lapInWork)
        taken.lapBegun = race.voltaActual();
    return taken;
}

PassesTaken loadBibs(LapRace& race, PassRegistration& registration, const PassRegistration::NewLapQuestion& ask)
{
    const QString path = race.race().file("Dorsals.txt");
    race.viewLap(race.voltaActual());
    PassesTaken taken;
    for (const Sighting& line : sightingsIn(platform::readItems(path), path, race, taken.leftOut))
        note(race, line, registration.enter(line, ask), taken);
    return taken;
}

}
