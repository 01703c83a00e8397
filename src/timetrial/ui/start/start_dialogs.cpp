#include "timetrial/ui/start/start_dialogs.h"

#include "capture/texts.h"
#include "common/texts.h"
#include "platform/failure.h"
#include "platform/files/drives.h"
#include "platform/texts.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/controls/options.h"
#include "platform/ui/grids/grid.h"
#include "riders/texts.h"
#include "timetrial/reports/start_sheets.h"
#include "timetrial/start/given_starts.h"
#include "timetrial/start/list_edits.h"
#include "timetrial/start/second_series.h"
#include "timetrial/start/start_data.h"
#include "timetrial/texts.h"
#include "timetrial/ui/trial_dialog.h"
#include "tools/texts.h"

#include <QGridLayout>

namespace timetrial {

using common::TimeBox;
using platform::named;
using platform::on;
using platform::Options;
using platform::Reply;
using platform::Window;

namespace {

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
            if (!kept)
                interval->setFocus();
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
    StartClockFiles(Trial& trial, const Reply<QString>& written, QWidget* opener)
        : TrialDialog("Frame12", text::gravacioDeFitxers, trial, opener)
    {
        addAdvice(text::opcioDesaFitxersUtilitzarPrograma);
        auto* drive = addRow(text::eligeixElDisc, new platform::ChoiceBox("Drive1", platform::drivesOfComputer()));
        drive->setMinimumWidth(120);
        drive->setText(trial.race().installation().folders().unitat);
        addLeave("cancel", text::cancel);
        addAccept("Command200", text::continuar, [&trial, drive, written] {
            writeStartClockFiles(trial, drive->text());
            written(drive->text());
        });
    }
};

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

void openStartClockFiles(QWidget* opener, Trial& trial, Reply<QString> written)
{
    Window::open(new StartClockFiles(trial, written, opener));
}

QWidget* leftOverTick(const Trial& trial, int index, QWidget* window)
{
    auto* tick = named(new platform::CheckBox(text::desaparellatsPrimersEnSortir), "Check4", index);
    tick->setChecked(startGroups(trial).leftOverFirst);
    on(tick, &QCheckBox::toggled, window, [&trial](bool first) { setLeftOverFirst(trial, first); });
    return tick;
}

}
