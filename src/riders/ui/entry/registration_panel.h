#pragma once
#include "platform/ui/boxes/choice_box.h"
#include "riders/ui/entry/entry_panel.h"
#include "setup/ui/panels/panel.h"

class QCheckBox;
class QComboBox;

namespace riders {

/// As what the rider enters: with a licence or without, paid, pre-registered, not at the start.
class RegistrationPanel : public EntryPanel {
public:
    RegistrationPanel();

    void display(const RiderEntry& entry) override;
    void collect(Rider& rider) const override;

private:
    platform::Options* federated_;
    platform::Options* competition_;
    QCheckBox* paid_;
    QCheckBox* notStarted_;
    platform::ChoiceBox* preRegistered_;
    QComboBox* size_;
    Rider stored_;
};

}
