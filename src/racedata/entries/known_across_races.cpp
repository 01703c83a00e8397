#include "racedata/entries/known_across_races.h"

#include "common/values/names.h"
#include "racedata/clubs/same_club.h"
#include "racedata/entries/identities.h"
#include "racedata/entries/paired_riders.h"

#include <map>
#include <set>

namespace racedata {

namespace {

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

/// By which he is known in every race; empty where only his name is.
QString numberOf(const Rider& rider)
{
    // A makeshift one is all that is known of who has no name either.
    const QString identity
        = withoutLastLetters(isNamed(rider) ? ownNumber(rider.DNI) : withoutFirstZeros(plainIdentity(rider.DNI)));
    // A licence in another writing is another key, which `personOf` joins with this one.
    const bool isLicenceKnown = identity.isEmpty() && isOwnNumber(rider.llicencia);
    return isLicenceKnown ? "L\t" + rider.llicencia.trimmed().toUpper() : identity;
}

void note(QStringList& known, const QString& text)
{
    if (!text.isEmpty() && !known.contains(text))
        known.append(text);
}

}

QString personKey(const Rider& rider)
{
    const QString number = numberOf(rider), name = fullNameKey(rider);
    return number.isEmpty() ? name + u'\t' + yearOfBirth(rider.codiUCI) : number + u'\t' + name;
}

QString KnownAcrossRaces::add(const Rider& rider, int race)
{
    // Most riders are entered alike in all their races, and what that tells is noted once.
    QString& key = keyOfEntry_[{rider.DNI, rider.llicencia, rider.codiUCI, rider.cognom1, rider.cognom2, rider.nom,
        rider.categoria, rider.club, QString::number(rider.dorsal)}];
    if (key.isEmpty())
        key = noteEntry(rider);
    QList<int>& races = byKey_[key].races;
    if (!races.contains(race))
        races.append(race);
    return key;
}

QString KnownAcrossRaces::noteEntry(const Rider& rider)
{
    QString key = personKey(rider);
    if (numberOf(rider).isEmpty()) // namesakes of a race are two
        key = QStringList{key, rider.categoria, clubKey(rider.club), QString::number(rider.dorsal)}.join(u'\t');
    Person& person = byKey_[key];
    note(person.keys, key);
    const KnownRider who(rider);
    note(person.numbers, withoutLastLetters(who.DNI));
    if (isPersonal(rider.DNI))
        note(person.personalNumbers, withoutLastLetters(who.DNI));
    note(person.licences, who.llicencia);
    note(person.names, who.name);
    for (const QString& word : who.name.split(u' '))
        note(person.words, word);
    note(person.firstNames, who.firstName);
    note(person.births, who.born);
    note(person.ageGroups, who.ageGroup);
    note(person.shortNames, isNamed(rider) ? common::nameKey(rider.cognom1 + u' ' + rider.nom) : QString());
    note(person.secondSurnames, common::nameKey(rider.cognom2));
    note(person.categories, rider.categoria);
    note(person.clubs, clubKey(rider.club));
    note(person.bibs, QString::number(rider.dorsal));
    return key;
}

bool KnownAcrossRaces::Person::agreesIn(Marks known, const Person& other, AreLike areLike) const
{
    const QStringList &mine = this->*known, &others = other.*known;
    return mine.isEmpty() || others.isEmpty() || (areLike ? haveLike(mine, others, areLike) : haveCommon(mine, others));
}

bool KnownAcrossRaces::Person::canBe(const Person& other) const
{
    if (haveCommon(races, other.races))
        return false;
    const bool areBirthsKnown = !births.isEmpty() && !other.births.isEmpty();
    const bool agreeInAge = agreesIn(areBirthsKnown ? &Person::births : &Person::ageGroups, other);
    if (haveCommon(numbers, other.numbers)) {
        // Short ones are made up, and a birth date in their place is that of twins.
        const bool isAnybodys
            = !haveCommon(personalNumbers, other.numbers) && !haveCommon(numbers, other.personalNumbers);
        const bool canHaveOneName = agreesIn(&Person::names, other, canBeOneName);
        return isAnybodys ? canHaveOneName && agreeInAge : canHaveOneName || agreeInAge;
    }
    const bool haveOneName = haveCommon(names, other.names), haveOneBirth = haveCommon(births, other.births);
    // A surname may have been put right since. But a licence can be that of many.
    const bool agreeInName
        = agreesIn(&Person::words, other) && (haveOneBirth || agreesIn(&Person::firstNames, other, areLikeFirstNames));
    // Where licence and name are the same, a number or a year of birth has been put right since.
    const int corrections = haveOneName && haveCommon(licences, other.licences) ? 1 : 0;
    const int differences = !agreesIn(&Person::numbers, other) + !agreeInAge;
    // A licence that repeats the identity number was none.
    const auto isNone = [&](const QString& licence) {
        const QString number = withoutLastLetters(licence);
        return numbers.contains(number) || other.numbers.contains(number);
    };
    // Whoever has the same name and year of birth has got a new one.
    const bool agreeInLicence = (haveOneName && haveOneBirth) || agreesIn(&Person::licences, other)
        || std::ranges::all_of(licences, isNone) || std::ranges::all_of(other.licences, isNone);
    return agreeInName && agreeInLicence && differences <= corrections;
}

void KnownAcrossRaces::Person::take(const Person& other)
{
    for (const Marks known : {&Person::keys, &Person::numbers, &Person::personalNumbers, &Person::licences,
             &Person::names, &Person::words, &Person::firstNames, &Person::births, &Person::ageGroups,
             &Person::shortNames, &Person::secondSurnames, &Person::categories, &Person::clubs, &Person::bibs})
        for (const QString& text : other.*known)
            note(this->*known, text);
    races += other.races;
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
        return one.canBe(other)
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

std::function<QString(const QString& key)> KnownAcrossRaces::personOf() const
{
    using P = Person;
    static const struct {
        Marks marks;
        std::vector<Marks> compared;
    } rounds[] = {
        // Whoever stands in both lists is himself, though his brother may have had their parent's number before.
        {&P::names, {&P::categories, &P::clubs}},
        {&P::numbers, {}},
        {&P::licences, {}},
        // First those who agree in all that tells namesakes apart.
        {&P::names, {&P::categories, &P::clubs, &P::bibs}},
        // A list without second surnames means whoever is of that club.
        {&P::shortNames, {&P::secondSurnames, &P::categories, &P::clubs}},
        {&P::names, {}},
        // Father and son may share the name and the first surname, but hardly the category.
        {&P::shortNames, {&P::secondSurnames, &P::categories}},
    };
    std::vector<Person> people(byKey_.begin(), byKey_.end());
    for (const auto& round : rounds)
        people = joinedBy(round.marks, people, round.compared);
    QHash<QString, QString> persons;
    for (const Person& person : people)
        for (const QString& key : person.keys)
            persons.insert(key, person.keys.front());
    return [persons](const QString& key) { return persons.value(key, key); };
}

}
