#include "mtb/ui/panels/pass_panel.h"

#include "capture/texts.h"
#include "common/ui/time_box.h"
#include "mtb/passes/corrections.h"
#include "mtb/race/rider_changes.h"
#include "mtb/texts.h"
#include "mtb/ui/console/pass_commands.h"
#include "platform/failure.h"
#include "platform/text/numbers.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/controls/figure.h"
#include "riders/texts.h"
#include "road/notices/bib_check.h"
#include "setup/texts.h"

#include <QApplication>
#include <QBoxLayout>
#include <QHeaderView>
#include <QMouseEvent>
#include <QScopedValueRollback>
#include <QTimer>

namespace mtb {

using platform::CellLook;
using platform::Emphasis;
using platform::numberOrNothing;
using platform::on;

namespace {

constexpr int placeColumn = 0;
constexpr int bibColumn = 1;
constexpr int timeColumn = 6;

const CellLook wrong{Qt::white, QColor(0xC62828)};
const CellLook orange{Qt::black, QColor(0xFFB066)};
const CellLook outOfOrder{Qt::black, QColor(0xC0C0FF)};
const CellLook firstRace{Qt::black, QColor(0xFFF176)};
const CellLook ofOtherRace{QColor(0x6B6B6B)};

CellLook lookOfRow(const PassRow& row)
{
    return row.otherRace > 0 ? ofOtherRace : row.isMarked() ? platform::looks::attention : CellLook();
}

/// Only the ends of long codes differ.
QString shownChip(const QString& code)
{
    constexpr int room = 12;
    return code.size() > room ? u'…' + code.right(room - 1) : code;
}

QString nameOf(const PassRow& row)
{
    if (row.otherRace == 0 && row.pass.kind() == DadesPas::Kind::unknownChip)
        return shownChip(row.pass.Nom);
    const QString name = QString(row.pass.Nom).replace(u',', ", ");
    if (row.furtherLap > 0)
        return text::furtherLapOf.with(row.furtherLap, name);
    return row.otherRace > 0 ? QString("%1  ·  %2 %3").arg(name, text::cursa.trimmed()).arg(row.otherRace) : name;
}

CellLook lookOfLaps(const PassRow& row)
{
    return row.withdrawn || row.pass.Voltes < 0 ? wrong : row.pass.Voltes > 0 ? orange : CellLook();
}

CellLook lookOfTime(const PassRow& row)
{
    return row.outOfOrder ? outOfOrder : lacksTime(row.pass) ? orange : CellLook();
}

}

PassPanel::PassPanel(Desk& desk)
    : desk_(desk)
    , heading_(platform::as("heading", new platform::Label(text::passosVolta)))
    , laps_(platform::withTip(text::elegirLaVoltaAnteriorAEditar, new platform::ChoiceBox("Combo2")))
    , passed_(new platform::Figure("Label16", text::pasVlt))
    , registered_(new platform::Figure("Label9(0)", text::inscrits))
    , sought_(searchBox("Text2", text::busquedaPerDorsal))
    , grid_(platform::as("large", new platform::Grid("MSFlexGrid1")))
{
    laps_->setFixedWidth(64);
    laps_->setFocusPolicy(Qt::TabFocus);
    auto* head = new QHBoxLayout;
    head->setSpacing(12);
    for (QWidget* each : std::initializer_list<QWidget*>{heading_, laps_, passed_, registered_})
        head->addWidget(each);
    head->addStretch(1);
    head->addWidget(sought_);
    auto* whole = new QVBoxLayout(this);
    whole->setContentsMargins({});
    whole->addLayout(head);
    whole->addWidget(grid_, 1);

    rows_.setLook([&desk](const PassRow& row) {
        const bool isDoubtful = std::ranges::count(desk.doubts.passes(), row.place, &DoubtfulPass::place) > 0;
        return isDoubtful ? platform::looks::attention : lookOfRow(row);
    });
    layOutColumns();
    grid_->setRows(&rows_);
    grid_->setSelectionMode(QAbstractItemView::SingleSelection);
    grid_->installEventFilter(this);
    grid_->viewport()->installEventFilter(this);
    desk.window.commands().setContextMenu(grid_, "Va");

    on(laps_, &QComboBox::activated, this, [this](int index) { viewLap(index + 1); });
    on(sought_, &BibBox::entered, this, [this] { search(); });
    on(grid_, &platform::Grid::currentRowChanged, this, [this](int row) {
        desk_.selected = {shownLap_, row + 1};
        // With the focus alone a list goes to its first row, and what the commands are about must be seen. It stays
        // where it is: a double click must not meet another row.
        if (row >= 0)
            grid_->selectionModel()->select(
                grid_->currentIndex(), QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
    });
    on(grid_, &platform::Grid::chosen, this, [this] { desk_.window.attempt([this] { openRiderOfPass(desk_); }); });
    on(grid_, &platform::Grid::editingEnded, this, [this] {
        editNext();
        // Not at once: a double click on another cell has to meet the row that was seen.
        QTimer::singleShot(QApplication::doubleClickInterval(), this, [this] {
            if (shownLap_ != lapToShow())
                omplirPassosVolta();
        });
    });
    on(&desk, &Desk::doubtsFound, this, [this] { grid_->viewport()->update(); });
    on(&desk, &Desk::passChosen, this, [this](Place place) { select(place); });
    on(&desk, &Desk::passInDoubt, this, [this](Place place) {
        select(place);
        grid_->setFocus();
    });
    on(&desk, &Desk::placeOpened, this, [this](Place place) {
        select(place);
        editsOnePlace_ = place.lap == shownLap_ && grid_->editCell(place.number - 1, bibColumn);
    });
    on(&desk.race, &LapRace::raceChosen, this, [this] { shownLap_ = 0; });
    on(&desk.race, &LapRace::settingsChanged, this, [this] { layOutColumns(); });
    on(&desk.race, &LapRace::passesChanged, this, [this] { omplirPassosVolta(); });
    omplirPassosVolta();
}

std::vector<platform::Column<PassRow>> PassPanel::columns()
{
    using R = const PassRow&;
    const bool thousandths = desk_.race.options().thousandths;
    const auto lookOfPlace = [this](R row) {
        return !desk_.race.timed().repeatedCategories ? CellLook() : row.pass.NumCursa == 1 ? firstRace : wrong;
    };
    return {
        {text::orText, 3, Qt::AlignRight, [](R row) { return QString::number(row.place.number); }, Emphasis::bold,
            lookOfPlace},
        {text::dorsal, 4, Qt::AlignRight, [](R row) { return numberOrNothing(row.pass.Dorsal); }, Emphasis::plain, {},
            editor(bibColumn)},
        {text::cognomsNom, 0, Qt::AlignLeft, nameOf},
        {text::clsCat, 3, Qt::AlignRight,
            [](R row) { return row.withdrawn ? QString("RET") : numberOrNothing(row.pass.ClasCat); }, Emphasis::small,
            [](R row) { return row.withdrawn || row.pass.Voltes < 0 ? wrong : CellLook(); }},
        {"V", 1, Qt::AlignRight,
            [](R row) {
                const bool known = !row.withdrawn && (row.pass.ClasCat > 0 || row.pass.Voltes != 0);
                return known ? QString::number(row.pass.Voltes) : QString();
            },
            Emphasis::small, lookOfLaps},
        {text::categ, 5, Qt::AlignLeft, [](R row) { return row.pass.Categoria; }, Emphasis::small},
        {text::temps, 7, Qt::AlignRight, [](R row) { return row.pass.Temps; }, Emphasis::bold, lookOfTime,
            editor(timeColumn)},
        {thousandths ? QString("Cent") : QString(text::dif1), 4, Qt::AlignRight,
            [thousandths](R row) {
                return thousandths ? QString::number(row.pass.Centesimes).rightJustified(3, u'0') : row.gap;
            }},
    };
}

void PassPanel::layOutColumns()
{
    if (std::exchange(shownThousandths_, desk_.race.options().thousandths) != desk_.race.options().thousandths)
        rows_.setColumns(columns());
}

platform::CellEditor<PassRow> PassPanel::editor(int column)
{
    const auto box = [this, column] {
        platform::EntryBox* made = column == timeColumn
            ? new common::TimeBox("Txtedit")
            : new platform::EntryBox("Txtedit", platform::EntryKind::digits, 4);
        made->installEventFilter(this);
        editedColumn_ = column;
        return made;
    };
    return {box, [this, column](const PassRow& row, const QString& typed) {
                desk_.race.readPassesAgain(); // Enter leads on in the list as it is now
                storeEdited(column, ChosenPass(row.place, &row.pass).in(desk_.race.book()), typed);
            }};
}

void PassPanel::storeEdited(int column, Place place, const QString& typed)
{
    const auto time = common::RaceTime::parse(typed);
    const bool leadsOn = leadsToNext(column, place, typed);
    if (column == bibColumn)
        setBib(desk_.race, place, typed.toInt());
    else if (time || typed.isEmpty())
        setTime(desk_.race, place, time);
    else if ((arriving_ = arrivingBib(typed)))
        return;
    else
        throw platform::Failure(text::passTimeIsNoTime.with(typed));
    const DadesPas* there = desk_.race.book().at(place);
    const bool hasMoved = column == bibColumn && (!there || there->Dorsal != typed.toInt()); // with its list
    nextEditedRow_ = leadsOn && !hasMoved ? place.number : rows_.rowCount();
    desk_.soon(Desk::Due::classificationWithCopies);
}

/// Times, and bibs that are missing, are typed row after row. Behind any other bib the operator looks at the riders
/// again: the next one's must not replace that of a pass. While nobody arrives, Enter over an unchanged bib leads on.
bool PassPanel::leadsToNext(int column, Place place, const QString& typed) const
{
    if (editsOnePlace_ || column != bibColumn)
        return !editsOnePlace_;
    const PassRow* edited = rows_.at(place.number - 1);
    const PassRow* next = rows_.at(place.number);
    const bool isUnchanged = edited && edited->pass.Dorsal == typed.toInt();
    return (isUnchanged && !ridersArrive()) || (next && next->pass.Dorsal == 0);
}

bool PassPanel::ridersArrive() const
{
    return desk_.race.clock().isRunning() && !desk_.race.showsEarlierLap();
}

/// Enter leads from time to time, and meanwhile riders arrive: what is too short for a time is the bib of one.
std::optional<int> PassPanel::arrivingBib(const QString& typed) const
{
    const LapRace& race = desk_.race;
    const QString digits = QString(typed).remove(u':');
    const int dorsal = digits.toInt();
    const bool isBib = digits.size() < 4 || (digits.size() == 4 && race.field().buscaCorredor(dorsal, shownLap_));
    return ridersArrive() && !staysInColumn_ && isBib && !digits.startsWith(u'0') ? std::optional(dorsal)
                                                                                  : std::nullopt;
}

/// Behind the last one, the next keys are passes again.
void PassPanel::editNext()
{
    editsOnePlace_ = false;
    if (const auto dorsal = std::exchange(arriving_, std::nullopt)) {
        Q_EMIT desk_.bibTyped(*dorsal);
        return;
    }
    const auto row = std::exchange(nextEditedRow_, std::nullopt);
    if (!row)
        return;
    grid_->goTo(*row);
    if (!grid_->editCell(*row, editedColumn_))
        Q_EMIT desk_.bibsWanted();
}

bool PassPanel::eventFilter(QObject* watched, QEvent* event)
{
    if (watched == grid_->viewport() && event->type() == QEvent::MouseButtonDblClick) {
        const QModelIndex cell = grid_->indexAt(static_cast<QMouseEvent*>(event)->pos());
        const bool isPlace = cell.isValid() && cell.column() == placeColumn;
        if (isPlace)
            desk_.window.attempt([this] { openDiploma(desk_); });
        return isPlace;
    }
    return event->type() == QEvent::KeyPress && takesKey(watched, static_cast<QKeyEvent*>(event)->key());
}

/// The latest pass stays in sight, also when the window first gets its size.
void PassPanel::resizeEvent(QResizeEvent*)
{
    if (grid_->currentRow() < 0)
        grid_->scrollToBottom();
}

bool PassPanel::takesKey(QObject* watched, int key)
{
    if (watched != grid_ && (key == Qt::Key_Up || key == Qt::Key_Down)) {
        const int row = grid_->currentRow() + (key == Qt::Key_Up ? -1 : 1);
        const QScopedValueRollback stays(staysInColumn_, true);
        if (grid_->storeEdited()) {
            grid_->goTo(row);
            grid_->editCell(grid_->currentRow(), editedColumn_);
        }
        return true;
    }
    if (watched != grid_ || grid_->isEditing() || (key != Qt::Key_Insert && key != Qt::Key_Delete))
        return false;
    desk_.window.attempt([&] { key == Qt::Key_Insert ? insertPlace(desk_) : deletePass(desk_); });
    return true;
}

/// A lap that a chip begins waits until the cell is closed in which a pass of the last one is being corrected.
int PassPanel::lapToShow() const
{
    const int lap = desk_.race.voltaVista();
    return shownLap_ > 0 && shownLap_ < lap && grid_->isEditing() ? shownLap_ : lap;
}

void PassPanel::omplirPassosVolta()
{
    const int lap = lapToShow();
    const bool otherLap = std::exchange(shownLap_, lap) != lap;
    const PassRow* selected = otherLap ? nullptr : rows_.at(grid_->currentRow());
    const int selectedRow = selected ? placeNow(desk_.race.book(), selected->place, selected->pass).number - 1 : -1;
    const int before = rows_.rowCount();
    auto passes = mtb::omplirPassosVolta(desk_.race, lap);
    otherLap ? rows_.showOther(std::move(passes)) : rows_.show(std::move(passes));
    // The list follows the new passes, unless the operator is at work in it.
    if (otherLap || (rows_.rowCount() > before && !grid_->hasFocus() && !grid_->isEditing())) {
        grid_->selectionModel()->clear();
        grid_->scrollToBottom();
    } else if (selectedRow != grid_->currentRow()) {
        selectedRow < 0 ? grid_->selectionModel()->clear() : grid_->goTo(selectedRow);
    }
    desk_.selected = {lap, grid_->currentRow() + 1};
    showHead();
}

void PassPanel::showHead()
{
    const LapRace& race = desk_.race;
    if (laps_->count() != race.voltaActual()) {
        QStringList numbers;
        for (int lap = 1; lap <= race.voltaActual(); ++lap)
            numbers.append(QString::number(lap));
        laps_->setChoices(numbers);
    }
    laps_->setCurrentIndex(shownLap_ - 1);
    laps_->setEnabled(race.voltaActual() > 1);
    passed_->setValue(passosInscrits(race.book().lap(shownLap_)));
    registered_->setValue(int(race.field().riders().size()));
    const bool isPast = shownLap_ < race.voltaActual();
    if (grid_->property("past").toBool() != isPast) {
        platform::setState(heading_, "past", isPast);
        platform::setState(grid_, "past", isPast);
        platform::setState(grid_->horizontalHeader(), "past", isPast);
    }
}

void PassPanel::viewLap(int lap)
{
    if (lap != shownLap_)
        shownLap_ = 0; // also when a cell of it is open
    desk_.race.viewLap(lap);
    desk_.window.say(desk_.race.showsEarlierLap() ? text::earlierLapIsShown.with(lap) : QString());
    if (!desk_.classification.view().isRanking())
        desk_.soon(Desk::Due::list);
    desk_.window.commands().refresh();
    Q_EMIT desk_.bibsWanted();
}

void PassPanel::select(Place place)
{
    if (place.lap == shownLap_)
        grid_->goTo(place.number - 1);
}

void PassPanel::search()
{
    const int dorsal = sought_->dorsal();
    const bool single = desk_.race.options().singleEntry;
    // Where one list holds all laps, Enter again finds the rider's next pass.
    sought_->selectAll();
    if (!single)
        sought_->clear();
    if (dorsal == 0)
        return;
    Q_EMIT desk_.bibSought(dorsal);
    const int place = buscaDorsalVolta(desk_.race.book().lap(shownLap_), dorsal, single ? desk_.selected.number : 0);
    if (place > 0) {
        desk_.answerSearch();
        return select({shownLap_, place});
    }
    desk_.answerSearch(desk_.race.field().buscaCorredor(dorsal, shownLap_)
            ? road::aboutBib(dorsal, text::estaInscritPeroNoHaArribat)
            : whyAbsent(desk_.race, dorsal));
}

}
