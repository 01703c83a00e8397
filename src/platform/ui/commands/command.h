#pragma once
#include "platform/text/text.h"

#include <QKeySequence>

#include <functional>
#include <vector>

namespace platform {

/// Something the operator can ask of a window, whether it is offered in a menu, on a toolbar or as a
/// button. `Commands` builds those from it.
///
///     Command("modif(1)", text::deleteLap, [this] { deleteLap(); }).when([this] { return lap_ > 0; })
///     Command("pilot", text::lamp, [this] { lamp_ = !lamp_; }).ticked([this] { return lamp_; })
///     Command::menu("menuOpcions", text::options, {first, Command::separator(), second})
struct Command {
    using Work = std::function<void()>;
    using Condition = std::function<bool()>;

    /// `objectName` is that of the action or button; see `indexed` for "modif(1)". Blanks around the words go.
    Command(QString objectName, const QString& words, Work work = {});
    /// A menu or submenu; as a button it drops down. It is off while none of its entries is on.
    static Command menu(QString objectName, const QString& words, std::vector<Command> entries);
    static Command separator() { return {{}, {}}; }

    /// It is on only while this holds, and whatever was asked before.
    Command when(Condition holds) const;
    /// It is hidden while this does not hold.
    Command shownWhen(Condition holds) const;
    /// It shows a tick, or stays pressed, while this holds. The work changes the state; the tick only follows.
    Command ticked(Condition holds) const;
    /// For a caption that changes with the state.
    Command captioned(std::function<QString()> words) const;
    Command withTip(const QString& words) const;
    /// "print" for data/pictures/print.svg, shown on a toolbar.
    Command withPicture(const QString& file) const;
    Command withShortcut(const QKeySequence& keys) const;

    bool isSeparator() const { return name.isEmpty() && caption.isEmpty(); }
    bool isShown() const { return !showsWhen || showsWhen(); }
    bool isOn() const;

    QString name;
    QString caption;
    Work run;
    QString tip;
    QString picture;
    QKeySequence shortcut;
    Condition onWhen;
    Condition showsWhen;
    Condition tickedWhen;
    std::function<QString()> captionNow;
    bool isMenu = false;
    std::vector<Command> entries;
};

/// The object name of an element of a row: "Text1(0)". A negative index leaves the name as it is.
QString indexed(const QString& name, int index);

}
