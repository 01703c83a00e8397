#include "racedata/timing/arrival_file.h"

#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "racedata/timing/chip_reads.h"

namespace racedata {

platform::RecordFile<RegistreArribada> arrivalFile(const QString& raceFolder, TimingPoint at)
{
    using R = RegistreArribada;
    static const std::vector<platform::Field<R>> fields = {
        {"numEntrada", 0, 2, &R::numEntrada},
        {"dorsalEntrada", 2, 2, &R::dorsalEntrada},
        {"tempsEntrada", 4, 12, &R::tempsEntrada},
    };
    const QString which = at.serie == 2 ? "2" : at.point > 0 ? "int" + QString::number(at.point) : QString();
    return {platform::joined(raceFolder, "entradaCRI" + which + ".dat"), 16, fields};
}

const std::vector<TimingPoint>& pointsWithArrivals()
{
    static const std::vector<TimingPoint> points = [] {
        std::vector<TimingPoint> all = {{2}};
        for (int point = 0; point <= intermediatePoints; ++point)
            all.push_back({0, point});
        return all;
    }();
    return points;
}

void removeArrivals(
    platform::Transaction& transaction, const common::Race& race, const std::vector<TimingPoint>& points)
{
    removeChipReads(transaction, race, points);
    QStringList names;
    for (const TimingPoint at : points)
        names.append(platform::nameOf(arrivalFile(race, at).path()));
    platform::removeTogether(transaction, names);
}

}
