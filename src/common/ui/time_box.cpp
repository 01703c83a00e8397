#include "common/ui/time_box.h"

#include <QKeyEvent>

namespace common {

namespace {

int lengthOf(TimeBox::Precision precision)
{
    return int(qstrlen(precision == TimeBox::Precision::seconds ? "hh:mm:ss" : "hh:mm:ss:mmm"));
}

}

TimeBox::TimeBox(const QString& name, Precision precision)
    : EntryBox(name, platform::EntryKind::digits, lengthOf(precision))
    , precision_(precision)
{
}

void TimeBox::setPrecision(Precision precision)
{
    precision_ = precision;
    setMaxLength(lengthOf(precision));
}

void TimeBox::setTime(std::optional<RaceTime> time)
{
    setText(!time ? QString() : precision_ == Precision::seconds ? time->text() : time->textWithThousandths());
}

void TimeBox::keyPressEvent(QKeyEvent* event)
{
    const QString typed = event->text();
    const QChar character = typed.size() == 1 ? typed[0] : QChar();
    if (character.isDigit() || character == u':' || character == u';') {
        if (hasSelectedText())
            del();
        if (text().size() == lengthOf(precision_))
            clear();
        const bool colonDue = text().size() == 2 || text().size() == 5 || text().size() == 8;
        if (character.isDigit() && colonDue)
            insert(":");
        else if (!character.isDigit() && (!colonDue || character == u';'))
            return;
    }
    EntryBox::keyPressEvent(event);
}

}
