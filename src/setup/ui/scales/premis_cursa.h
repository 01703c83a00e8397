#pragma once
#include "common/ui/side_window.h"
#include "platform/ui/grids/grid.h"
#include "setup/ui/scales/edit_prizes.h"

namespace setup {

/// What a race pays: its prize tables and their sum. What is entered here is stored at once.
class PremisCursa : public common::SideWindow {
public:
    PremisCursa(std::shared_ptr<common::Race> race, platform::Reply<> done, QWidget* opener);

private:
    void refresh();
    PrizeFolder folder() const;
    void saveSet();
    void takeUsual();

    /// A table and all that it pays.
    struct Line {
        PrizeTable table;
        double total = 0;
    };
    platform::Rows<Line> tables_;
    platform::Grid* grid_;
};

}
