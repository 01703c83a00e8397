#pragma once
#include "common/ui/job_window.h"
#include "racedata/ranking/passes.h"
#include "road/finish_entry.h"

class QAction;
class QBoxLayout;
class QButtonGroup;
class QLabel;
class QMenu;
class QToolBar;
class QToolButton;

namespace road {

class ArrivalGrid;
class EntryPanel;
class LimitPanel;
class WaitingList;

/// The entry of a finish: bibs and times as riders cross the line, and every correction of them.
class FormEntrada : public common::JobWindow {
public:
    FormEntrada(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener = nullptr);

protected:
    void refresh(common::Changes what) override;
    bool mayClose() override;
    void leave() override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void layOut();
    void buildToolbar();
    void buildMenus();
    void buildFileMenu();
    void buildEditMenu();
    void buildSpecialMenu();
    void buildHelpMenu();
    void buildRaceButtons(QBoxLayout* into);
    void buildStrip(QBoxLayout* into);

    /// Lets the entry work, then shows what became of it. A failure is said in the window's
    /// line, and what was typed stays.
    void act(const std::function<void()>& work);
    void display();
    void displayLists();
    void displayBoxes();
    void displayCommands();
    void displayStatus();
    void displayTitle();

    void start(int number);
    void chooseRace(int number);
    void leaveTo(common::Job job);
    void setNarrow(bool narrow);

    void saveBackup(const platform::Text& warning);
    void restoreBackup(const platform::Text& warning, const QString& backup);
    void subtractOffsets();
    void showStatistics();
    void enterPasses(racedata::Special kind);

    std::unique_ptr<FinishEntry> entry_;
    bool acting_ = false;
    bool goesOn_ = false; ///< with another job of the race: no automatic backup then

    QToolBar* tools_;
    std::vector<std::pair<EntryMode, QToolButton*>> modes_;
    std::vector<std::pair<EntryMode, QAction*>> edits_;
    QToolButton* copy_;
    QToolButton* paste_;
    QAction* pasteAction_;
    QMenu* editMenu_;

    EntryPanel* keys_;
    ArrivalGrid* grid_;
    LimitPanel* limit_;
    WaitingList* waiting_;
    QButtonGroup* races_;
    std::vector<QLabel*> status_;
    QBoxLayout* lists_;
    QBoxLayout* side_;
    QWidget* onTheRoad_;
    std::vector<QWidget*> onlyWide_; ///< not seen in the strip at the screen's edge
    QWidget* strip_;
    QRect wideGeometry_;
};

}
