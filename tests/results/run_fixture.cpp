#include "results/run_fixture.h"

#include "common/values/times.h"

namespace results {

using racedata::Rider;

std::unique_ptr<common::Race> RunTest::raceWith(int riders, const std::vector<Finish>& finishes)
{
    auto race = this->race(riders);
    changeRiders(*race, [&](Rider& rider) {
        for (const Finish& finish : finishes)
            if (finish.dorsal == rider.dorsal) {
                rider.temps = finish.temps;
                rider.arribada = finish.arribada;
                rider.voltes = finish.voltes;
                rider.retirat = racedata::statusOf(finish.retirat);
            }
    });
    return race;
}

std::unique_ptr<common::Race> RunTest::finishedRace(int riders)
{
    auto race = this->race(riders);
    changeRiders(*race, [](Rider& rider) {
        rider.temps = common::RaceTime(qint64(180 + rider.dorsal) * 60 * 1000).text();
        rider.arribada = rider.dorsal;
        rider.retirat = racedata::Status::arrived;
    });
    return race;
}

std::unique_ptr<common::Race> RunTest::finishedRelay(int riders)
{
    auto race = finishedRace(riders);
    race->changeRecord([&](common::RegistreCursa& record) {
        record.modalitat = installation().word(common::RaceType::teamRelay);
        record.categoriaCursa = installation().word(common::RaceCategory::mountainBike);
    });
    changeRiders(*race, [](Rider& rider) {
        rider.copa = rider.dorsal % 2 ? "a" : "b";
        rider.dorsal = (rider.dorsal + 1) / 2;
    });
    return race;
}

std::vector<racedata::Team> RunTest::teamsOf(common::Race& race) const
{
    return racedata::readRows<racedata::Team>(
        race.database(), "equips", racedata::allColumns<racedata::Team>(), "ORDER BY club");
}

QStringList shown(const std::vector<Rider>& riders)
{
    QStringList lines;
    for (const Rider& rider : riders) {
        QString line = QString("%1%2 b%3").arg(rider.clasificacio).arg(rider.exequo).arg(rider.dorsal);
        const QString gap = (rider.diferencia.trimmed() + u' ' + rider.Unitats.trimmed()).trimmed();
        if (!gap.isEmpty())
            line += " +" + gap;
        lines.append(line + (rider.retirat == racedata::Status::outsideLimit ? " F" : ""));
    }
    return lines;
}

}
