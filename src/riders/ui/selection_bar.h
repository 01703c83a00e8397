#pragma once
#include "riders/ui/pick_club.h"

#include <QWidget>

namespace platform {
class EntryBox;
class Grid;
}

namespace riders {

/// Below the rider list: buttons that step through it, and the club of the current rider with the
/// changes that begin from it.
class SelectionBar : public QWidget {
    Q_OBJECT

public:
    explicit SelectionBar(platform::Grid* grid);

    void setClub(const QString& club);
    void allowChanges(bool allowed);

Q_SIGNALS:
    void changeWanted(riders::ClubChange change, const QString& club);

private:
    platform::EntryBox* club_;
    std::vector<QWidget*> changes_;
};

}
