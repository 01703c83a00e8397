#include "setup/ui/scales/place_boxes.h"

#include "platform/ui/windows/window.h"

#include <QGridLayout>
#include <QLabel>

namespace setup {

using platform::on;
using Kind = platform::NumberBox::Kind;

PlaceBoxes::PlaceBoxes(const ScaleTask& task)
    : grid_(new QGridLayout(this))
    , arrows_(new platform::ArrowKeys(this))
    , most_(task.mostValue)
    , kind_(task.sencers   ? Kind::whole
              : task.euros ? Kind::money
                           : Kind::decimal)
    , columns_(kind_ == Kind::whole ? 10 : 8)
{
    grid_->setContentsMargins(0, 0, 0, 0);
    grid_->setSpacing(4);
    grid_->setColumnStretch(2 * columns_, 1);
    grid_->setRowStretch((Scale::mostPlaces + columns_ - 1) / columns_, 1);
    // Room for a full row from the beginning, so that the window doesn't jump.
    numberWidth_ = fontMetrics().horizontalAdvance("000");
    boxWidth_ = fontMetrics().horizontalAdvance(kind_ == Kind::whole ? "000" : "000000") + 16;
    setMinimumWidth(columns_ * (numberWidth_ + boxWidth_ + 2 * grid_->spacing()));
    addBox(); // the others follow it when Tab is pressed, before what the window has behind them
    setCount(0);
}

void PlaceBoxes::addBox()
{
    const int place = int(boxes_.size());
    auto* number = platform::as("quiet", platform::named(new QLabel(QString::number(place + 1)), "Label3", place));
    number->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    number->setFixedWidth(numberWidth_);
    auto* box = new platform::NumberBox(QString("Text2(%1)").arg(place), kind_, most_);
    box->setFixedWidth(boxWidth_);
    grid_->addWidget(number, place / columns_, place % columns_ * 2);
    grid_->addWidget(box, place / columns_, place % columns_ * 2 + 1);
    if (place > 0) {
        platform::NumberBox* before = boxes_.back();
        setTabOrder(before, box);
        const auto follow = [before, box] { box->setLimits(0, before->number()); };
        on(before, &QLineEdit::textChanged, this, follow);
        follow();
    }
    on(box, &platform::NumberBox::entered, this, [this, place] {
        if (place + 1 == count_)
            Q_EMIT lastEntered();
    });
    connect(box, &QLineEdit::textChanged, this, &PlaceBoxes::changed);
    arrows_->add(box);
    boxes_.push_back(box);
    numbers_.push_back(number);
}

void PlaceBoxes::show(const std::vector<double>& places)
{
    setCount(int(places.size()));
    for (size_t i = 0; i < boxes_.size(); ++i)
        boxes_[i]->setNumber(i < places.size() ? places[i] : 0);
}

void PlaceBoxes::setCount(int count)
{
    const bool isOther = std::exchange(count_, count) != count;
    while (int(boxes_.size()) < count_)
        addBox();
    for (int i = 0; i < int(boxes_.size()); ++i) {
        boxes_[size_t(i)]->setVisible(i < count_);
        numbers_[size_t(i)]->setVisible(i < count_);
    }
    if (isOther)
        Q_EMIT changed();
}

std::vector<double> PlaceBoxes::places() const
{
    std::vector<double> result;
    for (int i = 0; i < count_; ++i)
        result.push_back(boxes_[size_t(i)]->number());
    return result;
}

platform::NumberBox* PlaceBoxes::wrong() const
{
    return platform::firstWrong(boxes());
}

}
