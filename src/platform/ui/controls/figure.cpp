#include "platform/ui/controls/figure.h"

#include "platform/ui/windows/window.h"

#include <QBoxLayout>

namespace platform {

Figure::Figure(const QString& name, const QString& caption, Size size, Caption place)
    : caption_(as("caption", new QLabel(this)))
    , value_(named(new QLabel(this), name))
    , fraction_(as("fraction", new QLabel(this)))
{
    as(size == Size::clock ? "clock" : size == Size::watched ? "watched" : "figure", value_);
    auto* digits = new QHBoxLayout;
    digits->setSpacing(0);
    digits->addWidget(value_);
    digits->addWidget(fraction_, 0, Qt::AlignBottom);
    if (place == Caption::above)
        digits->addStretch(1);
    auto* layout = new QBoxLayout(place == Caption::left ? QBoxLayout::LeftToRight : QBoxLayout::TopToBottom, this);
    layout->setContentsMargins({});
    layout->setSpacing(place == Caption::left ? 8 : 0);
    layout->addWidget(caption_);
    layout->addLayout(digits);
    setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Maximum);
    setCaption(caption);
    fraction_->hide();
}

void Figure::setValue(const QString& value, const QString& fraction)
{
    value_->setText(value);
    fraction_->setText(fraction);
    fraction_->setVisible(!fraction.isEmpty());
}

void Figure::setCaption(const QString& caption)
{
    caption_->setText(caption.trimmed());
    caption_->setVisible(!caption.isEmpty());
}

void Figure::setAlarm(bool on)
{
    setState(value_, "alarm", on);
}

}
