#include "timetrial/hand_off.h"

#include "common/stored_names.h"
#include "timetrial/classification.h"
#include "timetrial/kind_rules.h"

#include <QHash>

namespace timetrial {

using racedata::Rider;
using screens::LastAndNext;

namespace {

QString named(const Starter& starter)
{
    return LastAndNext::named(starter.dorsal, starter.cognom1, starter.nom);
}

LastAndNext lastAndNext(const Trial& trial, const LastArrivals& last)
{
    const bool isTotalShown = trial.puntControl() == 0 && !trial.isDownhill(); // there it is that of the better run
    LastAndNext riders;
    const std::array arrived = {last.ultimArribat, last.penultimArribat};
    for (size_t i = 0; i < arrived.size(); ++i)
        if (const Row starter = trial.starting(arrived[i]); starter && starter->time(trial.at()))
            riders.arrived[i] = {
                named(*starter), trial.shown(isTotalShown ? starter->total() : starter->time(trial.at())), arrived[i]};
    const std::array expected = buscaPropersArribar(trial);
    for (size_t i = 0; i < expected.size(); ++i)
        if (const Row starter = trial.starting(expected[i]))
            riders.expected[i]
                = {named(*starter), trial.serieActual() == 2 ? starter->tempsSortida2 : starter->tempsSortida};
    return riders;
}

/// The copy of the results that the race keeps.
void actualitzaTempsMangues(platform::Transaction& transaction)
{
    const QString times
        = "temps,centesimes,temps2,centesimes2,tempsTotal,centesimesTotals,tempsArribada,tempsArribada2";
    transaction.run(QString("UPDATE %1 SET (%3)=(SELECT %3 FROM %2 WHERE DNI=%1.DNI) "
                            "WHERE DNI<>'' AND DNI IN (SELECT DNI FROM %2)")
                        .arg(screens::shownRace, tables::riders, times));
}

void renewOwnCopy(Trial& trial)
{
    platform::Database& race = trial.race().database();
    if (trial.serieActual() != 2 && race.isEmpty(screens::shownRace))
        return;
    platform::Transaction transaction(race);
    if (trial.serieActual() == 2)
        racedata::posaSeries(transaction);
    actualitzaTempsMangues(transaction);
    transaction.commit();
}

/// Each race with its places at the point in work, and with who is outside the limit. Neither is stored before the
/// classification.
screens::Results results(const Trial& trial)
{
    if (trial.track())
        return screens::ofTrackEvent(trial.table());
    QHash<int, std::pair<Classified, bool>> byId;
    for (const auto race : trial.races()) {
        const Classification list = calculaClasificacio(trial, {.general = true, .race = race});
        for (const Classified& place : list.rows)
            byId.insert(place.starter->id, {place, list.hasLimit});
    }
    const auto place = [byId](Rider& rider) {
        const auto [placed, hasLimit] = byId.value(rider.id);
        rider.clasificacio = placed.place;
        rider.ClasCat = placed.inCategory;
        rider.puntometro = placed.points;
        rider.exequo = placed.tied ? "*" : "";
        if (hasLimit && placed.place > 0)
            rider.retirat = placed.isLate ? racedata::Status::outsideLimit : racedata::Status::arrived;
        return true;
    };
    return screens::placedBy(place, trial.puntControl());
}

}

screens::HandOff handOff(Trial& trial, const Timekeeper& timekeeper)
{
    const common::Race& race = trial.race();
    constexpr int wholeEvent = 0;
    screens::HandOff handOff = screens::HandOff::of(race, results(trial), wholeEvent);
    handOff.at = trial.at();
    if (trial.track())
        return handOff;
    handOff.showsArrivals = true;
    if (rules::screensFollowRiders.holdsFor(race.kind())) {
        handOff.oneByOne = {lastAndNext(trial, timekeeper.lastArrivals()), timekeeper.clock().started()};
    }
    renewOwnCopy(trial);
    return handOff;
}

printing::LivePage livePage(const Trial& trial)
{
    const Classification list = calculaClasificacio(trial, {.general = true});
    printing::LivePage page{.file = printing::LivePage::File::general,
        .title = trial.race().record().titolCursa + " - " + list.title,
        .withThousandths = rules::screensFollowRiders.holdsFor(trial.race().kind())};
    for (const Classified& placed : list.rows) {
        Rider rider;
        rider.clasificacio = placed.place;
        rider.ClasCat = placed.inCategory;
        rider.dorsal = placed.starter->dorsal;
        rider.nom = placed.starter->nom;
        rider.cognom1 = placed.starter->cognom1;
        rider.categoria = placed.starter->categoria;
        rider.publicitat = placed.starter->publicitat;
        rider.temps = placed.time.text();
        rider.centesimes = placed.time.fraction();
        page.riders.push_back(std::move(rider));
    }
    return page;
}

}
