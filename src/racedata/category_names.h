#pragma once
#include <QString>

namespace racedata {

/// A category spelt out as federations read it: "JUNIO" as "JUNIOR", "F-CAD" as "CADETE FEM.".
/// What has no name of its own stays as it is.
QString canviaNomCategoria(const QString& category);

/// Identity numbers of foreigners begin with "999" there, not with "ESP".
QString canviaDocument(const QString& identity);

}
