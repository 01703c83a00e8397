#include "capture/reads/read_lists.h"

#include "capture/reads/timing_systems.h"
#include "common/stored_names.h"
#include "platform/tables/foreign_table.h"

#include <QHash>

namespace capture {

std::vector<ListedRead> readsOfRace(const QString& path, const QString& table)
{
    const platform::Database database(path, platform::Database::Mode::readOnly);
    QHash<int, ListedRead> riders;
    database.each("SELECT dorsal, cognom1, nom, categoria, publicitat FROM " + tables::riders + " ORDER BY id DESC", {},
        [&](const platform::Row& row) {
            riders[row.number(0)] = {0, {}, row.text(1) + u',' + row.text(2), row.text(3), row.text(4)};
        });
    std::vector<ListedRead> listed;
    for (const StoredRead& read : readsIn(database, table)) {
        ListedRead line = read.dorsal > 0 ? riders.value(read.dorsal) : ListedRead();
        const bool sameLap = !listed.empty() && listed.back().read.volta == read.volta;
        line.number = sameLap ? listed.back().number + 1 : 1;
        line.read = read;
        if (line.name.isEmpty())
            line.name = read.xip;
        listed.push_back(line);
    }
    return listed;
}

std::vector<ListedRead> readsOfSystem(const TimingSystem& system, const QString& path)
{
    QStringList columns = system.columns;
    if (system.system == System::dataCollector)
        columns += {"class", "Name"};
    std::vector<ListedRead> listed;
    for (const QStringList& row : platform::ForeignTable(path, system.table, columns).rowsBehind(0)) {
        const auto time = system.readOf(row, {}).time;
        listed.push_back({int(listed.size()) + 1, {row[0], time ? time->textWithThousandths() : QString()},
            row.value(3), row.value(2)});
    }
    return listed;
}

}
