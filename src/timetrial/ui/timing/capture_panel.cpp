#include "timetrial/ui/timing/capture_panel.h"

#include "capture/texts.h"
#include "riders/texts.h"
#include "timetrial/texts.h"
#include "timetrial/ui/timing/chronometer_dialog.h"
#include "tools/texts.h"

#include <QGridLayout>

namespace timetrial {

using platform::as;
using platform::Command;
using platform::named;

CapturePanel::CapturePanel(platform::Window& window, Trial& trial, capture::Chronometers& chronometers,
    std::function<void()> changed, std::function<void()> readChips)
    : QGroupBox(text::captura)
    , chronometers_(chronometers)
    , lamp_(as("lamp", named(new QLabel, "Shape1")))
    , state_(as("heading", named(new QLabel, "Label29")))
{
    const auto isOpen = [&chronometers] { return chronometers.isOpen(); };
    const auto drop = [&chronometers, changed] {
        chronometers.close();
        changed();
    };
    const auto setUp = [&window, &trial, &chronometers, changed] {
        platform::Window::open(new ChronometerDialog(trial, chronometers, {&window, changed}, &window));
    };
    platform::Commands& commands = window.commands();
    const std::vector<QWidget*> controls = {
        commands.radioButton(
            Command("Option3(0)", text::manual, drop).withTip(text::entradaDeTempsManual).ticked(std::not_fn(isOpen))),
        commands.radioButton(Command("Option12", text::conectar, setUp)
                                 .withTip(text::capturaTempsCronometreAlge8200Port)
                                 .ticked(isOpen)),
        commands.button(Command("Command51(1)", text::captureChips, std::move(readChips))
                            .withTip(text::captureTempsDorsalsProgramaCronotec)
                            .when([&trial] { return !trial.track(); })),
    };

    auto* head = new QHBoxLayout;
    head->addWidget(lamp_);
    head->addWidget(state_, 1);
    auto* layout = new QBoxLayout(trial.track() ? QBoxLayout::LeftToRight : QBoxLayout::TopToBottom, this);
    layout->setContentsMargins(12, 8, 12, 8);
    layout->setSpacing(8);
    layout->addLayout(head, 1);
    for (QWidget* control : controls)
        layout->addWidget(control);
}

void CapturePanel::display()
{
    const bool hasLost = chronometers_.hasLostOne();
    platform::setState(lamp_, "on", chronometers_.isOpen() && !hasLost);
    platform::setState(lamp_, "wrong", hasLost);
    state_->setText((hasLost         ? text::cableIsPulled
            : chronometers_.isOpen() ? text::chronometer
                                     : text::manual)
                        .trimmed());
}

}
