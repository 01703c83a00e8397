#include "timetrial/ui/exchange/exchange_times.h"

#include "common/ui/exchange_dialog.h"
#include "platform/failure.h"
#include "platform/ui/operator/documents.h"
#include "timetrial/exchange/point_files.h"
#include "timetrial/texts.h"
#include "timetrial/ui/timing/arrival_panel.h"

namespace timetrial {

using Apply = common::ExchangeRequest::Apply;

namespace {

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

bool take(Desk& desk, QWidget* dialog, const PointFiles& files, const ReceivedPoint& received)
{
    if (PointFiles::of(desk.trial) != files)
        throw platform::Failure(text::otherRunMeanwhile);
    if (!confirmsTimesGoing(dialog, [&] { return timesGoing(desk.trial, received); }))
        return false;
    const QStringList unknown = takeReceived(desk.trial, received);
    reopen(desk);
    const qint64 taken = std::ranges::count_if(received.times.times,
        [&](const PointTime& each) { return each.hasPassed() && !unknown.contains(QString::number(each.dorsal)); });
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
            .attachment = writeOwnTimes(trial).times,
        });
    };
    request.send
        = [&trial](const QString& folder) { return [folder, files = writeOwnTimes(trial)] { copyTo(folder, files); }; };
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
