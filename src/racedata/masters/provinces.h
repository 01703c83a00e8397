#pragma once
#include <QString>

/// Licence files name federations by their provinces, or by the numbers of these.
namespace racedata {

/// The Spanish province with that number; any other text stays as it is.
QString nomProvincia(const QString& code);
/// One that is named after its province, or the regional one.
bool isFederation(QStringView name);

}
