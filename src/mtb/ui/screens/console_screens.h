#pragma once
#include "mtb/screens/screen_groups.h"
#include "mtb/ui/console/desk.h"
#include "screens/hand_off.h"

#include <QPointer>

namespace screens {
class FormPantalla;
}

namespace mtb {

class FormBTTPantalla;

/// The public screens of the lap console: the menu that turns them on and off, and what they get while they are on. A
/// console that opens again brings back the ones that were on when it closed.
class ConsoleScreens : public QObject {
public:
    explicit ConsoleScreens(Desk& desk);

    std::vector<platform::Command> commands();

private:
    void reopen();
    /// In the console's options, for the next time.
    void remember(const std::function<void(LapOptions&)>& change);

    void openBigClock();
    void showTimes();
    void showLaps();

    /// From now on the results go out, to a screen of this computer or of others.
    void activateResults();
    void openResults();
    void stopResults();
    void handOver(screens::Extent extent);

    Desk& desk_;
    QPointer<screens::FormPantalla> bigClock_;
    QPointer<FormBTTPantalla> results_;
    screens::Feed feed_;
};

/// The menu "Activar pantalla".
platform::Command screensMenu(Desk& desk);

}
