#pragma once
#include <QtGlobal>

#include <optional>

class QKeyEvent;

namespace platform {

/// With cold fingers or gloves a key is easily held until the keyboard repeats it. What takes a time, answers a
/// question or writes a figure counts once all the same; keys that lead through boxes and lists go on, and so do those
/// that delete or write letters.
class HeldKeys {
public:
    /// Qt knows which keys are repeated, but under X it guesses, and is often wrong.
    explicit HeldKeys(bool isUnderX)
        : isUnderX_(isUnderX)
    {
    }

    /// To be told of every press and release, in their order.
    bool isOneTooMany(const QKeyEvent& key);

private:
    bool isHeld(const QKeyEvent& press);

    bool isUnderX_;
    int key_ = 0; ///< the last one that was pressed
    // Milliseconds.
    quint64 heldSince_ = 0;
    quint64 pressedAt_ = 0;
    std::optional<quint64> releasedAt_;
    bool isHeld_ = false;
};

}
