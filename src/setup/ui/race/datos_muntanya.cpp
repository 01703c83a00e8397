#include "setup/ui/race/datos_muntanya.h"

#include "common/values/scales.h"
#include "platform/text/captions.h"
#include "platform/texts.h"
#include "platform/ui/boxes/arrow_keys.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/controls/controls.h"
#include "setup/texts.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

namespace setup {

using platform::named;
using platform::on;

namespace {

constexpr int longestName = 33;

/// The race's own classification goes by its own name.
QString titleOf(const common::RegistreCursa& record, const PassClassification& classification)
{
    const bool own = classification.fields.kind == racedata::Special::especial;
    return own && !record.nomClasEspecial.isEmpty() ? record.nomClasEspecial : caption(classification.titol);
}

}

Datos_Muntanya::Datos_Muntanya(
    std::shared_ptr<common::Race> shared, int classification, platform::Reply<> done, QWidget* opener)
    : SettingsWindow("Datos_Muntanya", std::move(shared), std::move(done), opener)
    , classification_(passClassifications().at(size_t(classification)))
    , withSeconds_(givesSeconds(race(), classification_))
{
    setTitle(titleOf(race().record(), classification_), race().record().titolCursa);
    layOut();
    restore();
    count_->setFocus();
    count_->selectAll(); // another number replaces it
}

void Datos_Muntanya::layOut()
{
    auto* grid = sheet(body(), text::classificacionsEspecials, 1);
    auto* question = new QHBoxLayout;
    count_ = new platform::NumberBox("Text1", platform::NumberBox::Kind::whole, common::PassList::most);
    question->addWidget(new QLabel(platform::caption(classification_.pregunta)));
    question->addWidget(count_);
    question->addStretch(1);
    grid->addLayout(question, 0, 0, 1, 4);
    grid->addWidget(platform::as("quiet", new QLabel(platform::caption(classification_.nomDelPas))), 1, 1);
    if (classification_.isMountain())
        grid->addWidget(platform::as("quiet", new platform::Label(text::categ528)), 1, 2);
    grid->setColumnStretch(1, 1);
    grid->setColumnMinimumWidth(1, 320);

    auto* arrows = new platform::ArrowKeys(this);
    for (int i = 0; i < common::PassList::most; ++i) {
        Row row{named(new QLabel(QString::number(i + 1)), "Label3", i),
            new platform::EntryBox(QString("Text2(%1)").arg(i), platform::EntryKind::name, longestName),
            new platform::ChoiceBox(QString("Combo1(%1)").arg(i), climbCategories()),
            named(new platform::CheckBox(text::bonusSeconds), "Check1", i)};
        int column = 0;
        for (QWidget* const cell : std::initializer_list<QWidget*>{row.number, row.name, row.climb, row.seconds})
            grid->addWidget(cell, i + 2, column++);
        arrows->add(row.name);
        rows_.push_back(row);
    }
    grid->setRowStretch(common::PassList::most + 2, 1);

    addButton("Command4", text::restaurar, Role::aside, [this] { restore(); });
    auto* accept = addButton("Command3", text::acceptar, Role::main, [this] { store(); });
    on(count_, &QLineEdit::textChanged, this, [this] { showRows(); });
    // Enter leads from name to name: whoever types them one after the other must not change a climb with the next one.
    const auto leadTo = [this, accept](int row) {
        (row < std::min(count_->whole(), common::PassList::most) ? static_cast<QWidget*>(rows_[size_t(row)].name)
                                                                 : accept)
            ->setFocus(Qt::TabFocusReason);
    };
    on(count_, &platform::NumberBox::entered, this, [leadTo] { leadTo(0); });
    for (int i = 0; i < common::PassList::most; ++i)
        on(rows_[size_t(i)].name, &platform::EntryBox::entered, this, [leadTo, i] { leadTo(i + 1); });
}

void Datos_Muntanya::restore()
{
    say({});
    const std::vector<PassSetting> listed = stored();
    std::vector<PassSetting> passes = listed;
    count_->setNumber(double(passes.size()));
    passes.resize(rows_.size());
    for (size_t i = 0; i < rows_.size(); ++i) {
        rows_[i].name->setText(passes[i].nom);
        rows_[i].climb->setText(passes[i].port);
        rows_[i].seconds->setChecked(passes[i].bonifica);
    }
    showRows();
    begin(listed);
}

std::vector<PassSetting> Datos_Muntanya::stored()
{
    race().lookForForeignChanges();
    return readPasses(race().record(), classification_);
}

std::vector<PassSetting> Datos_Muntanya::entered()
{
    std::vector<PassSetting> passes;
    for (int i = 0; i < std::min(count_->whole(), common::PassList::most); ++i) {
        const Row& row = rows_[size_t(i)];
        passes.push_back({row.name->text().trimmed(), row.climb->text(), row.seconds->isChecked()});
    }
    return passes;
}

void Datos_Muntanya::showRows()
{
    for (int i = 0; i < int(rows_.size()); ++i) {
        const Row& row = rows_[size_t(i)];
        const bool shown = i < count_->whole();
        row.number->setVisible(shown);
        row.name->setVisible(shown);
        row.climb->setVisible(shown && classification_.isMountain());
        row.seconds->setVisible(shown && withSeconds_);
    }
}

void Datos_Muntanya::store()
{
    if (const QString problem = count_->problem(); !problem.isEmpty()) {
        say(problem, count_);
        count_->setFocus(Qt::TabFocusReason);
        return;
    }
    const auto passes = toStore(text::passListChangedElsewhere);
    if (!passes)
        return;
    storePasses(race(), classification_, *passes);
    closeStored();
}

}
