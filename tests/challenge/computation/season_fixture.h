#pragma once
#include "challenge/update/new_standings.h"
#include "common/stored_names.h"
#include "platform/files/paths.h"
#include "setup/categories/category_selection.h"
#include "setup/scales/prize_list.h"
#include "support/office.h"
#include "support/series/season.h"

#include <map>

namespace challenge {

using test::scored;
using test::timed;
using test::unplaced;

/// A series whose races a test writes down, and its standings.
class SeasonFixture : public test::Office {
protected:
    using Rider = racedata::Rider;
    using Season = test::Season;
    using Settings = common::RegistreChallenge;
    using Status = racedata::Status;
    using Team = racedata::Team;

    static Computed computed(const Season& season, bool senseArribada = false)
    {
        common::Series series = season.series();
        return updateStandings(series, {int(series.raceNames().size()), senseArribada}).value();
    }
    static Standings standingsOf(const Season& season) { return computed(season).standings; }

    static const RiderStanding& riderOf(const Standings& standings, int bib)
    {
        return standings.riders.at(
            size_t(std::ranges::find(standings.riders, bib, &Rider::dorsal) - standings.riders.begin()));
    }
    /// The bibs of the general, the leader first.
    static QList<int> general(const Standings& standings)
    {
        std::multimap<int, int> byPlace;
        for (const RiderStanding& rider : standings.riders)
            if (rider.clasificacio > 0)
                byPlace.emplace(rider.clasificacio, rider.dorsal);
        QList<int> bibs;
        for (const auto& [place, bib] : byPlace)
            bibs.append(bib);
        return bibs;
    }
    static QString storedText(const Season& season, const QString& select)
    {
        return season.series()
            .database()
            .readOne(select, {}, [](const platform::Row& row) { return row.text(0); })
            .value();
    }

    static Rider with(Rider rider, const std::function<void(Rider&)>& change)
    {
        change(rider);
        return rider;
    }
    static Team team(const QString& club, int place, const QString& time, double points = 0, int riders = 4)
    {
        Team made;
        made.club = club;
        made.clasificacio = place;
        made.temps = time;
        made.puntsChallenge = points;
        made.numeroCorredors = riders;
        return made;
    }

    /// In place of one general for all.
    static void rankBy(const Season& season, QString Settings::*scope)
    {
        season.set([&](Settings& settings) { settings.perGeneral = "no", settings.*scope = "si"; });
    }
    static void selectCategories(const Season& season, const setup::CategorySelection& selection)
    {
        setup::writeSelection(platform::joined(season.folder(), files::categorySelection), selection);
    }
    static void writePrizes(const Season& season, const QString& name, std::vector<double> places)
    {
        setup::Scale scale;
        scale.places = std::move(places);
        scale.write(platform::joined(season.folder(), name + ".prm"), setup::Scale::Layout::prizes);
    }
};

}
