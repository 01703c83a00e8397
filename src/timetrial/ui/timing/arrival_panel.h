#pragma once
#include "common/ui/time_box.h"
#include "common/ui/typed_ahead.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/controls/figure.h"
#include "timetrial/timing/timekeeper.h"

#include <QGroupBox>

class QHBoxLayout;
class QLabel;
class QListWidget;

namespace timetrial {

/// The sheet at which times are taken: the bib that waits for its time, who that is and how long he has been riding,
/// and a box for a time that is typed.
class ArrivalPanel : public QGroupBox {
    Q_OBJECT

public:
    ArrivalPanel(const Trial& trial, const Timekeeper& timekeeper);
    ~ArrivalPanel() override;

    platform::NumberBox* bibBox() const { return bib_; }
    common::TimeBox* timeBox() const { return time_; }
    /// Its lowest row, for the message line and the buttons.
    QHBoxLayout* lowestRow() const { return lowest_; }

    /// A bib is being typed: a touch of something else neither ends nor replaces it.
    bool isTyping() const;
    /// Between its figures.
    common::BibUnderWay& underWay() { return underWay_; }

    void display();
    void showRunningTime();
    /// True when the list of suggested bibs was open.
    bool closeSuggestions();

Q_SIGNALS:
    /// Or picked from those that are suggested.
    void dorsalTyped(int dorsal);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void suggest();

    const Trial& trial_;
    const Timekeeper& timekeeper_;
    platform::NumberBox* bib_;
    common::TimeBox* time_;
    QLabel* waiting_;
    QLabel* name_;
    QLabel* details_;
    platform::Figure* running_;
    QHBoxLayout* lowest_;
    QListWidget* suggestions_;
    common::BibUnderWay underWay_;
};

/// "00:57:41" large, and the fraction small behind it; empty without a time.
void showTime(platform::Figure& figure, const Trial& trial, std::optional<RaceTime> time);

/// "Arribada", "Inter-1" ...
QString nameOfPoint(int point);

}
