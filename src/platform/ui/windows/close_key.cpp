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
    if (event.type() == QEvent::Leave)
        if (QWidget* pointed = windowPointedAt())
            used_ = pointed;
    const bool isTyped = event.type() == QEvent::KeyPress && !static_cast<const QKeyEvent&>(event).text().isEmpty();
    const bool coversOpener = used_ && used_->geometry().contains(opener_.geometry());
    if (event.type() != QEvent::MouseButtonPress && (!isTyped || coversOpener))
        return;
    const auto isUsed = [&](const QWidget* window) { return window && window->windowHandle() == used; };
    const auto found = std::ranges::find_if(beside_, isUsed);
    used_ = found == beside_.end() ? nullptr : *found;
}

/// The one at whose title the pointer is: the desktop tells nobody of a click there.
QWidget* CloseKey::windowPointedAt() const
{
    const auto isPointedAt = [](const QWidget* window) { return window && hasOnTitle(*window, QCursor::pos()); };
    const auto found = std::ranges::find_if(beside_, isPointedAt);
    return found == beside_.end() ? nullptr : *found;
}

QWidget* CloseKey::meantWindow() const
{
    if (QWidget* pointed = windowPointedAt())
        return pointed;
    if (!used_ || !used_->isVisible())
        return nullptr;
    // The button in the opener's title closes the opener.
    const QPoint pointer = QCursor::pos();
    return hasOnTitle(opener_, pointer) && !used_->geometry().contains(pointer) ? nullptr : used_;
}

}
