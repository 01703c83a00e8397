#pragma once
#include <QFrame>

class QHBoxLayout;
class QLabel;

namespace platform {

/// The strip at the top of every window and question, in the colour of the edition: which race, which job.
class Band : public QFrame {
public:
    Band();

    void setTitle(const QString& title, const QString& detail = {});
    QString title() const;
    void setPicture(const QPixmap& picture);
    void setNote(const QString& note);
    /// At the right end, after those added before.
    void add(QWidget* control);

private:
    QHBoxLayout* row_;
    QLabel* picture_;
    QLabel* title_;
    QLabel* detail_;
    QLabel* note_;
};

}
