#include "setup/scales/prize_list.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "racedata/ranking/marked_classification.h"
#include "racedata/ranking/passes.h"
#include "setup/kind_rules.h"
#include "stored/texts.h"

#include <algorithm>
#include <cmath>

namespace setup {

namespace {

using common::RaceCategory;
using platform::joined;
using platform::Language;
using racedata::Special;

constexpr auto teamsName = "dietasEquips.prm";
const QString notByCategory = "no";

struct UsualTable {
    common::Rule categories;
    const char* nom;
    const char* codes;
    int firstYear = 0; ///< the age of those whom it pays, where the category has older ones too
};

/// Beside the general and the teams.
const std::vector<UsualTable>& usualTables()
{
    using C = RaceCategory;
    static const common::Rule laps = {C::mountainBike, C::cicloCross};
    static const std::vector<UsualTable> all = {
        {{C::cadets}, "Cadetes 1 año", "'CADET'", 15},
        {{C::cadets}, "Feminas", "'F-CAD','F-JUN','F-ELI','F-S23','F-MAS','F-M30','F-M40','F-M50','F-M60'"},
        {{C::juniors}, "Juniors 1 año", "'JUNIO'", 17},
        {{C::juniors}, "Feminas", "'F-CAD','F-JUN','F-ELI','F-S23'"},
        {{C::opens}, "ELITES - SUB-23 - SUB-21", "'SUB23','SUB21','ELITE'"},
        {{C::elitesSub23, C::opens}, "SUB-23 - SUB-21", "'SUB23','SUB21'"},
        {{C::elitesSub23, C::opens}, "SUB-21", "'SUB21'"},
        {{C::atletisme}, "CADETES", "'CADET'"},
        {{C::atletisme}, "JUNIORS", "'JUNIO'"},
        {{C::atletisme}, "SENIORS", "'SENIO'"},
        {{C::atletisme}, "VETERANOS", "'VETER'"},
        {laps, "SUB-23", "'SUB23'"},
        {laps, "SUB-21", "'SUB21'"},
        {laps, "JUNIORS", "'JUNIO'"},
        {laps, "CADETES", "'CADET'"},
        {laps, "TODAS LAS FEMINAS", "'F-CAD','F-JUN','F-ELI','F-S23','F-MAS','F-M30','F-M40','F-M50','F-M60'"},
        {laps, "FEMINAS ELITE-SUB23", "'F-ELI','F-S23'"},
        {{C::feminas}, "FEMINAS CADETES", "'F-CAD'"},
        {{C::feminas}, "FEMINAS JUNIOR", "'F-JUN'"},
        {{C::feminas}, "FEMINAS SUB-23", "'F-S23'"},
        {{C::tandems}, "ELITES", "'ELITE'"},
        {{C::tandems}, "SUB-23", "'SUB23','SUB21'"},
        {{C::tandems}, "JUNIORS", "'JUNIO'"},
        {{C::tandems}, "CADETES", "'CADET'"},
        {{C::tandems}, "FEMINAS", "'F-CAD','F-JUN','F-ELI','F-S23','F-MAS','F-M30','F-M40','F-M50','F-M60'"},
    };
    return all;
}

struct SpecialTable {
    platform::Text nom;
    racedata::Special kind;
};
const std::array<SpecialTable, 5> specialTables = {{
    {text::muntanya, Special::muntanya},
    {text::metesVolants556, Special::metesVolants},
    {text::esprintsEspecials557, Special::esprintsEspecials},
    {text::interVolta534, Special::interVolta},
    {text::classificacioEspecial, Special::especial},
}};

/// Their categories are chosen by an official.
const std::array chosenTables = {text::categories1, text::categories2, text::categories3};

QStringList ownClassifications(const common::RegistreCursa& record)
{
    QStringList names;
    for (const racedata::MarkedClassification& marked : racedata::markedClassifications)
        if (const QString name = marked.name(record); marked.isHeld(record) && !name.isEmpty())
            names.append(name);
    return names;
}

/// The special classification that the table pays, if any.
const SpecialTable* specialOf(const PrizeTable& table)
{
    const auto found = std::ranges::find_if(specialTables, [&](const auto& each) { return table.isCalled(each.nom); });
    return found == specialTables.end() ? nullptr : &*found;
}

}

PrizeTable PrizeTable::of(const common::CategorySet& categories)
{
    return {u'(' + categories.codes().join(u'_') + u')', categories};
}

bool PrizeTable::isCalled(const platform::Text& name) const
{
    return nom == name.in(Language::catalan) || nom == name.in(Language::spanish);
}

bool PrizeTable::hasChosenCategories() const
{
    return *this == of(categories)
        || std::ranges::any_of(chosenTables, [this](const platform::Text& name) { return isCalled(name); });
}

bool PrizeTable::isOfPointsOrMarks(const common::RegistreCursa& record) const
{
    return specialOf(*this) || ownClassifications(record).contains(nom);
}

QString PrizeTable::scaleFile(const QString& folder) const
{
    QStringList names = {nom};
    if (const SpecialTable* special = specialOf(*this))
        names << special->nom.in(Language::catalan) << special->nom.in(Language::spanish);
    for (QString& name : names)
        name = platform::asFileName(name.trimmed() + ".prm");
    return scaleFileIn(folder, names);
}

int PrizeTable::bornFrom(int season) const
{
    const auto usual = std::ranges::find(usualTables(), nom, &UsualTable::nom);
    return usual == usualTables().end() || usual->firstYear == 0 ? 0 : season - usual->firstYear;
}

std::optional<PrizeList> PrizeList::read(const QString& folder)
{
    const auto lines = platform::readLines(joined(folder, files::prizeList));
    if (!lines || lines->isEmpty())
        return {};
    PrizeList list;
    for (qsizetype line = 0; line < lines->size() && line < 2 * most; line += 2)
        if (const QString name = lines->at(line).trimmed(); !name.isEmpty())
            list.taules.push_back({name, common::CategorySet::parse(lines->value(line + 1))});
    return list;
}

void PrizeList::write(const QString& folder) const
{
    QStringList lines;
    for (const PrizeTable& table : taules)
        lines << table.nom << (table.categories.isEmpty() ? notByCategory : table.categories.fileText());
    platform::writeLines(joined(folder, files::prizeList), lines);
}

PrizeList PrizeList::usual(RaceCategory category)
{
    PrizeList list;
    list.taules.push_back({generalIndividual, {}});
    for (const UsualTable& table : usualTables())
        if (table.categories.holdsFor(category))
            list.taules.push_back({table.nom, common::CategorySet::parse(table.codes)});
    list.taules.push_back({equips, {}});
    for (const platform::Text& own : chosenTables)
        list.taules.push_back({own, {}});
    return list;
}

void PrizeList::adaptTo(const common::RegistreCursa& record)
{
    std::erase_if(taules, [&](const PrizeTable& table) { return table.isOfPointsOrMarks(record); });
    const auto add = [&](const QString& name) {
        if (qsizetype(taules.size()) < most)
            taules.push_back({name, {}});
    };
    for (const SpecialTable& table : specialTables)
        if (isHeld(record, table.kind))
            add(table.nom);
    for (const QString& own : ownClassifications(record))
        add(own);
}

void PrizeList::adaptTo(RaceCategory category, const QString& folder)
{
    const auto isUsualGroup = [](const PrizeTable& table) {
        return std::ranges::find(usualTables(), table.nom, &UsualTable::nom) != usualTables().end();
    };
    std::erase_if(taules, [&](const PrizeTable& table) { return isUsualGroup(table) && totalOf(folder, table) == 0; });
    size_t place = 0;
    for (const PrizeTable& table : usual(category).taules) {
        const bool isThere = std::ranges::find(taules, table.nom, &PrizeTable::nom) != taules.end();
        if (isUsualGroup(table) && !isThere && qsizetype(taules.size()) < most)
            taules.insert(taules.begin() + qsizetype(std::min(place, taules.size())), table);
        ++place;
    }
}

namespace {

/// The list names some tables in the language of the edition that made it, and keeps these names in the other one.
void keepNames(PrizeList& list, const PrizeList& stored)
{
    std::vector<platform::Text> names(chosenTables.begin(), chosenTables.end());
    for (const SpecialTable& special : specialTables)
        names.push_back(special.nom);
    for (const platform::Text& name : names) {
        const auto isCalled = [&](const PrizeTable& table) { return table.isCalled(name); };
        const auto before = std::ranges::find_if(stored.taules, isCalled);
        const auto now = std::ranges::find_if(list.taules, isCalled);
        if (before != stored.taules.end() && now != list.taules.end())
            now->nom = before->nom;
    }
}

}

PrizeList refreshPrizeList(const common::Race& race)
{
    return refreshPrizeList(race, race.record());
}

PrizeList refreshPrizeList(const common::Race& race, const common::RegistreCursa& settings)
{
    const auto stored = PrizeList::read(race.folder());
    const RaceCategory category = race.installation().raceCategory(settings.categoriaCursa);
    PrizeList list = stored && calculaTotalPremis(race.folder()) > 0 ? *stored : PrizeList::usual(category);
    list.adaptTo(category, race.folder());
    list.adaptTo(settings);
    if (stored)
        keepNames(list, *stored);
    if (!stored || list != *stored)
        list.write(race.folder());
    return list;
}

void replaceTable(const QString& folder, const PrizeTable& former, const PrizeTable& table)
{
    PrizeList list = PrizeList::read(folder).value_or(PrizeList());
    const auto place = std::ranges::find(list.taules, former);
    if (place == list.taules.end() || former == table)
        return;
    const QString scale = former.scaleFile(folder);
    *place = table;
    list.write(folder);
    // Capitals make no other file.
    if (std::ranges::none_of(list.taules,
            [&](const PrizeTable& each) { return each.scaleFile(folder).compare(scale, Qt::CaseInsensitive) == 0; }))
        platform::removeFile(scale);
}

void removeTable(const QString& folder, const QString& name)
{
    auto list = PrizeList::read(folder);
    if (list && std::erase_if(list->taules, [&](const PrizeTable& table) { return table.nom == name; }) > 0)
        list->write(folder);
}

namespace {

void renameTable(const QString& folder, const QString& former, const QString& name)
{
    PrizeList list = PrizeList::read(folder).value_or(PrizeList());
    const auto called = [&](const QString& nom) { return std::ranges::find(list.taules, nom, &PrizeTable::nom); };
    if (name.isEmpty() || called(former) == list.taules.end())
        return;
    if (const auto other = called(name); other != list.taules.end()) {
        if (totalOf(folder, *other) > 0)
            return removeTable(folder, former);
        list.taules.erase(other);
        list.write(folder);
    }
    const auto table = called(former);
    const PrizeTable renamed = {name, table->categories};
    if (const auto scale = Scale::read(table->scaleFile(folder)))
        scale->write(renamed.scaleFile(folder), Scale::Layout::prizes);
    replaceTable(folder, *table, renamed);
}

}

void renameTables(const QString& folder, const QStringList& former, const QStringList& names)
{
    for (qsizetype i = 0; i < former.size(); ++i)
        if (!names.contains(former[i]) && !former.contains(names[i]))
            renameTable(folder, former[i], names[i]);
}

Allowances Allowances::read(const QString& folder)
{
    Allowances allowances;
    const platform::Items riders(platform::readItems(joined(folder, files::allowances)).value_or(QStringList()));
    for (int i = 0; Each & each : allowances.corredors) {
        each.places = platform::leadingNumber(riders.text(i++));
        each.amount = platform::leadingNumber(riders.text(i++));
    }
    const auto teams = platform::linesIn(joined(folder, teamsName));
    for (size_t i = 0; i < allowances.equips.size(); ++i)
        allowances.equips[i] = teams.value(qsizetype(i)).trimmed();
    return allowances;
}

void Allowances::writeRiders(const QString& folder) const
{
    QStringList lines;
    for (const Each& each : corredors)
        lines << platform::numberLine(each.places) << platform::numberLine(each.amount);
    platform::writeLines(joined(folder, files::allowances), lines);
}

void Allowances::writeTeams(const QString& folder) const
{
    platform::writeLines(joined(folder, teamsName), QStringList(equips.begin(), equips.end()));
}

double totalOf(const QString& folder, const PrizeTable& table)
{
    return Scale::read(table.scaleFile(folder)).value_or(Scale()).total();
}

double calculaTotalPremis(const QString& folder)
{
    double total = 0;
    for (const PrizeTable& table : PrizeList::read(folder).value_or(PrizeList()).taules)
        total += totalOf(folder, table);
    const Allowances allowances = Allowances::read(folder);
    for (const Allowances::Each& each : allowances.corredors)
        total += each.places * each.amount;
    total += platform::leadingNumber(allowances.equips[0]);
    return std::nearbyint(total * 100) / 100;
}

bool paysPlacesOfRiders(RaceCategory category)
{
    return !rules::onlyAllowances.holdsFor(category);
}

QStringList prizesNotPaid(const QString& folder, RaceCategory category)
{
    QStringList names;
    if (!paysPlacesOfRiders(category))
        for (const PrizeTable& table : PrizeList::read(folder).value_or(PrizeList()).taules)
            if ((table.nom == generalIndividual || !table.categories.isEmpty()) && totalOf(folder, table) > 0)
                names.append(table.nom);
    return names;
}

}
