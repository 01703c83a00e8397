#include "timetrial/timing/corrections.h"

#include "common/stored_names.h"
#include "common/values/typed_over.h"
#include "platform/failure.h"
#include "racedata/ranking/resets.h"
#include "timetrial/texts.h"
#include "timetrial/timing/crossings.h"
#include "timetrial/timing/time_remarks.h"
#include "timetrial/under_way.h"

#include <algorithm>
#include <ranges>

namespace timetrial {

namespace {

std::vector<Starter*> demanded(const Trial& trial, Starters& starters, const Starter& picked)
{
    const auto riders = trial.ridingWith(starters, picked);
    if (riders.empty())
        throw platform::Failure(text::riderHasLeftStartList);
    return riders;
}

/// A clock that is stopped has read at least what the last rider was timed with.
std::optional<RaceTime> latestReading(const Trial& trial)
{
    if (const auto now = readingOnTheRoad(trial))
        return now;
    std::optional<RaceTime> latest;
    for (const Starter& starter : trial.starters())
        latest = std::max(latest, starter.arrival({trial.serieActual()}));
    return latest;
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
    QString doubt;
    const QString remark = trial.change([&](Starters& starters, platform::Transaction&) {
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
            doubt = QString(ofTime + u' ' + remarkOnReturn(status, *starter)).trimmed();
        }
    });
    return QString((refused.isEmpty() ? doubt : refused.words()) + u' ' + remark).trimmed();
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

QString changeStarts(Trial& trial, const std::function<QString(Starters&)>& work)
{
    QString remark;
    const QString ofTeams = trial.change([&](Starters& starters, platform::Transaction&) { remark = work(starters); });
    return QString(remark + u' ' + ofTeams).trimmed();
}

QString recalculaTemps(Trial& trial)
{
    return changeStarts(trial, [&](Starters& starters) {
        return recalculaTemps(trial, racedata::startListOf(starters, trial.serieActual()));
    });
}

QString recalculaTemps(const Trial& trial, std::span<Starter* const> starters)
{
    const racedata::TimingPoint finish{trial.serieActual()};
    const racedata::TotalRule rule = trial.totalRule();
    std::vector<FormerOf> formers;
    for (Starter* starter : starters)
        if (trial.track() || starter->start(finish.serie)) {
            formers.push_back({starter, starter->arrival(finish)});
            followChip(trial, *starter);
            racedata::calculaTempsCursa(*starter, finish.serie, rule);
        }
    return remarkOnOtherArrivals(formers, finish);
}

std::set<int> timedOtherwise(const Trial& trial, const Starters& changed)
{
    const int serie = trial.serieActual();
    const auto now = latestReading(trial);
    std::set<int> ids;
    for (size_t index = 0; index < changed.size(); ++index) {
        const Starter& former = trial.starters()[index];
        const auto left = former.start(serie);
        const bool hasLeftOtherwise = left && left <= now && changed[index].start(serie) != left;
        const auto isOther = [&](int point) {
            return changed[index].time({serie, point}) != former.time({serie, point});
        };
        if (hasLeftOtherwise || std::ranges::any_of(std::views::iota(0, racedata::intermediatePoints + 1), isOther))
            ids.insert(former.id);
    }
    return ids;
}

QString followChips(Trial& trial)
{
    const auto follow = [&](Starters& starters) {
        std::vector<Starter*> read;
        for (Starter& starter : starters)
            if (starter.chipReads.contains({trial.serieActual()}))
                read.push_back(&starter);
        return recalculaTemps(trial, read);
    };
    Starters tried = trial.starters();
    return follow(tried).isEmpty() ? QString() : changeStarts(trial, follow);
}

}
