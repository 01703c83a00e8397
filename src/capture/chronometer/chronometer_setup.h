#pragma once
#include <QString>

namespace capture {

/// Which chronometers time a race, and where they are plugged in.
struct ChronometerSetup {
    enum class Devices { timy, tdc8000, both };

    Devices devices = Devices::timy;
    bool timyOnUsb = true;
    int timyPort = 0; ///< 3 for COM3; 0 none
    int tdcPort = 0;
    bool everyChannelFinishes = true; ///< else the channel of a line says whether it is a start

    bool hasTimy() const { return devices != Devices::tdc8000; }
    bool hasTdc() const { return devices != Devices::timy; }

    static ChronometerSetup read(const QString& path);
    void write(const QString& path) const;

    bool operator==(const ChronometerSetup&) const = default;
};

}
