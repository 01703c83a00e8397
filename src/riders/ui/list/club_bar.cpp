#include "riders/ui/list/club_bar.h"

#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/windows/window.h"
#include "riders/texts.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>

namespace riders {

using platform::named;

namespace {

const struct {
    const char* name;
    platform::Text caption;
    platform::Text tip;
    ClubChange change;
} changes[] = {
    {"Command5", text::canviDeClub1003, text::buscaEquipSegonsCadenaTextSeleccionada, ClubChange::fusio},
    {"Command6", text::canviDePublicitat, text::llistaPublicitatsHaInscripcioSegonsEquip, ClubChange::unificacio},
};

}

ClubBar::ClubBar()
    : club_(new platform::EntryBox("Text3"))
{
    auto* bar = new QHBoxLayout(this);
    bar->setContentsMargins({});
    bar->setSpacing(8);
    bar->addWidget(platform::as("quiet", new QLabel(text::club.caption())));
    club_->setMinimumWidth(120);
    club_->setMaximumWidth(240);
    club_->setToolTip(text::buscaEquipSegonsCadenaTextSeleccionada.trimmed());
    connect(
        club_, &platform::EntryBox::entered, this, [this] { Q_EMIT changeWanted(ClubChange::fusio, club_->text()); });
    bar->addWidget(club_);
    for (const auto& change : changes) {
        auto* button = named(new QPushButton(change.caption.caption()), change.name);
        button->setToolTip(change.tip.trimmed());
        connect(button, &QPushButton::clicked, this,
            [this, &change] { Q_EMIT changeWanted(change.change, club_->text()); });
        bar->addWidget(button);
    }
}

void ClubBar::setClub(const QString& club)
{
    // Not under the fingers of somebody who types there.
    if (!club_->hasFocus() || !club_->isModified())
        club_->setText(club);
}

}
