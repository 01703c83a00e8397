#pragma once
#include "common/race/race_clock.h"
#include "platform/ui/windows/window.h"
#include "screens/ui/frame/place_on_monitors.h"

class QBoxLayout;

namespace screens {

class ScreenLabel;
class Stage;

/// The frame of all screens for riders and families: the race and its clock on top, the stage below, and one strip at
/// the foot with all that is the operator's. It opens beside its opener or on the second monitor, never takes the
/// focus, and opens no box by itself.
///
///     auto* screen = new FormBTTPantallaChallenge(..., opener); // puts ScreenLists and ScreenLabels into contents()
///     PublicScreen::present(screen);
class PublicScreen : public platform::Window {
public:
    explicit PublicScreen(
        const QString& name, QWidget* opener = nullptr, const platform::Clock& clock = platform::computerClock());

    enum class Size {
        beside, ///< half as wide as the opener, where there is no second monitor; or as large as it has been made
        whole, ///< the whole monitor: this computer does nothing else. The opener is hidden until the screen closes
    };
    /// Shows it, filling the second monitor while there is one.
    static void present(PublicScreen* screen, Size size = Size::beside);
    /// A click into the opener may have covered it, and on the second monitor another screen. It never covers the
    /// opener while there is a second monitor.
    void bringToFront();

    /// At the left of the head: the race, or what the screen shows.
    void setHeadline(const QString& headline);
    /// The clock at the right of the head, with hundredths; nothing hides it. It runs by itself.
    void setRaceClock(const std::optional<common::ClockStart>& start);
    /// Nothing while no clock runs.
    std::optional<common::RaceTime> raceTime() const { return raceClock_.reading(); }
    /// With thousandths in place of hundredths.
    void setThousandths(bool on) { withThousandths_ = on; }

    Stage& stage() { return *stage_; }
    /// Takes what the screen shows, below the head.
    QBoxLayout* contents() { return contents_; }

    /// Takes the operator's controls; while it is empty there is no strip.
    QBoxLayout* strip() { return strip_; }
    /// Only a click into this box brings the keys here; `leave`, Esc and a click elsewhere give them back. Where the
    /// opener is hidden it has them from the beginning, and keeps them.
    void takesKeysWhenClicked(QWidget* box);
    /// Spectators see no controls: the strip shows itself while the mouse moves over the screen or somebody types.
    void setForSpectators(bool on);
    bool isForSpectators() const { return isForSpectators_; }
    /// This part of the stage takes clicks: the strip shows itself above it.
    void keepFree(const QWidget* part) { keptFree_ = part; }

    /// `turnPage` is called every so many seconds; 0 for never.
    void setPageTime(std::chrono::seconds time);
    void pausePages(bool on);
    bool arePagesPaused() const { return arePagesPaused_; }
    /// What the operator has just looked up stays for a whole page time.
    void restartPage() { pageBegan_ = clock_.steady(); }
    std::chrono::milliseconds pageAge() const { return clock_.steady() - pageBegan_; }

    /// What the timers do, ten times a second: clock, pages, strip.
    virtual void tick();

protected:
    /// The next page of every list on the stage.
    virtual void turnPage();
    /// Gives the keys back. A slip of the hand must not end a screen.
    void leave() override;

    const platform::Clock& clock() const { return clock_; }

    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void changeEvent(QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void takeOpenersPlace();
    void placeStrip();
    void showStripFor(std::chrono::milliseconds time);
    bool isOperatorChoosing() const;
    void acceptKeys(bool on);

    const platform::Clock& clock_;
    PlaceOnMonitors place_;
    common::RaceClock raceClock_;
    bool withThousandths_ = false;
    Stage* stage_;
    ScreenLabel* headline_;
    ScreenLabel* time_;
    QBoxLayout* contents_;
    QWidget* stripFrame_;
    QBoxLayout* strip_;
    QWidget* message_;
    const QWidget* keptFree_ = nullptr;
    std::vector<QWidget*> boxes_;
    bool isInOpenersPlace_ = false;
    bool isForSpectators_ = false;
    std::chrono::milliseconds stripHides_{0};
    std::chrono::milliseconds pageBegan_;
    std::chrono::seconds pageTime_{0};
    bool arePagesPaused_ = false;
};

}
