#pragma once
#include "capture/reads/misread_chips.h"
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
    ChipPanel(platform::Window& window, screens::ConsoleKeys& keys, Trial& trial, Timekeeper& timekeeper);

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
    /// Of the waiting reads.
    std::optional<capture::MisreadChips> misread() const;
    void askHowToRead(const capture::MisreadChips& misread);
    QString problem() const;
    void display();
    QString listFile() const;

    platform::Window& window_;
    screens::ConsoleKeys& keys_;
    Trial& trial_;
    Timekeeper& timekeeper_;
    std::shared_ptr<capture::ReadsPoll> poll_;
    bool isAsking_ = false;
    bool readsWait_ = false; ///< he has refused them, until he connects again
    std::optional<ChipTimes> times_;
    bool onlyBibs_ = false;
    capture::ReadsWatch watch_;
    QLabel* lamp_;
    QListWidget* reads_;
};

}
