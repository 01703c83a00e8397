#pragma once
#include <QPixmap>
#include <QWidget>

namespace shell {

/// What stands in the main window while no race is chosen.
class Welcome : public QWidget {
public:
    explicit Welcome(QString picture);

protected:
    void showEvent(QShowEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    QString path_;
    QPixmap picture_;
};

}
