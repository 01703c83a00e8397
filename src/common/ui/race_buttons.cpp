#include "common/ui/race_buttons.h"

#include "platform/ui/windows/window.h"

#include <QHBoxLayout>
#include <QPushButton>

namespace common {

RaceButtons::RaceButtons(const QString& name, const QString& caption)
    : name_(name)
    , caption_(platform::as("caption", new platform::Label(caption, this)))
{
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(8);
    row->addWidget(caption_);
    caption_->hide();
    setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Fixed);
}

void RaceButtons::offer(const std::vector<Choice>& races)
{
    // Buttons are hidden, never deleted: this may be the work of one of them.
    for (const auto& [number, button] : buttons_)
        button->hide();
    QWidget* before = nullptr;
    for (const Choice& race : races) {
        QPushButton*& button = buttons_[race.number];
        if (!button) {
            button = platform::as("race", platform::named(new QPushButton(this), name_, race.number));
            button->setCheckable(true);
            button->setFocusPolicy(Qt::TabFocus);
            connect(button, &QPushButton::clicked, this, [this, number = race.number] {
                setCurrent(current_);
                Q_EMIT chosen(number);
            });
        }
        layout()->removeWidget(button);
        layout()->addWidget(button);
        button->setText(!race.caption.isEmpty() ? race.caption : race.number ? QString::number(race.number) : "T");
        button->setToolTip(race.tip.trimmed());
        button->setVisible(races.size() > 1);
        if (before)
            setTabOrder(before, button);
        before = button;
    }
    caption_->setVisible(races.size() > 1 && !caption_->text().isEmpty());
    setCurrent(current_);
}

void RaceButtons::offer(int first, int last, const QStringList& tips)
{
    std::vector<Choice> races;
    for (int number = first; number <= last; ++number)
        races.push_back({number, {}, tips.value(number - first)});
    offer(races);
}

void RaceButtons::setCurrent(int number)
{
    current_ = number;
    for (const auto& [race, button] : buttons_)
        button->setChecked(race == number);
}

}
