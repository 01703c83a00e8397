#pragma once
#include "capture/reads/capture_files.h"
#include "capture/reads/read_source.h"
#include "platform/machine/errands.h"

#include <QObject>

namespace capture {

/// What the operator has connected: from which read on, at which line, of which race.
struct Connection {
    System system = System::keyboard;
    CourseLine line = CourseLine::finish;
    int race = 1;
    QString reads; ///< the path of the source
    QString state; ///< the path of the file that keeps the count
    ReadingRules rules = {};
    std::chrono::seconds settling{0}; ///< new reads wait so long for those that belong with them
    bool takesBibs = false; ///< in a time trial, see ExportSettings
    bool areRulesSure = false; ///< the official insists on `rules`, whatever the reads look like
};

/// Looks for new reads once a second, beside the windows. Whoever listens takes them in their order and says how far he
/// has come; what he leaves is offered again.
class ReadsPoll : public QObject {
    Q_OBJECT

public:
    explicit ReadsPoll(Connection connection);

    const Connection& connection() const { return connection_; }
    /// Some have come, and are settling.
    bool isSettling() const { return settledAt_.has_value(); }
    /// Why no reads come; empty when all is well.
    const QString& problem() const { return problem_; }

    /// Does nothing while it still looks, as on a drive that hangs. `now` is steady time.
    void look(std::chrono::milliseconds now);
    /// The reads that came and are not taken yet, the oldest first.
    const std::vector<ChipRead>& waiting() const { return waiting_; }
    /// So many of them are stored. The file gets the new count with the last one: a read that was stored before a power
    /// cut comes again, and its chip and time tell that it is known.
    void took(int count);
    bool isLooking() const { return !errands_.isIdle(); }

Q_SIGNALS:
    /// There are reads waiting.
    void readsCame();
    /// The state or the problem has changed.
    void changed();

private:
    void take(const ReadSource::News& news, std::chrono::milliseconds now);
    QString problemOf(const ReadSource::News& news, std::chrono::milliseconds now);
    bool staysOpen(const QString& line, std::chrono::milliseconds now);
    void setProblem(const QString& problem);

    Connection connection_;
    const TimingSystem& system_;
    CaptureState state_;
    std::shared_ptr<ReadSource> source_;
    QString openLine_;
    std::chrono::milliseconds openSince_{0};
    std::vector<ChipRead> waiting_;
    CaptureState arrived_; ///< the state once all of `waiting_` are taken
    std::optional<std::chrono::milliseconds> settledAt_;
    QString problem_;
    std::chrono::milliseconds lookedAt_{0};
    platform::Errands errands_; ///< the source may lie on another computer
};

}
