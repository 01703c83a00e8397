#pragma once
#include "results/shown_results.h"
#include "results/ui/result_columns.h"

#include <QStackedWidget>

namespace results {

/// The list of the classification window: riders or teams, in the colours that tell the general
/// classification from a special one or that of some categories.
class ResultGrids : public QStackedWidget {
public:
    /// `chosen` is called for Enter or a double click on a rider.
    ResultGrids(const common::Installation& installation, std::function<void(const racedata::Rider&)> chosen);

    /// From the top, with the focus.
    void display(const ShownResults& shown);
    /// Other columns of the same riders.
    void setView(const ShownResults& shown, ColumnView view);

    /// False when the list has nobody with this bib.
    bool goToBib(int bib);
    void goToFirst() { goTo(0); }
    void goToLast() { goTo(grid().model()->rowCount() - 1); }

private:
    platform::Grid& grid() const { return *static_cast<platform::Grid*>(currentWidget()); }
    void goTo(int row);
    platform::CellLook lookOf(const ShownResults& shown) const;

    const platform::CellLook usualLook_;
    platform::Rows<racedata::Rider> riders_{{}};
    platform::Rows<racedata::Team> teams_{{}};
    platform::Grid* riderGrid_;
    platform::Grid* teamGrid_;
};

}
