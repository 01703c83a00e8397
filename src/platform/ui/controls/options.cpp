#include "platform/ui/controls/options.h"

#include "platform/ui/windows/window.h"

#include <QButtonGroup>
#include <QGridLayout>
#include <QRadioButton>

namespace platform {

Options::Options(const QString& name, int firstIndex, const std::vector<Text>& captions, int columns)
    : group_(new QButtonGroup(this))
{
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setHorizontalSpacing(14);
    grid->setVerticalSpacing(4);
    for (int place = 0; place < int(captions.size()); ++place) {
        auto* button = named(new RadioButton(captions[size_t(place)]), name, firstIndex + place);
        group_->addButton(button, place);
        grid->addWidget(button, place / columns, place % columns);
    }
    grid->setColumnStretch(columns, 1);
    on(group_, &QButtonGroup::idClicked, this, [this] {
        if (changed)
            changed();
    });
}

int Options::chosen() const
{
    return group_->checkedId();
}

void Options::choose(int place)
{
    // An exclusive group would keep the last choice where none is meant.
    group_->setExclusive(false);
    for (QAbstractButton* button : group_->buttons())
        button->setChecked(group_->id(button) == place);
    group_->setExclusive(true);
}

void Options::setCaption(int place, const QString& caption)
{
    group_->button(place)->setText(caption);
}

void Options::setShown(int place, bool shown)
{
    group_->button(place)->setVisible(shown);
}

}
