#pragma once
#include "capture/chronometer/chronometers.h"
#include "timetrial/ui/trial_dialog.h"

class QCheckBox;
class QComboBox;

namespace platform {
class Options;
}

namespace timetrial {

/// Chooses the chronometers and their ports, and connects them.
class ChronometerDialog : public TrialDialog {
public:
    ChronometerDialog(Trial& trial, capture::Chronometers& chronometers, platform::Reply<> changed, QWidget* opener);

private:
    QComboBox* addPort(const QString& caption, const QString& name, int port);
    void followDevices();
    capture::ChronometerSetup chosen() const;

    platform::Options* devices_;
    QComboBox* timyPort_;
    QCheckBox* usb_;
    QComboBox* tdcPort_;
    platform::Options* impulses_;
};

}
