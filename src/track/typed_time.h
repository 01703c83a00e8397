#pragma once
#include <QString>

namespace track {

/// Why this text is not taken for a rider's time; empty when it is. A time has all its figures from the hours on, of
/// which no ride takes ten, and `fraction` figures behind the seconds. These may be left out, but not a part of them.
QString faultOfTime(const QString& typed, qsizetype fraction = 3);

}
