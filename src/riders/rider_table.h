#pragma once
#include "common/race/race.h"
#include "racedata/masters/masters.h"
#include "riders/change_of_riders.h"
#include "riders/stage_entries.h"

#include <functional>

namespace riders {

/// Of a master as settings name it; that of a series for any other name.
QString titleOfMaster(const QString& nom);

/// A table of riders under the name that the operator knows: the registration list of a race,
/// or one of licence holders. Whatever window works on it need not know which of them it is.
class RiderTable {
public:
    /// What the other stages of a stage race get of a change.
    enum class OtherStages {
        getEachChange,
        getTheWholeList, ///< by whoever works on it, at the end
    };
    explicit RiderTable(std::shared_ptr<common::Race> race, OtherStages others = OtherStages::getEachChange);
    RiderTable(std::shared_ptr<racedata::Masters> masters, const QString& name, const QString& title);
    /// The principal master.
    explicit RiderTable(std::shared_ptr<racedata::Masters> masters);
    /// The master that a race works with, in a file of its own or in that of `general`.
    RiderTable(const racedata::MasterChoice& choice, std::shared_ptr<racedata::Masters> general);

    bool isRace() const { return race_ != nullptr; }
    /// Nobody for a table of licence holders.
    const std::shared_ptr<common::Race>& race() const { return race_; }
    const platform::Database& database() const { return race_ ? race_->database() : masters_->database(); }
    racedata::EventPlan eventPlan() const { return race_ ? racedata::EventPlan::of(*race_) : racedata::EventPlan(); }
    /// In the database.
    const QString& name() const { return name_; }
    const QString& title() const { return title_; }
    /// In which it counts how old its riders become: that of the race, or of the races that a series has from now on.
    int season() const;
    bool isEmpty() const { return database().isEmpty(name_); }
    /// Whether both are the same rows on the disk.
    bool isSameAs(const RiderTable& other) const;

    /// The rider as he stands now. A Failure says that somebody has deleted him.
    racedata::Rider stored(int id) const;
    /// Those whose surname begins so, in the order of surnames and names.
    std::vector<int> idsWithSurname(const QString& beginning) const;

    /// Licence holders are read for that in the background.
    void prepareSurnames() const
    {
        if (masters_)
            masters_->prepareSurnames(name_);
    }

    /// One command: all that `work(transaction)` stores, or nothing. A race tells its windows, and all follows that
    /// goes by its riders. `last` stores what belongs to it elsewhere, once nothing here can fail. Says which places at
    /// passes and sprints are nobody's from now on, and where the order of arrival is a guess; and what the other
    /// stages of a stage race say to it.
    template <class Work>
    QString store(
        Work work, const std::function<void()>& last = [] {}) const
    {
        QStringList remarks;
        std::optional<StageEntries> entries;
        if (race_)
            race_->store(common::Change::riders, [&](platform::Transaction& transaction) {
                if (otherStages_ == OtherStages::getEachChange)
                    entries.emplace(*race_);
                ChangeOfRiders change(transaction, *race_);
                work(transaction);
                remarks = change.follow();
                last();
            });
        else
            masters_->store([&](platform::Transaction& transaction) {
                work(transaction);
                last();
            });
        if (entries)
            remarks += entries->handOn();
        return remarks.join(u'\n');
    }

    /// Replaces the automatic copy, unless that is all that is left of a race's list, or of its finish.
    void backUp(platform::Transaction& transaction) const;

    /// As a new row. In a points race he starts level with most of the others.
    void enter(platform::Transaction& transaction, racedata::Rider& rider) const;

private:
    std::shared_ptr<common::Race> race_;
    OtherStages otherStages_ = OtherStages::getTheWholeList;
    std::shared_ptr<racedata::Masters> masters_;
    QString name_;
    QString title_;
};

}
