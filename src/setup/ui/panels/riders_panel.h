#pragma once
#include "setup/ui/panels/panel.h"

class QCheckBox;
class QPushButton;

namespace setup {

/// Who may ride, where riders are looked up, and how their points count.
class RidersPanel : public Panel {
public:
    explicit RidersPanel(common::Race& race);

    void display(const RaceEntries& entries, const Offer& offer) override;
    void collect(RaceEntries& entries) const override;

    /// Opens the table of categories.
    QPushButton* categoriesButton() const { return categories_; }

private:
    common::Race& race_;
    QPushButton* categories_;
    platform::Options* licences_;
    platform::ChoiceBox* master_;
    QCheckBox* under21_;
    QWidget* under21Line_;
    QCheckBox* withdrawn_;
    platform::Options* priority_;
    QWidget* priorityLine_;
};

}
