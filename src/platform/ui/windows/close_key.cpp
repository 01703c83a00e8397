#include "platform/ui/windows/close_key.h"

#include <QCursor>
#include <QKeyEvent>
#include <QWindow>

#include <algorithm>

namespace platform {

namespace {

bool hasOnTitle(const QWidget& window, const QPoint& pointer)
{
    return window.isVisible() && window.frameGeometry().contains(pointer) && !window.geometry().contains(pointer);
}

/// A panel's own dialogs stand beside the panel's opener.
QWidget& windowWithKeys(QWidget& window)
{
    QWidget* opener = window.parentWidget()->window();
    while (opener->windowFlags() & Qt::WindowDoesNotAcceptFocus && opener->parentWidget())
        opener = opener->parentWidget()->window();
    return *opener;
}

}

void CloseKey::reaches(QWidget& window)
{
    QWidget& opener = windowWithKeys(window);
    auto* key = opener.findChild<CloseKey*>({}, Qt::FindDirectChildrenOnly);
    (key ? key : new CloseKey(opener))->add(window);
}

CloseKey::CloseKey(QWidget& opener)
    : QObject(&opener)
    , opener_(opener)
{
    opener.installEventFilter(this);
    opener.windowHandle()->installEventFilter(this);
}

void CloseKey::add(QWidget& window)
{
    std::erase(beside_, nullptr);
    beside_.push_back(&window);
    window.windowHandle()->installEventFilter(this);
    if (window.geometry().intersects(opener_.geometry()))
        used_ = &window;
}

bool CloseKey::eventFilter(QObject* watched, QEvent* event)
{
    if (watched->isWindowType()) {
        noteUse(watched, *event);
    } else if (event->type() == QEvent::Close && event->spontaneous()) {
        if (QWidget* meant = meantWindow()) {
            event->ignore();
            meant->close();
            return true;
        }
    }
    return false;
}

void CloseKey::noteUse(const QObject* used, const QEvent& event)
{
    const bool isTyped = event.type() == QEvent::KeyPress && !static_cast<const QKeyEvent&>(event).text().isEmpty();
    const bool coversOpener = used_ && used_->geometry().contains(opener_.geometry());
    if (event.type() != QEvent::MouseButtonPress && (!isTyped || coversOpener))
        return;
    const auto isUsed = [&](const QWidget* window) { return window && window->windowHandle() == used; };
    const auto found = std::ranges::find_if(beside_, isUsed);
    used_ = found == beside_.end() ? nullptr : *found;
}

/// The desktop tells nobody of a click on a title, but the pointer still rests there: on the one whose button closes
/// it, too.
QWidget* CloseKey::meantWindow() const
{
    const QPoint pointer = QCursor::pos();
    for (QWidget* window : beside_)
        if (window && hasOnTitle(*window, pointer))
            return window;
    if (!used_ || !used_->isVisible())
        return nullptr;
    return hasOnTitle(opener_, pointer) && !used_->geometry().contains(pointer) ? nullptr : used_;
}

}
