#include "mtb/passes/typed_bibs.h"

#include "common/race/linked_race.h"
#include "mtb/texts.h"
#include "platform/failure.h"
#include "platform/files/paths.h"

namespace mtb {

using common::RaceTime;

namespace {

/// Behind a bib that was refused, in the file.
constexpr QLatin1StringView refusal(",?");

QString lineOf(const Sighting& typed)
{
    return QString::number(typed.dorsal) + u',' + typed.read->textWithThousandths();
}

QStringList linesOf(const auto& bibs)
{
    QStringList lines;
    std::ranges::transform(bibs, std::back_inserter(lines), lineOf);
    return lines;
}

void removeOne(auto& bibs, const QString& line)
{
    if (const auto typed = std::ranges::find(bibs, line, lineOf); typed != bibs.end())
        bibs.erase(typed);
}

/// A higher number is two bibs typed as one: its pass keeps the time and has no bib.
int bibOfPass(const Sighting& typed)
{
    return typed.dorsal > racedata::highestBib ? 0 : typed.dorsal;
}

std::optional<Place> placeOf(const LapBook& book, const Sighting& typed)
{
    const QString mark = markOf(*typed.read);
    for (int lap = 1; lap <= book.voltaActual(); ++lap)
        for (const DadesPas& pass : book.lap(lap))
            if (pass.Dorsal == bibOfPass(typed) && pass.Reserva == mark)
                return Place{lap, pass.Posicio};
    return {};
}

}

TypedBibs::TypedBibs(LapRace& race, PassRegistration& registration)
    : race_(race)
    , registration_(registration)
{
    connect(&race, &LapRace::raceChosen, this, &TypedBibs::readNotes);
    readNotes();
}

void TypedBibs::add(int dorsal, std::chrono::milliseconds ago)
{
    const Sighting typed = typedNow(dorsal, ago);
    takeOver();
    waiting_.push_back(typed);
}

void TypedBibs::refuse(int dorsal, std::chrono::milliseconds ago)
{
    refused_.push_back(typedNow(dorsal, ago));
    note();
}

void TypedBibs::settleRefused(bool havePassed)
{
    if (havePassed)
        waiting_.insert(waiting_.begin(), refused_.begin(), refused_.end());
    refused_.clear();
    note();
}

Sighting TypedBibs::typedNow(int dorsal, std::chrono::milliseconds ago) const
{
    const auto now = race_.clock().reading();
    const auto typedAt = now ? std::optional(*now - RaceTime(ago.count())) : std::nullopt;
    if (!typedAt || typedAt->isNegative())
        throw platform::Failure(text::lapRaceNotStarted);
    return {dorsal, typedAt};
}

void TypedBibs::store(const PassRegistration::NewLapQuestion& ask, const Stored& stored)
{
    if (!noted_.isEmpty())
        note(); // another computer may have taken some over
    while (!waiting_.empty()) {
        const Sighting typed = waiting_.front();
        std::optional<Place> place;
        try {
            if (std::exchange(wasFailure_, false)) { // the drive may have taken it all the same
                race_.readPassesAgain();
                place = placeOf(race_.book(), typed);
            }
            if (!place)
                place = registration_.enter({bibOfPass(typed), typed.read}, [&](int earlier) {
                    note();
                    return ask(earlier);
                });
        } catch (const platform::Failure& failure) {
            wasFailure_ = true;
            note();
            throw platform::Failure(text::bibsAreNotStored.with(bibs(), failure.message()));
        }
        if (!place)
            return;
        removeOne(waiting_, lineOf(typed));
        if (!noted_.isEmpty())
            note();
        stored(typed.dorsal, *place);
    }
}

void TypedBibs::note()
{
    if (waiting_.empty() && refused_.empty() && noted_.isEmpty())
        return;
    try {
        const auto turn = race_.race().turn();
        QStringList all = platform::readLines(path()).value_or(QStringList());
        common::demandReachable(race_.race().folder()); // else the file only seems to be gone
        for (const QString& line : noted_)
            if (!all.removeOne(line))
                forget(line); // another computer has stored it
        QStringList ours = lines();
        for (const QString& line : linesOf(refused_))
            ours.append(line + refusal);
        all += ours; // behind those of another computer
        if (all.isEmpty())
            platform::removeFile(path());
        else
            platform::writeLines(path(), all);
        noted_ = ours;
    } catch (const platform::Failure&) {
        // The file is a second line of defence: the bibs are still here, and the operator sees that they wait.
    }
}

void TypedBibs::forget(const QString& line)
{
    if (line.endsWith(refusal))
        removeOne(refused_, line.chopped(refusal.size()));
    else
        removeOne(waiting_, line);
}

QString TypedBibs::bibs() const
{
    QStringList bibs;
    for (const Sighting& typed : waiting_)
        bibs.append(QString::number(typed.dorsal));
    return bibs.join(", ");
}

QStringList TypedBibs::lines() const
{
    return linesOf(waiting_);
}

QStringList TypedBibs::refused() const
{
    QStringList refused;
    for (const Sighting& typed : refused_)
        refused.append(QString("%1 (%2)").arg(typed.dorsal).arg(typed.read->text()));
    return refused;
}

QString TypedBibs::path() const
{
    return race_.race().file(QString("pendents%1.txt").arg(race_.timed().number()));
}

void TypedBibs::takeOver()
{
    if (!waiting_.empty() || !refused_.empty())
        return;
    try {
        if (platform::exists(path()) && !race_.race().isOpenElsewhere())
            readNotes();
    } catch (const platform::Failure&) {
        // The file stays, and the next bib tries again.
    }
}

void TypedBibs::readNotes()
{
    waiting_.clear();
    refused_.clear();
    noted_ = platform::readLines(path()).value_or(QStringList());
    for (const QString& line : noted_) {
        const Sighting typed{line.section(u',', 0, 0).toInt(), RaceTime::parse(line.section(u',', 1, 1))};
        // The program may have ended between storing a pass and striking it off.
        if (!typed.read || placeOf(race_.book(), typed))
            continue;
        if (line.endsWith(refusal))
            refused_.push_back(typed);
        else
            waiting_.push_back(typed);
    }
    if (waiting_.empty() && refused_.empty())
        note();
}

}
