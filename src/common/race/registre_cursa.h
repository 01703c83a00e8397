#pragma once
#include <QByteArray>
#include <QDate>
#include <QString>

#include <array>

namespace common {

/// What a race is part of.
enum class Competition { unknown, oneDay, challenge, stageRace };
/// What reports print of a team, in the order of `modeImpresioEquip`.
enum class PrintedTeam { sponsor, clubAndSponsor, abbreviationAndSponsor };

/// One of the nine category groups of an event. Group 1 is also the race itself.
struct Grup {
    QString titol;
    QString categories; ///< category set
    double km = 0;
    double voltes = 0;
    double kmVolta = 0;
    QString tempsGuanyador; ///< "hh:mm:ss"
    double mitjana = 0; ///< km/h of the winner

    bool operator==(const Grup&) const = default;
};

/// The settings of a race, as `volta.dat` in its folder holds them, with the few results
/// that are stored beside them. Texts are as stored; `Race` hands out and changes it.
/// Numbers that are a yes or no are 1 or 0. "Order" is an ordering of riders (see Ordering),
/// "scale" the points of the places (see PointsScale), "passes" a list of names (see PassList).
struct RegistreCursa {
    // What race it is
    QString tipusEscenari; ///< "Carretera" from start to finish, "Circuito" on a circuit
    QString llicenciaClub; ///< of the organiser
    QString entitatOrganitzadora;
    QString titolCursa;
    QString caracterProva; ///< "Autonomica", "Nacional", "Internacional"
    QString codiClase; ///< the first six letters of `claseProva`
    QString claseProva;
    QString dataCursa; ///< "dd/mm/yy"
    QString reservat142; ///< travels between a stage race and its stages
    QString llocCelebracio;
    QString federacio;
    QString categoriaCursa; ///< see RaceCategory
    QString modalitat; ///< see RaceType
    QString tipusCompeticio; ///< the stored word for competition()
    QString nomCarpetaLlista; ///< the list of races in which it stands, such as "Pruebas"
    int numEtapa = 0; ///< place in its stage race or challenge, from 1
    int prolog = 0;
    QString camiCursa; ///< the race's folder

    // Special classifications: "S" when held, and their passes
    QString clasMuntanya;
    QString passosMuntanya;
    QString clasMetesVolants;
    QString metesVolants;
    QString clasSprintsEspecials;
    QString sprintsEspecials;
    QString clasInterVolta;
    QString passosInterVolta;
    QString clasEspecial;
    QString nomClasEspecial;
    QString passosClasEspecial;
    QString fitxersMuntanya; ///< a letter for each pass: "S" when its places come from its file
    QString fitxersMetesVolants;
    QString fitxersSprintsEspecials;
    int passosIntermedis = 0; ///< timing points on the way, 0 to 4

    // Scales
    QString puntsMuntanyaFC;
    QString puntsMuntanya1;
    QString puntsMuntanya2;
    QString puntsMuntanya3;
    QString puntsMuntanya4;
    QString puntsMetesVolants;
    QString puntsSprintsEspecials;
    QString puntsRegularitatEtapa;
    QString puntsRegularitatSector;
    QString puntsSprints;

    // Orders
    QString ordreGeneral;
    QString ordreEquips;
    QString codiEquips; ///< two digits: riders who count for a team in classification 1 and 2
    QString ordreMuntanya;
    QString ordreMetesVolants;
    QString ordreSprintsEspecials;
    QString ordreInterVolta;
    QString ordreClasEspecial;
    QString ordreRegularitat;
    QString codiPassos; ///< two digits: 1 when the last pass decides; how many places are compared
    int modeExequo = 0; ///< 1: tied riders get the mean of their places

    // Categories and groups
    std::array<Grup, 9> grups;
    int numGrups = 0; ///< groups of a lap race; races of a schools meeting
    int particioProves = 0; ///< races of a split event, 0 when it is one race
    QString categoriesProva; ///< of the whole race
    QString categoriesSegonaCursa;
    QString categoriesGrups12;
    std::array<QString, 5> categoriesParticio; ///< of each race of a split event
    QString categoriesRepetides; ///< "S" when a category may ride in several races
    int senseSub21 = 0; ///< riders under 21 print as under 23
    QString disciplinaBTT; ///< "XC", "XM"

    // Riders
    QString tipusLlicencies; ///< "F" federated only, "P" also day licences
    QString competicio; ///< "C", "P": only riders of that kind; blank: all
    int dorsalsRepetits = 0;
    int corredorsPerSortida = 0; ///< who start together in a time trial by groups

