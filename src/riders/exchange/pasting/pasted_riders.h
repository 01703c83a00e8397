#pragma once
#include "riders/exchange/pasting/pasted_headings.h"
#include "riders/exchange/sex_column.h"

namespace riders::imports {

/// Makes riders of pasted rows.
class PastedRiders {
public:
    /// Riders whose rows name no race ride in `numCursa`.
    explicit PastedRiders(const ImportLines& lines, int numCursa = 0, bool onlyWomenRide = false);

    const Form& form() const { return headings_.form; }
    bool hasSoundBirth(const ImportLine& line) const;
    racedata::Rider riderOf(const ImportLine& line) const;

private:
    PastedHeadings headings_;
    int numCursa_;
    SexColumn sexes_;
};

}
