#pragma once
#include "common/race/journeys.h"
#include "common/ui/job_window.h"
#include "common/ui/typed_ahead.h"
#include "mtb/ui/capture/chip_capture.h"
#include "mtb/ui/console/desk.h"
#include "mtb/ui/link/link_desk.h"

namespace mtb {

class BibPanel;
class ClockBar;
class LapPanel;
class PassPanel;
class StandingsPanel;

/// The console of a lap race: bibs are typed on the left as they pass, the classification stands on the right.
class FormRavodBTT : public common::JobWindow {
public:
    FormRavodBTT(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener = nullptr,
        const platform::Clock& clock = platform::computerClock());
    ~FormRavodBTT() override;

    void tellFirst(const QString& message) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

protected:
    void refresh(common::Changes what) override;
    /// Esc never closes it.
    void leave() override;
    bool mayClose() override;

private:
    QString openingRemark() const;
    void layOut();
    void layOutLink(LapPanel& lap);
    void addAutomaticRefresh();
    void followCorrections();
    void addButtons();
    void showTitle();
    void focusOnBibs();
    /// Classifies, and hands the lap to the second computer where that is wanted.
    void update();
    /// Whoever types on under the question has not read it: he stays, and his riders pass.
    bool leavesAnyway(
        const platform::Text& question, const QString& shown, decltype(platform::confirms)* asks = platform::confirms);
    void stopTimers();

    const common::NobodysWork opening_; ///< begins before the desk works out results
    Desk desk_;
    ChipCapture capture_;
    LinkDesk link_;
    ClockBar* clock_ = nullptr;
    BibPanel* bibs_ = nullptr;
    PassPanel* passes_ = nullptr;
    StandingsPanel* standings_ = nullptr;
    common::BibUnderWay refused_; ///< its digits were typed where no pass is taken
};

}
