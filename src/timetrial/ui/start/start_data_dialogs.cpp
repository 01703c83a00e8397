#include "timetrial/ui/start/start_data_dialogs.h"

#include "capture/texts.h"
#include "common/texts.h"
#include "common/ui/settings_window.h"
#include "platform/failure.h"
#include "platform/texts.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/controls/options.h"
#include "timetrial/start/given_starts.h"
#include "timetrial/start/moved_starts.h"
#include "timetrial/start/starts_by_clock.h"
#include "timetrial/texts.h"
#include "timetrial/ui/start/start_dialogs.h"
#include "timetrial/ui/trial_dialog.h"

namespace timetrial {

using common::TimeBox;
using platform::NumberBox;
using platform::on;
using platform::Options;
using platform::Reply;
using platform::Window;

namespace {

/// Asks whose starts go over to the clock that was typed: nobody's time of race changes without the official's knowing.
/// Nothing when he goes back.
std::optional<StartsMoved> whoseStartsMove(Window* window, const Trial& trial, const DadesCRI& typed)
{
    using platform::Answer;
    const DadesCRI former = DadesCRI::read(trial);
    platform::Question question{text::startsWillMove, text::startsWillMove.with(typed.firstStart().text()),
        window->title(), {Answer::ok, Answer::cancel}};
    const int underWay = int(movedUnderWay(trial, former.firstStart(), typed.firstStart()).size());
    if (underWay > 0)
        question.shown += "\n\n" + text::timesUnderWayWillChange.with(underWay);
    // Starts by another kind of clock all change.
    if (underWay > 0 && typed.sortidaHoraRavod == former.sortidaHoraRavod) {
        question.answers = {Answer::first, Answer::second, Answer::cancel};
        question.captions = {text::moveOnlyOtherStarts, text::moveAllStarts};
    }
    const Answer answer = platform::ask(window, question);
    if (answer == Answer::cancel)
        return {};
    return answer == Answer::first ? StartsMoved::notUnderWay : StartsMoved::all;
}

class StartData : public common::SettingsWindow<DadesCRI, TrialDialog> {
public:
    StartData(Trial& trial, Reply<> stored, const Reply<QString>& changed, QWidget* opener)
        : SettingsWindow("Frame2", titleOf(trial.serieActual()), trial, opener)
        , changed_(std::move(stored))
    {
        hour_ = addTime(text::horaDeLaSortidaHhMm, "Text6(0)", Precision::minutes, {});
        interval_ = addTime(text::intervalEntreCorredorsHhMmSs, "Text22(2)", Precision::seconds, {});
        spacing_
            = addWide(new Options("Option2", 0, {text::mesDiferenciaUltimsCorredors, text::igualDiferenciaATots}, 2));
        lastRiders_ = addCount(text::intervalEntre, "Text2", 0);
        lastInterval_ = addTime(text::ultimsASortirHhMmSs, "Text22(3)", Precision::seconds, {});
        base_ = addWide(new Options("Option13", 0, {text::sortidaA000000, text::sortidaAHoraDelRavod}, 2));
        clockHour_ = addTime(text::horaCronometreHhMm, "Text6(2)", Precision::minutes, {});
        if (trial.groupSize() > 0)
            addWide(leftOverTick(trial, 0, this));

        addButton(
            platform::Command("Command9(1)", text::sortir, [this, changed] { storeAnd(false, changed); }), Role::quiet);
        QPushButton* recalculate = addButton(
            platform::Command("Command9(0)", text::recalcularIntervals, [this, changed] { storeAnd(true, changed); }),
            Role::main);

        on(interval_, &TimeBox::entered, this,
            [this, recalculate] { lastRiders_->isEnabled() ? lastRiders_->setFocus() : recalculate->setFocus(); });
        for (TimeBox* last : {lastInterval_, clockHour_})
            on(last, &TimeBox::entered, this, [recalculate] { recalculate->setFocus(); });

        on(hour_, &QLineEdit::textChanged, this, [this] { followHour(); });

        spacing_->changed = base_->changed = [this] { followChoices(); };
        display(DadesCRI::read(trial));
        hour_->setFocus();
    }

private:
    static QString titleOf(int serie)
    {
        return serie == 0 ? text::dadesDeLaCri : serie == 1 ? text::dadesDeLa1Serie : text::dadesDeLa2Serie;
    }

    void display(const DadesCRI& start)
    {
        hour_->setTime(start.horaPrimeraSortida);
        interval_->setTime(start.intervalSortida);
        spacing_->choose(start.nombreUltims > 0 ? 0 : 1);
        lastRiders_->setNumber(start.nombreUltims);
        lastInterval_->setTime(start.intervalUltims);
        base_->choose(start.sortidaHoraRavod);
        clockHour_->setTime(start.horaRavod);
        followChoices();
        begin(start);
    }

    DadesCRI stored() override { return DadesCRI::read(trial()); }

    DadesCRI entered() override
    {
        const bool lastDiffer = spacing_->chosen() == 0;
        return {timeIn(hour_), timeIn(interval_), lastDiffer ? timeIn(lastInterval_) : std::nullopt,
            lastDiffer ? lastRiders_->whole() : 0, startsByClock(), startsByClock() ? timeIn(clockHour_) : RaceTime()};
    }

