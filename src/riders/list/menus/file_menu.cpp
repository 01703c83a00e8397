#include "riders/list/menus/menu_parts.h"

#include "common/texts.h"
#include "printing/texts.h"
#include "racedata/masters/licence_files.h"
#include "racedata/texts.h"
#include "riders/exchange/keyed_files.h"
#include "riders/teams/team_listings.h"
#include "riders/texts.h"

namespace riders::menus {

namespace {

/// Many entries say for which master they work.
QString masterOf(const ListSetting& setting)
{
    return " - " + setting.master;
}

/// New riders and bibs go to this computer's masters, also where the race looks into that of its series.
QString generalMasterOf(const ListSetting& setting)
{
    return setting.hasSeriesMaster() ? " - " + racedata::masterTables().front().nom : masterOf(setting);
}

/// These texts speak of the principal master.
QString ofThisMaster(const platform::Text& caption, const ListSetting& setting)
{
    const QString principal = text::masterPrincipal.trimmed(), title = titleOfMaster(setting.master);
    return title == principal ? QString(caption) : QString(caption).replace(principal, title, Qt::CaseInsensitive);
}

/// The entry that lists who takes part in special classification 1.
QString scoringCaption(const ListSetting& setting)
{
    const QString name = setting.clas()[0];
    return name.isEmpty() ? text::marcarPuntuenClas1.trimmed() : text::marcarElsQuePuntuen.trimmed() + u' ' + name;
}

// clang-format off

/// The words of the race categories by their places; some of them have no riders of their own.
MenuEntry categoriesMenu(const QStringList& categories)
{
    const QList<int> withoutRiders = {1, 10, 11, 12, 13, 14, 15, 16, 20};
    Entries entries;
    for (int place = 1; place <= int(categories.size()); ++place)
        if (!withoutRiders.contains(place))
            entries.push_back({"SubmenuMaster", place, categories[place - 1], C::showCategories, N::wholeList, W::master, categories[place - 1]});
    return menu("MenuSeleccionarMaster", text::seleccionarLaTaulaDelMaster, W::masterWithCategories, entries, N::wholeList);
}

Entries updatesOfThePrincipal()
{
    Entries entries;
    int index = 1;
    for (const racedata::MasterTable& master : racedata::masterTables())
        if (master.table != racedata::principalMaster)
            entries.push_back({"actualM", ++index, text::updateFromMaster.with(master.title.trimmed()), C::mergeMaster, N::wholeList, W::always, master.nom});
    return entries;
}

/// Only where a file fills the master.
MenuEntry loadEntry(const ListSetting& setting)
{
    if (!racedata::licenceSource(setting.table))
        return line;
    return {"MenuActualitzarMaster2", -1, text::updateMaster.with(setting.table), C::loadMaster, N::wholeList, W::masterOther};
}

/// The same listings in the editor and in the word processor.
Entries listings(const char* name, ListAction riders, ListAction teams, const ListSetting& setting)
{
    return {
        {name, 0, text::edicioMaster, riders, N::riders, W::master},
        {name, 0, text::edicioInscripcio, riders, N::riders, W::race},
        {name, 1, text::edicioInscripcioComprimida, riders},
        {name, 2, text::inscripcioPerEquips, riders, N::riders, W::race},
        {name, 3, text::imprimirInscripcioFormatUci, riders, N::riders, W::race},
        {name, 4, text::numeroCorredorsPerEquip, teams, N::riders, W::race, teamCountsFile},
        {name, 5, text::inscripcioDirectorsEsportius, teams, N::riders, W::race, directorsFile},
        {name, 6, text::mobilDirectorsEsportius, teams, N::riders, W::race, phonesFile},
        {name, 7, text::impresionConNumeroDeTransponder, riders, N::riders, W::race},
        {name, 8, text::edicioInscripcioCorredorsFederadsMarcats, riders, N::riders, W::dayLicences},
        {name, 9, text::edicioInscripcioPreInscritsMarcats, riders},
        {name, 10, text::edicioInscripcioPuntsUciRanking, riders},
        {name, 11, text::edicioInscripcioFederatsTallaPagat, riders},
        {name, 12, scoringCaption(setting), riders, N::ridersAndClas1},
        {name, 13, text::filtrarNumeroDeCorredorsPerCategoria, riders},
    };
}

Entries editorListings(const ListSetting& setting)
{
    Entries entries = listings("SupMenuEdicio", C::editRiders, C::editTeams, setting);
    const auto phones = std::ranges::find(entries, phonesFile, &MenuEntry::about);
    entries.insert(phones + 1, {"Subespecials", -1, text::cupTeamEntries, C::cupEntries, N::riders, W::race});
    entries.push_back({"SupMenuEdicio", 14, text::compararNomsInscripcioRankingUci, C::editRiders, N::riders});
    return entries;
}

MenuEntry upkeepMenu(const ListSetting& setting)
{
    return menu("menuManteniment", setting.isRace() ? text::mantenimentInscripcio : text::mantenimentMaster1787, W::always, {
        {"actualM3", 1, text::crearCopiaSeguretatInscripcio, C::backup, N::riders, W::race},
        {"actualM3", 2, text::recuperarCopiaSeguretatInscripcio, C::restore, N::nothing, W::race},
        {"actualM3", 3, text::recuperarCopiaSeguretatAutomatica, C::restoreAutomatic, N::nothing, W::race},
        {"actualM3", 4, text::borrarTotaLaInscripcio, C::empty, N::riders, W::race},
        {"actualM3", 1, ofThisMaster(text::crearCopiaDeSeguretatMasterPrincipal, setting), C::backup, N::riders, W::masterWithBackups},
        {"actualM3", 2, ofThisMaster(text::recuperarCopiaDeSeguretatMasterPrincipal, setting), C::restore, N::nothing, W::masterWithBackups},
        {"actualM3", 3, ofThisMaster(text::recuperarCopiaSeguretatAutomaticaMaster, setting), C::restoreAutomatic, N::nothing, W::masterWithBackups},
        {"actualM3", 4, text::borrarTotElMaster, C::empty, N::riders, W::master},
    });
}

MenuEntry printMenu(const ListSetting& setting)
{
    return menu("menuimprimir", text::imprimir, W::always, {
        {"supmenuimpresion", 0, text::imprimirMaster, C::printRiders, N::riders, W::master},
        {"supmenuimpresion", 1, text::impresioMasterComprimida, C::printRiders, N::riders, W::master},
        {"supmenuimpresion", 0, text::imprimirInscripcio, C::printRiders, N::riders, W::race},
        {"supmenuimpresion", 1, text::imprimirNscripcioComprimida, C::printRiders, N::riders, W::race},
        {"supmenuimpresion", 2, text::imprimirInscripcioPerEquips, C::printRiders, N::riders, W::race},
        {"supmenuimpresion", 3, text::imprimirInscripcioFormatUci, C::printRiders, N::riders, W::race},
        {"supmenuimpresion", 4, text::numeroCorredorsPerEquip, C::printTeams, N::riders, W::race, teamCountsFile},
        {"supmenuimpresion", 5, text::inscripcioDirectorsEsportius, C::printTeams, N::riders, W::race, directorsFile},
        {"supmenuimpresion", 6, text::mobilDirectoresEsportius, C::printTeams, N::riders, W::race, phonesFile},
        {"supmenuimpresion", 7, text::impresionConNumeroDeTransponder, C::printRiders, N::riders, W::race},
        {"supmenuimpresion", 8, text::impresioInscripcioCorredorsFederads, C::printRiders, N::riders, W::dayLicences},
        {"supmenuimpresion", 9, text::impresioInscripcioPreInscritsMarcats, C::printRiders},
        {"supmenuimpresion", 10, text::edicioInscripcioPuntsUciRanking, C::printRiders},
        {"supmenuimpresion", 11, text::edicioInscripcioFederatsTallaPagat, C::printRiders},
        {"supmenuimpresion", 12, scoringCaption(setting), C::printRiders, N::ridersAndClas1},
        {"supmenuimpresion", 13, text::filtrarNumeroDeCorredorsPerCategoria, C::printRiders},
    });
}

MenuEntry printoutMenu()
{
    return menu("menuacces", text::imprimirAmbAccess, W::always, {
        {"SupMenuacces", 1, text::accessMaster, C::printout, N::riders, W::master},
        {"SupMenuacces", 2, text::accessMasterComprimit, C::printout, N::riders, W::master},
        {"SupMenuacces", 3, text::accessMasterPerEquips, C::printout, N::riders, W::master},
        {"SupMenuacces", 1, text::accessInscripcio, C::printout, N::riders, W::race},
        {"SupMenuacces", 2, text::accessInscripcioComprimida, C::printout, N::riders, W::race},
        {"SupMenuacces", 3, text::accessInscripcioPerEquips, C::printout, N::riders, W::race},
        {"SupMenuacces", 4, text::accessQuadrantDeDorsals, C::printout},
        {"SupMenuacces", 5, text::accessControlDeSignatures, C::printout},
        {"SupMenuacces", 6, text::signaturesWithBarCodes, C::printout},
    });
}

MenuEntry workbookMenu()
{
    return menu("menuEXCEL", text::extreureFullExcel, W::always, {
        {"submenuEXCEL", 0, text::extreureFullExcelTotsCamps, C::workbook},
        {"submenuEXCEL", 1, text::extreureFullExcelAmbFormat, C::workbook},
        {"submenuEXCEL", 2, text::extreureFullExcelEnFormatTorv, C::workbook},
        {"submenuEXCEL", 3, text::extreureFullExcelPuntsUciOrdre, C::workbook},
        {"submenuEXCEL", 4, text::extreureFullExcelFormatUci, C::workbook},
        line,
        {"submenuEXCEL", 6, text::extraureExcelPerRaceresult, C::workbook},
    });
}

}

MenuEntry fileMenu(const ListSetting& setting, const QStringList& categories)
{
    const bool ofSeries = !setting.isRace() && setting.hasSeriesMaster();
    return menu("MenuArchivo", text::arxiu, W::always, {
        categoriesMenu(categories),
        line,
        {"menuActualitzar", -1, text::passarCorredorsDeLaInscripcio.trimmed() + generalMasterOf(setting), C::keepNewRiders, N::riders, W::race},
        {"menuActualitzar2", -1, text::comprovarDadesDniEntreInscripcio.trimmed() + masterOf(setting), C::compareData, N::riders, W::race},
        {"menuActualitzar2", -1, text::comprobarDadesEntreMasterPrincipal.trimmed() + masterOf(setting), C::compareData, N::riders, W::masterOther},
        {"menuActualitzar2b2", -1, text::comprovarDadesEntreInscripcioDni, C::compareData, N::riders, W::series, racedata::nameOfSeriesMaster},
        {"menuActualitzar3", -1, ofSeries ? text::comprovarDorsalsEntreMasterChallenge.trimmed() : text::comprovarDorsalsEntreInscripcioMaster.trimmed() + generalMasterOf(setting), C::compareBibs, N::riders, setting.isRace() ? W::race : W::masterOther},
        menu("MenuActualitzarMaster", text::actualitzarMasterPrincipal, W::masterPrincipal, updatesOfThePrincipal()),
        loadEntry(setting),
        upkeepMenu(setting),
        line,
        printMenu(setting),
        {"Command17", -1, text::modificarCapsalImpresio, C::pageHeader, N::nothing},
        menu("menuimprimir33", setting.isRace() ? text::editarInscripcio : text::editarMaster, W::always, editorListings(setting)),
        menu("menuWord", text::wordInscripcio, W::always, listings("SupMenuWord", C::wordRiders, C::wordTeams, setting), N::wholeList),
        printoutMenu(),
        workbookMenu(),
        line,
        with(bulk::liftSanctions, {"SepMenuSAncio1", -1, text::borrarTotsElsSancionats, C::bulkChange, N::nothingAtAll, W::masterWithSanctions}),
        with(&imports::sanctions, {"SepMenuSAncio", -1, text::carregarFitxerSancionats, C::importFile, N::nothingAtAll, W::masterWithSanctions}),
        line,
        {"SubMenuDorsal", -1, text::comprobarFullsDeSortida, C::startControl, N::riders, W::race},
        with(bulk::keepCupCategories, {"Macros1", 0, text::executarMacroAccessCopa, C::bulkChange}),
        line,
        {"MenuSortir", -1, text::sortida, C::leave, N::nothingAtAll},
    }, N::nothingAtAll);
}

// clang-format on

}
