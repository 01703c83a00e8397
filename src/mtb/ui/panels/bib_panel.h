#pragma once
#include "mtb/ui/console/desk.h"
#include "mtb/ui/panels/bib_box.h"

#include <QGroupBox>

namespace mtb {

/// The box in which the bibs are typed as they pass, and beside it the console's message line.
class BibPanel : public QGroupBox {
public:
    explicit BibPanel(Desk& desk);

    /// False while no pass can be typed.
    bool takeFocus();
    /// Nobody types while chips are read at the start.
    void setTaking(bool taking);
    /// A digit that was typed elsewhere. False while no pass can be typed.
    bool typeOn(const QString& digit);

private:
    void display();
    QString refused() const;
    QString doubtful() const;
    void enterTyped();
    /// False while an earlier lap is shown, too: bibs are then refused, and stay named in the line.
    bool takesPasses() const;
    /// Those that wait go first; none is new where they are only tried again.
    void enter(int dorsal, bool isNew, std::chrono::milliseconds ago);

    Desk& desk_;
    BibBox* box_;
    bool isTaking_ = true;
};

}
