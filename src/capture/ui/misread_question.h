#pragma once
#include "capture/reads/misread_chips.h"
#include "platform/ui/operator/operator.h"

#include <functional>

namespace capture {

/// How a timing window asks while bibs are typed on.
using AsksWhileTyping = std::function<platform::Answer(const platform::Question& question)>;

/// By which connection they are to be read anew: as they are meant, which the next one proposes too, or all the same as
/// was chosen. Nothing where they are to wait until the official connects again.
std::optional<Connection> howToRead(
    const MisreadChips& misread, Connection connection, const QString& raceFolder, const AsksWhileTyping& asks);

}
