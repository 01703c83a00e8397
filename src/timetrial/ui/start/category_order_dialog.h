#pragma once
#include "common/ui/settings_window.h"
#include "platform/ui/grids/grid.h"
#include "timetrial/start/category_order.h"
#include "timetrial/ui/trial_dialog.h"

namespace timetrial {

/// Lets whole groups of categories start one after the other.
class CategoryOrderDialog : public common::SettingsWindow<CategoryOrder, TrialDialog> {
public:
    CategoryOrderDialog(Trial& trial, platform::Reply<QString> changed, QWidget* opener);

protected:
    CategoryOrder stored() override;
    CategoryOrder entered() override { return groups_; }

private:
    void addGroup();
    void showGroups(CategoryOrder groups);

    CategoryOrder groups_;
    platform::Rows<int> rows_; ///< places in `groups_`
};

}
