#pragma once
#include "common/ui/job_window.h"
#include "common/ui/typed_ahead.h"
#include "common/values/refusals.h"
#include "platform/ui/grids/grid.h"
#include "track/entries/entry_book.h"

#include <map>

namespace platform {
class Figure;
}

namespace track {

class EventSheet;

/// Where the riders of a track meeting are entered into its events, one event at a time.
class FormPista : public common::JobWindow {
public:
    /// A Failure when the meeting has no events.
    FormPista(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener = nullptr);

protected:
    void refresh(common::Changes what) override;
    bool mayClose() override;
    void leave() override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void layOut();
    QWidget* entrySheet();
    void addCommands();
    void connectLists();

    void chooseEvent(int index);
    /// With this rider as the current one; without one the current row stays.
    void display(const QString& DNI = {});
    const Entrant* current() const { return entered_.at(grid_->currentRow()); }
    common::Refusals& refusals() { return refusals_[meeting_.event().clau]; }

    /// Why the bib was refused stays to be read until it is in, or Esc is pressed.
    void attemptEntry(int dorsal, const std::function<void()>& work);
    void enterTyped();
    void enterBib(int dorsal);
    /// Those who were typed while a list of surnames waited for its choice.
    void enterWaiting();
    void enter(const QString& DNI, int dorsal);
    void cambiaDorsalPista(const Entrant& rider, int proposed);
    void removeCurrent();

    Meeting meeting_;
    EntryBook book_{meeting_};
    bool ownBibs_ = false; ///< a bib is asked at every entry
    bool goesToResults_ = false;

    platform::Rows<Entrant> entered_;
    platform::Rows<Standing> others_;
    platform::Grid* grid_ = new platform::Grid("DataGrid1");
    platform::Grid* list_ = new platform::Grid("List1");
    QGroupBox* sheet_ = nullptr;
    platform::EntryBox* box_ = nullptr;
    platform::Figure* count_ = nullptr;
    EventSheet* event_ = nullptr;
    std::unique_ptr<common::TypedAhead> underPicker_;
    QStringList waiting_;
    QString begun_; ///< still lacks its Enter
    std::map<QString, common::Refusals> refusals_; ///< by event
};

}
