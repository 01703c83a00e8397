#pragma once
#include "common/ui/typed_ahead.h"
#include "platform/ui/windows/window.h"
#include "road/passes/pass_entry.h"

namespace common {
class RaceButtons;
}
namespace platform {
class EntryBox;
}

namespace road {

/// The first riders at one pass, place by place. Each Enter stores the order, and so does whatever closes the window.
class FormEntradaClass : public platform::Window {
public:
    enum class Next { leave, nextPass, passBefore };

    /// `ridersBefore` stand at the pass before this one.
    FormEntradaClass(PassEntry entry, const QString& ridersBefore, platform::Reply<Next> done, QWidget* opener);
    ~FormEntradaClass() override;

    bool eventFilter(QObject* object, QEvent* event) override;

protected:
    bool mayClose() override;
    void leave() override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    struct Row {
        platform::EntryBox* dorsal;
        QLabel* rider;
        QLabel* sponsor;
    };
    void begin(const QString& ridersBefore);
    void closeFor(Next next);
    void enter(size_t place);
    /// He has gone to a place by himself, and looks at it.
    void wentHere();
    /// Tells whoever types on without looking up.
    void warn();
    /// False when something could not be stored, which is then said. The next Enter tries again.
    bool store();
    bool hasRefusedMoreThan(const QStringList& told) const;
    /// Asks whoever types another pass over this one. True when it has its riders again.
    bool takesBack();
    /// What another computer has stored.
    void follow();
    bool leadsToPlaces(const QKeyEvent& key);
    bool typesBehind(const QKeyEvent& key);
    bool refusesBegun();
    void display(size_t place);
    void displayAll();
    void goTo(size_t place);

    PassEntry entry_;
    platform::Reply<Next> done_;
    Next next_ = Next::leave;
    std::vector<Row> rows_;
    bool hasGoneHere_ = false; ///< by himself to the place that has the keys
    common::RaceButtons* races_; ///< of which the pass is one, where bibs don't tell it
    /// Whoever types on so soon after a refusal has not looked up. Whoever goes to a place by himself has.
    common::KeysUnderWay typedOn_{std::chrono::seconds(2)};
    QString begunBehind_; ///< where no place is, and without its Enter
    QString failure_; ///< of the last reading or storing
    QPushButton* continue_ = nullptr;
};

/// Shows the pass that is to be typed now, and from there on the next ones in the order of the race, as long as
/// "Continuar" leads on. `chosen` is the race of the event that is being entered, 0 all of them.
void entraPassos(std::shared_ptr<common::Race> race, int chosen, racedata::Special kind, QWidget* opener);

}
