#include "racedata/entries/clubs.h"

#include "platform/files/files.h"
#include "platform/text/numbers.h"
#include "racedata/entries/registration.h"
#include "racedata/entries/same_club.h"

namespace racedata {

namespace {

/// How older files say that there is nothing.
QString withoutNull(const QString& line)
{
    return line == "Null" || line == "Nulo" ? QString() : line;
}

const ColumnOf<Rider>& columnOf(TeamText which)
{
    return *findColumn<Rider>(which == TeamText::club ? "club" : "publicitat");
}

/// What a file has saved, for each bib in the order of the table.
QHash<QString, QStringList> textsByBib(const QString& path)
{
    QHash<QString, QStringList> texts;
    for (const QString& line : platform::readLines(path).value_or(QStringList()))
        if (const qsizetype comma = line.indexOf(u','); comma > 0)
            texts[line.left(comma).trimmed()].append(withoutNull(line.mid(comma + 1)));
    return texts;
}

}

int canviaClub(platform::Transaction& transaction, const QString& table, const QString& from, const QString& to)
{
    return posaCamp(transaction, table, "club", clubName(to), Condition::club(from));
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

void desaClubsCategories(const platform::Database& database, const QString& table,
    const common::CategorySet& categories, const QString& path)
{
    const Condition riders = Condition::categories(categories) && Condition{"club<>''", {}};
    QSet<QString> known;
    QStringList lines;
    for (const Rider& rider : readRows<Rider>(database, table, columnsNamed<Rider>({"club", "publicitat"}),
             riders.where() + " ORDER BY club,id", riders.values)) {
        const QString club = clubKey(rider.club);
        if (!known.contains(club))
            lines << rider.club << rider.publicitat;
        known.insert(club);
    }
    platform::writeLines(path, QStringList(QString::number(known.size())) + lines);
}

void desaPerDorsal(const platform::Database& database, const QString& table, TeamText which, const QString& path,
    const QString& substitutes)
{
    QHash<QString, QStringList> saved, replaced;
    if (!substitutes.isEmpty()) {
        saved = textsByBib(path);
        replaced = textsByBib(substitutes);
    }
    QStringList lines;
    const auto& column = columnOf(which);
    for (const Rider& rider :
        readRows<Rider>(database, table, columnsNamed<Rider>({"dorsal", column.name}), "ORDER BY id")) {
        const QString bib = QString::number(rider.dorsal);
        QString text = std::get<QString>(valueOf(rider, column));
        QStringList &before = saved[bib], &instead = replaced[bib];
        if (!before.isEmpty() && !instead.isEmpty())
            if (const QString real = before.takeFirst(); clubKey(instead.takeFirst()) == clubKey(text))
                text = real;
        lines.append(bib + u',' + text);
    }
    platform::writeLines(path, lines);
}

int posaPerDorsal(platform::Transaction& transaction, const QString& table, TeamText which, const QString& path)
{
    QHash<QString, QStringList> texts = textsByBib(path);
    int changed = 0;
    for (const Rider& rider : readRows<Rider>(transaction, table, columnsNamed<Rider>({"dorsal"}), "ORDER BY id")) {
        QStringList& ofBib = texts[QString::number(rider.dorsal)];
        if (!ofBib.isEmpty())
            changed += posaCamp(
                transaction, table, columnOf(which).name, clubName(ofBib.takeFirst()), Condition::rider(rider.id));
    }
    return changed;
}

QStringList filesPerDorsal(TeamText which)
{
    return which == TeamText::club ? QStringList{"clubs.txt", "clubs canviats.txt"}
                                   : QStringList{"Publicitat.txt", "Publicitat canviada.txt"};
}

}
