#include "setup/race/time_limit.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "racedata/conditions.h"
#include "racedata/status.h"
#include "setup/kind_rules.h"

namespace setup {

namespace {

constexpr auto fileName = "ForaControl.dat";

std::optional<double> storedIn(const QString& path)
{
    const QStringList lines = platform::readLines(path).value_or(QStringList());
    return platform::isCutShort(path) ? std::nullopt : platform::parseDecimal(lines.value(0));
}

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
    const auto stored = storedIn(race.file(fileName));
    return stored ? stored : usual;
}

QString damagedTimeLimit(const common::Race& race)
{
    const QString path = race.file(fileName);
    return platform::exists(path) && !storedIn(path) ? path : QString();
}

void desaForaControl(const common::Race& race, double percent)
{
    platform::writeLines(race.file(fileName), {platform::decimalText(percent)});
}

void endForaControl(common::Race& race)
{
    const racedata::Condition late{"retirat=?", {racedata::letterOf(racedata::Status::outsideLimit)}};
    if (foraControlUsual(race.kind()) || racedata::countRows(race.database(), tables::riders, late) == 0)
        return;
    race.store(common::Change::finishes, [&](platform::Transaction& transaction) {
        racedata::posaCamp(transaction, tables::riders, "retirat", QString(), late);
    });
}

}
