#include "setup/ui/office/datos_mantenimiento.h"

#include "capture/texts.h"
#include "common/stored_names.h"
#include "common/texts.h"
#include "platform/files/paths.h"
#include "platform/text/captions.h"
#include "platform/ui/boxes/arrow_keys.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/controls/controls.h"
#include "printing/print_language.h"
#include "printing/texts.h"
#include "setup/scales/scale_task.h"
#include "setup/texts.h"
#include "setup/ui/categories/form_categories.h"
#include "setup/ui/office/form_clase.h"
#include "setup/ui/office/page_headers.h"
#include "setup/ui/panels/panel.h"
#include "setup/ui/scales/datos_premios.h"
#include "setup/ui/scales/datos_puntos.h"
#include "stored/texts.h"

#include <QGridLayout>
#include <QLabel>
#include <QPushButton>
#include <QTabWidget>

#include <algorithm>

namespace setup {

using common::GeneralSettings;
using platform::named;
using platform::on;

namespace {

int placeOf(const QString& language)
{
    const auto found = std::find_if(printing::printLanguages.begin(), printing::printLanguages.end(),
        [&](const printing::PrintLanguage& each) { return language == each.word; });
    return int(found - printing::printLanguages.begin());
}

}

Datos_Mantenimiento::Datos_Mantenimiento(
    const common::Installation& installation, platform::Reply<> done, QWidget* opener, platform::Reply<> shieldStored)
    : SettingsWindow("Datos_Mantenimiento", opener)
    , installation_(installation)
    , done_(std::move(done))
    , headers_(new PageHeaders(installation.folders(), std::move(shieldStored)))
{
    setTitle(text::mantenimentTascor);
    auto* tabs = new QTabWidget;
    tabs->addTab(defaultsPage(), text::mantenimentGeneral);
    tabs->addTab(headers_, text::headerAndFooter);
    body()->addWidget(tabs, 1);
    addButton("Command4", text::restaurar, Role::aside, [this] { display(); });
    addButton("Command1", text::sortida, Role::main, [this] { store(); });
    display();
}

Datos_Mantenimiento::~Datos_Mantenimiento()
{
    done_();
}

QWidget* Datos_Mantenimiento::defaultsPage()
{
    auto* page = new QWidget;
    auto* columns = new QHBoxLayout(page);
    columns->setContentsMargins(0, 8, 0, 0);
    columns->setSpacing(16);
    for (const auto add : {&Datos_Mantenimiento::addOrganisation, &Datos_Mantenimiento::addPrinting,
             &Datos_Mantenimiento::addMaintenance}) {
        auto* column = new QVBoxLayout;
        columns->addLayout(column, 1);
        (this->*add)(column);
        column->addStretch(1);
    }
    return page;
}

void Datos_Mantenimiento::addOrganisation(QBoxLayout* into)
{
    struct Line {
        int index;
        platform::Text caption;
        QString GeneralSettings::*value;
    };
    const Line lines[] = {{4, text::delegacioTerritorial, &GeneralSettings::delegacio},
        {3, text::abreviatura, &GeneralSettings::abrAutonomica},
        {7, text::collegiAutonomic, &GeneralSettings::collegiAutonomic}};
    auto* grid = sheet(into, text::organitzacio);
    grid->setColumnMinimumWidth(1, 200);
    auto* arrows = new platform::ArrowKeys(this);
    for (int row = 0; const Line& line : lines) {
        auto* box = new platform::EntryBox(QString("Text1(%1)").arg(line.index), platform::EntryKind::text);
        grid->addWidget(platform::as("quiet", new platform::Label(line.caption)), row, 0);
        grid->addWidget(box, row++, 1);
        arrows->add(box);
        boxes_.emplace_back(box, line.value);
    }
    grid->addWidget(hint("Picture2", 5, text::pantallaPersonalizarDiferentsDades), 0, 2);

    identity_ = new platform::Options("Option4", 0, {text::identityByNumber, text::identityByUci}, 1);
    auto* identity = sheet(into, text::identityOfRiders);
    identity->addWidget(identity_, 0, 0);
    identity->addWidget(platform::as("quiet", new platform::Label(text::fromTheNextStart)), 1, 0);
}

void Datos_Mantenimiento::addPrinting(QBoxLayout* into)
{
    language_ = new platform::Options(
        "Option2", 0, {text::castella, text::catala, text::angles, text::frances, text::euskera}, 1);
    auto* languages = sheet(into, text::impressions);
    languages->addWidget(language_, 0, 0);
    languages->addWidget(hint("Picture2", 0, text::seleccionaIdiomaSimprimiranResultats), 0, 1, Qt::AlignTop);

    teams_ = new platform::Options("Option3", 0, {text::publicitat, text::clubPublicitat, text::abrClubPublicitat}, 1);
    auto* teams = sheet(into, text::teamsInLists);
    teams->addWidget(teams_, 0, 0);
    teams->addWidget(hint("Picture2", 1, text::seleccionaLlistatsImpresioSortiran), 0, 1, Qt::AlignTop);
}

void Datos_Mantenimiento::addMaintenance(QBoxLayout* into)
{
    auto* grid = sheet(into, text::sharedLists);
    auto add = [&, row = 0](const char* name, const platform::Text& caption, int index, const platform::Text& help,
                   std::function<Window*()> window) mutable {
        auto* button = named(new platform::Button(caption), name);
        grid->addWidget(button, row, 0);
        grid->addWidget(hint("Picture2", index, help), row++, 1);
        on(button, &QPushButton::clicked, this, [window] { open(window()); });
    };
    add("Command3", text::mantenimentCategorias, 2, text::opcioPermetTriarCategoriesPoden, [this] {
        return new FormCategories(platform::joined(installation_.folders().masters, files::mastersDatabase), {}, this);
    });
    add("Command5", text::mantenimentPremis, 3, text::opcioEntrarGuardarDiferentsLlistats,
        [this] { return new Datos_Premios(installation_, {}, this); });
    add("Command6", text::mantenimentClasseDeProva, 4, text::opcioPermetMantenimentClaseCursa,
        [this] { return new FormClase(installation_, {}, this); });

    QStringList scales;
    for (const SpecialScale& scale : specialScales())
        scales.append(scale.nom);
    auto* choice = new platform::ChoiceBox("Combo2", scales << text::provaDePista);
    choice->setText(text::mantenimentoPuntuacions);
    grid->addWidget(choice, 3, 0);
    grid->addWidget(hint("Picture2", 7, text::opcioPermetEntrarDiferentsLlistatsPunts), 3, 1);
    on(choice, &QComboBox::activated, this, [this, choice](int place) {
        choice->setText(text::mantenimentoPuntuacions);
        const bool special = place < int(specialScales().size());
        open(new Datos_Puntos(special ? usualScaleTask(installation_, specialScales()[size_t(place)])
                                      : usualTrackScaleTask(installation_),
            {}, this));
    });
}

void Datos_Mantenimiento::display()
{
    const OfficeSettings settings = stored();
    say(GeneralSettings::areWhole(installation_.folders()) ? QString() : text::generalSettingsIncomplete);
    for (const auto& [box, value] : boxes_)
        box->setText(settings.general.*value);
    language_->choose(placeOf(settings.general.idiomaImpresio));
    teams_->choose(settings.general.modeImpresioEquip);
    identity_->choose(settings.tipusDNI);
    headers_->refresh();
    begin(settings);
}

OfficeSettings Datos_Mantenimiento::stored()
{
    return {
        GeneralSettings::read(installation_.folders()), common::Installation::storedTipusDNI(installation_.folders())};
}

OfficeSettings Datos_Mantenimiento::entered()
{
    OfficeSettings settings = opened_.read;
    for (const auto& [box, value] : boxes_)
        settings.general.*value = box->text().trimmed();
    // A language that is not offered here stays until another one is chosen.
    if (language_->chosen() >= 0) {
        const printing::PrintLanguage& language = printing::printLanguages[size_t(language_->chosen())];
        settings.general.idiomaImpresio = language.word;
        settings.general.carpetaIdioma = printing::carpetaIdioma(language, installation_.folders());
    }
    settings.general.modeImpresioEquip = std::max(0, teams_->chosen());
    if (identity_->chosen() >= 0)
        settings.tipusDNI = identity_->chosen();
    return settings;
}

void Datos_Mantenimiento::store()
{
    const auto settled = toStore();
    if (!settled)
        return;
    if (settled->general != stored().general || !GeneralSettings::areWhole(installation_.folders()))
        settled->general.write(installation_.folders());
    if (settled->tipusDNI != stored().tipusDNI)
        common::Installation::storeTipusDNI(installation_.folders(), settled->tipusDNI);
    closeStored();
}

}
