#include "common/ui/time_box.h"

#include <QKeyEvent>

namespace common {

namespace {
constexpr int whole = 8; // hh:mm:ss
}

TimeBox::TimeBox(const QString& name)
    : EntryBox(name, platform::EntryKind::digits, whole)
{
}

void TimeBox::keyPressEvent(QKeyEvent* event)
{
    const QString typed = event->text();
    const QChar sign = typed.size() == 1 ? typed[0] : QChar();
    if (sign.isDigit() || sign == u':' || sign == u';') {
        if (hasSelectedText())
            del();
        if (text().size() == whole)
            clear();
        const bool colonDue = text().size() == 2 || text().size() == 5;
        if (sign.isDigit() && colonDue)
            insert(":");
        else if (!sign.isDigit() && (!colonDue || sign == u';'))
            return;
    }
    EntryBox::keyPressEvent(event);
}

}
