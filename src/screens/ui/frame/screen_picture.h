#pragma once
#include <QPixmap>
#include <QWidget>

namespace screens {

/// A logo or photo on the stage. It keeps its proportions and covers nothing.
class ScreenPicture : public QWidget {
    Q_OBJECT
public:
    /// `height` in pixels of the stage; 0 takes the height that the layout gives.
    explicit ScreenPicture(const QString& name, double height = 0);

    /// False when the file holds no picture; the one before stays then. A file that has not changed is not read again.
    bool showFile(const QString& path);
    bool isEmpty() const { return picture_.isNull(); }

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return {1, sizeHint().height()}; }

Q_SIGNALS:
    void doubleClicked();

protected:
    void mouseDoubleClickEvent(QMouseEvent*) override { Q_EMIT doubleClicked(); }
    void paintEvent(QPaintEvent* event) override;

private:
    double height_;
    QString stamp_; ///< path and time of the file
    QPixmap picture_;
    QPixmap scaled_; ///< to the widget's size, once for all paintings
};

}
