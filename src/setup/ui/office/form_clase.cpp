#include "setup/ui/office/form_clase.h"

#include "common/stored_names.h"
#include "common/texts.h"
#include "platform/files/paths.h"
#include "platform/ui/controls/controls.h"
#include "setup/texts.h"

#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

namespace setup {

using platform::EntryBox;
using platform::named;

namespace {

std::vector<platform::Column<RaceClass>> columns()
{
    return {
        {text::classCode, 10, Qt::AlignLeft, [](const RaceClass& row) { return row.clave; }},
        {text::classTitle, 0, Qt::AlignLeft, [](const RaceClass& row) { return row.titulo; }},
    };
}

}

FormClase::FormClase(const common::Installation& installation, platform::Reply<> done, QWidget* opener)
    : Window("FormClase", opener)
    , masters_(platform::joined(installation.folders().masters, files::mastersDatabase))
    , done_(std::move(done))
    , regional_(new platform::ChoiceBox("Combo1", {normatives.begin(), normatives.end()}))
    , rows_(columns())
    , grid_(new platform::Grid("DataGrid1"))
    , code_(new EntryBox("clave", platform::EntryKind::text, 7))
    , title_(new EntryBox("titulo", platform::EntryKind::text, 50))
{
    setTitle(text::mantenimentDeClasseDeCursa);
    layOut();
    regional_->setText(llegeixNormativa());
    display(regional_->text());
}

FormClase::~FormClase()
{
    done_();
}

void FormClase::layOut()
{
    auto* tables = new QHBoxLayout;
    tables->addWidget(regional_);
    const std::pair<platform::Text, QString> fixed[]
        = {{text::normativaNacional, tablaClases(caracters[1])}, {text::normativaUci, tablaClases(caracters[2])}};
    for (int i = 0; i < 2; ++i) {
        auto* button = named(new platform::Button(fixed[i].first), "Command2", i + 1);
        tables->addWidget(button);
        platform::on(button, &QPushButton::clicked, this, [this, table = fixed[i].second] { display(table); });
    }
    tables->addStretch(1);
    body()->addLayout(tables);
    grid_->setRows(&rows_);
    body()->addWidget(grid_, 1);
    auto* edited = new QHBoxLayout;
    edited->addWidget(code_, 1);
    edited->addWidget(title_, 5);
    body()->addLayout(edited);

    platform::on(regional_, &QComboBox::activated, this, [this] { display(regional_->text()); });
    platform::on(grid_, &platform::Grid::currentRowChanged, this, [this] { edit(); });
    platform::on(grid_, &platform::Grid::chosen, this, [this] { code_->setFocus(); });
    platform::on(code_, &EntryBox::entered, this, [this] { store(); });
    platform::on(title_, &EntryBox::entered, this, [this] {
        store();
        grid_->goTo(grid_->currentRow() + 1);
        code_->setFocus();
    });
    addButton("Command1", text::sortida, Role::main, [this] { close(); });
}

void FormClase::display(const QString& table)
{
    store();
    table_ = table;
    rows_.show(carregaClases(masters_, table));
    grid_->goTo(0);
    edit();
}

void FormClase::edit()
{
    store();
    const RaceClass* row = rows_.at(grid_->currentRow());
    edited_ = row ? *row : RaceClass();
    code_->setText(edited_.clave);
    title_->setText(edited_.titulo);
    code_->setEnabled(row);
    title_->setEnabled(row);
}

void FormClase::store()
{
    const RaceClass typed = {edited_.id, code_->text(), title_->text()};
    if (!edited_.id || (typed.clave == edited_.clave && typed.titulo == edited_.titulo))
        return;
    platform::Transaction transaction(masters_);
    desaClase(transaction, table_, typed);
    transaction.commit();
    edited_ = typed;
    rows_.show(carregaClases(masters_, table_));
}

/// The regional regulation chosen holds for every race from here on, whichever table is shown.
bool FormClase::mayClose()
{
    store();
    desaNormativa(regional_->text());
    return true;
}

}
