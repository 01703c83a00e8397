#pragma once
#include "mtb/ui/console/bib_box.h"
#include "mtb/ui/console/desk.h"

#include <QGroupBox>

#include <deque>

namespace mtb {

/// The box in which the bibs are typed as they pass, and beside it the console's message line.
class BibPanel : public QGroupBox {
public:
    explicit BibPanel(Desk& desk);

    /// False while no pass can be typed.
    bool takeFocus();
    /// A digit that was typed elsewhere.
    void typeOn(const QString& digit);

private:
    void display();
    void enterTyped();
    void enterWaiting();
    void refuse(const QString& reason);
    QString waitingBibs() const;
    bool asksForNewLap(int place);
    Sighting sighting(int dorsal, std::chrono::milliseconds ago) const;
    void sayMark(const Sighting& typed, const DadesPas& pass);

    Desk& desk_;
    BibBox* box_;
    /// Typed and not yet stored: under a question, or when the disk refuses.
    std::deque<Sighting> waiting_;
    QString begun_; ///< digits typed under a question
};

}
