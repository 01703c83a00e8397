#include "common/race/registre_cursa.h"

#include "common/values/dates.h"
#include "platform/files/record.h"

namespace common {

namespace {

using R = RegistreCursa;

template <class Value>
auto ofGroup(int number, Value Grup::*member)
{
    return [=](R& record) -> Value& { return record.grup(number).*member; };
}

const std::vector<platform::Field<R>>& fields()
{
    static const std::vector<platform::Field<R>> table = {
        {"tipusEscenari", 0, 10, &R::tipusEscenari},
        {"llicenciaClub", 10, 12, &R::llicenciaClub},
        {"entitatOrganitzadora", 22, 25, &R::entitatOrganitzadora},
        {"titolCursa", 47, 66, &R::titolCursa},
        {"caracterProva", 113, 15, &R::caracterProva},
        {"codiClase", 128, 6, &R::codiClase},
        {"dataCursa", 134, 8, &R::dataCursa},
        {"reservat142", 142, 8, &R::reservat142},
        {"llocCelebracio", 150, 20, &R::llocCelebracio},
        {"", 170, 20, platform::unused<R>},
        {"federacio", 190, 15, &R::federacio},
        {"categoriaCursa", 205, 25, &R::categoriaCursa},
        {"modalitat", 230, 30, &R::modalitat},
        {"titolGrup1", 260, 30, ofGroup(1, &Grup::titol)},
        {"titolGrup2", 290, 30, ofGroup(2, &Grup::titol)},
        {"titolGrup3", 320, 30, ofGroup(3, &Grup::titol)},
        {"titolGrup4", 350, 30, ofGroup(4, &Grup::titol)},
        {"titolGrup5", 380, 30, ofGroup(5, &Grup::titol)},
        {"titolGrup6", 410, 30, ofGroup(6, &Grup::titol)},
        {"tipusCompeticio", 442, 50, &R::tipusCompeticio},
        {"", 492, 1, platform::unused<R>},
        {"clasMuntanya", 493, 1, &R::clasMuntanya},
        {"passosMuntanya", 494, 282, &R::passosMuntanya},
        {"clasMetesVolants", 776, 1, &R::clasMetesVolants},
        {"metesVolants", 777, 266, &R::metesVolants},
        {"clasSprintsEspecials", 1043, 1, &R::clasSprintsEspecials},
        {"sprintsEspecials", 1044, 266, &R::sprintsEspecials},
        {"clasInterVolta", 1310, 1, &R::clasInterVolta},
        {"passosInterVolta", 1311, 266, &R::passosInterVolta},
        {"clasEspecial", 1577, 1, &R::clasEspecial},
        {"nomClasEspecial", 1578, 25, &R::nomClasEspecial},
        {"passosClasEspecial", 1603, 266, &R::passosClasEspecial},
        {"", 1869, 1, platform::unused<R>},
        {"", 1870, 16, platform::unused<R>},
        {"", 1886, 16, platform::unused<R>},
        {"", 1902, 16, platform::unused<R>},
        {"", 1918, 16, platform::unused<R>},
        {"puntsMuntanyaFC", 1934, 53, &R::puntsMuntanyaFC},
        {"puntsMuntanya1", 1987, 53, &R::puntsMuntanya1},
        {"puntsMuntanya2", 2040, 53, &R::puntsMuntanya2},
        {"puntsMuntanya3", 2093, 53, &R::puntsMuntanya3},
        {"puntsMuntanya4", 2146, 53, &R::puntsMuntanya4},
        {"puntsMetesVolants", 2199, 53, &R::puntsMetesVolants},
        {"puntsRegularitatEtapa", 2252, 103, &R::puntsRegularitatEtapa},
        {"puntsRegularitatSector", 2355, 103, &R::puntsRegularitatSector},
        {"puntsSprints", 2458, 53, &R::puntsSprints},
        {"kmGrup1", 2511, 4, ofGroup(1, &Grup::km)},
        {"kmGrup2", 2515, 4, ofGroup(2, &Grup::km)},
        {"kmGrup3", 2519, 4, ofGroup(3, &Grup::km)},
        {"kmGrup4", 2523, 4, ofGroup(4, &Grup::km)},
        {"kmGrup5", 2527, 4, ofGroup(5, &Grup::km)},
        {"kmGrup6", 2531, 4, ofGroup(6, &Grup::km)},
        {"voltesGrup1", 2535, 4, ofGroup(1, &Grup::voltes)},
        {"voltesGrup2", 2539, 4, ofGroup(2, &Grup::voltes)},
        {"voltesGrup3", 2543, 4, ofGroup(3, &Grup::voltes)},
        {"voltesGrup4", 2547, 4, ofGroup(4, &Grup::voltes)},
        {"voltesGrup5", 2551, 4, ofGroup(5, &Grup::voltes)},
        {"voltesGrup6", 2555, 4, ofGroup(6, &Grup::voltes)},
        {"kmVoltaGrup1", 2559, 4, ofGroup(1, &Grup::kmVolta)},
        {"kmVoltaGrup2", 2563, 4, ofGroup(2, &Grup::kmVolta)},
        {"kmVoltaGrup3", 2567, 4, ofGroup(3, &Grup::kmVolta)},
        {"kmVoltaGrup4", 2571, 4, ofGroup(4, &Grup::kmVolta)},
        {"kmVoltaGrup5", 2575, 4, ofGroup(5, &Grup::kmVolta)},
        {"kmVoltaGrup6", 2579, 4, ofGroup(6, &Grup::kmVolta)},
        {"", 2583, 21, platform::unused<R>},
        {"", 2604, 13, platform::unused<R>},
        {"", 2617, 102, platform::unused<R>},
        {"", 2719, 102, platform::unused<R>},
        {"", 2821, 102, platform::unused<R>},
        {"", 2923, 102, platform::unused<R>},
        {"", 3025, 25, platform::unused<R>},
        {"", 3050, 25, platform::unused<R>},
        {"", 3075, 25, platform::unused<R>},
        {"", 3100, 25, platform::unused<R>},
        {"", 3125, 25, platform::unused<R>},
        {"", 3150, 25, platform::unused<R>},
        {"", 3175, 25, platform::unused<R>},
        {"", 3200, 25, platform::unused<R>},
        {"", 3225, 25, platform::unused<R>},
        {"", 3250, 25, platform::unused<R>},
        {"", 3275, 25, platform::unused<R>},
        {"", 3300, 25, platform::unused<R>},
        {"nomCarpetaLlista", 3325, 25, &R::nomCarpetaLlista},
        {"ordreGeneral", 3350, 75, &R::ordreGeneral},
        {"ordreEquips", 3425, 75, &R::ordreEquips},
        {"codiEquips", 3500, 2, &R::codiEquips},
        {"ordreMetesVolants", 3502, 75, &R::ordreMetesVolants},
        {"ordreSprintsEspecials", 3577, 75, &R::ordreSprintsEspecials},
        {"ordreInterVolta", 3652, 75, &R::ordreInterVolta},
        {"ordreClasEspecial", 3727, 75, &R::ordreClasEspecial},
        {"ordreMuntanya", 3802, 75, &R::ordreMuntanya},
        {"inscrits", 3877, 2, &R::inscrits},
        {"classificats", 3879, 2, &R::classificats},
        {"retirats", 3881, 2, &R::retirats},
        {"foraControl", 3883, 2, &R::foraControl},
        {"mitjanaGrup1", 3885, 8, ofGroup(1, &Grup::mitjana)},
        {"mitjanaGrup2", 3893, 8, ofGroup(2, &Grup::mitjana)},
        {"mitjanaGrup3", 3901, 8, ofGroup(3, &Grup::mitjana)},
        {"mitjanaGrup4", 3909, 8, ofGroup(4, &Grup::mitjana)},
        {"mitjanaGrup5", 3917, 8, ofGroup(5, &Grup::mitjana)},
        {"mitjanaGrup6", 3925, 8, ofGroup(6, &Grup::mitjana)},
        {"numGrups", 3933, 2, &R::numGrups},
        {"particioProves", 3935, 2, &R::particioProves},
        {"categoriesGrup1", 3937, 300, ofGroup(1, &Grup::categories)},
        {"categoriesGrup2", 4237, 300, ofGroup(2, &Grup::categories)},
        {"categoriesGrup3", 4537, 300, ofGroup(3, &Grup::categories)},
        {"categoriesGrup4", 4837, 300, ofGroup(4, &Grup::categories)},
        {"categoriesGrup5", 5137, 300, ofGroup(5, &Grup::categories)},
        {"categoriesGrup6", 5437, 300, ofGroup(6, &Grup::categories)},
        {"categoriesProva", 5737, 300, &R::categoriesProva},
        {"categoriesSegonaCursa", 6037, 300, &R::categoriesSegonaCursa},
        {"premisPerDos", 6337, 1, &R::premisPerDos},
        {"tempsGuanyadorGrup1", 6338, 8, ofGroup(1, &Grup::tempsGuanyador)},
        {"tempsGuanyadorGrup2", 6346, 8, ofGroup(2, &Grup::tempsGuanyador)},
        {"tempsGuanyadorGrup3", 6354, 8, ofGroup(3, &Grup::tempsGuanyador)},
        {"tempsGuanyadorGrup4", 6362, 8, ofGroup(4, &Grup::tempsGuanyador)},
        {"tempsGuanyadorGrup5", 6370, 8, ofGroup(5, &Grup::tempsGuanyador)},
        {"tempsGuanyadorGrup6", 6378, 8, ofGroup(6, &Grup::tempsGuanyador)},
        {"fitxerPuntsChallenge", 6386, 160, &R::fitxerPuntsChallenge},
        {"", 6546, 160, platform::unused<R>},
        {"", 6706, 160, platform::unused<R>},
        {"puntsRepartits", 6866, 2, &R::puntsRepartits},
        {"fitxerPuntsCursa", 6868, 160, &R::fitxerPuntsCursa},
        {"numEtapa", 7028, 2, &R::numEtapa},
        {"provesPuntuables", 7030, 2, &R::provesPuntuables},
        {"modePuntsIndividuals", 7032, 2, &R::modePuntsIndividuals},
        {"modePuntsEquips", 7034, 2, &R::modePuntsEquips},
        {"modeEquips", 7036, 2, &R::modeEquips},
        {"ordreRegularitat", 7038, 75, &R::ordreRegularitat},
        {"tempsUltim", 7113, 8, &R::tempsUltim},
        {"tempsPrimer", 7121, 8, &R::tempsPrimer},
        {"carpetaIdiomaImpresio", 7129, 33, &R::carpetaIdiomaImpresio},
        {"senseClasEquips", 7162, 2, &R::senseClasEquips},
        {"modeTempsEquipCRE", 7164, 2, &R::modeTempsEquipCRE},
        {"tempsEquipPerTres", 7166, 2, &R::tempsEquipPerTres},
        {"retardMaximCRE", 7168, 2, &R::retardMaximCRE},
        {"puntuenMarcats", 7170, 2, &R::puntuenMarcats},
        {"camiCursa", 7172, 200, &R::camiCursa},
        {"titolGrup7", 7372, 30, ofGroup(7, &Grup::titol)},
        {"kmGrup7", 7402, 4, ofGroup(7, &Grup::km)},
        {"voltesGrup7", 7406, 4, ofGroup(7, &Grup::voltes)},
        {"kmVoltaGrup7", 7410, 4, ofGroup(7, &Grup::kmVolta)},
        {"tempsGuanyadorGrup7", 7414, 8, ofGroup(7, &Grup::tempsGuanyador)},
        {"mitjanaGrup7", 7422, 8, ofGroup(7, &Grup::mitjana)},
        {"categoriesGrup7", 7430, 300, ofGroup(7, &Grup::categories)},
        {"titolGrup8", 7730, 30, ofGroup(8, &Grup::titol)},
        {"kmGrup8", 7760, 4, ofGroup(8, &Grup::km)},
        {"voltesGrup8", 7764, 4, ofGroup(8, &Grup::voltes)},
        {"kmVoltaGrup8", 7768, 4, ofGroup(8, &Grup::kmVolta)},
        {"tempsGuanyadorGrup8", 7772, 8, ofGroup(8, &Grup::tempsGuanyador)},
        {"mitjanaGrup8", 7780, 8, ofGroup(8, &Grup::mitjana)},
        {"categoriesGrup8", 7788, 300, ofGroup(8, &Grup::categories)},
        {"kmGrup9", 8088, 4, ofGroup(9, &Grup::km)},
        {"voltesGrup9", 8092, 4, ofGroup(9, &Grup::voltes)},
        {"kmVoltaGrup9", 8096, 4, ofGroup(9, &Grup::kmVolta)},
        {"tempsGuanyadorGrup9", 8100, 8, ofGroup(9, &Grup::tempsGuanyador)},
        {"mitjanaGrup9", 8108, 8, ofGroup(9, &Grup::mitjana)},
        {"categoriesGrup9", 8116, 300, ofGroup(9, &Grup::categories)},
        {"titolGrup9", 8416, 30, ofGroup(9, &Grup::titol)},
        {"categoriesGrups12", 8446, 300, &R::categoriesGrups12},
        {"codiPassos", 8746, 2, &R::codiPassos},
        {"senseCentesimesGeneral", 8748, 2, &R::senseCentesimesGeneral},
        {"idiomaImpresio", 8750, 15, &R::idiomaImpresio},
        {"nomClas1", 8765, 33, &R::nomClas1},
        {"nomClas2", 8798, 33, &R::nomClas2},
        {"nomClas3", 8831, 33, &R::nomClas3},
        {"nomClas4", 8864, 33, &R::nomClas4},
        {"longitudPista", 8897, 8, &R::longitudPista},
        {"provesVelocitat", 8905, 2, &R::provesVelocitat},
        {"proves500m", 8907, 2, &R::proves500m},
        {"provesKilometre", 8909, 2, &R::provesKilometre},
        {"proves200m", 8911, 2, &R::proves200m},
        {"provesVoltaLlancada", 8913, 2, &R::provesVoltaLlancada},
        {"provesPersecucioIndividual", 8915, 2, &R::provesPersecucioIndividual},
        {"provesPersecucioOlimpica", 8917, 2, &R::provesPersecucioOlimpica},
        {"provesPuntuacio", 8919, 2, &R::provesPuntuacio},
        {"provesEliminacio", 8921, 2, &R::provesEliminacio},
        {"provesMadison", 8923, 2, &R::provesMadison},
        {"provesKeirin", 8925, 2, &R::provesKeirin},
        {"provesVelocitatOlimpica", 8927, 2, &R::provesVelocitatOlimpica},
        {"provesScratch", 8929, 2, &R::provesScratch},
        {"modeImpresioEquip", 8931, 2, &R::modeImpresioEquip},
        {"modeExequo", 8933, 2, &R::modeExequo},
        {"llistarRetirats", 8935, 2, &R::llistarRetirats},
        {"dorsalsRepetits", 8937, 2, &R::dorsalsRepetits},
        {"senseSub21", 8939, 2, &R::senseSub21},
        {"xifraRepte1", 8941, 2, &R::xifraRepte1},
        {"factorCursa", 8943, 2, &R::factorCursa},
        {"tipusLlicencies", 8945, 1, &R::tipusLlicencies},
        {"competicio", 8946, 1, &R::competicio},
        {"passosIntermedis", 8947, 2, &R::passosIntermedis},
        {"corredorsPerSortida", 8949, 2, &R::corredorsPerSortida},
        {"maximCorredorsEquip", 8951, 2, &R::maximCorredorsEquip},
        {"minimEquip1", 8953, 2, &R::minimEquip1},
        {"prolog", 8955, 2, &R::prolog},
        {"xifraRepte2", 8957, 2, &R::xifraRepte2},
        {"prioritatPuntuacio", 8959, 2, &R::prioritatPuntuacio},
        {"comptenEquip1", 8961, 2, &R::comptenEquip1},
        {"claseProva", 8963, 50, &R::claseProva},
        {"senseBonificacions", 9013, 2, &R::senseBonificacions},
        {"puntsSectorRegularitat", 9015, 2, &R::puntsSectorRegularitat},
        {"minimEquip2", 9017, 2, &R::minimEquip2},
        {"comptenEquip2", 9019, 2, &R::comptenEquip2},
        {"modeClasEquips", 9021, 2, &R::modeClasEquips},
        {"puntuenNomesClassificats", 9023, 2, &R::puntuenNomesClassificats},
        {"puntsSprintsEspecials", 9025, 53, &R::puntsSprintsEspecials},
        {"repartimentPunts", 9078, 8, &R::repartimentPunts},
        {"penalitzacioEquips", 9086, 2, &R::penalitzacioEquips},
        {"fitxersMuntanya", 9088, 8, &R::fitxersMuntanya},
        {"fitxersMetesVolants", 9096, 8, &R::fitxersMetesVolants},
        {"fitxersSprintsEspecials", 9104, 8, &R::fitxersSprintsEspecials},
        {"categoriesRepetides", 9112, 1, &R::categoriesRepetides},
        {"categoriesParticio1", 9113, 300, [](R& r) -> QString& { return r.categoriesParticio[0]; }},
        {"categoriesParticio2", 9413, 300, [](R& r) -> QString& { return r.categoriesParticio[1]; }},
        {"categoriesParticio3", 9713, 300, [](R& r) -> QString& { return r.categoriesParticio[2]; }},
        {"categoriesParticio4", 10013, 300, [](R& r) -> QString& { return r.categoriesParticio[3]; }},
        {"categoriesParticio5", 10313, 300, [](R& r) -> QString& { return r.categoriesParticio[4]; }},
        {"disciplinaBTT", 10613, 2, &R::disciplinaBTT},
    };
    return table;
}

}

QDate RegistreCursa::day() const
{
    return parseDate(dataCursa).value_or(QDate::currentDate());
}

int RegistreCursa::season() const
{
    const bool isCicloCross = categoriaCursa == "CICLOCROSS" || modalitat == "Ciclo Cross";
    return day().year() + (isCicloCross && day().month() >= 9);
}

/// In the order of Competition.
static const QStringList competitionWords = {"", "DIA", "CHALLENGE", "VOLTES"};

Competition RegistreCursa::competition() const
{
    return Competition(std::max(competitionWords.indexOf(tipusCompeticio), qsizetype(0)));
}

void RegistreCursa::setCompetition(Competition competition)
{
    tipusCompeticio = competitionWords[int(competition)];
}

PrintedTeam RegistreCursa::printedTeam() const
{
    const bool hasWholeName = modeImpresioEquip == 0 || modeImpresioEquip == 1;
    return hasWholeName ? PrintedTeam(modeImpresioEquip) : PrintedTeam::abbreviationAndSponsor;
}

QString RegistreCursa::printedCategory(const QString& category) const
{
    return senseSub21 && category == u"SUB21" ? "SUB23" : category;
}

int RegistreCursa::racesThatCount(int held) const
{
    return provesPuntuables > 0 ? std::min(provesPuntuables, held) : held;
}

RegistreCursa RegistreCursa::read(const QByteArray& bytes)
{
    return platform::readRecord(bytes, fields());
}

QByteArray RegistreCursa::writtenInto(const QByteArray& bytes) const
{
    return platform::writeRecord(*this, bytes, fields());
}

QByteArray RegistreCursa::empty()
{
    return platform::emptyRecord(length, fields());
}

}
