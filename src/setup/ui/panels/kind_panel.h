#pragma once
#include "setup/ui/panels/panel.h"

class QCheckBox;
class QPushButton;

namespace setup {

/// What kind of race it is.
class KindPanel : public Panel {
public:
    KindPanel(const common::Installation& installation, const QString& title);

    void display(const RaceEntries& entries, const Offer& offer) override;
    void collect(RaceEntries& entries) const override;

    QPushButton* tieBreaksButton() const { return tieBreaks_; }
    /// Stored at once, see desaProleg().
    std::function<void(bool)> prologueChanged;

private:
    platform::ChoiceBox* category_;
    platform::ChoiceBox* type_;
    platform::Options* course_;
    QCheckBox* prologue_;
    QWidget* prologueLine_;
    QCheckBox* withoutBonuses_;
    QCheckBox* sectorPoints_;
    QPushButton* tieBreaks_;
};

}
