#pragma once
#include "common/values/times.h"

#include <vector>

/// What a transponder decoder sends. A record begins with 0x8E, has its type in the ninth byte (1 is a
/// passing) and from the eleventh on fields of type, length and data, up to an 0x8F in place of a
/// type. Data may hold any byte, those two included, and is taken as it comes.
namespace capture {

struct DecodedPassing {
    QString code; ///< of the transponder; empty when the record has none
    std::optional<quint64> clock; ///< microseconds since 1970 on the decoder's own clock

    bool operator==(const DecodedPassing&) const = default;
};

/// Cuts the passings out of the bytes of one connection, however they arrive.
class DecoderRecords {
public:
    std::vector<DecodedPassing> take(QByteArrayView bytes);

private:
    /// Noise and data hold start markers too, so each is followed until it proves wrong or ends.
    struct Candidate {
        QByteArray bytes;
        qsizetype nextField;

        enum class Step { goesOn, ends, isNoPassing };
        Step take(char byte);
    };
    std::optional<DecodedPassing> take(char byte);

    std::vector<Candidate> candidates_;
};

/// The time of day of a decoder's clock less a correction, both in microseconds; its date does not count.
common::RaceTime timeOfDay(quint64 clock, double correction);

}
