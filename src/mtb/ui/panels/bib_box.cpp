#include "mtb/ui/panels/bib_box.h"

#include "platform/machine/clock.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/controls/controls.h"
#include "road/texts.h"

#include <QKeyEvent>

namespace mtb {

BibBox::BibBox(const QString& name)
    : EntryBox(name, platform::EntryKind::digits, 8)
{
    setAlignment(Qt::AlignRight);
}

void BibBox::keyPressEvent(QKeyEvent* event)
{
    delay_ = keys_.of(std::chrono::milliseconds(event->timestamp()), platform::computerClock().ofKeys());
    EntryBox::keyPressEvent(event);
    if (platform::isEnter(*event))
        event->accept();
}

void BibBox::typeOn(const QString& digit)
{
    const QString begun = std::exchange(left_, {});
    insert(underWay_.isTyped() ? begun + digit : digit);
}

void BibBox::focusOutEvent(QFocusEvent* event)
{
    // Not for a question or a menu, after which the typing goes on.
    const Qt::FocusReason reason = event->reason();
    if (reason != Qt::ActiveWindowFocusReason && reason != Qt::PopupFocusReason && reason != Qt::MenuBarFocusReason) {
        left_ = text();
        underWay_.goOn();
        clear();
    }
    EntryBox::focusOutEvent(event);
}

/// What stood there when the box was locked must not run into the first bib afterwards.
void BibBox::changeEvent(QEvent* event)
{
    if (event->type() == QEvent::EnabledChange && !isEnabled())
        clear();
    EntryBox::changeEvent(event);
}

BibBox* searchBox(const QString& name, const QString& tip)
{
    auto* box = platform::withTip(tip, new BibBox(name));
    box->setPlaceholderText(text::searchBib);
    box->setAlignment(Qt::AlignLeft);
    box->setFixedWidth(110);
    return box;
}

}
