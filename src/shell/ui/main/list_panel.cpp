#include "shell/ui/main/list_panel.h"

#include "platform/files/paths.h"
#include "platform/ui/windows/window.h"
#include "shell/texts.h"

#include <QEvent>
#include <QGridLayout>
#include <QGroupBox>
#include <QHeaderView>
#include <QPushButton>

#include <algorithm>

namespace shell {

using platform::as;
using platform::named;

ListPanel::ListPanel()
    : rows_({
        {{}, 8, Qt::AlignLeft, [](const Entry& entry) { return entry.mark; }},
        {{}, 0, Qt::AlignLeft, [](const Entry& entry) { return entry.title; }},
    })
    , grid_(new platform::Grid("Dir1"))
    , backButton_(named(new QPushButton(QIcon(":/pictures/previous.svg"), {}), "backButton"))
    , newButton_(as("main", named(new QPushButton, "Command2")))
    , unpackButton_(named(new platform::Button(text::descomprimirCursa), "Command5"))
{
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    QGridLayout* sheet = platform::Window::sheet(layout, {}, 1);
    sheet_ = qobject_cast<QGroupBox*>(sheet->parentWidget());
    grid_->setRows(&rows_);
    grid_->horizontalHeader()->hide();
    grid_->setSelectionMode(QAbstractItemView::SingleSelection);
    grid_->viewport()->installEventFilter(this);
    backButton_->installEventFilter(this); // it appears under a double click on the first series
    rows_.setLook([this](const Entry& entry) {
        return platform::CellLook{.ground = entry.name == chosen_ ? QColor("#D5E4F8") : QColor()};
    });
    newButton_->setToolTip(text::crearCursaNovaFinalDirectoriSeleccionat);
    unpackButton_->setToolTip(text::descomprimirCursaComprimidaAnteriorment);

    sheet->addWidget(backButton_, 0, 0, 1, 3, Qt::AlignLeft);
    sheet->addWidget(grid_, 1, 0, 1, 3);
    sheet->addWidget(newButton_, 2, 0);
    sheet->addWidget(unpackButton_, 2, 1);
    sheet->setColumnStretch(2, 1);

    platform::on(grid_, &platform::Grid::chosen, this, [this](int row) { choose(row); });
    platform::on(grid_, &platform::Grid::clicked, this, [this](const QModelIndex& cell) { choose(cell.row()); });
    platform::on(backButton_, &QPushButton::clicked, this, [this] { Q_EMIT back(); });
}

void ListPanel::show(const Place& place, std::vector<Entry> entries, const QString& chosen)
{
    // A new choice is gone to; else the operator stays where he is.
    const Entry* const current = rows_.at(grid_->currentRow());
    const QString wanted = chosen != chosen_ || !current ? chosen : current->name;
    const bool wasSelected = grid_->selectionModel()->hasSelection() && chosen_.isEmpty();
    chosen_ = chosen;
    sheet_->setTitle(platform::nameOf(place.folder));
    backButton_->setText(place.nomCarpetaLlista());
    backButton_->setVisible(place.isInSeries());
    newButton_->setText(place.isInSeries() ? text::cursaNova : raceLists()[size_t(place.list)].newEntry);
    const auto found = std::find_if(entries.begin(), entries.end(), [&](const Entry& e) { return e.name == wanted; });
    const int row = found == entries.end() ? -1 : int(found - entries.begin());
    rows_.show(std::move(entries));
    grid_->setCurrentIndex({});
    grid_->goTo(row);
    if (chosen.isEmpty() && !wasSelected)
        grid_->clearSelection();
}

void ListPanel::takeFocus()
{
    // The cursor begins at the first entry, but it is not drawn as if it were chosen.
    if (grid_->currentRow() < 0)
        grid_->selectionModel()->setCurrentIndex(rows_.index(0, 1), QItemSelectionModel::NoUpdate);
    grid_->setFocus();
}

void ListPanel::choose(int row)
{
    if (const Entry* entry = rows_.at(row))
        Q_EMIT chosen(QString(entry->name));
}

bool ListPanel::eventFilter(QObject* watched, QEvent* event)
{
    switch (event->type()) {
    case QEvent::MouseButtonPress:
        secondClick_ = false;
        break;
    case QEvent::MouseButtonDblClick:
        secondClick_ = true;
        return true;
    case QEvent::MouseButtonRelease:
        if (secondClick_)
            return true;
        break;
    default:
        break;
    }
    return QWidget::eventFilter(watched, event);
}

}
