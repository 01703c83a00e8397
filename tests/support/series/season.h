#pragma once
#include "common/race/race.h"
#include "common/series/series.h"
#include "racedata/rider.h"
#include "racedata/team.h"

namespace test {

/// A series on the disk, set up as its window would, whose races are added with their results as given.
class Season {
public:
    enum class Kind { points, stages, track };
    Season(const common::Installation& installation, Kind kind, const QString& name = "001 Copa de prova");

    const QString& folder() const { return folder_; }
    common::Series series() const { return {installation_, folder_}; }
    void set(const std::function<void(common::RegistreChallenge&)>& change) const;

    /// Behind the others; gives its folder.
    QString addRace(std::vector<racedata::Rider> riders, std::vector<racedata::Team> teams = {},
        const std::function<void(common::RegistreCursa&)>& change = {});
    /// Races count from 1.
    std::shared_ptr<common::Race> race(int number) const;

private:
    const common::Installation& installation_;
    Kind kind_;
    QString folder_;
    int races_ = 0;
};

/// The invented rider with this bib, classified with a time or with points.
racedata::Rider timed(int bib, int place, const QString& time);
racedata::Rider scored(int bib, int place, double points);
racedata::Rider unplaced(int bib, racedata::Status status);

}
