#pragma once
#include "common/race/race_kind.h"

#include <QString>

namespace shell {

/// The picture that stands for this kind of race, a file's name in the folder of pictures.
QString racePicture(const common::RaceKind& kind);

}
