#pragma once
#include "mtb/reports/lap_chart.h"
#include "platform/ui/windows/window.h"

namespace platform {
class EntryBox;
}

namespace mtb {

/// The lap chart: a grid for each lap, with its bibs in the order in which they passed.
class FormVoltes : public platform::Window {
public:
    FormVoltes(LapChart chart, platform::Reply<> done, QWidget* opener);
    ~FormVoltes() override { done_(); }

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    void omplirVoltes();
    QWidget* gridOf(size_t lap);
    const LapChart::Cell* cellAt(size_t lap, int row, int column) const;
    void search();
    void display();

    LapChart chart_;
    platform::Reply<> done_;
    platform::EntryBox* sought_;
    QWidget* laps_;
    std::vector<QLabel*> found_;
};

}
