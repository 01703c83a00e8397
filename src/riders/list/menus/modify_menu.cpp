#include "riders/list/menus/menu_parts.h"

#include "riders/exchange/keyed_files.h"
#include "riders/texts.h"

namespace riders::menus {

// clang-format off

namespace {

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
        menu("MenuModifMarcarCopas", text::marcarDesmarcarClassificacioCopes, W::cupMarks, markEntries("SubMenuModifCopes", "copa")),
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

// clang-format on

}
