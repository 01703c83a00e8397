#include "riders/ui/entry/marks_panel.h"

#include "platform/ui/windows/window.h"
#include "riders/texts.h"
#include "setup/texts.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>

namespace riders {

using platform::named;

namespace {

constexpr std::array<QString Rider::*, 4> marks = {&Rider::clas1, &Rider::clas2, &Rider::clas3, &Rider::clas4};

const std::vector<platform::Text> legs = {{0, u"A", u"A"}, {0, u"B", u"B"}, {0, u"C", u"C"}, {0, u"D", u"D"}};

}

MarksPanel::MarksPanel(const EntryOffer& offer)
    : EntryPanel(text::classificacionsEspecials)
    , cup_(named(new QCheckBox, "Check1"))
    , teams_(named(new platform::CheckBox(text::puntuaClassificacioEquips), "Check2"))
{
    setObjectName("Frame1");
    const std::array<platform::Text, 4> unnamed = {text::clas1, text::clas2, text::clas3, text::clas4};
    for (size_t i = 0; i < marks.size(); ++i) {
        const QString name = QString(offer.classificacions[i]).replace(u'&', "&&");
        classifications_[i]
            = named(new platform::CheckBox(name.isEmpty() ? unnamed[i].trimmed() : name), "CheckClasEspecials", int(i));
        classifications_[i]->setEnabled(!name.isEmpty());
        grid()->addWidget(classifications_[i], int(i), 0); // side by side long names would not fit
    }
    grid()->addWidget(cup_, 4, 0);
    grid()->addWidget(teams_, 5, 0);
    cup_->setEnabled(offer.copa);
    teams_->setEnabled(offer.equips);
    if (offer.legs > 0) {
        leg_ = new platform::Options("Option1", 0, {legs.begin(), legs.begin() + offer.legs}, offer.legs);
        grid()->addWidget(named(besides({new QLabel(offer.relay), leg_}), "Frame2"), 6, 0);
    }
    const auto caption = [this] {
        cup_->setText(cup_->isChecked() ? text::puntuaPerALaCopa.trimmed() : text::noPuntuaPerALaCopa.trimmed());
    };
    platform::on(cup_, &QCheckBox::toggled, this, caption);
    caption();
}

void MarksPanel::display(const RiderEntry& entry)
{
    const Rider& rider = entry.typed;
    cup_->setChecked(rider.copa == "*");
    teams_->setChecked(rider.isMarkedForTeam());
    for (size_t i = 0; i < marks.size(); ++i)
        classifications_[i]->setChecked(rider.*marks[i] == "*");
    if (leg_)
        leg_->choose(isLeg(rider.copa) ? rider.copa[0].unicode() - u'a' : -1);
}

void MarksPanel::collect(Rider& rider) const
{
    if (leg_ && leg_->chosen() >= 0)
        rider.copa = QChar(u'a' + leg_->chosen());
    else
        setMark(rider.copa, "*", cup_->isChecked());
    setMark(rider.fecha, "*", teams_->isChecked());
    for (size_t i = 0; i < marks.size(); ++i)
        setMark(rider.*marks[i], "*", classifications_[i]->isChecked());
}

}
