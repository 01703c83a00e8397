#include "capture/chronometer/chronometers.h"

#include "capture/texts.h"
#include "platform/failure.h"

#include <algorithm>

namespace capture {

using platform::SerialLine;

namespace {
constexpr int baud = 9600;
}

Chronometers& Chronometers::of(common::Race& race)
{
    auto* there = race.findChild<Chronometers*>();
    return there ? *there : *new Chronometers(&race);
}

void Chronometers::open(const ChronometerSetup& setup)
{
    close();
    if (setup.hasTimy() && setup.timyOnUsb)
        throw platform::Failure(text::noTimyOnUsb);
    std::vector<std::unique_ptr<SerialLine>> ports;
    if (setup.hasTimy())
        ports.push_back(openPort(setup.timyPort));
    if (setup.hasTdc())
        ports.push_back(openPort(setup.tdcPort));
    ports_ = std::move(ports);
    setup_ = setup;
}

void Chronometers::close()
{
    ports_.clear();
    waiting_.clear();
    isPaused_ = false;
}

void Chronometers::goOn()
{
    isPaused_ = false;
    for (const AlgeLine& line : std::exchange(waiting_, {}))
        handOn(line);
}

/// As an event of its own: a port reads no more while one of its handlers waits for an answer.
void Chronometers::handOn(const AlgeLine& line)
{
    const auto give = [this, line] {
        if (isPaused_)
            waiting_.push_back(line);
        else
            Q_EMIT received(line);
    };
    QMetaObject::invokeMethod(this, give, Qt::QueuedConnection);
}

bool Chronometers::isOpen() const
{
    return std::any_of(ports_.begin(), ports_.end(), [](const auto& port) { return port->isOpen(); });
}

bool Chronometers::hasLostOne() const
{
    return std::any_of(ports_.begin(), ports_.end(), [](const auto& port) { return !port->isOpen(); });
}

std::unique_ptr<SerialLine> Chronometers::openPort(int number)
{
    if (number == 0)
        throw platform::Failure(text::chronometerPortDoesNotOpen);
    std::unique_ptr<SerialLine> port;
    try {
        port = std::make_unique<SerialLine>(platform::comPort(number), baud);
    } catch (const platform::Failure& failure) {
        throw platform::Failure(QString(text::chronometerPortDoesNotOpen) + ". " + failure.message());
    }
    connect(
        port.get(), &SerialLine::received, this, [this, cutter = AlgeLineCutter()](const QByteArray& bytes) mutable {
            for (const AlgeLine& line : cutter.take(bytes))
                handOn(line);
        });
    connect(port.get(), &SerialLine::lost, this, &Chronometers::lost, Qt::QueuedConnection);
    return port;
}

}
