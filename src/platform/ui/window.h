#pragma once
#include "platform/text.h"
#include "platform/ui/handlers.h"
#include "platform/ui/operator.h"

#include <QMainWindow>

class QBoxLayout;
class QGroupBox;
class QGridLayout;
class QHBoxLayout;
class QLabel;
class QPushButton;
class QVBoxLayout;

namespace platform {

/// The frame of every window: the band that says where one is, sheets for what belongs
/// together, one line for what is wrong, the buttons below. Enter leads on to the next box,
/// Esc closes.
class Window : public QMainWindow {
public:
    /// `name` is the window's given name, such as "FormEntrada".
    explicit Window(const QString& name, QWidget* opener = nullptr);
    ~Window() override;

    void setTitle(const QString& title, const QString& detail = {});
    /// At the left end of the band, as high as its words.
    void setBandPicture(const QPixmap& picture);
    /// What is watched at the right end of the band.
    void setBandNote(const QString& note);

    /// Takes the sheets.
    QVBoxLayout* body() const { return body_; }
    /// A titled sheet in the given layout, with a grid for labels and boxes.
    static QGridLayout* sheet(QBoxLayout* into, const QString& title, int stretch = 0);

    enum class Role { quiet, main, danger };
    /// A button in the lowest row; the main one stands last.
    QPushButton* addButton(const QString& name, const QString& caption, Role role, std::function<void()> handler);

    /// What is wrong, in the window's line and at the box that it is about; empty clears both.
    void say(const QString& problem, QWidget* box = nullptr);
    /// What has been done, in the same line.
    void report(const QString& outcome);
    QString said() const;

    /// Opens another window over this one, which waits but goes on living.
    static void open(Window* window);

protected:
    /// Asked before the window closes, whoever closes it; false keeps it open.
    virtual bool mayClose() { return true; }
    /// Esc, unless the window has a better use for it.
    virtual void leave() { close(); }

    void showEvent(QShowEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    QLabel* picture_;
    QLabel* title_;
    QLabel* detail_;
    QLabel* note_;
    QVBoxLayout* body_;
    QLabel* message_;
    QHBoxLayout* buttons_;
    QPointer<QWidget> wrong_;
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
    QPointer<QWidget> focus_; ///< gets the keys back
};

/// Gives a control its given name, an element of a row with its index: named(box, "Text1", 0).
template <class Control>
Control* named(Control* control, const QString& name, int index = -1)
{
    control->setObjectName(index < 0 ? name : QString("%1(%2)").arg(name).arg(index));
    return control;
}

/// A widget's part in the look, as the style sheet names it: "big", "figure", "quiet", "job".
template <class Control>
Control* as(const char* role, Control* control)
{
    control->setProperty("role", role);
    return control;
}

/// Turns a state on or off that the style sheet shows: "wrong", "changed".
void setState(QWidget* control, const char* state, bool on);

}
