#include "timetrial/ui/start_list_grid.h"

#include "capture/texts.h"
#include "platform/ui/windows/window.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "timetrial/texts.h"

#include <QApplication>
#include <QScopedValueRollback>

#include <algorithm>

namespace timetrial {

using platform::CellLook;
using platform::Emphasis;
namespace looks = platform::looks;

namespace {

std::vector<platform::Column<Row>> columnsFor(const Trial& trial)
{
    static constexpr platform::Text passes[]
        = {text::tempsArribada, text::pasInter1, text::pasInter2, text::pasInter3, text::pasInter4};
    static constexpr platform::Text times[]
        = {text::tempsReal, text::temps1Inter, text::temps2Inter, text::temps3Inter, text::temps4Inter};
    constexpr auto left = Qt::AlignLeft;
    constexpr auto right = Qt::AlignRight;
    const racedata::TimingPoint at = trial.at();
    const int width = trial.keepsThousandths() ? 11 : 10;

    std::vector<platform::Column<Row>> columns = {
        {text::orText, 3, right, [at](const Row& r) { return QString::number(r->order(at.serie)); }, Emphasis::small},
        {text::dorsal, 4, right, [](const Row& r) { return QString::number(r->dorsal); }, Emphasis::bold},
        {trial.isOfTeams() ? text::equip : text::cognomsNom, -13, left, [](const Row& r) { return r->name(); }},
    };
    if (!trial.isOfTeams()) {
        columns.push_back({text::equip, -4, left, [](const Row& r) { return r->publicitat; }, Emphasis::small});
        columns.push_back({text::categ, 6, left, [](const Row& r) { return r->categoria; }, Emphasis::small});
    }
    if (!trial.track()) {
        columns.push_back(
            {text::tempSortida, width, right, [&trial, at](const Row& r) { return trial.shown(r->start(at.serie)); },
                Emphasis::plain, [at](const Row& r) { return r->hasStarted(at.serie) ? looks::done : CellLook(); }});
        columns.push_back(
            {passes[at.point], width, right, [&trial, at](const Row& r) { return trial.shown(r->arrival(at)); }});
    }
    if (!trial.track() || !trial.track()->hasOnlyStartOrder())
        columns.push_back({times[at.point], width, right,
            [&trial, at](const Row& r) { return trial.shown(r->time(at)); }, Emphasis::bold});
    return columns;
}

}

StartListGrid::StartListGrid(const Trial& trial)
    : Grid("MSFlexGrid1")
    , trial_(trial)
    , rows_({})
{
    platform::as("large", this);
    rows_.setLook([&trial](const Row& row) {
        if (row->time(trial.at()))
            return looks::done;
        if (row->arrival(trial.at()))
            return looks::attention;
        return row->retirat == racedata::Status::withdrawn ? looks::out : CellLook();
    });
    setRows(&rows_);
    setSelectionMode(QAbstractItemView::SingleSelection);

    platform::on(selectionModel(), &QItemSelectionModel::selectionChanged, this, [this] {
        if (isMoving_)
            return;
        const std::vector<int> rows = selectedRows();
        const Row starter = rows.empty() ? nullptr : *rows_.at(rows.front());
        selectedId_ = starter ? starter->id : 0;
        // The right button only says whom its menu is about: the bib that waits for its time stays.
        if (starter && !(QApplication::mouseButtons() & Qt::RightButton))
            Q_EMIT picked(starter);
    });
}

void StartListGrid::display()
{
    const QScopedValueRollback moving(isMoving_, true);
    const bool hasOtherColumns = std::exchange(columnsOf_, trial_.at()) != trial_.at();
    if (hasOtherColumns)
        rows_.setColumns(columnsFor(trial_));
    rows_.show(trial_.startList());

    const Row* current = rows_.at(currentRow());
    if (const Row starter = selected(); !starter)
        clearSelection();
    else if (!current || (*current)->id != selectedId_)
        select(*starter);
}

Row StartListGrid::selected() const
{
    const auto& rows = rows_.entries();
    const auto found
        = std::find_if(rows.begin(), rows.end(), [this](const Row& row) { return row->id == selectedId_; });
    return found == rows.end() ? nullptr : *found;
}

void StartListGrid::select(const Starter& starter)
{
    const QScopedValueRollback moving(isMoving_, true);
    selectedId_ = starter.id;
    const auto& rows = rows_.entries();
    const int row = int(std::find(rows.begin(), rows.end(), selected()) - rows.begin());
    // Those who started around him come next, so they are to be seen too.
    if (const QModelIndex cell = rows_.index(row, 0); !viewport()->rect().contains(visualRect(cell)))
        scrollTo(cell, PositionAtCenter);
    goTo(row);
}

}
