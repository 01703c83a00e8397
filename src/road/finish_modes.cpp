#include "platform/numbers.h"
#include "racedata/texts.h"
#include "road/finish_entry.h"
#include "road/kind_rules.h"
#include "road/texts.h"

#include <algorithm>

/// The half of the entry that works on riders who are in the list already.
namespace road {

using common::RaceTime;
using racedata::Finisher;

FinishEntry::Rows FinishEntry::rows() const
{
    return showsWithdrawn_ ? arrivals().withdrawn() : arrivals().arrived();
}

int FinishEntry::currentRow() const
{
    const Rows shown = rows();
    const auto found = std::find_if(shown.begin(), shown.end(), [&](const Row& row) { return row->id == current_; });
    return found == shown.end() ? int(shown.size()) - 1 : int(found - shown.begin());
}

FinishEntry::Row FinishEntry::current() const
{
    const int row = currentRow();
    return row < 0 ? nullptr : rows()[size_t(row)];
}

QString FinishEntry::prompt() const
{
    const Row rider = current();
    switch (boxes_.focus) {
    case FinishBox::voltes:
        return text::esperaEntradaDeVoltes;
    case FinishBox::temps:
        return task_ == Task::bonus  ? text::entradaBonificacions
            : task_ == Task::penalty ? text::entradaPenalitzacions
                                     : text::entradaDeTemps;
    case FinishBox::centesimes:
        return text::entradaTempsEnEsperaDeCentessimes;
    case FinishBox::dorsal:
        if (const Row behind = inserts() ? arrivals().find(insertBefore_) : nullptr)
            return text::esperaDorsalIntercalarloLloc + QString(" %1").arg(behind->arribada);
        return showsWithdrawn_ ? text::esperaEntradaUnDorsalRetirat : text::esperaEntradaUnDorsal;
    case FinishBox::list:
        break;
    }
    static const std::map<EntryMode, platform::Text> whileChoosing = {
        {EntryMode::edit, text::modeActivatEditarCorredor},
        {EntryMode::remove, text::modeActivatBorrarCorredor},
        {EntryMode::insert, text::modeActivatInsertarCorredor},
        {EntryMode::time, text::modeActivatModificacioTemps},
        {EntryMode::laps, text::modeActivatModificacioVoltes},
        {EntryMode::tie, text::modeActivatModificacioExaequo},
        {EntryMode::bonus, text::entradaBonificacions},
        {EntryMode::penalty, text::entradaPenalitzacions},
    };
    if (const auto mode = whileChoosing.find(mode_); mode != whileChoosing.end())
        return mode->second;
    return rider
        ? text::seleccionat.trimmed() + QString("  %1  -  %2, %3").arg(rider->dorsal).arg(rider->cognom1, rider->nom)
        : QString();
}

bool FinishEntry::accepts(FinishBox box) const
{
    if (box == FinishBox::dorsal)
        return mode_ != EntryMode::bonus && mode_ != EntryMode::penalty;
    return box == FinishBox::list || box == boxes_.focus;
}

bool FinishEntry::isPressed(EntryMode mode) const
{
    return mode == EntryMode::withdrawn ? showsWithdrawn_ : mode != EntryMode::finishes && mode == mode_;
}

bool FinishEntry::canPress(EntryMode mode) const
{
    if (mode_ == EntryMode::bonus || mode_ == EntryMode::penalty)
        return mode == mode_;
    if (mode == EntryMode::withdrawn)
        return true;
    if (rows().empty() || (mode == EntryMode::laps && !book_.kind().circuit)
        || (mode == EntryMode::edit && !official_.edits))
        return false;
    return !showsWithdrawn_ || mode == EntryMode::remove;
}

void FinishEntry::press(EntryMode mode)
{
    quiet();
    const bool released = isPressed(mode);
    // Riders are also taken out of the list of the withdrawn, which stays meanwhile.
    if (released && (mode != EntryMode::remove || !showsWithdrawn_))
        showsWithdrawn_ = false;
    const int rider = current() ? current()->id : 0;
    backToFinishes();
    if (released)
        return;
    current_ = rider;
    mode_ = mode;
    apply(mode);
}

void FinishEntry::doOnce(EntryMode mode)
{
    quiet();
    const int rider = current() ? current()->id : 0;
    backToFinishes();
    current_ = rider;
    if (mode == EntryMode::insert)
        mode_ = mode;
    apply(mode);
}

void FinishEntry::apply(EntryMode mode)
{
    const Row rider = current();
    if (mode == EntryMode::withdrawn) {
        showsWithdrawn_ = true;
        boxes_ = {};
        return;
    }
    if (!rider)
        return;
    switch (mode) {
    case EntryMode::edit:
        official_.edits(*rider);
        return backToList();
    case EntryMode::remove:
        return remove(rider);
    case EntryMode::insert:
        insertBefore_ = rider->id;
        entersTies_ = false;
        entersTimes_ = !rules::finishesWithoutTimes.holdsFor(book_.kind().type);
        boxes_ = {};
        return;
    case EntryMode::tie:
        book_.store({rider}, [&](Arrivals& list) { list.posaExequoArribada(rider->id, rider->exequoArr != "*"); });
        return backToList();
    case EntryMode::time:
        return begin(Task::time, rider);
    case EntryMode::laps:
        return begin(Task::laps, rider);
    case EntryMode::bonus:
        return begin(Task::bonus, rider);
    case EntryMode::penalty:
        return begin(Task::penalty, rider);
    case EntryMode::withdrawn:
    case EntryMode::finishes:
        return;
    }
}

void FinishEntry::begin(Task task, const Row& rider)
{
    task_ = task;
    corrected_ = current_ = rider->id;
    inChain_ = false;
    show(rider);
    if (task == Task::bonus)
        boxes_.temps = rider->bonifManual;
    if (task == Task::penalty)
        boxes_.temps = rider->penalTemps;
    boxes_.focus = task == Task::laps ? FinishBox::voltes : FinishBox::temps;
}

void FinishEntry::remove(const Row& rider)
{
    const auto& where = showsWithdrawn_ ? text::seraBorratDelsRetirats : text::seraBorratDeArribada;
    const QString question = text::elCorredor.trimmed() + "  " + rider->cognom1 + u',' + rider->nom + u' '
        + text::ambDorsal.trimmed() + QString(" %1 ").arg(rider->dorsal) + where.trimmed();
    if (!official_.agrees({where, question, showsWithdrawn_ ? text::borraDorsalRetirat : text::borraDorsalEntrat}))
        return backToList();
    const int row = currentRow();
    book_.store({rider}, [&](Arrivals& list) { list.esborraCorredor(rider->id); });
    const Rows left = rows();
    if (left.empty())
        return backToFinishes();
    current_ = left[std::min(size_t(row), left.size() - 1)]->id;
    backToList();
}

void FinishEntry::correctTime(std::optional<RaceTime> time)
{
    if (!fitsNeighbours(time))
        return;
    book_.store({entered(corrected_)}, [&](Arrivals& list) { list.posaTemps(corrected_, time); });
    if (mode_ == EntryMode::time)
        correctNext();
    else
        backToList();
}

bool FinishEntry::fitsNeighbours(std::optional<RaceTime> time)
{
    const Rows rows = arrivals().arrived();
    const auto own = std::find_if(rows.begin(), rows.end(), [&](const Row& row) { return row->id == corrected_; });
    if (!time || own == rows.end() || !timesFollowArrivals())
        return true;
    const auto agrees = [&](const platform::Text& doubt) {
        return official_.agrees({doubt, {}, text::tempsPossiblementIncorrecte});
    };
    const auto before = own == rows.begin() ? std::nullopt : RaceTime::stored((*std::prev(own))->temps);
    if (before && time->seconds() < before->seconds())
        return agrees(text::aquestTempsEsInferiorAAnterior);
    // In a chain the next one is about to be corrected as well.
    const auto behind
        = inChain_ || std::next(own) == rows.end() ? std::nullopt : RaceTime::stored((*std::next(own))->temps);
    return !behind || time->seconds() <= behind->seconds() || agrees(text::aquestTempsEsSuperiorAlPosterior);
}

void FinishEntry::correctNext()
{
    const Rows rows = arrivals().arrived();
    const auto own = std::find_if(rows.begin(), rows.end(), [&](const Row& row) { return row->id == corrected_; });
    if (own == rows.end() || std::next(own) == rows.end())
        return backToFinishes();
    begin(Task::time, *std::next(own));
    // Riders often come in groups: the time just entered is proposed.
    boxes_.temps = (*own)->temps;
    inChain_ = true;
}

void FinishEntry::select(int row)
{
    const Rows shown = rows();
    if (row < 0 || row >= int(shown.size()))
        return;
    quiet();
    current_ = shown[size_t(row)]->id;
    backToList();
}

void FinishEntry::choose(int row)
{
    select(row);
    // Withdrawn riders are entered by their bibs, not chosen.
    if (row >= 0 && mode_ != EntryMode::finishes && mode_ != EntryMode::withdrawn)
        apply(mode_);
}

void FinishEntry::search(const QString& dorsal)
{
    quiet();
    const auto wanted = platform::parseWhole(dorsal);
    if (!wanted)
        return;
    const Rows shown = rows();
    const auto found = std::find_if(shown.begin(), shown.end(), [&](const Row& row) { return row->dorsal == *wanted; });
    if (found == shown.end())
        problem_ = text::elDorsal.trimmed() + QString(" %1 ").arg(*wanted) + text::noEstaEntrat.trimmed();
    else
        select(int(found - shown.begin()));
}

void FinishEntry::copy()
{
    copied_ = current();
}

void FinishEntry::paste(Copied afterwards)
{
    quiet();
    const Row target = current();
    if (!copied_ || !target || target->id == copied_->id)
        return;
    const QString question = text::elCorredorAmbDorsal.trimmed() + QString(" %1 ").arg(copied_->dorsal)
        + text::seraClassificatAlLloc.trimmed() + QString(" %1").arg(target->arribada);
    if (!official_.agrees({text::seraClassificatAlLloc, question, text::enganxarCorredorCopiat}))
        return backToList();
    const Row moved = arrivals().find(copied_->id);
    if (!moved || !moved->hasArrived()) {
        problem_ = text::elDorsal.trimmed() + QString(" %1 ").arg(copied_->dorsal) + text::noEstaEntrat.trimmed();
        copied_.reset();
        return;
    }
    book_.store({moved, target}, [&](Arrivals& list) { list.move(moved->id, target->id); });
    current_ = moved->id;
    backToList();
    if (afterwards == Copied::forgotten) {
        if (moved->temps != target->temps)
            remark_ = text::miraTempsCorredorNoSemblaCorrecte;
        copied_.reset();
    }
}

void FinishEntry::cancel()
{
    quiet();
    if (boxes_.focus == FinishBox::dorsal || boxes_.focus == FinishBox::list) {
        backToFinishes();
    } else if (task_ == Task::finish) {
        boxes_.focus = FinishBox::dorsal;
    } else {
        backToList();
    }
}

void FinishEntry::goToDorsal()
{
    if (boxes_.focus == FinishBox::dorsal)
        return;
    if (inserts())
        boxes_ = {};
    else
        backToFinishes();
}

void FinishEntry::backToFinishes()
{
    mode_ = showsWithdrawn_ ? EntryMode::withdrawn : EntryMode::finishes;
    task_ = Task::finish;
    inChain_ = false;
    current_ = 0;
    boxes_ = {};
}

void FinishEntry::backToList()
{
    task_ = Task::finish;
    if (const Row rider = current())
        show(rider);
    boxes_.focus = FinishBox::list;
}

void FinishEntry::show(const Row& rider)
{
    boxes_.dorsal = QString::number(rider->dorsal);
    boxes_.voltes = QString::number(rider->voltes);
    boxes_.temps = rider->temps;
    boxes_.centesimes
        = rider->centesimesTotals ? platform::decimalText(rider->centesimesTotals / 10.0, u',') : QString();
}

}
