#pragma once
#include "platform/ui/boxes/entry_box.h"
#include "racedata/rider.h"

#include <map>

namespace riders {

/// The boxes in which a rider's texts and numbers are typed, "Texto(0)" to "Texto(18)". One
/// table says what each holds; the panels of the form only place them.
class EntryBoxes {
public:
    EntryBoxes();

    /// By the column that it holds.
    platform::EntryBox* operator[](const QString& column) const { return boxes_.at(column); }
    const std::map<QString, platform::EntryBox*>& all() const { return boxes_; }

    void display(const racedata::Rider& rider);
    void collect(racedata::Rider& rider) const;

private:
    std::map<QString, platform::EntryBox*> boxes_;
};

/// For an event filter: a box reached by a key gets the caret behind its text instead of selecting it, unless the text
/// only stands in for one. True when the event is done with.
bool takeFocusAtEnd(QLineEdit* box, const QFocusEvent* event);

}
