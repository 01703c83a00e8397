#include "riders/rider_list.h"

#include "common/names.h"
#include "common/race_folder.h"
#include "platform/numbers.h"
#include "printing/texts.h"
#include "racedata/copies.h"
#include "racedata/race_categories.h"
#include "riders/texts.h"

#include <algorithm>

namespace riders {

using common::CategorySet;
using racedata::Condition;

namespace {

/// What the window says of the current rider, and what his commands need.
const QStringList alwaysRead
    = {"dorsal", "cognom1", "cognom2", "nom", "categoria", "llicencia", "DNI", "codiUCI", "club", "publicitat"};

/// Those open to the kind of race. A race whose database has none takes over the masters' categories.
CategorySet categoriesOf(common::Race& race)
{
    const QString kind = race.record().categoriaCursa;
    CategorySet categories = racedata::zuzazivCategories(race.database(), kind);
    if (!categories.isEmpty())
        return categories;
    const racedata::Masters masters(race.installation());
    platform::Transaction transaction(race.database());
    racedata::copiaCategories(masters.database(), transaction);
    transaction.commit();
    return racedata::zuzazivCategories(race.database(), kind);
}

}

const std::vector<ListSearch>& listSearches()
{
    static const std::vector<ListSearch> searches = {
        {text::dorsal, Col::dorsal, "dorsal"},
        {text::cognoms, Col::nomCognom, "cognom1"},
        {text::uciId, Col::llicencia, "llicencia"},
        {text::numero, Col::DNI, "DNI"},
        {text::codiUci, Col::codiUCI, "codiUCI"},
        {text::club, Col::club, "club"},
        {text::publicitat, Col::publicitat, "publicitat"},
    };
    return searches;
}

RiderList::RiderList(std::shared_ptr<common::Race> race, const racedata::MasterChoice& master)
    : table_(race)
    , order_(&byDorsal(race->kind()))
{
    refreshSetting(master);
    // Riders who say in which race they ride are listed race by race.
    if (races_.size() > 1 && races_[1].numCursa)
        race_ = 1;
    refresh();
}

RiderList::RiderList(RiderTable holders, const racedata::MasterChoice& master, const CategorySet& categories)
    : table_(std::move(holders))
    , setting_(ListSetting::ofMaster(master))
    , whole_(categories)
    , races_(listRaces(setting_, whole_, {}))
    , order_(orderOf(Col::nomCognom))
{
    refresh();
}

void RiderList::refreshSetting(const racedata::MasterChoice& master)
{
    common::Race& race = *table_.race();
    setting_ = ListSetting::of(race, master);
    whole_ = categoriesOf(race);
    races_ = listRaces(setting_, whole_, codiCombinacio(race));
    race_ = std::min(race_, races_.size() - 1);
}

Condition RiderList::listed() const
{
    Condition listed = Condition::categories(categories());
    if (race().numCursa)
        listed = listed && Condition{"numCursa=?", {*race().numCursa}};
    else if (race().number > 0 && categories().isEmpty())
        listed = {"0", {}};
    if (!filter_)
        return listed;
    // Its own categories take the place of the list's, the chosen race stays.
    if (filter_->wholeTable)
        listed = race().numCursa ? Condition{"numCursa=?", {*race().numCursa}} : Condition();
    return listed && filtered_;
}

QStringList RiderList::neededFields() const
{
    QStringList fields = alwaysRead + fieldsOf(*order_);
    for (const ListColumn* column : columns())
        fields += QString(column->fields).split(u',');
    fields.removeDuplicates();
    return fields;
}

ListRows RiderList::read(const Condition& condition) const
{
    const auto columns = racedata::columnsNamed<ListedRider>(fields_);
    return table_.database().read(racedata::selectStatement(table_.name(), columns) + condition.where(),
        condition.values, [&](const platform::Row& row) -> ListRow {
            const auto rider = std::make_shared<ListedRider>();
            racedata::takeRow(row, columns, *rider);
            return rider;
        });
}

void RiderList::refresh()
{
    fields_ = neededFields();
    rows_ = read(listed());
    ordena(rows_, *order_, direction_);
}

void RiderList::refreshRider(int id)
{
    std::erase_if(rows_, [&](const ListRow& rider) { return rider->id == id; });
    for (const ListRow& rider : read(listed() && Condition::rider(id)))
        insereix(rows_, rider, *order_, direction_);
}

void RiderList::provide()
{
    for (const QString& field : neededFields())
        if (!fields_.contains(field))
            return refresh();
}

int RiderList::rowOf(int id) const
{
    const auto row = std::find_if(rows_.begin(), rows_.end(), [&](const ListRow& rider) { return rider->id == id; });
    return row == rows_.end() ? -1 : int(row - rows_.begin());
}

void RiderList::showRace(int number)
{
    for (size_t place = 0; place < races_.size(); ++place)
        if (races_[place].number == number)
            race_ = place;
    refresh();
}

void RiderList::showCategories(const CategorySet& categories)
{
    whole_ = categories;
    races_ = listRaces(setting_, whole_, {});
    race_ = 0;
    refresh();
}

void RiderList::filter(const ListFilter& filter, const FilterChoice& choice)
{
    endFilter();
    FilterChoice whole = choice;
    if (!whole.raceDay.isValid())
        whole.raceDay = common::parseDate(setting_.record.dataCursa).value_or(QDate::currentDate());
    filter_ = &filter;
    filtered_ = conditionOf(filter, whole, table_.name());
    filterText_ = shownText(filter, whole, setting_);
    viewBefore_ = view_;
    if (filter.columns)
        view_.set = *filter.columns;
    order_ = filter.order->column == Col::dorsal ? &byDorsal(setting_.kind) : filter.order;
    direction_ = Direction::up;
    sorted_ = true;
    refresh();
}

void RiderList::endFilter()
{
    if (!filter_)
        return;
    if (filter_->columns)
        view_ = viewBefore_;
    filter_ = nullptr;
    filterText_.clear();
    order_ = setting_.isRace() ? &byDorsal(setting_.kind) : orderOf(Col::nomCognom);
    direction_ = Direction::up;
    refresh();
}

void RiderList::sort(const ListOrder& order, Direction direction)
{
    order_ = &order;
    direction_ = direction;
    sorted_ = &order != &unsorted();
    provide();
    ordena(rows_, *order_, direction_);
}

bool RiderList::sortBy(Col column)
{
    const ListOrder* order = column == Col::dorsal ? &byDorsal(setting_.kind) : orderOf(column);
    if (!order)
        return false;
    const bool turns = column == Col::orden && order == order_ && direction_ == Direction::up;
    sort(*order, turns ? Direction::down : Direction::up);
    return true;
}

void RiderList::setSorted(bool sorted)
{
    sort(sorted ? byDorsal(setting_.kind) : unsorted());
}

std::optional<int> RiderList::search(const ListSearch& search, const QString& text)
{
    const bool isBib = search.column == Col::dorsal;
    const auto bib = platform::parseWhole(text);
    const QString key = common::nameKey(text.trimmed());
    if (key.isEmpty() || (isBib && !bib))
        return {};
    const auto member = racedata::findColumn<ListedRider>(search.field)->member;
    const auto fits = [&](const ListRow& rider) {
        return isBib ? rider->dorsal == *bib
                     : common::nameKey((*rider).*std::get<QString ListedRider::*>(member)).contains(key);
    };
    if (std::none_of(rows_.begin(), rows_.end(), fits))
        return {};
    sortBy(search.column);
    return int(std::find_if(rows_.begin(), rows_.end(), fits) - rows_.begin());
}

int RiderList::goToLetter(QChar letter)
{
    const QString key = common::nameKey(letter);
    sortBy(Col::nomCognom);
    const auto found = std::find_if(rows_.begin(), rows_.end(),
        [&](const ListRow& rider) { return common::nameKey(rider->cognom1.left(1)).startsWith(key); });
    return found == rows_.end() ? int(rows_.size()) - 1 : int(found - rows_.begin());
}

void RiderList::setView(const ColumnView& view)
{
    view_ = view;
    provide();
}

}
