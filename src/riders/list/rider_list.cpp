#include "riders/list/rider_list.h"

#include "capture/texts.h"
#include "common/values/names.h"
#include "platform/failure.h"
#include "platform/text/numbers.h"
#include "racedata/bibs/bib_rules.h"
#include "racedata/categories/admitted_categories.h"
#include "racedata/copies.h"
#include "racedata/entries/find_rider.h"
#include "racedata/entries/handed_entries.h"
#include "racedata/entries/identities.h"
#include "racedata/entries/transponders.h"
#include "racedata/event_race.h"
#include "racedata/laps/lap_setup.h"
#include "racedata/masters/licence_files.h"
#include "riders/kind_rules.h"
#include "riders/texts.h"

#include <algorithm>

namespace riders {

using common::CategorySet;

namespace {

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

using KeyOf = QString (*)(const QString&);

std::function<bool(const ListRow&)> whoFits(
    const ListSearch& search, const QString& text, KeyOf keyOfWords = common::searchKey)
{
    const int bib = platform::parseWhole(text).value_or(0);
    if (!search.field)
        return [bib](const ListRow& rider) { return bib > 0 && rider->dorsal == bib; };
    if (search.column == Col::nomCognom)
        return [keyOfWords, sought = text.trimmed()](const ListRow& rider) {
            return !sought.isEmpty() && common::hasSurname(*rider, sought, keyOfWords);
        };
    const KeyOf keyOf = search.column == Col::DNI ? racedata::plainIdentity : keyOfWords;
    return [&search, keyOf, key = keyOf(text.trimmed())](
               const ListRow& rider) { return !key.isEmpty() && keyOf((*rider).*search.field).contains(key); };
}

}

const std::vector<ListSearch>& listSearches()
{
    using R = ListedRider;
    static const std::vector<ListSearch> searches = {
        {text::dorsal, Col::dorsal, nullptr},
        {text::cognoms, Col::nomCognom, &R::cognom1},
        {text::uciId, Col::llicencia, &R::llicencia},
        {text::numero, Col::DNI, &R::DNI},
        {text::codiUci, Col::codiUCI, &R::codiUCI},
        {text::club, Col::club, &R::club},
        {text::publicitat, Col::publicitat, &R::publicitat},
    };
    return searches;
}

RiderList::RiderList(std::shared_ptr<common::Race> race, const racedata::MasterChoice& master)
    : table_(race, RiderTable::OtherStages::getTheWholeList)
    , order_(&byDorsal(race->kind()))
{
    refreshSetting(master);
    // Riders who say in which race they ride are listed race by race.
    if (races_.size() > 1 && races_[1].numCursa)
        race_ = 1;
    else if (const int chosen = racedata::chosenJointRace(*race); size_t(chosen) < races_.size())
        race_ = size_t(chosen);
    refresh();
}

RiderList::RiderList(RiderTable holders, const racedata::MasterChoice& master)
    : table_(std::move(holders))
    , setting_(ListSetting::ofMaster(master))
    , order_(orderOf(Col::dorsal))
{
    takeCategories(setting_.series.categoriaChallenge);
    refresh();
}

void RiderList::refreshSetting(const racedata::MasterChoice& master)
{
    common::Race& race = *table_.race();
    setting_ = ListSetting::of(race, master);
    const CategorySet open = categoriesOf(race), raced = racedata::racedCategories(race);
    races_ = listRaces(&race, open);
    admitted_ = raced.isEmpty() ? open : raced;
    race_ = std::min(race_, races_.size() - 1);
}

void RiderList::takeCategories(const QString& kindOfRace)
{
    kindOfRace_ = kindOfRace;
    admitted_ = racedata::zuzazivCategories(table_.database(), kindOfRace);
    // Where every category is open, riders with an unknown one are listed too.
    if (admitted_.codes().size() == table_.database().number("SELECT count(*) FROM categorias"))
        admitted_ = {};
    races_ = listRaces(nullptr, admitted_);
}

void RiderList::anotaEntradaFull()
{
    table_.store([&](platform::Transaction& transaction) {
        if (table_.isRace() && table_.race()->record().isStageRace())
            racedata::keepHandedEntries(transaction);
        racedata::actualitzaValidesaTransponders(transaction, table_.name(), setting_.day());
    });
    version_ = table_.database().foreignVersion(); // that mark is not listed
    if (table_.name() == racedata::principalMaster)
        racedata::anotaHistorial(table_.database().path(), text::enteredTheList);
}

void RiderList::refresh()
{
    refresh(readByNames(table_.database(), table_.name()));
}

void RiderList::refresh(ListRows byNames)
{
    version_ = table_.database().foreignVersion();
    all_ = std::move(byNames);
    select();
}

void RiderList::catchUp()
{
    if (!table_.isRace() && version_ != table_.database().foreignVersion())
        refresh();
}

void RiderList::refreshRider(int id)
{
    version_ = table_.database().foreignVersion();
    const auto he = racedata::findRider(table_.database(), table_.name(), id);
    const ListRows now = he ? readByNames(table_.database(), table_.name(), racedata::rowsOf(*he)) : ListRows();
    std::erase_if(all_, [&](const ListRow& rider) {
        return rider->id == id || std::ranges::any_of(now, [&](const ListRow& row) { return row->id == rider->id; });
    });
    for (const ListRow& rider : now)
        all_.insert(std::upper_bound(all_.begin(), all_.end(), rider, standsBefore), rider);
    select();
}

void RiderList::select()
{
    selected_ = filter_ ? filtered(all_, *filter_, choice_) : all_;
    // The categories of some filters take the place of the list's; the chosen race stays.
    if (!filter_ || !filter_->wholeTable) {
        keepCategories(selected_, categories());
        if (race().number > 0 && categories().isEmpty())
            selected_.clear();
    }
    if (const auto number = race().numCursa)
        std::erase_if(selected_, [&](const ListRow& rider) { return rider->numCursa != *number; });
    rows_ = ordena(selected_, *order_, direction_);
}

QString RiderList::count() const
{
    const int listed = int(rows_.size());
    return race().number == 0 ? QString::number(listed) : text::countOf.with(listed, int(all_.size()) - notAdmitted());
}

int RiderList::rowOf(int id) const
{
    const auto row = std::find_if(rows_.begin(), rows_.end(), [&](const ListRow& rider) { return rider->id == id; });
    return row == rows_.end() ? -1 : int(row - rows_.begin());
}

racedata::Rider RiderList::stored(int id) const
{
    return table_.stored(id);
}

int RiderList::notAdmitted() const
{
    return int(std::ranges::count_if(all_, [&](const ListRow& rider) { return !admits(rider->categoria); }));
}

racedata::EntryRules RiderList::rules() const
{
    racedata::EntryRules rules = table_.isRace() ? racedata::EntryRules::of(*table_.race()) : racedata::EntryRules();
    rules.categories = categories();
    if (bringBibs_)
        rules.bibsToCome = racedata::dorsals(bringBibs_->database(), bringBibs_->name(),
            racedata::sharingNewBibs(table_.database(), table_.name(), rules)
                && racedata::Condition::categories(rules.raced()));
    return rules;
}

int RiderList::nextBib() const
{
    int highest = 0;
    for (const ListRow& rider : rows_)
        highest = std::max(highest, rider->dorsal);
    const int next = racedata::placeBehind(highest, table_.database(), table_.name(), rules()).dorsal;
    return next <= racedata::highestBib ? next : 0;
}

void RiderList::showRace(int number)
{
    race_ = size_t(number);
    // Finish entry and classification follow the race in work and its type. The whole event is none.
    if (number > 0 && rules::racesHaveOwnTypes.holdsFor(setting_.kind.category)) {
        common::Race& event = *table_.race();
        event.cursaTriada = number;
        event.changeRecord(
            [&](common::RegistreCursa& record) { racedata::posaTipusCursa(record, event.installation(), number); });
    }
    beginWith(byDorsal(setting_.kind));
    select();
}

void RiderList::showCategories(const QString& kindOfRace)
{
    takeCategories(kindOfRace);
    beginWith(*orderOf(Col::nomCognom));
    select();
}

void RiderList::filter(const ListFilter& filter, const FilterChoice& choice)
{
    if (!filter_)
        setBefore_ = view_.set;
    view_.set = filter.columns.value_or(setBefore_);
    filter_ = &filter;
    choice_ = choice;
    if (!choice_.raceDay.isValid())
        choice_.raceDay = setting_.day();
    choice_.admitted = admitted_;
    filterText_ = shownText(filter, choice_, setting_);
    beginWith(filter.order->column == Col::dorsal ? byDorsal(setting_.kind) : *filter.order);
    select();
}

void RiderList::endFilter()
{
    if (!filter_)
        return;
    if (filter_->columns)
        view_.set = setBefore_;
    filter_ = nullptr;
    filterText_.clear();
    beginWith(byDorsal(setting_.kind));
    select();
}

void RiderList::beginWith(const ListOrder& order)
{
    order_ = &order;
    direction_ = Direction::up;
}

void RiderList::sort(const ListOrder& order, Direction direction)
{
    if (order_ == &order && direction_ == direction)
        return;
    order_ = &order;
    direction_ = direction;
    rows_ = ordena(selected_, *order_, direction_);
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
    const auto fits = whoFits(search, text);
    if (std::none_of(rows_.begin(), rows_.end(), fits))
        return {};
    sortBy(search.column);
    // Whoever types "muñoz" means "MUÑOZ" sooner than "MUNOZ".
    auto found = std::find_if(rows_.begin(), rows_.end(), whoFits(search, text, common::nameKey));
    if (found == rows_.end())
        found = std::find_if(rows_.begin(), rows_.end(), fits);
    return int(found - rows_.begin());
}

ListRow RiderList::foundElsewhere(const ListSearch& search, const QString& text) const
{
    const auto found = std::find_if(all_.begin(), all_.end(), whoFits(search, text));
    return found == all_.end() ? nullptr : *found;
}

int RiderList::goToLetter(QChar letter)
{
    const QString key = common::nameKey(letter);
    sortBy(Col::nomCognom);
    const auto found
        = std::partition_point(rows_.begin(), rows_.end(), [&](const ListRow& rider) { return rider->key < key; });
    const bool fits = found != rows_.end() && common::nameKey((*found)->cognom1.left(1)) == key;
    return fits ? int(found - rows_.begin()) : int(rows_.size()) - 1;
}

}
