#pragma once
#include "challenge/lists/generals.h"
#include "common/office/print_titles.h"
#include "common/series/series.h"

namespace challenge {

struct ReportOptions {
    bool provisional = false; ///< the last race's finish is missing, and the special classifications say so
    int race = 0; ///< the general holds only the categories of this race of the event; 0 all
};

/// All that the reports of a series print, so that they are functions of it alone.
struct StandingsPaper {
    /// Of the list of races at the head of the reports.
    struct ListedRace {
        QString date;
        int pointsToWinner = 0;
    };
    struct Finisher {
        int dorsal = 0;
        QString name; ///< "Surname,Name"
    };

    const Standings& standings;
    common::RegistreCursa record = {}; ///< of the last race that counts
    common::RaceKind kind = {};
    DividedRace divided = {};
    common::CategorySet categories = {}; ///< that ride it
    common::PrintTitles titles = {};
    platform::Language language = platform::language(); ///< of words that are no titles
    ReportOptions options = {};
    bool isOnTrack = false;
    SeriesSelections selections = {};
    std::vector<ListedRace> listedRaces = {}; ///< one for each of the standings' races, in a series by points
    std::vector<Finisher> firstOfLastRace = {}; ///< of a stage only those who go on
    std::optional<QStringList> officialRemarks = {};

    /// Reads the folders of the series and its races; a Failure when the last race or its printed titles cannot be
    /// read.
    static StandingsPaper read(const common::Series& series, const Standings& standings, ReportOptions options = {});

    const common::RegistreChallenge& settings() const { return standings.settings; }
    int races() const { return int(standings.races.size()); }
    bool isByTime() const { return standings.settings.isByTime(); }
    /// One for each lap group or course.
    bool hasSeveralGenerals() const
    {
        return strandOfGeneral(settings()) == Strand::lapGroup || mainCourse(divided.record) != Course::any;
    }
    /// Of the whole event, or of the race that the options name.
    ListEntry general() const
    {
        return options.race > 0 ? generalOfRace(settings(), divided, options.race)
                                : generalEntry(settings(), divided.record);
    }
    /// What is listed for an entry: for the general that of the race that the options name, or those of all lap groups
    /// or courses.
    std::vector<ListEntry> listsOf(const ListEntry& entry) const;
};

}
