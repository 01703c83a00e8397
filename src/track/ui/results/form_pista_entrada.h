#pragma once
#include "common/ui/job_window.h"
#include "platform/ui/grids/grid.h"
#include "screens/ui/screen_link.h"
#include "track/results/result_entry.h"
#include "track/ui/results/hand_over.h"

namespace platform {
class ChoiceBox;
class Figure;
}

namespace track {

class EntryPanel;
class EventSheet;
class GeneralPanel;

/// The results of a track meeting: they are entered and classified event by event, and added up to the meeting's
/// general classifications.
class FormPistaEntrada : public common::JobWindow {
public:
    /// A Failure when the meeting has no events.
    FormPistaEntrada(
        std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener = nullptr);

protected:
    void refresh(common::Changes what) override;
    bool mayClose() override;
    void leave() override;
    void keyPressEvent(QKeyEvent* event) override;
    /// A figure belongs to the boxes, also when a list or the menu bar has the keys.
    bool eventFilter(QObject* control, QEvent* event) override;

private:
    bool typeOn(QKeyEvent* key);
    enum class View { entry, classification, group, total };

    // Layout
    void layOut();
    QLayout* sideColumn();
    void addMenus();
    void addToolBar();
    void addButtons();
    void connectLists();

    // What is seen
    bool showsEvent() const { return modeVista_ == View::entry || modeVista_ == View::classification; }
    platform::Command::Condition in(View view) const;
    const Entrant* current() const;
    /// Does the work, which classifies the event anew, and shows the event in this view even if it fails.
    void showEventAfter(View view, const std::function<void()>& work);
    void classifyAndShow(View view);
    void decideBy(const racedata::PointsRules& rules);
    void showGeneral(const Group* group);
    void takeView();
    /// Whether somebody has changed since what the general is made from.
    void checkGeneral();
    /// Said until the general is worked out again.
    void markAsOld(bool old);
    /// An old general goes on paper only when the operator wants it so.
    bool mayGoOut();
    void displayRows();
    void displayCount();
    void displayEntry();

    // Commands
    void change(int id, const std::function<void(Entrants&, Entrant&)>& work);
    void markTie(int id);
    /// A question about points, with the group that they count for.
    QString ofGroup(const QString& question) const;
    void giveAdditionalPoints();
    void clearAdditionalPoints();
    void clearPoints();
    void removeResult(int id);
    void clearEvent();
    void editScale();

    Meeting meeting_;
    ResultBook book_{meeting_};
    ResultEntry entry_{book_};
    View modeVista_ = View::entry;
    bool isGeneralOld_ = false;
    HandOver handOver_;
    screens::ScreenLink screens_;

    platform::Rows<Entrant> rows_{{}};
    platform::Rows<Entrant> waiting_;
    platform::Grid* grid_ = new platform::Grid("DataGrid1");
    platform::Grid* list_ = new platform::Grid("List1");
    EntryPanel* boxes_ = nullptr;
    GeneralPanel* general_ = nullptr;
    QWidget* side_ = nullptr;
    EventSheet* event_ = nullptr;
    platform::ChoiceBox* groups_ = nullptr;
    QLabel* scores_ = nullptr;
    QLabel* mode_ = nullptr;
    platform::Figure* count_ = nullptr;
};

}