    bool startsByClock() const { return base_->chosen() == 1; }

    void followChoices()
    {
        for (QLineEdit* box : std::initializer_list<QLineEdit*>{lastRiders_, lastInterval_})
            box->setEnabled(spacing_->chosen() == 0);
        clockHour_->setEnabled(startsByClock());
        if (startsByClock() && clockHour_->time().value_or(RaceTime()) == RaceTime())
            clockHour_->setTime(hour_->time().value_or(RaceTime()));
    }

    /// A clock that reads the hour at the first start does so when that is put off.
    void followHour()
    {
        const auto hour = hour_->time();
        if (hour && clockHour_->time() == shownHour_)
            clockHour_->setTime(hour);
        if (hour)
            shownHour_ = hour;
    }

    /// Either way the starts count by the clock that is stored.
    void storeAnd(bool recalculates, const Reply<QString>& changed)
    {
        const DadesCRI former = stored(), typed = entered();
        const bool moves = movesClock(trial(), typed);
        const bool replaces = recalculates && !movesOnlyClock(trial(), typed);
        const auto moved = moves && !replaces ? whoseStartsMove(this, trial(), typed) : std::nullopt;
        const auto seen = replaces ? mayReplaceStarts() : std::nullopt;
        if (replaces ? !seen : moves && !moved)
            return;
        const DadesCRI settled = toSettle();
        const bool isOtherClock = typed.sortidaHoraRavod != former.sortidaHoraRavod;
        QString remark;
        if (moves && (isOtherClock || !replaces)) // those that stay when the others are replaced count by it too
            remark = traslladaSortides(trial(), settled, moved.value_or(StartsMoved::all));
        else
            desaDadesCRI(trial(), settled);
        begin(settled);
        changed_();
        if (seen)
            remark = oneRemark({remark, recalculaTempsSortida(trial(), *seen)});
        if (typed.horaPrimeraSortida != former.horaPrimeraSortida)
            remark = oneRemark({remark,
                typed.firstStart() == former.firstStart() ? remarkOnHour(trial()) : remarkOnStartClock(trial())});
        changed(oneRemark({remark, remarkOnInterval(trial())}));
        close();
    }

    DadesCRI toSettle()
    {
        if (const NumberBox* wrong = platform::firstWrong({lastRiders_}))
            throw platform::Failure(wrong->problem());
        if (spacing_->chosen() == 0 && (lastRiders_->whole() > 0) != timeIn(lastInterval_).has_value())
            throw platform::Failure(text::lastRidersNeedBoth.with(text::igualDiferenciaATots));
        const DadesCRI now = stored();
        const auto settled = opened_.toStore(entered(), now);
        if (!settled) {
            display(now);
            throw platform::Failure(text::startDataChangedElsewhere);
        }
        return *settled;
    }

    bool mayClose() override
    {
        try {
            return SettingsWindow::mayClose();
        } catch (const platform::Failure&) { // a time is half filled
            return common::leavesUnstored(this);
        }
    }

    Reply<> changed_;
    TimeBox* hour_;
    std::optional<RaceTime> shownHour_; ///< the last whole one
    TimeBox* interval_;
    Options* spacing_;
    NumberBox* lastRiders_;
    TimeBox* lastInterval_;
    Options* base_;
    TimeBox* clockHour_;
};

class StartHour : public TrialDialog {
public:
    StartHour(Trial& trial, Reply<> stored, const Reply<QString>& changed, QWidget* opener)
        : TrialDialog("Frame9", text::dadesDeLaCri, trial, opener)
        , changed_(std::move(stored))
    {
        hour_ = addTime(text::horaSortidaPrimerCorredorHhMm, "Text6(1)", Precision::minutes,
            DadesCRI::read(trial).horaPrimeraSortida);
        stored_ = hour_->text();
        addLeave("cancel", text::cancel);
        QPushButton* accept = addButton(
            platform::Command("Command17", text::continuar, [this, changed] { storeAnd(changed); }), Role::main);
        on(hour_, &TimeBox::entered, this, [accept] { accept->setFocus(); });
        hour_->setFocus();
    }

private:
    void storeAnd(const Reply<QString>& changed)
    {
        const DadesCRI former = DadesCRI::read(trial()), typed = former.putOffTo(timeIn(hour_));
        const bool moves = movesClock(trial(), typed);
        const auto moved = moves ? whoseStartsMove(this, trial(), typed) : std::nullopt;
        if (moves && !moved)
            return;
        QString remark;
        if (moved)
            remark = traslladaSortides(trial(), typed, *moved);
        else
            desaDadesCRI(trial(), typed);
        stored_ = hour_->text();
        changed_();
        changed(moved ? oneRemark({remark, remarkOnStartClock(trial())}) : remarkOnHour(trial()));
        close();
    }

    bool mayClose() override { return hour_->text() == stored_ || common::leavesUnstored(this); }

    Reply<> changed_;
    TimeBox* hour_;
    QString stored_;
};

}

void openStartData(QWidget* opener, Trial& trial, Reply<> stored, Reply<QString> changed)
{
    Window::open(new StartData(trial, std::move(stored), changed, opener));
}

void openStartHour(QWidget* opener, Trial& trial, Reply<> stored, Reply<QString> changed)
{
    Window::open(new StartHour(trial, std::move(stored), changed, opener));
}

}
