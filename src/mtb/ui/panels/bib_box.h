#pragma once
#include "platform/machine/key_delay.h"
#include "platform/ui/controls/entry_box.h"

namespace mtb {

/// A box for one bib after the other: Enter leaves the focus in it, and leaving it empties it.
class BibBox : public platform::EntryBox {
public:
    explicit BibBox(const QString& name);

    /// 0 while it is empty.
    int dorsal() const { return text().toInt(); }
    /// Of the key that is being handled.
    std::chrono::milliseconds keyDelay() const { return delay_; }

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void changeEvent(QEvent* event) override;

private:
    platform::KeyDelay keys_;
    std::chrono::milliseconds delay_{0};
};

}
