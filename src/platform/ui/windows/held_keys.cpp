#include "platform/ui/windows/held_keys.h"

#include <QKeyEvent>

#include <algorithm>
#include <array>

namespace platform {

namespace {

bool countsOnce(const QKeyEvent& key)
{
    constexpr std::array commands = {Qt::Key_Return, Qt::Key_Enter, Qt::Key_Space, Qt::Key_Escape, Qt::Key_Insert};
    const bool isFigure = key.text().size() == 1 && key.text()[0].isDigit();
    const bool isFunctionKey = key.key() >= Qt::Key_F1 && key.key() <= Qt::Key_F35;
    return isFigure || isFunctionKey || std::ranges::count(commands, key.key()) > 0;
}

}

bool HeldKeys::isOneTooMany(const QKeyEvent& key)
{
    if (key.type() != QEvent::KeyRelease)
        return isHeld(key) && countsOnce(key);
    if (key.key() == key_)
        releasedAt_ = key.timestamp();
    return false;
}

/// A key that is held is released at the moment of each repetition, and Qt, which looks for that under X, is often
/// wrong. Where there is no release in between, Qt knows.
bool HeldKeys::isHeld(const QKeyEvent& press)
{
    constexpr quint64 sameMoment = 2; // nobody lets go of a key and presses it again so fast
    constexpr quint64 shortestHold = 100; // the "11" of a scanner is quicker
    const quint64 moment = press.timestamp();
    const bool isSameKey = press.key() == key_;
    if (isSameKey && moment == pressedAt_)
        return isHeld_; // windows and controls are told of the same press
    const bool isRepeated = isSameKey && (releasedAt_ ? moment - *releasedAt_ <= sameMoment : press.isAutoRepeat());
    key_ = press.key();
    pressedAt_ = moment;
    releasedAt_.reset();
    if (!isRepeated)
        heldSince_ = moment;
    return isHeld_ = moment - heldSince_ >= shortestHold;
}

}
