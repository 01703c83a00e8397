#include "timetrial/timing/time_entry.h"

#include "racedata/rider.h"

namespace timetrial {

TimeEntry TimeEntry::of(const QString& text, bool isTime, bool isTyped, const Beginning& beginning)
{
    if (text.isEmpty())
        return {Kind::nothing};
    if (isTime)
        return {Kind::time};
    const QString figures = QString(text).remove(u':');
    const bool isBib = !figures.isEmpty() && !figures.startsWith(u'0') && figures.size() <= racedata::longestBib;
    if (const int dorsal = isBib ? (beginning.bib + figures).toInt() : 0)
        return {Kind::bib, dorsal};
    if (!isTyped)
        return {Kind::refused};
    return {beginning.wasRefused ? Kind::unclear : Kind::part};
}

}
