#include "mtb/ui/console/bib_box.h"

#include "platform/clock.h"

#include <QKeyEvent>

namespace mtb {

using namespace std::chrono_literals;

std::chrono::milliseconds KeyDelay::of(std::chrono::milliseconds stamp, std::chrono::milliseconds now)
{
    // Nothing holds a key up for longer: beyond it, one of the two clocks has jumped.
    constexpr auto longestWait = 10s;
    if (stamp == 0ms)
        return 0ms;
    const auto lead = now - stamp;
    if (!leastLead_ || lead < *leastLead_ || lead - *leastLead_ > longestWait)
        leastLead_ = lead;
    return lead - *leastLead_;
}

BibBox::BibBox(const QString& name)
    : EntryBox(name, platform::EntryKind::digits, 8)
{
    setAlignment(Qt::AlignRight);
}

void BibBox::keyPressEvent(QKeyEvent* event)
{
    delay_ = keys_.of(std::chrono::milliseconds(event->timestamp()), platform::computerClock().steady());
    EntryBox::keyPressEvent(event);
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter)
        event->accept();
}

void BibBox::focusOutEvent(QFocusEvent* event)
{
    // Not for a question or a menu, after which the typing goes on.
    const Qt::FocusReason reason = event->reason();
    if (reason != Qt::ActiveWindowFocusReason && reason != Qt::PopupFocusReason && reason != Qt::MenuBarFocusReason)
        clear();
    EntryBox::focusOutEvent(event);
}

}
