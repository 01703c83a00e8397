#include "platform/ui/commands/commands.h"

#include "platform/ui/windows/window.h"

#include <QCheckBox>
#include <QMenuBar>
#include <QPushButton>
#include <QRadioButton>
#include <QToolBar>
#include <QToolButton>

#include <algorithm>

namespace platform {

namespace {

constexpr QSize pictureSize(20, 20);

/// Actions and buttons have these functions in common, but no base class.
template <class Control>
void describe(Control* control, const Command& command)
{
    control->setObjectName(command.name);
    control->setText(command.caption);
    control->setToolTip(command.tip);
    control->setCheckable(bool(command.tickedWhen));
    if (!command.shortcut.isEmpty())
        control->setShortcut(command.shortcut);
}

template <class Control>
void showState(Control* control, const Command& command)
{
    control->setEnabled(command.isOn());
    if (command.tickedWhen)
        control->setChecked(command.tickedWhen());
    if (command.captionNow)
        control->setText(command.captionNow().trimmed());
}

}

Commands::Commands(Window& window)
    : window_(window)
{
}

void Commands::setMenus(const std::vector<Command>& menus)
{
    QMenuBar* bar = window_.menuBar();
    for (QAction* old : bar->actions()) {
        QObject* owner = old->menu() ? static_cast<QObject*>(old->menu()) : old;
        // Only later: this may be the work of one of its entries. Until then nobody finds it by name.
        owner->setObjectName({});
        for (QObject* part : owner->findChildren<QObject*>())
            part->setObjectName({});
        owner->deleteLater();
        bar->removeAction(old);
    }
    fill(bar, Command::menu({}, {}, menus));
}

void Commands::fill(QWidget* menu, const Command& parent)
{
    for (const Command& listed : parent.entries) {
        // A shortcut must not reach into a menu that is off.
        const Command entry = parent.onWhen ? listed.when(parent.onWhen) : listed;
        if (entry.isSeparator()) {
            menu->addAction(QString())->setSeparator(true);
        } else if (entry.isMenu) {
            QAction* title = menuOf(entry, menu)->menuAction();
            menu->addAction(title);
            offer(entry, title);
        } else {
            QAction* action = menu->addAction(QString());
            describe(action, entry);
            on(action, &QAction::triggered, &window_, [this, entry] { run(entry); });
            offer(entry, action);
        }
    }
}

QMenu* Commands::menuOf(const Command& command, QWidget* parent)
{
    auto* menu = named(new QMenu(command.caption, parent), command.name);
    menu->setToolTipsVisible(true);
    on(menu, &QMenu::aboutToShow, &window_, [this] { refresh(); });
    fill(menu, command);
    return menu;
}

void Commands::popUp(const QString& menu, QPoint at)
{
    refresh();
    if (auto* found = window_.menuBar()->findChild<QMenu*>(menu); found && found->menuAction()->isEnabled())
        found->popup(at);
}

bool Commands::isOn(const QString& name) const
{
    // From the end: menus that were replaced linger until the event loop deletes them.
    const auto found = std::find_if(
        offers_.rbegin(), offers_.rend(), [&](const Offer& offer) { return offer.command.name == name; });
    return found != offers_.rend() && found->command.isOn();
}

void Commands::setContextMenu(QWidget* control, const QString& menu)
{
    control->setContextMenuPolicy(Qt::CustomContextMenu);
    on(control, &QWidget::customContextMenuRequested, &window_, [this, menu] { popUp(menu, QCursor::pos()); });
}

QToolBar* Commands::addToolBar(const QString& name, const std::vector<Command>& tools)
{
    auto* bar = named(new QToolBar, name);
    bar->setMovable(false);
    window_.addToolBar(bar);
    addTools(bar, tools);
    return bar;
}

void Commands::addTools(QToolBar* bar, const std::vector<Command>& tools)
{
    for (const Command& tool : tools) {
        if (tool.isSeparator()) {
            bar->addSeparator();
            continue;
        }
        QToolButton* button = toolButton(tool);
        button->setFocusPolicy(Qt::NoFocus);
        offers_.back().place = bar->addWidget(button);
    }
}

template <class Button>
Button* Commands::bound(Button* button, const Command& command)
{
    describe(button, command);
    button->setFocusPolicy(Qt::TabFocus);
    on(button, &QAbstractButton::clicked, &window_, [this, command] { run(command); });
    offer(command, button);
    return button;
}

QPushButton* Commands::button(const Command& command)
{
    auto* button = new QPushButton;
    if (command.isMenu) {
        QMenu* menu = named(menuOf(command, button), {});
        button->setMenu(menu);
        // A window that an entry opens would keep it from noticing that the mouse has left.
        on(menu, &QMenu::aboutToHide, button, [button] { button->setAttribute(Qt::WA_UnderMouse, false); });
    }
    return bound(button, command);
}

QToolButton* Commands::toolButton(const Command& command)
{
    auto* button = new QToolButton;
    if (command.isMenu) {
        button->setMenu(named(menuOf(command, button), {}));
        button->setPopupMode(QToolButton::InstantPopup);
    }
    if (!command.picture.isEmpty()) {
        button->setIcon(QIcon(QString(":/pictures/%1.svg").arg(command.picture)));
        button->setIconSize(pictureSize);
        button->setToolButtonStyle(command.caption.isEmpty() ? Qt::ToolButtonIconOnly : Qt::ToolButtonTextBesideIcon);
    }
    return bound(button, command);
}

QCheckBox* Commands::checkBox(const Command& command)
{
    return bound(new QCheckBox, command);
}

QRadioButton* Commands::radioButton(const Command& command)
{
    auto* button = new QRadioButton;
    button->setAutoExclusive(false); // the commands say which one is chosen
    return bound(button, command);
}

void Commands::offer(const Command& command, QObject* control)
{
    offers_.push_back({command, control});
    if (window_.isVisible())
        display(offers_.back());
}

void Commands::run(const Command& command)
{
    if (command.run && command.isOn())
        window_.attempt(command.run);
    else
        refresh();
}

void Commands::refresh()
{
    offers_.remove_if([](const Offer& offer) { return !offer.control; });
    // What goes, goes first: the window would grow to hold a button beside the one whose place it takes.
    for (const bool isShown : {false, true})
        for (const Offer& offer : offers_)
            if (offer.command.isShown() == isShown)
                display(offer);
}

void Commands::display(const Offer& offer)
{
    const Command& command = offer.command;
    if (auto* action = qobject_cast<QAction*>(offer.control)) {
        action->setVisible(command.isShown());
        showState(action, command);
        if (QMenu* menu = action->menu())
            menu->setEnabled(command.isOn());
    } else if (auto* button = qobject_cast<QAbstractButton*>(offer.control)) {
        if (offer.place)
            offer.place->setVisible(command.isShown());
        else if (command.showsWhen && button->parentWidget())
            button->setVisible(command.isShown());
        showState(button, command);
    }
}

}
