#include "riders/list/list_menus.h"

#include "platform/machine/programs.h"
#include "printing/texts.h"
#include "racedata/masters/licence_files.h"
#include "racedata/texts.h"
#include "riders/exchange/keyed_files.h"
#include "riders/exchange/rider_files.h"
#include "riders/teams/team_listings.h"
#include "riders/texts.h"
#include "road/texts.h"
#include "setup/texts.h"

#include <algorithm>

namespace riders {

namespace {

using C = ListAction;
using N = Needs;
using W = When;
using Entries = std::vector<MenuEntry>;

const MenuEntry line = {};

MenuEntry menu(const char* name, const QString& caption, When when, Entries entries, Needs needs = N::nothing)
{
    return {name, -1, caption, C::none, needs, when, {}, std::move(entries)};
}

MenuEntry with(MenuEntry::Subject subject, MenuEntry entry)
{
    entry.subject = std::move(subject);
    return entry;
}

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

/// The masters by kind of race take riders of the principal one.
Entries passesFromThePrincipal()
{
    Entries entries;
    for (const racedata::MasterTable& master : racedata::masterTables())
        if (master.table.startsWith("Master_"))
            entries.push_back({"subMasPass", int(entries.size()), master.title, C::passToMaster, N::riders, W::always, master.nom});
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

Entries filterEntries(const char* name, const ListSetting& setting)
{
    Entries entries;
    for (const ListFilter& filter : listFilters())
        if (std::string_view(filter.name) == name)
            entries.push_back(with(&filter, {filter.name, filter.index, captionOf(filter, setting), C::filter, filter.needsRider() ? N::ridersAndWholeList : N::wholeList, filter.when}));
    return entries;
}

MenuEntry editMenu(const ListSetting& setting)
{
    Entries searches;
    for (const ListSearch& search : listSearches())
        searches.push_back(with(&search, {"SubMenuEdicioBusqueda", int(searches.size()), search.caption, C::search}));
    Entries entries = {menu("MenuEdicioBusqueda", text::buscarPer, W::always, searches), line};
    std::ranges::copy(filterEntries("menuEdicioFiltro", setting), std::back_inserter(entries));
    entries.push_back(line);
    entries.push_back(menu("FilEsp", text::filtresEspecials, W::always, filterEntries("FilEsp2", setting)));
    std::ranges::copy(filterEntries("homes", setting), std::back_inserter(entries));
    return menu("menuEdicio", text::edicio, W::always, entries, N::chosenRace);
}

Entries markEntries(const char* name, const QString& column)
{
    Entries entries;
    for (const racedata::BulkMark& mark : racedata::bulkMarks(column))
        entries.push_back(with(mark, {name, mark.index, mark.caption, C::mark, N::riders, W::always, column}));
    return entries;
}

MenuEntry numberingMenu()
{
    return menu("MenuModifDorsalesCorrelativos", text::posarDorsalsCorrelatius, W::always, {
        with(numberings::all, {"SubMenuModifDorsales", 1, text::delDorsal1AlFinalCorrelatius, C::numberBibs}),
        with(numberings::fromHere, {"SubMenuModifDorsales", 2, text::correlatiusPartirDorsalPosicio, C::numberBibs}),
        with(numberings::clearFromHere, {"SubMenuModifDorsales", 3, text::totsDorsals0PartirPosicio, C::numberBibs}),
        with(numberings::fillFromHere, {"SubMenuModifDorsales", 4, text::correlatiusPartirDorsalPosicioNomes, C::numberBibs}),
        with(numberings::clearAll, {"SubMenuModifDorsales", 5, text::totsElsDorsalsA0, C::numberBibs}),
    });
}

MenuEntry specialMarksMenu(const ListSetting& setting)
{
    const auto names = setting.clas();
    return menu("MenuModifMarcarEsp", text::marcarDesmarcarClassificacionsEspecials, W::race, {
        {"MenuModifMarcarEsp1", 1, names[0], C::none, N::riders, W::clas1, {}, markEntries("SubMenuModifEsp1", "clas1")},
        {"MenuModifMarcarEsp1", 2, names[1], C::none, N::riders, W::clas2, {}, markEntries("SubMenuModifEsp2", "clas2")},
        {"MenuModifMarcarEsp1", 3, names[2], C::none, N::riders, W::clas3, {}, markEntries("SubMenuModifEsp3", "clas3")},
        {"MenuModifMarcarEsp1", 4, names[3], C::none, N::riders, W::clas4, {}, markEntries("SubMenuModifEsp4", "clas4")},
    }, N::wholeList);
}

MenuEntry riderMarksMenu()
{
    return menu("marcar", text::marcarDesmarcarCorredors, W::always, {
        with(bulk::markForTeams, {"marcar1", 0, text::marcarTotsCorredorsPuntuarEquips, C::bulkChange}),
        with(bulk::unmarkForTeams, {"marcar1", 1, text::desmarcarTotsMarcatsPuntuarEquips, C::bulkChange}),
        {"marcar1", 2, text::marcarCorredorsComoHaFederatsSegons, C::markFederated, N::riders, W::dayLicences},
        with(bulk::allFederated, {"marcar1", 3, text::marcarTotsCorredorsComFederats, C::bulkChange}),
        with(bulk::noneFederated, {"marcar1", 4, text::marcarTotsCorredorsComNoFederats, C::bulkChange}),
        with(bulk::federatedCompete, {"marcar1", 5, text::marcarFederatsCompeticioNoFederats, C::bulkChange}),
        with(bulk::allCompete, {"marcar1", 6, text::marcarTotsCorredorsComCompeticio, C::bulkChange}),
        with(bulk::allPopular, {"marcar1", 7, text::marcarTotsElsCorredoresComPopulars, C::bulkChange}),
        with(bulk::unmarkPreRegistered, {"marcar1", 8, text::desmarcarCorredorsPreinscrits, C::bulkChange}),
    });
}

MenuEntry teamSwapMenu()
{
    return menu("NacClub", text::intercambiarFederacioNacionalitatCamps, W::always, {
        {"NacClub1", 0, text::pasarLaNacionalitatAlCampClub, C::swapTeams},
        {"NacClub1", 1, text::pasarLaFederacioAlCampClub, C::swapTeams},
        {"NacClub1", 2, text::restituirElClub, C::swapTeams},
        {"NacClub1", 3, text::pasarLaNacionalitatAlCampPublicitat, C::swapTeams},
        {"NacClub1", 4, text::pasarLaFedercoAlCampPublicitat, C::swapTeams},
        {"NacClub1", 5, text::restituirLaPublicitat, C::swapTeams},
    });
}

MenuEntry specialChangesMenu(const ListSetting& setting)
{
    const bool isStartOrder = setting.isRace() && common::rules::startsApart.holdsFor(setting.kind);
    return menu("especials", text::activitatsEspecials, W::always, {
        menu("MenuModifordenar", text::ordenarInscripcioSegonsClassificacio, W::always, {
            with(&imports::startOrders[0], {"MenuModifordenar2", 0, text::loadOrderFile, C::importFile}),
            with(&imports::startOrders[1], {"MenuModifordenar2", 1, text::omplirCampOrdenSegonsClassificacio, C::importFile}),
            with(isStartOrder ? bulk::clearStartOrder : bulk::clearOrder, {"MenuModifordenar2", 2, text::posarElCampOrdenA0, C::bulkChange}),
        }),
        menu("menuPunts", text::clearRankings, W::always, {
            with(bulk::clearAllPoints, {"Command15", 0, text::clearAllPoints, C::bulkChange}),
            with(bulk::clearCupPoints, {"Command15", 1, text::clearCupPoints, C::bulkChange}),
            with(bulk::clearUciPlaces, {"Command15", 2, text::clearUciPlaces, C::bulkChange}),
        }),
        {"menuTempsSortida", -1, text::startOffsetsTitle, C::startOffsets, N::riders, W::race},
        with(bulk::nationFromUciCode, {"Command7", -1, text::nationFromUciCode, C::bulkChange}),
    });
}

MenuEntry modifyMenu(const ListSetting& setting)
{
    return menu("MenuModificar", text::modificar, W::always, {
        {"subMenuModif", 1, text::borrarElCorredorSeleccionat, C::deleteRiders, N::riders},
        {"subMenuModif", 2, text::editarElCorredorSeleccionat, C::editRider, N::ridersAndWholeList},
        {"subMenuModif", 3, text::canviarElDorsalDelCorredorSeleccionat, C::changeBib, N::riders},
        {"subMenuModif", 4, text::canviarLaCategoriaDelCorredorSeleccionat, C::changeCategory, N::ridersAndWholeList},
        {"subMenuModif", 5, text::canviarElNomUnClub, C::changeClub, N::ridersAndWholeList},
        {"subMenuModif", 6, text::canviarLaPublicitatUnClub, C::changeSponsor, N::ridersAndWholeList},
        with(bulk::deleteCategory, {"subMenuModif", 7, text::borrarTotsCorredorsCategoriaSeleccionat, C::bulkChange, N::ridersAndWholeList}),
        {"subMenuModif", 8, text::entrarCorredorNou, C::newRider, N::wholeList},
        line,
        numberingMenu(),
        specialMarksMenu(setting),
        menu("MenuModifMarcarCopas", text::marcarDesmarcarClassificacioCopes, W::always, markEntries("SubMenuModifCopes", "copa")),
        riderMarksMenu(),
        {"MenuModifCambiarCategories", -1, text::canviarPerCategories, C::changeWholeCategory, N::ridersAndWholeList},
        {"marcaCat", -1, text::cambiarCategoriaSegonsElCodiUci, C::categoryByBirth},
        with(bulk::deleteNotPreRegistered, {"BorraNoEqui", -1, text::borrarCorredorsNoPreInscrits, C::bulkChange}),
        line,
        {"clubPubli", -1, text::cambiarClubPerPublicitat, C::sponsorAsClub},
        with(&imports::sponsorsAsClubs, {"clubPubli2", -1, text::cambiarClubPublicitatDesdeFitxerTxt, C::importFile}),
        teamSwapMenu(),
        specialChangesMenu(setting),
        with(bulk::uciIdAsIdentity, {"uciDni", -1, text::posarUciIdLlocDni, C::bulkChange}),
        line,
        {"menu1", 0, text::compararNumeroLlicenciaMaster, C::compareLicence, N::riders, W::race},
        with(bulk::deleteRace(1), {"menu1", 1, text::borrarCorredorsDeLaPrimeraCursa, C::bulkChange, N::riders, W::repeatedCategories}),
        with(bulk::deleteRace(2), {"menu1", 2, text::borrarCorredorsDeLaSegonaCursa, C::bulkChange, N::riders, W::repeatedCategories}),
        with(bulk::deleteRace(3), {"menu1", 3, text::borrarCorredorsDeLaTerceraCursa, C::bulkChange, N::riders, W::repeatedCategories}),
        with(bulk::clearRaceNumbers, {"menu1", 4, text::posarTotsCorredors0NumeroCursa, C::bulkChange, N::riders, W::repeatedCategories}),
        line,
        {"menu2", -1, text::treurePuntsVkSegonsCategoriaAny, C::clearCupPointsOfYear},
        with(bulk::joinChildren, {"Menu3", -1, text::cambiaCategoriesInfantilsSegonsNormativa, C::bulkChange}),
        {"MenuModifdos", -1, text::particioDeCursa, C::splitRace, N::wholeList, W::race},
    });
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

MenuEntry directorsMenu()
{
    return menu("directors", text::directors, W::race, {
        {"directors1", 0, text::entradaDirectors, C::directors, N::nothing},
        {"directors1", 1, text::consultaDirectors, C::directors, N::nothing},
        {"directors1", 2, text::consultaMobilDirectors, C::directors, N::nothing},
    }, N::wholeList);
}

MenuEntry formatMenu()
{
    return menu("MenuFormato", text::format, W::always, {
        with(bulk::allCapitals, {"SubMenuFormatlLetres", 1, text::canviarTotesLesLletresAMajuscules, C::bulkChange}),
        with(bulk::allSmallLetters, {"SubMenuFormatlLetres", 2, text::canviarTotesLesLletresAMinuscules, C::bulkChange}),
        with(bulk::capitalsButFirstNames, {"SubMenuFormatlLetres", 3, text::canviarTotesLletresMajusculesNom, C::bulkChange}),
        with(bulk::abbreviateSponsors, {"SubMenuFormatlLetres", 4, text::recuperarAbreviaturaEquipsPerPublicitat, C::bulkChange}),
        with(bulk::abbreviateClubs, {"SubMenuFormatlLetres", 5, text::recuperarAbreviaturaEquipsPerClub, C::bulkChange}),
    });
}

// clang-format on

/// The master in which the riders of the race are looked up; its menu names it.
MenuEntry masterMenu(const ListSetting& setting)
{
    Entries entries = {
        {"subMasAct", 0, text::masterChallenge, C::chooseMaster, N::nothing, W::series, racedata::nameOfSeriesMaster}};
    int index = 0;
    constexpr int afterTheFederations = 7;
    for (const racedata::MasterTable& master : racedata::masterTables()) {
        if (++index == afterTheFederations) {
            entries.push_back(line);
            ++index;
        }
        entries.push_back({"subMasAct", index, master.title, C::chooseMaster, N::nothing, W::always, master.nom});
    }
    QString caption = text::actiu.trimmed();
    for (const MenuEntry& entry : entries)
        if (entry.about == setting.master)
            caption += u' ' + entry.caption.trimmed();
    return menu("Masteract", caption, W::race, entries);
}

/// Leaves out what this list has not, and the lines that then part nothing.
Entries offered(const Entries& entries, const ListSetting& setting)
{
    Entries result;
    for (MenuEntry entry : entries) {
        if (!holds(entry.when, setting) || (entry.isLine() && (result.empty() || result.back().isLine())))
            continue;
        const bool isMenu = entry.isMenu();
        entry.entries = offered(entry.entries, setting);
        if (isMenu && !entry.isMenu())
            continue;
        entry.caption = entry.caption.simplified();
        result.push_back(std::move(entry));
    }
    if (!result.empty() && result.back().isLine())
        result.pop_back();
    return result;
}

}

std::vector<MenuEntry> listMenus(const ListSetting& setting, const QStringList& categories)
{
    return offered({fileMenu(setting, categories), editMenu(setting), modifyMenu(setting), exchangeMenu(setting),
                       directorsMenu(), formatMenu(), masterMenu(setting)},
        setting);
}

// clang-format off
std::vector<ListTool> listTools(const ListSetting& setting)
{
    const auto button = [](int index, const QString& caption, ListAction action, Needs needs, const QString& about = {}) {
        return MenuEntry{"Toolbar1", index, caption, action, needs, W::always, about};
    };
    constexpr bool stays = true;
    return {
        {button(7, text::toolNew, C::newRider, N::wholeList), text::entradaRegistreDeDadesNou, "new"},
        {button(8, text::borrar, C::deleteRiders, N::riders), text::borrarRegistre, "delete"},
        {button(9, text::toolEdit, C::editRider, N::ridersAndWholeList), text::editarRegistre, "edit"},
        {button(10, text::dorsal, C::changeBib, setting.isRace() ? N::riders : N::ridersAndWholeList), text::modificarDorsal, nullptr, stays},
        {button(11, text::categoria, C::changeCategory, N::ridersAndWholeList), text::modificarCategoria, nullptr, stays},
        {button(12, text::transponder, C::changeTransponder, N::ridersAndWholeList), text::cambiarNumeroDeTransponder, nullptr, stays},
        {line},
        {button(2, {}, C::openMenu, N::riders, "menuimprimir"), text::impressioSegonsSeleccioPantalla, "print"},
        {button(3, {}, C::openMenu, N::riders, "menuimprimir33"), text::entresAUnModeEdicio, "listing"},
        {button(4, {}, C::openMenu, N::ridersAndWholeList, "menuWord"), text::posarInscripcioDocumentWord, "document"},
        {button(15, {}, platform::calculator().isEmpty() ? C::none : C::calculator, N::nothing), text::pocketCalculator, "calculator"},
        {line},
    };
}
// clang-format on

bool ListState::has(Needs needs) const
{
    if (marksSanctions && needs != N::nothingAtAll)
        return false;
    switch (needs) {
    case N::nothing:
    case N::nothingAtAll:
        break;
    case N::riders:
        return hasRiders;
    case N::wholeList:
        return !isFiltered;
    case N::ridersAndWholeList:
        return hasRiders && !isFiltered;
    case N::ridersAndClas1:
        return hasRiders && hasClas1;
    case N::chosenRace:
        return !awaitsRace && !isFiltered;
    }
    return true;
}

}
