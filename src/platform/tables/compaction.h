#pragma once
#include <QString>

namespace platform {

/// Writes a compacted copy of a database; the source stays as it is. The copy is checked, and
/// there whole or not at all: a Failure leaves what lay at `copy` before.
void compactaBaseDades(const QString& source, const QString& copy);

/// Gives a database the whole contents of another, in one step. Whoever has it open, also on another computer, goes on
/// with the new ones.
void copyDatabase(const QString& source, const QString& target);

}
