#pragma once
#include "common/ui/time_box.h"

#include <QFocusEvent>

namespace tools {

/// A box that is emptied whenever the operator goes into it, unless its text was refused and is to be corrected.
template <class Box>
class Emptied : public Box {
public:
    using Box::Box;

protected:
    void focusInEvent(QFocusEvent* event) override
    {
        const bool comesBack
            = event->reason() == Qt::ActiveWindowFocusReason || event->reason() == Qt::PopupFocusReason;
        if (!comesBack && !this->property("wrong").toBool())
            this->clear();
        Box::focusInEvent(event);
    }
};

/// A time of the calculator. Enter leads on only from a whole time; so does any character in a full
/// box with thousandths. "3:27:41" is typed as it is written. `entered()` tells of an Enter in the empty box.
class TimeField : public Emptied<common::TimeBox> {
public:
    using Emptied::Emptied;

    /// As far as it is typed. Minutes or seconds above 59 are said in the window, and give nothing.
    std::optional<common::RaceTime> checkedTime();

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    bool hasSingleDigitAtItsEnd() const;
};

}
