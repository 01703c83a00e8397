#include "racedata/ranking/bonuses.h"

#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/text/numbers.h"
#include "racedata/kind_rules.h"
#include "racedata/ranking/ranking.h"

#include <algorithm>

namespace racedata {

using common::RaceTime;

namespace {

constexpr int mostAtFinish = 5;

RaceTime bonusOf(const QString& list, int place)
{
    return RaceTime::ofSeconds(bonusSeconds(list, place));
}

void add(QString& bonus, RaceTime more)
{
    if (more > RaceTime())
        bonus = (RaceTime::storedOrZero(bonus) + more).text();
}

/// The first riders to arrive in the race; a place without seconds ends it.
void assignaBonifArribada(std::vector<Rider>& riders, const EventRace& race, const QString& list)
{
    std::vector<Rider*> arrived;
    for (Rider& rider : riders)
        if (hasCrossedTheLine(rider.retirat) && race.has(rider))
            arrived.push_back(&rider);
    // Two groups that were tied one behind the other share a number, and only their times tell them apart.
    std::ranges::stable_sort(arrived, {}, [](const Rider* rider) {
        const auto time = RaceTime::stored(rider->temps, rider->centesimes);
        return std::tuple(rider->arribada, !time, time.value_or(RaceTime()), rider->dorsal);
    });
    int place = 0;
    for (Rider* rider : arrived) {
        if (++place > mostAtFinish || bonusOf(list, place) == RaceTime())
            return;
        add(rider->bonifMeta, bonusOf(list, place));
    }
}

void assignaBonifPas(std::vector<Rider>& riders, const common::RegistreCursa& event, const PassOrder& order,
    const QString& list, QString Rider::*bonus)
{
    int place = 0;
    for (const PassOrder::Place& taken : order.places) {
        ++place;
        for (Rider* rider : ridersAt(order, taken, riders, event))
            add(rider->*bonus, bonusOf(list, place));
    }
}

/// Gives how many riders have others now.
int storeBonuses(platform::Transaction& transaction, const common::Race& race, common::RaceKind kind,
    const common::RegistreChallenge& settings)
{
    static const auto columns = columnsNamed<Rider>({"dorsal", "retirat", "arribada", "temps", "centesimes",
        "bonifTemps", "bonifManual", "bonifMeta", "bonifMV", "bonifMont", "bonifES", "categoria", "numCursa"});
    const auto before = readRows<Rider>(transaction, tables::riders, columns);
    auto after = before;
    posaBonificacions(after, racesToClassify(race), race.record(), kind, settings, race.folder());
    return changeRows(transaction, tables::riders, before, after, columns);
}

}

int bonusSeconds(const QString& list, int place)
{
    return int(platform::leadingNumber(list.mid(2 * (place - 1), 2)));
}

bool countsBonuses(const common::Race& race)
{
    return !common::isOfSeriesByTime(race);
}

void posaBonificacions(std::vector<Rider>& riders, const std::vector<EventRace>& races,
    const common::RegistreCursa& record, common::RaceKind kind, const common::RegistreChallenge& settings,
    const QString& folder)
{
    for (Rider& rider : riders)
        for (QString* bonus : {&rider.bonifMeta, &rider.bonifMV, &rider.bonifMont, &rider.bonifES})
            bonus->clear();

    if (!record.senseBonificacions && !rules::withoutBonuses.holdsFor(kind)) {
        for (const EventRace& race : races)
            assignaBonifArribada(riders, race, settings.bonifArribada);
        const struct {
            Special kind;
            const QString& list;
            QString Rider::*bonus;
        } atPasses[] = {
            {Special::metesVolants, settings.bonifMetesVolants, &Rider::bonifMV},
            {Special::muntanya, settings.bonifMuntanya, &Rider::bonifMont},
            {Special::esprintsEspecials, settings.bonifEsprints, &Rider::bonifES},
        };
        for (const auto& passes : atPasses)
            for (const RacePass& pass : passesOf(record, passes.kind))
                if (pass.givesBonus)
                    if (auto order = orderAt(pass, folder)) {
                        order->takeOutRepeated();
                        assignaBonifPas(riders, record, *order, passes.list, passes.bonus);
                    }
    }
    for (Rider& rider : riders)
        sumaBonificacions(rider);
}

void posaBonificacions(platform::Transaction& transaction, const common::Race& race, common::RaceKind kind)
{
    storeBonuses(transaction, race, kind, common::readSeriesRecord(race.folderAround()));
}

bool renewBonuses(platform::Transaction& transaction, const common::Race& race, common::RaceKind kind)
{
    common::RegistreChallenge settings;
    try {
        settings = common::readSeriesRecord(race.folderAround());
    } catch (const platform::Failure&) {
        return false;
    }
    return storeBonuses(transaction, race, kind, settings) > 0;
}

}
