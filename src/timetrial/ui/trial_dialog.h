#pragma once
#include "common/ui/time_box.h"
#include "platform/ui/windows/window.h"
#include "timetrial/start/given_starts.h"

namespace platform {
class NumberBox;
}

namespace timetrial {

/// A side window of the time-trial window: captions left and boxes right on one sheet, and a button that does the work
/// and closes it. Times go on being taken while it is open.
class TrialDialog : public platform::Window {
protected:
    using Precision = common::TimeBox::Precision;

    TrialDialog(const QString& name, const QString& title, Trial& trial, QWidget* opener);

    Trial& trial() const { return trial_; }

    template <class Control>
    Control* addRow(const QString& caption, Control* control)
    {
        place(caption, control);
        return control;
    }
    /// Over both columns.
    template <class Control>
    Control* addWide(Control* control)
    {
        place({}, control);
        return control;
    }
    QLabel* addValue(const QString& caption, const QString& name, const QString& value);
    common::TimeBox* addTime(
        const QString& caption, const QString& name, Precision precision, std::optional<RaceTime> time);
    platform::NumberBox* addCount(const QString& caption, const QString& name, int count);
    /// Words over several lines.
    void addAdvice(const QString& words);

    void addLeave(const QString& name, const QString& caption);
    /// The window closes when the work is done, and stays with what was typed when it fails.
    QPushButton* addAccept(
        const QString& name, const QString& caption, std::function<void()> work, Role role = Role::main);

    /// Before everybody gets a new start time: asks when the run is under way, or when some were given by hand. Nothing
    /// when the official goes back.
    std::optional<SeenStarts> mayReplaceStarts();
    /// Runs `command` once the official agrees to it, and to how many lose their result by it. `losers` gives nothing
    /// as long as it takes nothing away.
    using Losers = std::optional<QStringList>;
    bool takesAway(const platform::Text& question, const platform::Text& title, const std::function<Losers()>& losers,
        const std::function<void()>& command);
    /// Nothing for an empty box. One that is half filled gets the focus, and throws a Failure.
    static std::optional<RaceTime> timeIn(common::TimeBox* box);

private:
    void place(const QString& caption, QWidget* control);

    Trial& trial_;
    QGridLayout* form_;
    int rows_ = 0;
};

/// For the times of this trial's riders.
common::TimeBox::Precision precisionOf(const Trial& trial);

/// Nothing for an empty box; a Failure for one that is half filled.
std::optional<RaceTime> wholeTimeIn(const common::TimeBox& box);

}
