#pragma once
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/windows/window.h"
#include "track/meeting/meeting.h"

#include <QGroupBox>

class QVBoxLayout;

namespace track {

/// Where the event in work is chosen and its caption changed.
class EventSheet : public QGroupBox {
public:
    /// `choose` runs as an attempt of the window.
    EventSheet(platform::Window& window, Meeting& meeting, std::function<void(int index)> choose);

    /// Takes further controls, below the caption.
    QVBoxLayout* rows() const { return rows_; }
    void display();
    /// Also happens when the box is left.
    void storeCaption();

private:
    void readAgain();

    Meeting& meeting_;
    QVBoxLayout* rows_;
    platform::ChoiceBox* events_;
    platform::EntryBox* caption_;
};

}
