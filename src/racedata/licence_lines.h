#pragma once
#include "racedata/licence_files.h"

/// The lines of the federations' files, one parser for each form (see LicenceSource::parse).
namespace racedata {

bool liniaTORV(QStringView line, const LicenceContext& context, Licence* licence);
bool liniaTarvenca(QStringView line, const LicenceContext& context, Licence* licence);
bool liniaBalear(QStringView line, const LicenceContext& context, Licence* licence);
bool liniaMadrid(QStringView line, const LicenceContext& context, Licence* licence);
bool liniaGenerica(QStringView line, const LicenceContext& context, Licence* licence);

}
