#pragma once
#include <QWidget>

namespace platform {
class Commands;
class Grid;
}

namespace riders {

/// Below the rider list: buttons that step through it, and the box that seeks a bib.
class StepBar : public QWidget {
    Q_OBJECT

public:
    StepBar(platform::Grid* grid, platform::Commands& commands);

    /// To the box that seeks a bib.
    void takeFocus() { search_->setFocus(); }

Q_SIGNALS:
    void bibSought(const QString& bib);

protected:
    /// Enter leads out of the box by what it finds alone.
    void keyPressEvent(QKeyEvent* event) override;

private:
    QWidget* bibSearch();

    QWidget* search_;
};

}
