#include "riders/ui/list/pick_provinces.h"

#include "common/values/names.h"
#include "platform/ui/windows/tick_window.h"
#include "riders/texts.h"
#include "setup/texts.h"

#include <algorithm>

namespace riders {

void pickProvinces(
    QWidget* opener, const platform::Database& database, const QString& table, platform::Reply<QStringList> picked)
{
    auto provinces
        = database.read("SELECT DISTINCT federacio FROM " + platform::quotedName(table) + " WHERE federacio<>''", {},
            [](const platform::Row& row) { return row.text(0); });
    std::sort(provinces.begin(), provinces.end(),
        [](const QString& a, const QString& b) { return common::nameKey(a) < common::nameKey(b); });
    std::vector<platform::TickGrid::Line> lines;
    for (const QString& province : provinces)
        lines.push_back({{province}});

    auto* list = new platform::TickGrid(
        "ComboCategories", platform::TickGrid::Ticks::several, {{text::federacio, 0, Qt::AlignLeft}});
    auto* window = new platform::TickWindow("FormTriaProvincia", opener, list);
    window->setTitle(text::triaLaProvincia);
    window->ask(text::triaProvincaiVulguisFiltre);
    list->show(std::move(lines));
    window->accepted = [list, picked] {
        QStringList chosen;
        for (const int row : list->ticked())
            chosen.append(list->lines()[size_t(row)].cells.first());
        picked(chosen);
    };
    platform::Window::open(window);
}

}
