#include "riders/list/menus/menu_parts.h"

#include "riders/exchange/keyed_files.h"
#include "riders/exchange/rider_files.h"
#include "riders/texts.h"

namespace riders::menus {

// clang-format off

namespace {

/// The masters by kind of race take riders of the principal one.
Entries passesFromThePrincipal()
{
    Entries entries;
    for (const racedata::MasterTable& master : racedata::masterTables())
        if (master.table.startsWith("Master_"))
            entries.push_back({"subMasPass", int(entries.size()), master.title, C::passToMaster, N::riders, W::always, master.nom});
    return entries;
}

MenuEntry exportMenu(const ListSetting& setting)
{
    return menu("MenuExportar", text::exportarDadesFormatTxtTaulaAccess, W::always, {
        menu("subMenuExportar1", setting.isRace() ? text::exportarCopiaInscripcioTxt : text::exportarUnaCopiaDelMaster, W::always, {
            {"extxt", 0, text::crearCopiaInscripcioTotalTxt, C::exportTextCopy},
            {"extxt", 1, text::crearCopiaInscripcioTxt1, C::exportTextCopy},
            {"extxt", 2, text::crearCopiaInscripcioTxt2, C::exportTextCopy},
            {"extxt", 3, text::crearCopiaInscripcioTxt3, C::exportTextCopy},
            {"extxt", 4, text::crearCopiaInscripcioTxt4, C::exportTextCopy},
            {"extxt", 5, text::crearCopiaInscripcioTxtSolsFederads, C::exportTextCopy},
            {"extxt", 6, text::crearCopiaInscripcioTxtSolsNo, C::exportTextCopy},
            {"extxt", 7, text::crearCopiaInscripcioTxtSolsCompeticio, C::exportTextCopy},
            {"extxt", 8, text::crearCopiaInscripcioTxtSolsPopulars, C::exportTextCopy},
        }),
        {"subMenuExportar2", -1, text::exportarBaseDeDadesMdb, C::exportDatabase},
        {"Command28", -1, text::exportTransponders, C::exportTransponders},
    });
}

MenuEntry importMenu(const ListSetting& setting)
{
    return menu("MenuImportar", text::importarDadesFormatTxtTaulaAccess, W::always, {
        with(&imports::textCopy, {"subMenuImportar", -1, setting.isRace() ? text::importarCopiaInscripcioTxt : text::importarCopiaDelMasterEnTxt, C::importFile, N::nothing}),
        {"subMenuImportar22", -1, text::recuperarInscripcioCursaTaulaAccess, C::importOtherRace, N::wholeList, W::race},
        {"Command19", -1, text::importRegistration, C::importRegistration, N::wholeList},
        with(&imports::oldFile, {"subMenuImportarDOS", -1, text::importOldFile, C::importFile, N::wholeList}),
    });
}

MenuEntry identityListsMenu()
{
    return menu("SepMenullistatPrin", text::carregarLlistatsTxtDniSInscriurels, W::race, {
        with(&imports::identityLists[0], {"SepMenullistat", 0, text::importarLlistatTxtDniS, C::importFile, N::nothing}),
        with(&imports::identityLists[1], {"SepMenullistat", 1, text::importarLlistatTxtDorsalS, C::importFile, N::nothing}),
        with(&imports::identityLists[2], {"SepMenullistat", 2, text::importarLlistatTxtDniSClub, C::importFile, N::nothing}),
        with(&imports::identityLists[3], {"SepMenullistat", 3, text::importarLlistatTxtDorsalClubPublicidad, C::importFile, N::nothing}),
        with(&imports::identityLists[4], {"SepMenullistat", 4, text::importarLlistatTxtDniSTalla, C::importFile, N::nothing}),
    });
}

MenuEntry markImportsMenu()
{
    return menu("Clasesp", text::inportarClassificacionsEspecials, W::always, {
        with(&imports::specialMarks[0], {"Clasesp1", 0, text::clas1, C::importFile}),
        with(&imports::specialMarks[1], {"Clasesp1", 1, text::clas2, C::importFile}),
        with(&imports::specialMarks[2], {"Clasesp1", 2, text::clas3, C::importFile}),
        with(&imports::specialMarks[3], {"Clasesp1", 3, text::clas4, C::importFile}),
    });
}

}

MenuEntry exchangeMenu(const ListSetting& setting)
{
    const bool stages = setting.record.isStageRace();
    return menu("impEx", text::importarExportar, W::always, {
        exportMenu(setting),
        importMenu(setting),
        line,
        {"subMenuImportar3", -1, stages ? text::recuperarTotMasterVolta : text::recuperarTotMasterChallenge, C::importSeriesMaster, N::wholeList, W::series},
        line,
        {"subMenuImportar333", -1, text::crearFullaExcelCBrunvelCopias, C::workbookToEdit, N::wholeList, W::race},
        with(&imports::workbook, {"subMenuImportar334", -1, text::recuperarDadesFullaExcelCBrunvel, C::importFile, N::wholeList, W::race}),
        line,
        {"subMenuImportar335", -1, text::exportarFitxerDorsalDniDorsalDni, C::exportBibs},
        with(&imports::bibs, {"subMenuImportar336", -1, text::importarFitxerDorsalDniDorsalDni, C::importFile}),
        line,
        {"SepMenullistat1", -1, text::exportarClubsPublicitatsFitxer, C::exportSponsors},
        with(&imports::sponsorsOfClubs, {"SepMenullistat2", -1, text::importarClubsIPublicitatsUnFitxer, C::importFile}),
        line,
        identityListsMenu(),
        line,
        {"SepMenullistat3", -1, text::exportarLlistatDniSCorredorsMarcats, C::exportTeamMarks, N::riders, W::teamMarks},
        with(&imports::teamMarks, {"marcaequips", -1, text::marcarCorredorsEquipMitjantLlistatDni, C::importFile, N::riders, W::teamMarks}),
        with(&imports::scoringClubs, {"subMenuImportar337", -1, text::marcarCorredorsPuntuenEquipsSegonsFitxer, C::importFile, N::riders, W::teamMarksOfSeries}),
        line,
        with(&imports::transpondersByBib, {"SubMenuTrans", -1, text::importarNumeroTranspondersSegonsDorsal, C::importFile}),
        with(&imports::transpondersByIdentity, {"SubMenuTrans2", -1, text::importarNumeroTranspondersSegonsDniDni, C::importFile}),
        line,
        {"pegar", -1, text::ampegarDadesCopiadesAnteriormentFull, C::paste, N::nothing},
        with(&imports::preRegisteredList, {"Preins", -1, text::importarLlistatDniSCorredorsPre, C::importFile}),
        line,
        markImportsMenu(),
        menu("master", text::traspasarCorredorsSeleccionatsMaster, W::masterPrincipal, passesFromThePrincipal(), N::riders),
        with(&imports::transponderCredits, {"caducitat", -1, text::posarDataDeCaducitatAlsTranponders, C::importFile}),
        with(&imports::preRegisteredCsv, {"Preinscrits", -1, text::importaFitxerCsvCorredorsPreinscrits, C::importFile}),
        with(&imports::rankings[0], {"puntsUCI", 0, text::importarCsvPuntsRankingUciXc, C::importFile}),
        with(&imports::rankings[1], {"puntsUCI", 1, text::importarCsvPuntsRankingUciMaratho, C::importFile}),
        with(&imports::rankings[2], {"puntsUCI", 2, text::importarCsvPuntsRankingTorv, C::importFile}),
        with(&imports::rankings[3], {"puntsUCI", 3, text::importarCsvPuntsCopaTarvencaBtt, C::importFile}),
        with(&imports::rankings[4], {"puntsUCI", 4, text::importarCsvCodiUciIdSegons, C::importFile}),
        with(&imports::rankings[5], {"puntsUCI", 5, text::importarCsvDniSegonsCodiUci, C::importFile}),
        with(&imports::activeTransponders, {"imptrans", -1, text::importarLlistatDeTranspondersActius, C::importFile}),
    });
}

// clang-format on

}
