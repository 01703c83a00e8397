#pragma once
#include "common/values/loss.h"
#include "racedata/entries/registration.h"
#include "riders/entry/entry_fields.h"
#include "riders/entry/entry_offer.h"
#include "riders/entry/master_difference.h"

namespace riders {

/// What whoever opens the registration form knows of the rider.
struct EntryRequest {
    int id = 0; ///< who is edited; 0 enters a new rider
    int dorsal = 0; ///< proposed to a new one
    QString sought = {}; ///< typed into the list and found nowhere: see placeSought
    QString nTransponder = {}; ///< a chip that has been read and waits for its rider
    int numCursa = 0; ///< the race in view, on a day with several
    common::CategorySet categories = {}; ///< of the part in view; see EntryRules
    QSet<int> bibsToCome = {}; ///< see EntryRules
    bool isNextBib = false; ///< nobody has typed the bib, and it gives way when another table has taken it
    QString DNI = {}; ///< in place of the one that he has
};

/// Something wrong or doubtful in the entry, for the line of the window.
struct EntryProblem {
    QString column; ///< what it is about, named as in the table
    QString message;
    bool refused = true; ///< else the rider can be stored as he is
    int inscrit = 0; ///< who has the licence already, and may be marked as pre-registered
    QString question = {}; ///< whether he is
};

/// A rider being entered or edited: as he is stored, and as he stands in the form.
class RiderEntry {
public:
    RiderEntry(RiderTable table, const common::Installation& installation);

    /// A Failure when the rider to edit is not there any more.
    void begin(const EntryRequest& request);

    const RiderTable& table() const { return table_; }
    const EntryOffer& offer() const { return offer_; }
    /// In which his data are looked up: the race's own, then the principal one. Of the masters only
    /// a challenge's has one, the principal one.
    const std::vector<RiderTable>& masters() const { return masters_; }
    bool isNew() const { return stored_.id == 0; }
    /// As the table holds him; empty for a new one.
    const Rider& stored() const { return stored_; }

    /// What the form shows and changes.
    Rider typed;

    bool isChanged(const racedata::ColumnOf<Rider>& column) const;
    bool isChanged() const;
    /// The operator has typed or chosen something that is not stored.
    bool isTouched() const;
    /// A new rider began with this text, which was sought in the list: perhaps only the beginning of his surname.
    bool isSought(const QString& text) const;
    void restore();

    /// The master whose data he has taken, if any.
    const std::optional<RiderTable>& takenFrom() const { return takenFrom_; }
    /// The last day of a sanction that has not ended, in his own row or in the one taken from a master.
    std::optional<QDate> sanctionEnd() const;

    /// What nobody knows yet is filled for now.
    bool fillForNow(const QString& category);

    /// The choice stays, whatever UCI code is typed afterwards.
    void chooseNation(const QString& nation);
    /// The UCI code that was typed says the nation.
    void followCode(const QString& codeBefore);
    /// The club's box was left: a sponsor that was only the club's name follows another club.
    void followClub();
    /// The sponsor's box was left: the abbreviation follows another sponsor.
    void followSponsor();

    /// Who wears the bib already that was typed, and which one is free.
    std::optional<racedata::Finding> takenBib() const;

    // Each looks at what was typed into one field, unless it is what he has already.
    /// A taken bib gives way to the one that he wears, or to the next free one. Where another category takes him among
    /// riders of whom one has his, it stays until another is typed: the category may be a slip.
    std::optional<EntryProblem> checkBib();
    /// Figures in the name of a person, and whole numbers in that of a club, are the bibs and licences of others, typed
    /// on without looking.
    std::optional<EntryProblem> checkName(const QString& column) const;
    /// A taken licence or identity number is taken out.
    std::optional<EntryProblem> checkLicence();
    std::optional<EntryProblem> checkDNI();
    /// Another rider's number was typed, and nothing that stands in its place now can be his own.
    std::optional<EntryProblem> wantedNumber() const;
    std::optional<EntryProblem> checkUCI() const;
    /// A UCI code with a day that no calendar has.
    std::optional<EntryProblem> checkBirth() const;
    /// An edited rider keeps his category even when his sex or birth year has become another. A new one may be too
    /// young for all that are open.
    std::optional<EntryProblem> checkCategory() const;
    /// A relay team has one member for each leg.
    std::optional<EntryProblem> checkLeg() const;
    /// Empty numbers take the others' text, unless that would make him the twin of somebody born the same day.
    std::optional<EntryProblem> completeIdentifiers();

    // He takes the data of a master; false when he is not there, or has taken them already.
    bool takeByLicence();
    bool takeByDNI();
    enum class BibMaster { principal, challenge };
    bool takeByBib(BibMaster master);
    /// Only the identity number, as the licence file gave it to whoever has the typed licence as
    /// identity number.
    bool takeDNI();

    /// The first thing that keeps him from being stored, treated as above.
    std::optional<EntryProblem> refusal();
    /// What every rider needs and he has not yet, in the order of the form.
    QStringList missingColumns() const;
    /// What is doubtful in him: a repeated UCI code; for a new rider of a race also a repeated name, a full team and a
    /// sanction.
    std::vector<EntryProblem> warnings() const;
    /// As a new row or in his own. In the other races of the day he gets the same identity number and licence. A
    /// Failure when a second computer has given his bib or his numbers to somebody meanwhile, or has changed what was
    /// typed here. Gives what the operator should look at.
    QString store();
    /// The finish that storing him takes away, as he is said not to have started.
    common::Loss loss() const;
    void markPreRegistered(int id) const;

    /// Nothing when no master has him, or the same data.
    std::optional<MasterDifference> differenceWithMaster() const;
    /// After his row was changed from elsewhere.
    void reload();

private:
    std::optional<EntryProblem> typedOver();
    std::optional<EntryProblem> takenElsewhere();
    void numberFillers();
    /// Gives the problem back.
    EntryProblem wantNumber(const EntryProblem& problem);
    void noteTeam();
    void load(int id);
    bool takeFromMasters(racedata::Field key, const QString& text, bool withBib);
    void take(const Rider& holder, const RiderTable& master);
    bool isOfRelay() const;
    void storeChange(platform::Transaction& transaction, const Rider& rider) const;

    RiderTable table_;
    std::shared_ptr<racedata::Masters> general_;
    std::vector<RiderTable> masters_;
    EntryOffer offer_;
    racedata::EntryRules rules_;
    QString waitingChip_;
    Rider stored_;
    Rider begun_; ///< what the form began with
    Rider basis_; ///< the row on which `typed` builds: his own, or the one taken from a master
    std::optional<RiderTable> takenFrom_;
    bool nationIsChosen_ = false; ///< by hand, and another than he had
    std::optional<EntryProblem> wantedNumber_;
    QString sponsor_; ///< to whom the abbreviation belongs
    QString club_; ///< whose name the sponsor may bear
};

}
