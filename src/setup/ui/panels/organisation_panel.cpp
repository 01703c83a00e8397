#include "setup/ui/panels/organisation_panel.h"

#include "common/stored_names.h"
#include "common/ui/date_box.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/ui/windows/window.h"
#include "printing/texts.h"
#include "setup/office/race_classes.h"
#include "setup/texts.h"

#include <QAbstractItemView>
#include <QFontDatabase>

namespace setup {

using platform::EntryBox;
using platform::EntryKind;
using platform::named;

OrganisationPanel::OrganisationPanel(const common::Installation& installation)
    : Panel(text::organitzacio)
    , installation_(installation)
    , entity_(named(new EntryBox({}, EntryKind::capitals, 25), "Text1", 1))
    , licence_(named(new EntryBox({}, EntryKind::capitals, 12), "Text1", 2))
    , character_(new platform::ChoiceBox("ComboCaracter", {caracters.begin(), caracters.end()}))
    , class_(new EntryBox("Text3", EntryKind::text, 50))
    , classes_(named(new QComboBox, "ComboClase"))
    , date_(new common::DateBox("Text1(3)"))
    , place_(named(new EntryBox({}, EntryKind::capitals, 20), "Text1", 4))
    , federation_(named(new EntryBox({}, EntryKind::capitals, 15), "Text1", 6))
{
    // The class is typed, or picked from the regulation; there codes and titles stand below each other.
    classes_->setEditable(true);
    classes_->setLineEdit(class_);
    classes_->setInsertPolicy(QComboBox::NoInsert);
    classes_->setCompleter(nullptr);
    classes_->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    classes_->setMinimumContentsLength(8);
    classes_->view()->setMinimumWidth(420);
    classes_->view()->setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));

    addLine(text::entitatOrganitzadora, entity_);
    addLine(text::llicenciaDelClub, licence_);
    addLine(text::caracterDeLaProva, character_);
    addLine(text::classeDeLaProva, classes_);
    addLine(text::dataDeCelebracio, date_);
    addLine(text::llocDeCelebracio, place_);
    addLine(text::federacio, federation_);
    platform::on(character_, &QComboBox::activated, this, [this] { listClasses(); });
}

void OrganisationPanel::listClasses()
{
    const QString typed = class_->text();
    classes_->clear();
    class_->setText(typed);
    try {
        const QString masters = platform::joined(installation_.folders().masters, files::mastersDatabase);
        const platform::Database database(masters, platform::Database::Mode::readOnly);
        for (const RaceClass& raceClass : carregaClases(database, tablaClases(character_->text())))
            classes_->addItem(raceClass.text());
    } catch (const platform::Failure& failure) {
        // The class can still be typed.
        if (auto* window = dynamic_cast<platform::Window*>(this->window()))
            window->say(failure.message());
    }
    classes_->setCurrentIndex(-1);
    class_->setText(typed);
}

void OrganisationPanel::display(const RaceEntries& entries, const Offer&)
{
    const common::RegistreCursa& record = entries.record;
    entity_->setText(record.entitatOrganitzadora);
    licence_->setText(record.llicenciaClub);
    place_->setText(record.llocCelebracio);
    federation_->setText(record.federacio);
    date_->setText(entries.data);
    class_->setText(record.claseProva);
    const auto* known = std::find(caracters.begin(), caracters.end(), record.caracterProva);
    const QString character = known == caracters.end() ? caracters.front() : *known;
    if (character_->text() == character && classes_->count() > 0)
        return;
    character_->setText(character);
    listClasses();
}

void OrganisationPanel::collect(RaceEntries& entries) const
{
    common::RegistreCursa& record = entries.record;
    record.entitatOrganitzadora = entity_->text();
    record.llicenciaClub = licence_->text();
    record.llocCelebracio = place_->text();
    record.federacio = federation_->text();
    record.caracterProva = character_->text();
    record.claseProva = class_->text();
    entries.data = date_->text();
}

QWidget* OrganisationPanel::boxOf(Field field) const
{
    return field == Field::data ? date_ : nullptr;
}

}
