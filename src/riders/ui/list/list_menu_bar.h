#pragma once
#include "riders/list/list_menus.h"

#include <QMenuBar>

namespace riders {

/// The menus of the rider list, as their table has them.
class ListMenuBar : public QMenuBar {
    Q_OBJECT

public:
    /// In the place of those before.
    void build(const std::vector<MenuEntry>& menus);
    void display(const ListState& state);
    /// Opens the menu of this name at a point of the screen, unless it is closed at the moment.
    void popUp(const QString& name, QPoint at);

Q_SIGNALS:
    void chosen(const riders::MenuEntry& entry);

private:
    void fill(QWidget* menu, const std::vector<MenuEntry>& entries);

    std::vector<std::pair<MenuEntry, QAction*>> actions_;
};

}
