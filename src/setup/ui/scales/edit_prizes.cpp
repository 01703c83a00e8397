#include "setup/ui/scales/edit_prizes.h"

#include "setup/ui/scales/datos_puntos.h"

#include <numeric>

namespace setup {

void editPrizes(QWidget* opener, const PrizeFolder& where, std::vector<size_t> tables, platform::Reply<> done)
{
    const auto list = PrizeList::read(where.folder);
    if (tables.empty() || !list || tables.front() >= list->taules.size())
        return done();
    const PrizeTable table = list->taules[tables.front()];
    tables.erase(tables.begin());
    const auto next = [=](const std::optional<ScaleSheet>& sheet) {
        if (!sheet)
            return done();
        replaceTable(where.folder, table, sheet->taula);
        editPrizes(opener, where, tables, done);
    };
    ScaleTask task = prizeTask(where.folder, table, where.whose, where.categories, where.ofChallenge);
    task.raceCategory = where.raceCategory;
    platform::Window::open(new Datos_Puntos(std::move(task), {opener, next}, opener));
}

void editAllPrizes(QWidget* opener, const PrizeFolder& where, platform::Reply<> done)
{
    const auto list = PrizeList::read(where.folder);
    std::vector<size_t> all(list ? list->taules.size() : 0);
    std::iota(all.begin(), all.end(), size_t(0));
    editPrizes(opener, where, all, done);
}

}
