#include "mtb/ui/console/bib_panel.h"

#include "mtb/texts.h"
#include "mtb/ui/console/pass_commands.h"
#include "mtb/ui/console/typed_ahead.h"
#include "platform/failure.h"
#include "riders/texts.h"
#include "road/texts.h"

#include <QBoxLayout>
#include <QElapsedTimer>

namespace mtb {

using platform::on;

BibPanel::BibPanel(Desk& desk)
    : QGroupBox(text::dorsal)
    , desk_(desk)
    , box_(platform::as("big", platform::withTip(text::entradaDorsalEscActualitzaClassificacio, new BibBox("Text1"))))
{
    box_->setFixedWidth(130);
    box_->setContextMenuPolicy(Qt::CustomContextMenu);
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(8, 4, 8, 4);
    row->addWidget(box_);
    row->addWidget(desk.window.takeMessageLine(platform::Window::MessageSize::besideBigBox), 1);

    on(box_, &BibBox::entered, this, [this] { enterTyped(); });
    on(box_, &QWidget::customContextMenuRequested, this,
        [this] { desk_.window.attempt([this] { loadPassesFromFile(desk_); }); });
    on(&desk.race, &LapRace::raceChosen, this, [this] { waiting_.clear(); });
    for (const auto signal : {&LapRace::passesChanged, &LapRace::settingsChanged})
        on(&desk.race, signal, this, [this] { display(); });
    display();
}

void BibPanel::display()
{
    const LapRace& race = desk_.race;
    box_->setEnabled(race.clock().isRunning() && !race.showsEarlierLap() && !race.field().riders().empty());
}

bool BibPanel::takeFocus()
{
    if (box_->isEnabled())
        box_->setFocus();
    return box_->isEnabled();
}

void BibPanel::typeOn(const QString& digit)
{
    if (takeFocus())
        box_->insert(digit);
}

Sighting BibPanel::sighting(int dorsal, std::chrono::milliseconds ago) const
{
    const auto now = desk_.race.clock().reading();
    return {dorsal, now ? std::optional(*now - common::RaceTime(ago.count())) : std::nullopt};
}

void BibPanel::enterTyped()
{
    const Sighting typed = sighting(box_->dorsal(), box_->keyDelay());
    // Enter on a bib that the disk refused tries it again, with the time that it had.
    if (waiting_.empty() || !box_->hasSelectedText())
        waiting_.push_back(typed);
    box_->clear();
    try {
        enterWaiting();
        box_->insert(std::exchange(begun_, {}));
    } catch (const platform::Failure& failure) {
        refuse(failure.message());
    }
    desk_.window.commands().refresh();
}

void BibPanel::refuse(const QString& reason)
{
    // Selected, so that the next bib does not run into it.
    box_->setText(QString::number(waiting_.front().dorsal));
    box_->selectAll();
    // What is typed before the start is no pass, now or later.
    std::erase_if(waiting_, [](const Sighting& typed) { return typed.read && typed.read->isNegative(); });
    desk_.window.say(waiting_.empty() ? reason : text::bibsAreNotStored.with(waitingBibs(), reason), box_);
}

QString BibPanel::waitingBibs() const
{
    QStringList bibs;
    for (const Sighting& typed : waiting_)
        bibs.append(QString::number(typed.dorsal));
    return bibs.join(", ");
}

void BibPanel::enterWaiting()
{
    while (!waiting_.empty()) {
        QElapsedTimer watch;
        watch.start();
        const int lap = desk_.race.voltaActual();
        const Sighting typed = waiting_.front();
        Sighting taken = typed;
        // Two bibs typed as one: the time is kept, and the bib is put in afterwards.
        if (taken.dorsal > BibBox::highest)
            taken.dorsal = 0;
        const auto place = desk_.registration.enter(taken, [this](int earlier) { return asksForNewLap(earlier); });
        if (!place)
            return;
        waiting_.pop_front();
        sayMark(typed, *desk_.race.book().at(*place));
        desk_.soon(place->lap == lap ? Desk::Due::rows : Desk::Due::classification);
        desk_.processTime = std::chrono::milliseconds(watch.elapsed());
    }
}

bool BibPanel::asksForNewLap(int place)
{
    const TypedAhead keys([this](int dorsal) {
        waiting_.push_back(sighting(dorsal, {}));
        desk_.window.say(text::bibsWaitForAnswer.with(waitingBibs()));
    });
    const bool opens = desk_.asksForNewLap(place);
    begun_ = keys.digits();
    desk_.window.say({});
    return opens;
}

void BibPanel::sayMark(const Sighting& typed, const DadesPas& pass)
{
    const QString bib = QString::number(typed.dorsal);
    if (pass.kind() == DadesPas::Kind::unregistered)
        desk_.window.say(bib + u' ' + text::noEstaInscrit);
    else if (pass.kind() == DadesPas::Kind::repeated)
        desk_.window.say(bib + u' ' + pass.Nom);
    else if (pass.Dorsal == 0)
        desk_.window.say(typed.dorsal == 0 ? QString(text::passWithoutBib) : text::noBibButPassKept.with(bib));
}

}
