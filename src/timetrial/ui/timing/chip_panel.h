#pragma once
#include "capture/ui/reads_watch.h"
#include "timetrial/timing/chip_times.h"

#include <QGroupBox>

class QLabel;
class QListWidget;

namespace screens {
class ConsoleKeys;
}

namespace timetrial {

/// Stands in the place of the capture sheet while chips give the times: what they do, and the last reads.
class ChipPanel : public QGroupBox {
    Q_OBJECT

public:
    ChipPanel(platform::Window& window, screens::ConsoleKeys& keys, Trial& trial, Timekeeper& timekeeper,
        const platform::Clock& clock);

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
    /// Where these cannot be what was chosen at the connection the official is asked. They are read anew then, or wait
    /// until he connects again.
    bool areMisread(const std::vector<capture::ChipRead>& reads);
    QString problem() const;
    void display();
    QString listFile() const;

    platform::Window& window_;
    screens::ConsoleKeys& keys_;
    Trial& trial_;
    Timekeeper& timekeeper_;
    const platform::Clock& clock_;
    std::shared_ptr<capture::ReadsPoll> poll_;
    bool isAsking_ = false;
    std::optional<capture::ReadingRules> insisted_; ///< by which he wants them read all the same
    bool readsWait_ = false; ///< he has refused them, until he connects again
    std::optional<ChipTimes> times_;
    bool onlyBibs_ = false;
    capture::ReadsWatch watch_;
    QLabel* lamp_;
    QListWidget* reads_;
};

}
