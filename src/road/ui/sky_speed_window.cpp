#include "road/ui/sky_speed_window.h"

#include "capture/texts.h"
#include "common/texts.h"
#include "common/ui/leave_unstored.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "road/texts.h"

#include <QGridLayout>

namespace road {

using platform::as;
using platform::Command;
using platform::named;

SkySpeedWindow::SkySpeedWindow(
    std::shared_ptr<common::Race> race, std::function<racedata::Arrivals::Rows()> list, QWidget* opener)
    : Window("Frame7", opener)
    , race_(std::move(race))
    , list_(std::move(list))
{
    auto* heats = new QHBoxLayout;
    body()->addLayout(heats);
    for (const int heat : {0, 1})
        heats->addWidget(commands().radioButton(Command(platform::indexed("heat", heat),
            heat ? text::skySpeedSecondFour : text::skySpeedFirstFour,
            [this, heat] { showHeat(heat); }).ticked([this, heat] { return heat_ == heat; })));
    heats->addStretch();

    QGridLayout* grid = sheet(body(), text::classificacio);
    grid->setHorizontalSpacing(16);
    for (int each = 0; each < ridersOfHeat; ++each) {
        grid->addWidget(heads_[size_t(each)] = as("heading", new QLabel), 0, each + 1);
        addLine(grid, each);
    }
    addButton(Command("clear", text::borrar, [this] { clearTicks(); }), Role::aside);
    addButton(Command("leave", text::continuar, [this] { close(); }));
    addButton(Command("store", text::actualitzar, [this] { store(); }).when([this] {
        return !heatOf(riders_, heat_).empty();
    }),
        Role::main);
    showHeat(0);
}

void SkySpeedWindow::addLine(QGridLayout* grid, int row)
{
    Line& line = lines_[size_t(row)];
    line.rider = as("lines", named(new QLabel, "Label6", row));
    line.place = as("figure", named(new QLabel, "place", row));
    grid->addWidget(line.rider, row + 1, 0);
    for (int column = 0; QCheckBox * &tick : line.ticks) {
        tick = named(new QCheckBox, "tick", row * ridersOfHeat + column);
        grid->addWidget(tick, row + 1, column + 1);
        platform::on(tick, &QCheckBox::clicked, this, [this, &line, column] { line.place->setNum(placeOf(column)); });
        ++column;
    }
    grid->addWidget(line.place, row + 1, ridersOfHeat + 1);
}

void SkySpeedWindow::showHeat(int heat)
{
    heat_ = heat;
    riders_ = list_();
    const racedata::Arrivals::Rows ofHeat = heatOf(riders_, heat);
    setTitle((heat ? text::skySpeedSecondHeat : text::skySpeedClassificacio14).trimmed());
    for (size_t row = 0; row < lines_.size(); ++row) {
        const bool rides = row < ofHeat.size();
        heads_[row]->setNum(placeOf(int(row)));
        lines_[row].rider->setText(rides ? heatLine(*ofHeat[row]) : QString());
        lines_[row].place->setEnabled(rides);
        for (QCheckBox* tick : lines_[row].ticks)
            tick->setEnabled(rides);
    }
    clearTicks();
}

void SkySpeedWindow::clearTicks()
{
    for (int row = 0; const Line& line : lines_) {
        line.place->setNum(placeOf(row++));
        for (QCheckBox* tick : line.ticks)
            tick->setChecked(false);
    }
}

bool SkySpeedWindow::isMeant(const std::array<int, ridersOfHeat>& places)
{
    const QString sharing = sharingPlaces(riders_, heat_, places).join(", ");
    const QString timed = timedInHeat(riders_, heat_).join(", ");
    return (sharing.isEmpty()
               || platform::confirms(this, text::heatPlaceIsShared, {}, text::heatPlaceIsShared.with(sharing)))
        && (timed.isEmpty()
            || platform::confirmsLoss(this, text::heatTakesTimes, {}, text::heatTakesTimes.with(timed)));
}

void SkySpeedWindow::store()
{
    std::array<int, ridersOfHeat> places{};
    for (size_t row = 0; row < lines_.size(); ++row)
        places[row] = lines_[row].place->text().toInt();
    if (!isMeant(places))
        return;
    storeHeat(*race_, riders_, heat_, places);
    showHeat(heat_);
}

bool SkySpeedWindow::mayClose()
{
    const auto isTicked = [](const Line& line) { return std::ranges::any_of(line.ticks, &QCheckBox::isChecked); };
    return std::ranges::none_of(lines_, isTicked) || common::leavesUnstored(this);
}

}
