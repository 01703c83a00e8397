#include "racedata/timing/noted_bibs.h"

#include "platform/files/files.h"

namespace racedata {

NotedBibs::NotedBibs(const QString& path, const QString& annulled)
    : path_(path)
    , annulled_(annulled)
    , entries_(platform::readItems(path).value_or(QStringList()))
{
}

void NotedBibs::annul(int place)
{
    QStringList entries = entries_;
    if (place < 0 || place >= entries.size())
        return;
    entries[place] = annulled_;
    store(entries);
}

void NotedBibs::store(const QStringList& entries)
{
    platform::writeLines(path_, entries);
    entries_ = entries;
}

}
