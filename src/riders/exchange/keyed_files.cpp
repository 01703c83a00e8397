#include "riders/exchange/keyed_files.h"

#include "common/stored_names.h"
#include "common/values/dates.h"
#include "common/values/names.h"
#include "platform/text/numbers.h"
#include "racedata/bibs/bib_rules.h"
#include "racedata/bibs/bibs.h"
#include "racedata/clubs/clubs.h"
#include "racedata/clubs/same_club.h"
#include "racedata/entries/find_rider.h"
#include "racedata/entries/identities.h"
#include "racedata/entries/marks.h"
#include "racedata/entries/sanctions.h"
#include "racedata/entries/tidied.h"
#include "racedata/entries/transponders.h"
#include "racedata/masters/ranking_points.h"
#include "riders/exchange/identity_numbers.h"
#include "riders/exchange/rider_lines.h"
#include "riders/texts.h"

#include <QRegularExpression>

#include <utility>

namespace riders::imports {

using racedata::Condition;
using racedata::Field;
using racedata::Ranking;
using racedata::Rider;
using Refusal = Import::Refusal;

namespace {

Refusal unlessFound(int riders)
{
    return riders > 0 ? Refusal() : text::lineFindsNobody;
}

Condition hasIdentity(const Import& intake, const QString& DNI)
{
    return Condition::riders(racedata::ridersNamedBy(intake.transaction, intake.table, DNI));
}

/// A line that reaches none of the categories in view may still name a rider of the table.
Refusal unlessReached(const Import& intake, int riders, const Condition& named)
{
    static const auto columns = racedata::columnsNamed<Rider>({"categoria"});
    if (riders > 0)
        return {};
    const auto others
        = racedata::readRows<Rider>(intake.transaction, intake.table, columns, named.where(), named.values);
    return others.empty() ? text::lineFindsNobody : text::lineIsOfAnotherCategory.with(others.front().categoria);
}

/// "1.234" is more than a thousand: rankings have two decimals at most.
std::optional<double> pointsOf(QString field)
{
    static const QRegularExpression ofThousands(R"((?<!^0)[.,](?=\d{3}(?!\d)))");
    return platform::parseDecimal(field.remove(ofThousands));
}

// ---- Marks

void storePreRegistered(Import& intake)
{
    const auto riders = rowsByIdentity(intake.transaction, intake.table);
    intake.each([&](const ImportLine& line) {
        const QList<int> named = riders.of(line.field(1));
        for (const int id : named)
            posaCamp(intake.transaction, intake.table, "preinscrito", "X", Condition::rider(id));
        return unlessFound(int(named.size()));
    });
}

void storeSanctions(Import& intake)
{
    racedata::posaSancio(intake.transaction, intake.table, {}, {});
    const auto riders = rowsByIdentity(intake.transaction, intake.table);
    intake.each([&](const ImportLine& line) -> Refusal {
        const auto end = common::parseForeignDate(line.field(2));
        if (!end)
            return text::lineHasNoDate;
        const QList<int> sanctioned = riders.of(line.field(1));
        for (const int id : sanctioned)
            racedata::posaSancio(intake.transaction, intake.table, Condition::rider(id), *end);
        return unlessFound(int(sanctioned.size()));
    });
}

// ---- Rankings and numbers

/// Place, then licence or identity number in the fields `keys`, and the points in the seventh.
template <Ranking ranking, int... keys>
void storeRanking(Import& intake)
{
    constexpr bool ofUCI = ranking == Ranking::UCI || ranking == Ranking::UCIM;
    esborraPunts(intake.transaction, intake.table, ranking);
    intake.each([&](const ImportLine& line) -> Refusal {
        constexpr double most = 1e9;
        const auto points = pointsOf(line.field(7));
        const auto place = platform::parseWhole(line.field(1));
        if (!points || std::abs(*points) > most || (ofUCI && !place))
            return text::lineHasOtherForm;
        for (const QString& key : {line.field(keys)...})
            if (!key.isEmpty()
                && posaPunts(intake.transaction, intake.table, ranking,
                       {key, qRound(*points), place.value_or(0), line.field(3)})
                    > 0)
                return {};
        return text::lineFindsNobody;
    });
}

/// One of a rider's numbers by the other; no number goes to a second rider.
void storeNumbers(
    Import& intake, const char* column, int field, const std::function<Condition(const ImportLine&)>& named)
{
    intake.each([&](const ImportLine& line) -> Refusal {
        const QString number = racedata::tidied(line.field(field));
        if (hasCutNumber(line.text))
            return text::numberIsCut;
        if (number.isEmpty())
            return text::lineHasOtherForm;
        const Condition riders = named(line);
        if (racedata::countRows(intake.transaction, intake.table, Condition::equal(column, number) && !riders) > 0)
            return text::numberIsAnothers;
        return unlessFound(racedata::posaCamp(intake.transaction, intake.table, column, number, riders));
    });
}

void storeLicences(Import& intake)
{
    storeNumbers(intake, "llicencia", 2, [&](const ImportLine& line) { return hasIdentity(intake, line.field(1)); });
}

void storeIdentities(Import& intake)
{
    storeNumbers(intake, "DNI", 1, [](const ImportLine& line) { return Condition::equal("llicencia", line.field(2)); });
}

template <bool alsoByLicence>
void storeStartOrder(Import& intake)
{
    const Condition starting
        = !alsoByLicence && intake.target.resets.isStageRace ? !Condition::hasWithdrawn() : Condition();
    const auto give = [&](int order, const Condition& riders) {
        return posaCamp(
            intake.transaction, intake.table, "orden", order > 0 ? order : racedata::startsBehindAll, riders);
    };
    give(racedata::startsBehindAll,
        Condition{"orden=0", {}}
            && (alsoByLicence ? Condition() : Condition::categories(intake.target.rules.categories)));
    intake.each([&](const ImportLine& line) -> Refusal {
        const auto order = platform::parseWhole(line.field(1));
        if (!order)
            return text::lineHasOtherForm;
        // All stages have the same riders, other races may have given the number to somebody else.
        if (racedata::isMakeshift(line.field(2)) && !intake.target.resets.isStageRace)
            if (const auto rider = findRider(intake.transaction, intake.table, Field::DNI, line.field(2)))
                intake.remark(line, text::lineHasMakeshiftIdentity.with(common::shownName(*rider)));
        return unlessFound(give(*order, hasIdentity(intake, line.field(2)) && starting)
            + (alsoByLicence ? give(*order, Condition::equal("llicencia", line.field(3))) : 0));
    });
}

// ---- Transponders

/// A chip that is read tells of one rider only, or of a team that rides under one bib.
void remarkOnSharedTransponders(Import& intake, const QHash<QString, const ImportLine*>& given)
{
    static const auto columns = racedata::columnsNamed<Rider>({"nTransponder", "dorsal", "nom", "cognom1"});
    std::map<const ImportLine*, std::vector<Rider>> wearers;
    for (const Rider& rider : racedata::readRows<Rider>(intake.transaction, intake.table, columns))
        if (const ImportLine* line = given.value(rider.nTransponder))
            wearers[line].push_back(rider);
    for (const auto& [line, riders] : wearers) {
        const int bib = riders.front().dorsal;
        if (riders.size() == 1 || (bib > 0 && std::ranges::count(riders, bib, &Rider::dorsal) == std::ssize(riders)))
            continue;
        QStringList names;
        for (const Rider& rider : riders)
            names.append(common::bibAndName(rider));
        intake.remark(*line, text::transponderIsShared.with(names.join("; ")));
    }
}

/// Whose chip it is, its code and its short number: "12,ABC123,7" or "12;ABC123;7".
template <Field key>
void storeTransponders(Import& intake)
{
    QHash<QString, const ImportLine*> given; // each chip by its last line
    QHash<QString, const ImportLine*> lineOf; // of each bib or identity, the last one too
    intake.each([&](const ImportLine& line) -> Refusal {
        const QString whose = line.field(1), code = line.field(2), shortNumber = line.field(3);
        const auto bib = platform::parseWhole(whose), number = platform::parseWhole(shortNumber);
        if (hasCutNumber(line.text))
            return text::numberIsCut;
        const bool namesRider = key == Field::dorsal ? bib > 0 : !whose.isEmpty();
        if (line.fields.size() < 3 || !namesRider || code.isEmpty() || !(number || shortNumber.isEmpty()))
            return text::lineHasOtherForm;
        const Condition named = key == Field::dorsal ? Condition{"dorsal=?", {*bib}} : hasIdentity(intake, whose);
        const Condition rider = Condition::categories(intake.target.rules.categories) && named;
        const int riders = posaTransponder(intake.transaction, intake.table, code, rider);
        posaCamp(intake.transaction, intake.table, "nCurtTransponder", number.value_or(0), rider);
        if (riders > 0) {
            given[racedata::tidied(code)] = &line;
            const ImportLine* former = std::exchange(lineOf[bib ? QString::number(*bib) : whose], &line);
            if (former && former->field(2) != code) // he has one chip only, and the first is nobody's now
                intake.remark(line, text::lineRepeats.with(former->number));
        }
        return unlessReached(intake, riders, named);
    });
    given.remove("0"); // stands for none
    remarkOnSharedTransponders(intake, given);
}

/// "ABC123,true" or "ABC123,2026-12-31"
void storeActiveTransponders(Import& intake)
{
    intake.each([&](const ImportLine& line) -> Refusal {
        const auto end = racedata::endOfTransponder(line.field(2));
        if (!end || line.field(1).isEmpty())
            return text::lineHasOtherForm;
        return unlessFound(racedata::posaCaducitatTransponder(intake.transaction, intake.table, line.field(1), *end));
    });
}

void storeCredits(Import& intake)
{
    const bool hasHeading = !common::parseForeignDate(intake.lines.front().field(3));
    intake.each(
        [&](const ImportLine& line) -> Refusal {
            const auto end = common::parseForeignDate(line.field(3));
            if (!end)
                return text::lineHasNoDate;
            return unlessFound(racedata::posaCaducitatTransponder(
                intake.transaction, intake.table, line.field(1), end->toString("yyyy-MM-dd")));
        },
        hasHeading);
}

// ---- Bibs and teams

/// The row that a line is for, where the file names a rider more than once.
struct OwnRow {
    int id = 0; ///< 0 when list and file do not have him equally often
    bool isCertain = false;
};

/// Who rides two races of an event has a row and a line for each, both in the order of his bibs.
QHash<const ImportLine*, OwnRow> ownRows(const Import& intake)
{
    static const auto columns = racedata::columnsNamed<Rider>({"dorsal"});
    std::map<QString, std::vector<std::pair<int, const ImportLine*>>> named;
    for (const ImportLine& line : intake.lines)
        named[line.field(2).toUpper()].emplace_back(platform::parseWhole(line.field(1)).value_or(0), &line);
    QHash<const ImportLine*, OwnRow> rows;
    for (auto& [DNI, lines] : named) {
        if (lines.size() == 1)
            continue;
        const Condition his = hasIdentity(intake, DNI); // the list may show one of his races
        const auto riders = racedata::readRows<Rider>(
            intake.transaction, intake.table, columns, his.where() + " ORDER BY dorsal,id", his.values);
        const bool haveOwnBibs = std::ranges::adjacent_find(riders, {}, &Rider::dorsal) == riders.end();
        std::ranges::sort(lines);
        for (size_t i = 0; i < lines.size(); ++i)
            rows[lines[i].second] = riders.size() == lines.size() ? OwnRow{riders[i].id, haveOwnBibs} : OwnRow();
    }
    return rows;
}

/// As `desaDorsalsDNI` writes them.
void storeBibs(Import& intake)
{
    const QHash<const ImportLine*, OwnRow> rows = ownRows(intake);
    intake.each([&](const ImportLine& line) -> Refusal {
        const auto bib = platform::parseWhole(line.field(1));
        const QString DNI = line.field(2);
        if (bib > racedata::highestBib)
            return text::lineHasWrongBib;
        if (!bib || DNI.isEmpty())
            return text::lineHasOtherForm;
        const racedata::EntryRules& entry = intake.target.rules;
        const auto row = rows.constFind(&line);
        const bool isOneOfSeveral = row != rows.cend();
        const Condition rider = isOneOfSeveral && row->id > 0 ? Condition::rider(row->id) : hasIdentity(intake, DNI);
        const int riders = posaCamp(
            intake.transaction, intake.table, "dorsal", *bib, Condition::categories(entry.categories) && rider);
        if (riders > 0 && isOneOfSeveral && !row->isCertain)
            intake.remark(line, text::lineIsOneOfSeveral);
        if (riders > 0)
            if (const int lost = alliberaDorsals(intake.transaction, intake.table, entry, {"dorsal=?", {*bib}}))
                intake.remark(line, text::bibsLost.with(lost));
        return unlessReached(intake, riders, rider);
    });
}

/// As `desaMarquesEquips` writes them.
void storeTeamMarks(Import& intake)
{
    intake.each([&](const ImportLine& line) -> Refusal {
        constexpr int beforeSponsor = 3;
        if (line.fields.size() <= beforeSponsor || line.field(2).isEmpty())
            return text::lineHasOtherForm;
        const auto give = [&, rider = hasIdentity(intake, line.field(2))](const char* column, const QString& value) {
            return posaCamp(intake.transaction, intake.table, column, value, rider);
        };
        give("club", racedata::clubName(line.field(3)));
        give("publicitat", racedata::clubName(line.fields.mid(beforeSponsor).join(u',')));
        return unlessFound(give("fecha", "*"));
    });
}

/// The number of clubs, then two lines for each, which become one: club and sponsor.
ImportLines readClubsAndSponsors(const QString& path)
{
    const QStringList lines = foreignText(path).remove(u'\r').split(u'\n');
    const qsizetype clubs = platform::parseWhole(lines.front()).value_or(0);
    ImportLines pairs;
    for (qsizetype at = 1; at < 2 * clubs && at + 1 < lines.size(); at += 2) {
        const QString sponsor = racedata::withoutNull(lines[at + 1].trimmed());
        const bool isCut = at + 2 == lines.size();
        pairs.push_back({int(at) + 1, lines[at], {lines[at].trimmed(), sponsor}, isCut && at + 1 < 2 * clubs});
    }
    return pairs;
}

void storeSponsors(Import& intake)
{
    intake.each([&](const ImportLine& line) -> Refusal {
        if (line.isCut)
            return text::lineIsCut;
        if (line.field(2).isEmpty())
            return {}; // a club without a sponsor takes nobody's away
        return unlessFound(racedata::posaPublicitat(
            intake.transaction, intake.table, line.field(1), intake.target.rules.categories, line.field(2)));
    });
}

void storeScoringClubs(Import& intake)
{
    intake.each([&](const ImportLine& line) {
        return unlessFound(racedata::marcaClubs(
            intake.transaction, intake.table, "fecha", "*", QStringList(line.fields) << line.text.trimmed()));
    });
}

void storeSponsorsAsClubs(Import& intake)
{
    intake.each([&](const ImportLine& line) {
        return unlessFound(racedata::posaClubIMarca(
            intake.transaction, intake.table, line.text.trimmed(), intake.target.rules.categories));
    });
}

constexpr const char* bibFiles = "Dorsales (*.dor *.DOR)";
constexpr auto masters = &common::Folders::masters;

}

// clang-format off
const ImportFormat preRegisteredList{.store = storePreRegistered, .filter = textFiles, .question = {{text::importarDadesDesdeFitxerTxtDni, text::opcioMarcaraComPreinscritsTotsCorredors}}, .reader = readEitherWay};
const ImportFormat preRegisteredCsv{.store = storePreRegistered, .fileName = "Preinscrits.CSV", .question = {{text::aquestaOpcioCarregaraElFitxer, text::opcioCarregaraFitxerCsvMarcaraCorredors}}, .reader = readEitherWay};
const ImportFormat sanctions{.store = storeSanctions, .filter = textFiles, .folder = masters, .fileName = "sanciones.txt", .question = {{text::marcarSancionats, text::opcioBorraraTotesSancionsAnteriors, text::sancionesTxtConteDniDataFinal}}, .reader = readEitherWay};

const std::array<ImportFormat, 6> rankings = {{
    {.store = storeRanking<Ranking::UCI, 2>, .within = "UCI", .question = {{text::carregaPuntsUci, text::estaOpcioCarregaraFitxerPosaraPunts}}, .reader = readEitherWay, .soughtBy = "llicencia"},
    {.store = storeRanking<Ranking::UCIM, 2>, .within = "UCI", .question = {{text::carregaPuntsUci, text::estaOpcioCarregaraFitxerMarathoPosara}}, .reader = readEitherWay, .soughtBy = "llicencia"},
    {.store = storeRanking<Ranking::TORV, 3>, .within = "UCI", .question = {{text::carregaPuntsRankingTorv, text::estaOpcioCarregaraPuntsRankingTorv}}, .reader = readEitherWay, .soughtBy = "llicencia"},
    {.store = storeRanking<Ranking::copa, 3, 2>, .within = "UCI", .question = {{text::carregaPuntsCopaTarvencaChallengeSimilar, text::estaOpcioCarregaraPuntsCopaTarvenca}}, .reader = readEitherWay, .soughtBy = "llicencia"},
    {.store = storeLicences, .within = "UCI", .question = {{text::carregaUciId, text::estaOpcioPosaraUciIdCada}}, .reader = readEitherWay, .soughtBy = "llicencia"},
    {.store = storeIdentities, .within = "UCI", .question = {{text::carregaDni, text::carregaDni}}, .reader = readEitherWay, .changesIdentities = true, .soughtBy = "llicencia"},
}};

const ImportFormat transpondersByBib{.store = storeTransponders<Field::dorsal>, .filter = textFiles, .reader = readEitherWay, .shows = ColumnSet::transponders};
const ImportFormat transpondersByIdentity{.store = storeTransponders<Field::DNI>, .filter = textFiles, .reader = readEitherWay, .shows = ColumnSet::transponders};
const ImportFormat activeTransponders{.store = storeActiveTransponders, .filter = textFiles, .fileName = "caduca.txt", .reader = readEitherWay, .soughtBy = "nTransponder"};
const ImportFormat transponderCredits{.store = storeCredits, .separator = u';', .question = {{text::dataDeCaducitatTransponder, text::estaOpcioPosaraDataCaducitatTransponders}}, .soughtBy = "nTransponder"};

const std::array<ImportFormat, 2> startOrders = {{
    {.store = storeStartOrder<true>, .question = {{text::carregaCsvAmbOrdreDeSortida, text::estaOpcioCarregaraFitxerCsvSeparat}}, .reader = readEitherWay, .shows = ColumnSet::all, .soughtBy = "llicencia"},
    {.store = storeStartOrder<false>, .filter = textFiles, .folder = &common::Folders::challenge, .fileName = files::startOrder, .shows = ColumnSet::all},
}};

const ImportFormat bibs{.store = storeBibs, .filter = bibFiles, .folder = masters, .reader = readEitherWay};
const ImportFormat teamMarks{.store = storeTeamMarks, .filter = bibFiles, .folder = masters, .question = {{text::corredorsMarcatsPerEquips, text::estaOpcioMarcaraTotsCorredorsPuntuar}}};
const ImportFormat sponsorsOfClubs{.store = storeSponsors, .filter = "Publicidades (*.pbl)", .folder = masters, .reader = readClubsAndSponsors};
const ImportFormat scoringClubs{.store = storeScoringClubs, .filter = textFiles, .folder = masters, .reader = readEitherWay};
const ImportFormat sponsorsAsClubs{.store = storeSponsorsAsClubs, .filter = textFiles, .folder = masters};
// clang-format on
}
