#include "road/bib_check.h"

#include "road/texts.h"

#include <algorithm>

namespace road {

const platform::Text* faultOfBib(const racedata::Arrivals::Rows& riders)
{
    using racedata::Status;
    const auto anyIs = [&](Status status) {
        return std::ranges::any_of(riders, [&](const auto& rider) { return rider->retirat == status; });
    };
    return riders.empty()             ? &text::noEstaInscrit
        : anyIs(Status::withdrawn)    ? &text::estaRetirat
        : anyIs(Status::outsideLimit) ? &text::jaEstaForaDeControl
                                      : nullptr;
}

QString aboutBib(int dorsal, const platform::Text& what)
{
    return text::elDorsal.trimmed() + QString(" %1 ").arg(dorsal) + what.in(platform::language()).simplified();
}

}
