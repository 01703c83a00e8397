#include "timetrial/ui/start/start_dialogs.h"

#include "common/ui/settings_window.h"
#include "platform/failure.h"
#include "platform/files/drives.h"
#include "platform/texts.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/controls/options.h"
#include "platform/ui/grids/grid.h"
#include "printing/texts.h"
#include "racedata/texts.h"
#include "riders/texts.h"
#include "setup/texts.h"
#include "timetrial/reports/start_sheets.h"
#include "timetrial/start/list_edits.h"
#include "timetrial/start/second_series.h"
#include "timetrial/start/start_data.h"
#include "timetrial/texts.h"
#include "timetrial/ui/trial_dialog.h"

#include <QGridLayout>

namespace timetrial {

using common::TimeBox;
using platform::named;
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
        const bool moves = recalculates ? movesOnlyClock(trial(), typed) : movesClock(trial(), typed);
        const auto moved = moves ? whoseStartsMove(this, trial(), typed) : std::nullopt;
        if (moves ? !moved : recalculates && !mayReplaceStarts())
            return;
        const DadesCRI settled = toSettle();
        QString remark;
        if (moved)
            remark = traslladaSortides(trial(), settled, *moved);
        else
            desaDadesCRI(trial(), settled);
        begin(settled);
        changed_();
        if (!moved && recalculates)
            remark = recalculaTempsSortida(trial());
        if (typed.horaPrimeraSortida != former.horaPrimeraSortida && typed.firstStart() == former.firstStart())
            remark += u' ' + remarkOnHour(trial());
        changed(remark.trimmed());
        close();
    }

    DadesCRI toSettle()
    {
        if (const NumberBox* wrong = platform::firstWrong({lastRiders_}))
            throw platform::Failure(wrong->problem());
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
        changed(moved ? remark : remarkOnHour(trial()));
        close();
    }

    bool mayClose() override { return hour_->text() == stored_ || common::leavesUnstored(this); }

    Reply<> changed_;
    TimeBox* hour_;
    QString stored_;
};

class StartChangeDialog : public TrialDialog {
public:
    StartChangeDialog(
        Trial& trial, const Starter& from, StartChangeKind kind, const Reply<QString>& changed, QWidget* opener)
        : TrialDialog("Frame8", text::dadesDeLaCri, trial, opener)
    {
        const auto usual = DadesCRI::read(trial).intervalSortida;
        const bool keepsStart = kind == StartChangeKind::intervals && from.start(trial.serieActual());
        addValue(text::dorsal, "Label21", QString("%1  %2").arg(from.dorsal).arg(from.name()));
        TimeBox* gap = addTime(text::posarDiferenciaTotalSortiraCorredor, "Text22(0)", Precision::seconds,
            keepsStart ? std::nullopt : usual);
        TimeBox* interval = addTime(text::intervalEntreCorredorsPartirActualHh, "Text22(1)", Precision::seconds, usual);
        auto* keeps = addWide(named(new platform::CheckBox(text::mantenirElsIntervalsActuals), "Check3"));
        QLabel* outcome = addWide(named(new QLabel("\n"), "outcome"));

        const auto change = [gap, interval, keeps, keepsStart](auto timeOf) {
            StartChange typed;
            if (!keepsStart)
                typed.gap = timeOf(gap).value_or(RaceTime());
            if (!keeps->isChecked())
                typed.interval = timeOf(interval).value_or(RaceTime());
            return typed;
        };
        const auto showOutcome = [&trial, id = from.id, change, outcome] {
            outcome->setText(outcomeOf(trial, id, change([](const TimeBox* box) { return box->time(); })));
        };
        on(keeps, &QCheckBox::toggled, this, [interval, showOutcome](bool kept) {
            interval->setEnabled(!kept);
            showOutcome();
        });
        for (TimeBox* box : {gap, interval})
            on(box, &QLineEdit::textChanged, this, showOutcome);
        showOutcome();

        addLeave("cancel", text::cancel);
        const auto giveStarts = [this, id = from.id, change, changed] {
            const StartChange typed = change(timeIn);
            if (!mayChangeTimes(timesChangedBehind(this->trial(), id, typed))
                || (typed.interval && !mayReplaceStartsBehind(id)))
                return;
            changed(changeStartsFrom(this->trial(), id, typed));
            close();
        };
        QPushButton* accept = addButton(platform::Command("Command16", text::continuar, giveStarts), Role::main);
        on(gap, &TimeBox::entered, this, [=] { keeps->isChecked() ? accept->setFocus() : interval->setFocus(); });
        on(interval, &TimeBox::entered, this, [accept] { accept->setFocus(); });
        gap->setEnabled(kind == StartChangeKind::delay);
        (gap->isEnabled() ? gap : interval)->setFocus();
    }

private:
    /// Of riders who may have left as planned: nobody knows but the official.
    bool mayChangeTimes(int count)
    {
        return count == 0
            || platform::confirmsLoss(
                this, text::timesBehindWillChange, title(), text::timesBehindWillChange.with(count));
    }
    bool mayReplaceStartsBehind(int id)
    {
        return areStartsBehindAtIntervals(trial(), id)
            || platform::confirmsLoss(this, text::startsByHandWillGo, title());
    }
};

