#include "racedata/entries/status_listings.h"

#include "racedata/texts.h"

namespace racedata {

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

QString digits(int number, int count)
{
    return QString::number(number).rightJustified(count, u'0').right(count);
}

}

QStringList escriuPendentsRetirats(const std::vector<Rider>& riders)
{
    QStringList lines = {"  " + text::corredorsQueFaltenPerArribar, ""};
    lines << bibsWith(riders, Status::notArrived) << ""
          << "  " + text::corredorsRetirats1943 << "";
    return lines << bibsWith(riders, Status::withdrawn);
}

QStringList escriuRetirats(const std::vector<Rider>& riders)
{
    QStringList lines;
    for (const Rider& rider : riders)
        if (rider.retirat == Status::withdrawn)
            lines.append(QString(" %1 ").arg(rider.dorsal));
    return lines;
}

QStringList exportaTempsText(const std::vector<Rider>& riders, int point)
{
    constexpr QString Rider::*clock[]
        = {&Rider::tempsInter1, &Rider::tempsInter2, &Rider::tempsInter3, &Rider::tempsInter4};
    constexpr QString Rider::*elapsed[]
        = {&Rider::totalInter1, &Rider::totalInter2, &Rider::totalInter3, &Rider::totalInter4};
    QStringList lines;
    for (const Rider& rider : riders) {
        QStringList fields = {digits(rider.dorsal, 4)};
        if (point == 0)
            fields << rider.tempsArribada << rider.temps << digits(rider.centesimes, 3) << letterOf(rider.retirat);
        else
            fields << rider.*clock[point - 1] << rider.*elapsed[point - 1];
        lines.append(fields.join(u','));
    }
    return lines;
}

}
