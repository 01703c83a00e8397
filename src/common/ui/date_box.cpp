#include "common/ui/date_box.h"

#include "common/texts.h"
#include "common/values/dates.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/windows/window.h"

#include <QCalendarWidget>
#include <QKeyEvent>

namespace common {

DateBox::DateBox(const QString& name)
    : EntryBox(name, platform::EntryKind::text, 10)
{
}

void DateBox::openCalendar()
{
    if (!calendar_) {
        calendar_ = platform::named(new QCalendarWidget(window()), "MonthView1");
        calendar_->setVerticalHeaderFormat(QCalendarWidget::NoVerticalHeader);
        calendar_->setAutoFillBackground(true);
        for (QWidget* part : calendar_->findChildren<QWidget*>())
            part->setFocusPolicy(Qt::NoFocus);
        platform::on(calendar_, &QCalendarWidget::clicked, this, [this](QDate date) {
            setText(storedDate(date));
            calendar_->hide();
            focusNextChild();
        });
    }
    calendar_->setSelectedDate(parseDate(text()).value_or(QDate::currentDate()));
    calendar_->adjustSize();
    calendar_->move(mapTo(window(), QPoint(0, height() + 2)));
    calendar_->show();
    calendar_->raise();
}

void DateBox::focusInEvent(QFocusEvent* event)
{
    EntryBox::focusInEvent(event);
    openCalendar();
}

void DateBox::focusOutEvent(QFocusEvent* event)
{
    EntryBox::focusOutEvent(event);
    if (calendar_ && event->reason() != Qt::ActiveWindowFocusReason)
        calendar_->hide();
}

void DateBox::keyPressEvent(QKeyEvent* event)
{
    if (calendar_)
        calendar_->hide();
    if (platform::isEnter(*event) && !parseDate(text())) {
        if (auto* window = dynamic_cast<platform::Window*>(this->window()))
            window->say(text::dataEstaMalEntradaEntralaFormat, this);
        selectAll();
        return;
    }
    EntryBox::keyPressEvent(event);
}

}
