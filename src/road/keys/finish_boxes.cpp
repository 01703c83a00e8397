#include "road/keys/finish_boxes.h"

#include "platform/text/numbers.h"
#include "road/keys/key.h"

namespace road {

using common::RaceTime;

FinishBoxes FinishBoxes::of(const racedata::Finisher& rider)
{
    const int thousandths = rider.centesimesTotals;
    return {QString::number(rider.dorsal), QString::number(rider.voltes),
        rider.temps2.isEmpty() ? rider.temps : rider.tempsTotal,
        thousandths ? platform::decimalText(thousandths / 10.0, u',') : QString()};
}

std::optional<RaceTime> FinishBoxes::timeWith(const QString& hundredths)
{
    const auto read = hundredthsIn(hundredths);
    if (!read)
        return {};
    centesimes = hundredths;
    return RaceTime::parse(temps).value() + *read;
}

}
