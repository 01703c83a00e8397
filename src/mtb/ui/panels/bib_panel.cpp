#include "mtb/ui/panels/bib_panel.h"

#include "capture/texts.h"
#include "mtb/texts.h"
#include "mtb/ui/console/pass_commands.h"
#include "platform/text/numbers.h"

#include <QBoxLayout>

namespace mtb {

using platform::on;

namespace {

/// The line has room for two of them. The questions name all.
QString shortly(const QStringList& names)
{
    return names.size() > 2 ? names.first() + " … " + names.last() : names.join(", ");
}

/// The line has room for four of them. Dots between two would read as all the bibs from one to the other.
QString shortlyBibs(const QStringList& bibs)
{
    constexpr qsizetype most = 4;
    return (bibs.size() > most ? bibs.first(most) << "…" : bibs).join(", ");
}

}

BibPanel::BibPanel(Desk& desk)
    : QGroupBox(text::dorsal)
    , desk_(desk)
    , box_(platform::as("big", platform::withTip(text::entradaDorsalEscActualitzaClassificacio, new BibBox("Text1"))))
{
    desk_.bibBox = box_;
    box_->setFixedWidth(130);
    box_->setContextMenuPolicy(Qt::CustomContextMenu);
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(8, 4, 8, 4);
    row->addWidget(box_);
    row->addWidget(desk.window.takeMessageLine(platform::Window::MessageSize::besideBigBox), 1);

    desk.window.keepSaying([this] { return refused(); });
    desk.window.keepSaying([this] { return doubtful(); });

    on(box_, &BibBox::entered, this, [this] { enterTyped(); });
    on(box_, &QWidget::customContextMenuRequested, this,
        [this] { desk_.window.attempt([this] { loadPassesFromFile(desk_); }); });
    on(&desk, &Desk::bibTyped, this, [this](int dorsal) {
        takeFocus();
        enter(dorsal, true, {});
    });
    // What is selected in the box is a bib that had to wait, and goes.
    on(&desk, &Desk::typedBibsStored, this, [this](const QString& begun) {
        if (takesPasses())
            box_->insert(begun);
    });
    // Digits that were begun belong to the race that is left.
    on(&desk.race, &LapRace::raceChosen, box_, [this] { box_->clear(); });
    for (const auto signal : {&LapRace::passesChanged, &LapRace::settingsChanged})
        on(&desk.race, signal, this, [this] { display(); });
    display();
}

void BibPanel::display()
{
    const LapRace& race = desk_.race;
    box_->setEnabled(isTaking_ && race.clock().isRunning() && !race.field().riders().empty());
    if (box_->property("past").toBool() != race.showsEarlierLap()) {
        box_->clear();
        platform::setState(box_, "past", race.showsEarlierLap());
    }
}

QString BibPanel::refused() const
{
    const QStringList refused = desk_.typed.refused();
    return refused.isEmpty() ? QString() : text::bibsAreRefused.with(shortly(refused));
}

/// Whatever else is wrong goes first: there is no room for both.
QString BibPanel::doubtful() const
{
    if (!refused().isEmpty() || desk_.window.complains())
        return {};
    if (const QString& failure = desk_.classification.failure(); !failure.isEmpty())
        return failure;
    QStringList lines;
    if (const QStringList doubts = desk_.doubts.open(); !doubts.isEmpty())
        lines << text::doubtfulPasses.with(shortly(doubts));
    if (const QStringList lacking = platform::textsOf(desk_.classification.lackingTaking()); !lacking.isEmpty())
        lines << text::mayLackTaking.with(shortlyBibs(lacking));
    return lines.isEmpty() ? desk_.unlisted : lines.join(u'\n');
}

bool BibPanel::takesPasses() const
{
    return box_->isEnabled() && !desk_.race.showsEarlierLap();
}

void BibPanel::setTaking(bool taking)
{
    isTaking_ = taking;
    display();
}

bool BibPanel::takeFocus()
{
    if (takesPasses())
        box_->setFocus();
    return takesPasses();
}

bool BibPanel::typeOn(const QString& digit)
{
    const bool taken = box_->isEnabled();
    if (taken) {
        box_->setFocus();
        box_->typeOn(digit);
    } else if (desk_.race.showsEarlierLap()) {
        desk_.window.say(text::earlierLapIsShown.with(desk_.race.voltaVista()));
    } else if (!desk_.race.clock().isRunning()) {
        desk_.window.say(text::lapRaceNotStarted);
    }
    return taken;
}

void BibPanel::enterTyped()
{
    const int dorsal = box_->dorsal();
    if (!takesPasses()) {
        box_->clear();
        if (desk_.window.attempt([&] { desk_.typed.refuse(dorsal, box_->keyDelay()); }))
            desk_.window.say(text::earlierLapIsShown.with(desk_.race.voltaVista()));
        Q_EMIT desk_.bibsWanted();
        return;
    }
    // Where bibs wait, a bare Enter tries them again.
    enter(dorsal, desk_.typed.isEmpty() || (dorsal > 0 && !box_->hasSelectedText()), box_->keyDelay());
}

void BibPanel::enter(int dorsal, bool isNew, std::chrono::milliseconds ago)
{
    box_->clear();
    const bool stored = desk_.window.attempt([&] {
        if (isNew)
            desk_.typed.add(dorsal, ago);
        desk_.storeTypedBibs();
    });
    if (stored)
        return;
    const QString reason = desk_.window.said();
    // Selected, so that the next bib does not run into it.
    box_->setText(QString::number(desk_.typed.isEmpty() ? dorsal : desk_.typed.first()));
    box_->selectAll();
    desk_.window.say(reason, box_);
}

}
