// What is wrong or doubtful in the entry of a rider. How it is filled in and stored stands in rider_entry.cpp.
#include "common/values/names.h"
#include "common/values/times.h"
#include "common/values/typed_over.h"
#include "platform/text/numbers.h"
#include "racedata/categories/category_of_rider.h"
#include "racedata/clubs/same_club.h"
#include "racedata/timing/start_offsets.h"
#include "riders/changes/bulk_changes.h"
#include "riders/entry/category_choice.h"
#include "riders/entry/entered_already.h"
#include "riders/entry/rider_entry.h"
#include "riders/entry/uci_code.h"
#include "riders/kind_rules.h"
#include "riders/texts.h"

#include <QRegularExpression>

namespace riders {

using racedata::Field;
using racedata::Finding;
using racedata::isWomens;

namespace {

constexpr int highestNumber = racedata::highestBib; ///< also of UCI points

std::optional<EntryProblem> problem(const std::optional<Finding>& finding)
{
    if (!finding)
        return {};
    return EntryProblem{columnOf(finding->field), finding->message, finding->weight == racedata::Weight::refused};
}

/// What the form holds in boxes. The rest follows from it, or has only two values.
const racedata::Columns<Rider>& typedColumns()
{
    static const auto columns = racedata::columnsNamed<Rider>({"dorsal", "nom", "cognom1", "cognom2", "categoria",
        "nacio", "llicencia", "DNI", "codiUCI", "club", "publicitat", "abrClub", "federacio", "eMail", "mobil",
        "difTemps", "idOCI", "codiPagament", "puntsUCI", "nTransponder", "caducitat", "nCurtTransponder"});
    return columns;
}

QString shown(const Rider& rider, const racedata::ColumnOf<Rider>& column)
{
    const auto* number = std::get_if<int Rider::*>(&column.member);
    return number ? platform::numberOrNothing(rider.*(*number)) : std::get<QString>(valueOf(rider, column)).trimmed();
}

std::optional<EntryProblem> enteredAlready(const RiderEntry& entry, const QString& column, Rider keys)
{
    keys.id = entry.stored().id;
    const auto other = entry.table().isRace() ? enteredUnderAnotherKey(entry.table(), keys) : std::nullopt;
    if (!other)
        return {};
    return EntryProblem{column, whoIsEntered(*other)};
}

/// Two riders may be called the same. Mostly he is one, and his numbers were typed otherwise.
std::optional<EntryProblem> enteredUnderHisName(const RiderEntry& entry)
{
    const auto other = entry.table().isRace() ? namesakeOf(entry.table(), entry.typed) : std::nullopt;
    if (!other)
        return {};
    return EntryProblem{
        "cognom1", text::sameNameEntered.with(other->dorsal, common::shownName(*other), other->club), false};
}

/// Whose licence it is he may have come for.
std::optional<EntryProblem> repeatedLicence(const RiderTable& table, const Rider& rider)
{
    const auto finding = comprovaLlicenciaRepetida(table.database(), table.name(), rider);
    const auto other = finding ? racedata::findRider(table.database(), table.name(), finding->altre) : std::nullopt;
    if (!other)
        return {};
    auto taken = problem(finding);
    taken->question = std::exchange(taken->message, whoIsEntered(*other));
    taken->inscrit = other->id;
    return taken;
}

std::optional<EntryProblem> aboveHighest(const RiderEntry& entry)
{
    for (const auto* column : racedata::columnsNamed<Rider>({"dorsal", "puntsUCI"}))
        if (entry.isChanged(*column) && entry.typed.*std::get<int Rider::*>(column->member) > highestNumber)
            return EntryProblem{column->name, text::numberAboveHighest.with(highestNumber)};
    return {};
}

/// The delay is taken off the rider's time, and "2:30" would be read as hours and minutes. As in any box for times, six
/// figures are enough.
std::optional<EntryProblem> unclearStartDelay(RiderEntry& entry)
{
    const auto& column = *racedata::findColumn<Rider>("difTemps");
    QString& delay = entry.typed.difTemps;
    if (!entry.isChanged(column) || delay.trimmed().isEmpty())
        return {};
    static const QRegularExpression figures(R"(^\s*(\d\d)(\d\d)(\d\d)\s*$)");
    const auto time = common::RaceTime::parse(QString(delay).replace(figures, R"(\1:\2:\3)"));
    if (!time)
        return EntryProblem{column.name, text::tempsRetrasSortida.caption() + ": " + text::hMmSs};
    delay = time->text();
    if (delay.startsWith(u'0'))
        delay.remove(0, 1);
    return {};
}

}

std::optional<Finding> RiderEntry::takenBib() const
{
    return typed.dorsal == stored_.dorsal
        ? comprovaDorsalCanviCursa(table_.database(), table_.name(), stored_, typed, rules_)
        : comprovaDorsalEntrat(table_.database(), table_.name(), typed, rules_);
}

std::optional<EntryProblem> RiderEntry::checkBib()
{
    if (isNew() && typed.dorsal == 0)
        return {};
    auto taken = takenBib();
    if (!refuses(taken))
        taken.reset();
    if (taken && stored_.dorsal > 0)
        typed.dorsal = stored_.dorsal; // he wears it, and no other that is free
    else if (taken)
        typed.dorsal = taken->dorsalLliure > highestNumber ? 0 : taken->dorsalLliure;
    if (isNew())
        numberFillers();
    return problem(taken);
}

std::optional<EntryProblem> RiderEntry::checkLicence()
{
    if (typed.llicencia == stored_.llicencia)
        return {};
    auto taken = repeatedLicence(table_, typed);
    if (!taken) {
        Rider keys;
        keys.llicencia = typed.llicencia;
        taken = enteredAlready(*this, "llicencia", keys);
    }
    if (!taken)
        return {};
    typed.llicencia.clear();
    taken->message += u' ' + text::typeHisNumber;
    return wantNumber(*taken);
}

std::optional<EntryProblem> RiderEntry::checkDNI()
{
    if (typed.DNI == stored_.DNI)
        return {};
    auto taken = problem(comprovaDNIRepetit(table_.database(), table_.name(), typed));
    if (!taken) {
        Rider keys;
        keys.DNI = typed.DNI;
        if (typed.DNI == basis_.DNI)
            keys.copiaDNI = typed.copiaDNI;
        taken = enteredAlready(*this, "DNI", keys);
    }
    if (!taken)
        return {};
    typed.DNI.clear();
    taken->message += u' ' + text::typeHisNumber;
    return wantNumber(*taken);
}

EntryProblem RiderEntry::wantNumber(const EntryProblem& problem)
{
    wantedNumber_ = problem;
    wantedNumber_->inscrit = 0; // asked about once
    return problem;
}

std::optional<EntryProblem> RiderEntry::wantedNumber() const
{
    if (!wantedNumber_ || isRidersNumber(wantedNumber_->column == "DNI" ? typed.DNI : typed.llicencia))
        return {};
    return wantedNumber_;
}

std::optional<EntryProblem> RiderEntry::checkName(const QString& column) const
{
    const auto member = std::get<QString Rider::*>(racedata::findColumn<Rider>(column)->member);
    const QString& name = typed.*member;
    // A club may be called "C.C. 1907".
    static const QRegularExpression ofPersons("[0-9]"), ofClubs("[0-9]{5}|^[0-9]+( |$)");
    const bool isClub = column == "club" || column == "publicitat";
    if (name == basis_.*member || !(isClub ? ofClubs : ofPersons).match(name).hasMatch())
        return {};
    return EntryProblem{column, text::figuresInName.with(name)};
}

std::optional<EntryProblem> RiderEntry::checkUCI() const
{
    const bool onlyNation = typed.codiUCI.trimmed().size() <= 3;
    if (onlyNation || typed.codiUCI == stored_.codiUCI)
        return {};
    return problem(comprovaUCIRepetit(table_.database(), table_.name(), typed));
}

std::optional<EntryProblem> RiderEntry::checkCategory() const
{
    if (!isNew() && typed.categoria != stored_.categoria)
        return {};
    const bool tellsBirth = typed.codiUCI != stored_.codiUCI && nationIn(typed.codiUCI);
    const auto birth = tellsBirth ? racedata::anyNaixement(typed.codiUCI) : std::nullopt;
    std::vector<racedata::Category> possible = offer_.categories;
    // Masters without the sex have women as "M", too.
    const bool isMan = typed.sexe == "M" && !isWomens(typed.categoria);
    std::erase_if(possible, [this, isMan](const auto& each) {
        return isNew() ? isMan && isWomens(each.categoria) : each.categoria != typed.categoria;
    });
    // Licences still have the category of this year in the autumn, when the next season has begun.
    const int born = birth.value_or(0), ageNow = offer_.day.year() - born, ageThen = offer_.season - born;
    const auto takesHim = [ageNow, ageThen](const auto& each) {
        return each.Edad_Final == 0 || isOfAge(each, ageNow) || isOfAge(each, ageThen);
    };
    const bool fitsAge = !birth || possible.empty() || std::ranges::any_of(possible, takesHim);
    const bool fitsSex = isNew() || typed.sexe == stored_.sexe || isWomens(typed.categoria) == (typed.sexe == "F");
    if (fitsAge && fitsSex)
        return {};
    return EntryProblem{"categoria", text::categoryStays.with(typed.categoria), false};
}

std::optional<EntryProblem> RiderEntry::checkLeg() const
{
    if (!isOfRelay() || !isLeg(typed.copa))
        return {};
    for (const Rider& mate : racedata::ridersWithBib(table_.database(), table_.name(), typed.dorsal))
        if (mate.id != stored_.id && mate.copa == typed.copa)
            return EntryProblem{
                "dorsal", text::legIsTaken.with(typed.dorsal, typed.copa, common::shownName(mate)), false};
    return {};
}

std::optional<EntryProblem> RiderEntry::checkBirth() const
{
    // Where the code is missing another number stands in for it, as "AAB123456" of a passport.
    if (typed.codiUCI == basis_.codiUCI || typed.codiUCI == typed.DNI || typed.codiUCI == typed.llicencia)
        return {};
    const auto unreadable = unreadableBirthIn(typed.codiUCI);
    // Figures alone are a date only behind a nation: the number may have been put right since.
    if (unreadable && (offer_.hasNation(typed.codiUCI.left(3)) || !platform::parseWhole(*unreadable)))
        return EntryProblem{"codiUCI", text::noSuchBirthDate.with(*unreadable)};
    const auto birth = birthIn(typed.codiUCI);
    const bool onlyYear = birth && birth->endsWith("0000");
    if (!birth || onlyYear || QDate::fromString(*birth, "yyyyMMdd").isValid())
        return {};
    return EntryProblem{"codiUCI", text::noSuchBirthDate.with(*birth)};
}

std::optional<EntryProblem> RiderEntry::completeIdentifiers()
{
    const bool hasOnlyCode = typed.llicencia.trimmed().isEmpty() && typed.DNI.trimmed().isEmpty();
    if (hasOnlyCode)
        for (const Field key : {Field::llicencia, Field::DNI})
            if (const auto other = findRider(table_.database(), table_.name(), key, typed.codiUCI);
                other && other->id != stored_.id)
                return wantNumber({"llicencia", text::bornTheSameDay.with(common::shownName(*other))});
    riders::completeIdentifiers(typed);
    wantedNumber_.reset();
    return {};
}

/// Where somebody else has changed what is typed here, his entry takes its place.
std::optional<EntryProblem> RiderEntry::typedOver()
{
    const auto now = isNew() ? std::nullopt : racedata::findRider(table_.database(), table_.name(), stored_.id);
    const bool isSponsorOfClub = racedata::sameClub(typed.publicitat, typed.club);
    common::TypedOver refused;
    QStringList columns;
    for (const auto* column : now ? typedColumns() : racedata::Columns<Rider>()) {
        const QString there = shown(*now, *column), here = shown(typed, *column);
        if (!isChanged(*column) || there == shown(stored_, *column) || there == here)
            continue;
        refused.add(here, there);
        columns.append(column->name);
        for (Rider* each : {&typed, &stored_, &begun_, &basis_})
            std::visit([&](auto member) { each->*member = (*now).*member; }, column->member);
    }
    if (refused.isEmpty())
        return {};
    if (columns.contains("categoria"))
        typed.sexe = now->sexe; // it had followed the category chosen here
    if (columns.contains("club") && isSponsorOfClub) {
        typed.publicitat = now->publicitat;
        typed.abrClub = now->abrClub;
    }
    noteTeam();
    return EntryProblem{columns.front(), refused.words()};
}

std::optional<EntryProblem> RiderEntry::refusal()
{
    if (auto elsewhere = typedOver())
        return elsewhere;
    if (auto number = aboveHighest(*this))
        return number;
    if (auto delay = unclearStartDelay(*this))
        return delay;
    if (auto bib = checkBib())
        return bib;
    if (auto birth = checkBirth())
        return birth;
    if (const QStringList missing = missingColumns(); !missing.isEmpty())
        return EntryProblem{missing.front(), text::campsNomLlicenciaDniCodiUci.trimmed()};
    if (auto licence = checkLicence())
        return licence;
    return checkDNI();
}

QStringList RiderEntry::missingColumns() const
{
    QStringList missing;
    for (const auto* column :
        racedata::columnsNamed<Rider>({"nom", "llicencia", "DNI", "codiUCI", "categoria", "club"}))
        if ((typed.*std::get<QString Rider::*>(column->member)).trimmed().isEmpty())
            missing.append(column->name);
    return missing;
}

std::vector<EntryProblem> RiderEntry::warnings() const
{
    std::vector<EntryProblem> all;
    const auto add = [&all](const std::optional<EntryProblem>& found) {
        if (found)
            all.push_back(*found);
    };
    add(checkUCI());
    if (isNew())
        add(enteredUnderHisName(*this));
    add(checkCategory());
    add(checkLeg());
    if (table_.isRace() && typed.nTransponder != stored_.nTransponder)
        add(problem(comprovaTransponderRepetit(*table_.race(), typed)));
    if (const QString passes = whatFollowsNewChip(table_, stored_, typed); !passes.isEmpty())
        add(EntryProblem{"nTransponder", passes, false});
    if (const QString results = whatFollowsNewBib(table_, stored_, typed); !results.isEmpty())
        add(EntryProblem{"dorsal", results, false});
    if (const QString laps = isNew() ? QString() : whatCountsInOtherRace(table_, rules_, stored_, typed);
        !laps.isEmpty())
        add(EntryProblem{"categoria", laps, false});
    if (typed.difTemps != stored_.difTemps && racedata::offsetOf(typed) > common::RaceTime())
        if (const QString starts = whatCountsOfOwnStarts(table_); !starts.isEmpty())
            add(EntryProblem{"difTemps", starts, false});
    if (!isNew() || !table_.isRace())
        return all;
    add(problem(comprovaMaximEquip(table_.database(), table_.name(), typed, rules_)));
    for (const RiderTable& master : masters_)
        if (const auto holder = findRider(master.database(), master.name(), Field::llicencia, typed.llicencia)) {
            add(problem(comprovaSancio(*holder)));
            break;
        }
    return all;
}

std::optional<EntryProblem> RiderEntry::takenElsewhere()
{
    for (const auto check :
        {&RiderEntry::typedOver, &RiderEntry::checkBib, &RiderEntry::checkLicence, &RiderEntry::checkDNI})
        if (auto taken = (this->*check)())
            return taken;
    return {};
}

}
