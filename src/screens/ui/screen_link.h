#pragma once
#include "platform/ui/windows/window.h"
#include "screens/hand_off.h"
#include "screens/ui/console_keys.h"
#include "screens/ui/frame/public_screen.h"

#include <QPointer>

namespace screens {

/// How a timing window feeds the screens: its operator opens one, and from then on hands it the race anew, by a command
/// or after each result. Nothing here waits, and what fails is said in the window's line.
class ScreenLink : public QObject {
public:
    /// `handOff` gives the race as it stands.
    ScreenLink(platform::Window& window, std::function<HandOff()> handOff);
    /// The last results still get there.
    ~ScreenLink() override;

    /// For the other questions of the window.
    ConsoleKeys& keys() { return keys_; }

    enum class Where { here, elsewhere };
    /// The operator chooses; nothing when he does not. Whoever types on has not read the question, and goes on typing
    /// in the window.
    std::optional<Where> askWhere();
    /// The same where other computers may show the race anyway.
    Where askWhetherHere();

    /// The screens get the whole race, with its general, and from then on every result. On this computer one opens as
    /// soon as they have it. `event` is the title of an event of a track meeting.
    void open(Where where, const QString& event = {});
    bool isOpen() const { return isOpen_; }
    /// Screens of other computers stay open while the window is closed: if they show its race, they get every result
    /// again. That of this computer closes with the window, and opens again with the next one that shows the race.
    void goOnIfShown(common::Race& race);
    /// Also the screen of this computer.
    void close();
    /// `closed` is called when the operator has closed the screen of this computer.
    void whenScreenCloses(std::function<void()> closed) { closed_ = std::move(closed); }
    /// False while there is none on this computer: it was closed, or only another one was wanted.
    bool bringToFront();
    /// The meeting goes on with this event, and the screen with it.
    void goOnTo(const QString& event);

    /// While this holds, a display screen that is opened here publishes the general of the series on the web.
    void publishGeneralWhile(std::function<bool()> isPublished) { isPublished_ = std::move(isPublished); }

    /// The window goes on with another race of its event, and the screens with it.
    void goOnToNextRace() { feed_.send(handOff_(), Extent::withGeneral); }

    void update();
    void setAutomatic(bool automatic) { isAutomatic_ = automatic; }
    bool isAutomatic() const { return isAutomatic_; }
    /// Updates when that is automatic, once the window has shown the result.
    void resultEntered();

    /// The next update works the general out again, for another timing point.
    void renewGeneral() { feed_.renewGeneral(); }
    /// Waits for what is on its way.
    void finish() { feed_.finish(); }

private:
    void noteScreen(bool isHere);
    void written(Extent extent, const QString& failure, const QStringList& remarks);

    platform::Window& window_;
    ConsoleKeys keys_;
    std::function<HandOff()> handOff_;
    bool isOpen_ = false;
    bool isAutomatic_ = false;
    bool opensHere_ = false; ///< as soon as the screens have the race
    QPointer<PublicScreen> screen_; ///< of this computer
    common::Race* race_ = nullptr; ///< that its next window goes on showing
    std::function<void()> closed_;
    QString event_;
    std::function<bool()> isPublished_;
    QString lastFailure_; ///< one that comes back with every result is said once
    const common::Installation* installation_ = nullptr;
    Feed feed_;
};

}
