#include "mtb/ui/console/desk.h"

#include "mtb/race/rider_changes.h"
#include "mtb/reports/lap_listings.h"
#include "mtb/texts.h"
#include "platform/failure.h"

#include <QElapsedTimer>
#include <QTimer>

namespace mtb {

using namespace std::chrono_literals;

Desk::Desk(platform::Window& console, std::shared_ptr<common::Race> timedEvent, const platform::Clock& clock)
    : window(console)
    , event(std::move(timedEvent))
    , race(*event, clock)
    , registration(race)
    , classification(race)
    , later_(console.every(200ms, [this] { doWhatIsDue(); }))
{
    later_->stop();
    later_->setSingleShot(true);
}

void Desk::classify(Classification::Copies copies)
{
    QElapsedTimer watch;
    watch.start();
    due_ = Due::nothing;
    const QStringList complaints = classification.faClasificacio(copies);
    processTime = std::chrono::milliseconds(watch.elapsed());
    if (!complaints.isEmpty())
        throw platform::Failure(complaints.front());
}

void Desk::refresh(Classification::Copies copies)
{
    race.viewLap(race.voltaActual());
    classification.setView({});
    Q_EMIT bibsWanted();
    classify(copies);
    if (copies == Classification::Copies::ofTheLap && race.timed().isRelay())
        publishRelayTimes(race, classification);
}

void Desk::show(const View& view)
{
    classification.setView(view);
    if (view.isRanking())
        classify();
    else
        classification.listAgain();
    if (view.kind == View::Kind::withdrawn)
        writeWithdrawn(race);
}

void Desk::soon(Due work)
{
    due_ = std::max(due_, work);
    if (!later_->isActive())
        later_->start();
}

void Desk::doWhatIsDue()
{
    switch (std::exchange(due_, Due::nothing)) {
    case Due::nothing:
        return;
    case Due::list:
        return classification.listAgain();
    case Due::rows:
        return classification.actualitzaMasterPas();
    case Due::classification:
        return classify();
    case Due::classificationWithCopies:
        return classify(Classification::Copies::ofTheLap);
    }
}

void Desk::changeLap()
{
    const int lap = race.voltaActual();
    if (!race.hasNextLap() || race.showsEarlierLap())
        return;
    if (!race.options().canviVoltaAutomatic
        && !platform::confirms(&window, text::compteSiContinuaCanviaraDeVolta, text::canviDeVolta))
        return;
    // A chip may have opened it while the question stood.
    if (race.voltaActual() == lap)
        race.openNextLap();
    Q_EMIT bibsWanted();
    soon(Due::classification);
}

bool Desk::asksForNewLap(int place)
{
    return platform::confirms(&window, text::esteCorredorPaseDosVegadesVolta, text::iniciDeVoltaNova,
        QString("%1 %2 %3")
            .arg(text::esteCorredorPaseDosVegadesVolta, QString::number(place), text::tantPosibleMarquiVoltaVova));
}

platform::Command Desk::option(const QString& name, const QString& caption, const QString& tip, bool LapOptions::*which)
{
    const auto toggle = [this, which] {
        LapOptions options = race.options();
        options.*which = !(options.*which);
        soon(Due::classification);
        race.setOptions(options);
    };
    return platform::Command(name, caption.simplified(), toggle).withTip(tip).ticked([this, which] {
        return race.options().*which;
    });
}

}
