#include "riders/list/list_menus.h"

#include "capture/texts.h"
#include "platform/machine/programs.h"
#include "printing/texts.h"
#include "riders/list/menus/menu_parts.h"
#include "riders/texts.h"
#include "setup/texts.h"

#include <algorithm>

namespace riders {

using namespace menus;

namespace {

// clang-format off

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
            caption += u' ' + entry.said();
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

QString MenuEntry::said(platform::Language language) const
{
    const auto* text = std::get_if<platform::Text>(&caption);
    return (text ? text->in(language) : std::get<QString>(caption)).simplified();
}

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
