#include "road/arrivals/status_listings.h"

#include "road/texts.h"

namespace road {

using racedata::Rider;
using racedata::Status;

namespace {

/// Four columns a bib, with a blank between them, behind two blanks.
QStringList bibsWith(const std::vector<Rider>& riders, Status status)
{
    constexpr int perLine = 15;
    QStringList lines;
    int bibs = 0;
    for (const Rider& rider : riders) {
        if (rider.retirat != status)
            continue;
        if (bibs++ % perLine == 0)
            lines.append(" ");
        lines.last() += u' ' + QString::number(rider.dorsal).rightJustified(4).right(4);
    }
    // A list that ends with a full line, or has none, is followed by one more empty line.
    if (bibs % perLine == 0)
        lines.append("");
    return lines;
}

}

QStringList escriuPendentsRetirats(const std::vector<Rider>& riders)
{
    QStringList lines = {"  " + text::corredorsQueFaltenPerArribar, ""};
    lines << bibsWith(riders, Status::notArrived) << ""
          << "  " + text::corredorsRetirats1943 << "";
    return lines << bibsWith(riders, Status::withdrawn);
}

}
