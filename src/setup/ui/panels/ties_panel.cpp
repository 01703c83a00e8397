#include "setup/ui/panels/ties_panel.h"

#include "platform/ui/windows/window.h"
#include "setup/texts.h"
#include "tools/texts.h"

#include <QCheckBox>
#include <QGridLayout>

namespace setup {

using platform::named;
using platform::Text;
using platform::Window;

namespace {

/// A heading with the lines below it.
QString explained(const Text& heading, const std::vector<Text>& lines)
{
    QString result = "<p><b>" + heading.trimmed().toHtmlEscaped() + "</b><br>";
    for (const Text& line : lines)
        result += line.trimmed().toHtmlEscaped() + u' ';
    return result + "</p>";
}

QString placesExplained()
{
    return explained(text::desempatPerLlocsMetesVolants,
               {text::progamaGuardaCamp000PrimerDigit, text::primersLlosSegonSegonsTercerTercers,
                   text::volDir2Primers1210, text::numeroDeLlocsQueEstaActivat})
        + explained(text::desempatPerPrimersLlocsMuntanya,
            {text::progamaGuardaCamp00000PrimerDigit, text::primersLlocsPortsForaCategoriaSegon,
                text::aixiFinsCuartaEjemple00210Indica, text::portsSegonaPrimerPortsTercera});
}

QString lastPassExplained()
{
    return explained(text::desempatPerUltimPasMetesVolants,
               {text::progamaGuardaCamp00PrimerDigit, text::pasSegonPuntuacioEjemple23Vol,
                   text::primerTant3PuntsSegonPas})
        + explained(text::desempatPerUltimPasMuntanya,
            {text::progamaGuardaCamp0000PrimerDigit, text::portInformacioPosaRevesPoderOrdenar,
                text::petitTant0VolDirCuarta, text::volDirFcSegonDigitIndica,
                text::seguentsPuntuacioEjemple1203IndicaSha, text::portTerceraCategoriaSegonPasEtapa,
                text::aconseguit3Punts});
}

std::vector<Text> captionsOf(const std::vector<OrderOption>& options)
{
    std::vector<Text> captions;
    for (const OrderOption& option : options)
        captions.push_back(option.caption);
    return captions;
}

}

TiesPanel::TiesPanel(const common::Race& race)
    : generalOptions_(generalOptions(Occasion::of(race), false))
    , general_(new platform::Options("Option2", 0, captionsOf(generalOptions_), 1))
    , passes_(new platform::Options(
          "Option4", 0, {text::millorClassificatEtapaGeneral, text::millorClassificatUltimPasPuntuable}, 1))
    , exequo_(new platform::Options(
          "Option5", 0, {text::posarPuntsPrimerLlocExaequo, text::sumenPuntsTotsCorredorsDividexenNumero}, 1))
{
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(8);
    addGeneral(column);
    addPasses(column);
    addExequo(column);
    column->addStretch(1);
}

void TiesPanel::addGeneral(QVBoxLayout* into)
{
    Window::sheet(into, text::desempatALaGeneral)->addWidget(general_, 0, 0);
}

void TiesPanel::addPasses(QVBoxLayout* into)
{
    auto* sheet = Window::sheet(into, text::desempatsPassosMvMuntanyaEtc);
    sheet->addWidget(passes_, 0, 0, 2, 1);
    sheet->addWidget(hint("Picture2", 0, placesExplained()), 0, 1);
    sheet->addWidget(hint("Picture2", 1, lastPassExplained()), 1, 1);
    auto* places = new QHBoxLayout;
    places->setSpacing(14);
    const Text captions[] = {text::primers, text::segons, text::tercersLlocs};
    for (int i = 0; i < int(places_.size()); ++i) {
        places_[size_t(i)] = named(new QCheckBox(captions[i]), "Check4", i);
        places->addWidget(places_[size_t(i)]);
        platform::on(places_[size_t(i)], &QCheckBox::clicked, this, [this, i] { settlePlaces(i); });
    }
    places->addStretch(1);
    sheet->addLayout(places, 2, 0);
}

void TiesPanel::addExequo(QVBoxLayout* into)
{
    Window::sheet(into, text::aplicacioDelPuntometreEnCasExaequo)->addWidget(exequo_, 0, 0);
}

void TiesPanel::settlePlaces(int clicked)
{
    const bool ticked = places_[size_t(clicked)]->isChecked();
    for (int i = 0; i < int(places_.size()); ++i)
        if (ticked ? i < clicked : i > clicked)
            places_[size_t(i)]->setChecked(ticked);
}

void TiesPanel::display(const RaceRules& rules)
{
    general_->choose(rules.opcioGeneral);
    for (int i = 0; i < int(generalOptions_.size()); ++i)
        general_->setShown(i, generalOptions_[size_t(i)].offered || i == rules.opcioGeneral);
    passes_->choose(rules.passos.perUltimPas);
    for (int i = 0; i < int(places_.size()); ++i)
        places_[size_t(i)]->setChecked(i < rules.passos.llocs);
    passes_->parentWidget()->setEnabled(!rules.passosDeLaSerie);
    exequo_->choose(rules.modeExequo == 1);
}

void TiesPanel::collect(RaceRules& rules) const
{
    rules.opcioGeneral = general_->chosen();
    int places = 0;
    for (int i = 0; i < int(places_.size()); ++i)
        if (places_[size_t(i)]->isChecked())
            places = i + 1;
    rules.passos = {passes_->chosen() == 1, places};
    rules.modeExequo = exequo_->chosen();
}

}
