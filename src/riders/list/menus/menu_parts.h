#pragma once
#include "riders/list/list_menus.h"

/// The menus of the rider list as tables, the large ones in a file of their own, and what they are written with.
namespace riders::menus {

using C = ListAction;
using N = Needs;
using W = When;
using Entries = std::vector<MenuEntry>;

MenuEntry fileMenu(const ListSetting& setting, const QStringList& categories);
MenuEntry modifyMenu(const ListSetting& setting);
MenuEntry exchangeMenu(const ListSetting& setting);

inline const MenuEntry line = {};

inline MenuEntry menu(const char* name, const QString& caption, When when, Entries entries, Needs needs = N::nothing)
{
    return {name, -1, caption, C::none, needs, when, {}, std::move(entries)};
}

inline MenuEntry with(MenuEntry::Subject subject, MenuEntry entry)
{
    entry.subject = std::move(subject);
    return entry;
}

}
