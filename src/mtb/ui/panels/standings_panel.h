#pragma once
#include "mtb/ui/console/desk.h"
#include "mtb/ui/panels/bib_box.h"
#include "platform/ui/grids/grid.h"
#include "setup/categories/category_selection.h"

class QTabBar;

namespace platform {
class ChoiceBox;
}

namespace mtb {

/// The right half of the console: the classification of the race, of a group or of categories, and on further tabs who
/// has not passed, who is not classified and who has withdrawn.
class StandingsPanel : public QWidget {
public:
    explicit StandingsPanel(Desk& desk);

    /// A last tab that covers the list until another one is chosen. It is there while it is offered.
    void addPage(const QString& caption, QWidget* page);
    void setPageOffered(bool offered);
    void openPage();

private:
    QWidget* rankingChoices();
    QWidget* withdrawals();
    void layOutColumns();
    void display();
    void showPage(bool shown);

    void show(const View& view);
    void chooseTab(int tab);
    void focusOnBibs(bool isWithdrawing);
    void chooseCategories(int index);
    void sortByColumn(int column);
    void search();

    void withdraw();
    void openRow(int row);
    void printWithdrawn();

    Desk& desk_;
    setup::CategorySelection selections_;
    platform::Rows<Rider> rows_{{}};
    QStringList orders_; ///< by column
    std::optional<std::pair<bool, common::RaceType>> layout_; ///< with thousandths, of a race of that type
    QTabBar* tabs_;
    QLabel* title_;
    QLabel* count_;
    platform::ChoiceBox* categories_;
    BibBox* withdrawing_;
    BibBox* sought_;
    platform::Grid* grid_;
    bool isWithdrawing_ = false; ///< the keys were in that box before the list was touched
    QLabel* finishing_;
    QWidget* rankingChoices_ = nullptr;
    QWidget* withdrawals_ = nullptr;
    QWidget* list_; ///< all below the tabs
    QWidget* page_ = nullptr;
};

}
