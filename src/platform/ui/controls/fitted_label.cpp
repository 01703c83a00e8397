#include "platform/ui/controls/fitted_label.h"

#include <QPainter>
#include <QPainterPath>

namespace platform {

FittedLabel::FittedLabel(const QString& name, double fill, Qt::Alignment side)
    : fill_(fill)
{
    setObjectName(name);
    setAlignment(side);
    setTextFormat(Qt::PlainText);
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
}

FittedLabel* FittedLabel::bold(QChar upTo)
{
    endOfBold_ = upTo;
    isBold_ = true;
    return this;
}

void FittedLabel::setSizedFor(const QStringList& words)
{
    if (sizedFor_ == words)
        return;
    sizedFor_ = words;
    update();
}

void FittedLabel::paintEvent(QPaintEvent*)
{
    constexpr int measuredAt = 200;
    QFont type = font();
    type.setPixelSize(measuredAt);
    type.setKerning(false);
    const QFontMetricsF metrics(type);
    const QString boldPart = isBold_ ? text().section(endOfBold_, 0, 0) : QString();
    QPainterPath outline;
    double length = 0;
    for (const auto& [words, isBold] : {std::pair{boldPart, true}, {text().mid(boldPart.size()), false}}) {
        type.setBold(isBold);
        outline.addText(length, 0, type, words);
        length += QFontMetricsF(type).horizontalAdvance(words);
    }
    if (length <= 0)
        return;
    double longest = length;
    type.setBold(isBold_);
    for (const QString& words : sizedFor_)
        longest = std::max(longest, QFontMetricsF(type).horizontalAdvance(words));
    const double usable = alignment() & Qt::AlignHCenter ? 0.9 : 1;
    const double scale = std::min(height() * fill_ / metrics.capHeight(), width() * usable / longest);
    const double spare = width() - length * scale;
    const double left = alignment() & Qt::AlignHCenter ? spare / 2 : alignment() & Qt::AlignRight ? spare : 0;

    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(left, (height() + metrics.capHeight() * scale) / 2);
    painter.scale(scale, scale);
    painter.fillPath(outline, palette().windowText());
}

}
