#include "printing/ui/form_impresio_general.h"

#include "platform/text/key_filter.h"
#include "platform/text/numbers.h"
#include "platform/texts.h"
#include "platform/ui/controls/controls.h"
#include "printing/texts.h"
#include "printing/ui/copies_box.h"
#include "printing/ui/page_painter.h"

#include <QButtonGroup>
#include <QComboBox>
#include <QGridLayout>
#include <QLabel>
#include <QRadioButton>

namespace printing {

using platform::named;

namespace {

QStringList numbers(int first, int last)
{
    QStringList list;
    for (int number = first; number <= last; ++number)
        list.append(QString::number(number));
    return list;
}

QComboBox* numberBox(const QString& name, const QStringList& offered)
{
    auto* box = named(new QComboBox, name);
    box->setEditable(true);
    box->setInsertPolicy(QComboBox::NoInsert);
    box->addItems(offered);
    return box;
}

/// Choices of which one holds, named by their place in the list; the first one at first.
QButtonGroup* choices(QGridLayout* into, const QString& name, const QStringList& captions)
{
    auto* group = new QButtonGroup(into->parentWidget());
    for (int i = 0; i < captions.size(); ++i) {
        auto* choice = named(new QRadioButton(captions[i]), name, i);
        choice->setChecked(i == 0);
        group->addButton(choice, i);
        into->addWidget(choice, into->rowCount(), 0);
    }
    return group;
}

}

FormImpresioGeneral::FormImpresioGeneral(
    const common::Folders& folders, Listing listing, QWidget* opener, std::function<bool(QWidget*)> mayPrint)
    : Window("FormImpresioGeneral", opener)
    , folders_(folders)
    , listing_(std::move(listing))
    , mayPrint_(std::move(mayPrint))
    , options_(folders, listing_.look.print)
    , paper_(pdfOf(listing_, folders))
{
    setTitle(text::dialegImpressio, listing_.name);
    auto* columns = new QHBoxLayout;
    columns->setSpacing(16);
    auto* left = new QVBoxLayout;
    addPrinter(left);
    addPage(left);
    addPictures(left);
    left->addStretch(1);
    columns->addLayout(left);
    preview_ = new PagePreview("Image1");
    columns->addWidget(preview_, 1);
    body()->addLayout(columns);

    addButton("BotoCancelar", text::cancelar, Role::quiet, [this] { close(); });
    addButton("botoImprimir", text::imprimir, Role::main, [this] { print(); })->setFocus();

    showPicture();
    showPage();
    for (QButtonGroup* group : {orientation_, style_})
        platform::on(group, &QButtonGroup::idClicked, this, [this] { showPage(); });
    platform::on(place_, &QButtonGroup::idClicked, this, [this] { showPicture(); });
    platform::on(picture_, &QButtonGroup::idClicked, this, [this](int choice) { choosePicture(choice + 1); });
    for (QComboBox* box : {size_, lines_})
        platform::on(box, &QComboBox::currentTextChanged, this, [this] { showPage(); });
    resize(860, 660);
}

void FormImpresioGeneral::addPrinter(QBoxLayout* into)
{
    auto* grid = sheet(into, text::printer);
    printer_ = named(new QLabel(paper_.name()), "Text1");
    grid->addWidget(printer_, 0, 0);
    grid->setColumnStretch(0, 1);
    if (!paper_.hasPrinter())
        return;
    auto* choose = named(new platform::Button(text::configurarImpressora), "BotoConfigImpresora");
    platform::on(choose, &QPushButton::clicked, this, [this] { choosePrinter(); });
    grid->addWidget(choose, 0, 1);
    auto* hint
        = platform::as("quiet", named(new platform::Label(text::verifiquiImpressoraSeleccionadaEstigui), "Label1"));
    hint->setWordWrap(true);
    grid->addWidget(hint, 1, 0, 1, 2);
}

void FormImpresioGeneral::addPage(QBoxLayout* into)
{
    auto* grid = sheet(into, text::page);
    const auto add = [&](const QString& caption, QComboBox* box) {
        const int row = grid->rowCount();
        grid->addWidget(new platform::Label(caption.section(u':', 0, 0)), row, 0);
        grid->addWidget(box, row, 1);
        return box;
    };
    size_ = add(text::midaFont, numberBox("Combo1", numbers(4, 15)));
    size_->setEditText(platform::decimalText(options_.settings.fontSize, u','));
    lines_ = add(text::numeroDeLinies, numberBox("Combo3", numbers(45, 70)));
    lines_->setEditText(QString::number(options_.settings.linesPerPage));
    copies_ = new CopiesBox;
    add(text::numeroDeCopies, copies_);

    auto* pairs = new QHBoxLayout;
    into->addLayout(pairs);
    orientation_ = choices(sheet(pairs, text::orientacio), "Option1", {text::upright, text::across});
    orientation_->button(belongsAcross(listing_, options_.settings) ? 1 : 0)->setChecked(true);
    style_ = choices(sheet(pairs, text::estil), "Option3", {text::boldType, text::normalType});
    style_->button(options_.settings.bold ? 0 : 1)->setChecked(true);
}

void FormImpresioGeneral::addPictures(QBoxLayout* into)
{
    auto* grid = sheet(into, text::headerAndFooter);
    auto* places = new QGridLayout;
    auto* pictures = new QGridLayout;
    grid->addLayout(places, 0, 0, Qt::AlignTop);
    grid->addLayout(pictures, 0, 1);
    place_ = choices(places, {}, {text::capcalSuperior, text::peuDePagina});
    place_->button(0)->setObjectName("Option4");
    place_->button(1)->setObjectName("Option5");
    picture_ = choices(pictures, "Option2", {text::ambCapcal1, text::ambCapcal2, text::ambCapcal3, text::senseCapcal});
}

void FormImpresioGeneral::choosePrinter()
{
    if (const auto copies = paper_.choose(this)) {
        printer_->setText(paper_.name());
        copies_->setCopies(*copies);
    }
}

void FormImpresioGeneral::showPicture()
{
    const PrintSettings& settings = options_.settings;
    const int kind = place_->checkedId() == int(PagePlace::header) ? settings.header : settings.footer;
    picture_->button(kind - 1)->setChecked(true);
}

void FormImpresioGeneral::choosePicture(int kind)
{
    if (place_->checkedId() == int(PagePlace::header)) {
        options_.settings.header = kind;
    } else {
        options_.chooseFooter(kind);
        lines_->setEditText(QString::number(options_.settings.linesPerPage));
    }
    showPage();
}

bool FormImpresioGeneral::takeEntries()
{
    PrintSettings& settings = options_.settings;
    double lines = 0, copies = 0;
    const struct {
        QComboBox* box;
        double& value;
        double least;
        double most;
    } entries[] = {{size_, settings.fontSize, 3, 72}, {lines_, lines, 1, 200}, {copies_, copies, 1, CopiesBox::most}};
    for (const auto& entry : entries) {
        const double number = platform::parseDecimal(entry.box->currentText()).value_or(0);
        const QString fault = platform::faultOfEntry(
            platform::decimalText(number), platform::EntryKind::decimal, entry.least, entry.most);
        say(fault, entry.box);
        if (!fault.isEmpty())
            return false;
        entry.value = number;
    }
    settings.linesPerPage = int(lines);
    settings.copies = int(copies);
    settings.landscape = orientation_->checkedId() == 1;
    settings.bold = style_->checkedId() == 0;
    return true;
}

std::vector<Page> FormImpresioGeneral::pages() const
{
    return pagesOf(listing_, options_.settings);
}

void FormImpresioGeneral::showPage()
{
    const PrintSettings& settings = options_.settings;
    if (takeEntries())
        preview_->showPage(PagePainter(folders_, settings), pages().front(), settings.landscape);
}

void FormImpresioGeneral::print()
{
    if (!takeEntries() || (mayPrint_ && !mayPrint_(this)))
        return;
    const PrintSettings& settings = options_.settings;
    const PagePainter painter(folders_, settings);
    paper_.print(settings.landscape, settings.copies,
        [&, all = pages()](QPagedPaintDevice& device) { painter.paint(device, all, this); });
    options_.remember();
    close();
}

}
