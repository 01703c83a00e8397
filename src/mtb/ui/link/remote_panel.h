#pragma once
#include "mtb/ui/link/link_desk.h"
#include "platform/ui/grids/grid.h"

class QStackedWidget;

namespace mtb {

/// The console's tab "Ordinador remot": the pass list of the second computer, and what it has otherwise than this one.
class RemotePanel : public QWidget {
public:
    explicit RemotePanel(LinkDesk& link);

protected:
    void showEvent(QShowEvent* event) override;

private:
    using Shown = LinkDesk::Shown;
    struct Placed {
        int place;
        int dorsal;
    };

    void follow();
    QWidget* passesView();
    QWidget* comparisonView();
    QWidget* classificationsView();
    QWidget* oneSided(int index, const QString& heading, platform::Rows<OneSidedPass>& rows, platform::Grid*& grid);

    void read();
    void readAnotherLap();
    void displayComparison();
    void displayClassifications(const LinkDesk::Classifications& both);
    void goToPlace(int number);
    void goToBibHere(int dorsal);
    QString nameOf(int dorsal) const;
    static void judge(QLabel* verdict, const QString& words, bool good);

    LinkDesk& link_;
    Desk& desk_;
    QLabel* folder_;
    QStackedWidget* views_;
    int lap_ = 0; ///< that is shown

    platform::Rows<DadesPas> passes_{{}};
    platform::Grid* passGrid_ = nullptr;
    QLabel* passHeading_ = nullptr;

    platform::Rows<ComparedPass> compared_{{}};
    platform::Rows<OneSidedPass> onlyThere_{{}};
    platform::Rows<OneSidedPass> onlyHere_{{}};
    platform::Grid* comparedGrid_ = nullptr;
    platform::Grid* onlyThereGrid_ = nullptr;
    platform::Grid* onlyHereGrid_ = nullptr;
    QLabel* verdict_ = nullptr;

    platform::Rows<Placed> rankings_[2]{platform::Rows<Placed>({}), platform::Rows<Placed>({})};
    platform::Grid* rankingGrids_[2] = {};
    QLabel* missing_[2] = {}; ///< those of the other computer first
    QLabel* sameOrder_ = nullptr;
};

}
