#include "racedata/clubs/clubs.h"

#include "platform/files/files.h"
#include "racedata/clubs/same_club.h"
#include "racedata/clubs/saved_teams.h"

namespace racedata {

namespace {

/// Whoever has none is entered with the name of his club.
bool isSponsor(const QString& name, const QString& club)
{
    return !name.trimmed().isEmpty() && name != noClub && !sameClub(name, club);
}

}

int canviaClub(platform::Transaction& transaction, const QString& table, const QString& from, const QString& to)
{
    const int riders = posaCamp(transaction, table, "club", clubName(to), Condition::club(from));
    if (riders > 0)
        renameSubstitute(transaction, table, from, clubName(to));
    return riders;
}

int posaPublicitat(platform::Transaction& transaction, const QString& table, const QString& club,
    const common::CategorySet& categories, const QString& sponsor)
{
    return posaCamp(transaction, table, "publicitat", clubName(sponsor),
        Condition::categories(categories) && Condition::club(club));
}

int posaClubIMarca(platform::Transaction& transaction, const QString& table, const QString& sponsor,
    const common::CategorySet& categories)
{
    const Condition riders = Condition::categories(categories) && Condition::sponsor(sponsor);
    posaCamp(transaction, table, "fecha", "*", riders);
    return posaCamp(transaction, table, "club", clubName(sponsor), riders);
}

void writeSponsors(const QString& path, const QStringList& clubsAndSponsors)
{
    platform::writeLines(path, QStringList(QString::number(clubsAndSponsors.size() / 2)) + clubsAndSponsors);
}

void desaClubsCategories(const platform::Database& database, const QString& table,
    const common::CategorySet& categories, const QString& path)
{
    const Condition riders = Condition::categories(categories) && Condition{"club NOT IN ('',?)", {noClub}};
    QHash<QString, qsizetype> sponsors; // the line of each club's
    QStringList lines;
    for (const Rider& rider : readRows<Rider>(database, table, columnsNamed<Rider>({"club", "publicitat"}),
             riders.where() + " ORDER BY club,id", riders.values)) {
        const auto sponsor = sponsors.constFind(clubKey(rider.club));
        if (sponsor == sponsors.cend()) {
            lines << rider.club << rider.publicitat;
            sponsors.insert(clubKey(rider.club), lines.size() - 1);
        } else if (!isSponsor(lines[*sponsor], rider.club) && isSponsor(rider.publicitat, rider.club)) {
            lines[*sponsor] = rider.publicitat;
        }
    }
    writeSponsors(path, lines);
}

}
