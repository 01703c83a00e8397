#pragma once
#include <QList>
#include <QRect>

namespace screens {

class PublicScreen;

/// Where a public screen stands. It fills the second monitor while there is one. On a single one it leaves the left
/// half of its opener and the row of buttons free, and an edge of each screen that is open already.
class PlaceOnMonitors {
public:
    explicit PlaceOnMonitors(PublicScreen& screen);

    /// `isWhole`: it fills a single monitor, too.
    void take(bool isWhole);
    /// Unless it fills the second monitor already, or there is none.
    void goToSecond();
    /// When the cable of the second one goes, the desktop puts the screen over the opener, and leaves it there.
    void followMonitors();
    /// With its first race it gets its whole strip of controls, and takes more room than it was given.
    void makeRoomOnce();

private:
    void take();

    PublicScreen& screen_;
    bool isWhole_ = false;
    bool fillsMonitor_ = false;
    QList<QRect> monitors_; ///< when it took its place
    bool isToGrow_ = true;
};

}
