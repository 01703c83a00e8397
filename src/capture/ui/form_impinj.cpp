#include "capture/ui/form_impinj.h"

#include "capture/texts.h"
#include "platform/text/numbers.h"
#include "platform/ui/boxes/entry_box.h"

#include <QGridLayout>
#include <QListWidget>

namespace capture {

using platform::as;
using platform::Command;
using platform::Emphasis;
using platform::Label;
using platform::named;
using platform::on;

namespace {

QString bibOf(const ListedRead& line)
{
    return platform::numberOrNothing(line.read.dorsal);
}

std::vector<platform::Column<ListedRead>> columnsOf(const ReadsView& view)
{
    const bool isOfRace = bool(view.empty);
    std::vector<platform::Column<ListedRead>> columns = {{text::orText, 5, Qt::AlignRight,
        [](const ListedRead& line) { return QString::number(line.number); }, Emphasis::small}};
    if (isOfRace)
        columns.push_back({text::dorsal, 6, Qt::AlignRight, bibOf, Emphasis::bold});
    else
        columns.push_back({text::chipCode, -24, Qt::AlignLeft, [](const ListedRead& line) { return line.read.xip; }});
    columns.insert(columns.end(),
        {{text::nom, isOfRace ? 0 : 20, Qt::AlignLeft, [](const ListedRead& line) { return line.name; }},
            {text::categoria, 8, Qt::AlignLeft, [](const ListedRead& line) { return line.categoria; }},
            {text::temps, 13, Qt::AlignRight, [](const ListedRead& line) { return line.read.temps; }, Emphasis::bold}});
    if (isOfRace)
        columns.push_back(
            {text::publicitat, 16, Qt::AlignLeft, [](const ListedRead& line) { return line.publicitat; }});
    return columns;
}

QListWidget* bibList(const QString& name)
{
    auto* list = as("lines", named(new QListWidget, name));
    list->setFixedWidth(150);
    return list;
}

void showBibs(const std::vector<int>& bibs, QListWidget* list, QLabel* count)
{
    list->clear();
    for (const int dorsal : bibs)
        list->addItem(QString::number(dorsal));
    count->setNum(int(bibs.size()));
}

}

FormImpinj::FormImpinj(ReadsView view, QWidget* opener)
    : Window("FormImpinj", opener)
    , view_(std::move(view))
    , rows_(columnsOf(view_))
    , list_(as("large", new platform::Grid("List1")))
    , count_(as("figure", named(new Label("0"), "Label4")))
    , found_(named(new Label, "Label2"))
    , report_(named(new QGroupBox(text::informeSortida), "Frame1"))
    , missingCount_(as("heading", named(new Label("0"), "Label8")))
    , notRegisteredCount_(as("heading", named(new Label("0"), "Label11")))
    , missing_(bibList("List4"))
    , notRegistered_(bibList("List5"))
{
    setTitle(view_.title, view_.detail);
    list_->setRows(&rows_);
    on(list_->selectionModel(), &QItemSelectionModel::selectionChanged, this, [this] { commands().refresh(); });

    auto* head = new QHBoxLayout;
    head->addWidget(as("caption", new Label(text::xipSCapturats)));
    head->addWidget(count_);
    head->addStretch(1);
    head->addWidget(found_);
    if (view_.empty) {
        bib_ = new platform::EntryBox("Text2", platform::EntryKind::digits, 5);
        bib_->setFixedWidth(90);
        on(bib_, &platform::EntryBox::entered, this, [this] { findBib(); });
        head->addWidget(as("caption", new Label(text::dorsal)));
        head->addWidget(bib_);
        bib_->setFocus();
    }
    on(list_, &QAbstractItemView::clicked, this, [this] { found_->clear(); });
    body()->addLayout(head);

    auto* halves = new QHBoxLayout;
    halves->addWidget(list_, 1);
    halves->addWidget(report_);
    body()->addLayout(halves, 1);
    layOutReport();
    addButtons();
    resize(1100, 640);
    fill();
}

void FormImpinj::layOutReport()
{
    auto* layout = new QGridLayout(report_);
    layout->addWidget(as("caption", named(new Label(text::faltenPerSortir), "Label6", 2)), 0, 0);
    layout->addWidget(as("caption", named(new Label(text::sortitsNoInscrits), "Label6", 1)), 0, 1);
    layout->addWidget(missingCount_, 1, 0);
    layout->addWidget(notRegisteredCount_, 1, 1);
    layout->addWidget(missing_, 2, 0);
    layout->addWidget(notRegistered_, 2, 1);
    layout->addWidget(commands().button(Command("Command8", text::hideReport, [this] { report_->hide(); })), 3, 1);
    report_->hide();
}

void FormImpinj::addButtons()
{
    const auto hasReads = [this] { return rows_.rowCount() > 0; };
    if (view_.empty)
        addButton(Command("Command2", text::clearReads, [this] { emptyTable(); }).when(hasReads), Role::danger);
    addButton(Command("Command4", text::sortir, [this] { close(); }));
    addButton(Command("Command1", text::actualitzar, [this] { fill(); }),
        view_.transfer || view_.registered ? Role::quiet : Role::main);
    if (view_.transfer)
        addButton(Command("Command3", text::transferir,
                      [this] {
                          std::vector<StoredRead> selected;
                          for (const int row : list_->selectedRows())
                              selected.push_back(rows_.at(row)->read);
                          report(view_.transfer(selected));
                      })
                      .when([this] { return !list_->selectedRows().empty(); }),
            Role::main);
    if (view_.registered)
        addButton(Command("Command3", text::comprobar, [this] { showReport(); }), Role::main);
}

void FormImpinj::fill()
{
    reader_.run(
        view_.read, [this](std::vector<ListedRead> reads) { display(std::move(reads)); },
        [this](const QString& failure) {
            display({});
            say(failure);
        });
}

void FormImpinj::display(std::vector<ListedRead> reads)
{
    rows_.show(std::move(reads));
    count_->setNum(rows_.rowCount());
    found_->clear();
    commands().refresh();
}

void FormImpinj::findBib()
{
    const QString typed = bib_->text();
    bib_->clear();
    // Behind the window, which leads on to the next control: the next bib is sought here too.
    QMetaObject::invokeMethod(bib_, qOverload<>(&QWidget::setFocus), Qt::QueuedConnection);
    if (typed.isEmpty() || rows_.rowCount() == 0)
        return;
    QItemSelection reads;
    for (int row = 0; row < rows_.rowCount(); ++row)
        if (bibOf(*rows_.at(row)) == typed)
            reads.select(rows_.index(row, 0), rows_.index(row, rows_.columnCount() - 1));
    list_->selectionModel()->select(reads, QItemSelectionModel::ClearAndSelect);
    if (!reads.isEmpty())
        list_->scrollTo(reads.first().topLeft());
    found_->setText(text::readsOfBib.with(typed, int(list_->selectedRows().size())));
}

void FormImpinj::showReport()
{
    std::vector<StoredRead> reads;
    for (const ListedRead& line : rows_.entries())
        reads.push_back(line.read);
    const StartReport report = startReport(reads, view_.registered());
    showBibs(report.missing, missing_, missingCount_);
    showBibs(report.notRegistered, notRegistered_, notRegisteredCount_);
    report_->show();
}

void FormImpinj::emptyTable()
{
    if (platform::confirmsLoss(this, text::compteEstaOpcioBorraraTaulaAdquisicio, text::borratDeTaules))
        view_.empty();
    fill();
}

}
