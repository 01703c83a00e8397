#include "screens/ui/display/race_display.h"

#include "capture/texts.h"
#include "platform/text/numbers.h"
#include "screens/display/arrivals.h"
#include "screens/shown_pictures.h"
#include "screens/texts.h"
#include "screens/ui/display/arrival_panel.h"
#include "screens/ui/frame/screen_list.h"
#include "screens/ui/frame/screen_picture.h"
#include "screens/ui/frame/stage.h"

#include <QBoxLayout>

#include <algorithm>

namespace screens {

using platform::numberOrNothing;

namespace {

constexpr ListId allLists[] = {ListId::race, ListId::general, ListId::groupRace, ListId::groupGeneral};

/// Colours of the race and of the general, and the other way round for the groups below them.
struct ColourScheme {
    const Colours& race;
    const Colours& general;
};
constexpr ColourScheme schemes[] = {
    {colours::maroon, colours::pale},
    {colours::pale, colours::maroon},
    {colours::navy, colours::pale},
};

void empty(QLayout* layout)
{
    while (QLayoutItem* item = layout->takeAt(0)) {
        if (QWidget* widget = item->widget())
            widget->hide();
        if (item->layout())
            empty(item->layout());
        delete item;
    }
}

/// Runs of a downhill are told apart by thousandths.
int digitsOf(const ShownRace& race)
{
    return race.at.serie > 0 ? 3 : 2;
}

Look lookFor(const RankedRace& shown, const RaceDisplay::Choices& choices)
{
    const auto& [race, lists] = shown;
    if (choices.withPhoto)
        return {{{lists.hasGeneral && choices.withArrivals ? ListId::general : ListId::race}}, ColumnSet::half, 1.2,
            false, 0};
    Look look = lookOf(race, lists, choices.layout);
    look.withLeaders = look.withLeaders && choices.withLeaders && !lists.leaders.empty();
    if (!choices.withArrivals)
        look.arrivals = 0;
    return look;
}

/// The first finisher of a group puts it among the others: the one on show stays.
int placeOf(const QString& title, const std::vector<ShownGroup>& groups, int before)
{
    const auto same = std::ranges::find(groups, title, &ShownGroup::title);
    return same != groups.end() ? int(same - groups.begin())
                                : std::clamp(before, 0, std::max(0, int(groups.size()) - 1));
}

int rowOf(const Riders& riders, int bib)
{
    const auto found
        = std::find_if(riders.begin(), riders.end(), [bib](const auto& rider) { return rider.dorsal == bib; });
    return found == riders.end() ? -1 : int(found - riders.begin());
}

}

RaceDisplay::RaceDisplay(Stage& stage, QBoxLayout& contents, const common::Folders& folders)
    : stage_(stage)
    , contents_(contents)
    , folders_(folders)
    , lists_{new ScreenList("DataGrid1"), new ScreenList("DataGrid3"), new ScreenList("DataGrid2"),
          new ScreenList("DataGrid4")}
    , leaders_(new ScreenList("List1"))
    , arrived_(new ArrivalPanel("Frame1", text::dosUltimsCorredorsEnArribar, text::temps, text::clasif1402))
    , expected_(new ArrivalPanel("Frame2", text::propersCorredorsAArribar, {}, {}))
    , logo_(new ScreenPicture("Image1", 74))
    , photo_(new ScreenPicture("Image2"))
{
    for (QWidget* part : std::initializer_list<QWidget*>{
             lists_[0], lists_[1], lists_[2], lists_[3], leaders_, arrived_, expected_, logo_, photo_}) {
        part->setParent(&stage);
        part->hide();
    }
}

void RaceDisplay::begin()
{
    race_.reset();
    races_.current = groups_.current = found_ = 0;
    for (ScreenList* each : {lists_[0], lists_[1], lists_[2], lists_[3], leaders_})
        each->showPage(0);
}

void RaceDisplay::show(std::shared_ptr<const RankedRace> race, const Choices& choices)
{
    const QString raceBefore = titleOf(ListId::race), groupBefore = titleOf(ListId::groupRace);
    race_ = std::move(race);
    choices_ = choices;
    races_.current = placeOf(raceBefore, race_->lists.races, races_.current);
    groups_.current = placeOf(groupBefore, race_->lists.groups, groups_.current);
    const bool hadLogo = !logo_->isEmpty();
    logo_->showFile(pathOf(folders_, Imatge::logo));
    if (const Look look = lookFor(*race_, choices);
        look != look_ || contents_.isEmpty() || hadLogo == logo_->isEmpty()) {
        look_ = look;
        arrange();
    }

    const ColourScheme& scheme = schemes[size_t(std::clamp(choices.colours, 0, int(std::size(schemes)) - 1))];
    list(ListId::race).setColours(scheme.race);
    list(ListId::general).setColours(scheme.general);
    list(ListId::groupRace).setColours(scheme.general);
    list(ListId::groupGeneral).setColours(scheme.race);
    leaders_->setColours(scheme.race);
    for (const auto& row : look_.rows)
        for (const ListId id : row)
            fillList(id);
    fillLeaders();
    fillArrived();
    showWantedRows();
}

void RaceDisplay::showWantedRows()
{
    for (const ListId id : {ListId::race, ListId::general})
        if (choices_.rows == Rows::last)
            list(id).showEnd();
        else if (choices_.rows == Rows::first)
            list(id).showPage(0);
}

void RaceDisplay::arrange()
{
    empty(&contents_);
    const bool isOneAboveTheOther = look_.rows.size() == 2 && look_.rows[0].size() == 1 && look_.rows[1].size() == 1;
    for (ScreenList* each : lists_)
        each->standInLineWith(nullptr);
    if (isOneAboveTheOther) {
        list(look_.rows[0][0]).standInLineWith(&list(look_.rows[1][0]));
        list(look_.rows[1][0]).standInLineWith(&list(look_.rows[0][0]));
    }
    for (const auto& row : look_.rows)
        addRow(row);
    if (look_.arrivals > 0)
        addArrivals();
    else if (!logo_->isEmpty())
        add(contents_, logo_);
}

void RaceDisplay::addRow(const std::vector<ListId>& row)
{
    auto* side = new QHBoxLayout;
    stage_.fit(side, {}, 24);
    for (const ListId id : row) {
        const bool hasThreeRuns = id == ListId::groupRace && race_->race.at.serie == 2;
        const int width = hasThreeRuns ? 3 : 2;
        list(id).setTypeSize(look_.typeSize);
        if (look_.withLeaders && id == ListId::groupRace) {
            auto* column = new QVBoxLayout;
            stage_.fit(column, {}, 12);
            add(*column, &list(id), 1);
            add(*column, leaders_);
            side->addLayout(column, width);
        } else {
            add(*side, &list(id), width);
        }
    }
    if (choices_.withPhoto && photo_->showFile(pathOf(folders_, Imatge::foto)))
        add(*side, photo_, 2);
    const bool isBelow = row.size() == 1 && row.front() == ListId::groupRace;
    contents_.addLayout(side, isBelow ? 1 : 2);
}

void RaceDisplay::addArrivals()
{
    auto* panels = new QHBoxLayout;
    stage_.fit(panels, {}, 24);
    for (ArrivalPanel* panel : {arrived_, expected_}) {
        auto* column = new QVBoxLayout;
        column->setSpacing(0);
        add(*column, panel);
        if (panel == arrived_ && !logo_->isEmpty())
            add(*column, logo_);
        column->addStretch(1);
        panels->addLayout(column, 1);
    }
    contents_.addLayout(panels);
}

void RaceDisplay::add(QBoxLayout& layout, QWidget* part, int stretch)
{
    layout.addWidget(part, stretch);
    part->show();
}

void RaceDisplay::fillList(ListId id)
{
    const Riders& riders = ridersOf(id);
    ScreenTable table = tableOf(riders, id, look_, race_->race, choices_.withArrivals);
    for (size_t row = 0; row < riders.size(); ++row)
        if (found_ > 0 && riders[row].dorsal == found_)
            table.rows[row].mark = ScreenRow::Mark::found;
    list(id).setHeading(headingOf(id), shownCount(riders));
    list(id).setTable(std::move(table));
}

void RaceDisplay::fillLeaders()
{
    const Riders& leaders = race_->lists.leaders;
    leaders_->setRows(std::min(int(leaders.size()), choices_.withArrivals ? 2 : 4));
    leaders_->setHeading(text::lidersDeCadaCategoria);
    leaders_->setTable(tableOfLeaders(leaders));
}

void RaceDisplay::fillArrived()
{
    std::vector<ArrivalPanel::Row> rows;
    for (const ArrivedRider& rider : arrivedRiders(race_->race, race_->lists))
        if (int(rows.size()) < look_.arrivals)
            rows.push_back({numberOrNothing(rider.dorsal), rider.name, rider.time,
                rider.fraction.left(digitsOf(race_->race)), numberOrNothing(rider.place)});
    arrived_->setRows(rows);
}

void RaceDisplay::showRunningTimes(std::optional<common::RaceTime> clock)
{
    if (!race_ || look_.arrivals == 0)
        return;
    using State = ArrivalPanel::Row::State;
    std::vector<ArrivalPanel::Row> rows;
    for (const ExpectedRider& rider : expectedRiders(race_->race, race_->lists, clock)) {
        if (int(rows.size()) == look_.arrivals)
            break;
        ArrivalPanel::Row row{numberOrNothing(rider.dorsal), rider.name, {}, {}, numberOrNothing(rider.place),
            rider.isLate ? State::late : State::onTheRoad};
        if (rider.running) {
            row.time = rider.running->text();
            row.fraction = rider.running->textWithThousandths().right(3).left(digitsOf(race_->race));
        }
        rows.push_back(row);
    }
    if (const Riders& ranked = race_->lists.races.front().race; !ranked.empty())
        rows.push_back({"1º", shownName(ranked.front()), ranked.front().tempsTotal, {}, {}, State::leader});
    expected_->setRows(rows);
}

const ShownGroup* RaceDisplay::shown(const Turn& turn) const
{
    if (!race_)
        return nullptr;
    const auto& all = race_->lists.*turn.all;
    return turn.current < int(all.size()) ? &all[size_t(turn.current)] : nullptr;
}

const ShownGroup* RaceDisplay::shownIn(ListId id) const
{
    return shown(id == races_.race || id == races_.general ? races_ : groups_);
}

bool RaceDisplay::shows(ListId id) const
{
    return std::ranges::any_of(look_.rows, [id](const auto& row) { return std::ranges::find(row, id) != row.end(); });
}

const Riders& RaceDisplay::ridersOf(ListId id) const
{
    static const Riders nobody;
    const ShownGroup* shown = shownIn(id);
    if (!shown)
        return nobody;
    return id == ListId::general || id == ListId::groupGeneral ? shown->general : shown->race;
}

QString RaceDisplay::titleOf(ListId id) const
{
    const ShownGroup* shown = shownIn(id);
    return shown ? shown->title : QString();
}

QString RaceDisplay::headingOf(ListId id) const
{
    QString title = titleOf(id);
    if (id == ListId::general && race_ && race_->race.race == 0 && race_->race.course > 0) // all ride together today
        title = nameOfCourse(race_->race.course);
    if (id == ListId::general || id == ListId::groupGeneral)
        return title.isEmpty() ? text::classificacioGeneral2171 : text::classificacioGeneral2171 + " · " + title;
    if (id == ListId::groupRace || !title.isEmpty())
        return title;
    if (race_ && race_->race.isTrack() && !choices_.event.isEmpty())
        return choices_.event;
    return race_ && race_->race.at.serie == 2 ? text::classificacioSegonaSerie : text::classificacioCursa2170;
}

void RaceDisplay::turnPage()
{
    if (!race_)
        return;
    turnPage(races_);
    turnPage(groups_);
    leaders_->turnPage();
}

void RaceDisplay::turnPage(Turn& turn)
{
    const bool turnsPages = &turn == &groups_ || choices_.rows == Rows::inTurn;
    const int count = int((race_->lists.*turn.all).size());
    const auto hasMore
        = [&](ListId id) { return turnsPages && list(id).isVisible() && list(id).page() + 1 < list(id).pages(); };
    if (count > 1 && !hasMore(turn.race) && !hasMore(turn.general)) {
        found_ = 0;
        show(turn, (turn.current + 1) % count);
        return;
    }
    // Alone each begins again by itself; else the shorter one waits.
    for (const ListId id : {turn.race, turn.general})
        if (turnsPages && (count == 1 || hasMore(id)))
            list(id).turnPage();
}

void RaceDisplay::show(Turn& turn, int next)
{
    if (!race_)
        return;
    turn.current = next;
    for (const ListId id : {turn.race, turn.general}) {
        fillList(id);
        list(id).showPage(0);
    }
    showWantedRows();
}

bool RaceDisplay::find(int bib)
{
    if (!race_)
        return false;
    found_ = bib;
    const auto& races = race_->lists.races;
    const auto& groups = race_->lists.groups;
    const auto race = std::ranges::find_if(races, [&](const ShownGroup& each) { return rowOf(each.race, bib) >= 0; });
    if (race != races.end())
        races_.current = int(race - races.begin());
    const Riders& riders = ridersOf(ListId::race);
    const int inRace = rowOf(riders, bib);
    // Who is lapped stands in no group's list, but has a group all the same.
    const auto own = std::find_if(groups.begin(), groups.end(), [&](const ShownGroup& group) {
        return rowOf(group.race, bib) >= 0
            || (inRace >= 0 && group.categories.contains(riders[size_t(inRace)].categoria));
    });
    if (own != groups.end())
        groups_.current = int(own - groups.begin());
    bool isThere = false;
    for (const ListId id : allLists) {
        fillList(id);
        if (const int row = rowOf(ridersOf(id), bib); row >= 0) {
            list(id).showRow(row);
            isThere = true;
        }
    }
    return isThere;
}

}
