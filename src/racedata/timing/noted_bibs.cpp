#include "racedata/timing/noted_bibs.h"

#include "platform/files/files.h"

#include <utility>

namespace racedata {

NotedBibs::NotedBibs(common::Race& race, const QString& file, const QString& annulled)
    : race_(race)
    , path_(race.file(file))
    , annulled_(annulled)
{
    refresh();
}

bool NotedBibs::refresh()
{
    const QStringList now = platform::readItems(path_).value_or(entries_); // the drive may be away for a moment
    return now != std::exchange(entries_, now);
}

void NotedBibs::storeWaiting()
{
    if (!waiting_.isEmpty())
        add({});
}

void NotedBibs::note(const QString& bib)
{
    waiting_.append(bib);
    storeWaiting();
}

void NotedBibs::add(const QStringList& bibs)
{
    change([&](QStringList& entries) { entries += bibs; });
}

void NotedBibs::annul(int place)
{
    const QString entry = entries().value(place);
    change([&](QStringList& entries) {
        if (place >= 0 && place < entries.size() && entries[place] == entry)
            entries[place] = annulled_;
    });
}

void NotedBibs::clear(const QStringList& seen)
{
    change([&seen](QStringList& entries) {
        for (const QString& entry : seen)
            entries.removeOne(entry);
    });
}

void NotedBibs::change(const std::function<void(QStringList&)>& work)
{
    // Two computers never change the file at once.
    const platform::Transaction turn(race_.database());
    refresh();
    QStringList changed = entries();
    work(changed);
    platform::writeLines(path_, changed);
    entries_ = changed;
    waiting_.clear();
}

}
