#include "road/ui/arrival_grid.h"

#include "capture/texts.h"
#include "common/values/names.h"
#include "common/values/times.h"
#include "platform/text/numbers.h"
#include "platform/ui/boxes/enter_key.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "road/kind_rules.h"
#include "road/texts.h"
#include "sprints/texts.h"

#include <QKeyEvent>

namespace road {

using platform::Column;
using racedata::Finisher;

namespace {

using Row = FinishEntry::Row;
constexpr auto right = Qt::AlignRight;
constexpr auto left = Qt::AlignLeft;

Column<Row> words(const QString& title, int width, QString Finisher::*member)
{
    return {title, width, left, [member](const Row& row) { return (*row).*member; }};
}

Column<Row> figures(const QString& title, int width, int Finisher::*member)
{
    return {title, width, right, [member](const Row& row) { return QString::number((*row).*member); }};
}

Column<Row> times(const QString& title, QString Finisher::*member)
{
    return {title, 9, right, [member](const Row& row) { return (*row).*member; }};
}

bool isSet(const QString& time)
{
    return !time.isEmpty() && time != u"00:00:00";
}

/// The marks of those who take part in the race's own classifications, by their first letters.
void addMarks(std::vector<Column<Row>>& columns, const common::RegistreCursa& record)
{
    const struct {
        const QString& name;
        QString Finisher::*mark;
    } marks[] = {{record.nomClas1, &Finisher::clas1}, {record.nomClas2, &Finisher::clas2},
        {record.nomClas3, &Finisher::clas3}, {record.nomClas4, &Finisher::clas4}};
    for (const auto& mark : marks)
        if (mark.name.size() > 1)
            columns.push_back(explained(mark.name.mid(1), words(mark.name.mid(1, 1), 1, mark.mark)));
}

}

ArrivalGrid::ArrivalGrid()
    : Grid("DataGrid1")
    , rows_(std::vector<Column<Row>>())
{
    rows_.setLook([](const Row& row) {
        return row->retirat == racedata::Status::outsideLimit ? platform::looks::out : platform::CellLook();
    });
    setRows(&rows_);
    setSelectionMode(QAbstractItemView::SingleSelection);
    const auto select = [this](int row) {
        if (!displaying_)
            Q_EMIT selected(row);
    };
    connect(this, &Grid::currentRowChanged, this, select);
    connect(this, &QTableView::clicked, this, [select](const QModelIndex& cell) { select(cell.row()); });
}

std::vector<Column<Row>> ArrivalGrid::columnes(const FinishEntry& entry, const Layout& layout) const
{
    const common::RegistreCursa& record = entry.book().race().record();
    const common::RaceType type = entry.book().kind().type;
    const bool teams = rules::isRelay.holdsFor(type);
    const bool points = rules::withSprintsEntry.holdsFor(type);
    const Column<Row> name{text::cognomsNom, 0, left, [](const Row& r) { return common::shownName(*r); }};

    std::vector<Column<Row>> columns;
    if (narrow_)
        return {figures(text::dorsal, 0, &Finisher::dorsal)};
    if (entry.showsWithdrawn()) {
        columns = {figures(text::dorsal, 6, &Finisher::dorsal), name, words(text::categoria, 8, &Finisher::categoria),
            words(text::publicitat, 25, &Finisher::publicitat)};
        addMarks(columns, record);
        return columns;
    }
    columns = {explained(text::tipTied, words("E", 1, &Finisher::exequoArr)),
        explained<Row>(text::tipStatus, {"R", 1, left, [](const Row& row) { return letterOf(row->retirat); }}),
        explained(text::tipCup, words("C", 1, &Finisher::copa)), bold(figures(text::arrib, 5, &Finisher::arribada)),
        figures(text::dorsal, 6, &Finisher::dorsal)};
    if (!teams) {
        columns.push_back(name);
        columns.push_back(words(text::categoria, 8, &Finisher::categoria));
    }
    // Bonus and penalty take their room from the sponsor.
    const int sponsorWidth = 22 - 11 * (layout.bonuses + layout.penalties);
    if (teams || sponsorWidth > 0)
        columns.push_back(words(text::publicitat, teams ? 0 : sponsorWidth, &Finisher::publicitat));
    addMarks(columns, record);
    columns.push_back(figures(text::vts, 3, &Finisher::voltes));
    const bool inRuns = rules::isDownhill.holdsFor(entry.book().kind()); // the better one decides the places
    columns.push_back(bold(times(text::temps, inRuns ? &Finisher::tempsTotal : &Finisher::temps)));
    if (layout.bonuses)
        columns.push_back(times(text::bonificacio, &Finisher::bonifTemps));
    if (layout.penalties)
        columns.push_back(times(text::penalitzacio, &Finisher::penalTemps));
    if (points) {
        const auto& unit = rules::byPoints.holdsFor(type) ? text::pts : text::seg;
        columns.push_back(figures(unit, 4, &Finisher::puntos));
        columns.push_back(figures("1", 2, &Finisher::Pllocs));
        columns.push_back(figures("2", 2, &Finisher::Sllocs));
        return columns;
    }
    columns.push_back({text::cent, 4, right,
        [inRuns](const Row& r) { return common::hundredthsText(inRuns ? r->centesimesTotals : r->centesimes); }});
    columns.push_back({text::pts, 5, right, [](const Row& r) { return platform::decimalText(r->puntometro, u','); }});
    return columns;
}

void ArrivalGrid::display(const FinishEntry& entry)
{
    const auto quiet = qScopeGuard([this] { displaying_ = false; });
    displaying_ = true;
    auto rows = entry.rows();
    const auto isShown = [&](EntryMode mode, QString Finisher::*time) {
        return entry.mode() == mode || std::ranges::any_of(rows, [&](const Row& row) { return isSet((*row).*time); });
    };
    const Layout layout{isShown(EntryMode::bonus, &Finisher::bonifTemps),
        isShown(EntryMode::penalty, &Finisher::penalTemps), entry.showsWithdrawn(), narrow_, entry.book().kind().type};
    if (layout_ != layout) {
        rows_.setColumns(columnes(entry, layout));
        layout_ = layout;
    }
    if (rows != rows_.entries())
        rows_.show(std::move(rows));
    if (const int row = entry.currentRow(); row >= 0 && row != currentRow())
        goTo(row);
}

void ArrivalGrid::keyPressEvent(QKeyEvent* event)
{
    if (platform::isEnter(*event))
        Q_EMIT enterPressed(currentRow());
    else if (event->key() == Qt::Key_Delete)
        Q_EMIT deletePressed(currentRow());
    else
        Grid::keyPressEvent(event);
}

void ArrivalGrid::resizeEvent(QResizeEvent* event)
{
    Grid::resizeEvent(event);
    // A message that comes up below takes room; the last arrival stays in sight.
    scrollTo(currentIndex());
}

}
