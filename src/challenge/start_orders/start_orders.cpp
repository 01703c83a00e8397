#include "challenge/start_orders/start_orders.h"

#include "challenge/computation/computation.h"
#include "challenge/kind_rules.h"
#include "challenge/lists/team_lists.h"
#include "common/race/race_folder.h"
#include "common/stored_names.h"
#include "platform/files/paths.h"
#include "platform/text/codepage.h"
#include "racedata/clubs/same_club.h"
#include "racedata/ranking/team_results.h"

#include <QSet>

namespace challenge {

using common::CategorySet;
using racedata::Status;

namespace {

struct Group {
    QStringList categories;
    Strand strand
        = Strand::category; ///< whose points order it, where the series gives any, and whose places are written
};

// clang-format off
/// In the order in which they start.
const Group gridGroups[] = {
    {{"F-M60"}}, {{"F-M50"}}, {{"F-M40"}}, {{"F-M30"}}, {{"F-CAD"}}, {{"F-JUN"}},
    {{"F-ELI", "F-S23", "F-S21"}, Strand::general},
    {{"MA-60"}}, {{"MA-50"}}, {{"MA-40"}}, {{"MA-30"}}, {{"CADET"}}, {{"JUNIO"}}, {{"SENIO"}},
    {{"ELITE", "SUB23", "SUB21"}, Strand::general},
    {{"E-PRO", "S-PRO"}}, {{"E-EXP", "SUEXP", "S-EXP"}},
};
const Group categoryGroups[] = {
    {{"F-CAD"}}, {{"F-JUN"}}, {{"F-ELI", "F-S23", "F-S21"}}, {{"MA-40", "MA-50", "MA-60"}}, {{"MA-30"}}, {{"CADET"}},
    {{"JUNIO"}}, {{"ELITE", "SUB23", "SUB21"}}, {{"E-PRO", "S-PRO"}}, {{"E-EXP", "SUEXP", "S-EXP"}},
};
// clang-format on

SortKeys<RiderStanding> gridKeys(const common::RegistreChallenge& settings, Strand wanted)
{
    const bool isGiven = wanted == Strand::general ? settings.scoresInGeneral() || settings.scoresByGroups()
                                                   : settings.scoresByCategories();
    return rankingKeys(settings, isGiven ? wanted : strandOfGeneral(settings));
}

/// Whoever has no place stands behind all who have one.
template <class Entry>
SortKeys<Entry> placedFirst(SortKeys<Entry> keys)
{
    keys.insert(keys.begin(), {[](const Entry& entry) {
        return racedata::ranking::SortValue{entry.clasificacio ? 0.0 : 1.0, {}};
    }});
    return keys;
}

class Writer {
public:
    Writer(const Standings& standings, const common::RegistreCursa& lastRace)
        : standings_(standings)
        , lastRace_(lastRace)
        , tiedInCategory_(standings.riders.size())
    {
        for (const auto& rider : classificacioPerCategoria(standings, lastRace))
            tiedInCategory_[rider.row] = rider.tied;
    }

    void ordreSortidaGeneral(const CategorySet& categories)
    {
        QStringList& timeTrial = files[generalOrderFile];
        QStringList& index = files[files::startOrder];
        const auto keys = placedFirst(generalKeys(standings_.settings));
        for (const auto& rider : lastFirst(categories, keys)) {
            timeTrial << line(timeTrial.size() + 1, rider, Strand::general);
            index << indexLine(rider->clasificacio, rider) + u',' + rider->categoria;
        }
    }

    void ordreSortidaCategories()
    {
        QStringList& timeTrial = files["Orden CRI categorias Cat.cri"];
        QStringList& grid = files["Orden categorias Cat.ord"];
        QStringList& index = files["Orden general Cat.txt"];
        QStringList& withCategories = files["Orden general Cat Cat.txt"];
        for (const Group& group : categoryGroups) {
            const RiderList riders
                = lastFirst(CategorySet(group.categories), placedFirst(generalKeys(standings_.settings)));
            auto position = qsizetype(riders.size());
            for (const auto& rider : riders) {
                timeTrial << line(timeTrial.size() + 1, rider, Strand::category);
                grid << line(position--, rider, Strand::category);
                index << indexLine(rider->clasChallengeCat, rider);
                withCategories << index.last() + u',' + rider->categoria;
            }
        }
    }

    void ordreSortidaBTT()
    {
        QStringList& timeTrial = files["Orden CRI categorias copa tarvenca BTT.cri"];
        QStringList& grid = files["Orden categorias copa tarvenca BTT.ord"];
        QStringList& index = files["Orden general BTT.txt"];
        QStringList& withCategories = files["Orden general Cat BTT.txt"];
        for (const Group& group : gridGroups) {
            RiderList riders
                = lastFirst(CategorySet(group.categories), placedFirst(gridKeys(standings_.settings, group.strand)));
            for (const auto& rider : riders)
                timeTrial << line(timeTrial.size() + 1, rider, group.strand);
            std::ranges::reverse(riders);
            int position = 0;
            for (const auto& rider : riders) {
                grid << line(grid.size() + 1, rider, group.strand);
                index << indexLine(++position, rider);
                withCategories << index.last() + u',' + rider->categoria;
            }
        }
    }

