#include "road/entry_prompts.h"

#include "common/values/names.h"
#include "results/texts.h"
#include "road/kind_rules.h"
#include "road/notices/bib_check.h"
#include "road/texts.h"

#include <map>

namespace road {

namespace {

const std::map<EntryMode, platform::Text> modeNames = {
    {EntryMode::edit, text::modeActivatEditarCorredor},
    {EntryMode::remove, text::modeActivatBorrarCorredor},
    {EntryMode::insert, text::modeActivatInsertarCorredor},
    {EntryMode::time, text::modeActivatModificacioTemps},
    {EntryMode::laps, text::modeActivatModificacioVoltes},
    {EntryMode::tie, text::modeActivatModificacioExaequo},
    {EntryMode::withdrawn, text::corredorsRetirats},
    {EntryMode::bonus, text::entradaBonificacions},
    {EntryMode::penalty, text::entradaPenalitzacions},
};

/// What has to be done before a bib that was refused for its status can be entered.
QString adviceOn(int dorsal, const FinishEntry& entry)
{
    if (entry.givesSeconds() && entry.book().isOnTheRoad(dorsal))
        return text::howFinishersComeIn.with(
            (entry.isPressed(EntryMode::bonus) ? text::bonificacio : text::penalitzacio).trimmed());
    const auto riders = entry.book().arrivals().crossingWith(dorsal);
    const platform::Text* fault = faultOfBib(riders);
    if (fault == &text::estaRetirat) {
        const common::RegistreCursa& stage = entry.book().race().record();
        const int left = riders.front()->etapaRet;
        const bool leftBefore = stage.isStageRace() && left > 0 && left < stage.numEtapa;
        return leftBefore ? text::leftInStage.with(left) : QString(text::howWithdrawnComeBack);
    }
    if (fault == &text::jaEstaForaDeControl)
        return entry.showsWithdrawn() ? text::howLateRidersWithdraw : text::howLateRidersComeIn;
    return {};
}

}

QString prompt(const FinishEntry& entry)
{
    const EntryMode mode = entry.mode();
    const FinishBox focus = entry.boxes().focus;
    // A figure in the list begins a bib too.
    if (const FinishEntry::Row behind = entry.behindTheGap();
        behind && (focus == FinishBox::dorsal || focus == FinishBox::list))
        return text::esperaDorsalIntercalarloLloc + QString(" %1").arg(behind->arribada);
    switch (focus) {
    case FinishBox::voltes:
        // Where laps are won, whoever has ridden them all may be behind.
        return rules::byPoints.holdsFor(entry.book().kind().type) ? text::enterLapsBehindFirst : text::enterLapsLost;
    case FinishBox::temps:
        return mode == EntryMode::bonus || mode == EntryMode::penalty ? modeNames.at(mode) : text::entradaDeTemps;
    case FinishBox::centesimes:
        return text::entradaTempsEnEsperaDeCentessimes;
    case FinishBox::dorsal:
        return entry.showsWithdrawn() ? text::esperaEntradaUnDorsalRetirat : text::esperaEntradaUnDorsal;
    case FinishBox::list:
        break;
    }
    if (mode != EntryMode::finishes && mode != EntryMode::withdrawn)
        return modeNames.at(mode);
    const FinishEntry::Row rider = entry.current();
    return rider
        ? text::seleccionat.trimmed() + QString("  %1  -  %2").arg(rider->dorsal).arg(common::shownName(*rider))
        : QString();
}

QString modeName(const FinishEntry& entry)
{
    if (entry.mode() != EntryMode::finishes)
        return QString(modeNames.at(entry.mode())).simplified();
    return entry.entersTies() ? text::exaequo.trimmed() : QString();
}

QString riderAtTheBoxes(const FinishEntry& entry)
{
    const FinishEntry::Row rider = entry.atTheBoxes();
    return rider ? common::shownName(*rider) : QString();
}

QString messageOf(const FinishEntry& entry)
{
    const QStringList refusals = entry.refusals().reasons();
    QStringList parts = entry.refusals().told([&](int dorsal) { return adviceOn(dorsal, entry); });
    if (!refusals.isEmpty() && entry.escapeClearsRefusals())
        parts.append(u'(' + text::escapeClearsRefusals + u')');
    if (!refusals.contains(entry.problem()))
        parts.append(entry.problem());
    parts.append(entry.remark());
    parts.removeAll({});
    return parts.join("  ");
}

}
