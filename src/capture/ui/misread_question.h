#pragma once
#include "capture/reads/misread_chips.h"
#include "platform/ui/operator/operator.h"

#include <functional>

namespace capture {

/// How a timing window asks while bibs are typed on.
using AsksWhileTyping = std::function<bool(
    const platform::Text& question, const QString& title, const QString& shown, decltype(platform::confirms)* asks)>;

/// Whether they are to be read as they are meant. The next connection proposes that, too.
bool agreesToReadOtherwise(const MisreadChips& misread, const QString& raceFolder, const AsksWhileTyping& asks);

}