    void ordreSortidaEquips()
    {
        const std::vector<TeamStanding> starting = startingTeams();
        const TeamList teams = ranked(
            starting, [](const TeamStanding&) { return true; }, placedFirst(teamKeys(standings_.settings)));
        QStringList& lines = files["Orden CRI equips.cri"];
        for (auto team = teams.rbegin(); team != teams.rend(); ++team)
            lines << QString("%1,%2,%3,").arg(lines.size() + 1).arg((*team)->clasificacio).arg((*team)->exequo)
                    + (*team)->club;
    }

    StartOrders files;

private:
    bool hasLeft(Status status) const { return status == Status::withdrawn && lastRace_.isStageRace(); }

    /// In a stage race whoever still has riders: a stage without a place takes a team out of the general alone.
    std::vector<TeamStanding> startingTeams() const
    {
        std::vector<TeamStanding> starting;
        if (!lastRace_.isStageRace()) {
            std::ranges::copy_if(standings_.teams, std::back_inserter(starting), [](const TeamStanding& team) {
                return std::ranges::any_of(team.results, [](const TeamResult& race) { return race.place > 0; });
            });
            return starting;
        }
        starting = standings_.teams;
        QSet<QString> listed, riding;
        for (const TeamStanding& team : starting)
            listed.insert(racedata::clubKey(team.club));
        for (const RiderStanding& rider : standings_.riders) {
            if (hasLeft(rider.retirat) || !racedata::isTeam(rider.club))
                continue;
            const QString club = racedata::clubKey(rider.club);
            riding.insert(club);
            if (listed.contains(club))
                continue;
            listed.insert(club);
            starting.emplace_back().club = rider.club;
        }
        std::erase_if(
            starting, [&](const TeamStanding& team) { return !riding.contains(racedata::clubKey(team.club)); });
        return starting;
    }

    RiderList lastFirst(const CategorySet& categories, const SortKeys<RiderStanding>& keys) const
    {
        const auto starts = [&](const RiderStanding& rider) {
            return categories.contains(rider.categoria) && isOfTheCup(rider, standings_.settings)
                && !hasLeft(rider.retirat);
        };
        RiderList riders = ranked(standings_.riders, starts, keys);
        std::reverse(riders.begin(), riders.end());
        return riders;
    }

    /// Nothing stands in quotes: the reader takes the last field whole.
    QString line(qsizetype order, const Placed<RiderStanding>& rider, Strand strand) const
    {
        const bool general = strand == Strand::general;
        return QStringList{QString::number(order),
            QString::number(general ? rider->clasificacio : rider->clasChallengeCat),
            general ? rider->exequo : QString(tiedInCategory_[rider.row] ? "*" : ""), QString::number(rider->dorsal),
            rider->categoria, rider->DNI, rider->cognom1}
            .join(u',');
    }

    static QString indexLine(int order, const Placed<RiderStanding>& rider)
    {
        return QString::number(order) + u',' + rider->DNI;
    }

    const Standings& standings_;
    const common::RegistreCursa& lastRace_;
    std::vector<bool> tiedInCategory_;
};

/// Who starts, whatever else the lines say of him.
QStringList startersOf(const racedata::OrderLines& file)
{
    QStringList starters;
    for (const racedata::OrderLine& line : file.lines)
        starters.append(QString::fromLatin1(platform::toWindows1252(line.key)));
    return starters;
}

}

StartOrders ordresSortida(const StandingsPaper& paper)
{
    Writer writer(paper.standings, paper.record);
    writer.ordreSortidaGeneral(paper.categories);
    if (rules::withStartingGrid.holdsFor(paper.kind))
        writer.ordreSortidaBTT();
    writer.ordreSortidaCategories();
    writer.ordreSortidaEquips();
    return std::move(writer.files);
}

platform::FileSet ordresSortida(const common::Series& series, const Standings& standings)
{
    platform::FileSet set(platform::FileSet::Kind::lasting);
    const QString raceFolder = series.file(standings.races.back().name);
    for (const auto& [name, lines] : ordresSortida(StandingsPaper::read(series, standings)))
        set.add(platform::joined(raceFolder, name), lines);
    return set;
}

QString missingInOrder(const common::Race& next, const QString& path, racedata::OrderFile kind)
{
    if (!next.record().isInSeries())
        return {};
    const auto series = common::Series::of(next);
    const QString name = platform::nameOf(path);
    int counted = 0, classified = 0;
    for (int number = 1; number < series.numberOf(next.folder()); ++number) {
        const QString folder = series.raceFolder(number);
        if (platform::realPath(platform::joined(folder, name)) == platform::realPath(path))
            counted = number;
        if (common::wasClassified(folder))
            classified = number;
    }
    if (counted == 0)
        return {};
    if (classified <= counted) {
        const auto today = calculaChallenge(series, {.lastRace = counted}).value();
        const QStringList order = ordresSortida(StandingsPaper::read(series, today.standings))[name];
        if (startersOf(racedata::OrderLines::of(order, kind)) == startersOf(racedata::OrderLines::read(path, kind)))
            return {};
    }
    return platform::nameOf(series.raceFolder(std::max(counted, classified)));
}

}
