#include "road/bib_check.h"

#include "common/stored_names.h"
#include "racedata/entries/registration.h"
#include "riders/texts.h"
#include "road/arrival_book.h"
#include "road/texts.h"

#include <algorithm>

namespace road {

namespace {

/// "El dorsal 57"
QString named(int dorsal)
{
    return text::elDorsal.trimmed() + QString(" %1").arg(dorsal);
}

}

const platform::Text* faultOfBib(const racedata::Arrivals::Rows& riders)
{
    using racedata::Status;
    const auto anyIs = [&](Status status) {
        return std::ranges::any_of(riders, [&](const auto& rider) { return rider->retirat == status; });
    };
    return riders.empty()             ? &text::noEstaInscrit
        : anyIs(Status::withdrawn)    ? &text::estaRetirat
        : anyIs(Status::outsideLimit) ? &text::jaEstaForaDeControl
                                      : nullptr;
}

const platform::Text* faultOfFinish(const racedata::Arrivals& race, int dorsal)
{
    const platform::Text* fault = faultOfBib(race.crossingWith(dorsal));
    return !fault && race.hasSecondRun() ? &text::isTimedInRuns : fault;
}

QString whyAbsent(const ArrivalBook& book, int dorsal)
{
    if (const int other = book.otherRaceOf(dorsal))
        return text::bibRidesInOtherRace.with(dorsal, other);
    const auto registered = racedata::ridersWithBib(book.race().database(), tables::riders, dorsal);
    return registered.empty() ? aboutBib(dorsal, text::noEstaInscrit)
                              : text::riderIsNotAdmitted.with(named(dorsal), registered.front().categoria);
}

QString aboutBib(int dorsal, const platform::Text& what)
{
    return named(dorsal) + u' ' + what.in(platform::language()).simplified();
}

}
