#pragma once
#include "capture/chronometer/chronometers.h"
#include "platform/machine/key_delay.h"
#include "timetrial/timing/time_entry.h"
#include "timetrial/timing/timekeeper.h"

#include <algorithm>

class QKeyEvent;
class QPushButton;

namespace platform {
class Window;
}

namespace timetrial {

class ArrivalPanel;
class StartListGrid;

/// Turns the keys of the timing window and the lines of its chronometers into times. It sees every key before any
/// control does, and reads the clock before it does anything else.
///
/// F1 and F3 take the time anywhere, also in a side window; Enter takes it in the boxes and lists while the clock runs;
/// Space goes to the capture button, and takes it there.
class TimeTaking : public QObject {
    Q_OBJECT

public:
    /// Puts its buttons into the panel.
    TimeTaking(platform::Window& window, Trial& trial, Timekeeper& timekeeper, ArrivalPanel& panel,
        const StartListGrid& startList);

    capture::Chronometers& chronometers() { return chronometers_; }
    bool timyIsConnected() const { return chronometers_.isOpen() && chronometers_.setup().hasTimy(); }

    /// Enter and Space mean the same in it as in the bib box.
    void listenIn(QWidget* list) { lists_.push_back(list); }
    /// Gets ready for the time of the bib in the box: by the clock if that runs, else by typing it.
    void posadadesCaptura();
    /// Runs what gives a time to a rider, and shows what came of it; a Failure goes on to the caller.
    void take(const std::function<Taken()>& work);
    /// The same for an official who is looking: what came of it is told once.
    void correct(const std::function<Taken()>& work);
    /// In the box for times, where the next keys may be a bib.
    bool hasHalfTime() const;
    /// It was typed there, but for a command.
    void forgetBibOf(const Row& rider);
    /// What the disk has refused, or a power cut has left half done.
    void giveWaiting();
    /// All that is not in order yet.
    QStringList leftOut() const;
    /// One step: what stands in the boxes, or else all of that.
    void takeBack();

Q_SIGNALS:
    /// The window shows everything again.
    void changed();
    void timed(const timetrial::Row& starter);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void addButtons();
    /// What the key does there; nothing when it is none of those that take times.
    std::function<void()> meaningOf(const QKeyEvent& key, QWidget* focus, std::optional<RaceTime> reading);
    /// In the boxes, or in a list that is listened in.
    std::function<void()> meaningOfEnter(const QWidget* focus, std::optional<RaceTime> reading);
    /// An impulse came between the figures of its bib.
    bool goesOnWithInterruptedBib(const QKeyEvent& key) const;
    void completeInterruptedBib(const QString& figure);
    /// With Tab.
    bool leavesTypedTime(const QKeyEvent& key) const;
    bool belongsToBib(const QKeyEvent& key, const QWidget* focus) const;
    bool isListenedIn(const QWidget* list) const
    {
        return std::find(lists_.begin(), lists_.end(), list) != lists_.end();
    }
    bool beginsBib(const QString& figures) const;
    TimeEntry timeEntry() const;
    void noteBeginning();
    /// Of a bib that is being typed in its box.
    QString figuresUnderWay() const;
    bool mayBeginTime(QChar figure) const;
    /// Nothing unless a whole time was typed there.
    std::optional<RaceTime> timeInBibBox() const;
    /// The menu of changes is open for him.
    bool isPutRight(int dorsal) const;
    /// The awaited rider has his time already.
    bool hasCrossed() const;
    Taken giveToWhoeverCrosses(const std::function<Taken()>& work);
    void takeReading(std::optional<RaceTime> reading);
    void pressCaptureButton(std::optional<RaceTime> reading);
    void takeTyped();
    /// A whole time that has no rider.
    [[noreturn]] void refuse(RaceTime typed, int dorsal);
    void beginWithBib();
    void leaveFor(int dorsal);
    void goOnWith(int dorsal);
    void buscaDorsalSortida();
    void startRide();
    void takeLine(const capture::AlgeLine& line);

    platform::Window& window_;
    Trial& trial_;
    Timekeeper& timekeeper_;
    ArrivalPanel& panel_;
    const StartListGrid& startList_;
    platform::KeyDelay keys_;
    capture::Chronometers& chronometers_;
    std::vector<QWidget*> lists_;
    QPushButton* capture_ = nullptr;
    QPushButton* startRide_ = nullptr;
    TimeEntry::Beginning beginning_; ///< of what stands in the time box
    struct {
        QString bib; ///< as far as it had been typed when the last impulse came
        int entry = 0; ///< number of that time
    } interrupted_;
    bool usesClock_ = true; ///< on the track; else times are only typed
};

}
