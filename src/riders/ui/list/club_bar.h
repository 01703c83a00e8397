#pragma once
#include "riders/ui/entry/pick_club.h"

#include <QWidget>

namespace platform {
class EntryBox;
}

namespace riders {

/// The club of the current rider, with the changes that begin from it.
class ClubBar : public QWidget {
    Q_OBJECT

public:
    ClubBar();

    void setClub(const QString& club);

Q_SIGNALS:
    void changeWanted(riders::ClubChange change, const QString& club);

private:
    platform::EntryBox* club_;
};

}
