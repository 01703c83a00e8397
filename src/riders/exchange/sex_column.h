#pragma once
#include "riders/exchange/rider_lines.h"

namespace riders::imports {

/// How the lines of a sheet tell men and women: in words or letters, of which "M" and "H" can mean both.
class SexColumn {
public:
    /// Where only women ride, an "M" is one of them, too.
    SexColumn(const ImportLines& lines, const Form& form, bool onlyWomenRide);

    /// 'M' or 'F' for "Home", "Mujer" or "D", too; what is neither stays.
    QString letterOf(const QString& written) const;

private:
    QString womensLetter_; ///< where it would otherwise be a man's
};

}
