#pragma once
#include "printing/classified_race.h"
#include "road/race_day.h"
#include "road/riders_at_work.h"
#include "setup/category_selection.h"

/// What the steps of a classification run work on.
namespace road {

/// What lies beside the database, read before the run begins.
struct RunSettings {
    QString folder; ///< the race's
    QString seriesFolder; ///< the one around it
    common::RegistreCursa record;
    common::RegistreChallenge series;
    common::PrintTitles titles;
    common::Sport sport = common::Sport::cycling;
    std::vector<RaceOfTheDay> races;
    std::optional<double> timeLimit; ///< percent; nothing when nobody can come too late
    setup::CategorySelection categories;
    bool provisional = false; ///< special classifications count riders who are still on the road

    static RunSettings of(const common::Race& race);

    /// A challenge whose races are added up by time.
    bool isSeriesByTime() const { return record.tipusCompeticio == "CHALLENGE" && series.tipus == "tiempo"; }
    bool isInSeries() const { return record.tipusCompeticio == "CHALLENGE" || record.tipusCompeticio == "VOLTES"; }
};

/// One race of the event with what was found out about it.
struct RaceAtWork {
    const RaceOfTheDay* day;
    racedata::RankingRules rules;
    printing::ClassifiedRace result;
};

struct Work {
    const RunSettings& settings;
    RidersAtWork riders;
    std::vector<racedata::Team> teams; ///< as stored, then as they will be
    std::vector<RaceAtWork> races;
    QStringList remarks;

    Work(const RunSettings& settings, std::vector<racedata::Rider> riders, std::vector<racedata::Team> teams);
};

/// The steps, in the order in which they build on each other.
void esborraClassificacio(Work& work);
void classificacioGeneral(Work& work);
void calculaPassosEspecials(Work& work);
void puntsRegularitat(Work& work);
void calculaClassificacionsEspecials(Work& work);
void premisClasMarcats(Work& work);
void calculaClasEquips(Work& work);
void classificacionsCategories(Work& work);
void copatarvenca(Work& work);
void mireDades(Work& work);

}
