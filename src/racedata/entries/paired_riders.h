#pragma once
#include "racedata/rider.h"

#include <QHash>
#include <QSet>

/// Two lists name the same people, but neither knows all of everybody: which rows are one rider?
namespace racedata {

/// Entered in a hurry, as "Corredor, Desconocido".
bool isUnknown(const Rider& rider);
/// "Toni" is short for "Antoni". "Ona" is the sister of "Pau".
bool areLikeFirstNames(const QString& one, const QString& other);
/// As names are compared, however the surnames are split.
QString fullNameKey(const Rider& rider);
/// Empty where only his name is known.
QString yearOfBirth(const Rider& rider);

/// The row is that of another race of the day, which he has ended. Under another bib he rides both, and has a row for
/// each; under the same one his race was put right, and the result goes with him.
bool hasEndedAnotherRace(const Rider& row, const Rider& entry);

/// Who somebody is, as far as his list knows. What it does not know is empty.
struct KnownRider {
    /// From the columns of `columns()`; those that are missing count as not known.
    explicit KnownRider(const Rider& rider);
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
    QString ageGroup;
};

/// Pairs the riders of a list with the rows of another. Whoever agrees in most is paired first, so that nobody takes
/// the row of a namesake or relative who stands there himself.
class PairedRiders {
public:
    enum class Lists {
        ofOneRace, ///< a bib is the same rider's in both
        ofTwoRaces, ///< riders whose names nobody knows are two, unless one list turns out to be in the other already
        ofAnyRaces,
    };
    PairedRiders(std::vector<KnownRider> riders, std::vector<KnownRider> rows, Lists lists);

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

    std::vector<KnownRider> riders_, rows_; ///< those without a partner
    QHash<int, QList<int>> rowsOf_;
    QHash<int, int> sameRiders_;
    QSet<int> paired_, bringNumber_, changeNumber_;
};

}
