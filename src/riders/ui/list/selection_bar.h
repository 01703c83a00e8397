#pragma once
#include "riders/ui/entry/pick_club.h"

#include <QWidget>

namespace platform {
class EntryBox;
class Grid;
}

namespace riders {

/// Below the rider list: buttons that step through it, the box that seeks a bib, and the club of the
/// current rider with the changes that begin from it.
class SelectionBar : public QWidget {
    Q_OBJECT

public:
    explicit SelectionBar(platform::Grid* grid);

    void setClub(const QString& club);

Q_SIGNALS:
    void bibSought(const QString& bib);
    void changeWanted(riders::ClubChange change, const QString& club);

private:
    QWidget* bibSearch();

    platform::EntryBox* club_;
};

}
