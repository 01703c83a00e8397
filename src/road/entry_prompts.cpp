#include "road/entry_prompts.h"

#include "common/values/names.h"
#include "platform/text/numbers.h"
#include "road/bib_check.h"
#include "road/kind_rules.h"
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

/// Those that are not told in full: from this one to the last but one.
QString bibsOf(const Refusals& refusals, qsizetype from)
{
    constexpr qsizetype mostNamed = 30;
    QStringList bibs = platform::textsOf(refusals.dorsals());
    bibs = bibs.mid(from, bibs.size() - from - 1);
    bibs.removeAll("0");
    return ("… " + bibs.last(std::min(bibs.size(), mostNamed)).join(", ")).trimmed();
}

/// One of those who were refused still has this fault.
bool isAnyRefusedFor(const platform::Text& fault, const FinishEntry& entry)
{
    return std::ranges::any_of(entry.refusals().dorsals(),
        [&](int dorsal) { return faultOfBib(entry.book().arrivals().crossingWith(dorsal)) == &fault; });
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
    constexpr qsizetype mostShown = 4;
    const QStringList refusals = entry.refusals().reasons();
    QStringList parts = refusals;
    if (parts.size() > mostShown)
        parts = refusals.first(mostShown - 1) << bibsOf(entry.refusals(), mostShown - 1) << refusals.last();
    if (isAnyRefusedFor(text::estaRetirat, entry))
        parts.append(text::howWithdrawnComeBack);
    if (entry.showsWithdrawn() && isAnyRefusedFor(text::jaEstaForaDeControl, entry))
        parts.append(text::howLateRidersWithdraw);
    if (!refusals.isEmpty() && entry.mode() == EntryMode::finishes) // elsewhere it ends the mode first
        parts.append(u'(' + text::escapeClearsRefusals + u')');
    if (!refusals.contains(entry.problem()))
        parts.append(entry.problem());
    parts.append(entry.remark());
    parts.removeAll({});
    return parts.join("  ");
}

}
