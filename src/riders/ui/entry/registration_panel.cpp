#include "riders/ui/entry/registration_panel.h"

#include "platform/ui/windows/window.h"
#include "riders/texts.h"

#include <QCheckBox>
#include <QComboBox>
#include <QGridLayout>
#include <QRadioButton>

namespace riders {

using platform::named;
using platform::on;

namespace {

const QStringList sizes = {"XS", "S", "M", "L", "XL", "XXL"};

}

RegistrationPanel::RegistrationPanel()
    : EntryPanel(text::inscripcio)
    , federated_(new platform::Options("Option2", 0, {text::corredorFederat, text::corredorNoFederat}, 1))
    , competition_(new platform::Options("Option3", 0, {text::competicio3060, text::popular}, 1))
    , paid_(named(new platform::CheckBox(text::inscripcioPagada), "Check3"))
    , notStarted_(named(new QCheckBox("DNS"), "Check4"))
    , preRegistered_(new platform::ChoiceBox("Combo2", {"", "X"}))
    , size_(openChoice("Combo1", "talla", sizes))
{
    const std::pair<const char*, platform::Text> explained[] = {
        {"Option2(0)", text::corredorPosesioLlicenciaFederativa},
        {"Option2(1)", text::corredorSenseLlicenciaFederativaCorrera},
        {"Option3(0)", text::corredorLlicenciaFederativaCompeticio},
        {"Option3(1)", text::corredorLlicenciaFederativaPopular},
    };
    auto* choices = new QGridLayout;
    choices->setHorizontalSpacing(16);
    choices->setVerticalSpacing(10);
    choices->setContentsMargins(0, 0, 0, 4);
    choices->addWidget(federated_, 0, 0);
    choices->addWidget(named(competition_, "Frame4"), 0, 1);
    choices->addWidget(paid_, 1, 0);
    choices->addWidget(notStarted_, 1, 1);
    grid()->addLayout(choices, 0, 0, 2, 2);
    addField(2, text::tallaSamarreta, size_);
    addField(3, text::preinscrit, preRegistered_);
    for (const auto& [name, explanation] : explained)
        findChild<QRadioButton*>(name)->setToolTip(explanation);
    federated_->changed = [this] { edit([this](Rider& rider) { chooseFederated(rider, federated_->chosen() == 0); }); };
    on(notStarted_, &QCheckBox::clicked, this,
        [this](bool dns) { edit([&](Rider& rider) { setDNS(rider, dns, stored_); }); });
}

void RegistrationPanel::display(const RiderEntry& entry)
{
    stored_ = entry.stored();
    const Rider& rider = entry.typed;
    const bool federated = rider.federado.trimmed().isEmpty() || rider.federado == "F";
    const bool closed = entry.isNew() && entry.offer().onlyFederated;
    federated_->choose(federated ? 0 : 1);
    competition_->choose(rider.competicion == "C" ? 0 : 1);
    findChild<QRadioButton*>("Option2(1)")->setDisabled(closed);
    findChild<QRadioButton*>("Option3(0)")->setEnabled(federated);
    findChild<QRadioButton*>("Option3(1)")->setEnabled(federated && !closed);
    paid_->setChecked(rider.pagat == "S");
    notStarted_->setChecked(rider.didNotStart());
    preRegistered_->setText(rider.preinscrito.trimmed());
    size_->setEditText(rider.talla.trimmed());
}

void RegistrationPanel::collect(Rider& rider) const
{
    if (competition_->isEnabled() && competition_->chosen() != (rider.competicion == "C" ? 0 : 1))
        rider.competicion = competition_->chosen() == 0 ? "C" : "P";
    setMark(rider.pagat, "S", paid_->isChecked());
    if (preRegistered_->text() != rider.preinscrito.trimmed())
        rider.preinscrito = preRegistered_->text();
    rider.talla = size_->currentText().trimmed();
}

}
