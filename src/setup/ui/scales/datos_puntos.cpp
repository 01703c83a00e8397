#include "setup/ui/scales/datos_puntos.h"

#include "common/texts.h"
#include "platform/text/captions.h"
#include "platform/text/numbers.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/controls/figure.h"
#include "setup/texts.h"
#include "setup/ui/categories/pick_categories.h"
#include "setup/ui/scales/place_boxes.h"
#include "setup/ui/scales/scale_parts.h"

#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

#include <algorithm>

namespace setup {

using platform::on;

Datos_Puntos::Datos_Puntos(ScaleTask task, platform::Reply<std::optional<ScaleSheet>> done, QWidget* opener)
    : SettingsWindow("Datos_Puntos", opener)
    , task_(std::move(task))
    , done_(std::move(done))
{
    layOut();
    displayStored();
    if (task_.euros)
        addTotal();
    count_->setFocus(Qt::TabFocusReason);
}

Datos_Puntos::~Datos_Puntos()
{
    done_(accepted_);
}

void Datos_Puntos::layOut()
{
    auto* columns = new QHBoxLayout;
    columns->setSpacing(16);
    body()->addLayout(columns, 1);

    auto* grid = sheet(columns, task_.euros ? text::euros : text::punts, 1);
    auto* question = new QHBoxLayout;
    count_ = new platform::NumberBox("Text1", platform::NumberBox::Kind::whole, task_.mostPlaces);
    question->addWidget(platform::named(new QLabel(platform::caption(task_.pregunta)), "Label2"));
    question->addWidget(count_);
    question->addStretch(1);
    addCommands(question);
    places_ = new PlaceBoxes(task_);
    grid->addLayout(question, 0, 0);
    grid->addWidget(places_, 1, 0);
    grid->setRowStretch(1, 1);

    if (task_.trams)
        parts_.push_back(rangePart(task_, [this] { return entered(); }));
    for (ScalePart* part : otherParts(task_))
        parts_.push_back(part);
    if (!parts_.empty()) {
        auto* beside = new QVBoxLayout;
        beside->setSpacing(8);
        for (ScalePart* part : parts_) {
            beside->addWidget(part);
            on(part, &ScalePart::refused, this, [this](const QString& reason) { say(reason); });
        }
        beside->addStretch(1);
        columns->addLayout(beside);
    }

    addButton("Command2", text::restaurarAnterior, Role::aside, [this] { displayStored(); });
    addButton("Command5", text::sortida, Role::quiet, [this] { close(); });
    auto* main = addButton("Command1", text::continuar, Role::main, [this] { store(); });
    on(count_, &QLineEdit::textChanged, this, [this] {
        const int count = std::clamp(count_->whole(), 0, task_.mostPlaces);
        places_->setCount(count);
        for (ScalePart* part : parts_)
            part->followPlaces(count);
    });
    on(places_, &PlaceBoxes::changed, this, [this] {
        for (ScalePart* part : parts_)
            part->showPoints();
    });
    on(count_, &platform::NumberBox::entered, this, [this, main] {
        QWidget* first = places_->first();
        (first ? first : main)->setFocus(Qt::TabFocusReason);
    });
    on(places_, &PlaceBoxes::lastEntered, main, [main] { main->setFocus(); });
}

/// What the table pays, as it is typed.
void Datos_Puntos::addTotal()
{
    auto* total = new platform::Figure("total", text::totalDePremisEnEuros.caption());
    addToBand(total);
    const auto show = [this, total] { total->setValue(platform::decimalText(entered().scale.total(), u',')); };
    on(places_, &PlaceBoxes::changed, this, show);
    for (const ScalePart* part : parts_)
        for (const auto* box : part->findChildren<platform::NumberBox*>())
            on(box, &QLineEdit::textChanged, this, show);
    show();
}

void Datos_Puntos::addCommands(QBoxLayout* into)
{
    const auto add = [&](const char* name, const QString& caption, std::function<void()> handler) {
        auto* button = platform::named(new platform::Button(caption), name);
        into->addWidget(button);
        on(button, &QPushButton::clicked, this, std::move(handler));
    };
    if (task_.habitual)
        add("Command3", text::puntsNormalitzats, [this] {
            display(task_.habitual());
            count_->setFocus(Qt::TabFocusReason);
        });
    if (task_.buidable)
        add("Command6", text::emptyPlaces, [this] {
            places_->show({});
            count_->clear();
            goOn();
        });
    if (!task_.categories.isEmpty())
        add("Command4", text::triarCategories, [this] { pickTable(); });
}

void Datos_Puntos::displayStored()
{
    const ScaleSheet sheet = stored();
    display(sheet);
    begin(sheet);
}

void Datos_Puntos::display(const ScaleSheet& sheet)
{
    say({});
    table_ = sheet.taula;
    allowances_ = sheet.dietas;
    count_->setNumber(double(sheet.scale.places.size()));
    places_->show(sheet.scale.places);
    for (ScalePart* part : parts_)
        part->show(sheet);
    showTitle();
}

void Datos_Puntos::showTitle()
{
    setTitle(platform::caption(table_.nom.isEmpty() ? task_.titol : text::premisARepartir + u' ' + table_.nom),
        platform::caption(task_.finestra));
}

ScaleSheet Datos_Puntos::stored()
{
    return task_.llegeix();
}

ScaleSheet Datos_Puntos::entered()
{
    ScaleSheet result;
    result.taula = table_;
    result.dietas = allowances_;
    result.scale.places = places_->places();
    for (const ScalePart* part : parts_)
        part->storeIn(result);
    return result;
}

platform::NumberBox* Datos_Puntos::wrong() const
{
    if (!count_->problem().isEmpty())
        return count_;
    if (platform::NumberBox* box = places_->wrong())
        return box;
    for (const ScalePart* part : parts_)
        if (platform::NumberBox* box = platform::firstWrong(part->boxes()))
            return box;
    return nullptr;
}

void Datos_Puntos::pickTable()
{
    const platform::Database database(task_.categories, platform::Database::Mode::readOnly);
    const auto take = [this](const common::CategorySet& picked) {
        table_ = PrizeTable::of(picked);
        showTitle();
        goOn();
    };
    pickCategories(this, database, table_.categories, {this, take}, task_.raceCategory);
}

void Datos_Puntos::goOn()
{
    std::vector<platform::NumberBox*> boxes = places_->boxes();
    boxes.insert(boxes.begin(), count_);
    platform::goOnTo(boxes);
}

void Datos_Puntos::store()
{
    if (platform::NumberBox* box = wrong()) {
        say(box->problem(), box);
        box->setFocus();
        box->selectAll();
        return;
    }
    const ScaleSheet sheet = entered();
    if (!task_.categories.isEmpty() && sheet.taula.categories.isEmpty() && sheet.scale.total() > 0)
        return say(text::prizesWantCategories);
    const auto settled = toStore(text::scaleChangedElsewhere.with(text::restaurarAnterior));
    if (!settled)
        return;
    QString remark;
    if (!attempt([&] { remark = task_.desa(*settled); }))
        return;
    accepted_ = settled;
    closeStored(remark);
}

}
