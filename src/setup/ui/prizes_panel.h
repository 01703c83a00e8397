#pragma once
#include "setup/prize_list.h"
#include "setup/ui/panel.h"

class QPushButton;

namespace setup {

/// What the race pays. Prizes are stored at once, they don't wait for the rest of the window.
class PrizesPanel : public Panel {
public:
    explicit PrizesPanel(std::shared_ptr<common::Race> race);

    void display(const RaceEntries& entries, const Offer& offer) override;
    void collect(RaceEntries&) const override { }

    /// The settings as the window shows them: the tables follow category and classifications.
    std::function<common::RegistreCursa()> settings;
    /// Opens the window of the saved sets of prizes.
    QPushButton* restoreButton() const { return restore_; }
    void showTotal();

protected:
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    void listTables();
    /// Counts from 0; -1 stands for all tables.
    void editChosen(int chosen);
    /// One after the other, until the operator leaves one without storing.
    void edit(std::vector<PrizeTable> tables);
    void storeSet();
    void takeUsualTables();

    std::shared_ptr<common::Race> race_;
    platform::ChoiceBox* tables_;
    QLabel* total_;
    QPushButton* restore_;
};

}
