#include "setup/ui/panels/kind_panel.h"

#include "platform/ui/windows/window.h"
#include "setup/texts.h"

#include <QCheckBox>
#include <QPushButton>

namespace setup {

using platform::ChoiceBox;
using platform::named;

KindPanel::KindPanel(const common::Installation& installation, const QString& title)
    : Panel(title.trimmed())
    , category_(new ChoiceBox("ComboCategoria", installation.raceCategories()))
    , type_(new ChoiceBox("ComboModalitat", installation.raceTypes()))
    , course_(new platform::Options("Option1", 1, {text::sortidaArribada, text::circuit}, 2))
    , prologue_(named(new platform::CheckBox(text::proleg), "Check45"))
    , prologueLine_(withHint(prologue_, 8, text::marquesProlegSentenCriNoHa))
    , withoutBonuses_(named(new platform::CheckBox(text::noSaplicaranBonificacionsHaAquestaEtapa), "Check5"))
    , sectorPoints_(named(new platform::CheckBox(text::sadjudicaranPuntsSectorRegularitat), "Check6"))
    , tieBreaks_(named(new platform::Button(text::puntuacionsIDesempats), "Command8"))
{
    tieBreaks_->setToolTip(text::estableixDesempatsPuntuacions);
    course_->setToolTip(text::determinaCursaCircuitBeLiniaSortida);
    addLine(text::categoriaDelsCorredors, category_);
    addLine(text::modalitatDeLaProva, type_);
    addLine(course_);
    addLine(prologueLine_);
    addLine(withoutBonuses_);
    addLine(sectorPoints_);
    addLine(tieBreaks_);

    platform::on(category_, &QComboBox::activated, this, [this] { kindChanged(); });
    platform::on(type_, &QComboBox::activated, this, [this] { kindChanged(); });
    course_->changed = [this] { kindChanged(); };
    platform::on(prologue_, &QCheckBox::clicked, this, [this](bool prologue) {
        withoutBonuses_->setChecked(prologue);
        prologueChanged(prologue);
    });
}

void KindPanel::display(const RaceEntries& entries, const Offer& offer)
{
    const common::RegistreCursa& record = entries.record;
    category_->setText(record.categoriaCursa);
    category_->setEnabled(offer.categoria == Choice::open);
    type_->setText(record.modalitat);
    type_->setEnabled(offer.modalitat == Choice::open);
    showLine(type_, offer.modalitat != Choice::hidden);
    course_->choose(record.tipusEscenari == "Circuito");
    course_->setVisible(offer.escenari != Choice::hidden);
    prologue_->setChecked(offer.proleg && record.prolog);
    prologueLine_->setVisible(offer.proleg);
    withoutBonuses_->setChecked(record.senseBonificacions);
    withoutBonuses_->setVisible(offer.opcionsEtapa);
    sectorPoints_->setChecked(record.puntsSectorRegularitat);
    sectorPoints_->setVisible(offer.opcionsEtapa);
    tieBreaks_->setVisible(offer.desempats);
}

void KindPanel::collect(RaceEntries& entries) const
{
    common::RegistreCursa& record = entries.record;
    record.categoriaCursa = category_->text();
    record.modalitat = type_->text();
    record.tipusEscenari = course_->chosen() == 1 ? "Circuito" : "Carretera";
    record.prolog = prologue_->isChecked();
    record.senseBonificacions = withoutBonuses_->isChecked();
    record.puntsSectorRegularitat = sectorPoints_->isChecked();
}

}
