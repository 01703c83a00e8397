#include "mtb/ui/link/point_state.h"

#include "mtb/texts.h"

#include <QBoxLayout>

namespace mtb {

using platform::as;
using platform::Label;
using platform::named;

PointState::PointState(LinkDesk& link)
    : link_(link)
    , state_(named(new Label, "Label65"))
{
    auto* whole = new QVBoxLayout(this);
    whole->setContentsMargins({});
    whole->setSpacing(2);
    auto* row = new QHBoxLayout;
    row->setSpacing(4);
    for (size_t index = 0; index < lamps_.size(); ++index)
        row->addWidget(lamps_[index] = as("lamp", named(new QLabel, "Shape2", int(index))));
    row->addStretch(1);
    whole->addLayout(row);
    whole->addWidget(state_);

    platform::on(&link.point(), &PointLink::transferShown, this, [this](PointLink::Lamp shown) {
        for (QLabel* lamp : lamps_) {
            platform::setState(lamp, "on", shown == PointLink::Lamp::lit);
            platform::setState(lamp, "waiting", shown == PointLink::Lamp::dark);
            platform::setState(lamp, "wrong", shown == PointLink::Lamp::cutOff);
        }
    });
    platform::on(&link, &LinkDesk::linksChanged, this, [this] { displayLink(); });
    platform::on(&link.desk.race, &LapRace::passesChanged, this, [this] { displayLink(); });
    displayLink();
}

void PointState::displayLink()
{
    const QString folder = link_.point().folder();
    state_->setText(folder.isEmpty() ? QString(text::senseConexio) : text::pointLinkedTo.with(folder.left(2)));
    state_->setToolTip(folder.isEmpty() ? QString() : QString("%1 ''%2''").arg(text::conectatA, folder));
}

}
