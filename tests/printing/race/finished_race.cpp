#include "printing/race/finished_race.h"

#include "common/values/times.h"
#include "platform/files/paths.h"
#include "racedata/ranking/ranking.h"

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
    record.grupOfRace(finish.race).km = 142.5;
    record.grupOfRace(finish.race).mitjana = 41.25;

    std::vector<Rider> riders = someRiders(finish.riders);
    nameAwkwardly(riders);
    for (int i = 0; i < finish.riders; ++i) {
        Rider& rider = riders[size_t(i)];
        rider.id = i + 1;
        rider.abrClub = rider.club.section(u' ', -1).left(3).toUpper();
        if (i % 7 == 5) {
            rider.retirat = i % 2 ? racedata::Status::withdrawn : racedata::Status::notArrived;
            rider.IRM = i % 2 ? "DNF" : "";
            race.notClassified.push_back(rider);
            continue;
        }
        rider.retirat = i % 7 == 6 ? racedata::Status::outsideLimit : racedata::Status::arrived;
        const common::RaceTime time(12'441'000 + i / 2 * 37'000LL + i * i * 900LL);
        rider.temps = rider.tempsTotal = time.text();
        rider.centesimesTotals = time.fraction();
        rider.arribada = i + 1;
        rider.voltes = i == finish.riders - 3 ? 1 : 0;
        rider.premiGeneral = i == 0 ? 1500 : i < 4 ? 150 - 20 * i : 0;
        rider.puntos = 30 - i;
        if (i < 3)
            rider.bonifTemps = QStringList{"00:01:10", "00:00:06", "00:00:04"}[i];
        if (rider.retirat == racedata::Status::outsideLimit)
            race.notClassified.push_back(rider);
        race.riders.push_back(rider);
    }
    rank(race.riders, race);

    record.inscrits = finish.riders;
    record.foraControl = int(std::count_if(race.riders.begin(), race.riders.end(),
        [](const Rider& r) { return r.retirat == racedata::Status::outsideLimit; }));
    record.classificats = int(race.riders.size()) - record.foraControl;
    record.retirats = finish.riders - int(race.riders.size());
    return race;
}

void rank(std::vector<Rider>& riders, const printing::ClassifiedRace& race)
{
    const auto key = racedata::columnsNamed<Rider>({"voltes", "tempsTotal"});
    racedata::sortBy(riders, common::Ordering::parse("voltes,tempsTotal,arribada;"));
    racedata::marcarExequo(riders, key);
    racedata::posarClassificacio(riders, key, racedata::TiedPoints::firstPlace);
    racedata::calculaDiferencies(riders, race.kind, race.titles[common::Title::lapsBehind]);
}

void shareBibs(printing::ClassifiedRace& race)
{
    for (const Rider& first : race.riders)
        for (const char leg : {'a', 'b', 'c', 'd'}) {
            Rider rider = first;
            rider.copa = QChar(leg);
            rider.cognom1 = first.cognom1.left(12) + QChar(leg);
            race.sharingBibs.push_back(rider);
        }
    race.record.inscrits = int(race.sharingBibs.size()) + 4;
    race.record.classificats *= 4;
    race.record.foraControl *= 4;
}

void addCup(printing::ClassifiedRace& race)
{
    const QStringList titles = {"ELITES", "ELITES", "SUB23", "JUNIORS", "FEMINAS", "FEMINAS JUNIORS"};
    const QList<QStringList> categories
        = {{"ELITE", "SUB21", "SUB23"}, {"ELITE"}, {"SUB21", "SUB23"}, {"JUNIO"}, {"F-ELI", "F-S23"}, {"F-JUN"}};
    for (int i = 0; i < titles.size(); ++i) {
        printing::Classification group;
        group.title = titles[i];
        for (const Rider& rider : race.riders)
            if (categories[i].contains(rider.categoria))
                group.riders.push_back(rider);
        for (const Rider& rider : race.notClassified)
            if (categories[i].contains(rider.categoria))
                group.notClassified.push_back(rider);
        rank(group.riders, race);
        race.cup.push_back(std::move(group));
    }
}

void addCategories(printing::ClassifiedRace& race)
{
    for (const QString category : {"ELITE", "SUB23"}) {
        printing::Classification group;
        group.title = category == "ELITE" ? "ÉLITE <1ª> & 2ª" : "SUB-23";
        group.categories = common::CategorySet({category});
        std::copy_if(race.riders.begin(), race.riders.end(), std::back_inserter(group.riders),
            [&](const Rider& rider) { return rider.categoria == category; });
        rank(group.riders, race);
        for (Rider& rider : group.riders)
            rider.ClasCat = rider.clasificacio;
        race.byCategory.push_back(std::move(group));
    }
}

void addPoints(printing::ClassifiedRace& race)
{
    race.record.clasMuntanya = "S";
    race.record.clasMetesVolants = "S";
    race.record.puntsMetesVolants = "003005003001";
    race.byPoints = {{racedata::Special::muntanya, {}}, {racedata::Special::metesVolants, {}}};
    for (size_t i = 0; i < 4 && i < race.riders.size(); ++i) {
        Rider rider = race.riders[race.riders.size() - 1 - i];
        rider.clasificacio = int(i) + 1;
        rider.exequo = QString();
        rider.puntsMunt = i == 0 ? 1234 : 40 - 7 * int(i);
        rider.llocsCatPort = "10200";
        rider.premiMuntaya = i == 0 ? 1000 : 0;
        race.byPoints[0].riders.push_back(rider);
    }
    race.passes = {{racedata::Special::muntanya, "Coll de la Teixeta (1ª)",
        {{race.riders[0].dorsal, 10, race.riders[0].id}, {999, 8}}}};
    race.atPasses = {race.riders[0]};

    printing::Classification marked;
    marked.title = "Comarcals";
    marked.marks = 2;
    marked.riders = {race.riders.begin(), race.riders.begin() + std::min<long>(12, long(race.riders.size()))};
    for (Rider& rider : marked.riders)
        rider.premiClas2 = 1250.5 / rider.clasificacio;
    race.marked.push_back(std::move(marked));
}

void addTeams(printing::ClassifiedRace& race, int count, int rule)
{
    race.record.modeEquips = rule;
    for (int i = 0; i < count; ++i) {
        racedata::Team team;
        team.club = i == 0 ? "C.C. Vallverd, Esport" : QString("Club %1").arg(i + 1);
        team.publicitat = i == 0 ? "Taller <Vallverd> & Fills" : QString("Equip %1").arg(i + 1);
        team.clasificacio = i + 1;
        const common::RaceTime time(37'323'000 + (i < 2 ? 0 : i * i * 11'000LL));
        team.temps = time.text();
        team.puntometro = 6 + i * 11.5;
        team.primerClas = i + 1;
        team.premiClub = i == 0 ? 2000 : 0;
        team.puntsChallenge = i == 0 ? 1005 : i == 2 ? 0 : 50 - i;
        team.clasificacio2 = i + 1;
        team.temps2 = common::RaceTime(time.thousandths() / 3 * 2).text();
        team.puntometro2 = 3 + i;
        team.primerClas2 = i + 1;
        race.teams.push_back(team);
    }
    racedata::calculaDiferencies(
        race.teams, &racedata::Team::temps, &racedata::Team::diferencia, &racedata::Team::Unitats);
}

}
