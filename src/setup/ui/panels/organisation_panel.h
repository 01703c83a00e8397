#pragma once
#include "setup/ui/panels/panel.h"

namespace setup {

/// Who holds the race, where and when, and of which class it is.
class OrganisationPanel : public Panel {
public:
    explicit OrganisationPanel(const common::Installation& installation);

    void display(const RaceEntries& entries, const Offer& offer) override;
    void collect(RaceEntries& entries) const override;
    QWidget* boxOf(Field field) const override;

private:
    void listClasses();

    const common::Installation& installation_;
    platform::EntryBox* entity_;
    platform::EntryBox* licence_;
    platform::ChoiceBox* character_;
    platform::EntryBox* class_;
    QComboBox* classes_;
    platform::EntryBox* date_;
    platform::EntryBox* place_;
    platform::EntryBox* federation_;
};

}
