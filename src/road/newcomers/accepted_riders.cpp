#include "road/newcomers/accepted_riders.h"

#include "platform/failure.h"
#include "road/keys/laps_lost.h"
#include "road/notices/bib_check.h"
#include "road/texts.h"
#include "sprints/texts.h"

#include <algorithm>

namespace road {

namespace {

bool haveSameResults(const AcceptedRiders::Rows& some, const AcceptedRiders::Rows& others)
{
    return std::ranges::equal(some, others, [](const AcceptedRiders::Row& a, const AcceptedRiders::Row& b) {
        return a->id == b->id && a->retirat == b->retirat && a->temps == b->temps;
    });
}

/// "00:01:03,07"
QString timeOf(const racedata::Finisher& rider)
{
    if (rider.temps.isEmpty())
        return "-";
    const QString fraction = common::hundredthsText(rider.centesimes).remove(u',');
    return fraction.isEmpty() ? rider.temps : rider.temps + u',' + fraction;
}

}

AcceptedRiders::AcceptedRiders(ArrivalBook& book, const EnteredRiders& entered, const ListInWork& list,
    const Official& official, EntryNotices& notices)
    : book_(book)
    , entered_(entered)
    , list_(list)
    , official_(official)
    , notices_(notices)
{
}

bool AcceptedRiders::isStillSo(int dorsal) const
{
    return !riders_.empty() && haveSameResults(riders_, arrivals().crossingWith(dorsal));
}

void AcceptedRiders::accept(int dorsal)
{
    riders_ = arrivals().crossingWith(dorsal);
}

std::optional<Objection> AcceptedRiders::comprobacions(const Key& key)
{
    if (key.kind != Key::Kind::number)
        return objectionToText(key.text);
    try {
        return objectionToBib(key.number());
    } catch (const platform::Failure& failure) { // of the drive; he stays named until it answers
        return Objection{key.number(), QString("%1: %2").arg(key.number()).arg(failure.message())};
    }
}

std::optional<Objection> AcceptedRiders::objectionToBib(int dorsal)
{
    if (!book_.isInRace(dorsal))
        book_.catchUp(); // he may just have been registered
    const Rows riders = arrivals().crossingWith(dorsal);
    if (list_.corrects() && list_.rowOf(dorsal) >= 0) { // he does not arrive once more
        riders_ = riders;
        return {};
    }
    const bool isInRace = book_.isInRace(dorsal);
    const platform::Text* fault = !isInRace ? &text::noEstaInscrit
        : list_.showsWithdrawn              ? faultOfBib(riders)
                                            : faultOfFinish(arrivals(), dorsal);
    if (list_.showsWithdrawn && fault == &text::estaRetirat) {
        notices_.problem = aboutBib(dorsal, *fault); // as he is to be: nothing is left to be put right
        riders_.clear();
        return {};
    }
    if (fault)
        return Objection{dorsal, isInRace ? aboutBib(dorsal, *fault) : whyAbsent(book_, dorsal), true};
    if (!book_.isOfOneRace(dorsal))
        return Objection{dorsal, QString("%1: %2").arg(dorsal).arg(text::chooseTheRaceFirst)};
    const bool hasArrived
        = std::ranges::any_of(riders, [](const Row& rider) { return rider->retirat == racedata::Status::arrived; });
    if (hasArrived
        && !official_.agrees({text::jaHaArribat, whatBecomesOfArrival(*riders.back()), text::dorsalJaEntrat})) {
        if (list_.showsWithdrawn && !official_.typesOn()) {
            riders_.clear(); // he has come in, and stays so
            return {};
        }
        return Objection{dorsal,
            text::finishNotEntered.with(dorsal).chopped(1) + " (" + text::dorsalJaEntrat.trimmed() + ")", false,
            !official_.typesOn()};
    }
    riders_ = riders;
    return {};
}

QString AcceptedRiders::whatBecomesOfArrival(const racedata::Finisher& rider) const
{
    QStringList told = {aboutBib(rider.dorsal, text::jaHaArribat)};
    if (list_.showsWithdrawn)
        told += text::losesHisArrival;
    else if (!list_.inserts())
        told += text::arrivesOnceMore.with(rider.arribada, timeOf(rider));
    else if (const Row behind = arrivals().find(list_.before()); behind && behind->dorsal != rider.dorsal)
        told += text::movesAheadOf.with(behind->dorsal);
    if (!list_.showsWithdrawn && lapsBehind(book_, rider) < rider.voltes)
        told += text::losesItsLaps.with(rider.voltes);
    return told.join("\n\n");
}

/// In the other modes that correct, a time behind it is nobody's.
AcceptedRiders::Row AcceptedRiders::finishBefore() const
{
    if (list_.corrects() && list_.mode != EntryMode::laps)
        return nullptr;
    const Row shown = arrivals().find(list_.current);
    return shown && shown->hasArrived() ? shown : entered_.latest();
}

/// The bib in front of a time may have passed for the hundredths of the finish before.
Objection AcceptedRiders::objectionToText(const QString& text) const
{
    const Row withdrawn = list_.showsWithdrawn ? arrivals().find(list_.current) : nullptr;
    if (withdrawn && !withdrawn->hasArrived() && looksLikeTime(text))
        return {withdrawn->dorsal, text::timeBehindWithdrawal.with(text, withdrawn->dorsal)};
    const Row before = finishBefore();
    const bool hasOtherTime = before && notices_.refusals.has(before->dorsal); // which must stay named
    const bool isBehindFinish = before && !list_.showsWithdrawn && !hasOtherTime && looksLikeTime(text);
    const int hundredths
        = before && book_.withThousandths() && before->centesimes % 10 == 0 ? before->centesimes / 10 : 0;
    if (hundredths > 0)
        return {before->dorsal, text::bibAmongHundredths.with(text, hundredths, before->dorsal)};
    if (isBehindFinish && before->temps != withColons(text))
        return {before->dorsal, text::timeBehindFinish.with(text, before->dorsal, before->temps)};
    return {0, text::tooLongForBib.with(text)};
}

}
