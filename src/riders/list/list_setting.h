#pragma once
#include "common/race/race.h"
#include "common/series/registre_challenge.h"
#include "racedata/masters/masters.h"

#include <QDate>

namespace riders {

enum class When;

/// What the rider list is opened for. Menus, columns and filters say by it when they are there.
struct ListSetting {
    enum class Mode {
        race, ///< the registration list of a race
        track, ///< that of a track meeting
        master, ///< licence holders are maintained
    };
    Mode mode = Mode::race;
    common::RaceKind kind;
    common::RegistreCursa record; ///< empty for masters
    common::RegistreChallenge series; ///< of the challenge or stage race, if there is one
    bool isOneDay = true; ///< stands among the one-day races or the track meetings
    QString master; ///< name of the one that is maintained, or in which riders are looked up
    QString table; ///< its table

    static ListSetting of(const common::Race& race, const racedata::MasterChoice& master);
    static ListSetting ofMaster(const racedata::MasterChoice& master);

    bool isRace() const { return mode != Mode::master; }
    bool hasSeriesMaster() const { return master == racedata::nameOfSeriesMaster; }
    /// On which transponders must be valid: that of the race, else today.
    QDate day() const;
    /// The names of the special classifications 1 to 4 that riders can be marked for; the others empty.
    /// In its master a challenge has its own two.
    std::array<QString, 4> clas() const;
    /// That of `When::clas1` to `clas4`; empty for any other.
    QString clasOf(When when) const;
};

/// When something is there.
enum class When {
    always,
    race, ///< also a track meeting
    master,
    masterPrincipal, ///< the principal master is maintained
    masterOther, ///< another one
    masterWithSanctions, ///< the principal one, or that of a series
    raceOrSeriesMaster,
    masterWithBackups, ///< any but those by kind of race
    masterWithCategories, ///< where the operator chooses whose riders are listed
    series, ///< a challenge or stage race
    masterOrSeries,
    masterOrNotOneDay,
    cupMarks, ///< in a relay the legs stand in their place
    cups, ///< riders can be marked for a cup
    repeatedCategories, ///< a category may ride in several races
    dayLicences, ///< not only federated riders
    teamMarks, ///< only marked riders score for their team
    teamMarksOrMaster,
    teamMarksOfSeries,
    clas1,
    clas2,
    clas3,
    clas4,
};
bool holds(When when, const ListSetting& setting);

}
