#include "capture/chronometer/chronometer_setup.h"

#include "platform/files/files.h"
#include "platform/machine/serial_line.h"
#include "platform/text/numbers.h"

#include <algorithm>

namespace capture {

ChronometerSetup ChronometerSetup::read(const QString& path)
{
    const platform::Items items(platform::readItems(path).value_or(QStringList()));
    // The file counts the ports from 0.
    const auto port = [&](int place) { return std::clamp(items.number(place, -1) + 1, 0, platform::lastComPort); };
    return {
        Devices(std::clamp(items.number(0), 0, 2)), items.number(1, 1) == 1, port(2), port(3), items.number(4, 1) == 1};
}

void ChronometerSetup::write(const QString& path) const
{
    using platform::numberLine;
    platform::writeLines(path,
        {numberLine(int(devices)), numberLine(timyOnUsb), numberLine(timyPort - 1), numberLine(tdcPort - 1),
            numberLine(everyChannelFinishes)});
}

}
