#include "results/run/school_scores.h"

#include "racedata/clubs/same_club.h"

#include <map>

namespace results {

using racedata::clubKey;
using racedata::Rider;
using racedata::Team;

SchoolScores calculaClassificacioEquipsCategories(std::vector<Team> teams, const std::vector<SchoolGroup>& groups,
    const setup::Scale& scale, const common::RegistreCursa& record)
{
    constexpr int mostPlaces = 30;
    constexpr int countsAsScored = 3;
    SchoolScores scores;
    scores.lines = {{titleLine(record), ""}, {titleLine(record)}};
    std::map<QString, Team*> teamOf;
    for (Team& team : teams) {
        team.puntometro = team.puntsChallenge = 0;
        team.numeroClas = team.primerClas = 0;
        teamOf[clubKey(team.club)] = &team;
    }
    for (const SchoolGroup& group : groups) {
        scores.lines.report << "" << group.categories.fileText() << QString(68, u' ') + "Pts   Acum"
                            << QString(78, u'-');
        for (const Rider& rider : group.riders) {
            const int place = rider.clasificacio;
            const auto found = teamOf.find(clubKey(rider.club));
            if (found == teamOf.end() || place > std::min(int(scale.places.size()), mostPlaces))
                continue;
            Team& team = *found->second;
            const double points = scale.places[size_t(place - 1)];
            team.puntsChallenge += points;
            team.numeroClas = countsAsScored;
            if (team.primerClas == 0 || place < team.primerClas)
                team.primerClas = place;
            scores.lines.report.append(schoolLine(rider, points, team.puntsChallenge));
            scores.lines.series.append(seriesLine(rider, rider.temps));
        }
    }
    for (Team& team : teams) {
        team.puntsChallenge += team.numeroClas * scale.perClassificat + team.numeroCorredors * scale.perInscrit;
        team.puntometro = team.puntsChallenge;
    }
    scores.teams = std::move(teams);
    return scores;
}

}