class Insertion : public TrialDialog {
public:
    Insertion(
        Trial& trial, std::vector<Row> outside, const Row& before, const Reply<QString>& inserted, QWidget* opener)
        : TrialDialog("Frame7", text::insercioCorredorInscrit, trial, opener)
        , rows_({{text::dorsal, 5, Qt::AlignRight, [](const Row& row) { return QString::number(row->dorsal); }},
              {text::cognomsNom, 0, Qt::AlignLeft, [](const Row& row) { return row->name(); }},
              {text::categ, 7, Qt::AlignLeft, [](const Row& row) { return row->categoria; }}})
    {
        rows_.show(std::move(outside));
        auto* list = addWide(new platform::Grid("List3"));
        list->setRows(&rows_);
        list->setSelectionMode(QAbstractItemView::SingleSelection);
        QLabel* chosen = addValue(text::elCorredorDorsal, "Label18(1)", {});
        QLabel* place = addValue(text::sinsertaraAlLloc, "Label18(2)", {});
        auto* atEnd = addWide(named(new platform::CheckBox(text::alFinal), "Check2"));
        atEnd->setChecked(!before);
        atEnd->setEnabled(bool(before));

        const auto target = [atEnd, before] { return atEnd->isChecked() ? 0 : before->id; };
        const auto selected
            = [this, list] { return list->selectedRows().empty() ? nullptr : *rows_.at(list->selectedRows()[0]); };
        const auto showPlace = [&trial, place, target] { place->setNum(placeInStartList(trial, target())); };
        showPlace();
        on(atEnd, &QCheckBox::toggled, this, showPlace);
        on(list->selectionModel(), &QItemSelectionModel::selectionChanged, this,
            [chosen, selected] { chosen->setText(selected() ? QString::number(selected()->dorsal) : QString()); });

        addLeave("Command15(1)", text::abandonar);
        QPushButton* accept = addAccept("Command15(0)", text::acceptar, [&trial, selected, target, inserted] {
            if (!selected())
                throw platform::Failure(text::chooseRiderToInsert);
            inserted(moveInStartList(trial, selected()->id, target()));
        });
        on(list, &platform::Grid::chosen, this, [list, accept](int row) {
            list->goTo(row);
            accept->setFocus();
        });
        resize(560, 480);
    }

private:
    platform::Rows<Row> rows_;
};

