#include "timetrial/ui/exchange/exchange_times.h"

#include "common/race/linked_race.h"
#include "common/ui/exchange_dialog.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/ui/operator/documents.h"
#include "racedata/timing/arrival_file.h"
#include "shell/texts.h"
#include "timetrial/exchange/point_times.h"
#include "timetrial/texts.h"
#include "timetrial/ui/timing/arrival_panel.h"

namespace timetrial {

using Apply = common::ExchangeRequest::Apply;

namespace {

/// The two files of a point: its times, and the arrivals as they were captured.
struct PointFiles {
    QString times;
    QString arrivals;

    static PointFiles of(const Trial& trial)
    {
        return {exchangeFile(trial), arrivalFile(trial.race(), trial.at()).path()};
    }
    bool operator==(const PointFiles&) const = default;
};

QString theirs(const QString& folder, const QString& file)
{
    return platform::joined(folder, platform::nameOf(file));
}

PointFiles writeOwn(const Trial& trial)
{
    const QStringList lines = timeLines(trial);
    if (lines.isEmpty())
        throw platform::Failure(text::nothingToSend);
    const PointFiles files = PointFiles::of(trial);
    platform::writeLines(files.times, lines);
    return files;
}

void copyTo(const QString& folder, const PointFiles& files)
{
    common::demandReachable(folder);
    platform::copyFile(files.times, theirs(folder, files.times));
    // Without any, those of an earlier time must not travel on.
    if (platform::exists(files.arrivals))
        platform::copyFile(files.arrivals, theirs(folder, files.arrivals));
    else
        platform::removeFile(theirs(folder, files.arrivals));
}

struct Received {
    QByteArray timesAsSent;
    PointTimes times;
    std::optional<QByteArray> arrivals;
};

Received readFrom(const QString& folder, const PointFiles& files, bool atFinish)
{
    Received received;
    received.timesAsSent = common::bytesThere(folder, platform::nameOf(files.times));
    received.times = readTimes(platform::readLines(theirs(folder, files.times)).value_or(QStringList()), atFinish);
    if (received.times.times.empty())
        throw platform::Failure(text::noTimesInFile.with(theirs(folder, files.times)));
    received.arrivals = platform::readBytes(theirs(folder, files.arrivals));
    return received;
}

/// Asks again if more of them have come under the question; true also when there are none.
bool confirmsTimesGoing(QWidget* dialog, const std::function<QStringList()>& timesGoing)
{
    QStringList named;
    for (QStringList times = timesGoing(); !times.isEmpty() && times != named; times = timesGoing()) {
        named = times;
        if (!platform::confirmsLoss(
                dialog, text::timesOnlyHereGo, text::importacioArxiuPasIntermig, wordsOnTimesGoing(times)))
            return false;
    }
    return true;
}

bool take(Desk& desk, QWidget* dialog, const PointFiles& files, const Received& received)
{
    if (PointFiles::of(desk.trial) != files)
        throw platform::Failure(text::otherRunMeanwhile);
    const auto timesGoing = [&] {
        return bibsLosingTime(desk.trial, received.times.times)
            + (received.arrivals ? waitingOnlyHere(desk.trial, desk.trial.at(), *received.arrivals) : QStringList());
    };
    if (!confirmsTimesGoing(dialog, timesGoing))
        return false;
    const QStringList unknown = takeTimes(desk.trial, received.times.times, [&] {
        if (received.arrivals)
            platform::writeBytes(files.arrivals, *received.arrivals);
    });
    platform::writeBytes(files.times, received.timesAsSent);
    reopen(desk);
    const qint64 taken = std::ranges::count_if(received.times.times,
        [&](const PointTime& each) { return each.arrival && !unknown.contains(QString::number(each.dorsal)); });
    if (unknown.isEmpty() && received.times.leftOut.isEmpty())
        desk.window.report(text::timesWereTaken.with(taken));
    else
        desk.window.say(text::timesLeftOut.with(taken, unknown.join(", "), int(received.times.leftOut.size())));
    return true;
}

}

QString wordsOnTimesGoing(const QStringList& times)
{
    constexpr qsizetype most = 100; // more would push the buttons off the screen
    return text::timesOnlyHereGo.with(
        times.first(std::min(times.size(), most)).join(", ") + (times.size() > most ? " …" : ""));
}

void openTimesExchange(Desk& desk)
{
    const Trial& trial = desk.trial;
    common::ExchangeRequest request;
    request.title = text::enviarRebreDadesDelsPassosIntermitjos;
    request.detail = nameOfPoint(trial.puntControl());
    request.mail = [&trial] {
        platform::writeMail({
            .subject = QString("%1  %2 ").arg(text::fitxerDel, text::pasIntermig),
            .text = QString("%1  %2").arg(text::aquestFitxerConteLesDades, text::pasIntermigHasCarregarloDirectoriC),
            .attachment = writeOwn(trial).times,
        });
    };
    request.send
        = [&trial](const QString& folder) { return [folder, files = writeOwn(trial)] { copyTo(folder, files); }; };
    request.recover = [&desk, &trial](const QString& folder) {
        return [&desk, folder, files = PointFiles::of(trial), atFinish = trial.puntControl() == 0]() -> Apply {
            return [&desk, files, received = readFrom(folder, files, atFinish)](
                       QWidget* dialog) { return take(desk, dialog, files, received); };
        };
    };
    request.recovering = text::importacioArxiuPasIntermig;
    request.fromCopies = text::pointFromCopies;
    request.fromA = text::pointFromA;
    request.fromF = text::pointFromF;
    request.fromDrive = text::otherRaceReplacesThis;
    platform::Window::open(
        new common::ExchangeDialog(trial.race().installation().folders(), std::move(request), desk.window));
}

}
