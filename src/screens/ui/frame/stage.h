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
    /// For an audience that stands far away: everything is so many times as large.
    void magnify(double times);
    /// Margins and spacing of this layout follow the scale from now on.
    void fit(QBoxLayout* layout, QMargins margins, int spacing);
    void fit(QBoxLayout* layout, int margin, int spacing) { fit(layout, {margin, margin, margin, margin}, spacing); }

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    struct Fitted {
        QPointer<QBoxLayout> layout;
        QMargins margins;
        int spacing;
    };
    void apply(const Fitted& fitted) const;
    void fitAll();

    double scale_ = 1;
    double times_ = 1;
    std::vector<Fitted> fitted_;
};

}
