#include "platform/machine/computer_hour.h"

#include "platform/failure.h"
#include "platform/texts.h"

#include <QDateTime>

#ifdef Q_OS_WIN
#include <qt_windows.h>
#else
#include <ctime>
#endif

namespace platform {

void setComputerHour(QTime hour)
{
#ifdef Q_OS_WIN
    SYSTEMTIME moment;
    GetLocalTime(&moment);
    moment.wHour = WORD(hour.hour());
    moment.wMinute = WORD(hour.minute());
    moment.wSecond = WORD(hour.second());
    moment.wMilliseconds = WORD(hour.msec());
    const bool isSet = SetLocalTime(&moment);
#else
    const timespec moment{QDateTime(QDate::currentDate(), hour).toSecsSinceEpoch(), hour.msec() * 1'000'000L};
    const bool isSet = clock_settime(CLOCK_REALTIME, &moment) == 0;
#endif
    if (!isSet)
        throw Failure(text::hourNotSet.with(qt_error_string()));
}

}
