#pragma once
#include "common/office/print_folder.h"
#include "common/series/series_record.h"
#include "platform/machine/errands.h"
#include "shell/jobs.h"
#include "shell/ui/main/job_windows.h"
#include "shell/ui/main/main_desk.h"

class QStackedWidget;
class QTabBar;

namespace shell {

class ListPanel;
class RacePanel;
class TitlePanel;
class Welcome;

/// The main window: the lists of races, the race in work and its jobs. It is away while a
/// window of a job is open.
class Inici : public platform::Window, private MainDesk {
public:
    /// Makes the main window of another drive.
    using OnDrive = std::function<Inici*(const QString& drive)>;
    explicit Inici(
        const common::Installation& installation, const JobWindows& windows = jobWindows(), OnDrive onDrive = {});

protected:
    /// One step back, never out of the program.
    void leave() override;

private:
    platform::Window& frame() override { return *this; }
    const common::Installation& installation() const override { return installation_; }
    const Place& place() const override { return place_; }
    common::Race* race() const override { return race_.get(); }
    bool hasRace() const override { return race_ && foreignFault_.isEmpty(); }

    void buildPanels();
    void showOffice() override;
    void beginWork() override { workBegun_ = true; }
    bool hasWorkBegun() const override { return workBegun_; }
    void showCaption();
    void changeDrive(const QString& drive) override;

    // Lists
    void showFirstList() override;
    void chooseTab(int tab);
    void showPlace(const Place& place) override;
    void followSeries(const QString& folder) override;
    void refreshList() override;
    void showEntries(std::vector<Entry> entries);
    void lookForForeignEntries();
    void askForTitle(TitleQuestion question) override;
    void endOfTitle() override;

    // The race in work
    void choose(const QString& name) override;
    /// Those of the chosen race that could not store their last results.
    void leaveInterruptedWindows();
    void showRace();
    void refreshRace();
    void closeRace() override;
    /// Those of the chosen race, before it gives way to another one. Gives what the operator must know.
    QString disconnectChronometers();
    RaceState state() const;
    void lookForForeignChanges();
    void offerJobs();

    // Its jobs
    bool mayBegin(common::Job job) const override;
    void begin(common::Job job) override;
    /// The job's window while there is one.
    platform::Window& inFront();
    /// Before the window in front gives way to the job: that one says why it is refused, or asks where it may take
    /// results away.
    bool agreesTo(common::Job job);
    /// False when the job needs no window.
    bool openJob(const common::NextJob& next);
    void openMaster(const racedata::MasterChoice& master) override;
    void showJob(common::JobWindow* window);
    void markReportsOutdated();
    void jobClosed(const common::NextJob& next);
    void tellInFront(const QString& told);
    void comeBack();

    const common::Installation& installation_;
    const JobWindows& windows_;
    const OnDrive onDrive_;
    common::PrintFolder printFolder_;
    Place place_;
    std::unique_ptr<platform::Errands> looking_; ///< into the list's folder, which may lie on another computer
    bool workBegun_ = false;
    std::shared_ptr<common::Race> race_;
    QPointer<common::JobWindow> jobWindow_;
    common::Job job_ = common::Job::none; ///< that it does
    std::optional<common::Refusals> refusals_; ///< of the last finish entry of the race
    common::SeriesRules seriesBefore_; ///< the settings were opened
    QString foreignFault_;
    bool mayBeInterrupted_ = false; ///< a window of the chosen race may not have stored its last results
    bool mayHaveChanged_ = false; ///< a job of the chosen race may have outdated its classification
    QString college_; ///< of the officials, stands in the window's title

    QTabBar* tabs_;
    ListPanel* list_;
    QStackedWidget* right_;
    Welcome* welcome_;
    RacePanel* racePanel_;
    TitlePanel* titlePanel_;
};

}
