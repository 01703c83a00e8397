// Lists of identity numbers, whose riders are entered as the masters have them.
#include "common/values/names.h"
#include "platform/text/numbers.h"
#include "racedata/entries/registration.h"
#include "riders/entry/category_choice.h"
#include "riders/entry/entry_fields.h"
#include "riders/exchange/identity_numbers.h"
#include "riders/exchange/keyed_files.h"
#include "riders/exchange/licence_holders.h"
#include "riders/exchange/rider_lines.h"
#include "riders/kind_rules.h"
#include "riders/texts.h"

namespace riders::imports {

using racedata::Rider;
using Refusal = Import::Refusal;

namespace {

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
        take(rider.codiPagament, line.behind(layout.talla + 1));
    }
}

int bibIn(const QString& field)
{
    return platform::parseWhole(field).value_or(0);
}

/// Bib and identity number. By the bib somebody else would be found, who has it in his master.
bool areExchanged(const ImportLine& line, const IdentityList& layout)
{
    const QString bib = racedata::plainIdentity(line.field(layout.dorsal));
    const int number = bibIn(line.field(layout.DNI));
    return bib.size() > racedata::longestBib && number > 0 && number <= racedata::highestBib;
}

/// The bib of the line, else his own, as long as it is free; else the next one. What another line has is for its rider.
void giveBib(Import& intake, const ImportLine& line, Rider& rider, const QString& written, const QSet<int>& listed)
{
    const int ofLine = bibIn(written);
    const racedata::EntryRules& entry = intake.target.rules;
    const bool fromOrganiser = rules::bibsAreShared.holdsFor(entry.kind) || intake.target.resets.isStageRace;
    if (ofLine > 0 || fromOrganiser)
        rider.dorsal = ofLine;
    const int wanted = rider.dorsal;
    const bool isOfTeam = ofLine > 0 && entry.mayRepeat;
    racedata::EntryRules checked = entry;
    if (ofLine > 0) // who wrote the list knows whether each race has bibs of its own
        checked.categories = {};
    if (wanted <= 0 || wanted > racedata::highestBib || (ofLine <= 0 && listed.contains(wanted))
        || (!isOfTeam && comprovaDorsalRepetit(intake.transaction, intake.table, rider, checked))) {
        int next = nextPlace(intake.transaction, intake.table, entry).dorsal;
        while (listed.contains(next))
            next = buscaDorsalLliure(intake.transaction, intake.table, next, entry);
        rider.dorsal = next > racedata::highestBib ? 0 : next;
    }
    if (!isBibField(written))
        intake.remark(line, text::importOtherBib.with(written, rider.dorsal));
    else if (wanted > 0 && rider.dorsal != wanted)
        intake.remark(line, text::importOtherBib.with(wanted, rider.dorsal));
    if (rules::isRelay.holdsFor(entry.kind))
        rider.copa = racedata::freeLeg(racedata::ridersWithBib(intake.transaction, intake.table, rider.dorsal));
}

/// They were put right since, and his name and birth date tell who he is.
bool isEnteredWithOtherNumbers(const Import& intake, const Rider& holder)
{
    if (racedata::dateOfBirth(holder.codiUCI).isEmpty())
        return false;
    const auto bornThatDay = racedata::Condition::equal("codiUCI", holder.codiUCI);
    std::vector<racedata::KnownRider> namesakes;
    for (const Rider& row : racedata::readRows<Rider>(
             intake.transaction, intake.table, racedata::entryColumns(), bornThatDay.where(), bornThatDay.values))
        if (racedata::fullNameKey(row) == racedata::fullNameKey(holder))
            namesakes.emplace_back(row);
    using racedata::PairedRiders;
    return PairedRiders({racedata::KnownRider(holder)}, namesakes, PairedRiders::Lists::ofNewcomers)
        .rowOf(holder.id)
        .has_value();
}

bool isEntered(const Import& intake, const LicenceHolders& holders, const Rider& holder)
{
    using racedata::Condition;
    std::vector<Condition> ofHisNumbers;
    if (racedata::isOwnNumber(holder.llicencia))
        ofHisNumbers.push_back(Condition::equal("llicencia", holder.llicencia));
    if (racedata::isOwnNumber(holder.DNI))
        ofHisNumbers.push_back(
            Condition::riders(racedata::ridersByIdentity(intake.transaction, intake.table, holder.DNI)));
    for (const Condition& withHisNumber : ofHisNumbers)
        for (const Rider& row : racedata::readRows<Rider>(intake.transaction, intake.table, racedata::entryColumns(),
                 withHisNumber.where(), withHisNumber.values))
            if (holders.isRowOf(holder, row))
                return true;
    return isEnteredWithOtherNumbers(intake, holder);
}

template <int number>
void storeIdentityList(Import& intake)
{
    const IdentityList& layout = identityLayouts[number];
    const LicenceHolders holders(intake.target.masters);
    const IdentityNumbers entered(intake);
    QSet<int> listed;
    for (const ImportLine& line : intake.lines)
        listed.insert(bibIn(line.field(layout.dorsal)));

    intake.each([&](const ImportLine& line) -> Refusal {
        if (hasCutNumber(line.text))
            return text::numberIsCut;
        if (areExchanged(line, layout))
            return text::lineHasOtherForm;
        const auto found = holders.withNumber(line.field(layout.DNI), intake.target.rules.categories);
        if (found.empty()) {
            if (entered.has(line.field(layout.DNI)))
                return text::lineIsEntered;
            const auto barred = holders.withNumber(line.field(layout.DNI));
            return barred.empty()
                ? text::lineFindsNobody
                : text::holderOfAnotherCategory.with(common::shownName(barred.front()), barred.front().categoria);
        }
        const auto holder
            = std::ranges::find_if_not(found, [&](const Rider& each) { return isEntered(intake, holders, each); });
        if (holder == found.end())
            return text::lineIsEntered;
        Rider rider;
        takeHolder(rider, *holder);
        rider.numCursa = intake.target.numCursa;
        takeLine(rider, line, layout);
        giveBib(intake, line, rider, line.field(layout.dorsal), listed);
        afegeixCorredor(intake.transaction, intake.table, rider);
        if (found.size() > 1)
            intake.remark(line, text::numberOfSeveral.with(int(found.size()), common::shownName(rider)));
        if (hasOutgrownCategory(rider, intake.target.offer.categories, intake.target.offer.season))
            intake.remark(line, text::categoryOutgrown.with(rider.categoria));
        for (const auto& finding :
            {comprovaSancio(*holder), comprovaMaximEquip(intake.transaction, intake.table, rider, intake.target.rules)})
            if (finding)
                intake.remark(line, finding->message);
        return {};
    });
}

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

const std::array<ImportFormat, 5> identityLists
    = {identityList(storeIdentityList<0>), identityList(storeIdentityList<1>), identityList(storeIdentityList<2>),
        identityList(storeIdentityList<3>), identityList(storeIdentityList<4>)};

}
