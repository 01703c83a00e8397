#pragma once
#include "racedata/conditions.h"
#include "racedata/rider.h"

#include <QDate>
#include <QMultiHash>

#include <functional>

/// The numbers by which a rider is known: identity number (DNI), licence and UCI code. Some are written otherwise in
/// another list, and some are only made up.
namespace racedata {

/// "4567X" as "4567": at most five characters at the end may be something else than digits.
QString withoutLastLetters(const QString& DNI);

/// Without blanks, hyphens and the dot that marks staff.
QString plainIdentity(const QString& DNI);
/// As the numbers of two lists are compared: a spreadsheet makes "6111222" of "06111222".
QString withoutFirstZeros(const QString& number);

/// Whose identity number it is. Its first zeros and the letter behind its figures may be missing here or there; two
/// letters are two people.
class IdentityIndex {
public:
    void add(const QString& DNI, int id);
    QList<int> of(const QString& DNI) const;

private:
    QMultiHash<QString, int> ids_;
};

/// One person is known by it. Nobody is by a short number: those are made up, as bibs are. Nor by a birth date, which
/// others have too.
bool isPersonal(const QString& DNI);
/// The ids of a table's riders whose identity number this is, by the rule of the index.
QList<int> ridersByIdentity(const platform::Database& database, const QString& table, const QString& DNI);
/// Whom a line of a file means: who has the number as it stands, else who has it by the rule of the index. Nobody where
/// these are two people.
QList<int> ridersNamedBy(const platform::Database& database, const QString& table, const QString& DNI);

/// The same number without its letter or its first zeros.
bool isShortened(const QString& DNI, const QString& whole);

/// Stands in for an identity number that nobody knows. It is made from the bib, or from nation and birth, so in another
/// race it can be somebody else's.
QString makeshiftIdentity(int bib);
bool isMakeshift(const QString& number);
/// It says who somebody is: not missing, not made up, and no word or zero in its place, as "PENDENT".
bool isOwnNumber(const QString& number);
/// An identity number or licence as those of two lists are compared; empty unless it says who somebody is.
QString ownNumber(const QString& number);
/// The licence of eleven figures that a rider has for life.
bool isUciId(const QString& licence);
/// Then it may have been filled in from there, see `completaCodisAmbDNI`. The letter may have been added since.
bool repeatsIdentity(const QString& code, const Rider& rider);
/// Of two rows of the same rider: a number that `other` knows better takes the place of this one's.
void keepNumbers(Rider& rider, const Rider& other,
    std::initializer_list<QString Rider::*> numbers = {&Rider::DNI, &Rider::llicencia, &Rider::codiUCI});
/// One that is `isTaken` already gives way to a free one, in all codes that repeat it.
void renewMakeshift(Rider& rider, const std::function<bool(const QString& number)>& isTaken);

}
