#pragma once
#include "capture/ui/reads_watch.h"
#include "timetrial/timing/chip_times.h"

#include <QGroupBox>

class QLabel;
class QListWidget;

namespace timetrial {

/// Stands in the place of the capture sheet while chips give the times: what they do, and the last reads.
class ChipPanel : public QGroupBox {
    Q_OBJECT

public:
    ChipPanel(platform::Window& window, Trial& trial, Timekeeper& timekeeper, const platform::Clock& clock);

    /// Opens the panel in which the operator connects CRONOTEC.
    void openPanel();
    void start(const capture::Connection& connection);
    void stop();
    bool isConnected() const { return poll_ != nullptr; }

Q_SIGNALS:
    /// Connected or not.
    void changed();
    /// Who got a time; nobody when the reads were only listed.
    void timed(const std::vector<timetrial::Row>& starters);

private:
    void chooseMode(bool onlyBibs);
    void look();
    void takeReads();
    QString problem() const;
    void display();
    QString listFile() const;

    platform::Window& window_;
    Trial& trial_;
    Timekeeper& timekeeper_;
    const platform::Clock& clock_;
    std::unique_ptr<capture::ReadsPoll> poll_;
    std::optional<ChipTimes> times_;
    bool onlyBibs_ = false;
    capture::ReadsWatch watch_;
    QLabel* lamp_;
    QListWidget* reads_;
};

}
