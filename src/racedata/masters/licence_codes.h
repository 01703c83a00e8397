#pragma once
#include "racedata/rider.h"

/// The federations number their categories; this turns the number into the rider's category,
/// sex and kind, and marks the licences of officials and staff.
namespace racedata {

enum class LicenceCodes { national, tarvenca };

/// Reads name and UCI code of the rider. Youth categories follow his age in `year`. An unknown
/// code gives "X-" and the number; staff and unknown codes get a "." behind identity number and
/// licence.
void categoriaFederacio(Rider& rider, double code, LicenceCodes codes, int year);

}
