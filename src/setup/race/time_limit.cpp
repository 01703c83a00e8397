#include "setup/race/time_limit.h"

#include "platform/files.h"
#include "platform/numbers.h"
#include "setup/kind_rules.h"

namespace setup {

namespace {
constexpr auto fileName = "ForaControl.dat";
}

std::optional<double> foraControlUsual(const common::RaceKind& kind)
{
    if (rules::withoutTimeLimit.holdsFor(kind))
        return {};
    return rules::longTimeLimitProposed.holdsFor(kind) ? 33 : 10;
}

std::optional<double> llegeixForaControl(const common::Race& race)
{
    const auto usual = foraControlUsual(race.kind());
    if (!usual)
        return {};
    const QStringList lines = platform::readLines(race.file(fileName)).value_or(QStringList());
    const auto stored = platform::parseDecimal(lines.value(0));
    return stored ? stored : usual;
}

void desaForaControl(const common::Race& race, double percent)
{
    platform::writeLines(race.file(fileName), {platform::decimalText(percent)});
}

}
