#pragma once
#include "common/print_folder.h"
#include "common/race.h"
#include "platform/ui/window.h"
#include "racedata/masters/masters.h"
#include "shell/jobs.h"
#include "shell/ui/job_windows.h"

class QMenu;
class QStackedWidget;
class QTabBar;

namespace shell {

class ListPanel;
class RacePanel;
class TitlePanel;
struct TitleQuestion;
class Welcome;

/// The main window: the lists of races, the race in work and its jobs. It is away while a
/// window of a job is open.
class Inici : public platform::Window {
public:
    explicit Inici(const common::Installation& installation, const JobWindows& windows = jobWindows());

protected:
    /// One step back, never out of the program.
    void leave() override;
    void changeEvent(QEvent* event) override;

private:
    void buildPanels();
    void showOffice();
    void showCaption();

    // Menus
    void buildMenus();
    void buildSelectionMenu();
    void buildMastersMenu(QMenu* menu);
    void buildRaceMenu();
    void buildMaintenanceMenu();
    void buildSpecialMenu();
    void buildToolsMenu();
    void buildHelpMenu();
    void switchMenus();
    void openHelp(const QString& file, const QString& title);
    void openNotes();

    // Lists
    void showFirstList();
    void chooseTab(int tab);
    void showPlace(const Place& place);
    void refreshList();

    // The race in work
    void choose(const QString& name);
    void showRace();
    void closeRace();
    RaceState state() const;
    void lookForForeignChanges();

    // Its jobs
    void begin(common::Job job);
    /// False when the job is refused or has no window.
    bool openJob(const common::NextJob& next);
    /// The operator maintains licence holders.
    void openMaster(const racedata::MasterChoice& master);
    void showJob(common::JobWindow* window);
    void storeReports(JobRules::Reports reports);
    void jobClosed(const common::NextJob& next);
    void comeBack();

    // Folders
    void askForNewEntry();
    void askForRaceTitle();
    void askForSeriesTitle();
    void askForTitle(TitleQuestion question);
    void endOfTitle();
    void deleteChosenRace();
    void deleteChosenSeries();
    void emptyTransferFolder();

    const common::Installation& installation_;
    const JobWindows& windows_;
    common::PrintFolder printFolder_;
    Place place_;
    std::shared_ptr<common::Race> race_;
    QPointer<common::JobWindow> jobWindow_;
    QString foreignFault_;
    QString college_; ///< of the officials, stands in the window's title

    QTabBar* tabs_;
    ListPanel* list_;
    QStackedWidget* right_;
    Welcome* welcome_;
    RacePanel* racePanel_;
    TitlePanel* titlePanel_;
    QLabel* path_;
    QMenu* raceMenu_ = nullptr;
    QMenu* maintenanceMenu_ = nullptr;
    std::vector<QAction*> raceCommands_;
    std::vector<QAction*> seriesCommands_;
    QAction* challengeMaster_ = nullptr;
    QAction* tourMaster_ = nullptr;
    std::map<common::Job, QAction*> jobCommands_;
};

}
