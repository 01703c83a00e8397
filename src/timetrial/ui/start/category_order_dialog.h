#pragma once
#include "platform/ui/grids/grid.h"
#include "timetrial/start/category_order.h"
#include "timetrial/ui/trial_dialog.h"

namespace timetrial {

/// Lets whole groups of categories start one after the other.
class CategoryOrderDialog : public TrialDialog {
public:
    CategoryOrderDialog(Trial& trial, QWidget* opener);

private:
    void addGroup();
    void showGroups(CategoryOrder groups);

    CategoryOrder groups_;
    platform::Rows<int> rows_; ///< places in `groups_`
};

}
