#pragma once
#include "platform/ui/entry_box.h"

#include <chrono>
#include <optional>

namespace mtb {

/// How long a key has waited for a busy program. The keyboard stamps each key by a clock of its own; the shortest wait
/// ever seen tells how that clock stands to ours.
class KeyDelay {
public:
    std::chrono::milliseconds of(std::chrono::milliseconds stamp, std::chrono::milliseconds now);

private:
    std::optional<std::chrono::milliseconds> leastLead_;
};

/// A box for one bib after the other: Enter leaves the focus in it, and leaving it empties it.
class BibBox : public platform::EntryBox {
public:
    static constexpr int highest = 9999;

    explicit BibBox(const QString& name);

    /// 0 while it is empty.
    int dorsal() const { return text().toInt(); }
    /// Of the key that is being handled.
    std::chrono::milliseconds keyDelay() const { return delay_; }

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

private:
    KeyDelay keys_;
    std::chrono::milliseconds delay_{0};
};

}
