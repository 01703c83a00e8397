#include "riders/exchange/keyed_files.h"

#include "platform/numbers.h"
#include "racedata/entries/bibs.h"
#include "racedata/entries/clubs.h"
#include "racedata/entries/identities.h"
#include "racedata/entries/marks.h"
#include "racedata/entries/transponders.h"
#include "racedata/masters/ranking_points.h"
#include "racedata/texts.h"
#include "riders/entry/entry_rules.h"
#include "riders/kind_rules.h"
#include "riders/texts.h"

namespace riders::imports {

using racedata::Condition;
using racedata::Ranking;
using racedata::Rider;
using Refusal = Import::Refusal;

namespace {

Refusal unlessFound(int riders)
{
    return riders > 0 ? Refusal() : text::lineFindsNobody;
}

Refusal refusalOf(const racedata::BibImport& import)
{
    return import.notUnderstood > 0 ? text::lineHasOtherForm : unlessFound(import.riders);
}

/// "1/2/2025", "01-02-2025" or "2025-02-01".
QDate dateOf(QString field)
{
    field.replace(u'-', u'/');
    const QDate date = QDate::fromString(field, "d/M/yyyy");
    return date.isValid() ? date : QDate::fromString(field, "yyyy/M/d");
}

/// Lists come with commas or with semicolons, whatever their files are called.
QChar separatorOf(const QString& content)
{
    return content.count(u';') > content.count(u',') ? u';' : u',';
}

ImportLines readEitherWay(const QString& path)
{
    const QString content = foreignText(path);
    return linesOf(content, separatorOf(content));
}

// ---- Lists of identity numbers

/// The field of each value, from 1; 0 where the list has none.
struct IdentityList {
    int DNI;
    int dorsal = 0;
    int club = 0; ///< the sponsor follows
    int talla = 0; ///< `idOCI` follows, and then the payment code up to the end of the line
};
constexpr IdentityList identityLayouts[] = {{1, 2}, {2, 1}, {1, 0, 2}, {2, 1, 3}, {2, 1, 0, 3}};

void takeLine(Rider& rider, const ImportLine& line, const IdentityList& layout)
{
    const auto take = [](QString& column, const QString& value) {
        if (!value.isEmpty())
            column = value;
    };
    if (layout.club) {
        take(rider.club, line.field(layout.club));
        if (line.field(layout.club + 1) != "LIBRE")
            take(rider.publicitat, line.field(layout.club + 1));
    }
    if (layout.talla) {
        take(rider.talla, line.field(layout.talla));
        rider.idOCI = platform::parseWhole(line.field(layout.talla + 1)).value_or(rider.idOCI);
        take(rider.codiPagament, line.fields.mid(layout.talla + 1).join(u','));
    }
}

/// The bib of the line, else his own, as long as it is free; else the next one.
void giveBib(Import& import, const ImportLine& line, Rider& rider, int ofLine)
{
    const racedata::EntryRules& entry = import.target.rules;
    const bool fromOrganiser = rules::bibsAreShared.holdsFor(entry.kind) || import.target.resets.voltes;
    if (ofLine > 0 || fromOrganiser)
        rider.dorsal = ofLine;
    const auto taken = comprovaDorsalRepetit(import.transaction, import.table, rider, entry);
    if (taken)
        import.remark(line, taken->message);
    if (taken || rider.dorsal <= 0 || rider.dorsal > racedata::highestBib) {
        const racedata::NextPlace place = nextPlace(import.transaction, import.table, entry);
        rider.dorsal = place.dorsal > racedata::highestBib ? 0 : place.dorsal;
    }
    if (rules::isRelay.holdsFor(entry.kind))
        rider.copa = QChar(u'a' + int(racedata::ridersWithBib(import.transaction, import.table, rider.dorsal).size()));
}

template <int number>
void storeIdentityList(Import& import)
{
    const IdentityList& layout = identityLayouts[number];
    std::vector<std::pair<platform::Database, QString>> masters;
    for (const racedata::MasterChoice& master : import.target.masters)
        masters.emplace_back(platform::Database(master.path, platform::Database::Mode::readOnly), master.table);
    const auto holderOf = [&](const QString& written) -> std::optional<Rider> {
        for (const auto& [database, table] : masters)
            for (const QString& sought : {written, racedata::withoutLastLetters(written)})
                if (auto holder
                    = racedata::buscaCorredorInscripcio(database, table, sought, import.target.rules.categories))
                    return holder;
        return {};
    };

    import.each([&](const ImportLine& line) -> Refusal {
        const auto holder = holderOf(line.field(layout.DNI));
    if (!holder)
        return text::lineFindsNobody;
    Rider rider;
    takeHolder(rider, *holder);
    if (comprovaLlicenciaRepetida(import.transaction, import.table, rider)
        || comprovaDNIRepetit(import.transaction, import.table, rider))
        return text::lineIsEntered;
    rider.numCursa = import.target.numCursa;
    takeLine(rider, line, layout);
    giveBib(import, line, rider, platform::parseWhole(line.field(layout.dorsal)).value_or(0));
    afegeixCorredor(import.transaction, import.table, rider);
    for (const auto& finding :
        {comprovaSancio(*holder), comprovaMaximEquip(import.transaction, import.table, rider, import.target.rules)})
        if (finding)
            import.remark(line, finding->message);
    return {};
});
}

void storePreRegistered(Import& import)
{
    QStringList numbers;
    for (const ImportLine& line : import.lines)
        numbers.append(line.field(1));
    QSet<QString> missing = {QString()};
    for (const racedata::NotFound& each : racedata::marcaPreinscritsFitxer(import.transaction, import.table, numbers))
        missing.insert(each.DNI);
    import.each([&](const ImportLine& line) { return unlessFound(!missing.contains(line.field(1)));
});
}

void storeSanctions(Import& import)
{
    racedata::posaSancio(import.transaction, import.table, {}, {});
    import.each([&](const ImportLine& line) -> Refusal {
        const QDate end = dateOf(line.field(2));
    if (!end.isValid())
        return text::lineHasNoDate;
    if (!findRider(import.transaction, import.table, racedata::Field::DNI, line.field(1)))
        return text::lineFindsNobody;
    racedata::posaSancio(import.transaction, import.table, Condition::equal("DNI", line.field(1)), end);
    return {};
});
}

// ---- Rankings and numbers

/// Place, then licence or identity number in the fields `keys`, and the points in the seventh.
template <Ranking ranking, int... keys>
void storeRanking(Import& import)
{
    constexpr bool ofUCI = ranking == Ranking::UCI || ranking == Ranking::UCIM;
    esborraPunts(import.transaction, import.table, ranking);
    import.each([&](const ImportLine& line) -> Refusal {
        constexpr double most = 1e9;
    const auto points = platform::parseDecimal(line.field(7));
    const auto place = platform::parseWhole(line.field(1));
    if (!points || std::abs(*points) > most || (ofUCI && !place))
        return text::lineHasOtherForm;
    for (const QString& key : {line.field(keys)...})
        if (!key.isEmpty()
            && posaPunts(import.transaction, import.table, ranking,
                   {{key, qRound(*points), place.value_or(0), line.field(3)}})
                > 0)
            return {};
    return text::lineFindsNobody;
});
}

/// One of a rider's numbers by the other; no number goes to a second rider.
void storeNumbers(Import& import, const char* column, int field, const char* by, int key)
{
    import.each([&](const ImportLine& line) -> Refusal {
        const QString number = racedata::tidied(line.field(field));
    if (number.isEmpty())
        return text::lineHasOtherForm;
    const Condition others = Condition::equal(column, number) && Condition{QString(by) + "<>?", {line.field(key)}};
    if (import.transaction.database().number(
            "SELECT count(*) FROM " + platform::quotedName(import.table) + others.where(), others.values)
        > 0)
        return text::numberIsAnothers;
    return unlessFound(
        racedata::posaCamp(import.transaction, import.table, column, number, Condition::equal(by, line.field(key))));
});
}

void storeLicences(Import& import)
{
    storeNumbers(import, "llicencia", 2, "DNI", 1);
}

void storeIdentities(Import& import)
{
    storeNumbers(import, "DNI", 1, "llicencia", 2);
}

template <bool alsoByLicence>
void storeStartOrder(Import& import)
{
    constexpr int behindAll = 9999;
    const Condition starting
        = !alsoByLicence && import.target.resets.voltes ? Condition{"retirat<>'R'", {}} : Condition();
    const auto give = [&](int order, const Condition& riders) {
        return posaCamp(import.transaction, import.table, "orden", order, riders);
    };
    give(behindAll,
        Condition{"orden=0", {}}
            && (alsoByLicence ? Condition() : Condition::categories(import.target.rules.categories)));
    import.each([&](const ImportLine& line) -> Refusal {
        const auto order = platform::parseWhole(line.field(1));
    if (!order)
        return text::lineHasOtherForm;
    return unlessFound(give(*order, Condition::equal("DNI", line.field(2)) && starting)
        + (alsoByLicence ? give(*order, Condition::equal("llicencia", line.field(3))) : 0));
});
}

// ---- Transponders

template <racedata::TransponderKey key>
void storeTransponders(Import& import)
{
    import.each([&](const ImportLine& line) -> Refusal {
        const auto list = racedata::transponderList({line.text}, separatorOf(line.text), key);
    if (list.lines.empty())
        return text::lineHasOtherForm;
    return unlessFound(
        assignaTransponders(import.transaction, import.table, list.lines, key, import.target.rules.categories));
});
}

void storeActiveTransponders(Import& import)
{
    import.each([&](const ImportLine& line) -> Refusal {
        if (racedata::importaTranspondersActius(import.transaction, import.table, {line.text}) > 0)
            return text::lineHasOtherForm;
    return unlessFound(
        findRider(import.transaction, import.table, racedata::Field::nTransponder, line.field(1)).has_value());
});
racedata::actualitzaValidesaTransponders(import.transaction, import.table, import.target.day);
}

void storeCredits(Import& import)
{
    const bool hasHeading = !dateOf(import.lines.front().field(3)).isValid();
    import.each([&](const ImportLine& line) -> Refusal {
        const QDate end = dateOf(line.field(3));
    if (!end.isValid())
        return text::lineHasNoDate;
    return unlessFound(racedata::posaCaducitatTransponder(import.transaction, import.table, line.field(1), end));
}, hasHeading);
racedata::actualitzaValidesaTransponders(import.transaction, import.table, import.target.day);
}

// ---- Bibs and teams

void storeBibs(Import& import)
{
    import.each([&](const ImportLine& line) -> Refusal {
        if (platform::parseWhole(line.field(1)) > racedata::highestBib)
            return text::lineHasWrongBib;
    return refusalOf(
        racedata::carregaDorsalsDNI(import.transaction, import.table, {line.text}, import.target.rules.categories));
});
}

void storeTeamMarks(Import& import)
{
    import.each([&](const ImportLine& line) { return refusalOf(racedata::carregaMarquesEquips(import.transaction, import.table, {line.text}));
});
}

/// The number of clubs, then two lines for each, which become one: club and sponsor.
ImportLines readClubsAndSponsors(const QString& path)
{
    const QStringList lines = foreignText(path).remove(u'\r').split(u'\n');
    const qsizetype clubs = platform::parseWhole(lines.front()).value_or(0);
    ImportLines pairs;
    for (qsizetype at = 1; at < 2 * clubs && at + 1 < lines.size(); at += 2) {
        const QString sponsor = lines[at + 1].trimmed();
        const bool isNone = sponsor == "Null" || sponsor == "Nulo";
        const bool isCut = at + 2 == lines.size();
        pairs.push_back(
            {int(at) + 1, lines[at], {lines[at].trimmed(), isNone ? QString() : sponsor}, isCut && at + 1 < 2 * clubs});
    }
    return pairs;
}

void storeSponsors(Import& import)
{
    import.each([&](const ImportLine& line) -> Refusal {
        if (line.isCut)
            return text::lineIsCut;
    return unlessFound(racedata::posaPublicitat(
        import.transaction, import.table, line.field(1), import.target.rules.categories, line.field(2)));
});
}

void storeScoringClubs(Import& import)
{
    import.each([&](const ImportLine& line) {
        return unlessFound(racedata::marcaClubs(import.transaction, import.table, "fecha", "*", QStringList(line.fields) << line.text.trimmed()));
});
}

void storeSponsorsAsClubs(Import& import)
{
    import.each([&](const ImportLine& line) {
        return unlessFound(racedata::posaClubIMarca(import.transaction, import.table, line.text.trimmed(), import.target.rules.categories));
});
}

constexpr const char* textFiles = "Texto (*.txt *.TXT);;Excel (*.csv *.CSV)";
constexpr const char* bibFiles = "Dorsales (*.dor *.DOR)";
constexpr auto masters = &common::Folders::masters;

ImportFormat identityList(void (*store)(Import&))
{
    return {.store = store,
        .filter = textFiles,
        .fileName = "DNI.txt",
        .question
        = {{text::carregarCorredorsPerDni, text::aquestaOpcioCarregaraElFitxer, text::dniTxtConteNumerosDniLlicencia}},
        .reader = readEitherWay,
        .soughtBy = "llicencia"};
}
}

// clang-format off
const std::array<ImportFormat, 5> identityLists = {identityList(storeIdentityList<0>), identityList(storeIdentityList<1>), identityList(storeIdentityList<2>), identityList(storeIdentityList<3>), identityList(storeIdentityList<4>)};
const ImportFormat preRegisteredList{.store = storePreRegistered, .filter = textFiles, .question = {{text::importarDadesDesdeFitxerTxtDni, text::opcioMarcaraComPreinscritsTotsCorredors}}};
const ImportFormat preRegisteredCsv{.store = storePreRegistered, .fileName = "Preinscrits.CSV", .question = {{text::aquestaOpcioCarregaraElFitxer, text::opcioCarregaraFitxerCsvMarcaraCorredors}}, .reader = readEitherWay};
const ImportFormat sanctions{.store = storeSanctions, .filter = textFiles, .folder = masters, .fileName = "sanciones.txt", .question = {{text::marcarSancionats, text::opcioBorraraTotesSancionsAnteriors, text::sancionesTxtConteDniDataFinal}}};

const std::array<ImportFormat, 6> rankings = {{
    {.store = storeRanking<Ranking::UCI, 2>, .question = {{text::carregaPuntsUci, text::estaOpcioCarregaraFitxerPosaraPunts}}, .soughtBy = "llicencia"},
    {.store = storeRanking<Ranking::UCIM, 2>, .question = {{text::carregaPuntsUci, text::estaOpcioCarregaraFitxerMarathoPosara}}, .soughtBy = "llicencia"},
    {.store = storeRanking<Ranking::TORV, 3>, .question = {{text::carregaPuntsRankingTorv, text::estaOpcioCarregaraPuntsRankingTorv}}, .soughtBy = "llicencia"},
    {.store = storeRanking<Ranking::copa, 3, 2>, .question = {{text::carregaPuntsCopaTarvencaChallengeSimilar, text::estaOpcioCarregaraPuntsCopaTarvenca}}, .soughtBy = "llicencia"},
    {.store = storeLicences, .question = {{text::carregaUciId, text::estaOpcioPosaraUciIdCada}}, .soughtBy = "llicencia"},
    {.store = storeIdentities, .question = {{text::carregaDni, text::carregaDni}}, .changesIdentities = true, .soughtBy = "llicencia"},
}};

const ImportFormat transpondersByBib{.store = storeTransponders<racedata::TransponderKey::dorsal>, .filter = textFiles};
const ImportFormat transpondersByIdentity{.store = storeTransponders<racedata::TransponderKey::DNI>, .filter = textFiles};
const ImportFormat activeTransponders{.store = storeActiveTransponders, .filter = textFiles, .fileName = "caduca.txt", .soughtBy = "nTransponder"};
const ImportFormat transponderCredits{.store = storeCredits, .separator = u';', .question = {{text::dataDeCaducitatTransponder, text::estaOpcioPosaraDataCaducitatTransponders}}, .soughtBy = "nTransponder"};

const std::array<ImportFormat, 2> startOrders = {{
    {.store = storeStartOrder<true>, .question = {{text::carregaCsvAmbOrdreDeSortida, text::estaOpcioCarregaraFitxerCsvSeparat}}, .soughtBy = "llicencia"},
    {.store = storeStartOrder<false>, .filter = textFiles, .folder = &common::Folders::challenge, .fileName = "Orden general.txt"},
}};

const ImportFormat bibs{.store = storeBibs, .filter = bibFiles, .folder = masters};
const ImportFormat teamMarks{.store = storeTeamMarks, .filter = bibFiles, .folder = masters, .question = {{text::corredorsMarcatsPerEquips, text::estaOpcioMarcaraTotsCorredorsPuntuar}}};
const ImportFormat sponsorsOfClubs{.store = storeSponsors, .filter = "Publicidades (*.pbl)", .folder = masters, .reader = readClubsAndSponsors};
const ImportFormat scoringClubs{.store = storeScoringClubs, .filter = textFiles, .folder = masters};
const ImportFormat sponsorsAsClubs{.store = storeSponsorsAsClubs, .filter = textFiles, .folder = masters};
// clang-format on
}
