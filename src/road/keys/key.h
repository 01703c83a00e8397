#pragma once
#include "common/values/times.h"

#include <QStringList>

#include <optional>
#include <vector>

/// What officials key into one box, and what a text can be by its figures alone.
namespace road {

/// Why a bib cannot be entered.
struct Objection {
    int dorsal = 0; ///< 0 where no rider is meant
    QString reason;
    bool isBarred = false; ///< for as long as his registration and his status stay as they are
    bool isAnswered = false; ///< the official has read it: the next bib is another one
};

/// What became of the time that a box has shown. An Enter alone keeps it, also where a time was typed in another box.
enum class ShownTime { kept, changedAtItsEnd, typedOver };

/// What was keyed into one box.
struct Key {
    enum class Kind {
        enter, ///< alone: it accepts what was proposed
        number, ///< a bib, laps or hundredths
        time,
        unreadable,
        severalBoxes, ///< Enter was forgotten between them
    };
    Kind kind;
    QString text;
    bool acceptsTime = true; ///< Enter alone, unless none was proposed
    bool isGlued = false; ///< without Enter in front of it: the next bib, or figures too many
    bool isChecked = false; ///< as a bib
    std::optional<Objection> objection = {}; ///< nothing for a bib that can be entered
    ShownTime shown = ShownTime::kept; ///< of the box for times

    static Key read(const QString& text);
    /// From the box for times, which puts the colons in. A bib that is keyed there is a number.
    static Key readTime(const QString& text);
    int number() const { return text.toInt(); }
    bool endsWithTime() const;
    /// "01:00:00" in "7010000" or "010000". Empty where nobody can read one.
    QString wholeTime() const;
};
using Keys = std::vector<Key>;

/// Six figures that make one: "010000".
bool isTime(const QString& text);
/// Those that "0244053" may be, with a figure struck twice.
QStringList timesWithFigureTwice(const QString& figures);
/// A time as its own box shows it: "010000" is "01:00:00". Any other text stays as it is.
QString withColons(QString text);
/// Six figures are meant as one in any box, whether one can read it or not: "010070" too.
bool looksLikeTime(const QString& text);
/// None when nothing was keyed. A longer text is a time or a bib, whatever its value.
std::optional<common::RaceTime> hundredthsIn(const QString& text);

}
