#pragma once
#include "platform/ui/entry_box.h"

namespace common {

/// A box for a time "hh:mm:ss": six digits are enough, the colons come by themselves. A digit in
/// a box that is full begins a new time, so what is proposed needs no deleting.
class TimeBox : public platform::EntryBox {
    Q_OBJECT

public:
    explicit TimeBox(const QString& name);

protected:
    void keyPressEvent(QKeyEvent* event) override;
};

}
