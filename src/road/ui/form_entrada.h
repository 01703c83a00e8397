#pragma once
#include "common/race/unfinished_work.h"
#include "common/ui/job_window.h"
#include "road/ui/finish_commands.h"
#include "screens/ui/live_publisher.h"

namespace common {
class RaceButtons;
class TypedAhead;
}

namespace road {

class ArrivalGrid;
class EntryPanel;
class LimitPanel;
class WaitingList;

/// The entry of a finish: bibs and times as riders cross the line, and every correction of them.
class FormEntrada : public common::JobWindow {
public:
    /// `livePage` is the web page as the window makes it that times the race.
    FormEntrada(
        std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener = nullptr,
        const common::Handover& handed = {}, std::function<void()> countLaps = [] {},
        screens::LivePublisher::Page livePage = [] { return printing::LivePage(); });

    void tellFirst(const QString& message) override;

protected:
    void refresh(common::Changes what) override;
    bool mayClose() override;
    void leave() override;
    void keyPressEvent(QKeyEvent* event) override;
    /// A digit that is typed in one of the lists begins a bib, or goes on with it.
    bool eventFilter(QObject* list, QEvent* event) override;
    void changeEvent(QEvent* event) override;

private:
    // Layout
    void layOut();
    void addRaceButtons();
    void offerRaces();
    void addJobButtons();
    void addStrip();
    void setNarrow(bool narrow);
    void connectPanels();

    // The official in front of the entry
    bool agrees(const EntryDoubt& doubt);
    void openRegistration(const racedata::Finisher& rider);

    /// Lets the entry work, then shows what became of it. What is refused sounds and is said at the
    /// boxes, and what was typed stays.
    void act(const std::function<void()>& work);
    /// As long as the result lives, bibs wait for `enterTypedAhead`.
    std::unique_ptr<common::TypedAhead> ridersTypedAhead();
    void enterTypedAhead();
    /// What still lacks its Enter in the box for bibs. Unless somebody takes it, `display` names it.
    QString takeBegunBib();
    void display();
    void displayLists();
    void displayBoxes();
    void displayTitle();

    /// In the modes that ask for no value, but for editing: the second of two clicks would change something in the
    /// window that the first one opens. While a double click prints diplomas, only Enter works on a row.
    bool isDoneWithClick() const;
    /// With the pressed mode.
    void workOn(int row, void (FinishEntry::*choose)(int row));
    void chooseRow(int row);
    void start(int number);
    void chooseRace(int number);

    common::UnfinishedWork untilLeft_;
    const std::function<void()> countLaps_; ///< for `Official`
    std::unique_ptr<FinishEntry> entry_;
    screens::ScreenLink screens_;
    screens::LivePublisher livePage_;
    const FinishDesk desk_;
    bool acting_ = false;
    QString begunUnseen_; ///< under a question or in a list: digits of a bib that still lack their Enter
    QStringList typedUnderQuestion_;
    bool isUnseen_ = false; ///< while that is entered
    bool printsDiplomas_ = false;
    QString knownTies_; ///< whose bonuses differ: told already, or left so before

    EntryPanel* keys_;
    ArrivalGrid* grid_;
    LimitPanel* limit_;
    WaitingList* waiting_;
    common::RaceButtons* races_;
    QBoxLayout* lists_;
    QBoxLayout* side_;
    QWidget* onTheRoad_;
    std::vector<QWidget*> onlyWide_; ///< not seen in the strip at the screen's edge
    QWidget* strip_;
    QRect wideGeometry_;
};

}
