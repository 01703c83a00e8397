#include "sprints/ui/rider_panel.h"

#include "capture/texts.h"
#include "common/ui/typed_ahead.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "sprints/texts.h"

#include <QCoreApplication>
#include <QGridLayout>
#include <QKeyEvent>
#include <QListWidget>

namespace sprints {

using platform::as;
using platform::Command;
using platform::Label;
using platform::named;
using platform::on;
using racedata::Rider;

RiderPanel::RiderPanel(const SprintDesk& desk)
    : QGroupBox(text::corredorSeleccionat.trimmed())
    , desk_(desk)
    , bib_(bibBox("Text3"))
    , withdrawn_(named(new QListWidget, "List2"))
{
    setObjectName("Frame2");
    platform::Commands& commands = desk.window.commands();
    auto* grid = new QGridLayout(this);
    bib_->setFixedWidth(64);
    grid->addWidget(new Label(text::dorsal), 0, 0);
    grid->addWidget(bib_, 0, 1);
    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    buttons->addWidget(as("danger", commands.button(Command("Command7", text::withdrawFromPointsRace, [this] {
        withdraw();
    }).withTip(text::posarCorredorComARetirat))));
    buttons->addWidget(commands.button(Command("Command8", text::withdrawnOfPointsRace,
        [this] { toggleWithdrawn(); }).withTip(text::recuperarCorredorRetirat)));
    grid->addLayout(buttons, 0, 2, 1, 3);
    lost_ = addLaps(grid, &Rider::voltesP, desk.race.countsLaps());
    gained_ = addLaps(grid, &Rider::voltesG, desk.race.scoring().lapsArePoints());
    grid->addWidget(withdrawn_, 1, 4, 2, 1);
    grid->setColumnStretch(4, 1);
    withdrawn_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    withdrawn_->hide();

    bib_->installEventFilter(this);
    desk_.window.keepSaying([this] { return problem(); });
    on(bib_, &platform::EntryBox::entered, this, [this] { lookUp(); });
    // The counts are those of the rider before, until the bib is looked up.
    on(bib_, &QLineEdit::textEdited, this, [this] {
        lost_->clear();
        gained_->clear();
    });
    on(withdrawn_, &QListWidget::activated, this,
        [this](const QModelIndex& line) { desk_.window.attempt([&] { reinstate(line.data().toInt()); }); });
}

QLineEdit* RiderPanel::addLaps(QGridLayout* grid, int Rider::*laps, bool isOn)
{
    const bool lost = laps == &Rider::voltesP;
    const int row = lost ? 1 : 2;
    auto* count = named(new QLineEdit, lost ? "Text4" : "Text5");
    count->setReadOnly(true);
    count->setFocusPolicy(Qt::NoFocus);
    count->setAlignment(Qt::AlignRight);
    count->setFixedWidth(64);
    count->setEnabled(isOn);
    grid->addWidget(
        named(new Label(lost ? text::voltesPerdudes : text::voltesGuanyades), lost ? "Label4" : "Label5"), row, 0);
    grid->addWidget(count, row, 1);

    const auto button = [&](int index, int by, const platform::Text& tip) {
        const auto change = [this, laps, by] {
            if (const int dorsal = bibToChange())
                desk_.race.changeLaps(dorsal, laps, by);
        };
        return desk_.window.commands().button(
            Command(platform::indexed("Command3", index), by > 0 ? "+" : "-", change).withTip(tip).when([isOn] {
                return isOn;
            }));
    };
    grid->addWidget(button(lost ? 0 : 3, 1, lost ? text::sumarUnaVoltaPerduda : text::sumarUnaVoltaGuanyada), row, 2);
    grid->addWidget(button(lost ? 1 : 2, -1, lost ? text::restarVoltaPerduda : text::restarVoltaGuanyada), row, 3);
    return count;
}

void RiderPanel::display(const Rider* rider)
{
    if (bib_->hasFocus() && bib_->isModified())
        return;
    withdrawn_->hide();
    bib_->setText(rider ? QString::number(rider->dorsal) : QString());
    if (bib_->hasFocus())
        bib_->selectAll();
    lost_->setText(rider ? QString::number(rider->voltesP) : QString());
    gained_->setText(rider ? QString::number(rider->voltesG) : QString());
}

bool RiderPanel::eventFilter(QObject*, QEvent* event)
{
    if (event->type() == QEvent::MouseButtonPress && !bib_->isModified()) {
        desk_.storeTypedSprint();
        bib_->setFocus();
        forget();
        display(nullptr);
    }
    return false;
}

QString RiderPanel::problem() const
{
    QStringList problems;
    if (!refused_.isEmpty())
        problems.append(text::notInPointsRace.with(refused_.join(", ")));
    if (!withoutLap_.isEmpty())
        problems.append(text::onlyLookedUp.with(withoutLap_.join(", ")));
    return problems.join(u'\n');
}

bool RiderPanel::forget()
{
    const bool hadProblem = !problem().isEmpty();
    refused_.clear();
    lookedUp_.clear();
    withoutLap_.clear();
    desk_.window.renewMessage();
    return hadProblem;
}

void RiderPanel::haveScored(const Sprint& sprint)
{
    for (const int dorsal : sprint) {
        lookedUp_.removeAll(QString::number(dorsal));
        withoutLap_.removeAll(QString::number(dorsal));
    }
}

void RiderPanel::keyPressEvent(QKeyEvent* event)
{
    if (!common::isFigure(*event) || bib_->hasFocus())
        return QGroupBox::keyPressEvent(event);
    bib_->setFocus();
    bib_->selectAll();
    QCoreApplication::sendEvent(bib_, event);
}

int RiderPanel::chosenBib()
{
    const int dorsal = bib_->text().toInt();
    if (dorsal == 0)
        return 0;
    if (desk_.race.rowOf(dorsal) < 0) {
        refused_.append(QString::number(dorsal));
        refused_.removeDuplicates();
        desk_.refuse({}, bib_);
        return 0;
    }
    bib_->setModified(false);
    desk_.select(dorsal);
    return dorsal;
}

int RiderPanel::bibToChange()
{
    lookedUp_.clear();
    if (isAncestorOf(desk_.window.focusWidget()))
        bib_->setFocus(); // an Enter too many presses no button again, and the next bib is typed
    const int dorsal = chosenBib();
    withoutLap_.removeAll(QString::number(dorsal));
    return dorsal;
}

/// Whoever types one after the other, or has begun a sprint, may be typing that one, and has not looked up. Then the
/// Enter behind a bib is no lap.
void RiderPanel::lookUp()
{
    const int dorsal = chosenBib();
    auto* addLap = findChild<QWidget*>("Command3(0)");
    if (dorsal == 0 || !addLap->isEnabled())
        return;
    if (const QString bib = QString::number(dorsal); !lookedUp_.contains(bib))
        lookedUp_.append(bib);
    if (lookedUp_.size() == 1 && !desk_.isInSprint())
        return addLap->setFocus();
    withoutLap_ += lookedUp_;
    withoutLap_.removeDuplicates();
    desk_.window.renewMessage();
    bib_->selectAll();
}

void RiderPanel::withdraw()
{
    const int dorsal = bibToChange();
    if (dorsal == 0)
        return;
    const platform::Text& question = text::compteContinuaDonaraCorredorComRetirat;
    const racedata::Rider& rider = desk_.race.ranked()[size_t(desk_.race.rowOf(dorsal))];
    QString shown = QString("%1  %2\n\n%3").arg(dorsal).arg(desk_.nameOf(rider), question.trimmed());
    if (rider.arribada > 0)
        shown += "\n\n" + text::losesHisArrival;
    if (platform::confirmsLoss(&desk_.window, question, text::corredorRetirat, shown))
        desk_.race.withdraw(dorsal);
}

void RiderPanel::toggleWithdrawn()
{
    if (desk_.race.withdrawn().empty()) {
        withdrawn_->hide();
        return desk_.window.report(text::nobodyHasWithdrawn);
    }
    withdrawn_->clear();
    for (const int dorsal : desk_.race.withdrawn())
        withdrawn_->addItem(QString::number(dorsal));
    withdrawn_->setVisible(withdrawn_->isHidden());
}

void RiderPanel::reinstate(int dorsal)
{
    withdrawn_->hide();
    const platform::Text& question = text::donaraComBoTornaraClassificar;
    QString shown = QString("%1 %2 %3").arg(text::elDorsal.trimmed()).arg(dorsal).arg(question.trimmed());
    if (std::ranges::any_of(desk_.race.ranked(), [](const Rider& rider) { return rider.arribada > 0; }))
        shown += "\n\n" + text::arrivesAnew;
    if (!platform::confirms(&desk_.window, question, text::recuperarRetirat, shown))
        return;
    desk_.race.reinstate(dorsal);
    desk_.select(dorsal);
}

}
