#include "track/ui/tournament/keirin_panel.h"

#include "timetrial/texts.h"
#include "track/texts.h"

#include <QGridLayout>

namespace track {

using platform::Command;
using platform::Label;
using platform::NumberBox;
using platform::on;

namespace {
constexpr int mostHeats = 9; ///< the files have one digit for it
constexpr int mostRiders = 10;
}

KeirinPanel::KeirinPanel(platform::Window& window, Tournament& tournament, std::function<void()> composed)
    : window_(window)
    , tournament_(tournament)
    , groups_(new NumberBox("Text2(0)", NumberBox::Kind::whole, mostHeats, 1))
    , riders_(new NumberBox("Text2(1)", NumberBox::Kind::whole, mostRiders, 1))
    , first_(new NumberBox("Text3", NumberBox::Kind::whole, 999))
{
    setObjectName("Frame1");
    platform::Commands& commands = window.commands();
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins({});
    grid->addWidget(platform::as("caption", new Label(text::keirinPrompt)), 0, 0, 1, 4);
    const auto addBox = [&](int row, const platform::Text& caption, NumberBox* box) {
        box->setFixedWidth(64);
        grid->addWidget(new Label(caption), row, 0);
        grid->addWidget(box, row, 1);
    };
    addBox(1, text::keirinGroups, groups_);
    addBox(2, text::keirinRiders, riders_);
    addBox(3, text::keirinFirst, first_);

    addPhases(grid);
    QPushButton* button = commands.button(Command("Command3(0)", text::keirinCompose, [this, composed] {
        if (compose())
            composed();
    }).when([this] { return tournament_.canCompose(); }));
    const auto acceptGroups = [this] {
        if (!isFilled(groups_))
            return;
        proposeRiders();
        riders_->setFocus();
        riders_->selectAll();
    };
    grid->addWidget(
        commands.button(
            Command("Command4", text::keirinShareOut, acceptGroups).withTip(text::keirinShareOutTip).when([this] {
                return isFirstRound();
            })),
        3, 2);
    grid->addWidget(button, 3, 3);

    on(groups_, &NumberBox::entered, this, acceptGroups);
    on(riders_, &NumberBox::entered, this,
        [this, button] { first_->isEnabled() ? first_->setFocus() : button->setFocus(); });
    on(first_, &NumberBox::entered, this, [button] { button->setFocus(); });
    setPhase(phase_);
}

void KeirinPanel::addPhases(QGridLayout* grid)
{
    platform::Commands& commands = window_.commands();
    grid->addWidget(commands.radioButton(Command("Option2(0)", text::keirinNormal,
                        [this] {
                            setPhase(phase_ == KeirinPhase::repechage ? KeirinPhase::normal : phase_);
                        }).ticked([this] { return phase_ != KeirinPhase::repechage; })),
        1, 2);
    grid->addWidget(commands.checkBox(phaseTick("Check7(1)", text::keirinSemifinal, KeirinPhase::semifinal)), 1, 3);
    grid->addWidget(commands.radioButton(Command("Option2(1)", text::keirinRepechage,
                        [this] {
                            setPhase(KeirinPhase::repechage);
                        }).ticked([this] { return phase_ == KeirinPhase::repechage; })),
        2, 2);
    grid->addWidget(commands.checkBox(phaseTick("Check7(0)", text::keirinFinal, KeirinPhase::final)), 2, 3);
}

Command KeirinPanel::phaseTick(const QString& name, const QString& caption, KeirinPhase phase)
{
    return Command(name, caption, [this, phase] {
        setPhase(phase_ == phase ? KeirinPhase::normal : phase);
    }).ticked([this, phase] { return phase_ == phase; });
}

void KeirinPanel::setPhase(KeirinPhase phase)
{
    phase_ = phase;
    first_->setEnabled(phase == KeirinPhase::repechage);
}

void KeirinPanel::begin()
{
    for (NumberBox* box : {groups_, riders_, first_})
        box->clear();
    setPhase(KeirinPhase::normal);
    groups_->setFocus();
}

/// Everybody rides the first round.
void KeirinPanel::proposeRiders()
{
    if (const int groups = groups_->whole(); groups > 0 && isFirstRound())
        riders_->setNumber((int(tournament_.riders().size()) + groups - 1) / groups);
}

bool KeirinPanel::isFilled(NumberBox* box)
{
    const QString fault = box->fault();
    if (fault.isEmpty() && box->whole() >= 1)
        return true;
    box->setFocus();
    box->selectAll();
    window_.say(fault.isEmpty() ? QString(text::keirinPrompt) : fault, box);
    return false;
}

bool KeirinPanel::compose()
{
    if (riders_->text().isEmpty())
        proposeRiders();
    if (!isFilled(groups_) || !isFilled(riders_))
        return false;
    if (tournament_.round().hasResults()
        && !platform::confirmsLoss(&window_, text::dropsRounds, text::restartTournament))
        return false;
    const int first = phase_ == KeirinPhase::repechage ? std::max(1, first_->whole()) : 1;
    tournament_.muntaRondaKeirin(phase_, {groups_->whole(), riders_->whole(), first});
    return true;
}

}
