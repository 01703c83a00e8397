#pragma once
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/grids/grid.h"
#include "platform/ui/windows/window.h"
#include "setup/categories/category_selection.h"
#include "track/reports/report.h"
#include "track/results/result_book.h"

namespace track {

/// A general classification of the meeting, of all riders or of one selection of categories.
class GeneralPanel : public QWidget {
public:
    /// `ranked` is called when the rows have changed.
    GeneralPanel(platform::Window& window, const ResultBook& book, std::function<void()> ranked);

    /// `ranked` are the riders of all categories.
    void display(const Tally& tally, const Standings& ranked);
    /// These lack what has changed since the others were displayed.
    bool isOutdatedBy(const Standings& ranked) const;
    /// The categories of that title, if any of them has ridden.
    void choose(const QString& title);
    /// The chosen categories, by what is stored.
    void rank();
    void takeFocus() { grid_->setFocus(); }

    int count() const { return rows_.rowCount(); }
    Report report(Layout layout) const;

private:
    const setup::CategoryEntry& chosen() const { return selections_[size_t(categories_->currentIndex())]; }

    const ResultBook& book_;
    std::function<void()> ranked_;
    const Tally* tally_ = &generalTotal();
    Standings displayed_; ///< of all categories
    setup::CategorySelection selections_; ///< the first one is everybody, without a title
    platform::Rows<Standing> rows_{{}};
    QLabel* heading_;
    platform::ChoiceBox* categories_;
    platform::Grid* grid_;
};

}
