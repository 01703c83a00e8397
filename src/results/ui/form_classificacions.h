#pragma once
#include "common/ui/job_window.h"
#include "results/shown_results.h"
#include "results/ui/result_columns.h"

namespace common {
class RaceButtons;
}

namespace platform {
class ChoiceBox;
class EntryBox;
}

namespace results {

class ResultGrids;

/// The results desk of a race: opening it classifies every race of the event and writes the
/// reports; from here they are looked at, printed and handed on.
class FormClassificacions : public common::JobWindow {
public:
    enum class Opens {
        classifying,
        asStored, ///< to look at what was classified before: nothing is ranked or written
    };
    /// What the race is classified by may come from elsewhere, such as the events of a track meeting.
    struct Sources {
        std::function<void()> store; ///< before each run
        BringIn bringIn; ///< the same, to see whether somebody would get another result
        std::function<QStringList()> remarks; ///< on what is still missing there
    };
    FormClassificacions(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener,
        Opens opens = Opens::classifying, Sources sources = {});

protected:
    void refresh(common::Changes what) override;
    bool mayClose() override;
    void showEvent(QShowEvent* event) override;

private:
    using Command = platform::Command;

    Command fileMenu();
    Command workbookMenu(const QString& name);
    Command twoRunWorkbook();
    Command reportMenu(const QString& name, printing::Output output);
    Command classificationMenu();
    Command helpMenu();
    std::vector<Command> listTools();
    QLayout* selectionRow();
    bool holds(const ResultList& list) const { return shown_ && isHeld(list, shown_->race()); }
    bool canBeProvisional() const;

    /// A race that gives points towards a challenge asks how before it is classified.
    void scoreAndClassify();
    /// The reports that all races of an event share are then those of this race. `taken` goes on with its lists.
    void fetchResults(Opens how, int number, const std::function<void()>& taken = {});
    void take(const std::shared_ptr<EventResults>& results, int number);
    /// With the number of a race only what its lists show counts.
    bool haveChanged(int race = 0) const;
    /// Said until the race has been classified again.
    void markAsOld(bool old);
    enum class Races { shown, all };
    /// Old results leave the house, on paper or otherwise, only when the operator wants them so.
    bool mayGoOut(QWidget* inFront, Races races = Races::shown);
    void chooseCompetition(const QString& only);
    void makeProvisional();

    void display();
    void nameCategories();
    void showList(const ResultList& list);
    void showColumns(ColumnView view);
    void chooseCategories(int entry);
    void showCategories(const setup::CategoryEntry& selection);
    void toggleMarks(int marks);
    void findBib();
    void openRider(const racedata::Rider& rider);
    void openWebPage();
    void mailResults();
    void send(const ReportEntry& entry, printing::Output output);

    const Opens opens_;
    const Sources sources_;
    bool started_ = false;
    bool settling_ = false; ///< the changes that the race tells of come from this window's own run
    bool provisional_ = false;
    bool areOld_ = false; ///< the results of this race, since something that they are made from has changed
    int number_ = 1; ///< of the race that is shown
    bool printsDiplomas_ = false; ///< of the riders who are chosen
    RunOptions options_;
    std::optional<ShownResults> shown_; ///< nothing until the first results are there
    common::RegistreCursa settings_; ///< of the race when they were made
    setup::CategorySelection selection_; ///< the same

    ResultGrids* grids_;
    common::RaceButtons* raceButtons_;
    platform::ChoiceBox* categoryBox_;
    platform::EntryBox* search_;
};

}
