#include "track/ui/results/form_pista_entrada.h"

#include "common/ui/typed_ahead.h"
#include "platform/failure.h"
#include "platform/text/numbers.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/controls/figure.h"
#include "results/texts.h"
#include "road/texts.h"
#include "setup/ui/scales/datos_puntos.h"
#include "sprints/texts.h"
#include "track/meeting/general_classification.h"
#include "track/results/arrivals.h"
#include "track/results/what_is_missing.h"
#include "track/texts.h"
#include "track/ui/event_sheet.h"
#include "track/ui/results/entry_panel.h"
#include "track/ui/results/general_panel.h"
#include "track/ui/results/result_columns.h"
#include "track/ui/rider_columns.h"

#include <QApplication>
#include <QKeyEvent>
#include <QSignalBlocker>

namespace track {

using platform::Command;

FormPistaEntrada::FormPistaEntrada(
    std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener)
    : JobWindow("FormPistaEntrada", race, std::move(closed), opener)
    , meeting_(race)
    , handOver_(*this, book_,
          [this](HandOver::Back where) {
              attempt([&] { classifyAndShow(where == HandOver::Back::toEntry ? View::entry : View::classification); });
          })
    , screens_(*this,
          [this] {
              using enum racedata::TrackScreen;
              return screens::HandOff::of(this->race(),
                  screens::ofTrackEvent(meeting_.event().clau, book_.rules().points,
                      modeVista_ == View::entry ? duringRace : classification));
          })
    , waiting_(columns::waiting<Entrant>())
{
    addMenus();
    addToolBar();
    layOut();
    addButtons();
    connectLists();
    resize(1340, 720);
    attempt([this] { showEventAfter(View::entry, [this] { book_.chooseEvent(meeting_.provaActual()); }); });
    keepSaying([this] { return showsEvent() ? entry_.refusals().join("  ·  ") : QString(); });
    keepSaying([this] { return isGeneralOld_ ? QString(text::resultsAreOld) : QString(); });
}

// ---- What is seen

Command::Condition FormPistaEntrada::in(View view) const
{
    return [this, view] { return modeVista_ == view; };
}

const Entrant* FormPistaEntrada::current() const
{
    return rows_.at(grid_->currentRow());
}

void FormPistaEntrada::showEventAfter(View view, const std::function<void()>& work)
{
    const auto display = [&] {
        modeVista_ = view;
        const Discipline& discipline = meeting_.discipline();
        rows_.show({});
        rows_.setColumns(view == View::entry ? arrivalColumns(discipline, book_.group())
                                             : classificationColumns(discipline, book_.group()));
        list_->setToolTip(discipline.isDecidedByTimes() ? QString() : text::clicEntrarTempsDobleClicAgafar.trimmed());
        entry_.begin();
        boxes_->takeEvent();
        displayRows();
        takeView();
    };
    boxes_->enterWhatStands();
    try {
        work();
    } catch (const platform::Failure&) {
        display();
        refresh(common::Change::finishes);
        throw;
    }
    display();
    if (const QString missing = whatIsMissing(race(), meeting_.event()); !missing.isEmpty())
        say(missing);
}

void FormPistaEntrada::classifyAndShow(View view)
{
    showEventAfter(view, [this] { book_.classify(); });
}

void FormPistaEntrada::decideBy(const racedata::PointsRules& rules)
{
    QStringList replaced;
    showEventAfter(modeVista_, [&] { replaced = book_.decideBy(rules); });
    if (!replaced.isEmpty())
        say(text::pointsWorkedOutAnew.with(replaced.join("; ")));
}

void FormPistaEntrada::showGeneral(const Group* group)
{
    boxes_->enterWhatStands();
    QStringList remarks;
    const Meeting asHeldNow(meeting_.sharedRace()); // another computer may have added events since
    if (group) {
        book_.chooseGroup(*group);
        general_->display(*group, classificaGrup(asHeldNow, *group, book_.scorers()));
    } else {
        const GeneralTotal total = sumaPuntsPista(asHeldNow, book_.scorers());
        general_->display(generalTotal(), total.ranked);
        QStringList cleared;
        for (const Group* each : total.cleared)
            cleared.append(each->word());
        if (!cleared.isEmpty())
            remarks.append(text::clearedGroupsAddNothing.with(cleared.join(", ")));
        if (!total.repeated.isEmpty())
            remarks.append(text::eventsCountForEachGroup.with(total.repeated.join(", ")));
    }
    if (book_.scorers().onlyCupRiders && general_->count() == 0)
        remarks.append(text::nobodyIsMarked);
    modeVista_ = group ? View::group : View::total;
    if (group)
        general_->choose(group->word()); // women may have ridden together with men
    takeView();
    remarks += whatIsMissing(asHeldNow, group);
    say(remarks.join(u'\n'));
}

void FormPistaEntrada::takeView()
{
    const bool enters = modeVista_ == View::entry;
    const platform::Text& job = enters ? text::ordreEntradaCorredorsHaProva
        : showsEvent()                 ? text::classificacioDelsCorredorsHaLaProva
                                       : text::clasificacioGeneralDeLaReunio;
    setTitle(race().record().titolCursa, job);
    mode_->setText(enters ? text::viewOfEntry : showsEvent() ? text::viewOfClassification : text::viewOfGeneral);
    groups_->setCurrentIndex(int(book_.group().index));
    scores_->setText(book_.group().scoresIn(meeting_.event()) ? text::eventScores : text::eventDoesNotScore);

    boxes_->setVisible(enters);
    list_->setEnabled(enters);
    grid_->setVisible(showsEvent());
    side_->setVisible(showsEvent());
    general_->setVisible(!showsEvent());
    displayCount();
    markAsOld(false);
    if (enters)
        boxes_->display();
    else if (showsEvent())
        grid_->setFocus();
    else
        general_->takeFocus();
    commands().refresh();
}

void FormPistaEntrada::refresh(common::Changes what)
{
    using common::Change;
    book_.read();
    displayRows();
    boxes_->displayRider();
    screens_.resultEntered();
    if (what & (Change::riders | Change::finishes | Change::settings))
        checkGeneral();
}

void FormPistaEntrada::checkGeneral()
{
    if (showsEvent() || isGeneralOld_)
        return;
    const Group* group = modeVista_ == View::group ? &book_.group() : nullptr;
    if (general_->isOutdatedBy(generalAsItStands(Meeting(meeting_.sharedRace()), group, book_.scorers())))
        markAsOld(true);
}

void FormPistaEntrada::markAsOld(bool old)
{
    isGeneralOld_ = old;
    renewMessage();
}

bool FormPistaEntrada::mayGoOut()
{
    checkGeneral(); // nobody tells of scales and tie-breaks, which are files
    return !isGeneralOld_ || platform::confirmsLoss(this, text::listOldResults);
}

/// A new finisher becomes the current row, unless another one is being corrected or has somebody put in front of him.
/// Otherwise the rider stays it, or his row where he has gone.
void FormPistaEntrada::displayRows()
{
    const QSignalBlocker notByTheOperator(grid_);
    const Entrants before = rows_.entries();
    const int chosen = entry_.chosen();
    const int wasCurrent = chosen > 0 ? chosen : current() ? current()->id : 0;
    const int oldRow = grid_->currentRow();
    rows_.show(modeVista_ == View::entry ? book_.inOrderOfArrival() : book_.classified());
    waiting_.show(carregaPendents(book_.entrants(), meeting_.discipline()));
    displayCount();

    const Entrants& now = rows_.entries();
    const auto isNew = [&](const Entrant& rider) {
        return std::none_of(before.begin(), before.end(), [&](const Entrant& old) { return old.id == rider.id; });
    };
    const auto wanted = chosen == 0 && now.size() == before.size() + 1
        ? std::find_if(now.begin(), now.end(), isNew)
        : std::find_if(now.begin(), now.end(), [&](const Entrant& rider) { return rider.id == wasCurrent; });
    if (!now.empty())
        grid_->goTo(wanted != now.end() ? int(wanted - now.begin()) : std::clamp(oldRow, 0, int(now.size()) - 1));
}

void FormPistaEntrada::displayCount()
{
    count_->setValue(showsEvent() ? rows_.rowCount() : general_->count());
}

void FormPistaEntrada::displayEntry()
{
    boxes_->display();
    const QStringList removed = entry_.removed();
    report(removed.isEmpty() ? QString() : text::resultsTakenAway.with(removed.join("; ")));
    mark(boxes_->refusedBox());
    commands().refresh();
}

// ---- Commands

void FormPistaEntrada::change(int id, const std::function<void(Entrants&, Entrant&)>& work)
{
    boxes_->keepBegunBib([this] {
        entry_.rest();
        boxes_->display();
    });
    book_.change(id, work);
}

/// The first of two who are marked is alone, and stays so when the second is forgotten.
void FormPistaEntrada::markTie(int id)
{
    change(id, commutaExequoArribada);
    const std::vector<int> alone = tiedWithNobody(book_.entrants());
    report(alone.empty() ? QString() : text::tiedWithNobody.with(platform::textsOf(alone).join(", ")));
}

QString FormPistaEntrada::ofGroup(const QString& question) const
{
    return QString("%1: %2\n\n%3").arg(text::pointsTowardsMeeting, book_.group().word(), question);
}

void FormPistaEntrada::giveAdditionalPoints()
{
    const Entrant rider = *current();
    const QString answer = platform::askForText(this,
        {text::askAdditionalPoints, {}, text::askAdditionalPointsTitle,
            ofGroup(text::askAdditionalPoints.with(rider.dorsal))})
                               .value_or(QString())
                               .trimmed();
    if (answer.isEmpty())
        return;
    const std::optional<double> points = platform::parseDecimal(answer);
    if (!points)
        throw platform::Failure(text::notLapsOrPoints.with(answer));
    book_.giveAdditionalPoints(rider.id, *points);
}

void FormPistaEntrada::clearAdditionalPoints()
{
    const QString question = ofGroup(text::clearAdditionalQuestion);
    if (platform::confirmsLoss(this, text::clearAdditionalQuestion, text::clearingAdditionalPoints, question))
        book_.clearAdditionalPoints();
}

void FormPistaEntrada::clearPoints()
{
    const platform::Text& question = showsEvent() ? text::clearEventPointsQuestion : text::clearGroupPointsQuestion;
    if (!platform::confirmsLoss(this, question, text::clearingPoints, ofGroup(question)))
        return;
    if (showsEvent())
        return book_.clearPoints();
    esborraPuntsGrup(race(), book_.group());
    general_->rank();
}

void FormPistaEntrada::removeResult(int id)
{
    boxes_->keepBegunBib([&] {
        entry_.remove(id);
        displayEntry();
    });
}

/// Whoever types on has not read the question: his Enter says no, and what he typed is the next entry.
void FormPistaEntrada::clearEvent()
{
    const QString question = meeting_.event().clau + "\n\n" + text::estaOpcioBorraraTotesDadesProba;
    bool isAgreed = false;
    QString begun;
    QString typed;
    {
        const common::TypedAhead keys(begun, [&](const QString& digits) {
            typed = digits;
            if (QWidget* box = QApplication::activeModalWidget())
                box->close();
        });
        isAgreed = platform::confirmsLoss(this, text::estaOpcioBorraraTotesDadesProba, text::borratUnaProba, question);
    }
    if (!typed.isEmpty())
        boxes_->enterUnseen(typed);
    else if (isAgreed)
        showEventAfter(View::entry, [this] {
            book_.clearEvent();
            entry_.cancel();
        });
}

void FormPistaEntrada::editScale()
{
    const auto done = [this](const std::optional<setup::ScaleSheet>& stored) {
        if (stored)
            classifyAndShow(modeVista_);
    };
    const TrackEvent& event = meeting_.event();
    open(new setup::Datos_Puntos(setup::eventScaleTask(race(), event.clau, event.titol), {this, done}, this));
}

// ---- Keys

bool FormPistaEntrada::eventFilter(QObject*, QEvent* event)
{
    return event->type() == QEvent::KeyPress && typeOn(static_cast<QKeyEvent*>(event));
}

bool FormPistaEntrada::typeOn(QKeyEvent* key)
{
    const bool isFigure = common::isFigure(*key);
    const bool goesOn = modeVista_ == View::entry && !qobject_cast<QLineEdit*>(focusWidget())
        && (isFigure || (platform::isEnter(*key) && boxes_->isTypingBib()));
    if (goesOn)
        boxes_->typeOn(key);
    return goesOn;
}

void FormPistaEntrada::keyPressEvent(QKeyEvent* event)
{
    if (typeOn(event))
        return;
    // Among the boxes it is the entry that leads on.
    if (!platform::isEnter(*event) || !boxes_->isBox(focusWidget()))
        JobWindow::keyPressEvent(event);
}

/// Back to the bib box, and no further: Esc is pressed in haste.
void FormPistaEntrada::leave()
{
    if (modeVista_ != View::entry) {
        attempt([this] { classifyAndShow(View::entry); });
        return;
    }
    entry_.cancel();
    displayEntry();
}

bool FormPistaEntrada::mayClose()
{
    event_->storeCaption();
    const QStringList before = entry_.refusals();
    boxes_->enterWhatStands();
    return entry_.refusals() == before; // else it stays, to say what was refused
}

}
