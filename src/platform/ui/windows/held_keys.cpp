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
    if (!key.spontaneous())
        return false; // it waited for its window, and counted when it came from the keyboard
    if (key.type() != QEvent::KeyRelease)
        return isHeld(key) && countsOnce(key);
    if (key.key() == key_)
        releasedAt_ = key.timestamp();
    return false;
}

/// X releases a key that is held at the very moment of each repetition, by the clock of the keyboard.
bool HeldKeys::isHeld(const QKeyEvent& press)
{
    if (!isUnderX_)
        return press.isAutoRepeat();
    // Keyboards wait half a second. What is typed twice while X is busy may have the moments of one that is held.
    constexpr quint64 shortestHold = 400;
    const quint64 moment = press.timestamp();
    const bool isSameKey = press.key() == key_;
    if (isSameKey && moment == pressedAt_)
        return isHeld_; // windows and controls are told of the same press
    if (!isSameKey || releasedAt_ != moment)
        heldSince_ = moment;
    key_ = press.key();
    pressedAt_ = moment;
    releasedAt_.reset();
    return isHeld_ = moment - heldSince_ >= shortestHold;
}

}
