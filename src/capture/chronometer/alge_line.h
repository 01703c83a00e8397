#pragma once
#include "common/values/times.h"
#include "platform/files/record_file.h"

#include <vector>

namespace capture {

/// One line of an ALGE chronometer, " 0057 C1  10:12:33.4570 00": status, bib, channel and time of day.
struct AlgeLine {
    QString text;

    enum class Impulse {
        none, ///< only logged
        start,
        finish,
        cancelledFinish,
    };
    /// With `everyChannelFinishes` the line is taken as one of channel 1.
    Impulse impulse(bool everyChannelFinishes = false) const;

    /// 0 without one.
    int dorsal() const;
    /// A blank counts as channel 0.
    int channel() const;
    /// Digits that the chronometer leaves out are 0.
    std::optional<common::RaceTime> time() const;

    /// The same impulse as a valid one of this bib.
    AlgeLine givenTo(int dorsal) const;

    bool operator==(const AlgeLine&) const = default;
};

/// Every line as it came, 33 characters each.
platform::RecordFile<AlgeLine> captureLog(const QString& path);

/// Makes lines of the bytes of one port, wherever they are cut and whatever noise stands between them.
class AlgeLineCutter {
public:
    /// The lines that these bytes complete; the rest waits.
    std::vector<AlgeLine> take(const QByteArray& bytes);

private:
    QByteArray waiting_;
};

}
