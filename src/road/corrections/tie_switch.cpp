#include "road/corrections/tie_switch.h"

#include "road/texts.h"

#include <algorithm>

namespace road {

using racedata::Arrivals;

namespace {

/// Others who were tied with this rider stay so, unless he stands between them now: then it says who is not.
QString partedBy(int id, const Arrivals& before, const Arrivals& after)
{
    const Arrivals::Row was = before.find(id), is = after.find(id);
    QStringList ahead, behind;
    for (const auto& other : before.arrived())
        if (other->arribada == was->arribada) {
            const int number = after.find(other->id)->arribada;
            if (number != is->arribada)
                (number < is->arribada ? ahead : behind).append(QString::number(other->dorsal));
        }
    ahead.removeDuplicates(); // teams under one bib
    behind.removeDuplicates();
    const bool isBetween = !ahead.isEmpty() && !behind.isEmpty();
    return isBetween ? text::partsTheTied.with(is->dorsal, ahead.join(", "), behind.join(", ")) : QString();
}

}

QString TieSwitch::press(ArrivalBook& book, const Arrivals::Row& rider)
{
    Arrivals before, after;
    book.store({rider}, [&](Arrivals& list) {
        before = list;
        const bool ties = rider->exequoArr != "*";
        // Untying him again is for him alone: nobody is left behind with a mark.
        if (!ties || rider->id != rider_ || !list.takeBackTies(before_, after_))
            list.posaExequoArribada(rider->id, ties);
        after = list;
    });
    // Who had a mark and nobody beside him is tied with a neighbour by the second press.
    const int number = before.find(rider->id)->arribada;
    const auto together = std::ranges::count(before.arrived(), number, [](const auto& row) { return row->arribada; });
    rider_ = together > 1 ? rider->id : 0;
    before_ = before;
    after_ = after;
    return partedBy(rider->id, before, after);
}

}
