#pragma once
#include "common/values/ordering.h"

#include <QByteArray>
#include <QString>

namespace common {

/// The settings of a challenge or stage race, as `Datos de la Challenge.txt` in its folder
/// holds them. Marks are "S" or blank, numbers that are a yes or no 1 or 0. A jersey
/// ("maillot") is a digit for its place in the order of jerseys and its name.
struct RegistreChallenge {
    QString tipus; ///< "puntos", "tiempo"; "vuelta" is read, never stored
    QString acabar; ///< "terminar": every race must be finished; "no terminar": one is enough
    QString desempatGeneral; ///< number of best places compared, or "puntometro"
    QString desempatEquips; ///< "1" best places, "2" sum of places
    QString repartiment; ///< "todos", "sacar", "no sacar": who scores besides the marked riders
    QString perGeneral; ///< points by the general: "si", "no"
    QString perGrups; ///< by groups of categories
    QString perCategories; ///< by each category
    QString perVoltes; ///< by laps
    QString categoriaChallenge; ///< see RaceCategory
    QString nomChallenge;
    QString ordreGeneral;
    QString ordreEquips;
    QString ordreRegularitat;
    QString desempatPassos; ///< "0" to "7": places compared, and what decides last
    QString desempatMuntanya; ///< "1" general, "2" last pass

    QString marcaRegularitat;
    QString marcaMuntanya;
    QString marcaMetesVolants;
    QString marcaEsprints;
    QString marcaInterVolta;
    QString marcaEspecial;
    QString marcaPrimer1;
    QString marcaPrimer2;
    QString marcaCategoria;
    QString marcaGuanyador;
    QString nomEspecial;
    QString nomPrimer1; ///< "*" and the name
    QString nomPrimer2;

    QString maillotGeneral;
    QString maillotRegularitat;
    QString maillotMuntanya;
    QString maillotMetesVolants;
    QString maillotEsprints;
    QString maillotInterVolta;
    QString maillotEspecial;
    QString maillotPrimer1;
    QString maillotPrimer2;
    QString maillotEquips;
    QString maillotCategoria;
    QString maillotGuanyador;
    int maxMaillots = 0;

    QString bonifArribada; ///< seconds of the first places
    QString bonifMuntanya;
    QString bonifMetesVolants;
    QString bonifEsprints;

    QString historial1; ///< what the standings keep of each race
    QString historial2;
    QString historial3;
    QString historial4;
    QString historial5;
    QString historial6;

    // A stage race hands these to each new stage
    QString copiaCursa1; ///< tipusEscenari
    QString copiaCursa2; ///< llicenciaClub
    QString copiaCursa3; ///< entitatOrganitzadora
    QString copiaCursa4; ///< codiClase
    QString copiaCursa5; ///< dataCursa
    QString copiaCursa6; ///< reservat142
    QString copiaCursa7; ///< llocCelebracio
    QString copiaCursa8; ///< federacio
    QString copiaCursa9; ///< claseProva

    int senseClasEquips = 0; ///< no team classification
    int nomesMarcats = 0; ///< only marked riders score
    int nombreClasEquips = 0; ///< 0 one team classification, 2 two
    QString llistaEquips; ///< file of the teams that alone score
    QString totsCorredors; ///< "S" all riders, "N" only those of the competition
    int maxCorredorsEquip = 0; ///< 0 without a limit
    int penalMaxim = 0; ///< points taken from a team with more riders
    int minCorredorsEquip = 0;
    int penalMinim = 0;
    int equipsDada1 = 0; ///< minimEquip1 of the races
    int equipsDada2 = 0; ///< minimEquip2
    int equipsDada3 = 0; ///< comptenEquip2
    int equipsDada4 = 0; ///< comptenEquip1
    int normativaVoltes = 0;
    int puntsPerCategoria = 0;
    int metesARegularitat = 0; ///< sprint points also count for the regularity
    int muntanyaARegularitat = 0;
    int puntuenInscrits = 0; ///< every registered rider scores, not only the classified

    /// `nomChallenge`; that of some stage races has the number of their folder before it.
    QString nameWithoutNumber() const;
    bool isByTime() const { return tipus == u"tiempo"; }
    bool isByPoints() const { return tipus == u"puntos"; }
    /// The operator has chosen how it counts.
    bool isSetUp() const { return isByTime() || isByPoints(); }
    /// Among whom the places of a race score; several may hold.
    bool scoresInGeneral() const { return perGeneral == u"si"; }
    bool scoresByGroups() const { return perGrups == u"si"; }
    bool scoresByCategories() const { return perCategories == u"si"; }
    bool scoresByLaps() const { return perVoltes == u"si"; }
    /// Otherwise only the riders with the cup mark are listed.
    bool listsEverybody() const { return repartiment.isEmpty() || repartiment == u"todos"; }
    bool hasTwoTeamClassifications() const { return nombreClasEquips == 2; }
    /// How many of the best places break a tie; 0 when the sum of the places does.
    int bestPlaces() const;
    /// `ordreEquips`, with the column that records name wrongly put right.
    Ordering teamOrder() const;

    bool operator==(const RegistreChallenge&) const = default;

    static constexpr int length = 3631;
    static RegistreChallenge read(const QByteArray& bytes);
    /// `bytes` with these values; what is not in this struct stays as it was.
    QByteArray writtenInto(const QByteArray& bytes) const;
    static QByteArray empty();
};

}
