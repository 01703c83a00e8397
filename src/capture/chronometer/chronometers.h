#pragma once
#include "capture/chronometer/alge_line.h"
#include "capture/chronometer/chronometer_setup.h"
#include "common/race/race.h"
#include "platform/machine/serial_line.h"

#include <memory>

namespace capture {

/// The one source of chronometer lines: a Timy, a TdC 8000 or both. There is no driver for the Timy's own USB
/// protocol; one that appears as a serial port is chosen as such.
class Chronometers : public QObject {
    Q_OBJECT

public:
    using QObject::QObject;
    /// Those of a race stay connected while its official does another job.
    static Chronometers& of(common::Race& race);

    /// Opens all ports of the set-up, or none: then a Failure says why.
    void open(const ChronometerSetup& setup);
    void close();
    /// From now on the lines wait for `goOn`.
    void pause() { isPaused_ = true; }
    void goOn();

    /// As long as one port is open.
    bool isOpen() const;
    /// A cable was pulled since they were opened.
    bool hasLostOne() const;
    const ChronometerSetup& setup() const { return setup_; }

Q_SIGNALS:
    /// Once for every complete line.
    void received(const capture::AlgeLine& line);
    /// Once for a pulled cable; the other chronometer goes on.
    void lost(const QString& reason);

private:
    std::unique_ptr<platform::SerialLine> openPort(int number);
    void handOn(const AlgeLine& line);

    ChronometerSetup setup_;
    bool isPaused_ = false;
    std::vector<AlgeLine> waiting_;
    std::vector<std::unique_ptr<platform::SerialLine>> ports_;
};

}
