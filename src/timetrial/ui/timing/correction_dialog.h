#pragma once
#include "timetrial/timing/trial_clock.h"
#include "timetrial/ui/trial_dialog.h"

namespace timetrial {

/// A rider's start and arrival at the point in work, to be put right by hand.
class CorrectionDialog : public TrialDialog {
public:
    /// `corrected` gets what the operator must know of the result, mostly nothing.
    CorrectionDialog(
        Trial& trial, const TrialClock& clock, Row starter, platform::Reply<QString> corrected, QWidget* opener);

    bool eventFilter(QObject* button, QEvent* event) override;

private:
    bool typesBehind(QKeyEvent& key);
    void recalculaTempsReal();
    void accept();

    const TrialClock& clock_;
    Row starter_;
    platform::Reply<QString> corrected_;
    common::TimeBox* start_;
    common::TimeBox* arrival_;
    QPushButton* continue_;
    bool hasBegunBib_ = false; ///< behind the last box
    QLabel* time_;
    QLabel* speed_;
};

using Asks = std::function<bool(const platform::Text& question, const QString& title, const QString& shown)>;

/// Asks first; false when the operator says no. A Failure when he has not passed the point.
bool deleteArrival(Trial& trial, const Starter& starter, const Asks& confirms);

}
