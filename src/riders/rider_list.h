#pragma once
#include "riders/list_filters.h"
#include "riders/list_races.h"
#include "riders/rider_table.h"

namespace riders {

/// What riders are sought by in the list.
struct ListSearch {
    platform::Text caption; ///< of its menu entry
    Col column; ///< by which the list is sorted then
    const char* field; ///< that holds the text; a bib is the very number
};
const std::vector<ListSearch>& listSearches();

/// The rider list without its window: a table of riders of which one part, by one filter, stands
/// in one order with one set of columns.
class RiderList {
public:
    /// The registration list of a race; `master` is where its riders are looked up.
    RiderList(std::shared_ptr<common::Race> race, const racedata::MasterChoice& master);
    /// Licence holders of these categories; none stand for all.
    RiderList(RiderTable holders, const racedata::MasterChoice& master, const common::CategorySet& categories);

    const RiderTable& table() const { return table_; }
    const ListSetting& setting() const { return setting_; }

    /// Reads the riders again. What is chosen stays chosen.
    void refresh();
    /// Only this one, whom a command changed.
    void refreshRider(int id);
    /// The record of the race says which parts, columns and filters there are.
    void refreshSetting(const racedata::MasterChoice& master);

    const ListRows& rows() const { return rows_; }
    /// -1 for a rider who is not listed.
    int rowOf(int id) const;

    // The part in view
    const std::vector<ListRace>& races() const { return races_; }
    const ListRace& race() const { return races_.at(race_); }
    void showRace(int number);
    void showCategories(const common::CategorySet& categories);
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
    bool isSorted() const { return sorted_; }

    /// Sorts by what is sought and answers the row of the first rider who has it; without one the
    /// list stays as it was.
    std::optional<int> search(const ListSearch& search, const QString& text);
    /// Sorts by names and answers the first whose surname begins so, else the last one.
    int goToLetter(QChar letter);

    // The columns
    const ColumnView& view() const { return view_; }
    void setView(const ColumnView& view);
    std::vector<const ListColumn*> columns() const { return columnsShown(view_, setting_); }

private:
    racedata::Condition listed() const;
    ListRows read(const racedata::Condition& condition) const;
    QStringList neededFields() const;
    /// Reads again when the list lacks a column that it shows or sorts by.
    void provide();
    void sort(const ListOrder& order, Direction direction = Direction::up);

    RiderTable table_;
    ListSetting setting_;
    common::CategorySet whole_;

    std::vector<ListRace> races_;
    size_t race_ = 0;
    const ListFilter* filter_ = nullptr;
    racedata::Condition filtered_;
    QString filterText_;
    ColumnView viewBefore_; ///< the filter
    const ListOrder* order_;
    Direction direction_ = Direction::up;
    bool sorted_ = true;
    ColumnView view_;

    QStringList fields_; ///< that have been read
    ListRows rows_;
};

}
