#pragma once
#include "capture/chronometer/chronometers.h"
#include "timetrial/trial.h"

#include <QGroupBox>

class QLabel;

namespace platform {
class Window;
}

namespace timetrial {

/// Where the times come from, with a lamp that says whether a chronometer is listened to.
class CapturePanel : public QGroupBox {
public:
    /// `changed` hears when a chronometer was connected or dropped; `readChips` asks for chips in its place.
    CapturePanel(platform::Window& window, Trial& trial, capture::Chronometers& chronometers,
        std::function<void()> changed, std::function<void()> readChips);

    void display();

private:
    const capture::Chronometers& chronometers_;
    QLabel* lamp_;
    QLabel* state_;
};

}
