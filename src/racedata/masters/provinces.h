#pragma once
#include <QString>

/// Licence files may name a federation by the number of its province.
namespace racedata {

/// The Spanish province with that number; any other text stays as it is.
QString nomProvincia(const QString& code);

}
