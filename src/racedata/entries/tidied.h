#pragma once
#include "racedata/rider.h"

/// What was typed or read of a rider, as his row holds it.
namespace racedata {

/// "100 777 888 12", as licences print it, is one number, and so are "100-777-888-12" and "+34 600 12 34 56".
QString withoutGroups(const QString& text);
/// As tables hold texts: no blanks at the end, "´" for an apostrophe.
QString tidied(const QString& text);
/// Of a line of a file: older ones write "Null" or "Nulo" where there is nothing.
QString withoutNull(const QString& line);
/// An empty text takes the other one.
void fillIn(QString& text, const QString& otherwise);
/// His texts also as short as their columns, and his sex as his category tells it.
Rider tidied(Rider rider);
void tidy(Rider& rider, const Columns<Rider>& columns);

}
