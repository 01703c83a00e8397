#pragma once
#include "mtb/race/lap_book.h"
#include "platform/ui/windows/window.h"

class QListWidget;

namespace mtb {

/// Picks, from those who have not passed, the riders who crossed the line together. Hands back their bibs in the order
/// in which they were picked.
class PackDialog : public platform::Window {
public:
    PackDialog(
        Place place, const std::vector<int>& notPassed, platform::Reply<std::vector<int>> picked, QWidget* opener);

    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    struct Side {
        QListWidget* list;
        QLabel* count;
    };
    Side side(QBoxLayout* into, const QString& title, const QString& name, int index);
    bool takesKey(QListWidget* list, const QKeyEvent& key);
    void moveCurrent(QListWidget* from);
    void takeAll();
    void insert();
    void count();

    Side waiting_;
    Side pack_;
    QString typed_; ///< the digits of the bib that is sought
    platform::Reply<std::vector<int>> picked_;
};

}
