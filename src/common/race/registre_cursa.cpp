#include "common/race/registre_cursa.h"

#include "common/race/race_folder.h"
#include "platform/files/record.h"

namespace common {

namespace {

using R = RegistreCursa;

/// Keeps the place of texts that nobody uses: blanks in a new record.
QString& unused(R&)
{
    static thread_local QString nothing;
    return nothing = QString();
}

const std::vector<platform::Field<R>>& fields()
{
    static const std::vector<platform::Field<R>> table = {
        {"tipusEscenari", 0, 10, [](R& r) -> QString& { return r.tipusEscenari; }},
        {"llicenciaClub", 10, 12, [](R& r) -> QString& { return r.llicenciaClub; }},
        {"entitatOrganitzadora", 22, 25, [](R& r) -> QString& { return r.entitatOrganitzadora; }},
        {"titolCursa", 47, 66, [](R& r) -> QString& { return r.titolCursa; }},
        {"caracterProva", 113, 15, [](R& r) -> QString& { return r.caracterProva; }},
        {"codiClase", 128, 6, [](R& r) -> QString& { return r.codiClase; }},
        {"dataCursa", 134, 8, [](R& r) -> QString& { return r.dataCursa; }},
        {"reservat142", 142, 8, [](R& r) -> QString& { return r.reservat142; }},
        {"llocCelebracio", 150, 20, [](R& r) -> QString& { return r.llocCelebracio; }},
        {"", 170, 20, unused},
        {"federacio", 190, 15, [](R& r) -> QString& { return r.federacio; }},
        {"categoriaCursa", 205, 25, [](R& r) -> QString& { return r.categoriaCursa; }},
        {"modalitat", 230, 30, [](R& r) -> QString& { return r.modalitat; }},
        {"titolGrup1", 260, 30, [](R& r) -> QString& { return r.grups[0].titol; }},
        {"titolGrup2", 290, 30, [](R& r) -> QString& { return r.grups[1].titol; }},
        {"titolGrup3", 320, 30, [](R& r) -> QString& { return r.grups[2].titol; }},
        {"titolGrup4", 350, 30, [](R& r) -> QString& { return r.grups[3].titol; }},
        {"titolGrup5", 380, 30, [](R& r) -> QString& { return r.grups[4].titol; }},
        {"titolGrup6", 410, 30, [](R& r) -> QString& { return r.grups[5].titol; }},
        {"tipusCompeticio", 442, 50, [](R& r) -> QString& { return r.tipusCompeticio; }},
        {"", 492, 1, unused},
        {"clasMuntanya", 493, 1, [](R& r) -> QString& { return r.clasMuntanya; }},
        {"passosMuntanya", 494, 282, [](R& r) -> QString& { return r.passosMuntanya; }},
        {"clasMetesVolants", 776, 1, [](R& r) -> QString& { return r.clasMetesVolants; }},
        {"metesVolants", 777, 266, [](R& r) -> QString& { return r.metesVolants; }},
        {"clasSprintsEspecials", 1043, 1, [](R& r) -> QString& { return r.clasSprintsEspecials; }},
        {"sprintsEspecials", 1044, 266, [](R& r) -> QString& { return r.sprintsEspecials; }},
        {"clasInterVolta", 1310, 1, [](R& r) -> QString& { return r.clasInterVolta; }},
        {"passosInterVolta", 1311, 266, [](R& r) -> QString& { return r.passosInterVolta; }},
        {"clasEspecial", 1577, 1, [](R& r) -> QString& { return r.clasEspecial; }},
        {"nomClasEspecial", 1578, 25, [](R& r) -> QString& { return r.nomClasEspecial; }},
        {"passosClasEspecial", 1603, 266, [](R& r) -> QString& { return r.passosClasEspecial; }},
        {"", 1869, 1, unused},
        {"", 1870, 16, unused},
        {"", 1886, 16, unused},
        {"", 1902, 16, unused},
        {"", 1918, 16, unused},
        {"puntsMuntanyaFC", 1934, 53, [](R& r) -> QString& { return r.puntsMuntanyaFC; }},
        {"puntsMuntanya1", 1987, 53, [](R& r) -> QString& { return r.puntsMuntanya1; }},
        {"puntsMuntanya2", 2040, 53, [](R& r) -> QString& { return r.puntsMuntanya2; }},
        {"puntsMuntanya3", 2093, 53, [](R& r) -> QString& { return r.puntsMuntanya3; }},
        {"puntsMuntanya4", 2146, 53, [](R& r) -> QString& { return r.puntsMuntanya4; }},
        {"puntsMetesVolants", 2199, 53, [](R& r) -> QString& { return r.puntsMetesVolants; }},
        {"puntsRegularitatEtapa", 2252, 103, [](R& r) -> QString& { return r.puntsRegularitatEtapa; }},
        {"puntsRegularitatSector", 2355, 103, [](R& r) -> QString& { return r.puntsRegularitatSector; }},
        {"puntsSprints", 2458, 53, [](R& r) -> QString& { return r.puntsSprints; }},
        {"kmGrup1", 2511, 4, [](R& r) -> double& { return r.grups[0].km; }},
        {"kmGrup2", 2515, 4, [](R& r) -> double& { return r.grups[1].km; }},
        {"kmGrup3", 2519, 4, [](R& r) -> double& { return r.grups[2].km; }},
        {"kmGrup4", 2523, 4, [](R& r) -> double& { return r.grups[3].km; }},
        {"kmGrup5", 2527, 4, [](R& r) -> double& { return r.grups[4].km; }},
        {"kmGrup6", 2531, 4, [](R& r) -> double& { return r.grups[5].km; }},
        {"voltesGrup1", 2535, 4, [](R& r) -> double& { return r.grups[0].voltes; }},
        {"voltesGrup2", 2539, 4, [](R& r) -> double& { return r.grups[1].voltes; }},
        {"voltesGrup3", 2543, 4, [](R& r) -> double& { return r.grups[2].voltes; }},
        {"voltesGrup4", 2547, 4, [](R& r) -> double& { return r.grups[3].voltes; }},
        {"voltesGrup5", 2551, 4, [](R& r) -> double& { return r.grups[4].voltes; }},
        {"voltesGrup6", 2555, 4, [](R& r) -> double& { return r.grups[5].voltes; }},
        {"kmVoltaGrup1", 2559, 4, [](R& r) -> double& { return r.grups[0].kmVolta; }},
        {"kmVoltaGrup2", 2563, 4, [](R& r) -> double& { return r.grups[1].kmVolta; }},
        {"kmVoltaGrup3", 2567, 4, [](R& r) -> double& { return r.grups[2].kmVolta; }},
        {"kmVoltaGrup4", 2571, 4, [](R& r) -> double& { return r.grups[3].kmVolta; }},
        {"kmVoltaGrup5", 2575, 4, [](R& r) -> double& { return r.grups[4].kmVolta; }},
        {"kmVoltaGrup6", 2579, 4, [](R& r) -> double& { return r.grups[5].kmVolta; }},
        {"", 2583, 21, unused},
        {"", 2604, 13, unused},
        {"", 2617, 102, unused},
        {"", 2719, 102, unused},
        {"", 2821, 102, unused},
        {"", 2923, 102, unused},
        {"", 3025, 25, unused},
        {"", 3050, 25, unused},
        {"", 3075, 25, unused},
        {"", 3100, 25, unused},
        {"", 3125, 25, unused},
        {"", 3150, 25, unused},
        {"", 3175, 25, unused},
        {"", 3200, 25, unused},
        {"", 3225, 25, unused},
        {"", 3250, 25, unused},
        {"", 3275, 25, unused},
        {"", 3300, 25, unused},
        {"nomCarpetaLlista", 3325, 25, [](R& r) -> QString& { return r.nomCarpetaLlista; }},
        {"ordreGeneral", 3350, 75, [](R& r) -> QString& { return r.ordreGeneral; }},
        {"ordreEquips", 3425, 75, [](R& r) -> QString& { return r.ordreEquips; }},
        {"codiEquips", 3500, 2, [](R& r) -> QString& { return r.codiEquips; }},
        {"ordreMetesVolants", 3502, 75, [](R& r) -> QString& { return r.ordreMetesVolants; }},
        {"ordreSprintsEspecials", 3577, 75, [](R& r) -> QString& { return r.ordreSprintsEspecials; }},
        {"ordreInterVolta", 3652, 75, [](R& r) -> QString& { return r.ordreInterVolta; }},
        {"ordreClasEspecial", 3727, 75, [](R& r) -> QString& { return r.ordreClasEspecial; }},
        {"ordreMuntanya", 3802, 75, [](R& r) -> QString& { return r.ordreMuntanya; }},
        {"inscrits", 3877, 2, [](R& r) -> int& { return r.inscrits; }},
        {"classificats", 3879, 2, [](R& r) -> int& { return r.classificats; }},
        {"retirats", 3881, 2, [](R& r) -> int& { return r.retirats; }},
        {"foraControl", 3883, 2, [](R& r) -> int& { return r.foraControl; }},
        {"mitjanaGrup1", 3885, 8, [](R& r) -> double& { return r.grups[0].mitjana; }},
        {"mitjanaGrup2", 3893, 8, [](R& r) -> double& { return r.grups[1].mitjana; }},
        {"mitjanaGrup3", 3901, 8, [](R& r) -> double& { return r.grups[2].mitjana; }},
        {"mitjanaGrup4", 3909, 8, [](R& r) -> double& { return r.grups[3].mitjana; }},
        {"mitjanaGrup5", 3917, 8, [](R& r) -> double& { return r.grups[4].mitjana; }},
        {"mitjanaGrup6", 3925, 8, [](R& r) -> double& { return r.grups[5].mitjana; }},
        {"numGrups", 3933, 2, [](R& r) -> int& { return r.numGrups; }},
        {"particioProves", 3935, 2, [](R& r) -> int& { return r.particioProves; }},
        {"categoriesGrup1", 3937, 300, [](R& r) -> QString& { return r.grups[0].categories; }},
        {"categoriesGrup2", 4237, 300, [](R& r) -> QString& { return r.grups[1].categories; }},
        {"categoriesGrup3", 4537, 300, [](R& r) -> QString& { return r.grups[2].categories; }},
        {"categoriesGrup4", 4837, 300, [](R& r) -> QString& { return r.grups[3].categories; }},
        {"categoriesGrup5", 5137, 300, [](R& r) -> QString& { return r.grups[4].categories; }},
        {"categoriesGrup6", 5437, 300, [](R& r) -> QString& { return r.grups[5].categories; }},
        {"categoriesProva", 5737, 300, [](R& r) -> QString& { return r.categoriesProva; }},
        {"categoriesSegonaCursa", 6037, 300, [](R& r) -> QString& { return r.categoriesSegonaCursa; }},
        {"premisPerDos", 6337, 1, [](R& r) -> QString& { return r.premisPerDos; }},
        {"tempsGuanyadorGrup1", 6338, 8, [](R& r) -> QString& { return r.grups[0].tempsGuanyador; }},
        {"tempsGuanyadorGrup2", 6346, 8, [](R& r) -> QString& { return r.grups[1].tempsGuanyador; }},
        {"tempsGuanyadorGrup3", 6354, 8, [](R& r) -> QString& { return r.grups[2].tempsGuanyador; }},
        {"tempsGuanyadorGrup4", 6362, 8, [](R& r) -> QString& { return r.grups[3].tempsGuanyador; }},
        {"tempsGuanyadorGrup5", 6370, 8, [](R& r) -> QString& { return r.grups[4].tempsGuanyador; }},
        {"tempsGuanyadorGrup6", 6378, 8, [](R& r) -> QString& { return r.grups[5].tempsGuanyador; }},
        {"fitxerPuntsChallenge", 6386, 160, [](R& r) -> QString& { return r.fitxerPuntsChallenge; }},
        {"", 6546, 160, unused},
        {"", 6706, 160, unused},
        {"puntsRepartits", 6866, 2, [](R& r) -> int& { return r.puntsRepartits; }},
        {"fitxerPuntsCursa", 6868, 160, [](R& r) -> QString& { return r.fitxerPuntsCursa; }},
        {"numEtapa", 7028, 2, [](R& r) -> int& { return r.numEtapa; }},
        {"provesPuntuables", 7030, 2, [](R& r) -> int& { return r.provesPuntuables; }},
        {"modePuntsIndividuals", 7032, 2, [](R& r) -> int& { return r.modePuntsIndividuals; }},
        {"modePuntsEquips", 7034, 2, [](R& r) -> int& { return r.modePuntsEquips; }},
        {"modeEquips", 7036, 2, [](R& r) -> int& { return r.modeEquips; }},
        {"ordreRegularitat", 7038, 75, [](R& r) -> QString& { return r.ordreRegularitat; }},
        {"tempsUltim", 7113, 8, [](R& r) -> QString& { return r.tempsUltim; }},
        {"tempsPrimer", 7121, 8, [](R& r) -> QString& { return r.tempsPrimer; }},
        {"carpetaIdiomaImpresio", 7129, 33, [](R& r) -> QString& { return r.carpetaIdiomaImpresio; }},
        {"senseClasEquips", 7162, 2, [](R& r) -> int& { return r.senseClasEquips; }},
        {"modeTempsEquipCRE", 7164, 2, [](R& r) -> int& { return r.modeTempsEquipCRE; }},
        {"tempsEquipPerTres", 7166, 2, [](R& r) -> int& { return r.tempsEquipPerTres; }},
        {"retardMaximCRE", 7168, 2, [](R& r) -> int& { return r.retardMaximCRE; }},
        {"puntuenMarcats", 7170, 2, [](R& r) -> int& { return r.puntuenMarcats; }},
        {"camiCursa", 7172, 200, [](R& r) -> QString& { return r.camiCursa; }},
        {"titolGrup7", 7372, 30, [](R& r) -> QString& { return r.grups[6].titol; }},
        {"kmGrup7", 7402, 4, [](R& r) -> double& { return r.grups[6].km; }},
        {"voltesGrup7", 7406, 4, [](R& r) -> double& { return r.grups[6].voltes; }},
        {"kmVoltaGrup7", 7410, 4, [](R& r) -> double& { return r.grups[6].kmVolta; }},
        {"tempsGuanyadorGrup7", 7414, 8, [](R& r) -> QString& { return r.grups[6].tempsGuanyador; }},
        {"mitjanaGrup7", 7422, 8, [](R& r) -> double& { return r.grups[6].mitjana; }},
        {"categoriesGrup7", 7430, 300, [](R& r) -> QString& { return r.grups[6].categories; }},
        {"titolGrup8", 7730, 30, [](R& r) -> QString& { return r.grups[7].titol; }},
        {"kmGrup8", 7760, 4, [](R& r) -> double& { return r.grups[7].km; }},
        {"voltesGrup8", 7764, 4, [](R& r) -> double& { return r.grups[7].voltes; }},
        {"kmVoltaGrup8", 7768, 4, [](R& r) -> double& { return r.grups[7].kmVolta; }},
        {"tempsGuanyadorGrup8", 7772, 8, [](R& r) -> QString& { return r.grups[7].tempsGuanyador; }},
        {"mitjanaGrup8", 7780, 8, [](R& r) -> double& { return r.grups[7].mitjana; }},
        {"categoriesGrup8", 7788, 300, [](R& r) -> QString& { return r.grups[7].categories; }},
        {"kmGrup9", 8088, 4, [](R& r) -> double& { return r.grups[8].km; }},
        {"voltesGrup9", 8092, 4, [](R& r) -> double& { return r.grups[8].voltes; }},
        {"kmVoltaGrup9", 8096, 4, [](R& r) -> double& { return r.grups[8].kmVolta; }},
        {"tempsGuanyadorGrup9", 8100, 8, [](R& r) -> QString& { return r.grups[8].tempsGuanyador; }},
        {"mitjanaGrup9", 8108, 8, [](R& r) -> double& { return r.grups[8].mitjana; }},
        {"categoriesGrup9", 8116, 300, [](R& r) -> QString& { return r.grups[8].categories; }},
        {"titolGrup9", 8416, 30, [](R& r) -> QString& { return r.grups[8].titol; }},
        {"categoriesGrups12", 8446, 300, [](R& r) -> QString& { return r.categoriesGrups12; }},
        {"codiPassos", 8746, 2, [](R& r) -> QString& { return r.codiPassos; }},
        {"senseCentesimesGeneral", 8748, 2, [](R& r) -> int& { return r.senseCentesimesGeneral; }},
        {"idiomaImpresio", 8750, 15, [](R& r) -> QString& { return r.idiomaImpresio; }},
        {"nomClas1", 8765, 33, [](R& r) -> QString& { return r.nomClas1; }},
        {"nomClas2", 8798, 33, [](R& r) -> QString& { return r.nomClas2; }},
        {"nomClas3", 8831, 33, [](R& r) -> QString& { return r.nomClas3; }},
        {"nomClas4", 8864, 33, [](R& r) -> QString& { return r.nomClas4; }},
        {"longitudPista", 8897, 8, [](R& r) -> double& { return r.longitudPista; }},
        {"provesVelocitat", 8905, 2, [](R& r) -> int& { return r.provesVelocitat; }},
        {"proves500m", 8907, 2, [](R& r) -> int& { return r.proves500m; }},
        {"provesKilometre", 8909, 2, [](R& r) -> int& { return r.provesKilometre; }},
        {"proves200m", 8911, 2, [](R& r) -> int& { return r.proves200m; }},
        {"provesVoltaLlancada", 8913, 2, [](R& r) -> int& { return r.provesVoltaLlancada; }},
        {"provesPersecucioIndividual", 8915, 2, [](R& r) -> int& { return r.provesPersecucioIndividual; }},
        {"provesPersecucioOlimpica", 8917, 2, [](R& r) -> int& { return r.provesPersecucioOlimpica; }},
        {"provesPuntuacio", 8919, 2, [](R& r) -> int& { return r.provesPuntuacio; }},
        {"provesEliminacio", 8921, 2, [](R& r) -> int& { return r.provesEliminacio; }},
        {"provesMadison", 8923, 2, [](R& r) -> int& { return r.provesMadison; }},
        {"provesKeirin", 8925, 2, [](R& r) -> int& { return r.provesKeirin; }},
        {"provesVelocitatOlimpica", 8927, 2, [](R& r) -> int& { return r.provesVelocitatOlimpica; }},
        {"provesScratch", 8929, 2, [](R& r) -> int& { return r.provesScratch; }},
        {"modeImpresioEquip", 8931, 2, [](R& r) -> int& { return r.modeImpresioEquip; }},
        {"modeExequo", 8933, 2, [](R& r) -> int& { return r.modeExequo; }},
        {"llistarRetirats", 8935, 2, [](R& r) -> int& { return r.llistarRetirats; }},
        {"dorsalsRepetits", 8937, 2, [](R& r) -> int& { return r.dorsalsRepetits; }},
        {"senseSub21", 8939, 2, [](R& r) -> int& { return r.senseSub21; }},
        {"xifraRepte1", 8941, 2, [](R& r) -> int& { return r.xifraRepte1; }},
        {"factorCursa", 8943, 2, [](R& r) -> int& { return r.factorCursa; }},
        {"tipusLlicencies", 8945, 1, [](R& r) -> QString& { return r.tipusLlicencies; }},
        {"competicio", 8946, 1, [](R& r) -> QString& { return r.competicio; }},
        {"passosIntermedis", 8947, 2, [](R& r) -> int& { return r.passosIntermedis; }},
        {"corredorsPerSortida", 8949, 2, [](R& r) -> int& { return r.corredorsPerSortida; }},
        {"maximCorredorsEquip", 8951, 2, [](R& r) -> int& { return r.maximCorredorsEquip; }},
        {"minimEquip1", 8953, 2, [](R& r) -> int& { return r.minimEquip1; }},
        {"prolog", 8955, 2, [](R& r) -> int& { return r.prolog; }},
        {"xifraRepte2", 8957, 2, [](R& r) -> int& { return r.xifraRepte2; }},
        {"prioritatPuntuacio", 8959, 2, [](R& r) -> int& { return r.prioritatPuntuacio; }},
        {"comptenEquip1", 8961, 2, [](R& r) -> int& { return r.comptenEquip1; }},
        {"claseProva", 8963, 50, [](R& r) -> QString& { return r.claseProva; }},
        {"senseBonificacions", 9013, 2, [](R& r) -> int& { return r.senseBonificacions; }},
        {"puntsSectorRegularitat", 9015, 2, [](R& r) -> int& { return r.puntsSectorRegularitat; }},
        {"minimEquip2", 9017, 2, [](R& r) -> int& { return r.minimEquip2; }},
        {"comptenEquip2", 9019, 2, [](R& r) -> int& { return r.comptenEquip2; }},
        {"modeClasEquips", 9021, 2, [](R& r) -> int& { return r.modeClasEquips; }},
        {"puntuenNomesClassificats", 9023, 2, [](R& r) -> int& { return r.puntuenNomesClassificats; }},
        {"puntsSprintsEspecials", 9025, 53, [](R& r) -> QString& { return r.puntsSprintsEspecials; }},
        {"repartimentPunts", 9078, 8, [](R& r) -> QString& { return r.repartimentPunts; }},
        {"penalitzacioEquips", 9086, 2, [](R& r) -> int& { return r.penalitzacioEquips; }},
        {"fitxersMuntanya", 9088, 8, [](R& r) -> QString& { return r.fitxersMuntanya; }},
        {"fitxersMetesVolants", 9096, 8, [](R& r) -> QString& { return r.fitxersMetesVolants; }},
        {"fitxersSprintsEspecials", 9104, 8, [](R& r) -> QString& { return r.fitxersSprintsEspecials; }},
        {"categoriesRepetides", 9112, 1, [](R& r) -> QString& { return r.categoriesRepetides; }},
        {"categoriesParticio1", 9113, 300, [](R& r) -> QString& { return r.categoriesParticio[0]; }},
        {"categoriesParticio2", 9413, 300, [](R& r) -> QString& { return r.categoriesParticio[1]; }},
        {"categoriesParticio3", 9713, 300, [](R& r) -> QString& { return r.categoriesParticio[2]; }},
        {"categoriesParticio4", 10013, 300, [](R& r) -> QString& { return r.categoriesParticio[3]; }},
        {"categoriesParticio5", 10313, 300, [](R& r) -> QString& { return r.categoriesParticio[4]; }},
        {"disciplinaBTT", 10613, 2, [](R& r) -> QString& { return r.disciplinaBTT; }},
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
