#pragma once
#include "racedata/rider.h"

#include <QDate>

/// What the fields of a rider's entry make of each other while somebody fills them in.
namespace riders {

using racedata::Rider;

/// A text that was sought in vain goes where it belongs: a UCI-ID, a UCI code or a surname into
/// their own fields, a bib nowhere, anything else is his identity number.
void placeSought(Rider& rider, const QString& sought);

/// It is a licence, another of a rider's numbers or his name. A single letter is a slip.
bool isNoBib(const QString& typed);

/// He gets the data of a licence holder; what is only about his entry in this race stays, his leg
/// in a relay too, and so do the choices on which the master is silent.
void takeHolder(Rider& rider, const Rider& holder);

/// `copa` holds a leg of a relay, "a" to "d".
bool isLeg(const QString& copa);

/// The nation also begins the UCI code, unless another number stands there.
void chooseNation(Rider& rider, const QString& nation);

/// Federated riders compete; the others ride for fun.
void chooseFederated(Rider& rider, bool federated);
/// For a rider from elsewhere, of whom one or both may not be said, or with "x", "sí" or "no": he is federated unless
/// they say no. False where they said nothing of that.
bool completeFederated(Rider& rider);

/// Did not start: he is withdrawn until it is taken back. Then he is what he is stored as, or on the
/// road if he is stored as DNS; there a race gives him back the finish that he had.
void setDNS(Rider& rider, bool dns, const Rider& stored);

/// Of licence, identity number and UCI code each empty one takes another one's text. A UCI code
/// that is nothing but a nation counts as empty; a whole one tells the nation.
void completeIdentifiers(Rider& rider);

/// A licence or an identity number, and neither a word nor a birth date.
bool isRidersNumber(const QString& text);

/// Club and sponsor stand in for each other when one is empty.
void completeClub(Rider& rider);
/// The abbreviation follows a sponsor who has changed.
void abbreviateSponsor(Rider& rider, const QString& sponsorBefore);

/// What a rider gets who is stored without a sponsor or its abbreviation.
void completeSponsor(Rider& rider);

/// Texts that tell riders apart by their bibs where nothing is known yet.
void fillForNow(Rider& rider, const QString& category);
/// Such a text gives way to what is typed.
bool isFiller(const QString& text);
/// Those that name his bib, or any, get this number.
void renumberFillers(Rider& rider, int number);

/// Its last day is that of the race, or before; a chip without a date is never out of date.
bool isExpired(const QString& caducitat, std::optional<QDate> day);

}
