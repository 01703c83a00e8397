#include "riders/ui/entry/club_panel.h"

#include "capture/texts.h"
#include "platform/ui/windows/window.h"
#include "riders/texts.h"
#include "setup/texts.h"

#include <QComboBox>
#include <QLabel>
#include <QPushButton>

namespace riders {

using platform::named;

namespace {

QPushButton* pickerButton(int index, const platform::Text& explanation)
{
    auto* button = named(new platform::Button(text::withShift), "Command2", index);
    button->setToolTip(explanation);
    button->setFocusPolicy(Qt::NoFocus);
    return button;
}

}

ClubPanel::ClubPanel(const EntryBoxes& boxes, const EntryOffer& offer)
    : EntryPanel(text::clubPublicitat)
    , club_(pickerButton(7, text::llistaTotsEquipsContenguinCadenaText))
    , sponsor_(pickerButton(8, text::llistaTotesPublicitatsContenguinCadena))
    , sponsorLength_(platform::as("quiet", named(new QLabel, "Label4")))
    , federation_(openChoice("ComboProvincia", "federacio", offer.federacions))
{
    for (const char* column : {"club", "publicitat"})
        boxes[column]->setToolTip(text::noTeEquipPosarNoClub);
    sponsorLength_->setMinimumWidth(sponsorLength_->fontMetrics().horizontalAdvance("00"));
    boxes["abrClub"]->setMaximumWidth(64);
    addWide(0, text::club, besides({boxes["club"], club_}));
    addWide(1, text::publicitat, besides({boxes["publicitat"], sponsorLength_, sponsor_}));
    addField(2, text::abr, boxes["abrClub"]);
    addField(2, text::federacio, federation_, 1);
    addField(3, text::email, boxes["eMail"]);
    addField(3, text::mobil, boxes["mobil"], 1);
    platform::on(boxes["publicitat"], &QLineEdit::textChanged, this,
        [this](const QString& sponsor) { sponsorLength_->setText(QString::number(sponsor.size())); });
}

void ClubPanel::display(const RiderEntry& entry)
{
    federation_->setEditText(entry.typed.federacio.trimmed());
}

void ClubPanel::collect(Rider& rider) const
{
    const QString text = federation_->currentText().trimmed();
    if (text.compare(rider.federacio.trimmed(), Qt::CaseInsensitive) != 0)
        rider.federacio = text.toUpper();
}

}
