#include "racedata/bibs/bibs.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/text/numbers.h"
#include "racedata/clubs/same_club.h"
#include "racedata/texts.h"

#include <QHash>

namespace racedata {

void desaDorsalsDNI(const std::vector<Rider>& riders, const QString& path)
{
    QStringList lines;
    for (const Rider& rider : riders)
        if (rider.dorsal > 0)
            lines.append(QString::number(rider.dorsal) + u',' + rider.DNI);
    platform::writeLines(path, lines);
}

void desaMarquesEquips(const std::vector<Rider>& riders, const QString& path)
{
    QStringList lines;
    for (const Rider& rider : riders)
        if (rider.isMarkedForTeam())
            lines.append(QStringList{
                rider.fecha, rider.DNI, platform::quotedItem(rider.club), platform::quotedItem(rider.publicitat)}
                             .join(u','));
    platform::writeLines(path, lines);
}

int numeraDorsals(platform::Transaction& transaction, const QString& table, const std::vector<int>& ids,
    Numbering numbering, int first, const EntryRules& rules)
{
    const Condition among = sharingNewBibs(transaction, table, rules);
    QHash<int, int> bibs;
    QHash<int, int> carriers;
    for (const Rider& rider : readRows<Rider>(transaction, table, columnsNamed<Rider>({"dorsal"})))
        bibs[rider.id] = rider.dorsal;
    for (const Rider& rider :
        readRows<Rider>(transaction, table, columnsNamed<Rider>({"dorsal"}), among.where(), among.values))
        ++carriers[rider.dorsal];

    int next = numbering == Numbering::onlyWithout ? std::max(first, 1) : first;
    for (const int id : ids) {
        int bib = 0;
        if (numbering == Numbering::onlyWithout) {
            if (bibs.value(id) != 0)
                continue;
            while (carriers.value(next) >= rules.ridersPerBib())
                ++next;
            ++carriers[next];
        }
        if (numbering != Numbering::none)
            bib = next++;
        if (bib > highestBib)
            throw platform::Failure(text::bibsRunOut.with(highestBib));
        if (bib != bibs.value(id))
            posaCamp(transaction, table, "dorsal", bib, Condition::rider(id));
    }
    return next;
}

int alliberaDorsals(
    platform::Transaction& transaction, const QString& table, const EntryRules& rules, const Condition& bibs)
{
    const Condition racing = Condition::categories(rules.raced());
    Condition taken{"dorsal>0 AND dorsal IN (SELECT dorsal FROM " + platform::quotedName(table) + racing.where()
            + " GROUP BY dorsal HAVING count(*)>=?)",
        racing.values};
    taken.values.push_back(rules.ridersPerBib());
    return posaCamp(transaction, table, "dorsal", 0, rules.withoutRace() && bibs && taken);
}

}
