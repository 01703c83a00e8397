#pragma once
#include "capture/reads/misread_chips.h"
#include "platform/ui/operator/operator.h"

#include <functional>

namespace capture {

/// How a timing window asks while bibs are typed on.
using AsksWhileTyping = std::function<platform::Answer(const platform::Question& question)>;

/// Whether they are to be read as they are meant, which the next connection proposes, too, or all the same as was
/// chosen. Nothing where they are to wait.
std::optional<ReadingRules> howToRead(
    const MisreadChips& misread, const ReadingRules& chosen, const QString& raceFolder, const AsksWhileTyping& asks);

}
