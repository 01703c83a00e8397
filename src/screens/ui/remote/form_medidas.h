#pragma once
#include "platform/ui/windows/window.h"
#include "screens/files/remote_files.h"

class QComboBox;

namespace platform {
class ChoiceBox;
class NumberBox;
}

namespace screens {

/// How large the remote screen is here, and through which drive it reads.
class FormMedidas : public platform::Window {
public:
    /// `done` is called when the operator goes on to the screen.
    FormMedidas(const common::Installation& installation, platform::Reply<> done, QWidget* opener);

private:
    void accept();

    const common::Installation& installation_;
    platform::Reply<> done_;
    platform::NumberBox* letters_;
    platform::NumberBox* size_;
    platform::ChoiceBox* drive_;
};

}
