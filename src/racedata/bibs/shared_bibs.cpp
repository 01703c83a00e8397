#include "racedata/bibs/shared_bibs.h"

#include "common/values/names.h"

namespace racedata {

QString ajuntaNomsDorsal(const std::vector<Rider>& riders, SharedNames form)
{
    const auto cell = [](const QString& text, int width) { return text.leftJustified(width, u' ', true); };
    QString names;
    for (const Rider& rider : riders) {
        if (form == SharedNames::inOneColumn)
            names += u'(' + rider.cognom1.trimmed() + u',' + rider.nom.trimmed().left(1) + u')';
        else
            names += QString::number(rider.dorsal).right(4).rightJustified(4) + cell(rider.copa, 1) + "  "
                + cell(rider.codiUCI, 11) + "  " + cell(common::printedName(rider), 20) + "  "
                + cell(rider.categoria, 5) + u',';
    }
    return names;
}

void esborraNoms(platform::Transaction& transaction, const QString& table, const Condition& riders)
{
    posaCamp(transaction, table, "noms", QString(), riders);
}

void posaNomsDorsal(platform::Transaction& transaction, const QString& table,
    const std::vector<std::pair<int, QString>>& namesByBib, const Condition& riders)
{
    constexpr int width = 49;
    for (const auto& [bib, names] : namesByBib)
        posaCamp(transaction, table, "noms", names.left(width), Condition{"dorsal=?", {bib}} && riders);
}

}
