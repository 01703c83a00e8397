#pragma once
#include "common/office/installation.h"
#include "common/values/times.h"
#include "platform/ui/windows/window.h"

class QLineEdit;

namespace tools {

class TimeField;

/// The time calculator: average speed, time limit, difference and sum.
class Rozuzozizev : public platform::Window {
public:
    explicit Rozuzozizev(const common::Folders& folders);

private:
    class Row;
    void addAverage();
    void addTimeLimit();
    void addDifference();
    void addSum();

    void setThousandths(bool on);
    QString shown(common::RaceTime time) const;

    bool inThousandths_ = false;
    std::vector<TimeField*> times_;
    std::vector<QLabel*> forms_; ///< "hh:mm:ss" below each time
};

}
