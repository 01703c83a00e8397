#pragma once
#include "racedata/entries/find_rider.h"

/// Who is one person in the races of a season, or in a race and a master. Of whole lists `paired_riders.h` says it.
namespace racedata {

/// The same in all races of a season: the identity number, else the name with the licence or, where that is known, the
/// year of birth. A licence for the day is that of many.
QString personKey(const Rider& rider);

/// The rider in another table with his licence or identity number. A makeshift one, or a word in its place, is not
/// enough: there it can be somebody else's. A child may also have the number of a parent, who has another first name
/// and another age.
std::optional<Rider> findSamePerson(
    const platform::Database& database, const QString& table, Field key, const Rider& rider);

/// Joins the riders of several races who are one person, although more was known of him in one race than in another: by
/// identity number, however it is written, with the name, by licence, then by full name, then without a second surname
/// that is missing somewhere. Who rode the same race, or of whom something known differs, is never one person, but for
/// a correction where licence and name are the same. Whoever can be one or the other stays apart. Two bibs of a race
/// are one person only by their numbers: namesakes are told apart by category, club and bib.
class KnownAcrossRaces {
public:
    /// As he was entered in this race. Gives the key by which `joinedKeys` knows him.
    QString add(const Rider& rider, int race);
    /// For every key of those who have several: the one that stands for all.
    QHash<QString, QString> joinedKeys() const;

private:
    struct Person;
    using Marks = QStringList Person::*;
    struct Person {
        QStringList entry; ///< of whom only the name is known: that, category, club and bib
        QStringList identities; ///< identity numbers, whole; `numbers` has them without their last letters
        QStringList keys, numbers, licences, names, firstNames, births, ageGroups, shortNames, surnames, secondSurnames,
            categories, clubs, bibs;
        QList<int> races;

        bool agreesIn(Marks known, const Person& other) const;
        bool hasNumberOf(const Person& other) const;
        /// But for what is missing or was put right. His licence may be a new one.
        bool hasNumberAndNameOf(const Person& other) const;
        bool canBe(const Person& other) const;
        void take(const Person& other);
    };
    /// One person are namesakes who agree in the first `compared` texts of their entries, but where two of them rode
    /// one race: these are compared further.
    static void joinNamesakes(const std::vector<Person>& namesakes, int compared, std::vector<Person>& people);
    /// Those who have one of the marks in common, and agree in all that is `compared`.
    static std::vector<Person> joinedBy(
        Marks marks, const std::vector<Person>& people, const std::vector<Marks>& compared = {});

    QHash<QString, Person> byKey_;
};

}
