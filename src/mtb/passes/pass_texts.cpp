#include "mtb/passes/pass_texts.h"

#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "platform/texts.h"
#include "racedata/timing/time_text.h"
#include "riders/exchange/import_lines.h"

#include <map>
#include <set>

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

/// Lines of a file that a lap has already: a pass of the same bib, or at the same time one whose bib was put right.
/// That one stands among others of the file; another timekeeper's riders who passed in the same second do not.
class KnownLines {
public:
    KnownLines() = default;
    KnownLines(const LapPasses& lap, const QStringList& lines)
    {
        for (const DadesPas& pass : lap)
            ++passes_[pass.Dorsal];
        std::set<int> inFile;
        for (const QString& line : lines)
            if (const auto sighting = sightingOf(line, false))
                inFile.insert(sighting->dorsal);
        const auto isOfFile = [&](size_t place) { return place >= lap.size() || inFile.contains(lap[place].Dorsal); };
        for (size_t i = 0; i < lap.size() && lap.size() > 1; ++i)
            if (const auto time = lap[i].time();
                time && lap[i].Dorsal > 0 && !isOfFile(i) && isOfFile(i - 1) && isOfFile(i + 1))
                ++corrected_[time->thousandths()];
    }
    bool take(const Sighting& line)
    {
        int& passes = passes_[line.dorsal];
        int& known = passes > 0 || !line.given ? passes : corrected_[line.given->thousandths()];
        if (known == 0)
            return false;
        --known;
        return true;
    }

private:
    std::map<int, int> passes_; ///< by bib
    std::map<qint64, int> corrected_; ///< by time
};

PassesTaken enterLines(LapRace& race, PassRegistration& registration, const std::optional<QStringList>& lines,
    const QString& path, const PassRegistration::NewLapQuestion& ask, std::optional<LapPasses> lap = {})
{
    if (!lines)
        throw platform::Failure(text::documentMissing.with(path));
    KnownLines known = lap ? KnownLines(*lap, *lines) : KnownLines();
    PassesTaken taken;
    const bool timesCount = race.clock().isRunning() && !race.options().withoutTimes;
    for (const QString& line : *lines) {
        const auto sighting = sightingOf(line, timesCount);
        if (!sighting) {
            if (!line.trimmed().isEmpty())
                taken.leftOut.append(line.trimmed());
        } else if (known.take(*sighting)) {
            ++taken.skipped;
        } else if (timesCount && sighting->given > race.clock().reading()) { // the hour of the day, or another race's
            taken.leftOut.append(line.trimmed());
        } else {
            if (race.showsEarlierLap())
                registration.enterInto(race.voltaVista(), *sighting);
            else
                registration.enter(*sighting, ask);
            ++taken.count;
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
    QStringList lines;
    for (const riders::ImportLine& line : riders::readEitherWay(path))
        lines.append(line.text);
    return enterLines(race, registration, lines, path, ask, race.book().lap(race.voltaVista()));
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
