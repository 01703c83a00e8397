#pragma once
#include <QFrame>
#include <QPointer>

class QBoxLayout;

namespace screens {

/// What the public sees of a screen: everything on it grows and shrinks with it.
class Stage : public QFrame {
public:
    Stage();

    /// 1 at 1920 x 1080.
    double scale() const { return scale_; }
    /// Margins and spacing of this layout follow the scale from now on.
    void fit(QBoxLayout* layout, int margin, int spacing);

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    struct Fitted {
        QPointer<QBoxLayout> layout;
        int margin;
        int spacing;
    };
    void apply(const Fitted& fitted) const;

    double scale_ = 1;
    std::vector<Fitted> fitted_;
};

}
