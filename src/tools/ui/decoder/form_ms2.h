#pragma once
#include "common/office/installation.h"
#include "platform/ui/windows/window.h"
#include "tools/decoder/decoder_settings.h"

class QComboBox;
class QLineEdit;

namespace tools {

/// The first window of the decoder link: by which cable the decoder is reached.
class FormMS2 : public platform::Window {
public:
    FormMS2(const common::Folders& folders, const QStringList& serialPorts);

private:
    void choose(bool serial);
    LinkSettings typed() const;
    void storeSettings();
    void connectDecoder();

    common::Folders folders_;
    bool isSerial_ = false;
    QLineEdit* address_;
    QLineEdit* port_;
    QComboBox* serialPort_;
    QPushButton* connect_;
};

}
