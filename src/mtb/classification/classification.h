#pragma once
#include "mtb/classification/standings.h"
#include "mtb/classification/triathletes_home.h"

namespace mtb {

/// The classification of the race in work at any moment, and the list of it that the operator has chosen.
class Classification : public QObject {
    Q_OBJECT

public:
    enum class Copies { none, ofTheLap };

    explicit Classification(LapRace& race);

    /// As the last classification left it.
    const Standings& standings() const { return standings_; }
    /// The categories whose leader has ridden all his laps.
    const QStringList& finishing() const { return finishing_; }

    const View& view() const { return view_; }
    /// For the next classification. A group also becomes the one that counts where categories are repeated.
    void setView(const View& view);
    const Filters& filters() const { return filters_; }
    void setFilters(const Filters& filters) { filters_ = filters; }

    /// Works results and places out from the lap files, and stores them in one transaction: after a Failure the old
    /// ones stand. Then it writes what follows from them, and returns why any of that could not be written.
    QStringList faClasificacio(Copies copies = Copies::none);
    /// The same for the last time: nobody is awaited any more. Several races of an event are left to its
    /// classifications, and only the screens are told.
    QStringList endRace();
    /// Why the last one failed; empty when it was made.
    const QString& failure() const { return failure_; }
    /// The last one failed. Or without a further pass somebody whom it expected seems to have given up since, or to be
    /// home after all.
    bool isOutdated() const;
    /// Any list as the passes give it now; nothing is stored, and what is shown stays.
    Standings standingsOf(const View& view) const;
    /// The riders of each group with their places in it, for screens that choose the group themselves.
    std::vector<Rider> groupByGroup() const;
    /// The rider with his places of the general classification, whatever list is shown.
    Rider inGeneral(const Rider& rider) const;
    /// The same, but where groups have no common winner his place is the one in his group, as on paper.
    Rider asOnPaper(const Rider& rider) const;
    /// Bibs of triathletes who were missed at a taking, or should be home by now.
    const std::set<int>& lackingTaking() const { return triathletes_.lackingTaking; }
    /// Also of those who may still be on their way, as the first are home; in any lap race, whoever has passed but has
    /// no finish.
    std::set<int> mayLackTaking() const;
    /// Shows the chosen list so, without storing anything.
    void listAgain();
    /// Stores laps and times of those who have passed, and leaves the places alone.
    void actualitzaMasterPas();

Q_SIGNALS:
    /// `standings()` is new.
    void changed();
    /// New results and places are stored: the moment for whoever publishes them.
    void classified(mtb::Classification::Copies copies);

private:
    QStringList classify(Copies copies, std::optional<common::RaceTime> now);
    void beginRace();
    bool keepsPlacesInVain(const LapsByBib& byBib, std::optional<common::RaceTime> now) const;
    Filters filtersFor(const View& view) const;

    LapRace& race_;
    View view_;
    Filters filters_;
    Standings standings_;
    QString failure_;
    QStringList finishing_;
    std::vector<int> expected_; ///< the ids of those whose places `standings_` leaves free
    TriathletesHome triathletes_; ///< as `standings_` has them
};

}
