#include "track/meeting/scoring.h"

#include "common/series/series_record.h"
#include "platform/files/files.h"
#include "racedata/track/event_ranking.h"

#include <algorithm>
#include <map>

namespace track {

using racedata::Entrant;

namespace {

constexpr auto choicesFile = "Cat_Pista.dat";

bool meansEverybody(const QString& word)
{
    return word.trimmed().isEmpty() || word.trimmed() == u"todos";
}

/// The categories of those who score with this result. A Madison pair does when either of its riders does, whoever of
/// them holds it.
QStringList scoringCategories(
    const Entrant& entrant, const Entrants& entrants, const EventRules& rules, const Scorers& scorers)
{
    const bool isPair = racedata::disciplineOf(rules.event.clau) == racedata::Discipline::Name::madison;
    QStringList categories;
    for (const Entrant& rider : entrants)
        if (entrant.hasResult() && scorers.admits(rider.copa)
            && (&rider == &entrant || (isPair && rider.dorsal == entrant.dorsal)))
            categories << rider.categoria.toUpper();
    return categories;
}

void giveScalePoints(Entrants& entrants, const EventRules& rules, const Group& group, const Scorers& scorers)
{
    std::map<QString, std::vector<Entrant*>> fields;
    for (Entrant& entrant : entrants)
        if (const QStringList categories = scoringCategories(entrant, entrants, rules, scorers); !categories.isEmpty())
            fields[scorers.byCategory ? std::ranges::min(categories) : QString()].push_back(&entrant);
    for (auto& [category, field] : fields) {
        racedata::ordenaProva(field, racedata::disciplineOf(rules.event.clau), rules.points);
        for (Entrant* entrant : field)
            entrant->*group.won = rules.scale.of(entrant->clasificacio);
    }
}

/// Both riders of a pair get its place and points, and so both are among the placed.
void shareWithPartners(Entrants& entrants, std::vector<Entrant*>& placed, const Group& group)
{
    for (Entrant& partner : entrants) {
        if (partner.hasResult() || partner.dorsal == 0)
            continue;
        if (const Entrant* pair = racedata::carrierOf(entrants, partner.dorsal); pair->hasResult()) {
            partner.*group.won = pair->*group.won;
            partner.clasificacio = pair->clasificacio;
            placed.push_back(&partner);
        }
    }
}

}

ResultChoices ResultChoices::read(const common::Race& race)
{
    const QStringList items = platform::readItems(race.file(choicesFile)).value_or(QStringList());
    return {items.value(0) == u'S', items.value(1)};
}

void ResultChoices::store(const common::Race& race) const
{
    const QStringList lines = {byCategory ? "S" : "N", group};
    if (const QString path = race.file(choicesFile); platform::readLines(path) != lines)
        platform::writeLines(path, lines);
}

Scorers Scorers::of(const common::Race& race)
{
    const bool everybody = meansEverybody(race.record().repartimentPunts)
        || (race.record().isChallenge() && meansEverybody(common::readSeriesRecord(race.folderAround()).repartiment));
    return {!everybody, ResultChoices::read(race).byCategory};
}

EventRules EventRules::of(const common::Race& race, const racedata::TrackEvent& event)
{
    return {event, racedata::PointsRules::llegirDesempats(race, event.clau),
        setup::Scale::read(race.file(event.clau + ".pts")).value_or(setup::Scale())};
}

std::vector<Entrant*> classificaProva(Entrants& entrants, const EventRules& rules)
{
    std::vector<Entrant*> placed = racedata::finishersOf(entrants);
    racedata::ordenaProva(placed, racedata::disciplineOf(rules.event.clau), rules.points);
    return placed;
}

std::vector<Entrant*> puntuaProva(
    Entrants& entrants, const EventRules& rules, const Group& group, const Scorers& scorers)
{
    for (Entrant& entrant : entrants)
        entrant.*group.won = 0;
    if (group.scoresIn(rules.event)) {
        giveScalePoints(entrants, rules, group, scorers);
        for (Entrant& entrant : entrants)
            entrant.*group.won += entrant.*group.additional;
    }
    // Last, so that the places which stay are those of the whole field.
    std::vector<Entrant*> placed = classificaProva(entrants, rules);
    if (racedata::disciplineOf(rules.event.clau) == racedata::Discipline::Name::madison)
        shareWithPartners(entrants, placed, group);
    return placed;
}

}
