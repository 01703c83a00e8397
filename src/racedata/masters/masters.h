#pragma once
#include "common/office/installation.h"
#include "common/race/race.h"
#include "common/stored_names.h"
#include "common/values/category_set.h"
#include "common/values/names.h"
#include "platform/machine/worker.h"
#include "racedata/entries/find_rider.h"

#include <future>
#include <map>

/// The licence holders that are known from one race to the next, in `masters.mdb`.
namespace racedata {

/// A table of licence holders.
struct MasterTable {
    QString table;
    QString nom; ///< as settings and the rider list name it
    platform::Text title;
};

/// The principal master first, then the federations', those by kind of race, and that of any other federation.
const std::vector<MasterTable>& masterTables();
inline const QString principalMaster = tables::riders;

/// Where a race takes its riders from: the master chosen in its settings, else the one that
/// such a race usually has.
struct MasterChoice {
    QString nom; ///< "Master_Principal", "Master_Challenge" or one of the tables above
    QString path;
    QString table;
};
MasterChoice masterOf(const common::Race& race);
/// The same for a name picked there. A race that stands alone has no master of a series, but the principal one.
MasterChoice masterNamed(const common::Race& race, const QString& nom);
/// One of this computer's masters; the principal one for an unknown name.
MasterChoice masterNamed(const common::Installation& installation, const QString& nom);
/// That of the challenge or stage race in this folder, by the same name in each.
MasterChoice masterOfSeries(const QString& folder);
inline const QString nameOfSeriesMaster = QStringLiteral("Master_Challenge");

/// First surnames of a table of riders, sorted in memory: only names and ids.
class SurnameIndex {
public:
    static SurnameIndex read(const platform::Database& database, const QString& table);

    /// Those whose surname begins so, without regard to case and accents, in the order of
    /// surnames and names.
    std::vector<int> beginningWith(const QString& surname) const;

private:
    struct Entry {
        common::Beginning beginning;
        QString key;
        int id;
    };
    std::vector<Entry> entries_;
};

/// Looks licence holders up, each within a moment among a hundred thousand. For one thread.
class Masters {
public:
    /// The masters of this computer.
    explicit Masters(const common::Installation& installation);
    /// Those of another file, such as a challenge's.
    explicit Masters(const QString& path);

    const QString& path() const { return reading_.path(); }
    /// For reading only.
    const platform::Database& database() const { return reading_.connected(); }

    std::optional<Rider> find(Field key, const QString& text, const QString& table = principalMaster) const;
    /// In the order of surnames and names.
    std::vector<int> idsWithSurname(const QString& beginning, const QString& table = principalMaster) const;

    /// Reads the surnames in the background, so that the first search finds them ready. Those
    /// that are up to date stay.
    void prepareSurnames(const QString& table = principalMaster);

    /// One command: all that `work(transaction)` stores, or nothing.
    template <class Work>
    void store(Work work)
    {
        platform::Database writing(path());
        platform::Transaction transaction(writing);
        work(transaction);
        transaction.commit();
        refreshSurnames();
    }

private:
    struct Surnames {
        int version; ///< of the file when they were read
        std::shared_future<SurnameIndex> index;
    };
    void refreshSurnames();
    const SurnameIndex& surnames(const QString& table) const;

    mutable platform::Database reading_;
    mutable std::map<QString, Surnames> surnames_;
    platform::Worker worker_;
};

}
