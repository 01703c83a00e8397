#include "platform/ui/windows/close_key.h"

#include <QKeyEvent>
#include <QWidget>
#include <QWindow>

namespace platform {

CloseKey::CloseKey(QWidget& window)
    : QObject(&window)
    , window_(window)
    , opener_(*window.parentWidget()->window())
    , isLookedAt_(window.geometry().intersects(opener_.geometry()))
{
    window.windowHandle()->installEventFilter(this);
    opener_.windowHandle()->installEventFilter(this);
    window.parentWidget()->window()->installEventFilter(this);
}

bool CloseKey::eventFilter(QObject* watched, QEvent* event)
{
    if (watched->isWindowType())
        noteUse(watched, *event);
    else if (event->type() == QEvent::Close && event->spontaneous() && isLookedAt_ && window_.isVisible()) {
        event->ignore();
        window_.close();
        return true;
    }
    return false;
}

void CloseKey::noteUse(const QObject* used, const QEvent& event)
{
    const bool isTyped = event.type() == QEvent::KeyPress && !static_cast<const QKeyEvent&>(event).text().isEmpty();
    const bool coversOpener = window_.geometry().contains(opener_.geometry());
    if (event.type() == QEvent::MouseButtonPress || (isTyped && !coversOpener))
        isLookedAt_ = used == window_.windowHandle();
}

}
