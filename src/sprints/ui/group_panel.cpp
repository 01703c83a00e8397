#include "sprints/ui/group_panel.h"

#include "capture/texts.h"
#include "common/ui/leave_unstored.h"
#include "sprints/texts.h"

#include <QGridLayout>
#include <QListWidget>

namespace sprints {

using platform::Command;

GroupPanel::GroupPanel(const SprintDesk& desk)
    : desk_(desk)
    , bib_(bibBox("Text6"))
    , list_(platform::named(new QListWidget, "List1"))
{
    setObjectName("Frame3");
    const auto idle = [this] { return !isCollecting(); };
    const auto collecting = [this] { return isCollecting(); };
    const auto countsLaps = [&desk] { return desk.race.countsLaps(); };
    auto* row = new QHBoxLayout;
    bib_->setFixedWidth(64);
    row->addWidget(bib_);
    row->addStretch();
    for (const Command& command : {
             Command("Command6(0)", text::varisGuanyenVolta, [this] { setMode(Mode::gaining); })
                 .withTip(text::posarVoltesGuanyades)
                 .when(countsLaps)
                 .shownWhen(idle),
             Command("Command6(1)", text::varisPerdenVolta, [this] { setMode(Mode::losing); })
                 .withTip(text::posarVoltesPerdudes)
                 .when(countsLaps)
                 .shownWhen(idle),
             Command("Command5(1)", text::sortir, [this] { cancel(); }).shownWhen(collecting),
             Command("Command5(0)", text::applyLaps, [this] { apply(); })
                 .withTip(text::injectarVoltesAlsDorsalsSeleccionats)
                 .shownWhen(collecting),
         })
        row->addWidget(desk.window.commands().button(command));

    list_->setFlow(QListView::LeftToRight);
    list_->setWrapping(true);
    list_->setFocusPolicy(Qt::NoFocus);
    list_->setMinimumHeight(36);
    list_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    auto* column = new QVBoxLayout(this);
    column->addLayout(row);
    if (!countsLaps())
        column->addWidget(new platform::Label(text::lapsFollowFromPasses));
    column->addWidget(list_, 1);
    column->addStretch();
    platform::on(bib_, &platform::EntryBox::entered, this, [this] { collect(); });
    desk_.window.keepSaying([this] { return problem(); });
    setMode(Mode::idle);
}

void GroupPanel::cancel()
{
    setMode(Mode::idle);
    desk_.goOnWithSprint();
}

void GroupPanel::setMode(Mode mode)
{
    static const platform::Text titles[] = {text::corredorsAmbVolta, text::varisGuanyenVolta, text::varisPerdenVolta};
    mode_ = mode;
    setTitle(titles[int(mode)].trimmed());
    dorsals_.clear();
    if (isCollecting())
        forget();
    list_->clear();
    bib_->clear();
    list_->setVisible(isCollecting()); // otherwise its place is that of long messages
    bib_->setEnabled(isCollecting());
    if (isCollecting())
        bib_->setFocus();
}

bool GroupPanel::collect()
{
    const int dorsal = bib_->text().toInt();
    bib_->clear();
    if (dorsal == 0)
        return true;
    const bool isInRace = desk_.race.rowOf(dorsal) >= 0;
    if (isInRace) {
        desk_.select(dorsal);
        dorsals_.push_back(dorsal);
        list_->addItem(QString::number(dorsal));
    } else {
        refused_.append(QString::number(dorsal));
    }
    bib_->setFocus();
    desk_.window.say({});
    desk_.window.mark(isInRace ? nullptr : bib_);
    return isInRace;
}

QString GroupPanel::problem() const
{
    return refused_.isEmpty() ? QString() : text::notInPointsRace.with(refused_.join(", "));
}

bool GroupPanel::forget()
{
    const bool hadProblem = !refused_.isEmpty();
    refused_.clear();
    desk_.window.renewMessage();
    return hadProblem;
}

bool GroupPanel::mayLeave() const
{
    return (dorsals_.empty() && bib_->text().isEmpty()) || common::leavesUnstored(&desk_.window);
}

void GroupPanel::apply()
{
    if (!collect()) // a bib without Enter counts too
        return;
    mode_ == Mode::losing ? desk_.race.loseLap(dorsals_) : desk_.race.gainLap(dorsals_);
    cancel();
}

}
