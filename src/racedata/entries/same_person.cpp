#include "racedata/entries/same_person.h"

#include "common/values/names.h"
#include "racedata/entries/find_rider.h"
#include "racedata/entries/identities.h"
#include "racedata/entries/paired_riders.h"
#include "racedata/entries/same_club.h"

#include <map>
#include <set>

namespace racedata {

namespace {

QString codeKey(const QString& code)
{
    return code.trimmed().toUpper();
}

QString licenceOf(const Rider& rider)
{
    return isOwnNumber(rider.llicencia) ? codeKey(rider.llicencia) : QString();
}

bool isNamed(const Rider& rider)
{
    return !rider.cognom1.trimmed().isEmpty() && !isUnknown(rider);
}

template <class List>
bool haveCommon(const List& some, const List& others)
{
    return std::ranges::any_of(some, [&](const auto& each) { return others.contains(each); });
}

bool haveLike(const QStringList& some, const QStringList& others, bool (*areLike)(const QString&, const QString&))
{
    return std::ranges::any_of(some, [&](const QString& one) {
        return std::ranges::any_of(others, [&](const QString& other) { return areLike(one, other); });
    });
}

/// As it is compared; empty without one. A makeshift one is all that is known of who has no name either.
QString identityOf(const Rider& rider)
{
    return isOwnNumber(rider.DNI) || !isNamed(rider) ? plainIdentity(rider.DNI) : QString();
}

void note(QStringList& known, const QString& text)
{
    if (!text.isEmpty() && !known.contains(text))
        known.append(text);
}

}

QString personKey(const Rider& rider)
{
    if (const QString identity = identityOf(rider); !identity.isEmpty())
        return identity;
    if (const QString licence = licenceOf(rider); !licence.isEmpty())
        return "L\t" + licence + u'\t' + fullNameKey(rider);
    return fullNameKey(rider) + u'\t' + yearOfBirth(rider.codiUCI);
}

std::optional<Rider> findSamePerson(
    const platform::Database& database, const QString& table, Field key, const Rider& rider)
{
    const QString& number = key == Field::DNI ? rider.DNI : rider.llicencia;
    const auto found = key == Field::DNI
        ? findRider(database, table, Condition::riders(ridersNamedBy(database, table, number)))
        : findRider(database, table, key, number);
    if (!found)
        return {};
    const KnownRider here(rider), there(*found);
    const bool isSomebodyElse = isOwnNumber(number)
        ? !areLikeFirstNames(here.firstName, there.firstName) && areOfOtherAges(here, there)
        : fullNameKey(*found) != fullNameKey(rider);
    return isSomebodyElse ? std::nullopt : found;
}

QString KnownAcrossRaces::add(const Rider& rider, int race)
{
    QStringList entry = {personKey(rider)};
    const bool isKnownByName = identityOf(rider).isEmpty() && licenceOf(rider).isEmpty();
    if (isKnownByName)
        entry << rider.categoria << clubKey(rider.club) << QString::number(rider.dorsal);
    const QString key = entry.join(u'\t');
    Person& person = byKey_[key];
    if (isKnownByName)
        person.entry = entry;
    note(person.keys, key);
    const KnownRider who(rider);
    note(person.identities, who.DNI);
    note(person.numbers, withoutLastLetters(who.DNI));
    note(person.licences, who.llicencia);
    note(person.names, who.name);
    note(person.firstNames, who.firstName);
    note(person.births, who.born);
    note(person.ageGroups, who.ageGroup);
    note(person.shortNames, isNamed(rider) ? common::nameKey(rider.cognom1 + u' ' + rider.nom) : QString());
    note(person.surnames, common::nameKey(rider.cognom1));
    note(person.secondSurnames, common::nameKey(rider.cognom2));
    note(person.categories, rider.categoria);
    note(person.clubs, clubKey(rider.club));
    note(person.bibs, QString::number(rider.dorsal));
    if (!person.races.contains(race))
        person.races.append(race);
    return key;
}

bool KnownAcrossRaces::Person::agreesIn(Marks known, const Person& other) const
{
    return (this->*known).isEmpty() || (other.*known).isEmpty() || haveCommon(this->*known, other.*known);
}

bool KnownAcrossRaces::Person::hasNumberOf(const Person& other) const
{
    return haveCommon(numbers, other.numbers) && haveLike(identities, other.identities, areOneIdentity);
}

bool KnownAcrossRaces::Person::hasNumberAndNameOf(const Person& other) const
{
    // "Francesc" may be "Paco" in the next race.
    const bool agreeBesideFirstName = haveCommon(surnames, other.surnames) && haveCommon(births, other.births);
    return hasNumberOf(other)
        && (names.isEmpty() || other.names.isEmpty() || agreeBesideFirstName
            || haveLike(names, other.names, canBeOneName));
}

bool KnownAcrossRaces::Person::canBe(const Person& other) const
{
    // A surname may have been put right since. But a licence can be that of many.
    const auto wordsOf = [](const Person& person) { return person.names.join(u' ').split(u' '); };
    const bool haveLikeFirstNames = firstNames.isEmpty() || other.firstNames.isEmpty()
        || haveLike(firstNames, other.firstNames, areLikeFirstNames);
    const bool agreeInName = names.isEmpty() || other.names.isEmpty()
        || (haveCommon(wordsOf(*this), wordsOf(other))
            && (haveLikeFirstNames || hasNumberOf(other) || haveCommon(births, other.births)));
    const Marks age = births.isEmpty() || other.births.isEmpty() ? &Person::ageGroups : &Person::births;
    // Where licence and name are the same, a number or a year of birth has been put right since.
    const int corrections = haveCommon(licences, other.licences) && haveCommon(names, other.names) ? 1 : 0;
    const int differences = !agreesIn(&Person::numbers, other) + !agreesIn(age, other);
    // A licence that repeats the identity number was none.
    const auto isNone = [&](const QString& licence) {
        const QString number = withoutLastLetters(licence);
        return numbers.contains(number) || other.numbers.contains(number);
    };
    // Whoever has the same number and name has got a new one.
    const bool agreeInLicence = agreesIn(&Person::licences, other) || hasNumberAndNameOf(other)
        || std::ranges::all_of(licences, isNone) || std::ranges::all_of(other.licences, isNone);
    return !haveCommon(races, other.races) && agreeInLicence && agreeInName && differences <= corrections;
}

void KnownAcrossRaces::Person::take(const Person& other)
{
    for (const Marks known : {&Person::keys, &Person::identities, &Person::numbers, &Person::licences, &Person::names,
             &Person::firstNames, &Person::births, &Person::ageGroups, &Person::shortNames, &Person::surnames,
             &Person::secondSurnames, &Person::categories, &Person::clubs, &Person::bibs})
        for (const QString& text : other.*known)
            note(this->*known, text);
    races += other.races;
}

void KnownAcrossRaces::joinNamesakes(const std::vector<Person>& namesakes, int compared, std::vector<Person>& people)
{
    std::map<QStringList, std::vector<Person>> alike;
    for (const Person& person : namesakes)
        alike[person.entry.first(compared)].push_back(person);
    for (const auto& [entry, persons] : alike) {
        Person joined;
        bool rodeTogether = false;
        for (const Person& person : persons) {
            rodeTogether = rodeTogether || haveCommon(person.races, joined.races);
            joined.take(person);
        }
        if (rodeTogether)
            joinNamesakes(persons, compared + 1, people);
        else
            people.push_back(std::move(joined));
    }
}

/// One person are those who can be just the same people.
std::vector<KnownAcrossRaces::Person> KnownAcrossRaces::joinedBy(
    Marks marks, const std::vector<Person>& people, const std::vector<Marks>& compared)
{
    QMultiHash<QString, size_t> marked;
    for (size_t i = 0; i < people.size(); ++i)
        for (const QString& mark : people[i].*marks)
            marked.insert(mark, i);
    const auto canBeOne = [&](const Person& one, const Person& other) {
        // A parent's number can stand with a child, and that of twins be their birth date.
        return one.canBe(other) && (marks != &Person::numbers || one.hasNumberAndNameOf(other))
            && std::ranges::all_of(compared, [&](const Marks known) { return one.agreesIn(known, other); });
    };
    std::vector<Person> joined;
    std::map<std::set<size_t>, size_t> placeOf;
    for (size_t i = 0; i < people.size(); ++i) {
        std::set<size_t> possible = {i};
        for (const QString& mark : people[i].*marks)
            for (const size_t other : marked.values(mark))
                if (other != i && canBeOne(people[i], people[other]))
                    possible.insert(other);
        const auto [place, isNew] = placeOf.try_emplace(std::move(possible), joined.size());
        if (isNew)
            joined.push_back(people[i]);
        else
            joined[place->second].take(people[i]);
    }
    return joined;
}

QHash<QString, QString> KnownAcrossRaces::joinedKeys() const
{
    std::vector<Person> entered, knownByName;
    for (const Person& person : byKey_)
        (person.entry.isEmpty() ? entered : knownByName).push_back(person);
    joinNamesakes(knownByName, 3, entered);
    std::vector<Person> namesakes = joinedBy(&Person::licences, joinedBy(&Person::numbers, entered));
    // First those who agree in all that tells namesakes apart.
    for (std::vector<Marks> alike = {&Person::categories, &Person::clubs, &Person::bibs}; !alike.empty();
         alike.pop_back())
        namesakes = joinedBy(&Person::names, namesakes, alike);
    // A list without second surnames means whoever is of that club.
    namesakes
        = joinedBy(&Person::shortNames, namesakes, {&Person::secondSurnames, &Person::categories, &Person::clubs});
    namesakes = joinedBy(&Person::names, namesakes);
    QHash<QString, QString> joined;
    // Father and son may share the name and the first surname, but hardly the category.
    for (const Person& person :
        joinedBy(&Person::shortNames, namesakes, {&Person::secondSurnames, &Person::categories}))
        if (person.keys.size() > 1)
            for (const QString& key : person.keys)
                joined.insert(key, person.keys.front());
    return joined;
}

}
