#pragma once
#include "common/race/race.h"
#include "racedata/ranking/passes.h"

#include <map>

namespace road {

/// The order of the first riders at one pass, while it is entered.
class PassEntry {
public:
    struct Place {
        QString dorsal; ///< as typed
        int points = 0;
        QString rider; ///< "Vidal,Oriol"
        QString sponsor;
    };

    /// Begins with what was entered before.
    PassEntry(common::Race& race, const racedata::RacePass& pass);

    const racedata::RacePass& pass() const { return pass_; }
    const std::vector<Place>& places() const { return places_; }

    /// Why the bib is refused, and the place then stays empty; an empty text when it is in order.
    QString comprobacions(size_t place, const QString& dorsal);
    /// It was typed behind the last place.
    void refuseBehind(const QString& dorsal);
    /// Every bib that was refused here, also one entered before whose rider is no longer registered. The next bib
    /// takes the empty place and its points, so that alone puts nothing right.
    const QStringList& refusals() const { return refusals_; }
    /// Somebody has seen what was refused at this place, and corrected it.
    void settle(size_t place);
    /// The same for all places: whoever stood where a bib was refused stands there again.
    void takeBackRefusals();

    /// Whoever has changed nothing stores nothing over what another computer has entered meanwhile; a Failure for who
    /// has. Passes bring bonuses, so whoever shows the results of the race hears of them.
    void gravaPas() const;

private:
    racedata::PassOrder order() const;

    struct Name {
        QString rider;
        QString sponsor;
    };
    common::Race* race_;
    racedata::RacePass pass_;
    QString path_;
    std::vector<Place> places_;
    std::optional<racedata::PassOrder> entered_; ///< as the file was at the beginning
    racedata::PassOrder begun_; ///< as this entry began: without the bibs that were refused
    std::map<int, Name> riders_; ///< by bib
    QStringList refusals_;
    std::map<size_t, QString> beforeRefusal_; ///< the bib at places that a refusal has emptied
};

}
