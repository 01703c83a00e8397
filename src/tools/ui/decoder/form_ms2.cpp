#include "tools/ui/decoder/form_ms2.h"

#include "capture/texts.h"
#include "common/texts.h"
#include "platform/machine/serial_line.h"
#include "platform/text/numbers.h"
#include "platform/ui/boxes/entry_box.h"
#include "tools/texts.h"
#include "tools/ui/decoder/form_amb.h"

#include <QComboBox>
#include <QGridLayout>

namespace tools {

using namespace platform;

FormMS2::FormMS2(const common::Folders& folders, const QStringList& serialPorts)
    : Window("FormMS2")
    , folders_(folders)
    , address_(new EntryBox("address", EntryKind::text))
    , port_(new EntryBox("port", EntryKind::digits, 5))
    , serialPort_(named(new QComboBox, "serialPort"))
{
    setTitle(text::conexioTransponders);
    const auto option = [this](bool serial, const QString& caption) {
        return commands().radioButton(Command(indexed("Option1", serial), caption, [this, serial] {
            choose(serial);
        }).ticked([this, serial] { return isSerial_ == serial; }));
    };
    QGridLayout* network = sheet(body(), text::conexioDeRed);
    network->addWidget(option(false, text::cableDeRed), 0, 0, 1, 2);
    network->addWidget(new Label(text::direccioIp), 1, 0);
    network->addWidget(address_, 1, 1);
    network->addWidget(new Label(text::numeroDePort), 2, 0);
    network->addWidget(port_, 2, 1);
    QGridLayout* serial = sheet(body(), text::conexioPortSerie);
    serial->addWidget(option(true, text::portSerie), 0, 0);
    serial->addWidget(serialPort_, 0, 1);
    serialPort_->setMinimumWidth(220);
    for (QLineEdit* box : {address_, port_})
        box->setAlignment(Qt::AlignCenter);

    addButton("Command36(0)", text::desconectar, Role::quiet, [this] {
        storeSettings();
        close();
    });
    connect_ = addButton("Command36(1)", text::conectar, Role::main, [this] { connectDecoder(); });

    LinkSettings stored;
    attempt([&] { stored = LinkSettings::read(folders_.lectures); });
    address_->setText(stored.address);
    port_->setText(stored.port);
    // An adapter that is not plugged in yet stays the one chosen.
    QStringList ports = serialPorts;
    if (!stored.serialPort.isEmpty() && !ports.contains(stored.serialPort))
        ports.append(stored.serialPort);
    for (const QString& each : ports)
        serialPort_->addItem(describedPort(each), each);
    serialPort_->setCurrentIndex(std::max(0, serialPort_->findData(stored.serialPort)));
    choose(false);
}

void FormMS2::choose(bool serial)
{
    isSerial_ = serial;
    address_->setEnabled(!serial);
    port_->setEnabled(!serial);
    serialPort_->setEnabled(serial);
    connect_->setFocus();
}

LinkSettings FormMS2::typed() const
{
    return {address_->text().trimmed(), port_->text(), serialPort_->currentData().toString()};
}

/// Settings that cannot be stored are told, and keep nobody from the decoder.
void FormMS2::storeSettings()
{
    guarded(this, [this] { typed().write(folders_.lectures); });
}

void FormMS2::connectDecoder()
{
    constexpr int lastPort = 65535;
    storeSettings();
    const LinkSettings link = typed();
    const int port = parseWhole(link.port).value_or(0);
    const auto refuse = [this](const QString& problem, QWidget* box) {
        say(problem, box);
        box->setFocus();
    };
    if (isSerial_ && link.serialPort.isEmpty())
        return refuse(text::noSerialPortHere, serialPort_);
    if (!isSerial_ && (link.address.isEmpty() || port < 1 || port > lastPort))
        return refuse(text::decoderAddressIncomplete, link.address.isEmpty() ? static_cast<QWidget*>(address_) : port_);
    open(new FormAMB(folders_, {link.address, port, isSerial_ ? link.serialPort : QString()}));
    close();
}

}
