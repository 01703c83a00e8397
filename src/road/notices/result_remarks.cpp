#include "road/notices/result_remarks.h"

#include "common/values/names.h"
#include "racedata/laps/lap_field.h"
#include "results/texts.h"
#include "road/arrivals/neighbour_times.h"
#include "road/kind_rules.h"
#include "road/texts.h"
#include "setup/race/race_offer.h"

namespace road {

using racedata::Finisher;

namespace {

/// What he loses with his arrival and nobody types again with it.
QString givenByHand(const Finisher& rider)
{
    QStringList given;
    for (const auto& [caption, time] :
        {std::pair(text::penalitzacio, rider.penalTemps), std::pair(text::bonificacio, rider.bonifManual)})
        if (!time.trimmed().isEmpty())
            given.append(caption.trimmed() + u' ' + time.trimmed());
    return given.isEmpty() ? QString() : "\n\n" + text::deletedWithArrival.with(given.join(", "));
}

QString remarkOnReturn(const ArrivalBook& book, const Finisher& withdrawn, bool hasLaps)
{
    const auto now = book.arrivals().find(withdrawn.id);
    if (now && now->hasArrived())
        return text::hasHisTimesAgain.with(withdrawn.dorsal);
    return hasLaps ? text::lapsCountAgain.with(withdrawn.dorsal) : QString();
}

}

QString remarkOnMissingType(const ArrivalBook& book)
{
    const common::RaceCategory category = book.kind().category;
    const int number = std::max(book.number(), 1);
    const bool isMissing
        = rules::racesHaveOwnTypes.holdsFor(category) && book.race().record().grup(number).titol.isEmpty();
    return isMissing ? text::raceHasNoType.with(number, setup::circuitCaption(category).trimmed()) : QString();
}

QString remarkOnLimit(const ArrivalBook& book, int dorsal)
{
    for (const auto& rider : book.arrivals().withDorsal(dorsal))
        if (rider->retirat == racedata::Status::outsideLimit) {
            const auto total = book.totalOf(*rider);
            const bool isStretched = rider->voltes > 0 && total > timeOf(rider);
            return QString("%1: %2. %3")
                .arg(dorsal)
                .arg(text::corredorForaDeControl,
                    isStretched ? text::lateWithLapsLost.with(total->text())
                                : QString(text::tempsSuperiorTancamentControl));
        }
    return {};
}

QString remarkOnSecondRun(const ArrivalBook& book, const Finisher& before)
{
    const auto now = book.arrivals().find(before.id);
    const bool startsAnew = common::rules::isDownhill.holdsFor(book.kind()) && now && now->orden2 > before.orden2;
    return startsAnew ? text::startsLastInSecondRun.with(before.dorsal) : QString();
}

QString remarkOnThoseWithHim(const ArrivalBook& book, const Finisher& before, const racedata::Arrivals::Row& next)
{
    const auto now = book.arrivalOf(before.id);
    if (!next || !now || !timeOf(now) || now->temps == before.temps)
        return {};
    const auto timeWithHim = timeBeside(book.raceOf(*next), *next, *now);
    return text::stillHasTime.with(next->dorsal, next->temps, now->dorsal, common::storedText(timeWithHim));
}

EntryDoubt doubtAboutDeleting(const Finisher& rider)
{
    const bool isArrival = rider.hasArrived();
    const auto& where = isArrival ? text::seraBorratDeArribada : text::seraBorratDelsRetirats;
    const QString question = text::elCorredor.trimmed() + "  " + common::printedName(rider) + u' '
        + text::ambDorsal.trimmed() + QString(" %1 ").arg(rider.dorsal) + where.trimmed() + givenByHand(rider);
    return {where, question, isArrival ? text::borraDorsalEntrat : text::borraDorsalRetirat};
}

QString remarkOnDeletion(const ArrivalBook& book, const Finisher& before)
{
    const bool hasLaps = before.voltesG > 0 && racedata::isTimedByLaps(book.race()); // of the console, which timed it
    if (before.hasArrived())
        return hasLaps ? text::lapsCountNoMore.with(before.dorsal, text::shortWithdrawn) : QString();
    return (remarkOnReturn(book, before, hasLaps) + u' ' + remarkOnSecondRun(book, before)).trimmed();
}

}
