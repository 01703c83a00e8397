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

QString keyOf(const Rider& rider, TeamsBy by)
{
    return by == TeamsBy::row ? "id " + QString::number(rider.id) : QString::number(rider.dorsal);
}

/// What a file has saved, for each rider's key in the order of the table.
using SavedTexts = QHash<QString, QStringList>;

SavedTexts savedTexts(const QString& path)
{
    SavedTexts texts;
    for (const QString& line : platform::readLines(path).value_or(QStringList()))
        if (const qsizetype comma = line.indexOf(u','); comma > 0)
            texts[line.left(comma).trimmed()].append(withoutNull(line.mid(comma + 1)));
    return texts;
}

/// Older files know licence holders by their bibs too.
std::optional<QString> takeOf(const Rider& rider, SavedTexts& texts)
{
    for (const TeamsBy by : {TeamsBy::row, TeamsBy::bib})
        if (const auto found = texts.find(keyOf(rider, by)); found != texts.end() && !found->isEmpty())
            return found->takeFirst();
    return {};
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

void desaPerDorsal(const platform::Database& database, const QString& table, TeamText which, TeamsBy by,
    const QString& path, const QString& substitutes)
{
    SavedTexts saved, replaced;
    if (!substitutes.isEmpty()) {
        saved = savedTexts(path);
        replaced = savedTexts(substitutes);
    }
    QStringList lines;
    const auto& column = columnOf(which);
    for (const Rider& rider :
        readRows<Rider>(database, table, columnsNamed<Rider>({"dorsal", column.name}), "ORDER BY id")) {
        QString text = std::get<QString>(valueOf(rider, column));
        const auto real = takeOf(rider, saved), instead = takeOf(rider, replaced);
        if (real && instead && clubKey(*instead) == clubKey(text))
            text = *real;
        lines.append(keyOf(rider, by) + u',' + text);
    }
    platform::writeLines(path, lines);
}

int posaPerDorsal(platform::Transaction& transaction, const QString& table, TeamText which, const QString& path)
{
    SavedTexts texts = savedTexts(path);
    int changed = 0;
    for (const Rider& rider : readRows<Rider>(transaction, table, columnsNamed<Rider>({"dorsal"}), "ORDER BY id"))
        if (const auto text = takeOf(rider, texts))
            changed += posaCamp(transaction, table, columnOf(which).name, clubName(*text), Condition::rider(rider.id));
    return changed;
}

QStringList filesPerDorsal(TeamText which)
{
    return which == TeamText::club ? QStringList{"clubs.txt", "clubs canviats.txt"}
                                   : QStringList{"Publicitat.txt", "Publicitat canviada.txt"};
}

QStringList filesOfMaster(TeamText which, const QString& master)
{
    QStringList files = filesPerDorsal(which);
    for (QString& file : files)
        file.prepend(master + u' ');
    return files;
}

}
