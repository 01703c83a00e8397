#include "platform/ui/boxes/entry_box.h"

#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/boxes/entry_filter.h"
#include "platform/ui/windows/window.h"

#include <QKeyEvent>

namespace platform {

EntryBox::EntryBox(const QString& name, EntryKind kind, int width)
    : filter_(new EntryFilter(this, kind))
{
    setObjectName(name);
    if (width > 0)
        setMaxLength(width);
}

void EntryBox::setLimits(double minimum, double maximum)
{
    minimum_ = minimum;
    maximum_ = maximum;
}

void EntryBox::setWayForLists(const QString& way)
{
    filter_->setWayForLists(way);
}

void EntryBox::setStandIns(const std::function<bool(const QString&)>& isStandIn)
{
    filter_->setStandIns(isStandIn);
}

QString EntryBox::fault() const
{
    return faultOfEntry(text(), filter_->kind(), minimum_, maximum_);
}

void EntryBox::keyPressEvent(QKeyEvent* event)
{
    auto* window = dynamic_cast<Window*>(this->window());
    if (isEnter(*event)) {
        if (const QString problem = fault(); !problem.isEmpty()) {
            if (window)
                window->say(problem, this);
            selectAll();
            return;
        }
        if (window)
            window->say({});
        Q_EMIT entered();
        // Whoever listened may have moved the focus on; otherwise the window does.
        if (hasFocus())
            event->ignore();
        return;
    }
    QLineEdit::keyPressEvent(event);
}

}
