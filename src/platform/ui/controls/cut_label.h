#pragma once
#include <QLabel>

namespace platform {

/// Ends in "…" where it has less room than its words need.
class CutLabel : public QLabel {
public:
    using QLabel::QLabel;

protected:
    void paintEvent(QPaintEvent* event) override;
};

}
