#pragma once
#include <QPixmap>
#include <QWidget>

namespace shell {

/// What stands in the main window while no race is chosen.
class Welcome : public QWidget {
public:
    explicit Welcome(QString picture);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    void load();

    QString path_;
    QPixmap picture_;
    bool asked_ = false;
};

}
