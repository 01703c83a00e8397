#include "mtb/passes/pass_texts.h"

#include "mtb/passes/corrections.h"
#include "mtb/passes/pass_times.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "platform/texts.h"
#include "racedata/timing/time_text.h"

#include <map>

namespace mtb {

namespace {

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

/// Tells what a lap has already of a file, its own or that of another timekeeper who saw some of the same riders.
class KnownLines {
public:
    enum class Known { no, yes, otherwise };

    KnownLines() = default;
    KnownLines(const LapRace& race, int lap)
        : corrected_(race.timed().files.corrected().read())
        , hasSeveralLaps_(race.options().singleEntry && race.timed().laps != 1)
    {
        for (int list = 1; list <= race.voltaActual(); ++list)
            std::ranges::copy(race.book().lap(list), std::back_inserter(passes_));
        for (const DadesPas& pass : race.book().lap(lap))
            ++left_[pass.Dorsal];
        std::erase_if(corrected_, [lap](const DadesPas& pass) { return pass.Voltes != lap; });
    }

    Known take(const Sighting& line)
    {
        const bool isLeft = left_[line.dorsal]-- > 0;
        if (std::ranges::any_of(passes_,
                [&](const DadesPas& pass) { return pass.Dorsal == line.dorsal && isOnMatSince(line.given, pass); }))
            return Known::yes;
        if (!line.given)
            return isLeft ? Known::yes : Known::no;
        return (isLeft && !hasSeveralLaps_) || isCorrected(line) ? Known::otherwise : Known::no;
    }

private:
    bool isCorrected(const Sighting& line) const
    {
        return std::ranges::any_of(corrected_, [&](const DadesPas& pass) {
            const auto time = seenAt(pass);
            return pass.Dorsal == line.dorsal && time && time->seconds() == line.given->seconds();
        });
    }

    LapPasses passes_; ///< of all laps: the official may have moved some, and the file may hold the whole race
    LapPasses corrected_; ///< what an official has deleted in the lap, or given to another bib
    bool hasSeveralLaps_ = false; ///< of a rider: which of them a line is, only its time tells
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

PassesTaken enterLines(LapRace& race, PassRegistration& registration, const std::optional<QStringList>& lines,
    const QString& path, const PassRegistration::NewLapQuestion& ask, KnownLines known = {})
{
    if (!lines)
        throw platform::Failure(text::documentMissing.with(path));
    PassesTaken taken;
    const bool timesCount = race.clock().isRunning() && !race.options().withoutTimes;
    const auto latest = latestTime(race);
    for (const QString& line : *lines) {
        const auto sighting = sightingOf(line, timesCount);
        if (!sighting) {
            if (!line.trimmed().isEmpty())
                taken.leftOut.append(line.trimmed());
        } else if (const auto is = known.take(*sighting); is == KnownLines::Known::yes) {
            ++taken.skipped;
        } else if (latest && sighting->given > latest) {
            taken.leftOut.append(line.trimmed());
        } else if (is == KnownLines::Known::otherwise) {
            taken.disputed.append(QString("%1 (%2)").arg(sighting->dorsal).arg(sighting->given->text()));
        } else {
            const std::optional<Place> place = race.showsEarlierLap()
                ? registration.enterInto(race.voltaVista(), *sighting)
                : registration.enter(*sighting, ask);
            ++taken.count;
            if (place && race.book().at(*place)->kind() == DadesPas::Kind::unregistered)
                taken.absent.insert(sighting->dorsal);
        }
    }
    return taken;
}

QStringList linesOf(const LapPasses& passes, QChar separator)
{
    QStringList lines;
    for (const DadesPas& pass : passes)
        lines.append(u' ' + QString::number(pass.Dorsal) + separator + pass.Temps.leftJustified(8));
    return lines;
}

}

PassesTaken loadBibsAndTimes(
    LapRace& race, PassRegistration& registration, const QString& path, const PassRegistration::NewLapQuestion& ask)
{
    const int lap = race.voltaVista();
    const Place next{lap, int(race.book().lap(lap).size()) + 1};
    const PassesTaken taken
        = enterLines(race, registration, platform::readLines(path), path, ask, KnownLines(race, lap));
    // Only in its order does a list tell the laps of a rider.
    if (race.options().singleEntry && taken.count > 0)
        moveNewByTime(race, next);
    return taken;
}

PassesTaken loadBibs(LapRace& race, PassRegistration& registration, const PassRegistration::NewLapQuestion& ask)
{
    const QString path = race.race().file("Dorsals.txt");
    race.viewLap(race.voltaActual());
    return enterLines(race, registration, platform::readItems(path), path, ask);
}

void copiaSeguretatVolta(const LapRace& race, const QString& tag)
{
    const racedata::LapFiles& files = race.timed().files;
    const int lap = race.voltaVista();
    platform::writeBytes(files.safetyCopy(lap, tag), files.lap(lap).encoded(race.book().lap(lap)));
}

void escriuVoltaText(const LapRace& race)
{
    const int lap = race.voltaActual();
    platform::writeRenewable(race.timed().files.textList(lap), platform::bytesOf(linesOf(race.book().lap(lap), u' ')));
}

QString copyPassedBibs(const LapRace& race)
{
    const QString path = platform::joined(race.race().installation().folders().copies, "pasIntermitg.txt");
    platform::writeLines(path, linesOf(race.book().lap(race.voltaVista()), u','));
    return path;
}

}
