#pragma once
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/grids/grid.h"
#include "platform/ui/windows/window.h"
#include "racedata/categories/category_table.h"

class QCheckBox;

namespace platform {
class EntryBox;
}

namespace setup {

/// Maintains the categories of riders of one database: of the masters, a race or a challenge.
/// What was changed is stored when another line is chosen and when the window closes.
class FormCategories : public platform::Window {
public:
    FormCategories(const QString& database, platform::Reply<> done, QWidget* opener);
    ~FormCategories() override;

protected:
    bool mayClose() override;

private:
    void layOut();
    void reload();
    void editFirst();
    void edit(int row);
    racedata::Category typed() const;
    /// False, with the reason at its box, when the line cannot be stored.
    bool store();
    void add();
    void removeUnnamed();

    platform::Database database_;
    platform::Reply<> done_;
    platform::Rows<racedata::Category> rows_;
    platform::Grid* grid_;
    platform::EntryBox* code_;
    platform::EntryBox* title_;
    platform::NumberBox* order_;
    platform::NumberBox* fromAge_;
    platform::NumberBox* toAge_;
    std::vector<std::pair<QCheckBox*, QString racedata::Category::*>> kinds_;
    racedata::Category edited_; ///< as it is stored; no id: none is chosen
};

}
