#pragma once
#include <QPixmap>
#include <QWidget>

namespace shell {

/// What stands in the main window while no race is chosen.
class Welcome : public QWidget {
public:
    Welcome(QString picture, QString title);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    void load();

    QString path_;
    QString title_;
    QPixmap picture_;
    bool asked_ = false;
};

}
