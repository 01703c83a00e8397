#include "tools/ui/calculator/fields.h"

#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/windows/window.h"
#include "tools/calculator/time_calculations.h"
#include "tools/texts.h"

namespace tools {

std::optional<common::RaceTime> TimeField::checkedTime()
{
    const auto time = decimalMil(text());
    static_cast<platform::Window*>(window())->say(time ? QString() : text::aboveFiftyNine, this);
    if (!time)
        setFocus();
    return time;
}

bool TimeField::hasSingleDigitAtItsEnd() const
{
    constexpr qsizetype hour = 1, minutes = 4, seconds = 7;
    const qsizetype length = text().size();
    const bool mayHaveThousandths = maxLength() > seconds + 1;
    return !hasSelectedText() && (length == hour || length == minutes || (length == seconds && mayHaveThousandths));
}

void TimeField::keyPressEvent(QKeyEvent* event)
{
    constexpr qsizetype lengthOfSeconds = 8;
    const bool enter = platform::isEnter(*event);
    const bool isCharacter = !event->text().isEmpty() && event->text()[0].isPrint();
    const bool isFull = text().size() == maxLength() && !hasSelectedText();
    if (isFull && (enter || (isCharacter && maxLength() > lengthOfSeconds))) {
        if (checkedTime())
            focusNextChild();
    } else if (enter && text().size() == lengthOfSeconds) {
        insert(":");
    } else if (enter && text().isEmpty()) {
        Q_EMIT entered();
    } else if (!enter) {
        if (event->text() == u":" && hasSingleDigitAtItsEnd()) {
            setCursorPosition(int(text().size()) - 1);
            insert("0");
            end(false);
        }
        TimeBox::keyPressEvent(event);
    }
}

}
