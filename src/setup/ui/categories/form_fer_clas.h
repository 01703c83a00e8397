#pragma once
#include "common/ui/settings_window.h"
#include "platform/ui/grids/tick_grid.h"
#include "setup/categories/category_selection.h"

namespace setup {

/// Whose category selection is chosen.
struct SelectionOwner {
    SelectionFiles files;
    QString category; ///< word of the kind of race: for these the selection can become the preset
    QString title; ///< of the race; empty for a challenge
    bool isChallenge = false;
    bool printsBasque = false; ///< titles are then typed in two languages

    static SelectionOwner race(const common::Race& race);
};

/// Which category sets are classified after the general classification, and under which titles.
class FormFerClas : public common::SettingsWindow<CategorySelection, platform::Window> {
public:
    FormFerClas(std::shared_ptr<common::Race> race, platform::Reply<> done, QWidget* opener);
    /// For a challenge: `database` holds the categories, and must outlive the window.
    FormFerClas(const platform::Database& database, SelectionOwner owner, platform::Reply<> done, QWidget* opener);

protected:
    CategorySelection stored() override;
    /// Those that are ticked.
    CategorySelection entered() override;

private:
    void layOut();
    void show(const CategorySelection& selection);

    void create();
    void add(const common::CategorySet& categories);
    void restore();
    void storeAsPreset();
    void accept();

    std::shared_ptr<common::Race> race_;
    const platform::Database& database_;
    SelectionOwner owner_;
    platform::Reply<> done_;
    CategorySelection selection_;
    platform::TickGrid* list_;
};

}
