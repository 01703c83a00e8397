#include "racedata/ranking/ranking.h"

#include "racedata/kind_rules.h"

#include <cmath>

namespace racedata {

using common::RaceTime;

ranking::SortValue ranking::sortValue(const QString& text, const char* column)
{
    if (!QLatin1String(column).startsWith(QLatin1String("temps"), Qt::CaseInsensitive))
        return {0, text};
    // Of whom only bonuses count so far, "-00:00:10" is the best.
    if (text.startsWith(u'-'))
        return {-double(RaceTime::storedOrZero(text.sliced(1)).thousandths()), text};
    // Times have two digits for minutes and seconds, so a longer one has more hours.
    constexpr int longest = 100;
    return {double(text == common::noTime ? longest : text.size()), text};
}

TotalRules TotalRules::of(const common::RegistreCursa& record, common::RaceKind kind, int race, bool withBonuses)
{
    TotalRules rules;
    rules.kind = kind;
    rules.withBonuses = withBonuses;
    // Between timing points on the way there are no laps to lose: a missed one costs no time.
    if (!rules::lappedTimeIsNotStretched.holdsFor(kind) && record.passosIntermedis == 0) {
        rules.laps = record.grupOfRace(race).voltes;
        // An ordinary race always has one lap at least: that says nothing.
        if (rules.laps <= 1)
            rules.laps = 0;
    }
    return rules;
}

std::optional<RaceTime> TotalRules::total(RaceTime time, int lapsLost, RaceTime added, int points) const
{
    if (laps > 0 && lapsLost >= laps)
        return {};
    // Seconds won at sprints make up for gaps on the road. When somebody wins a lap all others are a lap behind, and
    // their gaps are stretched: so are those seconds.
    if (rules::sprintsTakeSecondsOff.holdsFor(kind.type))
        time = time - RaceTime::ofSeconds(points);
    if (laps > 0 && lapsLost > 0)
        time = time.scaled(laps, laps - lapsLost);
    if (withBonuses)
        time += added;
    return std::max(time, RaceTime());
}

void calculaTempsTotal(std::vector<Rider>& riders, const TotalRules& rules)
{
    for (Rider& rider : riders) {
        const auto total = rules.totalOf(rider);
        rider.tempsTotal = total ? total->text() : QString::fromUtf16(common::noTime);
    }
}

std::optional<RaceTime> tancamentControl(std::optional<RaceTime> winner, double percent)
{
    if (!winner || winner->seconds() == 0 || percent >= noTimeLimit)
        return {};
    return winner->cutTo(1000).scaled(100 + percent, 100);
}

void acumulaGeneral(std::vector<Rider>& riders)
{
    for (Rider& rider : riders) {
        const auto before = RaceTime::stored(rider.tempsTotal);
        const auto stage = RaceTime::stored(rider.temps);
        rider.tempsGen = common::storedText(before && stage ? std::optional(*before + *stage) : std::nullopt);
        rider.centesimesGen = rider.centesimesTotals + rider.centesimes;
        rider.puntometroGen = rider.puntometro + rider.puntometroEta;
    }
}

Gap Gap::between(const QString& first, const QString& later)
{
    const auto leader = RaceTime::stored(first);
    const auto own = RaceTime::stored(later);
    if (!leader || !own || *own < *leader)
        return {};
    QString text = (*own - *leader).text();
    while (text.startsWith(u'0') || text.startsWith(u':'))
        text.remove(0, 1);
    return {text, text.isEmpty() ? " mt." : text.size() <= 2 ? "seg." : text.size() <= 5 ? "min." : "hor."};
}

void calculaDiferencies(std::vector<Rider>& riders, common::RaceKind kind, const QString& lapsWord)
{
    calculaDiferencies(riders, &Rider::tempsTotal, &Rider::diferencia, &Rider::Unitats);
    if (rules::tiedByTotalTime.holdsFor(kind))
        for (Rider& rider : riders)
            if (rider.diferencia.isEmpty() && rider.centesimesTotals != riders.front().centesimesTotals)
                rider.Unitats.clear();
    if (rules::lappedKeepTheirGap.holdsFor(kind))
        return;
    for (size_t i = 1; i < riders.size(); ++i) {
        const int behind = lapsBehind(riders.front(), riders[i]);
        if (behind == 0)
            continue;
        riders[i].diferencia = QString(" %1 ").arg(behind) + lapsWord.trimmed();
        riders[i].Unitats = QString();
    }
}

std::optional<int> comprovaLiderUltimaVolta(const std::vector<Rider>& riders, int lap)
{
    for (const Rider& rider : riders)
        if (rider.ClasCat == 1 && rider.voltes == 0 && rider.nVoltes <= lap)
            return rider.nVoltes;
    return {};
}

}
