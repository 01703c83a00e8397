#include "setup/ui/panels/riders_panel.h"

#include "platform/ui/windows/window.h"
#include "racedata/categories/admitted_categories.h"
#include "setup/race/active_master.h"
#include "setup/texts.h"

#include <QCheckBox>
#include <QPushButton>

namespace setup {

using platform::named;

RidersPanel::RidersPanel(common::Race& race)
    : Panel(text::ridersOfRace)
    , race_(race)
    , categories_(named(new platform::Button(text::categoriesQueParticiparan), "Command9"))
    , licences_(
          new platform::Options("Option5", 0, {text::solsCorredorsFederats, text::corredorsFederatsILlicenciaDeDia}, 1))
    , master_(new platform::ChoiceBox("Combo1", mastersOffered(race)))
    , under21_(named(new QCheckBox("SUB21"), "Check2"))
    , under21Line_(withHint(under21_, 7, text::opcioEstaActivasdaLlistaraSub21))
    , withdrawn_(named(new platform::CheckBox(text::llistarElsDnf), "Check4"))
    , priority_(new platform::Options(
          "Option6", 0, {text::prioridadPuntuacioALaCursa, text::sensePrioritatPuntuacioCursa}, 1))
    , priorityLine_(withHint(priority_, 9, text::marquesPrioritatVolDirDescartesAlguna))
{
    withdrawn_->setToolTip(text::llistarFinalClassificacionsCorredoresNo);
    categories_->setToolTip(text::estableixCategoriesPodranParticiparCursa);
    addLine(withHint(categories_, 6, text::opcioPermetTriarCategoriesPoden));
    addLine(licences_);
    addLine(text::masterQueEstaraActiu, master_);
    addLine(under21Line_);
    addLine(withdrawn_);
    addLine(priorityLine_);
    platform::on(withdrawn_, &QCheckBox::clicked, this, [this](bool listed) {
        race_.changeRecord([&](common::RegistreCursa& record) { record.llistarRetirats = listed; });
    });
}

void RidersPanel::display(const RaceEntries& entries, const Offer& offer)
{
    const common::RegistreCursa& record = entries.record;
    licences_->choose(record.takesDayLicences());
    licences_->setVisible(offer.llicencies);
    master_->setText(entries.master);
    showLine(master_, offer.master);
    under21_->setChecked(!record.senseSub21);
    under21Line_->setVisible(racedata::zuzazivCategories(race_.database(), record.categoriaCursa).contains("SUB21"));
    withdrawn_->setChecked(race_.record().llistarRetirats);
    withdrawn_->setVisible(offer.llistarRetirats);
    priority_->choose(record.prioritatPuntuacio == 1 ? 0 : record.prioritatPuntuacio == 0 ? 1 : -1);
    priorityLine_->setVisible(offer.prioritatPuntuacio);
}

void RidersPanel::collect(RaceEntries& entries) const
{
    common::RegistreCursa& record = entries.record;
    record.tipusLlicencies = licences_->chosen() == 1 ? "P" : "F";
    entries.master = master_->text();
    record.senseSub21 = !under21_->isChecked();
    if (priority_->chosen() >= 0)
        record.prioritatPuntuacio = priority_->chosen() == 0;
}

}
