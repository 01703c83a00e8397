#include "timetrial/timing/expected.h"

#include "platform/files/files.h"
#include "platform/text/numbers.h"
#include "screens/files/display_folder.h"

#include <algorithm>

namespace timetrial {

std::vector<int> proposaDorsals(const Trial& trial)
{
    constexpr size_t most = 5;
    constexpr int longestGap = 10;
    std::vector<int> bibs;
    int gap = 0;
    for (const Row& row : trial.startList()) {
        if (++gap > longestGap) {
            bibs.clear();
            gap = 0;
        }
        if (row->arrival(trial.at()) || row->time(trial.at()) || row->retirat == racedata::Status::withdrawn)
            continue;
        bibs.push_back(row->dorsal);
        gap = 0;
        if (bibs.size() == most)
            break;
    }
    return bibs;
}

std::array<int, 2> buscaPropersArribar(const Trial& trial)
{
    constexpr int overtaken = 3;
    auto list = trial.startList();
    const auto hasTime = [&](const Row& row) { return row->time(trial.at()).has_value(); };
    std::erase_if(list, [&](const Row& row) {
        return !trial.ridesRaceInWork(*row) || (row->retirat == racedata::Status::withdrawn && !hasTime(row));
    });
    const int last = int(list.rend() - std::find_if(list.rbegin(), list.rend(), hasTime)) - 1;
    if (last < 0)
        return {};

    std::vector<int> bibs;
    for (int place = last >= overtaken ? last - overtaken : last; place <= last + 2 && place < int(list.size());
         ++place)
        if (!hasTime(list[size_t(place)]))
            bibs.push_back(list[size_t(place)]->dorsal);
    bibs.resize(2);
    return {bibs[0], bibs[1]};
}

LastArrivals LastArrivals::read(const Trial& trial)
{
    const platform::Items lines(platform::linesIn(trial.race().file(screens::lastAndNextFile(trial.at()))));
    LastArrivals last;
    for (const int place : {0, 1})
        if (const Row starter = trial.starting(lines.number(place)); starter && starter->time(trial.at()))
            last = {last.ultimArribat, starter->dorsal};
    return last;
}

void LastArrivals::write(const Trial& trial) const
{
    QStringList lines = {platform::numberLine(penultimArribat), platform::numberLine(ultimArribat)};
    for (const int dorsal : buscaPropersArribar(trial))
        lines.append(dorsal > 0 ? QString::number(dorsal).rightJustified(4) : platform::numberLine(0));
    const QString path = trial.race().file(screens::lastAndNextFile(trial.at()));
    if (const QByteArray bytes = platform::bytesOf(lines); platform::readBytes(path) != bytes)
        platform::writeRenewable(path, bytes);
}

}
