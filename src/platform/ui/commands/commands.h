#pragma once
#include "platform/ui/commands/command.h"

#include <QPointer>

#include <list>

class QAbstractButton;
class QAction;
class QCheckBox;
class QMenu;
class QPushButton;
class QRadioButton;
class QToolBar;
class QToolButton;
class QWidget;

namespace platform {

class Window;

/// Builds the menus, toolbars and buttons of a window from its commands, and keeps them on or off,
/// ticked and captioned as the commands say. Every window has one: `commands()`.
///
/// A command runs through `Window::attempt`, and only if it is still on at that moment. The conditions
/// are first asked when the window is shown, so a constructor may build in any order.
class Commands {
public:
    explicit Commands(Window& window);

    /// The menu bar from left to right, in the place of the menus before.
    void setMenus(const std::vector<Command>& menus);
    /// Opens a menu of the bar, or a submenu, at a point of the screen; nothing while it is off.
    void popUp(const QString& menu, QPoint at);
    /// Whether the command or menu of this name is on now.
    bool isOn(const QString& name) const;
    /// A right click on the control opens that menu.
    void setContextMenu(QWidget* control, const QString& menu);

    /// Below the menu bar. Its buttons never take the focus.
    QToolBar* addToolBar(const QString& name, const std::vector<Command>& tools);
    void addTools(QToolBar* bar, const std::vector<Command>& tools);

    // For any layout of the window. A click leaves the focus where it is; Tab reaches them.
    QPushButton* button(const Command& command);
    QToolButton* toolButton(const Command& command);
    QCheckBox* checkBox(const Command& command);
    QRadioButton* radioButton(const Command& command);

    /// Asks all conditions again. That happens by itself after every command and `attempt`, before a
    /// menu opens, and when a job's race has changed; call it when anything else changes the state.
    void refresh();

private:
    struct Offer {
        Command command;
        QPointer<QObject> control; ///< an action or a button
        QPointer<QAction> place = {}; ///< of a button on a toolbar, which alone can hide it
    };

    void fill(QWidget* menu, const Command& parent);
    QMenu* menuOf(const Command& command, QWidget* parent);
    template <class Button>
    Button* bound(Button* button, const Command& command);
    void offer(const Command& command, QObject* control);
    void run(const Command& command);
    static void display(const Offer& offer);

    Window& window_;
    std::list<Offer> offers_;
};

}
