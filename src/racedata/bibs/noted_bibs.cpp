#include "racedata/bibs/noted_bibs.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "platform/text/numbers.h"

#include <algorithm>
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

int notedBib(const QString& entry)
{
    return int(std::clamp(platform::leadingNumber(entry), 0., 1e9));
}

QString startControlFile(const QString& race)
{
    return QString("control de salida %1.txtFormato_Masters.dat").arg(race);
}

void moveNotedStarts(platform::Transaction& riders, const MovesByRace& moves)
{
    const QString folder = platform::folderOf(riders.database().path());
    for (int race = 0; race < 10; ++race) {
        const QString file = startControlFile(QString::number(race));
        const QString path = platform::joined(folder, file);
        const QStringList stored = platform::readItems(path).value_or(QStringList());
        if (stored.isEmpty())
            continue;
        const BibMoves ofRace = moves.ofStart(race);
        QStringList followed;
        for (const QString& entry : stored) {
            const int bib = notedBib(entry);
            const auto now = ofRace.bibNow(bib);
            const bool stays = now == bib || now == 0;
            followed.append(!now ? annulledStart : stays ? entry : QString::number(*now));
        }
        if (followed == stored)
            continue;
        platform::changeTogether(riders, {file});
        platform::writeLines(path, followed);
    }
}

}
