#pragma once
#include "mtb/ui/link/link_desk.h"

namespace mtb {

/// Beside the lap: whether the computer of this point is linked, and three lamps that blink while its passes come in.
class PointState : public QWidget {
public:
    explicit PointState(LinkDesk& link);

private:
    void displayLink();

    LinkDesk& link_;
    std::array<QLabel*, 3> lamps_;
    QLabel* state_;
};

}
