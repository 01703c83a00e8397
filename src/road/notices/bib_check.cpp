#include "road/notices/bib_check.h"

#include "common/stored_names.h"
#include "racedata/entries/find_rider.h"
#include "racedata/event_race.h"
#include "riders/texts.h"
#include "road/arrivals/arrival_book.h"
#include "road/texts.h"
#include "sprints/texts.h"

#include <algorithm>

namespace road {

using racedata::Status;
using Rows = racedata::Arrivals::Rows;

namespace {

/// "El dorsal 57"
QString named(int dorsal)
{
    return text::elDorsal.trimmed() + QString(" %1").arg(dorsal);
}

bool isAny(const Rows& riders, Status status)
{
    return std::ranges::any_of(riders, [&](const auto& rider) { return rider->retirat == status; });
}

const platform::Text* whyNotInRace(const Rows& riders)
{
    return riders.empty() ? &text::noEstaInscrit : isAny(riders, Status::withdrawn) ? &text::estaRetirat : nullptr;
}

}

const platform::Text* faultOfBib(const Rows& riders)
{
    const platform::Text* fault = whyNotInRace(riders);
    return !fault && isAny(riders, Status::outsideLimit) ? &text::jaEstaForaDeControl : fault;
}

const platform::Text* faultOfFinish(const racedata::Arrivals& race, int dorsal)
{
    const platform::Text* fault = faultOfBib(race.crossingWith(dorsal));
    return fault ? fault : faultOfReplacement(race, dorsal);
}

const platform::Text* faultOfReplacement(const racedata::Arrivals& race, int dorsal)
{
    const platform::Text* fault = whyNotInRace(race.crossingWith(dorsal));
    return !fault && race.hasSecondRun() ? &text::isTimedInRuns : fault;
}

QString whyAbsent(const ArrivalBook& book, int dorsal)
{
    const int other = book.otherRaceOf(dorsal);
    return other > 0 ? racedata::ridesInRace(book.race(), dorsal, other) : whyInNoRace(book.race(), dorsal);
}

QString whyInNoRace(const common::Race& event, int dorsal)
{
    const auto registered = racedata::ridersWithBib(event.database(), tables::riders, dorsal);
    return registered.empty() ? aboutBib(dorsal, text::noEstaInscrit)
                              : text::riderIsNotAdmitted.with(named(dorsal), registered.front().categoria);
}

QString aboutBib(int dorsal, const platform::Text& what)
{
    return named(dorsal) + u' ' + what.in(platform::language()).simplified();
}

}
