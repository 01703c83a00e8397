#include "finished_race.h"

#include "common/times.h"
#include "platform/paths.h"
#include "racedata/ranking.h"

namespace test {

using racedata::Rider;

namespace {

const QString& languageFolder(const common::Folders& folders, const QString& language)
{
    return language == "catala" ? folders.catala : language == "euskera" ? folders.euskera : folders.castella;
}

/// Names that have broken reports before.
void nameAwkwardly(std::vector<Rider>& riders)
{
    const struct {
        const char* surname;
        const char* name;
        const char* club;
        const char* sponsor;
    } names[] = {
        {"ETXEBERRIA GARMENDIA", "Ander", "C.C. Vallverd", "Taller <Vallverd> & Fills"},
        {"O'BRIEN", "Seán", "Penya \"El Pi\"", "Bar \"El Pi\", S.L."},
        {"GÜELL I MAÑÀ", "Lluïsa", "U.C. Riudecols, Esport", "Ñandú"},
    };
    for (size_t i = 0; i < std::size(names) && i < riders.size(); ++i) {
        riders[i].cognom1 = names[i].surname;
        riders[i].nom = names[i].name;
        riders[i].club = names[i].club;
        riders[i].publicitat = names[i].sponsor;
    }
}

}

printing::ClassifiedRace finishedRace(const common::Installation& installation, const Finish& finish)
{
    printing::ClassifiedRace race;
    race.kind = {finish.type, finish.category};
    race.race = finish.race;
    race.titles = common::PrintTitles::read(languageFolder(installation.folders(), finish.language));
    race.folder = platform::joined(installation.folders().cursa, "26-04-19 Clàssica dels Ports");
    race.prizeMoney = 2500;

    auto& record = race.record;
    record.titolCursa = "Clàssica dels Ports";
    record.llocCelebracio = "Vallverd";
    record.dataCursa = "19/04/26";
    record.claseProva = "1.18.1 Copa";
    record.codiClase = "1.18.1";
    record.federacio = "Catalana";
    record.entitatOrganitzadora = "C.C. Vallverd";
    record.llicenciaClub = "CL-1234";
    record.modalitat = installation.word(finish.type);
    record.categoriaCursa = installation.word(finish.category);
    record.tipusCompeticio = "DIA";
    record.idiomaImpresio = finish.language;
    record.llistarRetirats = 1;
    record.grup(std::max(finish.race, 1)).km = 142.5;
    record.grup(std::max(finish.race, 1)).mitjana = 41.25;

    std::vector<Rider> riders = someRiders(finish.riders);
    nameAwkwardly(riders);
    for (int i = 0; i < finish.riders; ++i) {
        Rider& rider = riders[size_t(i)];
        rider.abrClub = rider.club.section(u' ', -1).left(3).toUpper();
        if (i % 7 == 5) {
            rider.retirat = i % 2 ? "R" : "A";
            rider.IRM = i % 2 ? "DNF" : "";
            race.notClassified.push_back(rider);
            continue;
        }
        rider.retirat = i % 7 == 6 ? "F" : "";
        const common::RaceTime time(12'441'000 + i / 2 * 37'000LL + i * i * 900LL);
        rider.temps = rider.tempsTotal = time.text();
        rider.centesimesTotals = time.fraction();
        rider.arribada = i + 1;
        rider.voltes = i == finish.riders - 3 ? 1 : 0;
        rider.premiGeneral = i == 0 ? 1500 : i < 4 ? 150 - 20 * i : 0;
        rider.puntos = 30 - i;
        if (i < 3)
            rider.bonifTemps = QStringList{"00:01:10", "00:00:06", "00:00:04"}[i];
        if (rider.retirat == "F")
            race.notClassified.push_back(rider);
        race.riders.push_back(rider);
    }
    const auto key = racedata::columnsNamed<Rider>({"voltes", "tempsTotal"});
    racedata::sortBy(race.riders, common::Ordering::parse("voltes,tempsTotal,arribada;"));
    racedata::marcarExequo(race.riders, key);
    racedata::posarClassificacio(race.riders, key, racedata::TiedPoints::firstPlace);
    racedata::calculaDiferencies(race.riders, race.kind, race.titles[105]);

    record.inscrits = finish.riders;
    record.classificats = int(race.riders.size());
    record.foraControl = int(std::count_if(race.riders.begin(), race.riders.end(), [](const Rider& r) { return r.retirat == "F"; }));
    record.retirats = finish.riders - record.classificats;
    return race;
}

}
