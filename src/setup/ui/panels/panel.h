#pragma once
#include "platform/text/text.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/controls/options.h"
#include "setup/race/race_entries.h"

#include <QGroupBox>

#include <functional>

class QGridLayout;
class QLabel;

namespace setup {

/// One sheet of the set-up window. It shows its part of the entries, as far as the kind of race
/// has it, and takes back what the operator made of it.
class Panel : public QGroupBox {
public:
    explicit Panel(const QString& title);

    virtual void display(const RaceEntries& entries, const Offer& offer) = 0;
    virtual void collect(RaceEntries& entries) const = 0;
    /// The box in which the field is typed, if it stands here.
    virtual QWidget* boxOf(Field) const { return nullptr; }

    /// Called when a choice may change what the window has to offer.
    std::function<void()> kindChanged;

protected:
    /// A line of the sheet: caption and control. They are shown and hidden together.
    void addLine(const platform::Text& caption, QWidget* control);
    /// A line without a caption.
    void addLine(QWidget* control);
    static void showLine(QWidget* control, bool shown);
    static void setCaption(QWidget* control, const QString& caption);

private:
    QGridLayout* grid_;
    int lines_ = 0;
};

/// A "?" that shows an explanation.
QWidget* hint(const QString& name, int index, const QString& explanation);
/// The control with a "?" behind it that explains it.
QWidget* withHint(QWidget* control, int index, const platform::Text& explanation);

}
