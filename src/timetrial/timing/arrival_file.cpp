#include "timetrial/timing/arrival_file.h"

#include "platform/files/paths.h"

#include <algorithm>

namespace timetrial {

namespace {

QString asideOf(const QString& list)
{
    return list + ".anterior";
}

std::vector<racedata::TimingPoint> pointsWithListsAside(const common::Race& race)
{
    std::vector<racedata::TimingPoint> points = {{2}};
    for (int point = 0; point <= racedata::intermediatePoints; ++point)
        points.push_back({0, point});
    std::erase_if(
        points, [&](racedata::TimingPoint at) { return !platform::exists(asideOf(arrivalFile(race, at).path())); });
    return points;
}

}

platform::RecordFile<RegistreArribada> arrivalFile(const common::Race& race, racedata::TimingPoint at)
{
    using R = RegistreArribada;
    static const std::vector<platform::Field<R>> fields = {
        {"numEntrada", 0, 2, [](R& r) -> int& { return r.numEntrada; }},
        {"dorsalEntrada", 2, 2, [](R& r) -> int& { return r.dorsalEntrada; }},
        {"tempsEntrada", 4, 12, [](R& r) -> QString& { return r.tempsEntrada; }},
    };
    const QString which = at.serie == 2 ? "2" : at.point > 0 ? "int" + QString::number(at.point) : QString();
    return {race.file("entradaCRI" + which + ".dat"), 16, fields};
}

void setListAside(const common::Race& race, racedata::TimingPoint at)
{
    const QString list = arrivalFile(race, at).path();
    if (platform::exists(list))
        platform::move(list, asideOf(list));
}

void dropListsAside(const common::Race& race)
{
    for (const racedata::TimingPoint at : pointsWithListsAside(race))
        platform::removeFile(asideOf(arrivalFile(race, at).path()));
}

void bringListsBack(const common::Race& race)
{
    for (const racedata::TimingPoint at : pointsWithListsAside(race)) {
        const QString list = arrivalFile(race, at).path();
        platform::move(asideOf(list), list);
    }
}

void settleListsAside(const common::Race& race, const racedata::Starters& starters)
{
    const auto points = pointsWithListsAside(race);
    const bool haveTimes = std::ranges::any_of(points, [&](racedata::TimingPoint at) {
        return std::ranges::any_of(
            starters, [&](const racedata::Starter& each) { return each.arrival(at).has_value(); });
    });
    haveTimes ? bringListsBack(race) : dropListsAside(race);
}

}
