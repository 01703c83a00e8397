#include "platform/ui/boxes/arrow_keys.h"

#include <QKeyEvent>

#include <algorithm>

namespace platform {

void ArrowKeys::add(QWidget* box)
{
    boxes_.push_back(box);
    box->installEventFilter(this);
}

bool ArrowKeys::eventFilter(QObject* box, QEvent* event)
{
    const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event)->key() : 0;
    if (key != Qt::Key_Up && key != Qt::Key_Down)
        return false;
    const size_t size = boxes_.size();
    const size_t step = key == Qt::Key_Down ? 1 : size - 1;
    size_t place = size_t(std::find(boxes_.begin(), boxes_.end(), box) - boxes_.begin());
    for (size_t tries = 1; tries < size; ++tries) {
        place = (place + step) % size;
        QWidget* next = boxes_[place];
        if (next && next->isVisible() && next->isEnabled()) {
            next->setFocus(Qt::TabFocusReason);
            break;
        }
    }
    return true;
}

}
