#include "setup/tie_break_preset.h"

#include "platform/failure.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/paths.h"
#include "setup/texts.h"

namespace setup {

namespace {

using R = common::RegistreCursa;

constexpr auto rulesFile = "desempates.dat";
constexpr qsizetype lineCount = 16;
const QString stagePreset = "desempates vuelta.dat";
const QString usualPreset = "desempates linea.dat";

QString presetByType(const Occasion& occasion, const QString& otherwise)
{
    namespace rules = common::rules;
    if (rules::byPoints.holdsFor(occasion.kind))
        return "desempates puntos.dat";
    if (rules::sprintsTakeSecondsOff.holdsFor(occasion.kind))
        return "desempates tiempo.dat";
    if (rules::isMountainRun.holdsFor(occasion.kind))
        return "desempates Atletismo.dat";
    if (rules::neverTied.holdsFor(occasion.kind))
        return "desempates Eliminación.dat";
    return otherwise;
}

void takeRules(R& record, const QStringList& lines)
{
    constexpr std::pair<int, QString R::*> orders[] = {
        {2, &R::ordreGeneral},
        {4, &R::ordreEquips},
        {5, &R::codiEquips},
        {7, &R::codiPassos},
        {8, &R::ordreMuntanya},
        {9, &R::ordreMetesVolants},
        {10, &R::ordreSprintsEspecials},
        {11, &R::ordreInterVolta},
        {12, &R::ordreClasEspecial},
        {13, &R::ordreRegularitat},
    };
    for (const auto& [line, field] : orders)
        record.*field = lines.value(line - 1);
    record.modeEquips = platform::parseWhole(lines.value(5)).value_or(0);
    record.modeExequo = platform::parseWhole(lines.value(15)).value_or(record.modeExequo);
}

}

QString presetForNewRace(const Occasion& occasion, const common::Folders& folders)
{
    return platform::joined(
        folders.desempats, occasion.series == Series::tour ? stagePreset : presetByType(occasion, usualPreset));
}

QString presetForChangedType(const Occasion& occasion, const common::Folders& folders)
{
    return platform::joined(
        folders.desempats, presetByType(occasion, occasion.series == Series::tour ? stagePreset : usualPreset));
}

void desempats(common::Race& race, const QString& preset)
{
    const QStringList lines = platform::readLines(preset).value_or(QStringList());
    if (lines.size() < lineCount)
        throw platform::Failure(text::presetIncomplete.with(preset));
    platform::writeLines(race.file(rulesFile), lines.first(lineCount));
    race.changeRecord([&](R& record) { takeRules(record, lines); });
}

void llegirdades(const common::Race& race, R& record)
{
    takeRules(record, platform::readLines(race.file(rulesFile)).value_or(QStringList()));
}

}
