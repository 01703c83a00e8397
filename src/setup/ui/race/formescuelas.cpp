#include "setup/ui/race/formescuelas.h"

#include "common/texts.h"
#include "platform/text/captions.h"
#include "platform/text/numbers.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/controls/controls.h"
#include "racedata/texts.h"
#include "setup/texts.h"
#include "setup/ui/categories/pick_categories.h"

#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

#include <algorithm>

namespace setup {

using platform::named;
using platform::on;

namespace {

constexpr int mostLaps = 9999;

QStringList counts()
{
    QStringList all;
    for (int count = 1; count <= SchoolsEvent::most; ++count)
        all.append(QString::number(count));
    return all;
}

}

Formescuelas::Formescuelas(std::shared_ptr<common::Race> shared, platform::Reply<> done, QWidget* opener)
    : SettingsWindow("formescuelas", std::move(shared), std::move(done), opener)
    , races_(SchoolsEvent::read(race()).curses)
    , count_(new platform::ChoiceBox("Combo1", counts()))
{
    setTitle(text::dadesTascorInterEscoles, race().record().titolCursa);
    auto* line = new QHBoxLayout;
    line->addWidget(new platform::Label(text::nDeTascor));
    line->addWidget(count_);
    line->addStretch(1);
    body()->addLayout(line);

    auto* grid = sheet(body(), text::recorregut, 1);
    const platform::Text headings[] = {text::categories, text::nDeVoltes, text::kmsVolta, text::distancia};
    const int columns[] = {1, 3, 4, 5};
    for (int i = 0; i < 4; ++i)
        grid->addWidget(platform::as("quiet", new QLabel(platform::caption(headings[i]))), 0, columns[i]);
    grid->setColumnStretch(1, 1);
    grid->setColumnMinimumWidth(1, 200);
    for (int number = 1; number <= SchoolsEvent::most; ++number)
        addRow(grid, number);
    grid->setRowStretch(SchoolsEvent::most + 1, 1);

    const SchoolsEvent event{races_};
    count_->setText(QString::number(races_.size()));
    races_.resize(SchoolsEvent::most);
    for (size_t place = 0; place < rows_.size(); ++place)
        displayRow(place);
    showRows();
    begin(event);
    on(count_, &QComboBox::currentTextChanged, this, [this] { showRows(); });
    addButton("Command1", text::continuar, Role::main, [this] { store(); });
}

void Formescuelas::addRow(QGridLayout* into, int number)
{
    const size_t place = size_t(number - 1);
    Row row{new QLabel(QString::number(number) + text::cursa2048), named(new QLabel, "Label1", number),
        named(new platform::Button(text::seleccionarCategories1675), "Command2", number),
        new platform::NumberBox(QString("Text1(%1)").arg(number), platform::NumberBox::Kind::decimal, mostLaps),
        new platform::NumberBox(QString("Text2(%1)").arg(number), platform::NumberBox::Kind::decimal, mostLaps),
        named(new QLabel, "Label5", number),
        new platform::Options("Option1", 4 * number - 3, {text::gynkama, text::linia, text::puntuacio, text::cri}, 4)};
    row.categories->setWordWrap(true);
    row.distance->setMinimumWidth(70);
    int column = 0;
    for (QWidget* const cell : std::initializer_list<QWidget*>{
             row.title, row.categories, row.pick, row.laps, row.lapLength, row.distance, row.type})
        into->addWidget(cell, number, column++);
    for (platform::NumberBox* const box : {row.laps, row.lapLength})
        on(box, &QLineEdit::textEdited, this, [this, place] { recount(place); });
    on(row.pick, &QPushButton::clicked, this, [this, place] {
        pickCategories(this, race().database(), races_[place].categories,
            {this, [this, place](const common::CategorySet& picked) {
                 races_[place].categories = picked;
                 rows_[place].categories->setText(picked.codes().join(", "));
                 platform::goOnTo({rows_[place].laps, rows_[place].lapLength});
             }});
    });
    rows_.push_back(row);
}

void Formescuelas::displayRow(size_t place)
{
    const SchoolRace& shown = races_[place];
    const Row& row = rows_[place];
    row.categories->setText(shown.categories.codes().join(", "));
    row.laps->setNumber(shown.voltes);
    row.lapLength->setNumber(shown.kmVolta);
    row.distance->setText(platform::decimalText(shown.km, u',') + u' ' + text::kms1679);
    const auto type = std::find(schoolRaceTypes.begin(), schoolRaceTypes.end(), shown.tipus);
    row.type->choose(type == schoolRaceTypes.end() ? -1 : int(type - schoolRaceTypes.begin()));
}

void Formescuelas::showRows()
{
    const int count = count_->text().toInt();
    for (int i = 0; i < int(rows_.size()); ++i) {
        const Row& row = rows_[size_t(i)];
        for (QWidget* const cell : std::initializer_list<QWidget*>{
                 row.title, row.categories, row.pick, row.laps, row.lapLength, row.distance, row.type})
            cell->setVisible(i < count);
    }
}

/// Only a course that was changed here, and not back, has its distance worked out anew.
void Formescuelas::recount(size_t place)
{
    SchoolRace& changed = races_[place];
    changed.voltes = rows_[place].laps->number();
    changed.kmVolta = rows_[place].lapLength->number();
    changed.km = changed.voltes * changed.kmVolta;
    if (place < opened_.read.curses.size()) {
        const SchoolRace& before = opened_.read.curses[place];
        // The record keeps them less exactly than they are typed.
        if (float(changed.voltes) == float(before.voltes) && float(changed.kmVolta) == float(before.kmVolta))
            std::tie(changed.voltes, changed.kmVolta, changed.km) = std::tie(before.voltes, before.kmVolta, before.km);
    }
    rows_[place].distance->setText(platform::decimalText(changed.km, u',') + u' ' + text::kms1679);
}

SchoolsEvent Formescuelas::stored()
{
    race().lookForForeignChanges();
    return SchoolsEvent::read(race());
}

SchoolsEvent Formescuelas::entered()
{
    SchoolsEvent event;
    for (size_t place = 0; place < count_->text().toUInt(); ++place) {
        const int type = rows_[place].type->chosen();
        event.curses.push_back(races_[place]);
        event.curses.back().tipus = type < 0 ? common::RaceType::none : schoolRaceTypes[size_t(type)];
    }
    return event;
}

void Formescuelas::store()
{
    for (size_t place = 0; place < count_->text().toUInt(); ++place)
        if (platform::NumberBox* wrong = platform::firstWrong({rows_[place].laps, rows_[place].lapLength})) {
            say(wrong->problem(), wrong);
            wrong->setFocus(Qt::TabFocusReason);
            return;
        }
    const auto settled = toStore();
    if (!settled)
        return;
    if (const QString fault = settled->fault(); !fault.isEmpty())
        return say(fault);
    closeStored(settled->store(race()));
}

}
