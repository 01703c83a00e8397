#include "road/imports/dorsals80.h"

#include "platform/files/files.h"

#include <QRegularExpression>

#include <algorithm>

namespace road {

namespace {

constexpr auto fileName = "dorsals80.dat";

/// "  12 - 3"
QString lineOf(const PulledOut& rider)
{
    return QString("%1 - %2").arg(rider.dorsal, 4).arg(rider.laps);
}

std::vector<PulledOut> listed(const common::Race& race)
{
    static const QRegularExpression form(R"(^\s*(\d{1,4}) -\s*(\d{0,4})\s*$)");
    std::vector<PulledOut> riders;
    for (const QString& line : platform::linesIn(race.file(fileName)))
        if (const auto parts = form.match(line); parts.hasMatch())
            riders.push_back({parts.captured(1).toInt(), parts.captured(2).toInt()});
    return riders;
}

bool isEntered(const ArrivalBook& book, const PulledOut& rider)
{
    const auto riders = book.arrivals().crossingWith(rider.dorsal);
    return !riders.empty() && std::ranges::all_of(riders, [&](const auto& each) {
        return each->hasArrived() && each->temps == common::noTime && each->voltes == rider.laps;
    });
}

}

std::vector<PulledOut> carregaDorsals80(const common::Race& race, const racedata::Arrivals& riders)
{
    std::vector<PulledOut> pulledOut = listed(race);
    std::erase_if(pulledOut, [&](const PulledOut& each) { return riders.withDorsal(each.dorsal).empty(); });
    return pulledOut;
}

void desaDorsals80(const common::Race& race, const racedata::Arrivals& riders, const std::vector<PulledOut>& pulledOut)
{
    std::vector<PulledOut> all = listed(race);
    std::erase_if(all, [&](const PulledOut& each) { return !riders.withDorsal(each.dorsal).empty(); });
    all.insert(all.end(), pulledOut.begin(), pulledOut.end());
    QStringList lines;
    for (const PulledOut& rider : all)
        lines.append(lineOf(rider));
    platform::writeLines(race.file(fileName), lines);
}

riders::ImportReport enterDorsals80(
    ArrivalBook& book, const std::vector<PulledOut>& pulledOut, const std::function<bool(int)>& entersAgain)
{
    TakenFinishes taken;
    for (int place = 1; const PulledOut& rider : pulledOut) {
        if (!isEntered(book, rider))
            taken.finishes.push_back({{place, lineOf(rider), {}}, rider.dorsal, {std::nullopt, rider.laps}});
        ++place;
    }
    return enterFinishes(book, taken, entersAgain);
}

}
