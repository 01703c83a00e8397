#include "setup/ties/tie_break_preset.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "setup/kind_rules.h"
#include "setup/race/chosen_kind.h"
#include "setup/texts.h"
#include "setup/ties/race_rules.h"

#include <algorithm>

namespace setup {

using common::Competition;

namespace {

constexpr qsizetype lineCount = 16;
const QString stagePreset = "desempates vuelta.dat";
const QString challengePreset = "desempates challenge.dat"; ///< once a race of a challenge has saved its own
const QString usualPreset = "desempates linea.dat";

QString presetByType(const Occasion& occasion, const QString& otherwise)
{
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

}

QString presetToSave(const Occasion& occasion, const common::Folders& folders)
{
    const QString usual = occasion.competition == Competition::challenge ? challengePreset : usualPreset;
    return platform::joined(folders.desempats,
        occasion.competition == Competition::stageRace ? stagePreset : presetByType(occasion, usual));
}

QString presetForNewRace(const Occasion& occasion, const common::Folders& folders)
{
    const QString saved = presetToSave(occasion, folders);
    return platform::exists(saved) ? saved : platform::joined(folders.desempats, usualPreset);
}

QString presetForChangedType(const Occasion& occasion, const common::Folders& folders)
{
    return occasion.competition == Competition::stageRace
        ? platform::joined(folders.desempats, presetByType(occasion, stagePreset))
        : presetForNewRace(occasion, folders);
}

void desempats(common::Race& race, const QString& preset)
{
    if (platform::linesIn(preset).size() < lineCount)
        throw platform::Failure(text::presetIncomplete.with(preset));
    RaceRules::put(race, TieBreaks::read(preset).value_or(TieBreaks()));
}

void llegirdades(const common::Race& race, common::RegistreCursa& record)
{
    auto rules = TieBreaks::read(tieBreakFile(race.folder()));
    if (!rules || !rules->isWhole())
        rules = TieBreaks::read(presetForChangedType(Occasion::of(race), race.installation().folders()));
    if (rules && rules->isWhole())
        rules->storeIn(record);
}

void followOrder(const common::Race& race, common::RegistreCursa& record, const std::vector<OrderOption>& before)
{
    auto rules = TieBreaks::read(tieBreakFile(race.folder()));
    if (!rules || !rules->isWhole())
        return;
    const auto chosen = size_t(std::max(0, rules->opcioGeneral));
    const QString order = generalOptionsOf(race, occasionOf(record, race)).at(chosen).ordre;
    // One that is none of the options stays.
    if (rules->ordreGeneral != before.at(chosen).ordre || rules->ordreGeneral == order)
        return;
    record.ordreGeneral = rules->ordreGeneral = order;
    rules->write(tieBreakFile(race.folder()));
}

}
