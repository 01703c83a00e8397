#include "setup/ui/categories/form_categories.h"

#include "common/stored_names.h"
#include "common/texts.h"
#include "platform/text/codepage.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/controls/controls.h"
#include "racedata/conditions.h"
#include "setup/texts.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

#include <algorithm>

namespace setup {

using platform::EntryBox;
using platform::EntryKind;
using platform::named;
using platform::on;
using racedata::Category;
using Kind = platform::NumberBox::Kind;

namespace {

std::vector<platform::Column<Category>> columns()
{
    return {
        {text::placeInList, 5, Qt::AlignRight, [](const Category& row) { return QString::number(row.orden); }},
        {text::categories, 8, Qt::AlignLeft, [](const Category& row) { return row.categoria; }},
        {text::classTitle, 0, Qt::AlignLeft, [](const Category& row) { return row.titulo; }},
        {text::ages, 9, Qt::AlignRight,
            [](const Category& row) { return QString("%1 - %2").arg(row.Edad_Inicial).arg(row.Edad_Final); }},
    };
}

}

FormCategories::FormCategories(const QString& database, platform::Reply<> done, QWidget* opener)
    : Window("FormCategories", opener)
    , database_(database)
    , done_(std::move(done))
    , rows_(columns())
    , grid_(new platform::Grid("DataGrid1"))
    , code_(new EntryBox("categoria", EntryKind::capitals, 5))
    , title_(new EntryBox("titulo", EntryKind::text, 25))
    , order_(new platform::NumberBox("orden", Kind::whole, 999))
    , fromAge_(new platform::NumberBox("Edad_Inicial", Kind::whole, 120))
    , toAge_(new platform::NumberBox("Edad_Final", Kind::whole, 120))
{
    setTitle(text::mantenimientDeCategories);
    layOut();
    editFirst();
    grid_->setFocus();
}

FormCategories::~FormCategories()
{
    done_();
}

void FormCategories::layOut()
{
    auto* columnsOfWindow = new QHBoxLayout;
    columnsOfWindow->setSpacing(16);
    body()->addLayout(columnsOfWindow, 1);
    auto* left = new QVBoxLayout;
    columnsOfWindow->addLayout(left, 1);
    grid_->setRows(&rows_);
    grid_->setSelectionMode(QAbstractItemView::SingleSelection);
    grid_->setMinimumSize(520, 340);
    left->addWidget(grid_, 1);
    auto* boxes = sheet(left, text::chosenCategory);
    const std::pair<QString, QWidget*> fields[] = {{text::placeInList, order_}, {text::categoryCode, code_},
        {text::classTitle, title_}, {text::youngestAge, fromAge_}, {text::oldestAge, toAge_}};
    for (int column = 0; const auto& [caption, box] : fields) {
        boxes->addWidget(platform::as("quiet", new platform::Label(caption)), 0, column);
        boxes->addWidget(box, 1, column++);
    }
    code_->setFixedWidth(90);
    boxes->setColumnStretch(2, 1);
    boxes->setVerticalSpacing(4);
    boxes->addWidget(
        platform::as("quiet", named(new QLabel(text::categoriaHaTenirObligatoriament5Lletres), "Label1")), 2, 0, 1, 5);

    auto* open = sheet(columnsOfWindow, text::openToRaces);
    constexpr int inColumn = 12;
    for (const auto& column : racedata::columnsOf<Category>()) {
        const auto* member = std::get_if<QString Category::*>(&column.member);
        if (!member || column.width != 1)
            continue;
        auto* box = named(new QCheckBox(QString(column.name).replace(u'_', u' ')), column.name);
        open->addWidget(box, int(kinds_.size()) % inColumn, int(kinds_.size()) / inColumn);
        kinds_.emplace_back(box, *member);
    }
    open->setRowStretch(inColumn, 1);

    on(grid_, &platform::Grid::currentRowChanged, this, [this](int row) { edit(row); });
    on(grid_, &platform::Grid::chosen, this, [this] { code_->setFocus(Qt::TabFocusReason); });
    addButton("newCategory", text::newCategory, Role::aside, [this] { add(); });
    addButton("Command1", text::sortida, Role::main, [this] { close(); });
}

void FormCategories::reload()
{
    rows_.show(racedata::readRows<Category>(
        database_, tables::categories, racedata::allColumns<Category>(), "ORDER BY orden, id"));
}

void FormCategories::editFirst()
{
    edited_ = {};
    reload();
    grid_->goTo(0);
    edit(0);
}

void FormCategories::edit(int row)
{
    const Category* chosen = rows_.at(row);
    if (!chosen || chosen->id == edited_.id)
        return;
    const int id = chosen->id;
    if (!store()) {
        const auto& all = rows_.entries();
        const auto former
            = std::find_if(all.begin(), all.end(), [this](const Category& each) { return each.id == edited_.id; });
        return grid_->goTo(int(former - all.begin()));
    }
    const auto& all = rows_.entries();
    const auto now = std::find_if(all.begin(), all.end(), [id](const Category& each) { return each.id == id; });
    if (now == all.end()) // another computer has deleted it
        return editFirst();
    edited_ = *now;
    order_->setNumber(edited_.orden);
    code_->setText(edited_.categoria);
    title_->setText(edited_.titulo);
    fromAge_->setNumber(edited_.Edad_Inicial);
    toAge_->setNumber(edited_.Edad_Final);
    for (const auto& [box, kind] : kinds_)
        box->setChecked(edited_.*kind == "*");
}

Category FormCategories::typed() const
{
    Category category = edited_;
    category.orden = order_->whole();
    // The files of a race name it too, and must find it again.
    category.categoria
        = platform::withoutApostrophes(platform::fromWindows1252(platform::toWindows1252(code_->text().trimmed())));
    category.titulo = title_->text().trimmed();
    category.Edad_Inicial = fromAge_->whole();
    category.Edad_Final = toAge_->whole();
    for (const auto& [box, kind] : kinds_)
        category.*kind = box->isChecked() ? "*" : "";
    return category;
}

bool FormCategories::store()
{
    if (!edited_.id)
        return true;
    const Category category = typed();
    if (category.categoria.isEmpty() && edited_.categoria.isEmpty()) {
        removeUnnamed();
        return true;
    }
    const auto& all = rows_.entries();
    const bool repeated = std::any_of(all.begin(), all.end(), [&](const Category& each) {
        return each.id != category.id && each.categoria.compare(category.categoria, Qt::CaseInsensitive) == 0;
    });
    const auto* wrong = platform::firstWrong({order_, fromAge_, toAge_});
    if (wrong || repeated || category.categoria.isEmpty()) {
        say(wrong ? wrong->problem() : QString(text::categoryNeedsOwnCode), wrong ? nullptr : code_);
        return false;
    }
    say({});
    if (category == edited_)
        return true;
    platform::Transaction transaction(database_);
    if (racedata::countRows(transaction, tables::categories, {"id=?", {category.id}}) == 0) {
        editFirst();
        grid_->setFocus(); // what is typed on is not for the category that stands in the boxes now
        say(text::categoryIsGone.with(category.categoria));
        return false;
    }
    racedata::changeRow(transaction, tables::categories, edited_, category);
    transaction.commit();
    edited_ = category;
    reload();
    return true;
}

/// A new category that never got a code.
void FormCategories::removeUnnamed()
{
    platform::Transaction transaction(database_);
    transaction.run("DELETE FROM categorias WHERE id=?", {edited_.id});
    transaction.commit();
    edited_ = {};
    reload();
}

void FormCategories::add()
{
    if (!store())
        return;
    Category category;
    category.orden = rows_.entries().empty() ? 1 : rows_.entries().back().orden + 1;
    platform::Transaction transaction(database_);
    racedata::addRow(transaction, tables::categories, category);
    transaction.commit();
    reload();
    grid_->goTo(int(rows_.entries().size()) - 1);
    code_->setFocus(Qt::TabFocusReason);
}

bool FormCategories::mayClose()
{
    return store();
}

}
