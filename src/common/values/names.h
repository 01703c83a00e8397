#pragma once
#include <QString>

namespace common {

/// What names are sorted and compared by, the same on every computer: letters without case
/// and accents, Ñ behind N, "l·l" as "ll". "GÜELL I MAÑÀ" and "Güell i Mañà" are one name, and so are "Mª" and "Maria".
QString nameKey(const QString& name);
/// What people are sought by, of a name or its `nameKey`: "munoz" and "Muñoz" find each other, too, and so do
/// "gil.labert" and "Gil·labert".
QString searchKey(const QString& name);
/// The same as `nameKey` without blanks and signs: "UCI ID", "uci-id" and "UCI_ID" are one title.
QString titleKey(const QString& title);

/// "VIDAL, Oriol": a rider as windows and messages name him, whichever of the lists he stands in.
template <class Person>
QString shownName(const Person& rider)
{
    return rider.cognom1 + ", " + rider.nom;
}

/// "VIDAL,Oriol", as lists on paper and in files have him.
template <class Person>
QString printedName(const Person& rider)
{
    return rider.cognom1 + u',' + rider.nom;
}

/// "12 VIDAL, Oriol"; the name alone of somebody who has no bib yet.
template <class Person>
QString bibAndName(const Person& rider)
{
    return rider.dorsal > 0 ? QString::number(rider.dorsal) + u' ' + shownName(rider) : shownName(rider);
}

/// "VIDAL ROCA"; many riders have only one.
template <class Person>
QString surnamesOf(const Person& rider)
{
    return QString(rider.cognom1 + u' ' + rider.cognom2).trimmed();
}

/// By `keyOf`, the text stands in the first surname, and may go on in the second.
template <class Person>
bool hasSurname(const Person& rider, const QString& text, QString (*keyOf)(const QString&) = searchKey)
{
    const qsizetype place = keyOf(surnamesOf(rider)).indexOf(keyOf(text));
    return place >= 0 && place < keyOf(rider.cognom1).size();
}

/// "VIDAL ROCA, Oriol", where there is room for both surnames.
template <class Person>
QString fullName(const Person& rider)
{
    return surnamesOf(rider) + ", " + rider.nom;
}

/// "12 - VIDAL ROCA, Oriol"
template <class Person>
QString bibAndFullName(const Person& rider)
{
    return QString::number(rider.dorsal) + " - " + fullName(rider);
}

/// The first sixteen letters of a key as numbers. Keys whose beginnings differ are ordered as those are,
/// which is found out much faster.
using Beginning = std::pair<quint64, quint64>;
Beginning beginningOf(const QString& key);

}
