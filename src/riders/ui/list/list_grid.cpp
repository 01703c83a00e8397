#include "riders/ui/list/list_grid.h"

#include "common/ui/typed_ahead.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/windows/window.h"
#include "racedata/clubs/same_club.h"
#include "riders/texts.h"

#include <QComboBox>
#include <QHeaderView>
#include <QKeyEvent>
#include <QScreen>
#include <QScrollBar>

#include <algorithm>

namespace riders {

using platform::Column;

namespace {

const QColor clubGround("#FFF0B8");
const QColor filterGround("#EAF1FB");

QComboBox* choiceBox(const char* name, const std::vector<ColumnChoice>& choices, const QString& tip, QWidget* header)
{
    auto* box = platform::as("title", platform::named(new QComboBox(header), name));
    for (const ColumnChoice& choice : choices)
        box->addItem(choice.caption.trimmed());
    box->setToolTip(tip);
    box->setFocusPolicy(Qt::NoFocus);
    box->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    return box;
}

bool isIn(const std::vector<ColumnChoice>& choices, Col column)
{
    return std::any_of(choices.begin(), choices.end(), [&](const ColumnChoice& choice) {
        return std::find(choice.columns.begin(), choice.columns.end(), column) != choice.columns.end();
    });
}

}

ListGrid::ListGrid()
    : Grid("DataGrid1")
    , rows_(std::vector<Column<ListRow>>())
    , identity_(choiceBox(
          "ComboLlicencies", identityChoices(), text::seleccionarContingutColumnaLlicenciaDni, horizontalHeader()))
    , team_(choiceBox("ComboClubs", teamChoices(), text::seleccionarContingutColumnaClub, horizontalHeader()))
{
    rows_.setLook([this](const ListRow& rider) {
        const bool isOfClub = !club_.isEmpty() && racedata::sameClub(rider->club, club_);
        return platform::CellLook{.ground = isOfClub ? clubGround : filtered_ ? filterGround : QColor()};
    });
    constexpr int wideScreen = 1228;
    if (screen()->size().width() > wideScreen)
        platform::as("large", this);
    setRows(&rows_);
    horizontalHeader()->setMinimumHeight(identity_->sizeHint().height());
    connect(horizontalHeader(), &QHeaderView::sectionClicked, this, [this](int section) {
        if (section < int(columns_.size()))
            Q_EMIT titleClicked(columns_[size_t(section)]->column);
    });
    connect(horizontalHeader(), &QHeaderView::sectionResized, this, &ListGrid::placeChoices);
    connect(horizontalScrollBar(), &QScrollBar::valueChanged, this, &ListGrid::placeChoices);
    for (QComboBox* box : {identity_, team_}) {
        box->installEventFilter(this);
        connect(box, &QComboBox::activated, this,
            [this] { Q_EMIT viewChosen(identity_->currentIndex(), team_->currentIndex()); });
    }
}

/// A title sorts wherever it is clicked; only the arrow of a box opens its choices.
bool ListGrid::eventFilter(QObject* watched, QEvent* event)
{
    const auto* box = qobject_cast<QComboBox*>(watched);
    if (!box || (event->type() != QEvent::MouseButtonPress && event->type() != QEvent::MouseButtonDblClick))
        return Grid::eventFilter(watched, event);
    const QPoint place = static_cast<QMouseEvent*>(event)->position().toPoint();
    constexpr int arrow = 24;
    if (place.x() >= box->width() - arrow)
        return false;
    const int section = horizontalHeader()->logicalIndexAt(box->pos() + place);
    if (section >= 0 && section < int(columns_.size()))
        Q_EMIT titleClicked(columns_[size_t(section)]->column);
    return true;
}

void ListGrid::showColumns(const RiderList& list)
{
    const bool hasChoices = list.view().set == ColumnSet::format;
    std::vector<Column<ListRow>> columns;
    for (const ListColumn* column : list.columns()) {
        const bool isChosen
            = hasChoices && (isIn(identityChoices(), column->column) || isIn(teamChoices(), column->column));
        columns.push_back({isChosen ? QString() : titleOf(*column, list.setting()), column->width, column->side,
            [column](const ListRow& rider) { return cellText(*rider, *column); },
            column->column == Col::dorsal ? platform::Emphasis::bold : platform::Emphasis::plain});
        columns.back().tip = tipOf(*column, list.setting());
    }
    columns_ = list.columns();
    rows_.setColumns(std::move(columns));
    identity_->setVisible(hasChoices);
    team_->setVisible(hasChoices);
    identity_->setCurrentIndex(list.view().identity);
    team_->setCurrentIndex(list.view().team);
    placeChoices();
}

/// Each box stands over its columns, and leaves a strip where the title can be taken to make them wider.
void ListGrid::placeChoices()
{
    constexpr int strip = 22;
    const QHeaderView* header = horizontalHeader();
    const auto place = [&](QComboBox* box, const std::vector<ColumnChoice>& choices) {
        int left = -1, right = -1;
        for (int section = 0; section < int(columns_.size()); ++section)
            if (isIn(choices, columns_[size_t(section)]->column)) {
                left = left < 0 ? header->sectionViewportPosition(section) : left;
                right = header->sectionViewportPosition(section) + header->sectionSize(section);
            }
        box->setGeometry(left, 0, std::max(right - left - strip, 0), header->height() - 1);
    };
    place(identity_, identityChoices());
    place(team_, teamChoices());
}

void ListGrid::display(const RiderList& list, int rider)
{
    const bool goes = rider != 0;
    const int rowBefore = currentRow();
    if (!goes && current())
        rider = current()->id;
    filtered_ = list.activeFilter() != nullptr;
    if (list.columns() != columns_)
        showColumns(list);
    const bool moved = !std::ranges::equal(
        list.rows(), rows_.entries(), [](const ListRow& one, const ListRow& other) { return one->id == other->id; });
    rows_.show(list.rows());
    // A selection goes by rows, so it must not outlive the riders who stood in them.
    if (goes || moved || currentRow() < 0) {
        const int row = list.rowOf(rider);
        goTo(row >= 0 ? row : std::min(std::max(rowBefore, 0), rows_.rowCount() - 1));
    }
}

void ListGrid::markClub(const QString& club)
{
    club_ = club;
    viewport()->update();
}

ListRow ListGrid::current() const
{
    const ListRow* row = rows_.at(currentRow());
    return row ? *row : nullptr;
}

ListRows ListGrid::selected() const
{
    ListRows riders;
    for (const int row : selectedRows())
        riders.push_back(*rows_.at(row));
    return riders;
}

void ListGrid::keyPressEvent(QKeyEvent* event)
{
    const QString typed = event->text();
    const bool plain = !(event->modifiers() & (Qt::ControlModifier | Qt::AltModifier));
    if (platform::isEnter(*event))
        Q_EMIT enterPressed();
    else if (event->key() == Qt::Key_Delete)
        Q_EMIT deletePressed();
    else if (event->key() == Qt::Key_Home)
        goTo(0);
    else if (event->key() == Qt::Key_End)
        goTo(rows_.rowCount() - 1);
    else if (plain && typed.size() == 1 && typed[0].isLetter())
        Q_EMIT letterTyped(typed[0]);
    else if (common::isFigure(*event))
        event->ignore(); // the window's
    else
        Grid::keyPressEvent(event);
}

void ListGrid::resizeEvent(QResizeEvent* event)
{
    Grid::resizeEvent(event);
    placeChoices();
}

}
