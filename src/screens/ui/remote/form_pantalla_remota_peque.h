#pragma once
#include "platform/machine/worker.h"
#include "screens/remote/remote_list.h"
#include "screens/ui/frame/public_screen.h"

namespace screens {

class ScreenList;
class ScreenPicture;

/// The riders of a lap race for the speaker and the public, on this computer or on one that reaches the timing
/// computer's data folder as a drive.
class FormPantallaRemotaPeque : public PublicScreen {
public:
    explicit FormPantallaRemotaPeque(const common::Installation& installation, QWidget* opener = nullptr,
        const platform::Clock& clock = platform::computerClock());

protected:
    void turnPage() override;

private:
    struct Picture {
        DatPantalla settings;
        ScreenTable riders;
    };

    /// Beside the window: the drive may belong to another computer.
    void look();
    void display(const Picture& picture);
    void chooseLogo();
    void displayLogo();

    const common::Installation& installation_;
    const ScreenSizes sizes_;
    std::shared_ptr<RemoteList> riders_;
    bool isLooking_ = false;
    bool keepsLastRows_ = false;
    ScreenList* list_;
    ScreenPicture* logo_;
    platform::Worker worker_;
};

/// False when none is open on this computer.
bool bringRemoteScreenToFront();

/// In the size that the operator has chosen, if any, but within `room`; in front again when it is open.
const QWidget& showRemoteScreen(const common::Installation& installation, QWidget* opener, const QSize& room);

/// What the main window offers: first the sizes, then the screen.
void openRemoteScreen(const common::Installation& installation, QWidget* opener);

}
