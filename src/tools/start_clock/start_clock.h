#pragma once
#include "tools/start_clock/start_files.h"

namespace tools {

/// The clock at the start ramp of a time trial. All it shows follows from the hour that it is
/// given and the hour of the start, so no tick can be missed.
class StartClock {
public:
    enum class State { idle, armed, running };
    enum class Sound { beep = 179, start = 180 };

    struct Countdown {
        QString text; ///< "27", "01:30"; empty when nobody is left
        bool isStart = false; ///< the "0" that stands for three seconds
    };

    explicit StartClock(StartFiles files);

    State state() const { return state_; }
    /// When it starts or was started.
    const QDateTime& tempsInicial() const { return tempsInicial_; }

    /// When it read zero, or would have.
    QDateTime zero() const { return tempsInicial_.addMSecs(-desfasament_.thousandths()); }

    /// Somebody is still to start when the clock runs since then.
    bool isUnderWay(const QDateTime& since, const QDateTime& now) const;
    /// This time of day when it has passed, but not yet the last rider's start after it.
    std::optional<QDateTime> underWaySince(common::RaceTime hour, const QDateTime& now) const;
    /// For the next time that it is this hour.
    void armFor(common::RaceTime hour, const QDateTime& now);
    void arm(const QDateTime& start);
    void disarm();

    /// Before a start by hand: to the rider before or after, from whose start time the clock will run.
    void step(int riders);
    void startNow(const QDateTime& now);

    /// Starts the armed clock and calls everybody whose time has come. Gives what must sound.
    std::optional<Sound> tempsRavod(const QDateTime& now);

    common::RaceTime raceTime(const QDateTime& now) const;
    Countdown countdown(const QDateTime& now) const;
    /// 0 is the next to start; nullptr beyond the last.
    const common::RegistreSortidaCRI* rider(int ahead) const;
    int started() const { return seguent_; }
    int left() const { return int(starts_.size()) - seguent_; }
    /// Between the next rider and the one before him: "30 Segundos", "01:30 Min/Seg".
    QString titolInter() const;

private:
    std::optional<common::RaceTime> intervals() const;
    std::optional<qint64> secondsToGo(const QDateTime& now) const;
    bool showsStart(const QDateTime& now) const;

    StartFiles files_;
    std::vector<common::RaceTime> starts_;
    State state_ = State::idle;
    QDateTime tempsInicial_;
    common::RaceTime desfasament_; ///< what the clock reads at that moment
    int seguent_ = 0;
    std::optional<common::RaceTime> lastCall_;
    std::optional<qint64> lastSecondsToGo_;
};

/// "9:30", "09:30" or "09:30:15".
std::optional<common::RaceTime> typedHour(const QString& typed);

}
