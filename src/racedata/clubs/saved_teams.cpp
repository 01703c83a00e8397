#include "racedata/clubs/saved_teams.h"

#include "common/race/race_database.h"
#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "racedata/clubs/same_club.h"
#include "racedata/conditions.h"
#include "racedata/entries/tidied.h"

namespace racedata {

namespace {

const ColumnOf<Rider>& columnOf(TeamText which)
{
    return *findColumn<Rider>(which == TeamText::club ? "club" : "publicitat");
}

enum class TeamsBy { bib, row };

QString keyOf(const Rider& rider, TeamsBy by)
{
    return by == TeamsBy::row ? "id " + QString::number(rider.id) : QString::number(rider.dorsal);
}

/// What a file has saved, for each rider's key in the order of the table.
using SavedTexts = QHash<QString, QStringList>;

SavedTexts savedTexts(const QString& path)
{
    SavedTexts texts;
    for (const QString& line : platform::linesIn(path))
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

std::vector<Rider> ridersWith(const platform::Database& database, const QString& table, TeamText which)
{
    return readRows<Rider>(database, table, columnsNamed<Rider>({"dorsal", columnOf(which).name}), "ORDER BY id");
}

/// Who still has what was put in gets back what is saved for him.
void giveOwnTexts(std::vector<Rider>& riders, TeamText which, const QString& path, const QString& substitutes)
{
    const auto member = std::get<QString Rider::*>(columnOf(which).member);
    SavedTexts saved = savedTexts(path), replaced = savedTexts(substitutes);
    for (Rider& rider : riders) {
        const auto own = takeOf(rider, saved), instead = takeOf(rider, replaced);
        if (own && instead && clubKey(*instead) == clubKey(rider.*member))
            rider.*member = *own;
    }
}

}

bool swapFollowsBibs(const platform::Database& database, const QString& table)
{
    return common::isRaceDatabase(database.path()) && table == tables::riders;
}

void desaPerDorsal(const platform::Database& database, const QString& table, TeamText which, const QString& path,
    const QString& substitutes)
{
    std::vector<Rider> riders = ridersWith(database, table, which);
    if (!substitutes.isEmpty())
        giveOwnTexts(riders, which, path, substitutes);
    const TeamsBy by = swapFollowsBibs(database, table) ? TeamsBy::bib : TeamsBy::row;
    QStringList lines;
    for (const Rider& rider : riders)
        lines.append(keyOf(rider, by) + u',' + std::get<QString>(valueOf(rider, columnOf(which))));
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

QStringList filesOfSwap(const platform::Database& database, const QString& table, TeamText which)
{
    QStringList files = filesPerDorsal(which);
    if (!swapFollowsBibs(database, table))
        for (QString& file : files)
            file.prepend(table + u' ');
    return files;
}

void renameSubstitute(platform::Transaction& transaction, const QString& table, const QString& from, const QString& to)
{
    const QString file = filesOfSwap(transaction, table, TeamText::club)[1];
    const QString path = platform::joined(platform::folderOf(transaction.database().path()), file);
    const QStringList stored = platform::linesIn(path);
    QStringList lines = stored;
    for (QString& line : lines)
        if (const qsizetype text = line.indexOf(u',') + 1; clubKey(line.mid(text)) == clubKey(from))
            line = line.left(text) + to;
    if (lines == stored)
        return;
    platform::changeTogether(transaction, {file});
    platform::writeLines(path, lines);
}

void endSwapIn(platform::Transaction& transaction, const QString& copy, const QString& table)
{
    const QString folder = platform::folderOf(transaction.database().path());
    for (const TeamText which : {TeamText::club, TeamText::publicitat}) {
        const QStringList files = filesOfSwap(transaction, table, which);
        const QString own = platform::joined(folder, files[0]), substitutes = platform::joined(folder, files[1]);
        if (!platform::exists(own))
            continue;
        transaction.run("CREATE INDEX whileSwapping ON " + platform::quotedName(copy) + " (id)");
        if (platform::exists(substitutes)) {
            const std::vector<Rider> swapped = ridersWith(transaction, copy, which);
            std::vector<Rider> riders = swapped;
            giveOwnTexts(riders, which, own, substitutes);
            changeRows(transaction, copy, swapped, riders, {&columnOf(which)});
        } else {
            posaPerDorsal(transaction, copy, which, own); // an older swap has not noted what it put in
        }
        transaction.run("DROP INDEX whileSwapping");
    }
}

void forgetSwap(platform::Transaction& transaction, const QString& table)
{
    const QString folder = platform::folderOf(transaction.database().path());
    QStringList files = filesOfSwap(transaction, table, TeamText::club);
    files += filesOfSwap(transaction, table, TeamText::publicitat);
    files.removeIf([&](const QString& file) { return !platform::exists(platform::joined(folder, file)); });
    platform::removeTogether(transaction, files);
}

}
