#pragma once
#include "common/office/installation.h"
#include "platform/reached.h"
#include "platform/text/text.h"
#include "racedata/bibs/bib_rules.h"
#include "racedata/masters/masters.h"
#include "racedata/ranking/resets.h"
#include "riders/entry/entry_offer.h"
#include "riders/exchange/import_lines.h"
#include "riders/list/list_columns.h"
#include "riders/other_stages.h"

#include <QDate>
#include <QHash>

/// The one way in which riders and their data come in: everything is read, each line is checked and stored in one
/// transaction, and the report tells what was taken and which lines were not. When no line is taken nothing changes,
/// whatever the format has emptied beforehand. A new format is an `ImportFormat`; `rider_files.h`, `pasted_rows.h` and
/// `keyed_files.h` have those of the rider list, and `ui/exchange/import_commands.h` asks, runs and shows.
namespace riders {

/// The table that takes an import, and what its list shows.
struct ImportTarget {
    QString table;
    racedata::EntryRules rules = {}; ///< with the categories in view
    racedata::ResetRules resets = {};
    int numCursa = 0; ///< of the race in view, where categories ride in several
    QDate day = QDate::currentDate(); ///< of the race
    EntryOffer offer = {}; ///< by which riders without a category get one
    std::vector<racedata::MasterChoice> masters = {}; ///< where riders are looked up, in this order
    OtherLists elsewhere = {}; ///< who follows when a line gives a rider another identity number
    racedata::EventPlan event = {}; ///< where finishers get a place whom a line gives another category
    std::function<void()> check = [] {}; ///< throws when more would go than the operator has agreed to
};

/// An import while it is being stored.
class Import {
public:
    Import(platform::Transaction& into, const ImportTarget& list, const ImportLines& all, platform::Reached reached);

    platform::Transaction& transaction;
    const ImportTarget& target;
    const QString& table;
    const ImportLines& lines;
    QString toCheck; ///< what the operator is told of the whole import

    /// Why a line is left out; empty when it was taken.
    using Refusal = QString;
    /// Hands over the lines behind the headings, but for those that are no text.
    void each(const std::function<Refusal(const ImportLine&)>& take, size_t headings = 0);
    void remark(const ImportLine& line, const QString& what);
    /// Who stood in the list has the data of his line now.
    void countChange(const racedata::Rider& before, const racedata::Rider& now);
    /// Adds him as not arrived, unless he has no name or an impossible bib.
    Refusal add(racedata::Rider& rider);
    /// The report counts whoever is taken as federated because nobody said it.
    void completeFederated(racedata::Rider& rider);
    /// At the end: the members of a relay team who were added without a leg ride in the order of their lines.
    void giveLegs();

    const ImportReport& report() const { return report_; }
    bool wasStopped() const { return stopped_; }

private:
    /// Two teams may differ only behind the letters that are stored of a club.
    void remarkOnClub(const QString& club);
    /// Of names a part will do, of numbers and addresses it does not.
    void remarkOnLength(const racedata::Rider& rider);

    const ImportLine* line_ = nullptr; ///< that is taken now
    QHash<QString, QString> clubs_; ///< as the lines write them, by what is stored of them
    QHash<QString, bool> isNamed_; ///< of those: once is enough for all riders of a team
    std::vector<racedata::Rider> withoutLeg_;
    platform::Reached reached_;
    QString insert_;
    ImportReport report_;
    bool stopped_ = false;
};

/// What the operator agrees to before he chooses the file.
struct ImportQuestion {
    platform::Text title;
    platform::Text text;
    std::optional<platform::Text> afterFolder = {}; ///< the text goes on with the usual folder, and then with this
    QString more = {}; ///< or it goes on with this
};

struct ImportFormat {
    void (*store)(Import& intake);
    QChar separator = u',';
    const char* filter = "Excel (*.csv);;Texto (*.txt)";
    QString common::Folders::*folder = &common::Folders::copies;
    const char* within = ""; ///< a folder in that one, where there is one
    QString fileName = {};
    std::optional<ImportQuestion> question = {};
    ImportLines (*reader)(const QString& path) = nullptr; ///< of what is no plain text with that separator
    bool replaces = false; ///< the table moves into its automatic backup; the question comes when the file is read
    bool resetsResults = false; ///< those of the riders whom the file brings back
    bool changesIdentities = false;
    std::optional<ColumnSet> shows = {}; ///< in which the list shows what was taken
    const char* soughtBy = nullptr; ///< a column by which lines find riders, and for which a race has no index

    ImportLines read(const QString& path) const;
};

/// On a connection of its own, in any thread. Nothing is taken when `reached` stops it.
ImportReport runImport(const QString& database, const ImportFormat& format, const ImportLines& lines,
    const ImportTarget& target, const platform::Reached& reached = {});

}
