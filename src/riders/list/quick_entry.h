#pragma once
#include "racedata/entries/registration.h"
#include "riders/entry/club_search.h"
#include "riders/entry/rider_search.h"

namespace riders {

/// What the entry box takes.
enum class EntryBy {
    corredor, ///< bib, licence, identity number, UCI code, transponder, or the beginning of a surname
    club, ///< a part of its name: its riders are entered one after the other
    publicitat,
};

/// Whose bibs the riders get.
enum class BibSource { master, organiser };

/// What has become of an entry, and which window it needs to go on.
struct EntryStep {
    int rider = 0; ///< in the list: where it goes to; 0 stays where it is
    std::vector<racedata::Finding> findings = {}; ///< to be told
    bool isThere = false; ///< he had been entered before; the first finding asks whether to mark him
    bool asksForBib = false; ///< until then he has none, but in a relay that of the next team
    int takenBib = 0; ///< his own, which somebody else wears
    QString whoHasBib = {};

    enum class Next { nothing, pickRider, pickClub, newRider };
    Next next = Next::nothing;
    RiderSearch riders = {}; ///< to pick from the master
    bool inGeneral = false; ///< from the principal one
    bool offersGeneral = true; ///< a button leads there
    ClubSearch clubs = {};
    int dorsal = 0; ///< proposed to the new rider
    QString sought = {}; ///< found nowhere
};

/// Riders get into a race by one typed value: they are looked up in its master, then in the
/// principal one. Each answer says what the window has to open, and what it brings comes back here.
class QuickEntry {
public:
    QuickEntry(std::shared_ptr<common::Race> race, RiderTable master, RiderTable general);

    /// The part of the list in view: there the riders go, and among these categories they are sought.
    void setPart(const common::CategorySet& categories, std::optional<int> numCursa);
    BibSource bibSource() const { return source_; }
    void setBibSource(BibSource source) { source_ = source; }
    /// That of a series, as long as its riders wear in this race what they wear in the others.
    std::optional<RiderTable> bringBibs() const;

    /// Who would come in by this bib, but is not in the race yet. Nobody where the master's bibs do not count.
    std::optional<racedata::Rider> awaitedWith(int bib) const;

    const RiderTable& master() const { return master_; }
    const RiderTable& general() const { return general_; }

    /// A number is always a rider's.
    EntryStep submit(EntryBy by, const QString& typed);
    /// The riders of this club, or of this sponsor.
    EntryStep enterClub(EntryBy by, const FoundClub& club);

    // What was picked; nothing when the list was left
    /// Once a rider of a club came from the principal master, the next ones are offered from there.
    EntryStep picked(const std::optional<racedata::Rider>& holder, bool inGeneral = false);
    EntryStep pickedClub(const std::optional<FoundClub>& club);

private:
    /// Categories of those who can be entered where the list shows all.
    common::CategorySet riding() const;
    EntryStep lookUp(bool inGeneral);
    /// Who is entered with the bib that they all have in the master, where nobody else can wear it: they ride in one
    /// race.
    std::optional<racedata::Rider> wearerAmong(const std::vector<FoundRider>& holders, const RiderTable& master) const;
    EntryStep notFound() const;
    /// For the operator who knows that he is in a master; empty when none has him.
    QString whyNotFound() const;
    std::optional<racedata::Rider> onlyHolderOfSurname() const;
    QString whyNotRiding(const racedata::Rider& holder) const;
    /// Somebody whom no master has may be in the race all the same.
    std::optional<EntryStep> enteredByHand() const;
    /// Leads to the rider who has his licence or identity number.
    std::optional<EntryStep> repeated(const racedata::Rider& rider) const;
    /// His own where it is free and the riders bring theirs; else `step` asks for one, in relays for another team.
    void giveBib(racedata::Rider& rider, EntryStep& step) const;
    EntryStep enter(const racedata::Rider& holder);
    /// The next rider of the club, when riders are entered by clubs.
    EntryStep& goOn(EntryStep& step) const;

    std::shared_ptr<common::Race> race_;
    RiderTable list_;
    RiderTable master_;
    RiderTable general_;
    racedata::EntryRules rules_;
    std::optional<int> numCursa_;
    BibSource source_ = BibSource::master;

    EntryBy by_ = EntryBy::corredor;
    QString typed_;
    FoundClub club_;
    bool inGeneral_ = false;
    int entered_ = 0; ///< last of all
    int picked_ = 0; ///< last of the club, as the master knows him
    std::vector<racedata::Finding> warnings_; ///< on the club's riders; told once more when its list is left
};

}
