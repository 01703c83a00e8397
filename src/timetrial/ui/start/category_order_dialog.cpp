#include "timetrial/ui/start/category_order_dialog.h"

#include "capture/texts.h"
#include "common/texts.h"
#include "platform/texts.h"
#include "setup/ui/categories/pick_categories.h"
#include "timetrial/texts.h"

#include <numeric>

namespace timetrial {

using platform::Command;

CategoryOrderDialog::CategoryOrderDialog(Trial& trial, platform::Reply<QString> changed, QWidget* opener)
    : SettingsWindow("Frame13", text::ordenarLaSortidaPerCategories, trial, opener)
    , rows_({{text::orText, 3, Qt::AlignRight, [](int place) { return QString::number(place + 1); }},
          {text::triaLesCategoriesPrimeresEnSortir, 0, Qt::AlignLeft, [this](int place) {
               return size_t(place) < groups_.size() ? groups_[size_t(place)].codes().join(", ") : QString();
           }}})
{
    addAdvice(text::opcioOrdenaraCategoriesQualsevolSorteig);
    addWide(new platform::Grid("Label36"))->setRows(&rows_);
    showGroups(stored());
    begin(groups_);

    const auto preset = [this](Cup cup) {
        return [this, cup] { showGroups(categoryOrderOf(this->trial().race().installation().folders(), cup)); };
    };
    const auto forget = [this] {
        esborraOrdreCategories(this->trial().race());
        showGroups({});
        begin({});
    };
    addButton(Command("Command29", text::borrarEntrarDeNou, forget), Role::danger);
    addButton(Command("Command27(0)", text::triaCategories, [this] { addGroup(); }).when([this] {
        return groups_.size() < mostCategoryGroups;
    }),
        Role::aside)
        ->setFocus();
    addButton(Command("Command48(0)", text::cupTarvenca, preset(Cup::tarvenca)), Role::aside);
    addButton(Command("Command48(1)", text::cupOfSpain, preset(Cup::espanya)), Role::aside);
    addLeave("Command28(0)", text::cancelar);
    const auto accept = [this, changed = std::move(changed)] {
        const auto seen = mayReplaceStarts();
        if (!seen)
            return;
        changed(ordenaPerCategories(this->trial(), groups_, *seen));
        closeStored();
    };
    addButton(Command("Command28(1)", text::continuar, accept), Role::main);
    resize(820, 620);
}

CategoryOrder CategoryOrderDialog::stored()
{
    return categoryOrderOf(trial().race());
}

void CategoryOrderDialog::addGroup()
{
    setup::pickCategories(this, trial().race().database(), {}, {this, [this](const common::CategorySet& picked) {
                                                                    CategoryOrder groups = groups_;
                                                                    appendGroup(groups, picked);
                                                                    showGroups(std::move(groups));
                                                                }});
}

void CategoryOrderDialog::showGroups(CategoryOrder groups)
{
    groups_ = std::move(groups);
    std::vector<int> places(groups_.size());
    std::iota(places.begin(), places.end(), 0);
    rows_.show(std::move(places));
    commands().refresh();
}

}