    // Teams
    int modeEquips = 0; ///< rule 1 to 11
    int senseClasEquips = 0; ///< no team classification
    int puntuenMarcats = 0; ///< only marked riders score for their team
    int modeClasEquips = 0; ///< 0 one team classification, 2 two
    int maximCorredorsEquip = 0; ///< 0 without a limit
    int minimEquip1 = 0; ///< who must score, classification 1
    int comptenEquip1 = 0;
    int minimEquip2 = 0;
    int comptenEquip2 = 0;
    int penalitzacioEquips = 0;
    int modeTempsEquipCRE = 0; ///< team time trial: 2 leaves the team's time with the team
    int tempsEquipPerTres = 0;
    int retardMaximCRE = 0; ///< minutes given at most to dropped riders

    // Points towards a series, and prizes
    QString fitxerPuntsChallenge; ///< scale of the riders, a file's name without ending
    QString fitxerPuntsCursa; ///< scale of the teams
    int puntsRepartits = 0;
    int provesPuntuables = 0; ///< the best so many; 0 as the races before it have it, or all
    int modePuntsIndividuals = 0; ///< by hand: 1 none, 2 additional, 3 all
    int modePuntsEquips = 0;
    int xifraRepte1 = 0;
    int xifraRepte2 = 0;
    int factorCursa = 0;
    int prioritatPuntuacio = 0;
    int puntuenNomesClassificats = 0; ///< 0 only classified riders score, 1 every registered one
    int puntsSectorRegularitat = 0;
    int senseBonificacions = 0;
    QString premisPerDos; ///< "S" halves the prizes

    // Printing
    QString idiomaImpresio; ///< "castella", "catala", "ingles", "frances", "euskera", "galego"
    QString carpetaIdiomaImpresio;
    int modeImpresioEquip = 0; ///< see printedTeam
    int llistarRetirats = 0;
    int senseCentesimesGeneral = 0;
    QString nomClas1; ///< "*" and the name when riders can be marked for it
    QString nomClas2;
    QString nomClas3;
    QString nomClas4;

    // Track meeting: how many events of each kind
    double longitudPista = 0; ///< metres
    QString repartimentPunts; ///< "todos", "sacar"
    int provesVelocitat = 0;
    int proves500m = 0;
    int provesKilometre = 0;
    int proves200m = 0;
    int provesVoltaLlancada = 0;
    int provesPersecucioIndividual = 0;
    int provesPersecucioOlimpica = 0;
    int provesPuntuacio = 0;
    int provesEliminacio = 0;
    int provesMadison = 0;
    int provesKeirin = 0;
    int provesVelocitatOlimpica = 0;
    int provesScratch = 0;

    // Results of the last classification
    int inscrits = 0;
    int classificats = 0;
    int retirats = 0;
    int foraControl = 0;
    QString tempsPrimer;
    QString tempsUltim;

    /// On which it is held; today where its date cannot be read.
    QDate day() const;
    /// The year in which it counts how old riders become: that of the day, in cyclo-cross the next from September on.
    int season() const;
    Competition competition() const;
    void setCompetition(Competition competition);
    bool isOneDay() const { return competition() == Competition::oneDay; }
    bool isChallenge() const { return competition() == Competition::challenge; }
    bool isStageRace() const { return competition() == Competition::stageRace; }
    /// It is a race of a challenge, or a stage.
    bool isInSeries() const { return isChallenge() || isStageRace(); }
    PrintedTeam printedTeam() const;
    /// Of three values the one for what the race prints of a team.
    template <class Value>
    Value byPrintedTeam(Value sponsor, Value clubAndSponsor, Value abbreviationAndSponsor) const
    {
        return std::array{sponsor, clubAndSponsor, abbreviationAndSponsor}[size_t(printedTeam())];
    }
    /// A category may ride in several races of the event, so a rider's number says in which one he rides.
    bool repeatsCategories() const { return categoriesRepetides == u"S"; }
    bool takesDayLicences() const { return tipusLlicencies == u"P"; }
    bool halvesPrizes() const { return premisPerDos == u"S"; }
    /// Who start together in a time trial by groups: four, where nothing else was chosen.
    int ridersPerStart() const { return corredorsPerSortida > 0 ? corredorsPerSortida : 4; }
    /// SUB21 as SUB23 where the race counts them together.
    QString printedCategory(const QString& category) const;
    /// Of the races held up to this one.
    int racesThatCount(int held) const;
    /// In `provesPuntuables`: all, whatever the races before it say.
    static constexpr int everyRace = 999;

    /// Groups count from 1.
    Grup& grup(int number) { return grups.at(size_t(number - 1)); }
    const Grup& grup(int number) const { return grups.at(size_t(number - 1)); }
    /// That of a race of the event. The event as a whole, 0, has that of its first race.
    Grup& grupOfRace(int race) { return grup(race > 0 ? race : 1); }
    const Grup& grupOfRace(int race) const { return grup(race > 0 ? race : 1); }

    bool operator==(const RegistreCursa&) const = default;

    static constexpr int length = 10615;
    static RegistreCursa read(const QByteArray& bytes);
    /// `bytes` with these values; what is not in this struct stays as it was.
    QByteArray writtenInto(const QByteArray& bytes) const;
    static QByteArray empty();
};

}
