#pragma once
#include "screens/ui/frame/type.h"

#include <QWidget>

namespace screens {

/// One line of words on the stage, as high as its type and as wide as the layout allows.
class ScreenLabel : public QWidget {
    Q_OBJECT
public:
    /// `height` is that of the line, in pixels of the stage.
    ScreenLabel(const QString& name, double height, Qt::Alignment side = Qt::AlignLeft);

    void setLine(const Line& line);
    /// The words without their looks.
    QString text() const;
    /// It is as wide as its words, where others take the room that is left.
    void setTight();

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    double height_;
    Qt::Alignment side_;
    bool isTight_ = false;
    Line line_;
};

}
