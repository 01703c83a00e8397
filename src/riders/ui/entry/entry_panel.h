#pragma once
#include "riders/entry/rider_entry.h"
#include "riders/ui/entry/entry_boxes.h"

#include <QGroupBox>

#include <functional>

class QComboBox;
class QGridLayout;

namespace riders {

/// One sheet of the registration form: it shows its part of the entry and takes back what the
/// operator made of it.
class EntryPanel : public QGroupBox {
public:
    explicit EntryPanel(const platform::Text& title);

    virtual void display(const RiderEntry&) { }
    virtual void collect(Rider&) const { }

    /// Set by the form: changes the entry by a rule, after all that is typed was taken back.
    std::function<void(const std::function<void(Rider&)>& rule)> edit;

    /// A line of the sheet, or its right half: caption and control.
    void addField(int row, const platform::Text& caption, QWidget* control, int half = 0);
    /// Over the whole width.
    void addWide(int row, const platform::Text& caption, QWidget* control);
    /// The boxes of both sheets begin in one line.
    void alignWith(EntryPanel& other);
    void addCommand(int row, QWidget* command);

protected:
    QGridLayout* grid() const { return grid_; }

private:
    QGridLayout* grid_;
};

/// Controls beside each other, the first one as wide as there is room.
QWidget* besides(const std::vector<QWidget*>& controls);
/// A list that also takes what is typed.
QComboBox* openChoice(const QString& name, const QString& column, const QStringList& choices);

/// Sets or takes away a mark; whatever else stood for "not marked" stays.
void setMark(QString& column, const QString& mark, bool marked);

}
