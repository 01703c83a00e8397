#pragma once
#include "capture/decoder/decoder_records.h"
#include "capture/decoder/reads_store.h"

#include <QHash>

namespace tools {

/// Bibs by transponder code, in small letters.
using BibsOfTransponders = QHash<QString, int>;
BibsOfTransponders obreBaseCursa(const QString& raceFolder);

struct NumberedPassing {
    int number;
    std::optional<int> bib;
    capture::TransponderRead read;

    /// "   7-  104  AB-12345  10:00:00:500"
    QString line() const;
};

/// Gives each passing its number, its time of day and, where it is known, its rider's bib.
struct PassingLog {
    double correction = 0; ///< microseconds
    BibsOfTransponders bibs;
    int count = 0;

    /// A passing without the decoder's clock gets the hour of its arrival.
    NumberedPassing tractaPas(const capture::DecodedPassing& passing, QTime arrival);
};

}
