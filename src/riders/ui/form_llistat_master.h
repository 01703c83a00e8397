#pragma once
#include "common/ui/job_window.h"
#include "racedata/licence_files.h"
#include "riders/list_changes.h"
#include "riders/list_menus.h"
#include "riders/quick_entry.h"
#include "riders/rider_entry.h"
#include "riders/ui/pick_club.h"

class QAction;
class QBoxLayout;
class QButtonGroup;
class QCheckBox;
class QComboBox;
class QLabel;
class QLineEdit;
class QMenu;
class QToolBar;
class QToolButton;

namespace platform {
class EntryBox;
}

namespace riders {

class ListGrid;
class QuickEntryPanel;

/// The rider list: the riders of a race and the box that enters them, or a table of licence holders.
class FormLlistatMaster : public common::JobWindow {
public:
    FormLlistatMaster(
        std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener = nullptr);
    /// Maintains licence holders.
    FormLlistatMaster(const common::Installation& installation, const racedata::MasterChoice& master,
        platform::Reply<common::NextJob> closed, QWidget* opener = nullptr);

    void takeEntry(const QString& typed) override;

protected:
    void refresh(common::Changes what) override;
    bool mayClose() override;
    void leave() override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    // Layout
    void layOut();
    void buildToolbar();
    void buildMenus();
    void fillMenu(QMenu* menu, const std::vector<MenuEntry>& entries);
    QBoxLayout* viewBar();
    QBoxLayout* selectionBar();
    void buildRaceButtons();
    void buildJobButtons();

    // What is seen
    /// With this rider as the current one; 0 keeps who it was.
    void display(int rider = 0);
    void displayTitle();
    void displayCommands();
    void displayRider();
    void show(const ColumnView& view);

    /// Lets a command work and says in the window's line what went wrong.
    void act(const std::function<void()>& work);
    /// After something was stored: shows the list as it is then, with this rider as the current one. A race tells its
    /// windows itself.
    void changed(int rider = 0);
    /// The same when nobody else changed.
    void riderChanged(int id);
    /// As the database holds him now.
    racedata::Rider stored(int id) const;
    racedata::EntryRules rules() const;
    bool agrees(const platform::Text& question, const platform::Text& title, const QString& shown = {});

    // Entering riders
    void useMaster(const racedata::MasterChoice& master);
    void follow(const EntryStep& step);
    void tellFindings(const EntryStep& step);
    void openForm(const EntryRequest& request);

    // Commands
    void run(const MenuEntry& entry);
    /// What a double click does: the pressed button, the chosen mark, or what the entry box is for.
    void choose(const ListRow& rider);
    void press(Command command, bool pressed);
    void doWith(Command command);
    void chooseRace(int number);
    void showCategories(const QString& kindOfRace);
    void search(const ListSearch& search);
    void startFilter(const ListFilter& filter);
    void endFilter();

    void newRider();
    void deleteRiders();
    void changeBib(int id, int proposed);
    void changeTransponder();
    void changeCategory(bool ofAll);
    void changeClubs(ClubChange change, const QString& text);
    void askForClub(Command command);
    void editDirectors();
    void setSanction();

    void changeMany(const MenuEntry& entry);
    void mark(const MenuEntry& entry);
    void numberBibs(int kind);
    void backUp();
    void restore(const QString& backup, const platform::Text& warning);
    void empty();
    void loadMaster();
    void replaceMaster(const std::shared_ptr<racedata::LicenceFile>& file);

    const common::Installation& installation_;
    std::shared_ptr<racedata::Masters> masters_; ///< of this computer
    racedata::MasterChoice master_; ///< in which riders are looked up, or which is maintained
    std::unique_ptr<RiderList> list_;
    std::unique_ptr<QuickEntry> entry_; ///< nobody is entered into masters this way
    bool entryIsOpen_ = true;
    QString categoriesShown_; ///< the kind of race whose categories the operator has chosen
    int current_ = 0; ///< id of the current rider
    bool displaying_ = false;
    std::optional<Command> pressed_;
    const ListMark* mark_ = nullptr;
    bool marksSanctions_ = false;

    QToolBar* tools_ = nullptr;
    std::vector<std::pair<Command, QToolButton*>> modes_;
    std::vector<std::pair<MenuEntry, QAction*>> actions_;
    QToolButton* filterButton_ = nullptr;
    QMenu* editMenu_ = nullptr;
    QMenu* modifyMenu_ = nullptr;
    platform::EntryBox* bibSearch_ = nullptr;
    QComboBox* markBox_ = nullptr;
    QuickEntryPanel* keys_ = nullptr;
    QBoxLayout* raceRow_ = nullptr;
    QButtonGroup* raceButtons_ = nullptr;
    QButtonGroup* setButtons_ = nullptr;
    QCheckBox* sorted_ = nullptr;
    QLabel* order_ = nullptr;
    ListGrid* grid_ = nullptr;
    QLineEdit* club_ = nullptr;
    std::vector<QWidget*> steps_;
    std::vector<QLabel*> status_;
};

}
