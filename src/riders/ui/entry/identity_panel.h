#pragma once
#include "platform/ui/boxes/choice_box.h"
#include "riders/ui/entry/entry_panel.h"
#include "setup/ui/panels/panel.h"

class QPushButton;

namespace riders {

/// Who the rider is: bib, names, numbers, nation, category and sex.
class IdentityPanel : public EntryPanel {
public:
    IdentityPanel(const EntryBoxes& boxes, const EntryOffer& offer);

    void display(const RiderEntry& entry) override;
    void collect(Rider& rider) const override;

    /// What stands beside the bib.
    void addCommand(QPushButton* command);
    QPushButton* dniButton() const { return dni_; }
    platform::ChoiceBox* nation() const { return nation_; }
    platform::ChoiceBox* category() const { return category_; }
    platform::Options* sex() const { return sex_; }

private:
    void takeLonger(QLineEdit* box, const std::function<QString(const QString& typed)>& shortened);
    QString withOneNation(const QString& code) const;
    QPushButton* caseButton(int index, const QString& face);
    void showLengthsAndAge();

    const EntryBoxes& boxes_;
    const int year_; ///< in which the race is held
    QHBoxLayout* commands_;
    QWidget* lastCommand_; ///< for the Tab key; at first the box before it
    QPushButton* dni_;
    QLabel* licenceLength_;
    QLabel* age_;
    platform::ChoiceBox* nation_;
    platform::ChoiceBox* category_;
    platform::Options* sex_;
};

}
