#include "timetrial/ui/timing/correction_dialog.h"

#include "capture/texts.h"
#include "common/texts.h"
#include "common/ui/typed_ahead.h"
#include "platform/failure.h"
#include "platform/text/numbers.h"
#include "platform/texts.h"
#include "platform/ui/boxes/enter_key.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "timetrial/texts.h"
#include "timetrial/timing/corrections.h"
#include "timetrial/timing/crossings.h"
#include "tools/texts.h"

#include <QCoreApplication>
#include <QKeyEvent>

namespace timetrial {

using common::TimeBox;
using platform::on;
using namespace std::chrono_literals;

namespace {

QString titleOf(int serie)
{
    return serie == 0 ? QString(text::dadesDelCorredor) : text::riderDataOfRun.with(serie);
}

}

CorrectionDialog::CorrectionDialog(
    Trial& trial, const TrialClock& clock, Row starter, platform::Reply<QString> corrected, QWidget* opener)
    : TrialDialog("Frame6", titleOf(trial.serieActual()), trial, opener)
    , clock_(clock)
    , starter_(std::move(starter))
    , corrected_(std::move(corrected))
{
    const int serie = trial.serieActual();
    addValue(text::dorsal, "Label13", QString::number(starter_->dorsal));
    if (!trial.isOfTeams()) {
        addValue(text::nomDelCorredor, "Label12(0)", starter_->name());
        addValue(text::categoria, "Label12(2)", starter_->categoria);
    }
    addValue(text::equip, "Label12(1)", starter_->publicitat);
    start_ = addTime(text::tempsDeSortida, "Text5(0)", precisionOf(trial), starter_->start(serie));
    arrival_ = addTime(text::tempsArribada, "Text5(1)", precisionOf(trial), starter_->arrival(trial.at()));
    time_ = addValue(text::tempsReal, "Label14(0)", {});
    speed_ = addValue(text::promig, "Label12(3)", {});
    if (serie > 0)
        addValue(serie == 1 ? text::secondRunTime : text::temps1Serie, "Label14(1)",
            trial.shown(starter_->time({3 - serie})));

    addLeave("cancel", text::cancel);
    continue_ = addButton(platform::Command("Command14(0)", text::continuar, [this] { accept(); }), Role::main);
    continue_->installEventFilter(this);
    on(arrival_, &TimeBox::entered, this, [this] { continue_->setFocus(); });
    for (TimeBox* box : {start_, arrival_})
        on(box, &QLineEdit::textChanged, this, [this] { recalculaTempsReal(); });
    every(100ms, [this] { recalculaTempsReal(); });
    recalculaTempsReal();

    // His start also decides his other times, so it is changed at the finish only.
    start_->setEnabled(trial.puntControl() == 0);
    (start_->isEnabled() ? start_ : arrival_)->setFocus();
}

/// While he is still riding, his time runs.
void CorrectionDialog::recalculaTempsReal()
{
    const bool isRiding = arrival_->text().isEmpty();
    const auto time = racedata::elapsed(start_->time(), isRiding ? clock_.reading() : arrival_->time());
    time_->setText(trial().shown(time));
    const double speed = time && !isRiding && trial().puntControl() == 0
        ? time->cutTo(1000).speedOver(kilometresOf(trial(), *starter_))
        : 0;
    speed_->setText(speed > 0 ? platform::decimalText(speed, u',') + u' ' + text::kmsH.trimmed() : QString());
}

bool CorrectionDialog::eventFilter(QObject* button, QEvent* event)
{
    const bool isKey = event->type() == QEvent::KeyPress;
    return (isKey && typesBehind(static_cast<QKeyEvent&>(*event))) || TrialDialog::eventFilter(button, event);
}

/// Behind the last box a figure begins the bib of the next rider: the correction is done, or refused, and he gets his
/// time either way. Behind a team come its riders, and who is alone on the track stays in the bib box.
bool CorrectionDialog::typesBehind(QKeyEvent& key)
{
    const bool isNextBib = common::isFigure(key) && !trial().isOfTeams() && !trial().track();
    const bool endsBib = platform::isEnter(key) && std::exchange(hasBegunBib_, false);
    if (!isNextBib && !endsBib)
        return false;
    QWidget* console = parentWidget();
    if (isNextBib && !hasBegunBib_) {
        attempt([this] { accept(); });
        hasBegunBib_ = isVisible();
        if (hasBegunBib_)
            continue_->setFocus();
        if (auto* box = qobject_cast<QLineEdit*>(console->focusWidget()))
            box->selectAll(); // another bib may wait there
    }
    if (console->focusWidget())
        QCoreApplication::sendEvent(console->focusWidget(), &key);
    return true;
}

void CorrectionDialog::accept()
{
    const auto start = start_->isEnabled() ? timeIn(start_) : starter_->start(trial().serieActual());
    auto arrival = timeIn(arrival_);
    if (arrival == RaceTime())
        arrival.reset();
    const auto confirms = [this](const platform::Text& question, const QString& title, const QString& shown) {
        return platform::confirmsLoss(this, question, title, shown);
    };
    if (!arrival && starter_->arrival(trial().at()) && !deleteArrival(trial(), *starter_, confirms))
        return;
    const QString remark = corregeixTemps(trial(), *starter_, start, arrival);
    close();
    corrected_(remark);
}

bool deleteArrival(Trial& trial, const Starter& starter, const Asks& confirms)
{
    if (!starter.arrival(trial.at()) && !starter.time(trial.at()))
        throw platform::Failure(text::riderHasNotArrivedYet);
    if (!confirms(text::deleteArrivalOf, text::borrarCorredors, text::deleteArrivalOf.with(starter.dorsal)))
        return false;
    esborraArribada(trial, starter);
    return true;
}

}
