#include "results/ui/scoring/manual_points_window.h"

#include "capture/texts.h"
#include "common/texts.h"
#include "common/values/names.h"
#include "common/values/times.h"
#include "platform/failure.h"
#include "platform/text/numbers.h"
#include "platform/texts.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/grids/open_cell.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "setup/texts.h"

#include <QVBoxLayout>

namespace results {

using platform::Emphasis;
using platform::numberOrNothing;
using racedata::Rider;
using racedata::Team;

ManualPointsWindow::ManualPointsWindow(Of whom, ManualPoints& points, ByHand mode, QWidget* opener)
    : Window(whom == Of::riders ? "Frame2" : "Frame5", opener)
    , points_(points)
    , grid_(new platform::Grid(whom == Of::riders ? "MSFlexGrid1" : "MSFlexGrid2"))
{
    setTitle(
        whom == Of::riders ? text::adjudicacioManualPuntsGeneralIndividual : text::adjudicacioManualDePuntsAlsEquips);
    const QString explanation = mode == ByHand::everything ? text::opcioNomesDonaraCorredorPuntsManuals
                                                           : text::opcioSumaraPuntsManualsJaRepartits;
    if (whom == Of::riders)
        body()->addWidget(platform::named(new platform::Label(explanation), "Label9"));
    body()->addWidget(grid_, 1);
    whom == Of::riders ? listRiders() : listTeams();
    addButton({whom == Of::riders ? "Command2" : "Command6", text::continuar, [this] { close(); }}, Role::main);
    platform::on(grid_, &platform::Grid::chosen, this, [this](int row) { edit(row); });
    platform::on(grid_, &platform::Grid::editingEnded, this, [this] {
        if (const auto row = std::exchange(nextRow_, {}))
            edit(*row);
    });
    display();
    grid_->goTo(0);
    grid_->setFocus();
    resize(whom == Of::riders ? 1060 : 760, 640);
}

template <class Entry>
platform::Column<Entry> ManualPointsWindow::pointsColumn(std::vector<Entry>& all, platform::EntryKind kind)
{
    const auto box = [kind] {
        constexpr int longest = 8;
        return new platform::EntryBox("Txtedit", kind, longest);
    };
    const auto store = [this, &all](const Entry& edited, const QString& typed) {
        const auto points = typed.trimmed().isEmpty() ? 0.0 : platform::parseDecimal(typed);
        if (!points)
            throw platform::Failure(text::noNumber.with(typed));
        const QString tooMany = platform::faultOfEntry(
            typed, platform::EntryKind::signedDecimal, -ManualPoints::most, ManualPoints::most);
        if (!tooMany.isEmpty())
            throw platform::Failure(tooMany);
        const auto row = std::ranges::find(all, edited.id, &Entry::id);
        row->puntsAdicionals = *points;
        display();
        nextRow_ = int(row - all.begin()) + 1;
    };
    return {text::puntAd, 9, Qt::AlignRight,
        [](const Entry& entry) { return platform::decimalText(entry.puntsAdicionals, u','); }, Emphasis::bold, {},
        {box, store}};
}

void ManualPointsWindow::listRiders()
{
    using enum ManualPoints::Whom;
    riders_.setColumns({
        {text::cls, 5, Qt::AlignRight, [](const Rider& r) { return numberOrNothing(r.clasificacio); }},
        {text::dorsal, 7, Qt::AlignRight, [](const Rider& r) { return QString::number(r.dorsal); }},
        {text::cognomsNom, 0, Qt::AlignLeft, common::shownName<Rider>},
        {text::equip, 26, Qt::AlignLeft, [](const Rider& r) { return r.publicitat; }},
        {text::categ, 8, Qt::AlignLeft, [](const Rider& r) { return r.categoria; }},
        {text::temps, 10, Qt::AlignRight,
            [](const Rider& r) { return common::RaceTime::stored(r.tempsTotal) ? r.tempsTotal : QString(); }},
        pointsColumn(points_.riders, platform::EntryKind::signedDecimal),
    });
    grid_->setRows(&riders_);
    const QString arrived = text::classificats.trimmed(), entered = text::inscrits.trimmed();
    addChange("Command3(0)", arrived + " +1", text::suma1PuntTotsClassificats,
        [this] { points_.addToRiders(1, classified); });
    addChange("Command3(1)", arrived + " -1", text::resta1PuntTotsClassificats,
        [this] { points_.addToRiders(-1, classified); });
    addChange(
        "Command3(3)", entered + " +1", text::suma1PuntTotsInscrits, [this] { points_.addToRiders(1, everybody); });
    addChange(
        "Command3(4)", entered + " -1", text::resta1PuntTotsInscrits, [this] { points_.addToRiders(-1, everybody); });
    addChange("Command3(2)", text::normativaCopaTarvenca, text::puntSegonsDiferenciaSimple21,
        [this] { points_.applyCupRule(); });
}

void ManualPointsWindow::listTeams()
{
    teams_.setColumns({
        {text::clas, 5, Qt::AlignRight, [](const Team& team) { return numberOrNothing(team.clasificacio); }},
        {text::club, 0, Qt::AlignLeft, [](const Team& team) { return team.club; }},
        {text::equip, 28, Qt::AlignLeft, [](const Team& team) { return team.publicitat; }},
        pointsColumn(points_.teams, platform::EntryKind::digits),
    });
    grid_->setRows(&teams_);
    addChange("Command7(0)", "+1", text::suma1PuntTotsEquips, [this] { points_.addToTeams(1); });
    addChange("Command7(1)", "-1", text::resta1PuntTotsEquips, [this] { points_.addToTeams(-1); });
}

void ManualPointsWindow::addChange(
    const QString& name, const QString& caption, const QString& tip, std::function<void()> change)
{
    const auto work = [this, change = std::move(change)] {
        if (!platform::takesOpenCell(*grid_))
            return;
        grid_->setFocus(); // ends an editor that shows the former points
        change();
        display();
    };
    addButton(platform::Command(name, caption, work).withTip(tip), Role::aside);
}

void ManualPointsWindow::display()
{
    riders_.show(points_.riders);
    teams_.show(points_.teams);
}

bool ManualPointsWindow::mayClose()
{
    return platform::takesOpenCell(*grid_);
}

void ManualPointsWindow::edit(int row)
{
    if (row >= grid_->model()->rowCount())
        return;
    grid_->goTo(row);
    grid_->editCell(row, grid_->model()->columnCount() - 1);
}

}
