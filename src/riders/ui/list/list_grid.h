#pragma once
#include "platform/ui/grids/grid.h"
#include "riders/list/rider_list.h"

class QComboBox;

namespace riders {

/// The riders of the list. Its titles sort; two of them are boxes in which the operator chooses
/// which number and which team it shows.
class ListGrid : public platform::Grid {
    Q_OBJECT

public:
    ListGrid();

    /// Shows the list as it is now, the rider with this id as the current one; 0 keeps who it was.
    void display(const RiderList& list, int rider);
    /// Riders of this club stand out; nobody for an empty one.
    void markClub(const QString& club);

    /// Nobody when the list is empty.
    ListRow current() const;
    /// From the top.
    ListRows selected() const;

Q_SIGNALS:
    void titleClicked(riders::Col column);
    void viewChosen(int identity, int team);
    void letterTyped(QChar letter);
    void deletePressed();
    void enterPressed();

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void showColumns(const RiderList& list);
    void placeChoices();

    platform::Rows<ListRow> rows_;
    std::vector<const ListColumn*> columns_;
    bool filtered_ = false;
    QString club_;
    QComboBox* identity_; ///< in the place of its title, as the next one
    QComboBox* team_;
};

}
