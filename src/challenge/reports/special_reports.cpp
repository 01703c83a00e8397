#include "challenge/reports/special_reports.h"

#include "challenge/paper/figures.h"
#include "challenge/reports/general_list.h"
#include "challenge/reports/list_columns.h"
#include "challenge/reports/team_reports.h"
#include "challenge/texts.h"
#include "printing/podium.h"
#include "printing/race/rider_columns.h"
#include "setup/texts.h"
#include "stored/texts.h"

namespace challenge {

using common::Title;
using printing::posaGuions;
using enum printing::Fit;
using Settings = common::RegistreChallenge;

namespace {

struct SpecialLook {
    QString Settings::*jersey;
    Title leader;
    size_t reducedRows = 6;
};

/// In the order of `Special`.
constexpr std::array<SpecialLook, allSpecials.size()> looks = {{
    {&Settings::maillotRegularitat, Title::regularityLeader, 10},
    {&Settings::maillotMuntanya, Title::mountainLeader},
    {&Settings::maillotMetesVolants, Title::sprintsLeader},
    {&Settings::maillotEsprints, Title::specialSprintsLeader},
    {&Settings::maillotInterVolta, Title::interLapLeader},
    {&Settings::maillotEspecial, Title::specialLeader},
}};

/// "Muntanya"; the last one bears the name that the race gives it.
QString nameOf(Special kind, const StandingsPaper& paper)
{
    if (kind == Special::especial)
        return paper.record.nomClasEspecial.trimmed();
    const platform::Text names[]
        = {text::regularitat, text::muntanya, text::metesVolants556, text::esprintsEspecials736, text::interVolta737};
    return names[size_t(kind)].in(paper.language).trimmed();
}

/// The counters of places that are printed, and what decides after them.
QString tieBreaksOf(const ListRow& row, Special kind)
{
    const Settings& settings = row.paper.settings();
    const SpecialScore score = SpecialScore::of(row.rider, kind);
    const int option = settings.desempatPassos.left(1).toInt();
    const QString places = kind == Special::muntanya ? score.places : score.places.left(option <= 2 ? 2 * option : 0);
    const int general = row.rider.clasChallenge; // 0 for riders who are in no general
    const QString last = SpecialTies::of(settings, kind).byLastPass ? score.lastPass
        : general > 0                                               ? QString::number(general)
                                                                    : QString();
    return (places.isEmpty() ? places : places + "  ") + last.rightJustified(4);
}

// clang-format off
const ListColumns riderColumns = {{2, 3, figures, show::place}, {1, 4, figures, show::bib}, {2, 22, words, show::name},
    {1, 5, words, show::stored<&RiderStanding::categoria>}};
// clang-format on

ListColumns scoreColumns(const StandingsPaper& paper, Special kind, int blanks)
{
    const QString unit = paper.titles[Title::pts];
    return {{blanks, 4, figures,
                [kind](const ListRow& row) { return pointsText(SpecialScore::of(row.rider, kind).points); }},
        {1, int(unit.size()), words, [unit](const ListRow&) { return unit; }}};
}

ListColumns tieColumns(Special kind)
{
    return {
        {2, 4, figures, [kind](const ListRow& row) { return pointsText(SpecialScore::of(row.rider, kind).points); }},
        {2, 0, words, [kind](const ListRow& row) { return tieBreaksOf(row, kind); }}};
}

/// Into the official report and the list of prizes: who has won how much, behind what he is ranked by.
void addPrizes(LotInformesChallenge& lot, const StandingsPaper& paper, const QString& title,
    const std::vector<ListRow>& rows, const ListColumns& result, double racedata::Rider::*prize)
{
    const ListColumns columns = riderColumns + ListColumns{{2, 25, words, show::stored<&RiderStanding::publicitat>}}
        + result
        + ListColumns{{4, 7, figures, [prize](const ListRow& row) { return printing::money(row.rider.*prize); }}};
    const QString heading = titleLine(paper, Title::classification, title);
    // The official report has the first six, and more when more have won something.
    const auto lastPaid
        = std::find_if(rows.rbegin(), rows.rend(), [prize](const ListRow& row) { return row.rider.*prize > 0; });
    const size_t most = std::max<size_t>(6, size_t(rows.rend() - lastPaid));
    lot[Report::official] << "" << heading << ruleOfTeamMode(paper) << linesOf(columns, rows, most);
    lot[Report::prizes] << "" << heading << posaGuions(1, 87) << linesOf(columns, rows);
    for (const ListRow& row : rows)
        lot.totalPremis += row.rider.*prize;
}

void llistatEspecials(LotInformesChallenge& lot, const StandingsPaper& paper, Special kind)
{
    const SpecialLook& look = looks[size_t(kind)];
    const Jersey jersey = Jersey::parse(paper.settings().*look.jersey);
    const QString title = nameOf(kind, paper) + (kind == Special::especial ? "   " : " ") + jersey.name;
    const RiderList list = classificaEspecial(paper.standings, kind);
    const auto rows = rowsOf(paper, list);

    const QString heading = titleLine(paper, Title::classification, title);
    const QStringList opening = {"", heading, ruleOfTeamMode(paper)};
    const QStringList lines = linesOf(riderColumns + scoreColumns(paper, kind, 2), rows);
    lot.add(std::array{Report::general, Report::ties, Report::generalUci, Report::tiesUci}, opening + lines);
    lot.add(std::array{Report::reduced, Report::reducedUci},
        opening + lines.mid(0, qsizetype(look.reducedRows)) + QStringList{""});
    // No other report says that it is provisional.
    const RiderList shown = classificaEspecial(paper.standings, kind, paper.options.provisional);
    lot[Report::specials] << opening << linesOf(riderColumns + tieColumns(kind), rowsOf(paper, shown));
    addPrizes(lot, paper, title, rows, scoreColumns(paper, kind, 2), prizeOf(kind));
    lot[Report::summary] << heading << posaGuions(1, 64)
                         << linesOf(riderColumns + scoreColumns(paper, kind, 15), rows, 3) << "";
    if (!rows.empty())
        lot[Report::podiums] << titleLine(paper, Title::specialPodium, title) << posaGuions(1, 64)
                             << lines.first(printing::onPodium(rows, &ListRow::place));
    lot[Report::podiums] << "";

    lot.jerseys.handOut(jersey, paper.titles[look.leader], list);
}

/// A list with the columns of the general.
void addAsTheGeneral(
    LotInformesChallenge& lot, const StandingsPaper& paper, const QString& title, const RiderList& list, Strand strand)
{
    lot.add(std::array{Report::general, Report::ties, Report::generalUci, Report::tiesUci}, {""});
    llistatGeneral(lot, paper, {title, rowsOf(paper, list, strand), strand});
}

void addMarked(LotInformesChallenge& lot, const StandingsPaper& paper, const MarkedClassification& marked)
{
    const QString name = marked.name(paper.settings());
    const Jersey jersey = Jersey::parse(paper.settings().*marked.maillot);
    const RiderList list = classificaMarcats(paper.standings, marked);
    if (list.empty())
        return;
    const QString title = name + u' ' + jersey.name;
    const Strand strand = strandOfGeneral(paper.settings());
    addAsTheGeneral(lot, paper, title, list, strand);
    const ListColumns result
        = {{2, 8, figures, paper.isByTime() ? show::stored<&RiderStanding::tempsTotal> : show::points}};
    addPrizes(lot, paper, title, rowsOf(paper, list, strand), result, marked.premi);
    lot.jerseys.handOut(jersey, name, list);
}

void addCategory(LotInformesChallenge& lot, const StandingsPaper& paper, const setup::CategoryEntry& category)
{
    const Jersey jersey = Jersey::parse(paper.settings().maillotCategoria);
    const Strand strand = strandOf(category.categories, paper.settings(), paper.divided.record, paper.selections);
    const RiderList list
        = seleccionaClassificats(paper.standings, {category.categories, strand, mainCourse(paper.divided.record)});
    if (list.empty())
        return;
    addAsTheGeneral(lot, paper, printing::fittedLeft(category.title, 16) + jersey.name, list, strand);
    lot.jerseys.handOut(jersey, category.title.left(15), list);
}

}

QStringList specialBlock(
    Report layout, const StandingsPaper& paper, Special kind, const QString& title, const RiderList& list)
{
    const bool withTies = layout == Report::ties || layout == Report::tiesUci;
    const ListColumns columns = riderColumns + (withTies ? tieColumns(kind) : scoreColumns(paper, kind, 2));
    return QStringList{u' ' + title, ruleOfTeamMode(paper)} + linesOf(columns, rowsOf(paper, list));
}

std::optional<setup::CategoryEntry> categoryWithJersey(const StandingsPaper& paper)
{
    const auto& groups = paper.selections.categories;
    if (paper.settings().marcaCategoria != u"S" || groups.empty() || groups.front().categories.isEmpty())
        return {};
    const auto& [title, categories] = groups.front();
    const common::CategorySet counted = countedCategories(categories, paper.record);
    return setup::CategoryEntry{title, counted.isEmpty() ? categories : counted};
}

void escriuClassificacionsEspecials(LotInformesChallenge& lot, const StandingsPaper& paper)
{
    const Settings& settings = paper.settings();
    if (paper.options.provisional) {
        const QString rule = posaGuions(2, 47);
        lot[Report::specials] << rule << text::classificacioProvisionalAFaltaDeArribada.in(paper.language) << rule
                              << "";
    }

    // By the rank of the jersey, those without one last. Of two with the same rank the later one here comes first.
    constexpr int withoutRank = 10;
    std::multimap<int, std::function<void()>> blocks;
    const auto add = [&](const QString& jersey, std::function<void()> write) {
        const int rank = Jersey::parse(jersey).rank;
        blocks.emplace_hint(
            rank ? blocks.lower_bound(rank) : blocks.end(), rank ? rank : withoutRank, std::move(write));
    };
    for (const Special kind : allSpecials)
        if (isHeld(settings, kind))
            add(settings.*looks[size_t(kind)].jersey, [&, kind] { llistatEspecials(lot, paper, kind); });
    for (const MarkedClassification& marked : markedClassifications)
        if (marked.isHeld(settings))
            add(settings.*marked.maillot, [&] { addMarked(lot, paper, marked); });
    const auto category = categoryWithJersey(paper);
    if (category)
        add(settings.maillotCategoria, [&] { addCategory(lot, paper, *category); });
    if (settings.marcaGuanyador == u"S") { // no list of its own, and the last of its rank
        const Jersey jersey = Jersey::parse(settings.maillotGuanyador);
        blocks.emplace(jersey.rank ? jersey.rank : withoutRank, [&, jersey] {
            lot.jerseys.handOut(jersey, text::guanyadorEtapaAnterior.in(paper.language), paper.firstOfLastRace);
        });
    }
    for (const auto& [rank, write] : blocks)
        write();
}

}
