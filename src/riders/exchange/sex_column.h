#pragma once
#include "riders/exchange/rider_lines.h"

namespace riders::imports {

/// How the lines of a sheet tell men and women: in words or letters, of which "M" can mean both.
class SexColumn {
public:
    SexColumn(const ImportLines& lines, const Form& form);

    /// 'M' or 'F' for "Home", "Mujer" or "D", too; what is neither stays.
    QString letterOf(const QString& written) const;

private:
    bool womenAreM_;
};

}
