#pragma once
#include "common/values/names.h"
#include "racedata/categories/category_of_rider.h"
#include "racedata/entries/identities.h"
#include "racedata/rider.h"

#include <QHash>
#include <QSet>

/// Two lists name the same people, but neither knows all of everybody: which rows are one rider?
namespace racedata {

/// Entered in a hurry, as "Corredor, Desconocido".
template <class Person>
bool isUnknown(const Person& rider)
{
    return rider.nom == u"Desconocido";
}
/// "Toni" is short for "Antoni". "Ona" is the sister of "Pau".
bool areLikeFirstNames(const QString& one, const QString& other);
/// Here two letters exchanged are a slip; "Ona" and "Noa" are sisters.
bool areLikeSurnames(const QString& one, const QString& other);
/// As names are compared, however the surnames are split.
template <class Person>
QString fullNameKey(const Person& rider)
{
    return common::nameKey((rider.cognom1 + u' ' + rider.cognom2 + u' ' + rider.nom).simplified());
}
/// Two full names, as they are compared: a second surname may be missing, and a letter be put right.
bool canBeOneName(const QString& one, const QString& other);
/// Empty where only his name is known.
QString yearOfBirth(const QString& codiUCI);
/// "19900405"; empty where only the year is known, too, for which some lists have its first day.
QString dateOfBirth(const QString& codiUCI);
/// Without a birth date the identity number stands there with which he was entered, even if it was put right since.
QString birthDateOrNumber(const QString& codiUCI);

/// The row is that of another race of the day, which he has ended. Under another bib he rides both, and has a row for
/// each; under the same one his race was put right, and the result goes with him.
bool hasEndedAnotherRace(const Rider& row, const Rider& entry);

/// Who somebody is, as far as his list knows. What it does not know is empty.
struct KnownRider {
    /// From the columns of `columns()`; those that were not read count as not known.
    template <class Person>
    explicit KnownRider(const Person& rider)
        : id(rider.id)
        , numCursa(rider.numCursa)
        , dorsal(rider.dorsal)
        , DNI(ownNumber(rider.DNI))
        , makeshift(isMakeshift(rider.DNI) ? plainIdentity(rider.DNI) : QString())
        , llicencia(ownNumber(rider.llicencia))
        , name(isUnknown(rider) ? QString() : fullNameKey(rider))
        , firstName(isUnknown(rider) ? QString() : common::nameKey(rider.nom.trimmed()))
        , born(yearOfBirth(rider.codiUCI))
        , code(birthDateOrNumber(rider.codiUCI))
        , ageGroup(ageGroupOf(rider.categoria))
    {
    }
    static const Columns<Rider>& columns();
    static std::vector<KnownRider> allOf(const platform::Database& database, const QString& table);

    int id;
    int numCursa;
    int dorsal;
    QString DNI;
    QString makeshift; ///< stands in for the identity number
    QString llicencia;
    QString name;
    QString firstName;
    QString born;
    QString code; ///< birth date or number
    QString ageGroup;
};

/// The category tells father and son apart where a year of birth is not known.
bool areOfOtherAges(const KnownRider& one, const KnownRider& other);

/// Pairs the riders of a list with the rows of another. Whoever agrees in most is paired first, so that nobody takes
/// the row of a namesake or relative who stands there himself.
class PairedRiders {
public:
    enum class Lists {
        ofOneTable, ///< as it was and as it is, or a copy of it: who has kept his row is found by its id
        ofOneRace, ///< a bib is the same rider's in both
        ofTwoRaces, ///< riders whose names nobody knows are two, unless one list turns out to be in the other already
        ofAnyRaces,
        ofNewcomers, ///< nobody comes into the rows twice, though his surname or a number was put right
    };
    PairedRiders(std::vector<KnownRider> riders, std::vector<KnownRider> rows, Lists lists);
    /// The registration list of a race with a copy of it in the same database.
    static PairedRiders withCopy(const platform::Database& race, const QString& copy);

    /// The id of his row.
    std::optional<int> rowOf(int rider) const;
    /// Only the riders' list knows his identity number.
    bool bringsNumber(int rider) const { return bringNumber_.contains(rider); }
    /// His row has another identity number, but the same licence and name.
    bool changesNumber(int rider) const { return changeNumber_.contains(rider); }
    bool isSomebodys(int row) const { return paired_.contains(row); }
    /// Also the others in which he stands with the same name and identity number.
    QList<int> allRowsOf(int rider) const;
    /// The riders' list may name somebody twice: the id under which he was paired, or else the first one. Who has a row
    /// of his own is himself.
    int sameRider(int rider) const { return sameRiders_.value(rider, rider); }

private:
    struct Round;
    static const std::vector<Round>& rounds();
    void pair(const Round& round);
    bool areInTheListAlready() const;
    /// Those that people of other names carry in one list tell none of them.
    void forgetSharedNumbers();
    /// Whoever the riders' list names with the same name and identity number, by both.
    QHash<QString, QList<int>> samePeople() const;
    /// They have one of them in common, and all rows in which he stands.
    void join(QHash<QString, QList<int>> samePeople);

    std::vector<KnownRider> riders_, rows_; ///< those without a partner
    QHash<int, QList<int>> rowsOf_;
    QHash<int, int> sameRiders_;
    QSet<int> paired_, bringNumber_, changeNumber_;
};

}
