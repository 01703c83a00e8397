#include "results/ui/result_grids.h"

#include "common/office/list_format.h"
#include "platform/ui/commands/handlers.h"

#include <QApplication>
#include <QClipboard>
#include <QSignalBlocker>

namespace results {

using platform::CellLook;
using racedata::Rider;

namespace {

const CellLook partOfTheRace{QColor(0, 0, 128), QColor(192, 255, 255)};

CellLook usualLookOf(const common::Installation& installation)
{
    const int ink = common::readListFormat(installation.folders()).ink;
    return {QColor(ink & 0xFF, ink >> 8 & 0xFF, ink >> 16 & 0xFF), QColor(installation.edition().tint)};
}

}

ResultGrids::ResultGrids(const common::Installation& installation, std::function<void(const Rider&)> chosen)
    : usualLook_(usualLookOf(installation))
    , riderGrid_(new platform::Grid("DataGrid1"))
    , teamGrid_(new platform::Grid("DataGrid2"))
{
    riderGrid_->setRows(&riders_);
    teamGrid_->setRows(&teams_);
    addWidget(riderGrid_);
    addWidget(teamGrid_);
    platform::on(riderGrid_, &platform::Grid::chosen, this, [this, chosen](int row) {
        if (const Rider* rider = riders_.at(row))
            chosen(*rider);
    });
    // For whoever works out times in another program meanwhile.
    const auto copyTime = [this] {
        if (const Rider* rider = riders_.at(riderGrid_->currentRow()))
            QApplication::clipboard()->setText(rider->temps);
    };
    platform::on(riderGrid_, &platform::Grid::currentRowChanged, this, copyTime);
    platform::on(riderGrid_, &platform::Grid::clicked, this, copyTime);
}

CellLook ResultGrids::lookOf(const ShownResults& shown) const
{
    const bool whole = shown.list().kind == ResultKind::general && shown.isWhole();
    return whole ? usualLook_ : partOfTheRace;
}

void ResultGrids::display(const ShownResults& shown)
{
    const QSignalBlocker untilSomebodyIsChosen(riderGrid_); // what the official has copied stays
    if (shown.isOfTeams()) {
        teams_.setColumns(teamColumns(shown.race(), shown.list()));
        teams_.show(shown.teams());
        setCurrentWidget(teamGrid_);
    } else {
        riders_.setLook([look = lookOf(shown)](const Rider& rider) {
            const bool late = rider.retirat == racedata::Status::outsideLimit;
            return late ? CellLook{platform::looks::out.ink, Qt::white} : look;
        });
        riders_.setColumns(riderColumns(shown.race(), shown.list(), ColumnView::ofList));
        riders_.show(shown.riders());
        setCurrentWidget(riderGrid_);
    }
    goToFirst();
}

void ResultGrids::setView(const ShownResults& shown, ColumnView view)
{
    const QSignalBlocker untilSomebodyIsChosen(riderGrid_);
    const int row = riderGrid_->currentRow();
    riders_.setColumns(riderColumns(shown.race(), shown.list(), view));
    riderGrid_->goTo(row);
}

bool ResultGrids::goToBib(int bib)
{
    const auto& shown = riders_.entries();
    const auto found
        = std::find_if(shown.begin(), shown.end(), [&](const Rider& rider) { return rider.dorsal == bib; });
    if (found != shown.end())
        goTo(int(found - shown.begin()));
    return found != shown.end();
}

void ResultGrids::goTo(int row)
{
    grid().goTo(row);
    Q_EMIT grid().currentRowChanged(row); // whoever looks for the current one has chosen him too
    grid().setFocus();
}

}
