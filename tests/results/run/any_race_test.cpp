#include "common/series/series_record.h"
#include "common/values/times.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "results/run/classified_finish.h"
#include "results/run_fixture.h"
#include "setup/ties/tie_breaks.h"

#include <random>

namespace results {

using common::RaceCategory;
using common::RaceType;
using racedata::Rider;

struct Kind {
    const char* name;
    RaceType type;
    RaceCategory category;
    int races = 0;
};

/// Made-up races of every kind, with all that goes wrong at a finish: whatever happens, what a
/// classification promises must hold.
class AnyRace : public RunTest, public testing::WithParamInterface<Kind> {
protected:
    std::unique_ptr<common::Race> madeUpRace(unsigned seed)
    {
        std::mt19937 random(seed);
        const auto chance = [&](int percent) { return int(random() % 100) < percent; };
        auto race = this->race(60, "Cursa " + QString::number(seed));
        int arrival = 0;
        changeRiders(*race, [&](Rider& rider) {
            rider.retirat = chance(10) ? racedata::Status::notArrived
                : chance(10)           ? racedata::Status::withdrawn
                : chance(5)            ? racedata::Status::outsideLimit
                                       : racedata::Status::arrived;
            if (rider.retirat == racedata::Status::notArrived)
                return;
            rider.arribada = chance(10) && arrival > 0 ? arrival : ++arrival;
            rider.temps = chance(5) ? "99:99:99" : common::RaceTime(qint64(3600 + random() % 600) * 1000).text();
            rider.centesimesTotals = int(random() % 3);
            rider.voltes = chance(10) ? int(random() % 3) : 0;
            rider.puntos = int(random() % 6);
            rider.clas1 = chance(20) ? "*" : "";
            rider.puntsAdicionals = int(random() % 2);
        });
        race->changeRecord([&](common::RegistreCursa& record) {
            record.modalitat = installation().word(GetParam().type);
            record.categoriaCursa = installation().word(GetParam().category);
            record.numGrups = GetParam().races;
            const char* const categories[] = {"'ELITE',)", "'SUB23',)", "'SUB21',)"};
            for (int number = 1; number <= GetParam().races; ++number) {
                record.grup(number).categories = categories[number - 1];
                record.grup(number).titol = record.modalitat;
            }
            record.grup(1).voltes = 12;
            record.ordreGeneral.clear();
            record.nomClas1 = "*Locals";
            record.tipusCompeticio = "CHALLENGE";
            record.modeEquips = 1;
            record.ordreEquips = "[numeroClas] DESC ,[temps],[centesimes],[puntometro],[PrimerClas];";
            record.codiEquips = "32";
            record.fitxerPuntsChallenge = record.fitxerPuntsCursa = "Lliga";
        });
        common::changeSeriesRecord(platform::folderOf(race->folder()), [](common::RegistreChallenge& series) {
            series.tipus = "puntos";
            series.perGeneral = "si";
            series.totsCorredors = "S";
        });
        setup::Scale scale;
        scale.places = {30, 20, 10};
        scale.perInscrit = 1;
        scale.write(platform::joined(platform::folderOf(race->folder()), "Lliga.pts"), setup::Scale::Layout::challenge);
        scale.write(race->file("General Individual.prm"), setup::Scale::Layout::prizes);
        setup::writeSelection(race->file("seleccion categorias.txt"),
            {{"ELITES", common::CategorySet({"ELITE"})}, {"JOVES", common::CategorySet({"SUB23", "SUB21"})}});
        return race;
    }

    /// Places run 1, 2, 2, 4, and only those marked share one.
    static void expectSoundPlaces(const std::vector<Rider>& riders)
    {
        for (size_t i = 0; i < riders.size(); ++i) {
            const bool shares = i > 0 && riders[i].clasificacio == riders[i - 1].clasificacio;
            EXPECT_EQ(riders[i].clasificacio, shares ? riders[i - 1].clasificacio : int(i) + 1);
            EXPECT_TRUE(!shares || (riders[i].exequo == "*" && riders[i - 1].exequo == "*"));
            EXPECT_TRUE(
                riders[i].retirat == racedata::Status::arrived || riders[i].retirat == racedata::Status::outsideLimit);
        }
    }
};

TEST_P(AnyRace, KeepsWhatAClassificationPromises)
{
    for (unsigned seed = 1; seed <= 5; ++seed) {
        SCOPED_TRACE(seed);
        const auto race = madeUpRace(seed);
        const auto before = ridersOf(*race);
        const auto results = ferClassificacioCursa(*race);
        const auto after = ridersOf(*race);

        size_t ranked = 0;
        for (const auto& result : results) {
            expectSoundPlaces(result.riders);
            for (const auto& list : result.byCategory)
                expectSoundPlaces(list.riders);
            for (const auto& list : result.marked)
                expectSoundPlaces(list.riders);
            for (const Rider& rider : result.riders)
                EXPECT_EQ(after[size_t(rider.dorsal - 1)], rider) << "the list is what is stored";
            ranked += result.riders.size();
        }
        size_t arrived = 0;
        for (size_t i = 0; i < before.size(); ++i) {
            const bool out
                = before[i].retirat == racedata::Status::notArrived || before[i].retirat == racedata::Status::withdrawn;
            arrived += !out;
            EXPECT_TRUE(!out || (after[i].retirat == before[i].retirat && after[i].clasificacio == 0));
            EXPECT_EQ(after[i].temps, before[i].temps);
            EXPECT_EQ(after[i].arribada, before[i].arribada);
        }
        EXPECT_EQ(ranked, arrived) << "nobody is lost, nobody stands in two races";

        EXPECT_FALSE(hasChangedSinceClassified(*race));
        const auto stored = platform::readBytes(race->file("cursa.mdb"));
        ferClassificacioCursa(*race);
        EXPECT_TRUE(platform::readBytes(race->file("cursa.mdb")) == stored) << "a second run changes nothing";
    }
}

INSTANTIATE_TEST_SUITE_P(Kinds, AnyRace,
    testing::Values(Kind{"Road", RaceType::linea, RaceCategory::elitesSub23},
        Kind{"ThreeRaces", RaceType::linea, RaceCategory::elitesSub23, 3},
        Kind{"TimeTrial", RaceType::contrarrellotgeIndividual, RaceCategory::elitesSub23},
        Kind{"Points", RaceType::sprintsPerPunts, RaceCategory::elitesSub23},
        Kind{"Elimination", RaceType::eliminacio, RaceCategory::elitesSub23},
        Kind{"MountainBike", RaceType::linea, RaceCategory::mountainBike, 3},
        Kind{"Schools", RaceType::sprintsPerPunts, RaceCategory::escoles, 3},
        Kind{"Downhill", RaceType::contrarrellotgeIndividual, RaceCategory::descens}),
    [](const auto& kind) { return kind.param.name; });

}
