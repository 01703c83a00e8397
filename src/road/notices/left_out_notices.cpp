#include "road/notices/left_out_notices.h"

#include "road/texts.h"

namespace road {

LeftOutNotices::LeftOutNotices(
    const ArrivalBook& book, const EnteredRiders& entered, const ListInWork& list, EntryNotices& notices)
    : book_(book)
    , entered_(entered)
    , list_(list)
    , notices_(notices)
{
}

void LeftOutNotices::name(const Reading& reading, const KeysInWork& keys)
{
    const bool hasLaps = book_.kind().circuit && (reading.isCertain || reading.isOpen);
    for (const LeftOut& each : reading.leftOut)
        name(each, keys[each.bib], hasLaps && each.bib > reading.last.bib);
    for (const SplitBib& each : reading.splitBibs)
        notices_.refuse({each.dorsal, text::finishNotEntered.with(each.dorsal)}, each.time);
}

void LeftOutNotices::name(const LeftOut& rider, const Key& bib, bool isLaps)
{
    nameWhoseHundredths(rider, bib.text);
    const platform::Text& missing = isLaps ? text::lapsMayBeBib : text::finishNotEntered;
    notices_.refuse(bib.objection.value_or(Objection(bib.number(), missing.with(bib.number()))), rider.keyed);
    if (list_.corrects())
        return; // it is of somebody who has come in already
    if (!rider.time.isEmpty())
        notices_.timeOfRefused = rider.time;
    if (rider.isTimeDoubtful)
        notices_.askForThoseWithHim(book_);
}

void LeftOutNotices::nameWhoseHundredths(const LeftOut& rider, const QString& bib)
{
    const auto before = entered_.latest();
    const bool isBehindHim = rider.bib == 0 && rider.time.isEmpty() && before && !list_.corrects();
    if (book_.withThousandths() && isBehindHim && before->centesimes == 0 && hundredthsIn(bib))
        notices_.refuse({before->dorsal, text::hundredthsBehindFinish.with(before->dorsal, bib, before->temps)});
}

}
