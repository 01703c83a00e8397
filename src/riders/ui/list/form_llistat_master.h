#pragma once
#include "common/race/unfinished_work.h"
#include "common/ui/job_window.h"
#include "riders/list/list_mode.h"
#include "riders/ui/list/list_desk.h"
#include "riders/ui/list/rider_intake.h"

namespace riders {

class MarkChooser;
class QuickEntryPanel;
class ClubBar;
class StepBar;
class ViewBar;

/// The rider list: the riders of a race and the box that enters them, or a table of licence holders.
/// It holds its bars and panels together; what they ask for is done in `list_actions.h` and
/// `rider_intake.h`.
class FormLlistatMaster : public common::JobWindow {
public:
    FormLlistatMaster(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed,
        QWidget* opener = nullptr, const common::Handover& handed = {},
        const platform::Clock& clock = platform::computerClock());
    /// Maintains licence holders.
    FormLlistatMaster(const common::Installation& installation, const racedata::MasterChoice& master,
        platform::Reply<common::NextJob> closed, QWidget* opener = nullptr);

    /// In the principal master the operator says first whose riders are listed.
    void askForCategories();

protected:
    void refresh(common::Changes what) override;
    bool mayClose() override;
    void leave() override;
    void keyPressEvent(QKeyEvent* event) override;
    void changeEvent(QEvent* event) override;

private:
    void begin(const platform::Clock& clock = platform::computerClock());
    /// All that follows the race's settings.
    void takeSetting();

    // Layout
    void layOut(const platform::Clock& clock);
    void addToolBar();
    void addJobButtons();
    void connectBars();
    void connectGrid();
    platform::Command commandOf(const MenuEntry& entry);
    platform::Command commandOf(const ListTool& tool);
    void dropMenu(const QString& menu, const QString& button);

    // What is seen
    /// With this rider as the current one; 0 keeps who it was.
    void display(int rider = 0);
    void displayFromTheTop();
    void displayTitle();
    void displayRider();
    /// How many riders are listed, and whom the race does not admit.
    QString countText() const;
    ListState state() const;
    /// What the box that enters riders takes; nothing while there is none to type in.
    std::optional<EntryBy> entryBy() const;
    /// To that box, else to the list.
    void takeFocus();
    /// Typed over the list.
    void takeLetter(QChar letter);

    // Commands
    void run(const MenuEntry& entry);
    void setMode(const ListMode& mode);
    void chooseMaster(const QString& name);
    void chooseRace(int number);
    void startFilter(const ListFilter& filter, const FilterChoice& choice);
    void endFilter();

    const common::Installation& installation_;
    std::shared_ptr<racedata::Masters> masters_; ///< of this computer, or the file that is maintained
    racedata::MasterChoice master_; ///< in which riders are looked up, or which is maintained
    RiderList list_;
    std::optional<RiderIntake> intake_; ///< nobody is entered into masters this way
    ListMode mode_;
    int workedOn_ = 0; ///< the rider for whom the command of the mode ran last, or who stands in his place now
    bool awaitsRace_ = false;
    std::vector<racedata::Rider> outgrownBefore_; ///< they are in the category of a former season on purpose
    std::optional<common::UnfinishedWork> untilLeft_; ///< the other stages learn of the changes then

    ListGrid* grid_ = new ListGrid;
    const ListDesk desk_{this, installation_, list_, *grid_, [this](int rider) { display(rider); }};
    MarkChooser* marks_ = nullptr; ///< not for every master
    QuickEntryPanel* entryPanel_ = nullptr;
    ViewBar* view_ = nullptr;
    ClubBar* club_ = nullptr;
    StepBar* steps_ = nullptr;
    common::BibUnderWay letters_; ///< typed over the list
    QString typedLetter_;
    QString whyNotRead_; ///< said of the licence holders until they are read again
};

}