class SecondSeriesDialog : public TrialDialog {
public:
    SecondSeriesDialog(Trial& trial, const Reply<>& entered, QWidget* opener)
        : TrialDialog("Frame23", text::dadesPerLaSegonaSerie, trial, opener)
    {
        auto* order = addRow(
            text::ordreDeSortida, new Options("Option8", 0, {text::ordenInversClas1Serie, text::igualALa1Serie}, 1));
        auto* rule = addRow(
            text::classificacio1295, new Options("Option9", 0, {text::millorTemps2Series, text::elTempsDeLa2Serie}, 1));
        const SecondSeries stored = SecondSeries::read(trial.race());
        order->choose(int(stored.order));
        rule->choose(int(stored.rule));
        addAdvice(text::cuidadoContinuesCrearasNou2Serie);
        addAdvice(text::polsesSortirPasaras2SerieSense);
        if (const QStringList withdrawn = withdrawnBeforeSecondRun(trial); !withdrawn.isEmpty())
            addAdvice(text::withdrawnDoNotStart.with(withdrawn.join(", ")));

        const auto enter = [&trial, order, rule, entered](SecondRun run) {
            enterSecondSeries(
                trial, {racedata::SecondRunOrder(order->chosen()), racedata::TotalRule::Run(rule->chosen())}, run);
            entered();
        };
        // Once the second run has times, making it anew is the step that destroys something.
        const bool hasBegun = hasSecondRunBegun(trial);
        const auto enterAnew = [this, enter] {
            const auto losers = [this] {
                const QStringList timed = timedInSecondRun(this->trial());
                return timed.isEmpty() ? Losers() : timed;
            };
            if (takesAway(text::cuidadoContinuesCrearasNou2Serie, text::dadesPerLaSegonaSerie, losers,
                    [&] { enter(SecondRun::anew); }))
                close();
        };
        QPushButton* asItIs = addAccept(
            "Command43(1)", text::sortir, [enter] { enter(SecondRun::asItIs); }, hasBegun ? Role::main : Role::quiet);
        addButton(platform::Command("Command43(0)", text::continuar, enterAnew), hasBegun ? Role::danger : Role::main);
        if (hasBegun)
            asItIs->setFocus();
    }
};

class StartClockFiles : public TrialDialog {
public:
    StartClockFiles(Trial& trial, const TrialClock& clock, const Reply<QString>& written, QWidget* opener)
        : TrialDialog("Frame12", text::gravacioDeFitxers, trial, opener)
    {
        addAdvice(text::opcioDesaFitxersUtilitzarPrograma);
        auto* drive = addRow(text::eligeixElDisc, new platform::ChoiceBox("Drive1", platform::drivesOfComputer()));
        drive->setMinimumWidth(120);
        drive->setText(trial.race().installation().folders().unitat);
        addLeave("cancel", text::cancel);
        addAccept("Command200", text::continuar, [&trial, &clock, drive, written] {
            const auto& started = clock.started();
            writeStartClockFiles(trial, drive->text(), started ? std::optional(started->zeroHour()) : std::nullopt);
            written(drive->text());
        });
    }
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

void openStartChange(QWidget* opener, Trial& trial, const Starter& from, StartChangeKind kind, Reply<QString> changed)
{
    Window::open(new StartChangeDialog(trial, from, kind, changed, opener));
}

void openInsertion(QWidget* opener, Trial& trial, const Row& before, Reply<QString> inserted)
{
    Window::open(new Insertion(trial, outsideStartList(trial), before, inserted, opener));
}

void openSecondSeries(QWidget* opener, Trial& trial, Reply<> entered)
{
    Window::open(new SecondSeriesDialog(trial, entered, opener));
}

void openStartClockFiles(QWidget* opener, Trial& trial, const TrialClock& clock, Reply<QString> written)
{
    Window::open(new StartClockFiles(trial, clock, written, opener));
}

QWidget* leftOverTick(const Trial& trial, int index, QWidget* window)
{
    auto* tick = named(new platform::CheckBox(text::desaparellatsPrimersEnSortir), "Check4", index);
    tick->setChecked(startGroups(trial).leftOverFirst);
    on(tick, &QCheckBox::toggled, window, [&trial](bool first) { setLeftOverFirst(trial, first); });
    return tick;
}

}
