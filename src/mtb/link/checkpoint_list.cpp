#include "mtb/link/checkpoint_list.h"

#include "mtb/classification/lap_results.h"
#include "mtb/link/comparison.h"
#include "mtb/texts.h"
#include "platform/failure.h"
#include "platform/files/files.h"

#include <set>

namespace mtb {

namespace {

int leadingNumber(const QString& text)
{
    const QString trimmed = text.trimmed();
    const auto end = std::ranges::find_if_not(trimmed, [](QChar sign) { return sign >= u'0' && sign <= u'9'; });
    return trimmed.left(end - trimmed.begin()).toInt();
}

}

CheckpointList::CheckpointList(const LapRace& race, int number)
    : NotedBibs(race.race(),
        QString("control de pas %1%2.txt")
            .arg(race.timed().isSplit() ? race.timed().number() : 0)
            .arg(number, 2, 10, QChar(u'0')),
        "0")
{
}

QStringList bibsInFile(const QString& path)
{
    const auto lines = platform::readLines(path);
    if (!lines)
        throw platform::Failure(text::elFitxerNoEstaAlDisc);
    QStringList bibs;
    for (const QString& line : *lines)
        bibs.append(QString::number(leadingNumber(line)));
    return bibs;
}

CheckpointReport CheckpointReport::of(const LapRace& race, const QStringList& noted, int numCursa)
{
    const bool chooses = race.timed().repeatedCategories && numCursa > 0;
    std::vector<int> listed;
    for (const QString& entry : noted)
        listed.push_back(leadingNumber(entry));
    std::vector<Rider> riders = race.field().riders();
    calculaResultatsVoltes(riders, riddenLaps(race), race.book(), race.timed(), race.options());
    std::set<int> inOrder, riding;
    for (const Rider& rider : riders) {
        if (chooses && rider.numCursa != numCursa)
            continue;
        inOrder.insert(rider.dorsal);
        if (rider.retirat == racedata::Status::notArrived)
            riding.insert(rider.dorsal);
    }
    const std::vector<int> registered(inOrder.begin(), inOrder.end());
    std::vector<int> passed;
    for (const DadesPas& pass : race.book().lap(race.voltaActual()))
        if (!chooses || pass.NumCursa == numCursa)
            passed.push_back(pass.Dorsal);
    return {bibsWithout(registered, listed), bibsWithout(listed, registered), bibsWithout(listed, passed),
        bibsWithout(passed, listed), bibsWithout(bibsWithout({riding.begin(), riding.end()}, listed), passed)};
}

}
