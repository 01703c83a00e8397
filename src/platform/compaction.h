#pragma once
#include <QString>

namespace platform {

/// Writes a compacted copy of a database; the source stays as it is. The copy is checked, and
/// there whole or not at all: a Failure leaves what lay at `copy` before.
void compactaBaseDades(const QString& source, const QString& copy);

}
