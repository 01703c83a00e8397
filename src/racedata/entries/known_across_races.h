#pragma once
#include "racedata/rider.h"

#include <QHash>

#include <functional>

/// Who is one person in the races of a season.
namespace racedata {

/// The same in all races of a season: the name with the identity number, else with the licence or, where that is known,
/// the year of birth. A licence for the day is that of many, a number that of parent and child.
QString personKey(const Rider& rider);

/// Joins the riders of several races who are one person, although more was known of him in one race than in another.
///
/// Whoever has the same name, category and club is found first: a child can have the number of a parent in one race,
/// and a brother in the next. Then whoever has the same identity number is one person, unless name and age both differ:
/// a name may be misspelt and a birth date missing. Without a number in common, he is known by his licence or his name,
/// as long as nothing that is known of him differs. Only a licence may be a new one, where name and year of birth are
/// the same, and a number or a year be put right, where name and licence are.
///
/// Two bibs of a race are one person only where number and name are the same, or licence and name. Namesakes are told
/// apart by category, club and bib, and whoever can be one or the other stays apart.
class KnownAcrossRaces {
public:
    /// As he was entered in this race. Gives the key by which `personOf` knows him.
    QString add(const Rider& rider, int race);
    /// Works out who is who. Gives, for each of a person's keys, the one that stands for all.
    std::function<QString(const QString& key)> personOf() const;

private:
    struct Person;
    using Marks = QStringList Person::*;
    using AreLike = bool (*)(const QString& one, const QString& other);
    struct Person {
        QStringList numbers; ///< identity numbers, only their figures
        QStringList personalNumbers; ///< those of them that were not made up
        QStringList words; ///< of his names
        QStringList keys, licences, names, firstNames, births, ageGroups, shortNames, secondSurnames, categories, clubs,
            bibs;
        QList<int> races;

        /// Also where it is known of one only.
        bool agreesIn(Marks known, const Person& other, AreLike areLike = nullptr) const;
        bool canBe(const Person& other) const;
        void take(const Person& other);
    };
    /// All that it tells of him, whatever the race. Gives his key.
    QString noteEntry(const Rider& rider);
    /// Those who have one of the marks in common, and agree in all that is `compared`.
    static std::vector<Person> joinedBy(
        Marks marks, const std::vector<Person>& people, const std::vector<Marks>& compared = {});

    QHash<QString, Person> byKey_;
    QHash<QStringList, QString> keyOfEntry_;
};

}
