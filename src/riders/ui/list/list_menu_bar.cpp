#include "riders/ui/list/list_menu_bar.h"

#include "platform/ui/window.h"

namespace riders {

using platform::named;

void ListMenuBar::build(const std::vector<MenuEntry>& menus)
{
    // Only later: this may be the work of one of them.
    for (QAction* old : actions())
        old->menu()->deleteLater();
    clear();
    actions_.clear();
    fill(this, menus);
}

void ListMenuBar::fill(QWidget* menu, const std::vector<MenuEntry>& entries)
{
    for (const MenuEntry& entry : entries) {
        if (entry.isLine()) {
            menu->addAction(QString())->setSeparator(true);
        } else if (entry.isMenu()) {
            auto* within = named(new QMenu(entry.caption, menu), entry.name, entry.index);
            fill(within, entry.entries);
            menu->addAction(within->menuAction());
            actions_.emplace_back(entry, within->menuAction());
        } else {
            QAction* action = named(menu->addAction(entry.caption), entry.name, entry.index);
            connect(action, &QAction::triggered, this, [this, entry] { Q_EMIT chosen(entry); });
            actions_.emplace_back(entry, action);
        }
    }
}

void ListMenuBar::display(const ListState& state)
{
    for (const auto& [entry, action] : actions_)
        action->setEnabled(entry.isOpen(state));
}

void ListMenuBar::popUp(const QString& name, QPoint at)
{
    for (const auto& [entry, action] : actions_)
        if (name == entry.name && action->isEnabled())
            action->menu()->popup(at);
}

}
