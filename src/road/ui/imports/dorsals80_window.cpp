#include "road/ui/imports/dorsals80_window.h"

#include "capture/texts.h"
#include "common/texts.h"
#include "common/ui/leave_unstored.h"
#include "common/values/names.h"
#include "platform/ui/boxes/enter_key.h"
#include "racedata/rider.h"
#include "riders/texts.h"
#include "road/notices/bib_check.h"
#include "road/texts.h"
#include "road/ui/refusal_sound.h"

#include <QGridLayout>
#include <QKeyEvent>

#include <algorithm>

namespace road {

using platform::Command;
using platform::NumberBox;

namespace {

std::vector<platform::Column<PulledOut>> columnsOf(const racedata::Arrivals& all)
{
    const auto name = [&all](const PulledOut& rider) {
        const auto riders = all.withDorsal(rider.dorsal);
        return riders.empty() ? QString() : common::shownName(*riders.back());
    };
    return {{text::dorsal, 6, Qt::AlignRight, [](const PulledOut& rider) { return QString::number(rider.dorsal); },
                platform::Emphasis::bold},
        {text::cognomsNom, 0, Qt::AlignLeft, name},
        {text::voltes1343, 8, Qt::AlignRight, [](const PulledOut& rider) { return QString::number(rider.laps); }}};
}

}

Dorsals80Window::Dorsals80Window(ArrivalBook book, platform::Reply<PulledOuts> done, QWidget* opener)
    : Window("Frame10", opener)
    , book_(std::move(book))
    , done_(std::move(done))
    , pulledOut_(carregaDorsals80(book_.race(), book_.arrivals()))
    , rows_(columnsOf(book_.arrivals()))
    , grid_(new platform::Grid("List2"))
    , dorsal_(new NumberBox("Text5(0)", NumberBox::Kind::whole, racedata::highestBib))
    , laps_(new NumberBox("Text5(1)", NumberBox::Kind::whole, racedata::highestBib))
{
    setTitle(text::ridersOfRule80, text::ridersOfRule80Detail);
    auto* explanation = platform::as("quiet", new platform::Label(text::ridersOfRule80Explained));
    explanation->setWordWrap(true);
    body()->addWidget(explanation);

    QGridLayout* boxes = sheet(body(), text::ridersPulledOut, 1);
    boxes->addWidget(new platform::Label(text::dorsal, dorsal_), 0, 0);
    boxes->addWidget(dorsal_, 0, 1);
    boxes->addWidget(new platform::Label(text::lapsBehindLeader, laps_), 0, 2);
    boxes->addWidget(laps_, 0, 3);
    boxes->setColumnStretch(4, 1);
    boxes->addWidget(grid_, 1, 0, 1, 5);
    grid_->setRows(&rows_);
    grid_->setSelectionMode(QAbstractItemView::SingleSelection);

    const auto isChosen = [this] { return grid_->currentRow() >= 0; };
    addButton(Command("Command19(0)", text::clearPulledOut,
                  [this] {
                      pulledOut_.clear();
                      display(-1);
                  })
                  .when([this] { return !pulledOut_.empty(); })
                  .withTip(text::borraTotaLaLlistaDeCorredors),
        Role::danger);
    addButton(Command("Command19(1)", text::borrar, [this] { remove(grid_->currentRow()); })
                  .when(isChosen)
                  .withTip(text::borraElCorredorSeleccionat),
        Role::aside);
    addButton(Command("Command19(2)", text::shortInsert, [this] { add(grid_->currentRow()); })
                  .when(isChosen)
                  .withTip(text::insertasUnCorredorAlLlocSeleccionat),
        Role::aside);
    addButton(Command("Command18(0)", text::cancelRide, [this] { close(); }));
    addButton(Command("Command18(1)", text::continuar,
                  [this] {
                      desaDorsals80(book_.race(), book_.arrivals(), pulledOut_);
                      const auto reply = done_;
                      const PulledOuts answer = pulledOut_;
                      close();
                      reply(answer);
                  }),
        Role::main);

    platform::on(dorsal_, &NumberBox::entered, this, [this] { takeDorsal(); });
    platform::on(laps_, &NumberBox::entered, this, [this] { attempt([this] { add(int(pulledOut_.size())); }); });
    platform::on(grid_, &platform::Grid::currentRowChanged, this, [this] { commands().refresh(); });
    keepSaying([this] { return refusals_.told().join("  "); });
    display(-1);
    resize(620, 560);
}

/// A refused bib keeps the focus in its box, where the next one is typed.
void Dorsals80Window::keyPressEvent(QKeyEvent* event)
{
    if (!platform::isEnter(*event) || !dorsal_->hasFocus())
        Window::keyPressEvent(event);
}

/// Why the bib cannot be listed is said at its box, which is empty again for the next one.
void Dorsals80Window::takeDorsal()
{
    const int dorsal = dorsal_->whole();
    const int refused = std::exchange(refusedBefore_, 0);
    if (dorsal_->text().isEmpty())
        return; // an Enter too many
    const double allLaps = book_.lapsOf(dorsal);
    if (refused && dorsal != refused && dorsal > 0 && (allLaps > 1 ? dorsal < allLaps : book_.kind().circuit)) {
        dorsal_->clear();
        refusals_.add(refused, text::lapsBehindRefusedBib.with(refused, dorsal));
        say({});
        mark(dorsal_);
        return;
    }
    const auto riders = book_.arrivals().crossingWith(dorsal);
    const platform::Text* fault = faultOfBib(riders);
    if (!fault && std::ranges::any_of(riders, [](const auto& rider) { return rider->hasArrived(); }))
        fault = &text::jaHaArribat;
    if (!fault && std::ranges::find(pulledOut_, dorsal, &PulledOut::dorsal) != pulledOut_.end())
        fault = &text::isListedAlready;
    if (!fault) {
        refusals_.settle(dorsal);
        say({});
        laps_->setFocus();
        laps_->selectAll();
        return;
    }
    dorsal_->clear();
    dorsal_->setFocus();
    refusedBefore_ = dorsal;
    refusals_.add(dorsal, riders.empty() ? whyAbsent(book_, dorsal) : aboutBib(dorsal, *fault));
    say({});
    mark(dorsal_);
    soundRefusal();
}

void Dorsals80Window::leave()
{
    if (!refusals_.reasons().isEmpty()) {
        refusals_.clear();
        return say({});
    }
    // One Esc too many must not cost what was keyed.
    if (pulledOut_ == carregaDorsals80(book_.race(), book_.arrivals()) || common::leavesUnstored(this))
        close();
}

void Dorsals80Window::add(int row)
{
    if (dorsal_->whole() == 0) {
        dorsal_->setFocus();
        return;
    }
    if (const QString wrong = laps_->problem(); !wrong.isEmpty())
        return say(wrong, laps_);
    // The bib may have been changed since Enter was pressed in its box.
    takeDorsal();
    if (dorsal_->whole() == 0)
        return;
    pulledOut_.insert(pulledOut_.begin() + row, {dorsal_->whole(), laps_->whole()});
    dorsal_->clear();
    display(row);
}

void Dorsals80Window::remove(int row)
{
    pulledOut_.erase(pulledOut_.begin() + row);
    display(-1);
}

void Dorsals80Window::display(int shown)
{
    rows_.showOther(pulledOut_);
    if (shown >= 0)
        grid_->scrollTo(rows_.index(shown, 0));
    commands().refresh();
    dorsal_->setFocus();
}

}
