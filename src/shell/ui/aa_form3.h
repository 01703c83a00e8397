#pragma once
#include "common/office/installation.h"
#include "platform/ui/windows/window.h"

class QRadioButton;

namespace shell {

/// The start window: which sport it is today.
class AAForm3 : public platform::Window {
public:
    /// `goOn` opens the main window.
    AAForm3(const common::Installation& installation, std::function<void()> goOn);

protected:
    void leave() override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void choose(common::Sport sport);
    void openMainWindow();

    common::Folders folders_;
    std::function<void()> goOn_;
};

}
