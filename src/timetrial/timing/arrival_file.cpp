#include "timetrial/timing/arrival_file.h"

#include "platform/files/paths.h"
#include "platform/tables/former_files.h"

namespace timetrial {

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

void removeArrivals(
    platform::Transaction& transaction, const common::Race& race, const std::vector<racedata::TimingPoint>& points)
{
    QStringList names;
    for (const racedata::TimingPoint at : points)
        names.append(platform::nameOf(arrivalFile(race, at).path()));
    platform::removeTogether(transaction, names);
}

}
