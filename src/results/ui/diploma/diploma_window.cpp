#include "results/ui/diploma/diploma_window.h"

#include "capture/texts.h"
#include "common/ui/leave_unstored.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "platform/texts.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/controls/options.h"
#include "printing/listing.h"
#include "printing/texts.h"
#include "printing/ui/copies_box.h"
#include "printing/ui/page_painter.h"
#include "results/texts.h"
#include "riders/texts.h"

#include <QButtonGroup>
#include <QColorDialog>
#include <QFontDialog>
#include <QGridLayout>
#include <QPagedPaintDevice>
#include <QPainter>

namespace results {

using platform::EntryBox;
using platform::named;
using platform::on;
using Field = DiplomaLayout::Field;

namespace {

/// What a label calls its field, by what the ticks let it say.
QString captionOf(Field field, const DiplomaLayout& layout)
{
    switch (field) {
    case DiplomaLayout::name:
        return layout.withPlace ? text::diplomaNameAndPlace : text::diplomaName;
    case DiplomaLayout::team:
        if (layout.withClub && layout.withSponsor)
            return text::diplomaClubAndSponsor;
        return layout.withClub ? text::club : layout.withSponsor ? text::diplomaSponsor : text::diplomaNoTeam;
    case DiplomaLayout::time:
        break;
    }
    return layout.withTime ? text::diplomaTime : text::diplomaNoTime;
}

/// A rider may get one from each of several races, and one more from their series.
QString pdfOf(const common::Race& race, const DiplomaTexts& texts)
{
    const QString event = texts.raceTimes.isEmpty() ? printing::ReportSubject::of(race).fileName
                                                    : platform::nameOf(race.folderAround());
    QStringList parts = {event, text::diploma.trimmed(), texts.name};
    parts.removeAll(QString());
    return printing::pdfNamed(race.installation().folders(), parts.join(" - "));
}

}

Diploma::Diploma(const common::Race& race, DiplomaTexts texts, QWidget* opener)
    : Window("Diploma", opener)
    , folders_(race.installation().folders())
    , raceFolder_(race.folder())
    , texts_(std::move(texts))
    , layout_(DiplomaLayout::read(raceFolder_, folders_))
    , paper_(pdfOf(race, texts_))
    , preview_(new printing::PagePreview("Image2"))
{
    setTitle(text::diploma, texts_.name);
    auto* columns = new QHBoxLayout;
    columns->setSpacing(16);
    auto* controls = new QVBoxLayout;
    addFields(controls);
    addSheet(controls);
    if (race.record().isInSeries())
        addRaceTimes(controls);
    addPrinter(controls);
    controls->addStretch(1);
    columns->addLayout(controls);
    columns->addWidget(preview_, 1);
    body()->addLayout(columns, 1);

    addButton("BotoCancelar", text::cancelar, Role::quiet, [this] { close(); });
    addButton("botoImprimir", text::imprimir, Role::main, [this] { print(); })->setFocus();
    picture_ = printing::pictureAt(layout_.picture);
    display();
    resize(1180, 700);
}

// ---- What it is made of

void Diploma::addFields(QBoxLayout* into)
{
    QGridLayout* grid = sheet(into, text::diplomaTexts);
    labels_ = new QButtonGroup(this);
    grid->addWidget(platform::as("quiet", new platform::Label("X mm")), 0, 3);
    grid->addWidget(platform::as("quiet", new platform::Label("Y mm")), 0, 4);
    addField(grid, DiplomaLayout::name, {tick(0, text::diplomaPlaceTick, &DiplomaLayout::withPlace)});
    addField(grid, DiplomaLayout::team,
        {tick(1, text::club, &DiplomaLayout::withClub), tick(2, text::publicitat, &DiplomaLayout::withSponsor)});
    addField(grid, DiplomaLayout::time, {tick(3, text::temps, &DiplomaLayout::withTime)});
    grid->setColumnStretch(0, 1);
    on(labels_, &QButtonGroup::idClicked, this, [this](int field) { choose(Field(field)); });

    sample_ = named(new QLabel, "Label6");
    sample_->setTextFormat(Qt::PlainText);
    sample_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    sample_->setFixedHeight(32);
    grid->addWidget(sample_, grid->rowCount(), 0, 1, 5);
    auto* type = new QHBoxLayout;
    type->addStretch(1);
    const std::pair<QPushButton*, void (Diploma::*)()> buttons[]
        = {{named(new platform::Button(text::configurarLletres), "Command2"), &Diploma::chooseFont},
            {named(new platform::Button(text::diplomaColour), "Command3"), &Diploma::chooseColour}};
    for (const auto& [button, run] : buttons) {
        type->addWidget(button);
        on(button, &QPushButton::clicked, this, [this, run = run] { (this->*run)(); });
    }
    grid->addLayout(type, grid->rowCount(), 0, 1, 5);
}

QCheckBox* Diploma::tick(int index, const QString& caption, bool DiplomaLayout::*state)
{
    auto* box = named(new platform::CheckBox(caption), "Check1", index);
    box->setChecked(layout_.*state);
    on(box, &QCheckBox::clicked, this, [this, state, index](bool ticked) {
        constexpr Field fields[] = {DiplomaLayout::name, DiplomaLayout::team, DiplomaLayout::team, DiplomaLayout::time};
        layout_.*state = ticked;
        choose(fields[index]);
    });
    return box;
}

void Diploma::addField(QGridLayout* into, Field field, const std::vector<QCheckBox*>& ticks)
{
    constexpr int mostDigits = 6, width = 64;
    const int row = into->rowCount(), index = int(field);
    auto* label = named(new platform::RadioButton, "Label1", index);
    labels_->addButton(label, index);
    into->addWidget(label, row, 0);
    for (int place = 0; QCheckBox * box : ticks)
        into->addWidget(box, row, 1 + place++, 1, ticks.size() == 1 ? 2 : 1);
    const auto position = [&](const char* name, QString DiplomaField::*stored, int column) {
        auto* box = named(new EntryBox(name, platform::EntryKind::signedDecimal, mostDigits), name, index);
        box->setText(layout_.fields[size_t(index)].*stored);
        box->setFixedWidth(width);
        into->addWidget(box, row, column);
        on(box, &QLineEdit::textChanged, this, [this, index, stored](const QString& typed) {
            layout_.fields[size_t(index)].*stored = typed.trimmed();
            display();
        });
        return box;
    };
    auto* x = position("Text1", &DiplomaField::x, 3);
    auto* y = position("Text2", &DiplomaField::y, 4);
    fields_.push_back({label, x, y});
}

void Diploma::addSheet(QBoxLayout* into)
{
    auto* pair = new QHBoxLayout;
    into->addLayout(pair);
    auto* orientation = new platform::Options("Option1", 0, {text::upright, text::across}, 1);
    orientation->choose(layout_.landscape ? 1 : 0);
    orientation->changed = [this, orientation] {
        layout_.landscape = orientation->chosen() == 1;
        display();
    };
    sheet(pair, text::orientacio)->addWidget(orientation, 0, 0);

    QGridLayout* grid = sheet(pair, text::diplomaBackground, 1);
    background_ = new platform::Options("Option2", 0, {text::ambFons, text::seneFons}, 2);
    background_->choose(layout_.withPicture ? 0 : 1);
    pictures_ = new platform::ChoiceBox("File1");
    listPictures();
    pictureAlone_ = named(new platform::CheckBox(text::solsFons), "Check2");
    grid->addWidget(background_, 0, 0, 1, 2);
    grid->addWidget(pictures_, 1, 0);
    grid->addWidget(pictureAlone_, 1, 1);
    grid->setColumnStretch(0, 1);
    background_->changed = [this] {
        layout_.withPicture = background_->chosen() == 0;
        choosePicture({});
    };
    on(pictures_, &QComboBox::activated, this,
        [this] { choosePicture(platform::joined(folders_.dades, pictures_->text())); });
    on(pictureAlone_, &QCheckBox::clicked, this, [this] { display(); });
}

void Diploma::addRaceTimes(QBoxLayout* into)
{
    auto* times = new platform::Options("Option3", 0, {text::tempsFinal, text::totsElsTemps}, 2);
    times->choose(layout_.withRaceTimes ? 1 : 0);
    times->changed = [this, times] {
        layout_.withRaceTimes = times->chosen() == 1;
        display();
    };
    sheet(into, text::challengesVolta)->addWidget(times, 0, 0);
}

void Diploma::addPrinter(QBoxLayout* into)
{
    QGridLayout* grid = sheet(into, text::printer);
    printer_ = named(new QLabel(paper_.name()), "Text3");
    grid->addWidget(printer_, 0, 0);
    grid->setColumnStretch(0, 1);
    copies_ = new printing::CopiesBox;
    grid->addWidget(new platform::Label(text::numeroDeCopies.caption()), 0, 1);
    grid->addWidget(copies_, 0, 2);
    if (!paper_.hasPrinter())
        return;
    auto* setUp = named(new platform::Button(text::configurarImpressora), "BotoConfigImpresora");
    on(setUp, &QPushButton::clicked, this, [this] { choosePrinter(); });
    grid->addWidget(setUp, 1, 0, 1, 3);
}

// ---- What it does

void Diploma::choose(Field field)
{
    current_ = field;
    display();
}

void Diploma::listPictures()
{
    pictures_->setChoices(platform::fileNames(folders_.dades, "diplo*.jpg"));
    pictures_->setText(layout_.picture.isEmpty() ? text::diplomaWhichPicture : platform::nameOf(layout_.picture));
}

void Diploma::choosePicture(const QString& path)
{
    layout_.picture = path;
    picture_ = printing::pictureAt(path);
    pictureAlone_->setChecked(false);
    listPictures();
    display();
}

void Diploma::chooseFont()
{
    auto* dialog = new QFontDialog(fontOf(currentField(), currentField().size), this);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    on(dialog, &QFontDialog::fontSelected, this, [this](const QFont& font) {
        DiplomaField& field = currentField();
        field.font = font.family();
        field.size = font.pointSizeF();
        field.bold = font.bold();
        field.italic = font.italic();
        field.underlined = font.underline();
        field.struckOut = font.strikeOut();
        display();
    });
    dialog->open();
}

void Diploma::chooseColour()
{
    auto* dialog = new QColorDialog(colourOf(currentField()), this);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->setOption(QColorDialog::DontUseNativeDialog);
    on(dialog, &QColorDialog::colorSelected, this, [this](const QColor& colour) {
        currentField().colour = colour.red() | colour.green() << 8 | colour.blue() << 16;
        display();
    });
    dialog->open();
}

void Diploma::choosePrinter()
{
    if (const auto copies = paper_.choose(this)) {
        printer_->setText(paper_.name());
        copies_->setCopies(*copies);
    }
}

DiplomaParts Diploma::parts() const
{
    return pictureAlone_->isChecked() && !layout_.picture.isEmpty() ? DiplomaParts::pictureAlone : DiplomaParts::all;
}

void Diploma::display()
{
    for (const Field field : {DiplomaLayout::name, DiplomaLayout::team, DiplomaLayout::time})
        fields_[size_t(field)].label->setText(captionOf(field, layout_));
    fields_[size_t(current_)].label->setChecked(true);
    pictures_->setVisible(layout_.withPicture);
    pictureAlone_->setVisible(!layout_.picture.isEmpty());

    showSample();

    preview_->showSheet(
        layout_.landscape, [=, this](QPainter& painter) { paintDiploma(painter, layout_, texts_, picture_, parts()); });
}

void Diploma::showSample()
{
    constexpr double largest = 14, room = 400;
    const DiplomaField& field = currentField();
    const QString text = layout_.textOf(current_, texts_);
    double size = std::min(field.size, largest);
    if (const double width = QFontMetricsF(fontOf(field, size), this).horizontalAdvance(text); width > room)
        size *= room / width;
    QStringList lines;
    if (field.underlined)
        lines.append("underline");
    if (field.struckOut)
        lines.append("line-through");
    sample_->setText(text);
    // The windows' own style leaves a label no other font or colour.
    sample_->setStyleSheet(QString("color: %1; font: %2 %3 %4pt \"%5\"; text-decoration: %6")
                               .arg(colourOf(field).name(), field.italic ? "italic" : "normal",
                                   field.bold ? "bold" : "normal", QString::number(size, 'f', 1),
                                   QString(field.font).remove(u'"'), lines.isEmpty() ? "none" : lines.join(u' ')));
}

bool Diploma::takeEntries()
{
    for (const FieldControls& field : fields_)
        for (EntryBox* box : {field.x, field.y})
            if (!platform::parseDecimal(box->text())) {
                say(text::diplomaPositionIsNoNumber.with(box->text()), box);
                box->setFocus();
                return false;
            }
    if (const auto copies = copies_->copies()) {
        layout_.copies = *copies;
        return true;
    }
    say(text::diplomaCopiesAreNoNumber.with(printing::CopiesBox::most), copies_);
    copies_->setFocus();
    return false;
}

void Diploma::print()
{
    say({});
    if (!takeEntries())
        return;
    layout_.write(raceFolder_, texts_);
    stored_ = layout_;
    if (!layout_.picture.isEmpty() && picture_.isNull()) {
        platform::tell(this, text::diplomaPictureMissing.with(layout_.picture));
        if (parts() == DiplomaParts::pictureAlone)
            return;
    }
    const int copies = parts() == DiplomaParts::pictureAlone ? 1 : layout_.copies;
    paper_.print(layout_.landscape, copies, [this](QPagedPaintDevice& device) {
        QPainter painter(&device);
        paintDiploma(painter, layout_, texts_, picture_, parts());
    });
    close();
}

bool Diploma::mayClose()
{
    return layout_ == stored_ || common::leavesUnstored(this);
}

}
