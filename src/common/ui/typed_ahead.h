#pragma once
#include "platform/machine/clock.h"

#include <QObject>
#include <QStringList>

#include <functional>
#include <optional>

class QKeyEvent;

namespace common {

bool isFigure(const QKeyEvent& key);

/// Keys that follow one another soon belong together.
class KeysUnderWay {
public:
    explicit KeysUnderWay(
        std::chrono::milliseconds longestPause, const platform::Clock& clock = platform::computerClock())
        : clock_(&clock)
        , longestPause_(longestPause)
    {
    }
    void goOn();
    void end() { last_ = {}; }
    bool isTyped() const;

private:
    const platform::Clock* clock_;
    std::chrono::milliseconds longestPause_;
    std::optional<std::chrono::milliseconds> last_;
};

/// A figure that comes soon after the last one belongs to the same bib, whatever was touched between them.
struct BibUnderWay : KeysUnderWay {
    explicit BibUnderWay(const platform::Clock& clock = platform::computerClock());
};

/// Scanners may end with two characters, and a key may be held down: only an Enter that comes later is one of its own.
/// Nor does anybody answer a window sooner than that after it has appeared.
struct EnterUnderWay : KeysUnderWay {
    explicit EnterUnderWay(const platform::Clock& clock = platform::computerClock());
};

/// What was refused stays to be read while others are typed right after it.
class RefusedJustNow {
public:
    explicit RefusedJustNow(const platform::Clock& clock = platform::computerClock())
        : soon_(std::chrono::seconds(10), clock)
    {
    }
    void add(const QString& refused);
    /// Those that begin so: they are tried again.
    void forget(const QString& beginning);
    /// None once nothing was refused for a while.
    QStringList all() const { return soon_.isTyped() ? refused_ : QStringList(); }

private:
    QStringList refused_;
    KeysUnderWay soon_;
};

/// While it lives, riders that are typed reach nothing else. The official who goes on typing under a question loses
/// none, and the Enter behind a bib does not answer the question.
class TypedAhead : public QObject {
public:
    enum class Riders {
        byBib,
        byLicence, ///< or any other number of theirs, letters included, as scanners type them
    };

    /// `begun` is what still lacks its Enter, before and after.
    TypedAhead(QString& begun, std::function<void(const QString& typed)> entered, Riders riders = Riders::byBib,
        const platform::Clock& clock = platform::computerClock());
    /// What comes after a pause is for the question, which is answered with keys itself.
    void endAtPause();
    /// For a window in which there is something to type: only what no box takes is a rider.
    void leaveBoxes() { leavesBoxes_ = true; }

    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    QString& begun_;
    QString accent_ = {}; ///< of the letter that comes next
    std::function<void(const QString& typed)> entered_;
    Riders riders_;
    const platform::Clock& clock_;
    EnterUnderWay enter_;
    std::optional<BibUnderWay> untilPause_ = {};
    bool leavesBoxes_ = false;
};

}
