#pragma once
#include <QTime>

#include <functional>

namespace platform {

/// Sets the computer's time of day and leaves its date. A Failure when this user may not.
void setComputerHour(QTime hour);

/// Windows are handed this function, so that no test moves the clock of whoever runs it.
using HourSetter = std::function<void(QTime)>;

}
