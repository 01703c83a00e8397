#pragma once
#include "platform/machine/clock.h"
#include "platform/machine/computer_hour.h"
#include "platform/ui/windows/window.h"
#include "tools/start_clock/start_clock.h"

namespace platform {
class EntryBox;
}

namespace tools {
class StartBoard;
}

namespace tools::ravod {

/// The start clock: the board for the riders, and below it one strip for the operator.
class Form1 : public platform::Window {
public:
    Form1(QString programFolder, const StartFiles& files, const platform::Clock& clock = platform::computerClock(),
        platform::HourSetter setHour = platform::setComputerHour);

    /// For the hour of the start files, if they have one. Once the window is shown: it may ask.
    void armAsOrdered();

    /// What the strip is for at the moment.
    enum class Mode { waiting, settingHour, hourEntry, minutesEntry, manual, armed, running };

protected:
    /// A slip of the hand must not end the starts.
    void leave() override { }
    bool mayClose() override;

private:
    void buildMenu();
    QWidget* strip();
    void addControls(QHBoxLayout* strip);

    void enter(Mode mode);
    void act();
    bool countsFrom(common::RaceTime hour);
    bool takesUpLastStart();
    void armForHour(common::RaceTime hour);
    void armForMinutes();
    void setComputersHour();
    void leaveSettingHour();
    std::optional<common::RaceTime> checkedHour();

    /// An armed start waits for the computer's hour; once the clock runs, setting that hour does not move it.
    QDateTime now() const { return sinceStart_ ? sinceStart_->now() : clock_.now(); }
    void tick();
    void tocaSo(StartClock::Sound sound) const;
    void display(const QDateTime& moment);

    QString programFolder_;
    const platform::Clock& clock_;
    std::optional<platform::SteadyClock> sinceStart_;
    platform::HourSetter setHour_;
    std::optional<common::StartHour> ordered_;
    StartClock starts_;
    Mode estat_ = Mode::waiting;
    Mode chosenStart_ = Mode::waiting; ///< has the tick in the menu
    bool senseSo_ = false;

    StartBoard* board_;
    QLabel* heading_;
    QLabel* instruction_;
    platform::EntryBox* entry_;
    QPushButton* action_ = nullptr;
    QLabel* interval_;
    QLabel* started_;
    QLabel* left_;
    QLabel* sound_;
    std::vector<QWidget*> counts_;
};

}
