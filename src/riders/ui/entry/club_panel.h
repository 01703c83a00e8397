#pragma once
#include "riders/ui/entry/entry_panel.h"

class QComboBox;
class QLabel;
class QPushButton;

namespace riders {

/// For whom the rider rides, and how he is reached.
class ClubPanel : public EntryPanel {
public:
    ClubPanel(const EntryBoxes& boxes, const EntryOffer& offer);

    void display(const RiderEntry& entry) override;
    void collect(Rider& rider) const override;

    QPushButton* clubButton() const { return club_; }
    QPushButton* sponsorButton() const { return sponsor_; }
    QComboBox* federation() const { return federation_; }

private:
    QPushButton* club_;
    QPushButton* sponsor_;
    QLabel* sponsorLength_;
    QComboBox* federation_;
};

}
