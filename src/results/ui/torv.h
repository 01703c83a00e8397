#pragma once
#include "platform/ui/windows/window.h"
#include "printing/classification/classified_race.h"

namespace results {

/// The card of one rider: who he is, how he rode, what he has won. A click closes it.
class Torv : public platform::Window {
public:
    Torv(const printing::ClassifiedRace& race, const racedata::Rider& rider, QWidget* opener);

protected:
    void mousePressEvent(QMouseEvent* event) override;
};

}
