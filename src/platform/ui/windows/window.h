#pragma once
#include "platform/text/text.h"
#include "platform/ui/commands/commands.h"
#include "platform/ui/commands/handlers.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/operator/operator.h"

#include <QMainWindow>

#include <chrono>

class QBoxLayout;
class QGroupBox;
class QGridLayout;
class QHBoxLayout;
class QTimer;
class QVBoxLayout;

namespace platform {

class Band;

/// The frame of every window: the band that says where one is, sheets (titled group boxes) for what
/// belongs together, one line for what is wrong, the buttons below. Enter leads on to the next box,
/// Esc closes, and a closed window deletes itself.
class Window : public QMainWindow {
public:
    /// `name` is the object name, such as "FormEntrada".
    explicit Window(const QString& name, QWidget* opener = nullptr);
    ~Window() override;

    // ---- Opening

    /// As a dialog of its opener: centred over it and always in front of it. The opener takes no input
    /// but goes on living, and has the focus again afterwards.
    static void open(Window* window);
    /// With the size and position of its opener, which the caller then hides: the window of a job.
    static void openInPlace(Window* window);
    enum class Beside {
        panel, ///< stays in front of its opener; a click into it gives it the focus
        screen, ///< a window of its own, for any monitor, that never has the focus
    };
    /// Beside its opener, its parent, which keeps the focus and goes on working: screens, clocks, capture
    /// panels. A window that was moved before stays there. It goes when its opener does.
    static void openBeside(QWidget* window, Beside kind = Beside::panel);

    // ---- The band

    void setTitle(const QString& title, const QString& detail = {});
    QString title() const;
    /// At the left end of the band, as high as its words.
    void setBandPicture(const QPixmap& picture);
    /// A few quiet words at the right end of the band.
    void setBandNote(const QString& note);
    /// At the right end, after those added before: race buttons, a chooser, a `Figure` with the clock.
    void addToBand(QWidget* control);

    // ---- Contents

    /// Takes the sheets.
    QVBoxLayout* body() const { return body_; }
    /// A titled sheet in the given layout, with a grid for labels and boxes.
    static QGridLayout* sheet(QBoxLayout* into, const QString& title, int stretch = 0);

    /// Builds menus, toolbars and buttons.
    Commands& commands() { return commands_; }

    enum class Role {
        quiet, ///< at the right, in the order of adding
        main, ///< added last
        aside, ///< at the left: in a dialog, all but the button that leaves and the one that accepts
        danger, ///< at the far left
    };
    /// A button in the lowest row.
    QPushButton* addButton(const Command& command, Role role = Role::quiet);
    /// One that is always on, unless the caller switches it. A failure of its handler is shown in a box.
    QPushButton* addButton(const QString& name, const QString& caption, Role role, std::function<void()> handler);
    /// Ticks and counts in the lowest row, at its left end or just before the buttons at its right.
    void addToFooter(QWidget* control, Qt::Alignment side = Qt::AlignLeft);

    /// The status line, with the labels "StatusBar1(1)" and so on; the one at `widePart` takes the room that
    /// is left. A window that never calls this has none.
    void setStatus(const QStringList& parts, int widePart = -1);

    // ---- The message line

    /// What is wrong, in the window's line and at the box that it is about; empty clears both.
    void say(const QString& problem, QWidget* box = nullptr);
    /// The same about an entry that stands as it is: Esc takes away only the words.
    void remarkOn(QWidget* box, const QString& remark);
    /// The box that the line is about, until something else is said.
    void mark(QWidget* box);
    /// What has been done, in the same line. With remarks on it there is something to look at, as `say` shows it.
    void report(const QString& outcome, QStringList remarks = {});
    /// For what is wrong until somebody puts it right, such as refused bibs: it stands behind whatever else is said, as
    /// long as the function names it. Each message and each `attempt` asks it again.
    void keepSaying(std::function<QString()> problem);
    /// Asks it again, for whoever changes the answer in any other way.
    void renewMessage();
    QString said() const { return said_; }
    /// Whether the last message is about something wrong. What the window keeps saying does not count: it stays beside
    /// the next message.
    bool complains() const { return !passing_.isEmpty() && !isOutcome_; }
    /// Clears the line of this message, unless another one has replaced it by now.
    void takeBack(const QString& problem);

    enum class MessageSize {
        large, ///< as high as two lines, whatever it says, so that no list moves under the mouse
        besideBigBox, ///< the same
        asWritten, ///< for a place where something can give way to long messages
    };
    /// Takes the line from above the buttons, for the caller to put it at the box or list that it is about.
    QWidget* takeMessageLine(MessageSize size = MessageSize::large);

    /// Clears the line, does the work, says in the line what failed, and refreshes the commands. True when
    /// nothing failed.
    bool attempt(const std::function<void()>& work);
    /// Starts a timer. A failure that repeats itself is said once, and taken back when the work succeeds.
    QTimer* every(std::chrono::milliseconds interval, std::function<void()> work);

    void setVisible(bool visible) override;

protected:
    /// Asked before the window closes, whoever closes it; false keeps it open.
    virtual bool mayClose() { return true; }
    /// Esc, unless the window has a better use for it. Where an entry was refused, the first one only takes that back.
    virtual void leave();

    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    QPushButton* place(QPushButton* button, Role role);
    void dismissQuestions();

    Commands commands_{*this};
    Band* band_;
    QVBoxLayout* body_;
    QLabel* message_;
    QHBoxLayout* footerLeft_;
    QHBoxLayout* footerRight_;
    QHBoxLayout* buttons_;
    std::vector<QLabel*> status_;
    QString passing_; ///< the last message, without what is kept saying
    bool isOutcome_ = false; ///< and nothing is wrong with it
    QString said_; ///< both
    std::vector<std::function<QString()>> lasting_;
    QTimer* untilAnswered_; ///< asks them again after a failure: the drive may be back
    QPointer<QWidget> wrong_;
    bool isAccepted_ = false; ///< what stands in it
};

/// While it lives, the window takes no input and shows that it is at work.
class Busy {
public:
    explicit Busy(QWidget* window);
    ~Busy();
    Busy(const Busy&) = delete;
    Busy& operator=(const Busy&) = delete;

private:
    QPointer<QWidget> window_;
    QPointer<QWidget> focus_; ///< gets the focus back
};

/// Sets a control's object name, for an element of a row with its index: named(box, "Text1", 0).
template <class Control>
Control* named(Control* control, const QString& name, int index = -1)
{
    control->setObjectName(indexed(name, index));
    return control;
}

/// A widget's part in the look, as data/theme.qss names it: "big", "figure", "quiet", "caption", "lamp".
template <class Control>
Control* as(const char* role, Control* control)
{
    control->setProperty("role", role);
    return control;
}

/// Turns a state on or off that the style sheet shows: "wrong", "changed", "alarm", "on".
void setState(QWidget* control, const char* state, bool on);

/// For the two buttons that end a dialog.
void makeEquallyWide(QWidget* one, QWidget* other);

}
