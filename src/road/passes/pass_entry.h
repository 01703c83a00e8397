#pragma once
#include "common/race/race.h"
#include "racedata/ranking/passes.h"

#include <map>
#include <set>

namespace road {

/// "5, 4, 9"; empty as long as the pass has nobody.
QString ridersAt(const common::Race& race, const racedata::RacePass& pass);
/// The pass that the field comes to next: the first one behind those that have riders. When there is none, it is one
/// that was left out, and at last the first.
size_t passToType(const common::Race& race, const std::vector<racedata::RacePass>& passes);

/// The order of the first riders at one pass, while it is entered.
class PassEntry {
public:
    struct Place {
        QString dorsal; ///< as it was entered, and is stored
        int points = 0;
        std::optional<QString> typed = {}; ///< what its box holds instead: it lacks its Enter, or was refused
        QString refusal = {}; ///< why that was refused, or what else has become of a bib here
        bool isEntered = false; ///< since the pass was opened
        bool isTaken = false; ///< meanwhile another computer has entered this bib

        QString box() const { return typed.value_or(dorsal); }
        bool isRefused() const { return typed && !refusal.isEmpty(); }
        /// Esc gives the rider back who stands there, or wipes a refused bib.
        bool isChanged() const { return isRefused() || (box() != dorsal && !dorsal.isEmpty()); }
    };
    struct Name {
        QString rider; ///< "Vidal,Oriol"
        QString sponsor;
        int race = 0; ///< of an event with several
        bool didNotStart = false;
    };

    /// Begins with what was entered before. `chosen` is the race of the event that is being entered, 0 all of them.
    PassEntry(common::Race& race, const racedata::RacePass& pass, int chosen = 0);

    common::Race& race() const { return *race_; }
    const racedata::RacePass& pass() const { return pass_; }
    const std::vector<Place>& places() const { return places_; }
    /// Nobody's while the place is typed over.
    Name nameAt(size_t place) const;

    /// Riders of several races wear a bib that was entered: somebody has to tell whose pass it is.
    bool needsRace() const;
    /// 0 as long as nobody has.
    int ofRace() const { return ofRace_; }
    void giveTo(int race) { ofRace_ = race; }

    /// Its one order holds riders of more than one race.
    bool servesSeveralRaces() const;
    /// Names whoever does not ride in the race of the pass. Where bibs alone tell that, it says who rides in which.
    /// They have their places, as one pass can be that of all races, but a bib may be a slip. Where another race has
    /// come to the pass, and none is left for the chosen one, it tells where to add one.
    QStringList strangers() const;
    /// Names those with "DNS", who get no points: somebody else has passed, or they did start.
    QStringList absentees() const;
    /// It has had riders before.
    bool isCorrection() const { return !found_.join(QString()).isEmpty(); }

    /// What the box of the place holds, before its Enter. A bib that was typed over is free for another place.
    void type(size_t place, const QString& text);
    /// Takes what was typed since, from the top, and then tries again what was refused before. False when a bib is
    /// refused that was not.
    bool take();
    /// Why the bib is refused; an empty text when it is in order. A refused one stays in its box until it is put right,
    /// so that those typed on behind it get their own places, and the place is stored as it was. Orders are typed from
    /// the top: who stands further up was typed twice, but who stands further down moves up.
    QString comprobacions(size_t place, const QString& dorsal);
    /// It was typed where no place was.
    void refuseBehind(const QString& dorsal) { behind_.append(dorsal); }
    /// Every bib that was refused here, also one entered before whose rider is no longer registered, until its place is
    /// typed again. Who has moved up is named at the place that he has left empty.
    QStringList refusals() const;
    std::optional<size_t> refusedPlace() const;
    /// He stood in a place, was typed over, and has got no other one.
    bool isWithoutPlace(const QString& dorsal) const;
    /// At a place to which somebody goes by himself.
    void beginCorrection() { typedOver_.clear(); }
    /// Where whoever types on goes. As long as a correction leaves riders without a place, that is the next one, as in
    /// an order that is typed anew. Else it is the next that has nobody, a refused bib, or a rider from before the pass
    /// was opened. Behind the last place when there is none.
    size_t placeBehind(size_t place) const;
    /// The box holds again what is stored.
    void restore(size_t place);
    /// They have been read; refused bibs stay in their boxes.
    void forgetRefusals();
    /// An empty place in front of others, given once: perhaps Enter was pressed there too early. One that was found so
    /// is none.
    std::optional<size_t> placeToAskFor();

    /// Whoever corrects an order puts one rider in the place of another. Two in the places of two others may well have
    /// come to another pass.
    bool isTypedOver() const { return std::min(added().size(), dropped().size()) > 1; }
    QStringList added() const { return without(bibs(), found_); }
    QStringList dropped() const { return without(found_, bibs()); }
    /// Whoever stood where a refused bib is now goes, too.
    void agreeToTypingOver();
    /// The pass has its riders again, and those typed over them are refused.
    void takeBack();

    /// Reads the riders again, and takes over what another computer has entered meanwhile. Where it was faster than a
    /// bib of this entry, that one is refused.
    void follow();
    /// Follows, and stores what was entered here; a pass at which nothing was has no file yet. Passes bring bonuses, so
    /// whoever shows the results of the race hears of them. A Failure when the race no longer has this pass, or not
    /// with these points.
    void gravaPas();

private:
    void readRiders();
    /// Of several who wear this bib the one who rides in the race of the pass; null for nobody.
    const Name* riderWith(const QString& dorsal) const;
    QStringList ridersByRace() const;
    QStringList ridersOfOtherRaces(int than) const;
    bool hasPassFor(int race) const;
    racedata::PassOrder order() const;
    void fill(const QStringList& bibs);
    /// What the boxes hold, refused bibs too.
    QStringList bibs() const;
    static QStringList without(QStringList bibs, const QStringList& others);
    bool isOfRace() const;
    void tryAgain();
    void takeOver(const racedata::PassOrder& now);
    std::optional<size_t> otherPlaceOf(const QString& dorsal, size_t place) const;

    common::Race* race_;
    racedata::RacePass pass_;
    int chosen_;
    QString path_;
    std::vector<Place> places_;
    std::optional<racedata::PassOrder> entered_; ///< as the file was when it was last read or written
    QStringList found_; ///< the bib of each place before anything was typed here
    std::map<std::pair<int, int>, Name> riders_; ///< by bib and id
    std::map<int, std::set<int>> racesOf_; ///< by bib
    int ofRace_ = 0;
    QStringList behind_; ///< bibs that were typed where no place was, or have lost theirs unseen
    QStringList typedOver_; ///< in the correction under way
    bool hasAskedForPlace_ = false;
};

}
