#include "common/ui/time_box.h"

#include "platform/ui/boxes/enter_key.h"

#include <QKeyEvent>

namespace common {

namespace {

/// In the order of the precisions.
constexpr const char* forms[] = {"hh:mm", "hh:mm:ss", "hh:mm:ss:cc", "hh:mm:ss:mmm"};

int lengthOf(TimeBox::Precision precision)
{
    return int(qstrlen(forms[int(precision)]));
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
    const int unshown = lengthOf(Precision::thousandths) - lengthOf(precision_);
    setText(time ? time->textWithThousandths().chopped(unshown) : QString());
}

std::optional<RaceTime> TimeBox::parse(const QString& text, Precision precision)
{
    const bool lacksThousandths = precision == Precision::thousandths && text.size() == lengthOf(Precision::seconds);
    if (text.size() != lengthOf(precision) && !lacksThousandths)
        return {};
    const char* unshown = precision == Precision::minutes ? ":00" : precision == Precision::hundredths ? "0" : "";
    return RaceTime::parse(QString(text + unshown));
}

QString TimeBox::form() const
{
    return forms[int(precision_)];
}

void TimeBox::keyPressEvent(QKeyEvent* event)
{
    const QString typed = event->text();
    const QChar character = typed.size() == 1 ? typed[0] : QChar();
    isTypedAnew_ = isTypedAnew_ && isModified();
    if (character.isDigit() || character == u':' || character == u';') {
        if (hasSelectedText())
            del();
        if (text().size() >= lengthOf(precision_)) {
            typedOver_ = isModified() ? text() : QString();
            clear();
            setMaxLength(lengthOf(precision_));
        }
        isTypedAnew_ = isTypedAnew_ || text().isEmpty();
        const bool colonDue = text().size() == 2 || text().size() == 5 || text().size() == 8;
        if (character.isDigit() && colonDue)
            insert(":");
        else if (!character.isDigit() && (!colonDue || character == u';'))
            return;
    } else if (!platform::isEnter(*event)) {
        typedOver_.clear();
    } else if (!typedOver_.isEmpty() && !time()) {
        const QString keyed = std::exchange(typedOver_, {}) + text().remove(u':');
        setMaxLength(int(keyed.size()));
        setText(keyed);
    }
    EntryBox::keyPressEvent(event);
    if (platform::isEnter(*event))
        typedOver_.clear();
}

void TimeBox::focusOutEvent(QFocusEvent* event)
{
    typedOver_.clear();
    EntryBox::focusOutEvent(event);
}

}
