#pragma once
#include "racedata/rows.h"

namespace racedata {

inline constexpr int highestBib = 9999;
inline constexpr qsizetype longestBib = 4; ///< in figures
inline constexpr int startsBehindAll = 9999;

/// A row of the registration list, with every result of the rider. The tables of licence
/// holders have the same shape. Members are named as the columns.
struct Rider {
    int id = 0; ///< 0 until stored
    Status retirat = Status::arrived;
    QString copa; ///< cup mark '*'; in relays the leg 'a' to 'd'
    int orden = 0; ///< start order; 0 none, or `startsBehindAll`
    int dorsal = 0; ///< bib, 0 none
    QString nom; ///< first name
    QString cognom1; ///< first surname
    QString cognom2; ///< second surname
    QString categoria; ///< category code
    QString nacio; ///< nation
    QString llicencia; ///< licence (UCI ID)
    QString DNI; ///< identity number, joins riders of different databases
    QString copiaDNI; ///< identity number as the licence file gave it
    QString codiUCI; ///< nation and birth date: ESP19950131
    QString club; ///< club
    QString abrClub; ///< club abbreviation
    QString publicitat; ///< sponsor
    QString clas1; ///< '*' takes part in classification 1
    QString clas2; ///< '*' takes part in classification 2
    QString clas3; ///< '*' takes part in classification 3
    QString clas4; ///< '*' takes part in classification 4
    QString fecha; ///< '*' counts for the teams
    QString hora; ///< end of a sanction, 'dd/mm/yyyy'; '00:00:0000' none
    QString nTransponder; ///< chip or transponder code
    int nCurtTransponder = 0; ///< its short number
    QString caducitat; ///< its expiry date, 'yyyy-mm-dd'
    QString pasat; ///< transponder: 'S' valid, 'N' expired, 'V' unknown
    QString federado; ///< 'F' federated, 'N' not
    QString competicion; ///< 'C' competition, 'P' popular
    QString preinscrito; ///< 'X' pre-registered
    QString pagat; ///< entry paid
    QString federacio; ///< federation or province
    QString eMail;
    QString mobil;
    QString sexe; ///< 'M' or 'F'
    QString talla; ///< clothing size
    QString IRM; ///< 'DNF', 'DNS'
    QString difTemps; ///< start offset 'h:mm:ss'
    int idOCI = 0; ///< number of the entry in an outside service
    QString codiPagament; ///< payment code of the entry
    int tarvenca = 0; ///< origin: 0 by hand, 1 national master, 2 regional master, 3 regional master, licence of
                      ///< another federation
    int numCursa = 0; ///< race of a split event, 0 none
    int puntsUCI = 0; ///< UCI points
    int llocsUCI = 0; ///< place in that ranking, 999 none
    QString nomUCI; ///< name in that ranking
    int puntsUCIM = 0; ///< second UCI ranking (marathon)
    int llocsUCIM = 0; ///< its place, 999 none
    int puntsTORV = 0; ///< national ranking points
    int puntsVK = 0; ///< points of the regional mountain-bike cup
    QString tempsSortida; ///< start 'hh:mm:ss:mmm' on the race clock
    int orden2 = 0; ///< start order of the second run; in a mass start the order of those who share `arribada`
    QString temps; ///< race time 'hh:mm:ss'
    int centesimes = 0; ///< its thousandths
    QString tempsTotal; ///< time + penalty - bonus; '99:99:99' none
    int centesimesTotals = 0; ///< its thousandths
    QString temps2; ///< time of the second run
    int centesimes2 = 0; ///< its thousandths
    QString tempsSortida2; ///< start of the second run
    QString tempsArribada; ///< finish 'hh:mm:ss:mmm', time of day
    QString tempsArribada2; ///< finish of the second run
    QString tempsInter1; ///< time of day at intermediate point 1
    QString tempsInter2;
    QString tempsInter3;
    QString tempsInter4;
    QString totalInter1; ///< elapsed time 'hh:mm:ss:mmm' at point 1
    QString totalInter2;
    QString totalInter3;
    QString totalInter4;
    QString tempsTotals; ///< times of the legs of a triathlon or duathlon, 'hh:mm:ss-' each
    QString tempsGen; ///< general time of a stage race
    int centesimesGen = 0; ///< its thousandths
    QString serie1; ///< time of the first series
    QString serie2; ///< time of the second series
    QString millorserie; ///< the better of them
    QString sortit1; ///< started, first run
    QString sortit2; ///< started, second run
    QString bonifTemps; ///< total bonus, the sum of the next five
    QString bonifMeta; ///< at the finish
    QString bonifMV; ///< intermediate sprints
    QString bonifMont; ///< mountain passes
    QString bonifES; ///< special sprints
    QString bonifManual; ///< by hand
    QString penalTemps; ///< penalty
    int arribada = 0; ///< arrival order; 0 not arrived
    QString exequoArr; ///< '*' arrived together with a neighbour
    int voltes = 0; ///< laps behind the leader; lap races: laps still to ride
    int voltesG = 0; ///< laps gained; lap races: laps done
    int voltesP = 0; ///< laps lost
    int nVoltes = 0; ///< laps due
    int etapaRet = 0; ///< stage of the withdrawal, 0 none
    int clasificacio = 0; ///< place; 0 none
    int ClasCat = 0; ///< place within the category
    QString exequo; ///< '*' tied with a neighbour
    QString diferencia; ///< gap to the leader
    QString Unitats; ///< its unit
    QString diferencia2; ///< gap within the category
    QString Unitats2; ///< its unit
    double puntometro = 0; ///< place points
    double puntometro2 = 0; ///< second team classification
    double puntometroEta = 0; ///< stage place points
    double puntometroGen = 0; ///< general place points
    int primerClas = 0; ///< tie-break place
    int primerClas2 = 0; ///< second team classification
    int numeroClas = 0; ///< riders counted
    int numeroClas2 = 0; ///< second team classification
    int ultimaClas = 0; ///< place in the last stage
    int puntos = 0; ///< points of a points race
    int Pllocs = 0; ///< first places, break its ties
    int Sllocs = 0; ///< second places
    int Tllocs = 0; ///< third places
    QString VictoriesVelo; ///< victories in sprint heats, two digits a round
    double puntsChallenge = 0; ///< challenge points of this race
    double puntsChallengeCat = 0; ///< the same by category
    double puntsChallengeVolta = 0; ///< the same by lap group
    double puntsChallenge1 = 0; ///< first further series
    double puntsChallenge2 = 0; ///< second further series
    double puntsAdicionals = 0; ///< additional challenge points
    int clasChallenge = 0; ///< places in the challenge classifications of the race
    int clasChallengeCat = 0;
    int clasChallengeVolta = 0;
    int puntuEquip = 0; ///< score for the first team classification
    int puntuEquip2 = 0; ///< score for the second one
    double puntsReg = 0; ///< regularity points
    double puntsRegularitat = 0; ///< regularity points of the stage
    double maxreg = 0; ///< regularity: highest points within reach
    QString posibleGuanya; ///< 'Si' can still win it
    int puntsMunt = 0; ///< mountain: points
    QString llocsCatPort; ///< first places by climb category, a digit each
    QString ultimpasMunt; ///< last pass with points
    int puntsMV = 0; ///< intermediate sprints: points
    QString llocsMV; ///< first, second and third places, a digit each
    QString ultimpasMV; ///< last pass with points
    int puntsES = 0; ///< special sprints
    QString llocsES;
    QString ultimpasES;
    int puntsIV = 0; ///< inter-lap classification
    QString llocsIV;
    QString ultimpasIV;
    int puntsCS = 0; ///< named special classification
    QString llocsCS;
    QString ultimpasCS;
    double puntsTotals = 0; ///< track meeting: points of all events
    double puntsFondo = 0; ///< endurance events
    double puntsVelocidad = 0; ///< sprint events
    double puntsCategoria = 0; ///< women
    double puntsTotalsAd = 0; ///< the same, given by hand
    double puntsFondoAd = 0;
    double puntsVelocidadAd = 0;
    double puntsCategoriaAd = 0;
    QString llocsTotals; ///< fifty two-digit counters of the places won
    QString llocsFondo;
    QString llocsVelocidad;
    QString llocsCategoria;
    QString llocsChallenge;
    double premiGeneral = 0; ///< prizes
    double premiCategoria = 0;
    double premiCategoria2 = 0;
    double premiMuntaya = 0;
    double premiMetesVolants = 0;
    double premiInterVolta = 0;
    double premiEsprintEspecial = 0;
    double premiClasEspecial = 0;
    double premiRegularitat = 0;
    double premiClas1 = 0;
    double premiClas2 = 0;
    double premiClas3 = 0;
    double premiClas4 = 0;
    double premiDieta = 0; ///< allowances
    double premiDieta2 = 0;
    double totalPremis = 0; ///< ten times the sum of the prizes
    QString noms; ///< joined names of the riders who share a bib
    QString DNIcorredors; ///< their identity numbers

    /// He may have come after all, and be marked still.
    bool didNotStart() const { return retirat == Status::withdrawn && IRM == u"DNS"; }
    /// Counts where only marked riders score for their team.
    bool isMarkedForTeam() const { return fecha == u'*'; }

    bool operator==(const Rider&) const = default;
};

template <>
const std::vector<ColumnOf<Rider>>& columnsOf<Rider>();

/// The columns that every table of riders has, those of licence holders too: who somebody is
/// and how he is entered, no results.
const Columns<Rider>& entryColumns();

}
