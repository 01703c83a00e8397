#pragma once
#include <QLabel>

namespace platform {

/// Words to be read from far away: as large as their field allows, all digits of one width. The
/// layout alone gives the field its size.
class FittedLabel : public QLabel {
public:
    /// `fill` is the part of the field's height that capitals and figures take.
    FittedLabel(const QString& name, double fill, Qt::Alignment side = Qt::AlignHCenter);

    /// All of it, or up to this sign where the text has one.
    FittedLabel* bold(QChar upTo = {});
    /// No larger than these would be in its place, so that labels of a list agree.
    void setSizedFor(const QStringList& words);

    QSize sizeHint() const override { return {1, 1}; }
    QSize minimumSizeHint() const override { return sizeHint(); }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    double fill_;
    bool isBold_ = false;
    QChar endOfBold_;
    QStringList sizedFor_;
};

}
