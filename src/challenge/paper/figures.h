#pragma once
#include "challenge/standings/standings.h"

/// How the reports of a series write numbers. None of them is ever cut.
namespace challenge {

/// "12", "12.5"
QString pointsText(double points);
/// "045" as behind the times of a race; the sums of many races pass 999.
QString fraction(int thousandths);
/// "1:05"; empty for the same time.
QString gapText(const QString& firstTime, const QString& laterTime);
/// "02 01 00" for the counters of places "020100".
QString countersText(QStringView counters);
/// 0 for a rider who has none in the last race.
int lastPlace(int ultimaClas);

}
