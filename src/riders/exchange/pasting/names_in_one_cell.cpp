#include "riders/exchange/pasting/names_in_one_cell.h"

#include <QRegularExpression>

#include <algorithm>

namespace riders::imports {

using racedata::Rider;

namespace {

/// What stands before a surname and is none, as in "de la Torre" and "van der Berg".
bool isParticle(const QString& word)
{
    static const QStringList particles = {
        "de", "del", "la", "las", "los", "les", "el", "i", "y", "d'", "dels", "da", "dos", "van", "von", "der", "den"};
    return particles.contains(word, Qt::CaseInsensitive);
}

/// At the second blank, or at the only one; behind the first word that is a name, if that comes later, and before what
/// stands in front of the second name.
void splitSurnames(Rider& rider)
{
    const QStringList words = rider.cognom1.simplified().split(u' ');
    const qsizetype behindName = std::ranges::find_if_not(words, isParticle) - words.begin() + 1;
    qsizetype first = std::max<qsizetype>(words.size() > 2 ? 2 : 1, behindName);
    while (first > behindName && isParticle(words[first - 1]))
        --first;
    rider.cognom1 = words.mid(0, first).join(u' ');
    rider.cognom2 = words.mid(first).join(u' ');
}

/// That of a relay team, which many lists show by the first column alone: only what this cannot hold goes on.
void splitTeamName(Rider& rider)
{
    const QString name = rider.cognom1.simplified();
    const int width = racedata::findColumn<Rider>("cognom1")->width;
    const qsizetype end = name.size() <= width ? name.size() : name.lastIndexOf(u' ', width);
    if (end <= 0)
        return;
    rider.cognom1 = name.first(end);
    rider.cognom2 = name.sliced(end).trimmed();
}

/// False when he has no "Mas Puig, Pau" in one cell.
bool divideAtComma(Rider& rider)
{
    const QString whole = rider.nom.isEmpty() ? rider.cognom1 : rider.cognom1.isEmpty() ? rider.nom : QString();
    const qsizetype comma = whole.indexOf(u',');
    if (comma <= 0)
        return false;
    rider.cognom1 = whole.first(comma);
    rider.nom = whole.sliced(comma + 1).trimmed();
    return true;
}

/// From where to where surnames stand in "Pau Mas Puig": the last two, with what stands before them. In "MAS PUIG Pau"
/// they are those in capitals.
std::pair<qsizetype, qsizetype> surnamesAmong(const QStringList& words)
{
    static const QRegularExpression capitals("^\\P{Ll}*\\p{Lu}{2}\\P{Ll}*$");
    qsizetype first = words.indexOf(capitals);
    const qsizetype end = words.lastIndexOf(capitals) + 1;
    while (first > 0 && isParticle(words[first - 1]))
        --first;
    if (first >= 0 && end - first < words.size())
        return {first, end};
    first = words.size();
    for (int surname = 0; surname < 2 && first > 1; ++surname)
        do
            --first;
        while (first > 1 && isParticle(words[first - 1]));
    return {first, words.size()};
}

/// From the whole name, which stands among his surnames.
void takeFirstNames(Rider& rider)
{
    QStringList words = rider.cognom1.simplified().split(u' ');
    const auto [first, end] = surnamesAmong(words);
    rider.cognom1 = words.mid(first, end - first).join(u' ');
    words.remove(first, end - first);
    rider.nom = words.join(u' ');
}

}

void divideNames(Rider& rider, NamesInOneCell names)
{
    if (divideAtComma(rider))
        names = NamesInOneCell::all;
    else if (names == NamesInOneCell::all)
        takeFirstNames(rider);
    if (names != NamesInOneCell::none && rider.cognom2.isEmpty())
        rider.nom.isEmpty() ? splitTeamName(rider) : splitSurnames(rider);
}

}
