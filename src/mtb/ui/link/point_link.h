#pragma once
#include "mtb/link/links.h"
#include "mtb/link/other_computer.h"
#include "mtb/link/point_transfer.h"
#include "mtb/ui/console/desk.h"
#include "platform/machine/errands.h"

namespace mtb {

/// The computer at the point of the course that the console shows. While a transfer is on, its passes come in once a
/// second.
class PointLink : public QObject {
    Q_OBJECT

public:
    PointLink(Desk& desk, const Links& links);

    /// The lap that is shown is such a point.
    bool isShown() const;
    /// Empty without a link.
    QString folder() const { return links_.ofPoint(desk_.race.voltaVista()); }
    OtherComputer computer() const { return {folder(), desk_.race.timed()}; }

    void startTransfer();
    void stopTransfer();
    /// Only if it is that point's.
    void stopTransferOf(int point);
    bool isTransferring() const { return transfer_.has_value(); }

    /// While it runs, lit and dark take turns with every look at the point's computer.
    enum class Lamp { off, lit, dark, cutOff };

Q_SIGNALS:
    void transferShown(mtb::PointLink::Lamp lamp);

private:
    /// Passes of the lap or race that is left come no more.
    void stopElsewhere();
    void transfer();
    void takePasses();
    /// Once for each difference; it also stays to be read in the band.
    void tellOfClock(const std::optional<common::ClockStart>& there);

    Desk& desk_;
    const Links& links_;
    std::optional<PointTransfer> transfer_;
    int race_ = 0; ///< of the event, whose passes come in
    LapPasses there_; ///< as they were last read
    std::optional<common::ClockStart> clockThere_;
    QString stateThere_;
    QString cutOff_; ///< why the computer does not answer
    std::optional<common::RaceTime> clockDifference_; ///< as it was last told
    bool isLit_ = false;
    QTimer* timer_;
    platform::Errands polling_;
};

/// Says it if times that come from there count from another hour.
void sayClockDifference(Desk& desk, const std::optional<common::ClockStart>& there);

}
