#include "timetrial/ui/timing/chronometer_dialog.h"

#include "capture/texts.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/controls/options.h"
#include "timetrial/texts.h"
#include "timetrial/timing/chronometer_lines.h"

#include <QScopeGuard>

namespace timetrial {

using capture::ChronometerSetup;
using platform::on;
using platform::Options;

namespace {
enum Impulses { byChannel, allFinishes };
}

ChronometerDialog::ChronometerDialog(
    Trial& trial, capture::Chronometers& chronometers, platform::Reply<> changed, QWidget* opener)
    : TrialDialog("Frame26", text::configuracioDeLosCronosAlge, trial, opener)
{
    const QString file = chronometerSetupFile(trial.race());
    const ChronometerSetup stored = ChronometerSetup::read(file);
    devices_ = addWide(
        new Options("Option11", 0, {text::conectarElTimny, text::conectarElTdc8000, text::conectarElsDosCronos}, 3));
    timyPort_ = addPort(text::algeTimny, "Combo2", stored.timyPort);
    usb_ = addRow(text::algeTimny, platform::named(new platform::CheckBox(text::portUsb), "Check5"));
    tdcPort_ = addPort(text::algeTdc8000, "Combo3", stored.tdcPort);
    impulses_ = addRow(text::impulses, new Options("Option10", 0, {text::sortides, text::arribades}, 2));
    addAdvice(text::whatImpulsesMean);

    devices_->choose(int(stored.devices));
    usb_->setChecked(stored.timyOnUsb);
    impulses_->choose(stored.everyChannelFinishes ? allFinishes : byChannel);
    devices_->changed = [this] { followDevices(); };
    followDevices();
    on(usb_, &QCheckBox::clicked, this, [this] { timyPort_->setCurrentIndex(-1); });
    on(timyPort_, &QComboBox::currentIndexChanged, this,
        [this](int port) { usb_->setChecked(usb_->isChecked() && port < 0); });

    const auto backToManual = [&chronometers, changed] {
        chronometers.close();
        changed();
    };
    addAccept("Command46", text::sortir, backToManual, Role::quiet);
    addAccept("Command45", text::conectar, [this, &chronometers, changed, file] {
        const auto tell = qScopeGuard([&] { changed(); });
        chosen().write(file);
        chronometers.open(chosen());
    })->setFocus();
}

QComboBox* ChronometerDialog::addPort(const QString& caption, const QString& name, int port)
{
    QStringList ports;
    for (int number = 1; number <= platform::lastComPort; ++number)
        ports.append(platform::describedPort(platform::comPort(number)));
    auto* box = addRow(caption, new platform::ChoiceBox(name, ports));
    box->setPlaceholderText(text::portCom.trimmed());
    box->setMinimumWidth(200);
    box->setCurrentIndex(port - 1);
    return box;
}

void ChronometerDialog::followDevices()
{
    const ChronometerSetup setup = chosen();
    timyPort_->setEnabled(setup.hasTimy());
    usb_->setEnabled(setup.hasTimy());
    tdcPort_->setEnabled(setup.hasTdc());
    if (!setup.hasTimy())
        usb_->setChecked(false);
    // A TdC 8000 always tells starts from finishes.
    if (setup.hasTdc())
        impulses_->choose(byChannel);
    impulses_->setEnabled(!setup.hasTdc());
}

ChronometerSetup ChronometerDialog::chosen() const
{
    return {ChronometerSetup::Devices(devices_->chosen()), usb_->isChecked(), timyPort_->currentIndex() + 1,
        tdcPort_->currentIndex() + 1, impulses_->chosen() == allFinishes};
}

}
