#pragma once
#include "common/ui/typed_ahead.h"
#include "platform/machine/key_delay.h"
#include "platform/ui/boxes/entry_box.h"

namespace mtb {

/// A box for one bib after the other: Enter leaves the focus in it, and leaving it empties it.
class BibBox : public platform::EntryBox {
public:
    explicit BibBox(const QString& name);

    /// 0 while it is empty.
    int dorsal() const { return text().toInt(); }
    /// Of the key that is being handled.
    std::chrono::milliseconds keyDelay() const { return delay_; }

    /// A digit that was typed elsewhere. Right after a touch of a list it goes on with the bib that was begun.
    void typeOn(const QString& digit);

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void changeEvent(QEvent* event) override;

private:
    QString left_; ///< figures that stood there when the focus went
    common::BibUnderWay underWay_;
    platform::KeyDelay keys_;
    std::chrono::milliseconds delay_{0};
};

/// Above a list, in which it finds a bib.
BibBox* searchBox(const QString& name, const QString& tip);

}
