#pragma once
#include "common/series/series.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/windows/window.h"
#include "setup/categories/category_selection.h"
#include "setup/series/series_entries.h"

class QBoxLayout;

namespace setup {

/// What the sheets of a series' settings work with. Their controls hold nothing of their own: each changes the
/// entries, and after every change all of them show the entries again.
class SeriesDesk {
public:
    using Condition = platform::Command::Condition;

    SeriesDesk(platform::Window& window, std::shared_ptr<common::Race> race);

    platform::Window& window;
    const std::shared_ptr<common::Race> race;
    const QString folder; ///< of the series
    common::RegistreChallenge stored; ///< as the window found it
    SeriesEntries entries;
    SeriesEntries storedEntries; ///< as the disk has them
    QString rankOfGeneral = "1"; ///< among the jerseys, to be seen only

    /// A command that changes the entries.
    platform::Command change(const QString& name, const QString& caption, std::function<void()> work);
    /// One that turns this entry on and off.
    platform::Command toggle(const QString& name, const QString& caption, bool& entry);
    /// One of several that each give the entry their value.
    template <class Value>
    platform::Command option(const QString& name, const QString& caption, Value& entry, Value value)
    {
        return change(name, caption, [&entry, value] { entry = value; }).ticked([&entry, value] {
            return entry == value;
        });
    }

    QCheckBox* tick(const platform::Command& command) { return window.commands().checkBox(command); }
    QWidget* radio(const platform::Command& command) { return window.commands().radioButton(command); }
    QWidget* button(const platform::Command& command) { return window.commands().button(command); }
    platform::NumberBox* numberBox(const QString& name, int& entry, int maximum);
    platform::EntryBox* textBox(const QString& name, QString& entry, platform::EntryKind kind, int width);

    /// What is typed after a click on the tick goes into this box of its row, once that is on.
    static void leadOn(QCheckBox* tick, QLineEdit* box);

    /// A titled sheet, with a "?" in its corner where there is an explanation.
    QGridLayout* sheet(QBoxLayout* into, const QString& title, int hint = -1, const QString& explanation = {});
    void showWhen(QWidget* control, Condition holds);
    void enableWhen(QWidget* control, Condition holds);
    void onDisplay(std::function<void()> show) { displays_.push_back(std::move(show)); }
    void display();

    /// The first box, of those that count, whose text is no number within its limits.
    platform::NumberBox* wrongBox() const { return platform::firstWrong(numbers_); }

    /// Opened when it is first needed, and with categories.
    common::Series& series();
    /// Opens the window in which the series' lists of categories are chosen.
    platform::Command selection(const QString& name, SelectionFiles::Which which);

private:
    std::vector<std::function<void()>> displays_;
    std::vector<platform::NumberBox*> numbers_;
    std::optional<common::Series> series_;
};

// The sheets, each added to a column of the window.
void addKindSheet(SeriesDesk& desk, QBoxLayout* column);
void addRidersSheet(SeriesDesk& desk, QBoxLayout* column);
void addTeamLimitsSheet(SeriesDesk& desk, QBoxLayout* column);

void addDistributionSheet(SeriesDesk& desk, QBoxLayout* column);
void addTrackSheet(SeriesDesk& desk, QBoxLayout* column);
void addScalesSheet(SeriesDesk& desk, QBoxLayout* column);
void addBonusSheet(SeriesDesk& desk, QBoxLayout* column);

void addJerseySheet(SeriesDesk& desk, QBoxLayout* column);
void addPrizesSheet(SeriesDesk& desk, QBoxLayout* column);
void addTieSheets(SeriesDesk& desk, QBoxLayout* ofGenerals, QBoxLayout* ofPasses);

}
