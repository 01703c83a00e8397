#pragma once
#include <QString>

namespace common {

/// What names are sorted and sought by, the same on every computer: letters without case
/// and accents, Ñ behind N, "l·l" as "ll". "GÜELL I MAÑÀ" and "Güell i Mañà" are one name.
QString nameKey(const QString& name);

}
