#include "timetrial/timing/corrections.h"

#include "common/stored_names.h"
#include "common/values/typed_over.h"
#include "platform/failure.h"
#include "racedata/ranking/resets.h"
#include "timetrial/texts.h"
#include "timetrial/timing/crossings.h"
#include "timetrial/timing/time_remarks.h"

namespace timetrial {

namespace {

std::vector<Starter*> demanded(const Trial& trial, Starters& starters, const Starter& picked)
{
    const auto riders = trial.ridingWith(starters, picked);
    if (riders.empty())
        throw platform::Failure(text::riderHasLeftStartList);
    return riders;
}

}

QString corregeixTemps(
    Trial& trial, const Starter& picked, std::optional<RaceTime> start, std::optional<RaceTime> arrival)
{
    const racedata::TotalRule rule = trial.totalRule();
    common::TypedOver refused;
    /// Another computer may have stored a time since he was picked: what is typed here does not go over it.
    const auto isChanged
        = [&](std::optional<RaceTime> typed, std::optional<RaceTime> before, std::optional<RaceTime> stored) {
              const bool isFree = stored == before || stored == typed;
              if (typed != before && !isFree)
                  refused.add(trial.shown(typed), trial.shown(stored));
              return typed != before && isFree;
          };
    return trial.change([&](Starters& starters) {
        QString doubt;
        for (Starter* starter : demanded(trial, starters, picked)) {
            const Starter before = starter->id == picked.id ? picked : *starter; // he may share the bib
            const auto former = starter->arrival(trial.at());
            const racedata::Status status = starter->retirat;
            const int serie = trial.serieActual();
            if (isChanged(start, before.start(serie), starter->start(serie)))
                starter->setStart(serie, start);
            const bool isNew = arrival && isChanged(trial.cut(*arrival), before.arrival(trial.at()), former);
            if (isNew)
                racedata::desaTempsCorredor(*starter, trial.at(), trial.cut(*arrival), rule);
            followChip(trial, *starter);
            racedata::calculaTempsCursa(*starter, serie, rule);
            const QString ofTime = remarkOn(trial, isNew ? std::nullopt : former, *starter);
            doubt = oneRemark({ofTime, remarkOnReturn(status, *starter)});
        }
        return refused.isEmpty() ? doubt : refused.words();
    });
}

void esborraArribada(Trial& trial, const Starter& picked)
{
    const racedata::TotalRule rule = trial.totalRule();
    trial.change([&](Starters& starters, platform::Transaction& transaction) {
        for (Starter* starter : demanded(trial, starters, picked)) {
            racedata::desaTempsCorredor(*starter, trial.at(), {}, rule);
            // Those of a team's riders go with it anyhow.
            if (!trial.track() && !trial.isOfTeams() && !starter->club.isEmpty())
                racedata::esborraTemps(transaction, tables::teams, starter->club);
        }
    });
}

}
