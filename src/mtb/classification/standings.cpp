#include "mtb/classification/standings.h"

#include "challenge/texts.h"
#include "common/stored_names.h"
#include "mtb/classification/lap_results.h"
#include "mtb/kind_rules.h"
#include "mtb/passes/pass_list.h"
#include "mtb/texts.h"
#include "platform/text/listed.h"
#include "printing/race/rider_columns.h"
#include "racedata/event_race.h"
#include "racedata/ranking/classification.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "road/texts.h"

#include <QSet>

#include <set>

namespace mtb {

using common::CategorySet;
using racedata::Status;

namespace {

/// By the number of the rule for ties that the race has chosen.
const QStringList pointsOrders = {
    "",
    "voltes,[puntos] DESC,arribada,dorsal;",
    "voltes,[puntos] DESC,[Pllocs] DESC,arribada,dorsal;",
    "voltes,[puntos] DESC,[Pllocs] DESC,[Sllocs] DESC ,arribada,dorsal;",
};

QString llegeixDesempats(const LapRace& race)
{
    if (!rules::rankedLiveByPoints.holdsFor(race.timed().kind))
        return {};
    const platform::Items rules(platform::linesIn(race.race().file(files::tieBreaks)));
    return pointsOrders.value(rules.number(0));
}

common::Ordering orderOf(const LapRace& race)
{
    common::RegistreCursa record = race.race().record();
    if (race.timed().hasOwnType()) // the event may have that of another race just now
        racedata::posaTipusCursa(record, race.race().installation(), race.timed().number());
    for (const QString& order : {llegeixDesempats(race), record.ordreGeneral})
        if (!order.trimmed().isEmpty())
            return common::Ordering::parse(order);
    return racedata::orderByLapsAndTime();
}

setup::CategorySelection selectionOf(const LapRace& race)
{
    return setup::readSelection(race.race().file(files::categorySelection))
        .value_or(setup::eachCategoryAlone(race.timed().categories));
}

Standings counted(std::vector<Rider> riders, const QString& title, const QString& unit, const QString& sentence)
{
    const QString count = QString::number(riders.size());
    return {{}, std::move(riders), title, count + u' ' + unit, sentence + "   " + count};
}

}

bool View::isFor(const Rider& rider, const TimedRace& timed) const
{
    if (kind == Kind::group)
        return timed.setup.groups.size() == 1 || timed.groupOf(rider) == group;
    return kind != Kind::categories || categories.contains(rider.categoria);
}

bool Filters::admit(const Rider& rider) const
{
    return racedata::Entrants{{}, grupClassificacio, competicio}.has(rider);
}

double averageSpeed(const TimedRace& timed, const Rider& rider, double km)
{
    const int due = timed.lapsDue(rider);
    const double ridden = rider.voltesG < due && timed.laps > 1 ? km * rider.voltesG / due : km;
    return common::RaceTime::storedOrZero(rider.tempsTotal).speedOver(ridden);
}

QString groupsTogether(const TimedRace& timed, const std::vector<Rider>& riders, platform::Language language)
{
    std::set<int> groups;
    for (const Rider& rider : riders)
        if (const int group = timed.groupOf(rider); group > 0)
            groups.insert(group);
    return groups.size() > 1 ? "  " + text::groupsRankedTogether.in(language).arg(platform::listed(groups)) : QString();
}

QString remarkOnRiders(const LapRace& race)
{
    if (race.field().riders().empty())
        return text::lapRaceHasNoRiders;
    const TimedRace& timed = race.timed();
    const bool mayShare
        = timed.repeatedCategories || common::ridersPerBib(timed.kind) > 1 || race.race().record().dorsalsRepetits == 1;
    std::vector<int> withoutRace, withoutLeg;
    std::set<int> worn, repeated;
    for (const Rider& rider : race.field().riders()) {
        if (rider.dorsal == 0)
            continue;
        if (!worn.insert(rider.dorsal).second && !mayShare)
            repeated.insert(rider.dorsal);
        if (timed.repeatedCategories && rider.numCursa == 0)
            withoutRace.push_back(rider.dorsal);
        if (timed.isRelay() && rider.copa.isEmpty())
            withoutLeg.push_back(rider.dorsal);
    }
    if (!withoutLeg.empty())
        return text::ridersWithoutLeg.with(int(withoutLeg.size()), platform::listed(withoutLeg));
    if (!repeated.empty())
        return text::repeatedBibs.with(int(repeated.size()), platform::listed(repeated));
    return withoutRace.empty()
        ? QString()
        : text::ridersWithoutRaceNumber.with(int(withoutRace.size()), platform::listed(withoutRace));
}

Placing::Placing(const LapRace& race, const Filters& filters, std::vector<Rider> riders, const LapsByBib& byBib,
    std::optional<common::RaceTime> now)
    : race_(race)
    , filters_(filters)
    , riders_(std::move(riders))
{
    // Where no times are taken, who has ended his race has "00:00:00" and the others have nothing. Between them too the
    // order of the passes counts.
    QSet<int> untimed;
    for (Rider& rider : riders_)
        if (rider.arribada > 0 && rider.tempsTotal.isEmpty()) {
            untimed.insert(rider.id);
            rider.tempsTotal = common::RaceTime().text();
        }
    const common::Ordering order = orderOf(race);
    if (const common::Ordering byTime = racedata::stageOrder(order, true); byTime != order) {
        racedata::sortBy(riders_, byTime);
        for (const Rider& rider : riders_)
            placesByTime_.insert(rider.id, int(placesByTime_.size()));
    }
    racedata::sortBy(riders_, racedata::stageOrder(order));
    for (Rider& rider : riders_)
        if (untimed.contains(rider.id))
            rider.tempsTotal.clear();
    const auto hasArrivedEarly = [&](const Rider& rider) {
        return rider.retirat == Status::arrived
            && (rider.voltes > 0 || race.timed().lapsDue(rider) < race.timed().laps);
    };
    if (now && std::ranges::any_of(riders_, hasArrivedEarly))
        expected_ = ridersExpected(riders_, byBib, *now);
}

std::vector<Rider> Placing::rank(const Choice& chosen, Places places)
{
    const auto isListed = [&](const Rider& rider) { return chosen(rider) && filters_.admit(rider); };
    std::vector<Rider*> held;
    for (Rider& rider : riders_)
        if (rider.arribada > 0 && rider.dorsal > 0 && rider.retirat != Status::withdrawn && isListed(rider)
            && (!race_.options().noClasVoltaPerduda || rider.voltes == 0))
            held.push_back(&rider);
    const auto startsWithFirst = [&](const Rider* rider) { return offsetOf(*rider) == offsetOf(*held.front()); };
    if (!placesByTime_.isEmpty() && !std::ranges::all_of(held, startsWithFirst))
        std::ranges::stable_sort(held, {}, [this](const Rider* rider) { return placesByTime_.value(rider->id); });
    // In one list of categories with laps of their own, the shorter race leads to no place above the longer one.
    const bool longerRaceLeads = places == Places::ofCategory && race_.timed().setup.groups.size() > 1;
    if (longerRaceLeads)
        std::ranges::stable_sort(
            held, std::greater(), [this](const Rider* rider) { return race_.timed().lapsDue(*rider); });
    std::vector<Rider> rows;
    rows.reserve(held.size());
    for (const Rider* rider : held)
        rows.push_back(*rider);

    static const auto tied = racedata::columnsNamed<Rider>({"voltes", "arribada", "centesimesTotals", "tempsTotal"});
    racedata::marcarExequo(rows, tied);
    racedata::posarClassificacio(rows, tied, racedata::tiedPoints(race_.race().record()));
    std::vector<Rider> expected;
    std::ranges::copy_if(expected_, std::back_inserter(expected), isListed);
    leavePlacesFree(rows, expected, longerRaceLeads);
    for (size_t i = 0; i < rows.size(); ++i) {
        if (places == Places::ofCategory)
            held[i]->ClasCat = rows[i].ClasCat = rows[i].clasificacio;
        held[i]->clasificacio = rows[i].clasificacio;
        held[i]->exequo = rows[i].exequo;
        held[i]->puntometro = rows[i].puntometro;
    }
    return rows;
}

std::vector<Rider> Placing::listed(const Choice& chosen, const QString& order) const
{
    std::vector<Rider> rows;
    std::ranges::copy_if(riders_, std::back_inserter(rows), [&](const Rider& rider) {
        return chosen(rider) && racedata::Entrants{{}, 0, filters_.competicio}.has(rider);
    });
    racedata::sortBy(rows, common::Ordering::parse(order));
    return rows;
}

QStringList Placing::posaLlocsCategories()
{
    QStringList finishing;
    for (const setup::CategoryEntry& entry : selectionOf(race_)) {
        const auto rows
            = rank([&](const Rider& rider) { return entry.categories.contains(rider.categoria); }, Places::ofCategory);
        if (racedata::comprovaLiderUltimaVolta(rows, race_.voltaActual()))
            finishing.append(entry.title);
    }
    return finishing;
}

Standings Placing::list(const View& view)
{
    language_ = view.language;
    Standings standings = [&] {
        switch (view.kind) {
        case View::Kind::group:
            return group(view);
        case View::Kind::categories:
            return categories(view);
        case View::Kind::notPassed:
            return notPassed(view.order);
        case View::Kind::notClassified:
            return notClassified();
        case View::Kind::withdrawn:
            return withdrawn();
        case View::Kind::general:
            break;
        }
        return general();
    }();
    standings.view = view;
    return standings;
}

Standings Placing::ranked(std::vector<Rider> riders, const QString& title, double km) const
{
    Standings standings = counted(std::move(riders), title, said(text::clasif), said(text::corredorsClassificats));
    standings.kmClassificacio = km;
    if (!standings.riders.empty())
        standings.velocitatMitjana = averageSpeed(race_.timed(), standings.riders.front(), km);
    return standings;
}

Standings Placing::general()
{
    const RidersOfLap riding(riders_, race_.timed(), race_.voltaActual());
    const QString title = race_.lapOfRace() >= race_.timed().laps
        ? said(text::classificacioGeneral)
        : QString("%1   %2  %3")
              .arg(said(text::clasGeneralProvisional), QString::number(race_.lapOfRace()), said(text::volta));
    // Where categories are repeated, this is one group's classification too.
    const int group = filters_.grupClassificacio;
    const QString ofGroup = group > 0
        ? QString("  ( %1 - %2 Kms )").arg(group).arg(printing::figure(race_.timed().setup.group(group).km))
        : QString();
    return ranked(rank([&](const Rider& rider) { return riding.has(rider); }, Places::general), title + ofGroup);
}

Standings Placing::group(const View& view)
{
    const TimedRace& timed = race_.timed();
    const racedata::LapGroup& group = timed.setup.group(view.group);
    const QString blanks(view.group <= 2 ? 1 : 2, u' ');
    const QString title = said(text::classificacioGeneralDe) + "  " + said(text::numberedLapRace).arg(view.group)
        + blanks + QString::number(group.voltes) + blanks + said(text::voltes1343);
    return ranked(rank([&](const Rider& rider) { return view.isFor(rider, timed); }, Places::general), title, group.km);
}

Standings Placing::categories(const View& view)
{
    auto rows = rank(
        [&](const Rider& rider) {
            return view.isFor(rider, race_.timed()) && !(filters_.withoutDayRiders && rider.codiUCI.startsWith(u"DIA"));
        },
        Places::ofCategory);
    const int ofLeader = rows.empty() ? 0 : race_.timed().groupOf(rows.front());
    const QString title
        = said(text::classificacioDe) + "  -  " + view.title + groupsTogether(race_.timed(), rows, language_);
    return ranked(std::move(rows), title, ofLeader > 0 ? race_.timed().setup.group(ofLeader).km : 0);
}

Standings Placing::notPassed(const QString& order) const
{
    const TimedRace& timed = race_.timed();
    const bool single = race_.options().singleEntry;
    const int lap = single ? race_.leader().laps : race_.voltaVista();
    const RidersOfLap riding(riders_, timed, single ? race_.voltaActual() : lap);
    const auto byBib = riddenLaps(race_);
    // In the last list a pass need not be the last one.
    const bool isLastList = timed.laps > 0 && lap == race_.voltaActual() && !race_.hasNextLap();
    const auto hasPassed = [&](const Rider& rider) {
        const RiddenLaps ridden = byBib.value(rider.dorsal);
        if (!isLastList)
            return std::ranges::count(ridden, lap, &RiddenLap::lap) > 0;
        if (ridden.empty() || ridden.back().isFinish)
            return !ridden.empty();
        // Behind a winner who is disqualified a lapped rider has ended his race all the same. Who came level with one
        // may ride on.
        return rider.retirat == Status::arrived && !ridden.back().mayBeFinish && !race_.options().classifiesAll;
    };
    const auto isAwaited = [&](const Rider& rider) {
        if (single)
            return riding.has(rider) && rider.voltesG < std::min(lap, timed.lapsDue(rider));
        return !hasPassed(rider) && riding.has(rider)
            && (timed.laps == 0 || timed.isRelay() || timed.lapsDue(rider) >= lap);
    };
    return counted(listed(
                       [&](const Rider& rider) {
                           return rider.dorsal > 0 && rider.retirat != Status::withdrawn && filters_.admit(rider)
                               && isAwaited(rider);
                       },
                       order),
        QString("%1 %2 %3").arg(said(text::corredorsQueNoPassen), QString::number(lap), said(text::volta)),
        said(text::noArrib), said(text::corredorsQueNoHanArribat));
}

Standings Placing::notClassified() const
{
    const RidersOfLap riding(riders_, race_.timed(), race_.voltaActual());
    const auto isUnplaced = [&](const Rider& rider) {
        return rider.arribada == 0 && rider.retirat != Status::withdrawn && riding.has(rider);
    };
    return counted(listed(isUnplaced, "dorsal"), said(text::corredorsNoClassificats), said(text::noClasif),
        said(text::corredorsQueNoEsClassifiquen));
}

Standings Placing::withdrawn() const
{
    const RidersOfLap riding(riders_, race_.timed(), race_.voltaActual());
    auto rows
        = listed([&](const Rider& rider) { return rider.retirat == Status::withdrawn && riding.has(rider); }, "dorsal");
    const QString heading = said(text::corredorsRetirats) + " :";
    const QString title = heading + u' ' + QString::number(rows.size());
    return counted(std::move(rows), title, said(text::withdrawnUnit), heading);
}

}
