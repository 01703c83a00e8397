#pragma once
#include "common/ui/job_window.h"
#include "platform/ui/grid.h"
#include "results/event_results.h"
#include "results/result_reports.h"
#include "results/ui/result_columns.h"

class QAction;
class QActionGroup;
class QButtonGroup;
class QCheckBox;
class QHBoxLayout;
class QMenu;
class QStackedWidget;
class QToolButton;

namespace platform {
class ChoiceBox;
class EntryBox;
}

namespace results {

/// The results desk of a race: opening it classifies every race of the event and writes the
/// reports; from here they are looked at, printed and handed on.
class FormClassificacions : public common::JobWindow {
public:
    enum class Opens {
        classifying,
        asStored, ///< to look at what was classified before: nothing is ranked or written
    };
    FormClassificacions(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener,
        Opens opens = Opens::classifying);

protected:
    void refresh(common::Changes what) override;
    void leave() override;
    void showEvent(QShowEvent* event) override;

private:
    using Output = printing::Output;

    void layOut();
    void buildMenus();
    void buildReportMenu(QMenu* menu, Output output);
    void buildClassificationMenu();
    void buildLists();
    void buildSelection();

    /// The reports that all races of an event share are then those of the race that is shown.
    void classify(int number) { fetchResults(Opens::classifying, number); }
    void fetchResults(Opens how, int number);
    void take(std::shared_ptr<EventResults> results, int number);

    const printing::ClassifiedRace& shownRace() const;
    void showRace(int number);
    /// The grid of riders or that of teams.
    platform::Grid& shownGrid() const;
    void showList(const ResultList& list);
    void showCategories(const QString& title, const common::CategorySet& categories);
    void chooseCategories(int entry);
    /// 1 or 2 while only the riders marked for that special classification are ranked, else 0.
    int marks() const;
    /// "Joves - Junior": which of the riders are on screen; empty for all.
    QString selectionName() const;
    void showRiders(const QString& title, std::vector<racedata::Rider> riders);
    void showColumns(ColumnView view);
    void displayCommands();
    void displayStatus();

    void findBib();
    void showCard(int row);
    void chooseCompetition(const QString& only);
    void makeProvisional();

    void send(const ReportEntry& entry, Output output);
    /// Nothing when the operator thinks better of it, or has been told that the race has no such report.
    std::optional<QStringList> linesOf(const ReportEntry& entry);
    std::optional<QStringList> screenReport(bool withLicences);

    Opens opens_;
    bool started_ = false;
    bool settling_ = false; ///< what is told comes from the run of this window
    RunOptions options_;
    std::shared_ptr<EventResults> results_;
    int number_ = 1;
    const ResultList* list_;
    QString title_;
    QString selection_; ///< title of the categories on screen; empty for all
    common::CategorySet categories_;

    platform::Rows<racedata::Rider> riders_{{}};
    platform::Rows<racedata::Team> teams_{{}};
    platform::Grid* riderGrid_;
    platform::Grid* teamGrid_;
    QStackedWidget* grids_;
    QHBoxLayout* raceRow_;
    QButtonGroup* raceButtons_;
    struct ListButton {
        const ResultList* list;
        QToolButton* button;
        QAction* place; ///< in the bar: hides the button without leaving a gap
    };
    std::vector<ListButton> lists_;
    std::vector<std::pair<const ReportEntry*, QAction*>> reports_;
    std::vector<QMenu*> reportMenus_;
    std::vector<QAction*> columnViews_;
    platform::ChoiceBox* categoryBox_;
    QCheckBox* marked_[2];
    platform::EntryBox* search_;
    QAction* provisional_;
    std::vector<QLabel*> status_;
};

}
