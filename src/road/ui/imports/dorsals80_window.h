#pragma once
#include "common/values/refusals.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/grids/grid.h"
#include "platform/ui/windows/window.h"
#include "road/imports/dorsals80.h"

namespace road {

/// Keeps the riders whom the 80 % rule has taken out, and hands them over to be classified.
class Dorsals80Window : public platform::Window {
public:
    using PulledOuts = std::vector<PulledOut>;

    /// `done` gets the list, once it is stored.
    Dorsals80Window(ArrivalBook book, platform::Reply<PulledOuts> done, QWidget* opener);

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void leave() override;

private:
    void takeDorsal();
    void add(int row);
    void remove(int row);
    void display(int shown);

    ArrivalBook book_; ///< as it was when the window opened
    platform::Reply<PulledOuts> done_;
    PulledOuts pulledOut_;
    common::Refusals refusals_;
    int refusedBefore_ = 0; ///< bib whose laps may come next
    platform::Rows<PulledOut> rows_;
    platform::Grid* grid_;
    platform::NumberBox* dorsal_;
    platform::NumberBox* laps_;
};

}
