#pragma once
#include "platform/text/key_filter.h"
#include "platform/ui/grids/grid.h"
#include "platform/ui/windows/window.h"
#include "results/scoring/manual_points.h"

namespace results {

/// The riders or the teams of a race, with a column for the points by hand. It changes `points`, which its opener
/// keeps and stores. Enter or a double click edits a row; Enter there leads on to the next.
class ManualPointsWindow : public platform::Window {
public:
    enum class Of { riders, teams };
    ManualPointsWindow(Of whom, ManualPoints& points, ByHand mode, QWidget* opener);

protected:
    bool mayClose() override;

private:
    void listRiders();
    void listTeams();
    /// The column of the points of `all`.
    template <class Entry>
    platform::Column<Entry> pointsColumn(std::vector<Entry>& all, platform::EntryKind kind);
    void addChange(const QString& name, const QString& caption, const QString& tip, std::function<void()> change);
    void display();
    void edit(int row);

    ManualPoints& points_;
    platform::Rows<racedata::Rider> riders_{{}};
    platform::Rows<racedata::Team> teams_{{}};
    platform::Grid* grid_;
    std::optional<int> nextRow_; ///< to be edited once the editor whose value was taken is gone
};

}
