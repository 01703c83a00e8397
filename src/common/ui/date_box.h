#pragma once
#include "platform/ui/boxes/entry_box.h"

class QCalendarWidget;

namespace common {

/// A date, typed or picked. The calendar is open while the box has the focus and nothing is typed.
class DateBox : public platform::EntryBox {
public:
    explicit DateBox(const QString& name);

protected:
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void openCalendar();

    QCalendarWidget* calendar_ = nullptr;
};

}
