#pragma once
#include <QString>

/// The files and tables that several rooms know. One that a single source file reads and writes is named there.
namespace files {

// In a race's folder
inline const QString raceRecord = QStringLiteral("volta.dat");
inline const QString raceDatabase = QStringLiteral("cursa.mdb");
inline const QString tieBreaks = QStringLiteral("desempates.dat");
inline const QString directors = QStringLiteral("Directors.txt");
inline const QString activeMaster = QStringLiteral("seleccionMaster.txt");
inline const QString notes = QStringLiteral("Observacions.txt");
inline const QString startOrder = QStringLiteral("Orden general.txt"); ///< made by the standings
inline const QString startData
    = QStringLiteral("datosCRI.dat"); ///< of a time trial; begins with the hour of its first start
inline const QString seriesOfRace = QStringLiteral("directCopa.txt");
inline const QString trackEvents = QStringLiteral("Titols Pista.dat");
inline const QString officialRemarks = QStringLiteral("Impracta.txt");
inline const QString officialsOfRace = QStringLiteral("DatosM.txt");
inline const QString withdrawn = QStringLiteral("retirats.txt");
// These two are made anew with the results:
inline const QString classifiedFinish = QStringLiteral("arribadaClassificada.dat");
inline const QString noteOfTeamFile = QStringLiteral("fitxerEquips.dat");
inline const QString screenState = QStringLiteral("actual.dat"); ///< tells the screens that there is something new

// In the folder of a race or of a series
inline const QString categorySelection = QStringLiteral("seleccion categorias.txt");
inline const QString groupSelection = QStringLiteral("seleccion categorias2.txt");
inline const QString prizeList = QStringLiteral("Reparto Premios.dat");
inline const QString allowances = QStringLiteral("dietas.prm");

// In a series' folder
inline const QString seriesRecord = QStringLiteral("Datos de la Challenge.txt");
inline const QString seriesDatabase = QStringLiteral("challenges.mdb");
inline const QString officialRemarksOfSeries = QStringLiteral("ImpractaChallenge.txt");
inline const QString seriesSummary = QStringLiteral("Datos_Challenge.txt");

// In the print folder
inline const QString uciResults = QStringLiteral("Clasificacion_General_Format_UCI.txt");
inline const QString prizesByTeam = QStringLiteral("Premis_Totals_cursa.txt");

// In the masters folder: what the spreadsheet program fills in
inline const QString uciPattern = QStringLiteral("UCI_Event_Results-Empty-sample.xlsx");
inline const QString startOrderPattern = QStringLiteral("Plantilla_TORV.xls");

// Of the installation
inline const QString mastersDatabase = QStringLiteral("masters.mdb");
inline const QString loadHistory = QStringLiteral("versio.txt"); ///< when masters were loaded; a race gets a copy
inline const QString printTitles = QStringLiteral("impresion General cursa.txt");
inline const QString mailSettings = QStringLiteral("direcciones.txt");
inline const QString livePage = QStringLiteral("ClasificacioWEB.htm");
inline const QString liveGeneralPage = QStringLiteral("GeneralWEB.htm");
inline const QString raceOfLivePage = QStringLiteral("cursaWEB.txt"); ///< its folder
inline const QString startTimes = QStringLiteral("TiemposSalida.txt"); ///< from the stopwatch to a time trial

}

namespace tables {

inline const QString riders = QStringLiteral("master");
inline const QString teams = QStringLiteral("equips");
inline const QString categories = QStringLiteral("categorias");
inline const QString placesAtLine = QStringLiteral("ordreALinia"); ///< of a whole event
inline const QString waitingForBibs = QStringLiteral("dorsalsEnEspera"); ///< at a track meeting
inline const QString manualBackup = QStringLiteral("copiaSeguridadMaster"); ///< of the riders
inline const QString automaticBackup = QStringLiteral("copiaSegAutomaticaMaster");

}
