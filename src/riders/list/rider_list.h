#pragma once
#include "racedata/bibs/bib_rules.h"
#include "riders/list/list_filters.h"
#include "riders/list/list_races.h"
#include "riders/list/list_setting.h"
#include "riders/rider_table.h"

namespace riders {

/// What riders are sought by in the list.
struct ListSearch {
    platform::Text caption; ///< of its menu entry
    Col column; ///< by which the list is sorted then
    QString ListedRider::*field; ///< that holds the text; none for the bib, which is the very number
};
const std::vector<ListSearch>& listSearches();

/// The rider list without its window: a table of riders of which one part, by one filter, stands
/// in one order with one set of columns. The table is read once; parts, filters and orders are made
/// in memory.
class RiderList {
public:
    /// The registration list of a race; `master` is where its riders are looked up.
    RiderList(std::shared_ptr<common::Race> race, const racedata::MasterChoice& master);
    /// Licence holders: of a challenge those of its category, else all.
    RiderList(RiderTable holders, const racedata::MasterChoice& master);

    const RiderTable& table() const { return table_; }
    const ListSetting& setting() const { return setting_; }

    /// The operator has opened it: transponders are marked as they are on its day, and the history of
    /// a race or of the principal master gets a line.
    void anotaEntradaFull();

    /// Reads the riders again. What is chosen stays chosen.
    void refresh();
    /// With what readByNames has just read elsewhere.
    void refresh(ListRows byNames);
    /// The same where licence holders were stored since they were read. A race tells its windows itself.
    void catchUp();
    /// Only this one, whom a command changed or deleted.
    void refreshRider(int id);
    /// The record of the race says which parts, columns and filters there are.
    void refreshSetting(const racedata::MasterChoice& master);

    const ListRows& rows() const { return rows_; }
    /// How many are listed: "62", in a race of the event "15 of 62".
    QString count() const;
    /// -1 for a rider who is not listed.
    int rowOf(int id) const;
    /// As the database holds him now; a Failure when somebody has deleted him.
    racedata::Rider stored(int id) const;

    /// Riders of other categories are in the table, and a filter of their own lists them. Where the event is divided,
    /// one of its races must have the category.
    bool admits(const QString& categoria) const { return admitted_.isEmpty() || admitted_.contains(categoria); }
    int notAdmitted() const;

    /// Bibs are unique among the categories in view.
    racedata::EntryRules rules() const;
    /// The riders of this table, if any, bring their bibs along.
    void expectBibsOf(const std::optional<RiderTable>& master) { bringBibs_ = master; }
    /// The free one behind the highest that is listed, in relays that one until its team is complete; 0 when there is
    /// none.
    int nextBib() const;

    // The part in view
    const std::vector<ListRace>& races() const { return races_; }
    const ListRace& race() const { return races_.at(race_); }
    void showRace(int number);
    /// Of licence holders those who may ride such a race: the word of a race category.
    void showCategories(const QString& kindOfRace);
    /// That word; empty until one was chosen.
    const QString& kindOfRace() const { return kindOfRace_; }
    /// Those of the part in view.
    const common::CategorySet& categories() const { return race().categories; }

    // The filter
    void filter(const ListFilter& filter, const FilterChoice& choice);
    void endFilter();
    const ListFilter* activeFilter() const { return filter_; }
    /// What it lets through; empty without one.
    const QString& filterText() const { return filterText_; }

    // The order
    const ListOrder& order() const { return *order_; }
    /// Sorts by the column with this title, where it has an order; false where it has none.
    bool sortBy(Col column);
    /// As the riders were entered, until a column is chosen.
    void setSorted(bool sorted);
    bool isSorted() const { return order_ != &unsorted(); }

    /// Sorts by what is sought and answers the row of the first rider who has it, one with Ñ where that was typed;
    /// without one the list stays as it was.
    std::optional<int> search(const ListSearch& search, const QString& text);
    /// Also whom the part in view or the filter leaves out; nothing when nobody has it.
    ListRow foundElsewhere(const ListSearch& search, const QString& text) const;
    /// Sorts by names and answers the first whose surname begins so, else the last one.
    int goToLetter(QChar letter);

    // The columns
    const ColumnView& view() const { return view_; }
    void setView(const ColumnView& view) { view_ = view; }
    void showColumns(ColumnSet set) { view_.set = set; }
    std::vector<const ListColumn*> columns() const { return columnsShown(view_, setting_); }

private:
    void takeCategories(const QString& kindOfRace);
    /// Those of the part in view whom the filter lets through.
    void select();
    void sort(const ListOrder& order, Direction direction = Direction::up);
    /// The order in which the next selection will stand.
    void beginWith(const ListOrder& order);

    RiderTable table_;
    std::optional<RiderTable> bringBibs_;
    ListSetting setting_;
    QString kindOfRace_;
    common::CategorySet admitted_;
    std::vector<ListRace> races_;
    size_t race_ = 0;

    const ListFilter* filter_ = nullptr;
    FilterChoice choice_;
    QString filterText_;
    ColumnSet setBefore_ = ColumnSet::format; ///< the filter

    const ListOrder* order_;
    Direction direction_ = Direction::up;
    ColumnView view_;

    int version_ = 0; ///< of the database when it was read
    ListRows all_; ///< in the order of names, as the next
    ListRows selected_;
    ListRows rows_;
};

}
