#pragma once
#include "mtb/ui/console/desk.h"
#include "platform/machine/worker.h"
#include "screens/ui/live_publisher.h"
#include "screens/ui/screen_link.h"

#include <QPointer>

namespace screens {
class FormControlPantalla;
class FormPantalla;
}

namespace mtb {

class FormBTTPantalla;

/// The public screens of the lap console: the menu that opens them and brings them to the front, and what they get
/// while they are on. A console that opens again brings back the ones that were on when it closed.
class ConsoleScreens : public QObject {
public:
    explicit ConsoleScreens(Desk& desk);

    std::vector<platform::Command> commands();

private:
    void reopen();
    /// In the console's options, for the next time.
    void remember(const std::function<void(LapOptions&)>& change);
    /// The race's classification, whatever list the console shows.
    std::vector<Rider> ranked() const;
    std::vector<Rider> rankedApart() const;
    /// The same with their totals for times.
    std::vector<Rider> rankedWithTotals() const;
    screens::HandOff handOff() const;
    void classified(Classification::Copies copies);

    void openBigClock();
    void showTimes();
    void showLaps();

    /// From now on the results go out, to a screen of this computer or of others. A race that counts by its times in a
    /// series has the screen that shows both.
    void activateResults();
    /// Into the race's folder, where screens of other computers look.
    void copyForScreens();
    void openResults();
    void stopResults();

    void openRemoteControl();
    void writeRemoteRows();
    /// Of the group that the console shows, else of the race.
    printing::LivePage livePage() const;

    Desk& desk_;
    QPointer<screens::FormPantalla> bigClock_;
    QPointer<FormBTTPantalla> results_;
    QPointer<screens::FormControlPantalla> remoteControl_;
    screens::ScreenLink link_;
    screens::LivePublisher livePage_;
    platform::Worker writing_; ///< the rows of the remote screen
};

/// The menu "Activar pantalla".
platform::Command screensMenu(Desk& desk);

}
