#pragma once
#include "road/finish_entry.h"

/// The words that say where the entry of a finish stands.
namespace road {

/// What the entry waits for, or what it is about to do.
QString prompt(const FinishEntry& entry);

/// The mode that is on; empty while finishes are entered one by one.
QString modeName(const FinishEntry& entry);

/// Whom the boxes are about; empty while a bib is awaited.
QString riderAtTheBoxes(const FinishEntry& entry);

/// All that was refused and still stands, then what is to be said of the last entry.
QString messageOf(const FinishEntry& entry);

}
