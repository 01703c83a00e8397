#pragma once
#include "challenge/shared_prizes/shared_prizes.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/grids/grid.h"
#include "shell/ui/main/main_desk.h"

class QBoxLayout;

namespace platform {
class ChoiceBox;
}

namespace shell {

/// Adds up the prizes of races and challenges, one after the other, and prints who gets what.
class SharedPrizesWindow : public platform::Window {
public:
    SharedPrizesWindow(MainDesk& desk, QWidget* opener);

private:
    void buildStart(QBoxLayout* into);
    void buildClub(QBoxLayout* into);
    void buildRaces(QBoxLayout* into);
    void buildReports();
    void showRaces();

    void searchClub();
    void pickFromList();
    void calcula();
    void chooseRace();
    void chooseSeries();
    using Work = std::function<std::optional<QStringList>(const platform::Reached&)>;
    void add(const QString& title, const Work& work);

    void print(const platform::Text& title, const QString& file, const QStringList& lines);
    void exportWorkbook();
    void showPrizeList();
    void openClubList();

    MainDesk& desk_;
    const challenge::SharedPrizes prizes_;
    bool isOpen_ = false; ///< from "Calcular" on races are added
    bool bySponsor_ = false;
    std::vector<platform::EntryBox*> dates_; ///< first and last day
    platform::EntryBox* club_ = nullptr;
    platform::EntryBox* search_ = nullptr;
    platform::ChoiceBox* master_ = nullptr;
    platform::Rows<QString> races_;
    platform::Grid* grid_;
};

}
