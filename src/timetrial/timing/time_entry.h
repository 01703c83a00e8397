#pragma once
#include <QString>

namespace timetrial {

/// What stands in the box for typed times. Officials type without looking up, so it may be the next bib: a time was
/// refused there, or a slip to the Tab key has led there, and they have not seen it. What follows from it:
///
///              Enter, the display stands         Enter, the display runs           F1 or an impulse
///     nothing  as in the bib box                 as in the bib box                 the awaited rider crosses
///     bib      his time is typed next            he crosses                        he crosses, if no time begins so
///     time     the awaited rider's               the awaited rider's               somebody else crosses
///     part     refused, and stays for another    refused, and stays for another    somebody else crosses
///     refused  refused again                     somebody else crosses             somebody else crosses
///     unclear  refused, and a bib is next        somebody else crosses             somebody else crosses
///
/// Somebody else's time waits in the list for its bib. Tab behind typed figures does what Enter does while the display
/// stands. On the track Enter always does that, and F1 or an impulse is the time of the awaited rider.
struct TimeEntry {
    enum class Kind {
        nothing,
        bib,
        time,
        part, ///< of a time, or too much for one
        refused, ///< a part that nobody has touched since
        unclear, ///< typed over a refused part: the last figure of that time and the next bib, or a new time?
    };
    /// What the first figure found.
    struct Beginning {
        QString bib = {}; ///< that was being typed in its own box, and may go on here
        bool wasRefused = false; ///< what stood here
    };

    /// `isTime` when the text is a whole one, `isTyped` unless it was left there.
    static TimeEntry of(const QString& text, bool isTime, bool isTyped, const Beginning& beginning);

    Kind kind = Kind::nothing;
    int dorsal = 0; ///< of a bib
};

}
