#include "mtb/passes/typed_bibs.h"

#include "mtb/texts.h"
#include "platform/failure.h"
#include "platform/files/paths.h"

namespace mtb {

using common::RaceTime;

namespace {

bool hasPassOf(const LapPasses& passes, const Sighting& typed)
{
    return typed.read && std::ranges::any_of(passes, [&](const DadesPas& pass) {
        return pass.Dorsal == typed.dorsal && pass.Temps == typed.read->text();
    });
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
    const auto now = race_.clock().reading();
    const auto typedAt = now ? std::optional(*now - RaceTime(ago.count())) : std::nullopt;
    if (!typedAt || typedAt->isNegative())
        throw platform::Failure(text::lapRaceNotStarted);
    waiting_.push_back({dorsal, typedAt});
}

void TypedBibs::store(const PassRegistration::NewLapQuestion& ask, const Stored& stored)
{
    while (!waiting_.empty()) {
        const Sighting typed = waiting_.front();
        std::optional<Place> place;
        try {
            // A higher number is two bibs typed as one: its pass keeps the time and has no bib.
            const int dorsal = typed.dorsal > racedata::highestBib ? 0 : typed.dorsal;
            place = registration_.enter({dorsal, typed.read}, [&](int earlier) {
                note();
                return ask(earlier);
            });
        } catch (const platform::Failure& failure) {
            note();
            throw platform::Failure(text::bibsAreNotStored.with(bibs(), failure.message()));
        }
        if (!place)
            return;
        waiting_.pop_front();
        if (noted_)
            note();
        stored(typed.dorsal, *place);
    }
}

void TypedBibs::note()
{
    try {
        if (!waiting_.empty())
            platform::writeLines(path(), lines());
        else if (noted_)
            platform::removeFile(path());
        noted_ = !waiting_.empty();
    } catch (const platform::Failure&) {
        // The file is a second line of defence: the bibs are still here, and the operator sees that they wait.
    }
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
    QStringList lines;
    for (const Sighting& typed : waiting_)
        lines.append(QString::number(typed.dorsal) + u',' + typed.read->textWithThousandths());
    return lines;
}

QString TypedBibs::path() const
{
    return race_.race().file(QString("pendents%1.txt").arg(race_.timed().number()));
}

void TypedBibs::readNotes()
{
    const auto lines = platform::readLines(path());
    waiting_.clear();
    noted_ = lines.has_value();
    for (const QString& line : lines.value_or(QStringList())) {
        const Sighting typed{line.section(u',', 0, 0).toInt(), RaceTime::parse(line.section(u',', 1))};
        // The program may have ended between storing a pass and striking it off.
        if (typed.read && !hasPassOf(race_.book().lap(race_.voltaActual()), typed))
            waiting_.push_back(typed);
    }
    if (waiting_.empty())
        note();
}

}
